/**
 * Handles the page's requests to the server. With a connection they are sent on, and some answers are stored. Without
 * one, the stored answers are used, and edits of a show wait in a queue.
 */
import { apiRoot, createDevice, type OfflineAccount, type PageSide, refusal, unreached } from './device.ts';
import { changesIn, type Edit, editedShow, isPhase } from './edits.ts';
import type { Host, HostMessage } from './host.ts';
import { isKept, keepRead, keepSaved, readOffline, showIn } from './kept-reads.ts';
import { queueWrite } from './outbox.ts';
import { prepare } from './prepare.ts';
import { createReplay } from './replay.ts';

interface BridgeOptions {
  host: Host;
  /** The browser's own `fetch`. */
  network: typeof fetch;
  /** The address of the page. */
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

/** The body as JSON, or `undefined`. The request can still be sent afterwards. */
const bodyOf = async ([input, options]: Asked): Promise<unknown> => {
  try {
    const sent = options?.body ?? (input instanceof Request ? await input.clone().text() : undefined);
    return typeof sent === 'string' ? JSON.parse(sent) : undefined;
  } catch {
    return undefined;
  }
};

export const createBridge = ({ host, network, base, page }: BridgeOptions) => {
  const device = createDevice(host, page);
  const { sync, running } = createReplay(device, network);
  const started = device.start().then(
    () => true,
    () => false,
  );
  /** Whether the last answer for each address was stored. Storing runs beside the page's own use of the answer. */
  const filing = new Map<string, Promise<boolean>>();

  const whileOffline = ({ method, route, query, asked }: Call): Promise<Response> =>
    (method === 'GET'
      ? readOffline(device, route, query)
      : device.inTurn(async () => queueWrite(device, { method, route, query, body: await bodyOf(asked) }))
    ).catch(() => unreached('Offline storage could not save this operation.'));

  const hasWaiting = async (show: string): Promise<boolean> =>
    (await device.outbox(device.account?.user ?? '').catch(() => [])).some((item) => item.show === show);

  /** Whether a save would arrive before edits of the same show that are still waiting. */
  const overtakes = async ({ method, route }: Call): Promise<boolean> => {
    const show = method !== 'GET' && editedShow(route);
    if (!show || !device.leased()) return false;
    await running();
    return hasWaiting(show);
  };

  /** If a show were loaded while its edits are being sent, the page would lose them, so this waits. */
  const afterItsEdits = async ({ method, route }: Call): Promise<void> => {
    const show = method === 'GET' && running() && showIn(route);
    if (show && (await hasWaiting(show))) await running();
  };

  /**
   * A page that was opened offline has no request token. Its writes get the token of the same member's current session.
   * As long as the server has not confirmed that session, nothing is sent, as a refusal would look like lost rights.
   */
  const withToken = async ({ method, asked }: Call): Promise<Asked | undefined> => {
    const [input, options] = asked;
    if (method === 'GET' || !device.shownMember) return asked;
    const headers = new Headers(options?.headers ?? (input instanceof Request ? input.headers : undefined));
    if (headers.get('X-CSRF-Token') !== '') return asked;
    await (device.token || !device.account ? running() : sync());
    if (device.account && !device.token) return undefined;
    if (device.activeMember !== device.shownMember) return asked;
    headers.set('X-CSRF-Token', device.token);
    return [input, { ...options, headers }];
  };

  const goOffline = (): void => {
    const wasOnline = !device.offline;
    device.offline = true;
    if (wasOnline) page.disconnected();
  };

  const afterFailure = async (call: Call, failure: unknown): Promise<Response> => {
    const [input, options] = call.asked;
    const signal = options?.signal ?? (input instanceof Request ? input.signal : undefined);
    if (signal?.aborted || (failure as Error)?.name === 'AbortError') throw failure;
    const verdict = await host.call<{ offline?: boolean }>('unreachable').catch(ignore);
    if (verdict?.offline !== true) throw failure;
    goOffline();
    await device.setStatus().catch(ignore);
    if (call.method === 'GET') return whileOffline(call);
    // The write is not queued, as the server may already have saved it.
    return unreached(
      'Connection dropped during the save. Check the show after reconnecting before submitting this change again.',
      503,
      'unknown',
    );
  };

  const learnSession = async (route: string, before: OfflineAccount | null, response: Response): Promise<void> => {
    const session = route === '/logout' ? undefined : await response.json();
    if (route === '/session' && device.hasMoved(before)) return;
    if (route === '/session') page.openEntry(session, false);
    await device.remember(session);
    const hasMoved = device.hasMoved(before);
    if (!device.activeMember) await device.setStatus();
    // The page asks for its session often. When there is nothing to send, the status line keeps its last message.
    else if (hasMoved || (await device.outbox(device.activeMember)).length) void sync(hasMoved);
  };

  const learn = async (
    call: Call,
    account: OfflineAccount | null,
    asking: Promise<OfflineAccount | null>,
    response: Response,
    edit?: Edit,
  ) => {
    const { method, route, query } = call;
    if (response.ok && ['/session', '/login', '/logout'].includes(route))
      return learnSession(route, account, response.clone());
    // The guide does not load the show again after saving a phase, and the connection may drop before a Show Sheet
    // does. The stored copy is therefore updated here.
    if (edit && response.ok && account) {
      const {
        ok: _ok,
        revision: _revision,
        request: _request,
        dateApproval: _approval,
        ...step
      } = await response.clone().json();
      // The server answers a phase edit with all values of the phase, so store those.
      const saved = isPhase(edit) ? { patch: { ...edit.patch, changes: step } } : edit;
      return device.inTurn(() => keepSaved(device, account, route, saved));
    }
    if (method === 'GET' ? !isKept(route) : !(method === 'PUT' && route === '/borough-preference' && response.ok))
      return;
    const copy = response.clone();
    const filed = asking.then((asker) => keepRead(device, asker, route + query, copy));
    filing.set(
      route + query,
      filed.then(
        () => true,
        () => false,
      ),
    );
  };

  const intercept = async (call: Call): Promise<Response> => {
    if (!(await started)) return device.offline ? unreached('Offline storage could not open.') : network(...call.asked);
    if (device.offline) return whileOffline(call);
    await afterItsEdits(call);
    const asked = await withToken(call);
    const isOvertaking = await overtakes(call);
    // The connection may have dropped again during the wait.
    if (device.offline) return whileOffline(call);
    if (!asked) return unreached('This action needs a connection.');
    if (isOvertaking)
      return refusal('This show has saved offline edits. Open Saved offline and sync or review them first.', 409);
    const { account } = device;
    const asking = device.asking();
    const edit = editedShow(call.route) ? changesIn(call.route, await bodyOf(asked)) : undefined;
    let response: Response;
    try {
      response = await network(...asked);
    } catch (failure) {
      const key = account?.user + call.route;
      if (edit) device.dropped.set(key, [...(device.dropped.get(key) ?? []), edit]);
      return afterFailure(call, failure);
    }
    await learn(call, account, asking, response, edit).catch(ignore);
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
        const returns = device.offline && !offline;
        if (offline) goOffline();
        else device.offline = false;
        // Both start at once: a save that arrived before the queue is sent would be refused because of it.
        await Promise.all([device.setStatus(), sync(true)]);
        if (returns && !device.offline) page.reconnected();
      },
      sync: () => sync(),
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
