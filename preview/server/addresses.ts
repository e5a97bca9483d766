/** Which addresses are whose. */

/** The addresses the town answers; everything else belongs to the site around it. */
const served =
  /^\/(?:api\/community|preview|community\/media|event-media|homepage-show-media|data|calendars|assets\/film-[a-z0-9-]+\.(?:mp4|webp))(?:\/|$)/;

export const isTownPath = (path: string): boolean => served.test(path);

/** The member page also answers to the addresses of shows. */
export const pagePath = (path: string): string =>
  /^\/community\/show\/[^/]+\/?$/.test(path) ? '/community/index.html' : path;
