/** The images and the look of band and venue pages. */
import { plainLook, profileCosmeticGroups } from '../../site/account/shared/community-customization.ts';
import type { DraftValues, LookField, PageLook } from '../../site/records/shared-edit-records.ts';
import type { Account } from '../account/people.ts';
import { mediaUrl } from '../posts/media.ts';
import { pageImages, settingsOf } from '../posts/tagged-photos.ts';
import { refuse } from '../server/http.ts';
import { isAdministrator } from '../server/rights.ts';
import type { ShowsMedia, Town } from '../server/town.ts';
import { withoutEmpty } from '../server/without-empty.ts';
import type { RowChange } from '../staff/records/relations.ts';
import { sharedPage } from './teams.ts';

type StoredLook = Record<LookField | 'photo' | 'banner', string> & Record<'bannerX' | 'bannerY', number>;

export const stores = () => ({
  /** By page, as in `artist:<id>`. */
  pageLooks: new Map<string, Partial<StoredLook>>(),
});

const lookFields: readonly LookField[] = ['accent', 'background', 'frame', 'photoStyle', 'bannerStyle', 'font'];

const storedLook = (town: Town, page: string) =>
  ({
    ...Object.fromEntries(lookFields.map((field) => [field, plainLook[field]])),
    photo: '',
    banner: '',
    bannerX: 50,
    bannerY: 50,
    ...town.pageLooks.get(page),
  }) as StoredLook;

const recordOf = (town: Town, page: string) => sharedPage(town, ...(page.split(':') as [string, string]));

/** The look of a page, to be merged into its record. Empty if nobody has chosen one. */
export const lookOf = (town: Town, viewer: Account | undefined, page: string): PageLook => {
  const look = town.pageLooks.get(page) ?? {};
  const tagged = pageImages(town, viewer, page);
  const photoUrl = look.photo ? mediaUrl(town, look.photo) : recordOf(town, page)?.photoUrl;
  return {
    ...withoutEmpty({ ...look, photoUrl, bannerUrl: mediaUrl(town, look.banner ?? '') }),
    ...tagged,
    taggedImageSelected: { photo: Boolean(tagged.photoUrl), banner: Boolean(tagged.bannerUrl) },
  };
};

export const showsMedia: ShowsMedia = (town, _, media) =>
  [...town.pageLooks.values()].some(({ photo, banner }) => photo === media || banner === media);

/**
 * For merges: a page with a look but no photo takes the other's upload. One without a look gets the other's whole row.
 */
export const photoJoined = (town: Town, kept: string, merged: string): RowChange[] => {
  const before = town.pageLooks.get(kept);
  const photo = town.pageLooks.get(merged)?.photo;
  return before && photo && !recordOf(town, kept)?.photoUrl
    ? [{ store: 'pageLooks', key: kept, before, after: { ...before, photo } }]
    : [];
};

/* ---- In the shared draft ---- */

/** The look for the draft. Where a portfolio photo is shown, the hidden upload is left out. */
export const lookValues = (town: Town, page: string): DraftValues => {
  const look = storedLook(town, page);
  const { photoUrl, bannerUrl } = pageImages(town, undefined, page);
  return {
    ...look,
    ...(photoUrl && { photo: '' }),
    ...(bannerUrl && { banner: '' }),
    clearPhoto: false,
    clearBanner: false,
  };
};

/** Refuses looks that this editor cannot choose. The present one may always stay. */
export const checkLook = (town: Town, page: string, editor: Account, field: string, value: unknown): void => {
  if (!lookFields.includes(field as LookField) || storedLook(town, page)[field as LookField] === value) return;
  const option = profileCosmeticGroups[field]?.find((known) => known.value === value);
  if (!option || (option.admin && !isAdministrator(editor))) refuse(400, 'This look is not available to u.');
};

const percent = (value: unknown): number => Math.min(100, Math.max(0, Math.round(Number(value))));

export const publishLook = (town: Town, page: string, values: DraftValues): void => {
  const look = { ...storedLook(town, page), bannerX: percent(values.bannerX), bannerY: percent(values.bannerY) };
  for (const field of lookFields) look[field] = String(values[field]);
  const published = lookValues(town, page);
  for (const [field, clear] of [
    ['photo', 'clearPhoto'],
    ['banner', 'clearBanner'],
  ] as const) {
    if (!values[clear] && values[field] === published[field]) continue;
    look[field] = values[clear] ? '' : String(values[field]);
    // A new or removed image also replaces a chosen portfolio photo.
    const chosen = settingsOf(town, page);
    if (chosen[`${field}Id`])
      town.pagePhotos.set(page, { ...chosen, [`${field}Id`]: '', revision: chosen.revision + 1 });
    if (field === 'photo') Object.assign(recordOf(town, page) ?? {}, { photoUrl: mediaUrl(town, look.photo) });
  }
  town.pageLooks.set(page, look);
};
