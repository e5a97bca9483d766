// Serves devices that hold a door's encrypted copy: a visit that finds no connection goes on to the door's companion.
/** @type {any} */
const worker = self;
worker.addEventListener('install', () => worker.skipWaiting());
worker.addEventListener('fetch', (/** @type {any} */ event) => {
  if (event.request.mode !== 'navigate') return;
  event.respondWith(fetch(event.request).catch(() => Response.redirect('/door-offline/')));
});
