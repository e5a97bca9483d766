/** Puts the preview server inside the development server. */
import { fileURLToPath } from 'node:url';
import { getRequestListener } from '@hono/node-server';
import type { Plugin } from 'vite';
import { channelOf, inWrapper } from './desktop/stand-in-host.ts';
import { isTownPath, pagePath, withStandIns } from './server/addresses.ts';

/**
 * Both paths are worked out from the place of this module, so they do not depend on the directory
 * the server is started in.
 */
const instance = fileURLToPath(new URL('./server/instance.ts', import.meta.url));
const bridge = fileURLToPath(new URL('../offline-bridge/main.ts', import.meta.url));

export const previewServer = (): Plugin => ({
  name: 'preview-server',
  apply: 'serve',
  transformIndexHtml(page, { originalUrl = '/' }) {
    const channel = channelOf(new URL(originalUrl, 'http://localhost'));
    const script = `<script type="module" src="/@fs/${bridge.replace(/^\//, '')}"></script>`;
    return withStandIns(channel ? inWrapper(page, channel, script) : page);
  },
  configureServer(server) {
    // Loaded for each call, so that an edit under `preview/` counts at once.
    const answer = getRequestListener(
      async (request, env) => (await server.ssrLoadModule(instance)).app.fetch(request, env),
      {
        overrideGlobalObjects: false,
      },
    );
    // Requests for the town end here, without `next`. Others go on to Vite with their path
    // rewritten and their query kept.
    server.middlewares.use((request, response, next) => {
      const [path = '/', ...query] = (request.url ?? '/').split('?');
      if (isTownPath(path)) return void answer(request, response);
      request.url = [pagePath(path), ...query].join('?');
      next();
    });
  },
});
