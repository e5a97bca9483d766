/** The connection to the desktop host: requests that it answers, its storage, and messages that it sends by itself. */

export interface HostMessage {
  command?: string;
  id?: string;
  result?: unknown;
  error?: string;
  offline?: boolean;
  [field: string]: unknown;
}

export type Host = ReturnType<typeof createHost>;

const patience = 12_000;

const parsed = (data: unknown): HostMessage | undefined => {
  try {
    const message = typeof data === 'string' ? JSON.parse(data) : data;
    return message && typeof message === 'object' ? message : undefined;
  } catch {
    return undefined;
  }
};

export const createHost = () => {
  const waiting = new Map<string, (answer: HostMessage) => void>();
  let lastId = 0;
  let pushed: (message: HostMessage) => void = () => {};
  let connected: (send: (message: HostMessage) => void) => void;
  const channel = new Promise<(message: HostMessage) => void>((resolve) => {
    connected = resolve;
  });

  const call = <Result>(command: string, fields: object = {}): Promise<Result> =>
    new Promise((resolve, reject) => {
      const id = String(++lastId);
      const settle = ({ result, error }: HostMessage) => {
        clearTimeout(timer);
        waiting.delete(id);
        if (error) reject(new Error(error));
        else resolve(result as Result);
      };
      const timer = setTimeout(() => settle({ error: 'Offline storage did not respond.' }), patience);
      waiting.set(id, settle);
      // A request that was reported as failed must not be sent later after all.
      channel.then((send) => waiting.has(id) && send({ command, id, ...fields })).catch(reject);
    });

  return {
    call,
    read: async <Value>(key: string): Promise<Value | null> =>
      JSON.parse((await call<string | undefined>('read', { key })) || 'null'),
    /** `null` deletes the value. */
    write: (key: string, value: unknown) =>
      call('write', { key, value: value === null ? null : JSON.stringify(value) }),
    /** Sends the requests that were made before there was a connection to the host. */
    connect: (send: (message: HostMessage) => void): void => connected(send),
    /** Handles a message from the host, which is an object or JSON. */
    receive(data: unknown): void {
      const message = parsed(data);
      if (message?.id) waiting.get(String(message.id))?.(message);
      else if (message) pushed(message);
    },
    onPush(listener: (message: HostMessage) => void): void {
      pushed = listener;
    },
  };
};
