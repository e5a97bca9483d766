/**
 * The script that the desktop edition runs before that of the member page. It is built into a single file without
 * imports.
 */
import { createBridge } from './bridge.ts';
import { apiRoot } from './device.ts';
import { createHost, type Host } from './host.ts';
import { createOutboxDialog } from './outbox-dialog.ts';
import { createSignInHelp } from './sign-in-help.ts';

/** The connection to the host, as an object on the page. */
export interface HostObject extends Pick<EventTarget, 'addEventListener'> {
  postMessage(message: unknown): void;
}

export interface Wrapped {
  kxDesktopOrigin?: string;
  kxOfflineBridgeReady?: boolean;
  chrome?: { webview?: HostObject };
}

const wrapped = window as Wrapped;

const joinHostObject = (host: Host, object: HostObject): void => {
  object.addEventListener('message', (event) => host.receive((event as MessageEvent).data));
  host.connect((message) => object.postMessage(message));
  addEventListener(
    'keydown',
    (event) => {
      if (event.key !== 'F11' || event.altKey || event.ctrlKey || event.metaKey || event.shiftKey) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      if (!event.repeat) host.call('fullscreen').catch(() => {});
    },
    true,
  );
};

const awaitPort = (host: Host): void => {
  const take = ({ data, source, ports: [port] }: MessageEvent) => {
    // Messages with a source come from a page and not from the host.
    if (data !== 'kx-desktop-port' || source || !port) return;
    removeEventListener('message', take);
    port.onmessage = (event) => host.receive(event.data);
    host.connect((message) => port.postMessage(JSON.stringify(message)));
  };
  addEventListener('message', take);
};

/**
 * The page asks the browser whether there is a connection. This also takes the host's answer into account, as the
 * server may be out of reach even with one.
 */
const standInForConnection = (isConnected: () => boolean): void => {
  const browser = Object.getOwnPropertyDescriptor(Navigator.prototype, 'onLine');
  Object.defineProperty(navigator, 'onLine', { get: () => isConnected() && browser?.get?.call(navigator) !== false });
};

const install = (): void => {
  wrapped.kxOfflineBridgeReady = true;
  const host = createHost();
  const { showOutbox, isOpen } = createOutboxDialog(() => bridge);
  const bridge = createBridge({
    host,
    network: fetch.bind(window),
    base: () => document.baseURI,
    page: {
      showOutbox,
      openEntry: createSignInHelp(),
      followed(shows) {
        if (shows.length) document.dispatchEvent(new CustomEvent('kx-offline-synced', { detail: shows }));
        if (isOpen()) showOutbox().catch(() => {});
      },
      disconnected: () => dispatchEvent(new Event('offline')),
      reconnected: () => dispatchEvent(new Event('online')),
    },
  });
  window.fetch = bridge.fetch;
  standInForConnection(() => !bridge.device.offline);

  const object = wrapped.chrome?.webview;
  if (object) joinHostObject(host, object);
  else awaitPort(host);
  // Some hosts run this script only after the page has requested its session.
  if (!object && location.hash === '#/login')
    bridge.started.then(() => (bridge.device.offline ? undefined : bridge.fetch(`${apiRoot}/session`))).catch(() => {});
};

const isMemberPage = /^\/community\/?$/.test(location.pathname) && wrapped.kxDesktopOrigin === location.origin;
if (isMemberPage && window === window.top && !wrapped.kxOfflineBridgeReady) install();
