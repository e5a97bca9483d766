/**
 * Stands in for the desktop wrapper: a store that outlives a reload, a switch for offline, the status line and the
 * wrapper's buttons. The function is copied into the page as source text, so it may use nothing outside itself.
 */
import type { HostMessage } from '../../offline-bridge/host.ts';
import type { Wrapped } from '../../offline-bridge/main.ts';

export type Channel = 'object' | 'port';

const standInHost = (channel: Channel): void => {
  const wrapped = window as Wrapped;
  wrapped.kxDesktopOrigin = location.origin;
  // The bridge replaces `navigator.onLine` with its own value, which it gets from here. This is the browser's.
  const browser = Object.getOwnPropertyDescriptor(Navigator.prototype, 'onLine');
  const isOffline = () => localStorage.getItem('desktop-offline') === 'yes' || !browser?.get?.call(navigator);
  const store = caches.open('desktop-host');
  const placeOf = (key: unknown) => `/store/${encodeURIComponent(String(key))}`;
  const make = <Tag extends keyof HTMLElementTagNameMap>(tag: Tag, textContent: string, look: string) => {
    const made = Object.assign(document.createElement(tag), { textContent });
    made.style.cssText = look;
    return made;
  };
  const status = make('output', '', 'flex:1 0 12rem;font-weight:600');

  const commands: Record<string, (request: HostMessage) => unknown> = {
    mode: () => ({ offline: isOffline() }),
    unreachable: () => ({ offline: isOffline() }),
    read: async ({ key }) => (await (await store).match(placeOf(key)))?.text() ?? null,
    write: async ({ key, value }) =>
      value === null
        ? (await store).delete(placeOf(key))
        : (await store).put(placeOf(key), new Response(String(value))),
    status: ({ text }) => status.replaceChildren(String(text)),
    fullscreen: () =>
      document.fullscreenElement ? document.exitFullscreen() : document.documentElement.requestFullscreen(),
  };

  let send: (message: object) => void;
  let turn: Promise<unknown> = Promise.resolve();
  const serve = (request: HostMessage): void => {
    const { id, command = '' } = request;
    turn = turn
      .then(() => commands[command]?.(request))
      .then(
        (result) => send({ id, result }),
        (failure) => send({ id, error: String(failure) }),
      );
  };

  if (channel === 'object') {
    const webview = Object.assign(new EventTarget(), { postMessage: serve });
    send = (data) => webview.dispatchEvent(new MessageEvent('message', { data }));
    wrapped.chrome = Object.assign(wrapped.chrome ?? {}, { webview });
  } else {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = ({ data }) => serve(JSON.parse(data));
    send = (message) => port1.postMessage(JSON.stringify(message));
    // The bridge listens for its port by then.
    addEventListener('DOMContentLoaded', () =>
      dispatchEvent(new MessageEvent('message', { data: 'kx-desktop-port', ports: [port2] })),
    );
  }

  const button = (label: string, press: () => void) =>
    Object.assign(
      make('button', label, 'padding:.4rem .6rem;border:1px solid;background:none;color:inherit;font:inherit'),
      {
        onclick: press,
      },
    );
  const switchLabel = () => (isOffline() ? 'Go online' : 'Go offline');
  const tellConnection = () => {
    line.textContent = switchLabel();
    send({ command: 'connection', offline: isOffline() });
  };
  const line = button(switchLabel(), () => {
    localStorage.setItem('desktop-offline', isOffline() ? 'no' : 'yes');
    tellConnection();
  });
  // Only the browser's own events: the bridge sends such events itself when it is told of a change.
  for (const change of ['online', 'offline'])
    addEventListener(change, ({ isTrusted }) => isTrusted && tellConnection());

  addEventListener('DOMContentLoaded', () => {
    const bar = make(
      'aside',
      '',
      'display:flex;flex-wrap:wrap;align-items:center;gap:.4rem;padding:.4rem 1rem;background:#f0e6d2;color:#1a1410;font:13px system-ui',
    );
    bar.ariaLabel = 'Desktop wrapper';
    const pushes = Object.entries({ prepare: 'Prepare', sync: 'Sync', outbox: 'Saved offline' });
    bar.append(status, line, ...pushes.map(([command, label]) => button(label, () => send({ command }))));
    document.body.prepend(bar);
  });
};

/** What a wrapper runs before the page's own scripts. */
export const hostScript = (channel: Channel): string => `(${standInHost})(${JSON.stringify(channel)});`;

/** `/community/?desktop=1` is the desktop edition with a host object, `?desktop=port` the one with a message port. */
export const channelOf = ({ pathname, searchParams }: URL): Channel | undefined => {
  const asked = pathname.startsWith('/community/') && searchParams.get('desktop');
  return asked ? (asked === 'port' ? 'port' : 'object') : undefined;
};

/** The member page as the wrapper shows it; `bridge` is the script element that brings the bridge. */
export const inWrapper = (page: string, channel: Channel, bridge: string): string =>
  page.replace(/<meta charset[^>]*>/, (charset) => `${charset}<script>${hostScript(channel)}</script>${bridge}`);
