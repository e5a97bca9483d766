/** The built site with the preview server behind it, on this machine only. */
import { fileURLToPath } from 'node:url';
import { serve } from '@hono/node-server';
import { isTownPath } from './server/addresses.ts';
import { app } from './server/instance.ts';
import { siteFiles } from './server/site-files.ts';

const port = Number(process.env.PORT || 4173);
const site = siteFiles(fileURLToPath(new URL('../site', import.meta.url)));

const server = serve(
  {
    fetch: (request, env) => (isTownPath(new URL(request.url).pathname) ? app.fetch(request, env) : site(request)),
    hostname: '127.0.0.1',
    port,
  },
  ({ port }) =>
    console.log(
      `Sign in as a sample person: http://127.0.0.1:${port}/preview/\nMorvane.Nightfold is open at http://127.0.0.1:${port}/`,
    ),
);
server.on('error', (failure: NodeJS.ErrnoException) => {
  console.error(failure.code === 'EADDRINUSE' ? `Port ${port} is taken. Set PORT to another one.` : failure);
  process.exit(1);
});
// With this flag, the server ends together with the program that started it.
if (process.argv.includes('--end-with-input')) process.stdin.on('end', () => process.exit()).resume();
