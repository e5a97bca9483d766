/**
 * An artist's music links: which are recognized, and which can be offered as a sample. Only the address itself is
 * checked.
 */
import type { ListeningContext, MusicKit, MusicService, MusicTarget } from '../../records/music-records.ts';
import { linkHosts } from './music-hosts.ts';

/**
 * The order of the entries matters as well as the names: `musicServices` takes it over, and with
 * it the order of the links in the fingerprint.
 */
const labels: Record<MusicService, string> = {
  spotify: 'Spotify',
  bandcamp: 'Bandcamp',
  soundcloud: 'SoundCloud',
  youtube: 'YouTube',
  appleMusic: 'Apple Music',
};

/** Do not change this order: stored fingerprints depend on it. */
export const musicServices = Object.entries(labels) as readonly [key: MusicService, label: string][];

const soundcloudLists = ['sets', 'likes', 'reposts', 'tracks', 'albums', 'popular-tracks'];

type Found = Omit<MusicTarget, 'label'> | null;

/**
 * The pattern is anchored at both ends, so extra path parts or an id of another length give
 * `null`. Albums and artists are recognized, but only a track can be played.
 */
const spotify = (path: string): Found => {
  const [, kind, id] = /^\/(track|album|artist)\/([A-Za-z0-9]{22})$/.exec(path) ?? [];
  return id ? { service: 'spotify', kind: kind as 'track' | 'album' | 'artist', id, playable: kind === 'track' } : null;
};

/**
 * An id that is not exactly 11 word characters or hyphens is replaced by an empty string. The link
 * is still recognized as YouTube, but cannot be played.
 */
const youtube = (id: string): Found => {
  const playable = /^[\w-]{11}$/.test(id);
  return { service: 'youtube', id: playable ? id : '', playable };
};

/**
 * Two parts, as in `/owl/hoot`, are taken as a track, unless the second is the name of a list:
 * `/owl/sets` is only a link. One part, or more than two, is a link as well.
 */
const soundcloud = (path: string): Found => {
  const parts = path.split('/').filter(Boolean);
  const playable = parts.length === 2 && !soundcloudLists.includes(parts[1] as string);
  return parts.length ? { service: 'soundcloud', id: path, playable } : null;
};

/**
 * Tells the services apart by host. The path loses one closing slash first, so that an address
 * with and without it gives the same id.
 */
const recognised = ({ hostname: host, pathname, searchParams }: URL): Found => {
  const path = pathname.replace(/\/$/, '');
  if (host === linkHosts.spotify) return spotify(path);
  if (host === linkHosts.youtubeShort) return youtube(path.slice(1));
  if (linkHosts.youtube.includes(host)) return youtube(searchParams.get('v') ?? '');
  if (host === linkHosts.soundcloud) return soundcloud(path);
  // From here on only hosts remain for which any path will do, so a bare home page has to be
  // turned away first.
  if (!path) return null;
  // The dots added in front of both sides let the host itself and its subdomains match, but not a
  // longer name that merely ends in the same letters.
  if (`.${host}`.endsWith(`.${linkHosts.bandcamp}`)) return { service: 'bandcamp', playable: false };
  return host === linkHosts.appleMusic ? { service: 'appleMusic', playable: false } : null;
};

/** The item that a link points to; `null` unless it is a plain https link to one of the services. */
export const musicTarget = (value: unknown): MusicTarget | null => {
  const url = typeof value === 'string' && URL.canParse(value) ? new URL(value) : undefined;
  // `URL` drops the port when it is the default one for https, so an explicit 443 passes and any
  // other port is refused. A value that is no address leaves `url` undefined and fails the first
  // comparison.
  if (url?.protocol !== 'https:' || url.username || url.password || url.port) return null;
  const found = recognised(url);
  return found && { ...found, label: labels[found.service] };
};

/**
 * Gives six pairs in a fixed order, `music` first. A missing link stays in the list as an empty
 * string, so every link keeps its position in the fingerprint.
 */
const linksOf = (kit: MusicKit): [key: 'music' | MusicService, url: string][] =>
  (['music', ...musicServices.map(([key]) => key)] as const).map((key) => [key, String(kit[`${key}Url`] || '')]);

/** The fingerprint of the six links and the approval. A confirmation is only valid for exactly these. */
export const musicConfirmationKey = (kit?: MusicKit | null): string =>
  JSON.stringify([...linksOf(kit ?? {}).map(([, url]) => url), kit?.musicEmbedApproved === true]);

export const listeningContext = (given?: MusicKit | null): ListeningContext => {
  const kit = given ?? {};
  // The key is computed anew from the present links and approval, so changing any of them ends the
  // confirmation without an extra step. A kit without a confirmation is never confirmed.
  const confirmed = kit.musicConfirmation === musicConfirmationKey(kit);
  const links = new Map<string, ListeningContext['links'][number]>();
  for (const [key, url] of linksOf(kit)) {
    const target = musicTarget(url);
    // Keyed by address, so a link entered twice appears once: it keeps its first position but
    // takes the later key. A track that is both `musicUrl` and `spotifyUrl` ends up under
    // `spotify`.
    if (target) links.set(url, { url, label: target.label, key, confirmed });
  }
  // Only `musicUrl` can become the sample, and three conditions must hold: a matching
  // confirmation, the approval and, below, a playable target. Links are listed even when
  // unconfirmed.
  const sample = confirmed && kit.musicEmbedApproved === true ? musicTarget(kit.musicUrl) : null;
  // Any source other than `editorial` counts as the artist's own words, and the credit and its
  // address are then emptied.
  const editorial = kit.musicContextSource === 'editorial';
  return {
    links: [...links.values()],
    preview: sample?.playable
      ? { ...sample, url: kit.musicUrl ?? '', title: kit.musicLabel ?? '', confirmedAt: kit.musicConfirmedAt ?? '' }
      : null,
    context: kit.musicContext
      ? {
          text: kit.musicContext,
          source: editorial ? 'editorial' : 'artist',
          credit: (editorial && kit.musicContextCredit) || '',
          creditUrl: (editorial && kit.musicContextCreditUrl) || '',
        }
      : null,
  };
};
