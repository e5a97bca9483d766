/** Which addresses are whose. */

/** The addresses the town answers; everything else belongs to the site around it. */
const served = /^\/(?:api\/community|preview|community\/media|event-media|homepage-show-media|data|calendars)(?:\/|$)/;

/** The scene's photos and films among the site's own files. */
const sceneFile = /^\/assets\/[a-z0-9-]+\.(?:webp|mp4)$/;

export const isTownPath = (path: string): boolean => served.test(path) || sceneFile.test(path);

/** The member page also answers to the addresses of shows. */
export const pagePath = (path: string): string =>
  /^\/community\/show\/[^/]+\/?$/.test(path) ? '/community/index.html' : path;
