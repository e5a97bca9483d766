/**
 * Takes over the page's server calls. Online they pass, and some answers are kept; offline the kept ones answer, and
 * edits of a show wait in the queue.
 */
import type { Session } from '../site/records/session-records.ts';
import { apiRoot, createDevice, type OfflineAccount, type PageSide, refusal } from './device.ts';
import { editedShow, editIn, isPhase } from './edits.ts';
import type { Host, HostMessage } from './host.ts';
import { isKept, keepRead, keepSaved, readOffline } from './kept-reads.ts';
import { queueWrite } from './outbox.ts';
import { prepare } from './prepare.ts';
import { createReplay } from './replay.ts';

interface Around {
  host: Host;
  /** The platform's own request function. */
  network: typeof fetch;
  /** The page's address. */
  base(): string;
  page: PageSide & { showOutbox(): Promise<void> };
}

type Asked = Parameters<typeof fetch>;

interface Call {
  method: string;
  route: string;
  query: string;
  asked: Asked;
}

const ignore = () => {};

/** Nothing when it is no JSON. The request keeps its body. */
const bodyOf = async ([input, options]: Asked): Promise<unknown> => {
  try {
    const sent = options?.body ?? (input instanceof Request ? await input.clone().text() : undefined);
    return typeof sent === 'string' ? JSON.parse(sent) : undefined;
  } catch {
    return undefined;
  }
};

export const createBridge = ({ host, network, base, page }: Around) => {
  const device = createDevice(host, page);
  const { sync, running } = createReplay(device, network);
  const started = device.start().then(
    () => true,
    () => false,
  );
  /** The last filing of each address; it runs beside the page's answer. */
  const filing = new Map<string, Promise<boolean>>();

  const whileOffline = ({ method, route, query, asked }: Call): Promise<Response> =>
    (method === 'GET'
      ? readOffline(device, route, query)
      : device.inTurn(async () => queueWrite(device, { method, route, query, body: await bodyOf(asked) }))
    ).catch(() => refusal('Offline storage could not save this operation.'));

  /** A save would overtake the edits that wait for the same show. */
  const overtakes = async ({ method, route }: Call): Promise<boolean> => {
    const show = method !== 'GET' && editedShow(route);
    if (!show || !device.leased()) return false;
    await running();
    const items = await device.outbox(device.account?.user ?? '').catch(() => []);
    return items.some((item) => item.show === show);
  };

  const afterFailure = async (call: Call, failure: unknown): Promise<Response> => {
    const [input, options] = call.asked;
    const signal = options?.signal ?? (input instanceof Request ? input.signal : undefined);
    if (signal?.aborted || (failure as Error)?.name === 'AbortError') throw failure;
    const verdict = await host.call<{ offline?: boolean }>('unreachable').catch(ignore);
    if (verdict?.offline !== true) throw failure;
    device.offline = true;
    await device.setStatus().catch(ignore);
    if (call.method === 'GET') return whileOffline(call);
    // It is not queued: the server may have saved it.
    return refusal(
      'Connection dropped during the save. Check the show after reconnecting before submitting this change again.',
    );
  };

  const learnSession = async (route: string, response: Response): Promise<void> => {
    const session = route === '/logout' ? undefined : await response.json();
    await device.remember(session);
    if (route === '/session') page.openEntry(session, false);
    if (device.activeMember) void sync();
    else await device.setStatus();
  };

  const learn = async (call: Call, account: OfflineAccount | null, response: Response, sent: unknown) => {
    const { method, route, query } = call;
    if (response.ok && ['/session', '/login', '/logout'].includes(route)) return learnSession(route, response.clone());
    // The guide saves a phase without reading the show again.
    const edit = response.ok && editIn(route, sent);
    if (edit && isPhase(edit) && account) return device.inTurn(() => keepSaved(device, account, route, edit));
    if (method === 'GET' ? !isKept(route) : !(method === 'PUT' && route === '/borough-preference' && response.ok))
      return;
    const filed = keepRead(device, account, route + query, response.clone());
    filing.set(
      route + query,
      filed.then(
        () => true,
        () => false,
      ),
    );
  };

  /** A page that was opened offline has no request token; its member's writes get a fresh one. */
  const withToken = async ({ method, asked }: Call): Promise<Asked> => {
    const [input, options] = asked;
    const headers = new Headers(options?.headers);
    const member = device.account?.user;
    if (method === 'GET' || !member || headers.get('X-CSRF-Token') !== '') return asked;
    const session: Session = await (await network(`${apiRoot}/session`, { signal: options?.signal ?? null })).json();
    if (session.user?.id === member) headers.set('X-CSRF-Token', session.csrf ?? '');
    return [input, { ...options, headers }];
  };

  const intercept = async (call: Call): Promise<Response> => {
    if (!(await started)) return device.offline ? refusal('Offline storage could not open.') : network(...call.asked);
    if (device.offline) return whileOffline(call);
    if (await overtakes(call))
      return refusal('This show has saved offline edits. Open Saved offline and sync or review them first.', 409);
    const { account } = device;
    const sent = editedShow(call.route) && (await bodyOf(call.asked));
    let response: Response;
    try {
      response = await network(...(await withToken(call)));
    } catch (failure) {
      return afterFailure(call, failure);
    }
    await learn(call, account, response, sent).catch(ignore);
    return response;
  };

  const bridged: typeof fetch = (...asked) => {
    const [input, options] = asked;
    const request = input instanceof Request ? input : undefined;
    const address = request?.url ?? String(input);
    const url = URL.canParse(address, base()) ? new URL(address, base()) : undefined;
    if (url?.origin !== new URL(base()).origin || !url.pathname.startsWith(`${apiRoot}/`)) return network(...asked);
    const method = (options?.method ?? request?.method ?? 'GET').toUpperCase();
    return intercept({ method, route: url.pathname.slice(apiRoot.length), query: url.search, asked });
  };

  let preparing: Promise<void> | undefined;
  const pushes = new Map<string | undefined, (message: HostMessage) => unknown>(
    Object.entries({
      async connection({ offline }: HostMessage) {
        device.offline = Boolean(offline);
        await device.setStatus();
        await sync();
      },
      sync,
      prepare() {
        if (device.offline) return undefined;
        preparing ??= prepare(device, { fetch: bridged, running, stored: (route) => filing.get(route) }).finally(() => {
          preparing = undefined;
        });
        return preparing;
      },
      outbox: page.showOutbox,
    }),
  );
  const unavailable = () => device.setStatus('Offline storage is unavailable').catch(ignore);
  host.onPush(async (message) => {
    try {
      if (await started) await pushes.get(message.command)?.(message);
      else await unavailable();
    } catch {
      await unavailable();
    }
  });
  void started.then((isOpen) => (isOpen ? device.setStatus().catch(ignore) : unavailable()));

  return { fetch: bridged, device, sync, started };
};

export type Bridge = ReturnType<typeof createBridge>;
