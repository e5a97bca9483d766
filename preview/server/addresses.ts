/** Which paths the preview server answers itself, and where its stand-in players are. */

/** The paths that the preview server answers. All others belong to the site's own files. */
const served =
  /^\/(?:api\/community|preview|community\/media|event-media|homepage-show-media|data|calendars|t|assets\/film-[a-z0-9-]+\.(?:mp4|webp))(?:\/|$)/;

export const isTownPath = (path: string): boolean => served.test(path);

/** The addresses of shows open the member page too. */
export const pagePath = (path: string): string =>
  /^\/community\/show\/[^/]+\/?$/.test(path) ? '/community/index.html' : path;

/** Where the stand-ins for the outside players are served. */
export const playersPath = '/preview/players';

const standIns = ['spotify', 'soundcloud', 'youtube', 'youtube-private']
  .map((host) => `<meta name="kx-player-${host}" content="${playersPath}/${host}">`)
  .join('');

/** For tests whose browser cannot add a script: the page brings this one, which runs before the site's own files. */
const script = process.env.PAGE_SCRIPT ? `<script>${process.env.PAGE_SCRIPT}</script>` : '';

/** A page of the site with its players' hosts set to the stand-ins. */
export const withStandIns = (page: string): string => page.replace('</head>', () => `${standIns}${script}</head>`);
