/** The hosts of the outside music services. */
import { playerHosts } from '../../kit/deployment.ts';

/** The hosts whose links are recognized. */
export const linkHosts = {
  spotify: 'open.spotify.com',
  youtube: ['youtube.com', 'www.youtube.com'],
  youtubeShort: 'youtu.be',
  soundcloud: 'soundcloud.com',
  bandcamp: 'bandcamp.com',
  appleMusic: 'music.apple.com',
};

export type PlayerHost = keyof typeof playerHosts;

/** The host from which a player is loaded. A `<meta name="kx-player-<host>">` in the page can name another one. */
export const playerHost = (host: PlayerHost): string =>
  document.querySelector<HTMLMetaElement>(`meta[name="kx-player-${host}"]`)?.content ?? playerHosts[host];
