/**
 * The service worker that keeps the files of the companion page on the device, and does nothing else. The build writes
 * the text of this function into `keeper.js`.
 */

type WorkerEvent = Event & {
  request: Request;
  waitUntil(work: Promise<unknown>): void;
  respondWith(answer: Promise<Response>): void;
};

interface WorkerScope {
  addEventListener(type: 'install' | 'activate' | 'fetch', listener: (event: WorkerEvent) => void): void;
  skipWaiting(): Promise<void>;
}

export const keepFiles = (scope: WorkerScope, version: string, paths: string[]): void => {
  const shelf = `kx-door-offline-${version}`;
  const fetchAll = async () => {
    await (await caches.open(shelf)).addAll(paths.map((path) => new Request(path, { cache: 'no-cache' })));
    await scope.skipWaiting();
  };
  const dropOlder = async () => {
    for (const name of await caches.keys())
      if (name.startsWith('kx-door-offline-') && name !== shelf) await caches.delete(name);
  };
  scope.addEventListener('install', (event) => event.waitUntil(fetchAll()));
  scope.addEventListener('activate', (event) => event.waitUntil(dropOlder()));
  // The stored file is used first, as a request may neither arrive nor fail on a weak signal.
  scope.addEventListener('fetch', (event) => {
    const { pathname } = new URL(event.request.url);
    if (paths.includes(pathname))
      event.respondWith(
        caches.match(pathname, { cacheName: shelf, ignoreVary: true }).then((kept) => kept ?? fetch(event.request)),
      );
  });
};
