/** Pictures that members uploaded. Every photo on the site is one of these: what is changed here changes everywhere. */
import { Hono } from 'hono';
import { sameValue } from '../../site/kit/sync/merge.ts';
import type { MediaFields, MediaItem, MediaUse, PhotoCredit, UploadedImage } from '../../site/records/media-records.ts';
import type { Account } from '../account/people.ts';
import { pictureFrom } from '../server/files.ts';
import { body, type Env, member, once, refuse, text, texts } from '../server/http.ts';
import { keepPrivateFile } from '../server/private-files.ts';
import type { Town } from '../server/town.ts';

export interface StoredMedia extends Required<MediaFields> {
  id: string;
  account: string;
  /** The picture's address, for those who may see it. */
  url: string;
  at: number;
  bytes: number;
  revision: number;
  hidden?: boolean;
  /** Hidden by moderation. Only moderators can undo that, which restores the owner's own choice. */
  blocked?: { wasHidden: boolean } | undefined;
  legacy?: boolean;
  /** The addresses of a drawn sample. An uploaded picture is in `privateFiles` under its id. */
  drawn?: Record<'src' | 'preview' | 'thumbnail', string>;
}

export const stores = () => ({ media: new Map<string, StoredMedia>() });

export const noCredits: PhotoCredit = {
  band: '',
  bandId: '',
  venue: '',
  venueId: '',
  credit: '',
  photographerId: '',
  noBand: false,
  genres: [],
};

/** Puts a picture into its owner's library: private, and with no permission given. */
export const addMedia = (
  town: Town,
  given: Pick<StoredMedia, 'id' | 'account'> & Partial<StoredMedia>,
): StoredMedia => {
  const media: StoredMedia = {
    url: `/community/media/${encodeURIComponent(given.id)}`,
    at: town.clock.now(),
    bytes: 0,
    revision: 1,
    creatorName: '',
    caption: '',
    alt: '',
    credits: noCredits,
    eventIds: [],
    artistIds: [],
    visibility: 'private',
    rightsAttestation: '',
    permittedUses: [],
    ...given,
  };
  town.media.set(media.id, media);
  return media;
};

/** New credits also reach the posts that show the picture. */
export const changeMedia = (town: Town, media: StoredMedia, change: Partial<StoredMedia>): void => {
  const isRecredited =
    change.credits && !sameValue(creditsFrom(town, change.credits), creditsFrom(town, media.credits));
  Object.assign(media, change, { revision: media.revision + 1 });
  for (const post of town.posts.values())
    if (post.mediaId === media.id)
      Object.assign(post, isRecredited && media.credits, { mediaRevision: media.revision });
};

/** The address of a picture; nothing for an empty or unknown id, or while the picture is hidden. */
export const mediaUrl = (town: Town, id: string | undefined): string | undefined => {
  const media = town.media.get(id ?? '');
  return media?.hidden ? undefined : media?.url;
};

/** A picture that a member wants to use, if it is theirs. */
export const ownMedia = (town: Town, account: Account, id: unknown): StoredMedia => {
  const media = town.media.get(String(id));
  return media?.account === account.id ? media : refuse(400, 'Upload this picture again.');
};

/** Whether the creator allows a public use of a picture, and its owner has not hidden it. */
export const permits = (media: StoredMedia | undefined, use: MediaUse): boolean =>
  Boolean(media && !media.hidden && media.rightsAttestation && media.permittedUses.includes(use));

/** A file as its owner is given it. */
export const mediaItem = ({ account, url, at, hidden, legacy = false, drawn, ...item }: StoredMedia): MediaItem => ({
  ...item,
  preview: `${url}/preview`,
  original: `${url}/original`,
  created: new Date(at).toISOString(),
  state: hidden ? 'hidden' : 'available',
  legacy,
});

/** Credits as a form sends them: a page or a member that was chosen from a list comes without its name. */
export const creditsFrom = (town: Town, sent: Partial<PhotoCredit> | undefined): PhotoCredit => {
  const noBand = Boolean(sent?.noBand);
  const bandId = noBand ? '' : text(sent?.bandId);
  const venueId = text(sent?.venueId);
  const photographerId = text(sent?.photographerId);
  return {
    bandId,
    band: town.bands.get(bandId)?.name ?? text(sent?.band, 150),
    venueId,
    venue: town.venues.get(venueId)?.name ?? text(sent?.venue, 200),
    photographerId,
    credit: town.profiles.get(photographerId)?.display_name ?? text(sent?.credit, 150),
    noBand,
    genres: texts(sent?.genres),
  };
};

export const routes = new Hono<Env>().post('/uploads', async (call) => {
  const { id: account } = member(call);
  const { town } = call.var;
  const sent = await body(call);
  const keep = () => {
    const bytes = pictureFrom(sent.base64);
    const credit = text(sent.credit, 500);
    const caption = text(sent.caption, 600);
    const { id, url, revision } = addMedia(town, {
      id: keepPrivateFile(town, { account, bytes }),
      account,
      bytes: bytes.length,
      creatorName: credit,
      caption,
      credits: { ...noCredits, credit },
    });
    return { id, url, credit, caption, revision } satisfies UploadedImage;
  };
  return call.json(await once(town, call.var.account, sent.requestId, keep));
});
