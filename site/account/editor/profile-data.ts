/** Reads the form of the page editor, both as the record to save and as the page to preview. */
import { readPhotoCredits } from '../../kit/forms/photo-credit-fields.ts';
import { csv, writtenLinks } from '../../kit/forms/typed-lists.ts';
import type { PhotoCredit } from '../../kit/widgets/photo-credits.ts';
import type { Profile, ProfileContent, ProfileOptions, ProfileType } from '../../records/profile-records.ts';
import { connectionPlatforms } from '../shared/community-customization.ts';
import { sectionKeys } from '../shared/profile-presentation.ts';

/** The body of `PUT /profile`. */
export interface ProfileChange extends ProfileContent {
  /**
   * Comes from the stored record and not from a field, and is 0 for a record that has none.
   */
  editRevision: number;
  portfolio: PhotoChange[];
}

/**
 * The credits and the caption of one photo. The revision of the photo is sent along under another
 * name than in the stored record.
 */
interface PhotoChange extends Partial<PhotoCredit> {
  id: string;
  mediaRevision: number;
  caption?: string;
}

/**
 * Each name is both a field of the form and a key of the record, and the type LookField is made
 * from this list. A name without a field in the form would be saved as an empty text.
 */
export const lookFields = [
  'bannerStyle',
  'bannerColor',
  'photoStyle',
  'photoColor',
  'font',
  'fontColor',
  'background',
  'backgroundColor',
  'frame',
  'accent',
] as const;

/** For each picture: its file field, its "Remove" checkbox, and its field in the record. */
export const pictureFields = [
  ['photoFile', 'clearPhoto', 'photo'],
  ['bannerFile', 'clearBanner', 'banner'],
  ['backgroundFile', 'clearBackground', 'backgroundPhoto'],
] as const;

/** Reads `label | address`. */
export const readLink = (line: string) => {
  // "shop | address" gives the two parts. A line without a bar is used as both label and address,
  // "shop |" gives an empty address, and anything after a second bar is dropped.
  const [label = '', url = label] = line.split('|').map((piece) => piece.trim());
  return { label, url };
};

/**
 * What the member can edit here is read from the fields, and the rest is copied from the stored
 * record, so that saving does not lose it. FormData leaves out disabled fields and unchecked
 * boxes: they read as an empty text or an empty list.
 */
export const profileData = (form: HTMLFormElement, stored: Profile, options?: ProfileOptions): ProfileChange => {
  const data = new FormData(form);
  const text = (name: string) => String(data.get(name) ?? '');
  const all = (name: string) => data.getAll(name).map(String);
  const lines = (name: string) => text(name).split(/\r?\n/);
  // A position without a field is the middle, 50.
  const percent = (name: string) => Number(data.get(name) ?? 50);
  /** The stored picture, unless "Remove" is checked. */
  const picture = (id: string | undefined, removed: string) => (data.has(removed) ? '' : (id ?? ''));

  // Everyone is a fan, whether or not it is checked. The Set drops repeats: artist checked, and
  // artist again among the stored older types, gives fan and artist.
  const types = [...new Set(['fan', ...all('types'), ...(stored.legacyTypes ?? [])])] as ProfileType[];
  const isArtist = types.includes('artist');
  const visible = all('sectionVisible');
  // A record without this setting gets it from its older yes-or-no flag. The flag that is sent is
  // worked out from the setting again, so the two agree.
  const privacy = stored.privacy ?? (stored.public ? 'public' : 'ghost');
  const { catalog, photographers } = { catalog: options?.editorCatalog, photographers: options?.photographers };
  // The fields of a photo end in its id, as in caption_ID. They are read only while the
  // photographer type is chosen. Otherwise the stored credits and caption are sent back, so that
  // dropping the type does not empty them.
  const photoChange = ({ id, revision, ...photo }: NonNullable<Profile['portfolio']>[number]): PhotoChange =>
    types.includes('photographer')
      ? {
          id,
          mediaRevision: revision,
          ...readPhotoCredits(data, `_${id}`, { ...catalog, ...(photographers && { photographers }) }),
          caption: text(`caption_${id}`),
        }
      : { ...photo, id, mediaRevision: revision };

  // The form lists the visible sections but the record lists the hidden ones, so each known
  // section that is not checked counts as hidden. Every platform gets an entry in the connections,
  // with an empty text where no address was typed.
  return {
    editRevision: stored.editRevision ?? 0,
    username: text('username'),
    display_name: text('display_name'),
    pronouns: text('pronouns'),
    bio: text('bio'),
    firstShowMemory: text('firstShowMemory'),
    photo: picture(stored.photo, 'clearPhoto'),
    banner: picture(stored.banner, 'clearBanner'),
    backgroundPhoto: picture(stored.backgroundPhoto, 'clearBackground'),
    bannerX: percent('bannerX'),
    bannerY: percent('bannerY'),
    backgroundX: percent('backgroundX'),
    backgroundY: percent('backgroundY'),
    backgroundCredit: text('backgroundCredit'),
    backgroundCreditUrl: text('backgroundCreditUrl'),
    ...(Object.fromEntries(lookFields.map((field) => [field, text(field)])) as Record<
      (typeof lookFields)[number],
      string
    >),
    profileMotion: text('profileMotion') === 'reduced' ? 'reduced' : 'system',
    sections: {
      order: JSON.parse(text('sectionOrder') || '[]'),
      hidden: sectionKeys.filter((key) => !visible.includes(key)),
    },
    songUrl: text('songUrl'),
    types,
    publicRoles: all('publicRoles'),
    // Visibility is changed in the settings, so it is sent back unchanged.
    privacy,
    public: privacy === 'public',
    historyPublic: stored.historyPublic ?? false,
    futurePublic: stored.futurePublic ?? false,
    bookPublic: stored.bookPublic ?? true,
    profileSceneId: text('profileSceneId'),
    contactPreference: (text('contactPreference') || 'links') as ProfileContent['contactPreference'],
    links: lines('links').filter(Boolean).map(readLink),
    connections: Object.fromEntries(
      connectionPlatforms.map(({ value }) => [value, text(`connection_${value}`).trim()]),
    ),
    // Bands edit these on their shared page.
    genres: isArtist ? (stored.genres ?? []) : [],
    hometown: isArtist ? (stored.hometown ?? '') : '',
    music_links: isArtist ? (stored.music_links ?? []) : [],
    business: text('business'),
    categories: csv(text('categories')),
    shop_links: writtenLinks(text('shop_links')),
    booking_links: writtenLinks(text('booking_links')),
    portfolio_links: writtenLinks(text('portfolio_links')),
    favorite_genres: all('favorite_genres'),
    favorite_artist_ids: all('favorite_artist_ids'),
    featured_artist_id: text('featured_artist_id'),
    featured_artist_note: text('featured_artist_note'),
    featured: stored.featured ?? [],
    portfolio: (stored.portfolio ?? []).map(photoChange),
  };
};
