/** The hosts of the outside music services. */
import { playerHosts } from '../../kit/deployment.ts';

/** Whose links are recognised. */
export const linkHosts = {
  spotify: 'open.spotify.com',
  youtube: ['youtube.com', 'www.youtube.com'],
  youtubeShort: 'youtu.be',
  soundcloud: 'soundcloud.com',
  bandcamp: 'bandcamp.com',
  appleMusic: 'music.apple.com',
};

export type PlayerHost = keyof typeof playerHosts;

/** Where a player is loaded from. Whoever serves the page names another place in `<meta name="kx-player-<host>">`. */
export const playerHost = (host: PlayerHost): string =>
  document.querySelector<HTMLMetaElement>(`meta[name="kx-player-${host}"]`)?.content ?? playerHosts[host];
