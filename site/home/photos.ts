/** The photos of the gallery. The site brings some along, until those of the community have loaded. */
import type { SitePhoto } from '../records/photo-records.ts';

/** `credit` names the band, the venue and the photographer. "?" means unknown. */
const photo = (id: string, alt: string, credit: string): SitePhoto => {
  // A credit with fewer than three parts gives empty strings for the rest, while a "?" is kept as
  // it stands.
  const [band = '', venue = '', photographer = ''] = credit.split(' • ');
  // The whole credit stays on as the label. The empty `src` is only a placeholder: `archive` and
  // `recent` spread this object first and then set their own path, so their order of properties
  // matters.
  return { id, src: '', alt, band, venue, credit: photographer, label: credit };
};

/**
 * The prefix goes into the id as well as the paths: 'topknot' becomes the id 'archive-topknot'.
 * These photos get no `preview`.
 */
const archive = (name: string, alt: string, credit: string): SitePhoto => ({
  ...photo(`archive-${name}`, alt, credit),
  src: `/assets/archive-${name}.webp`,
  thumbnail: `/assets/thumb-archive-${name}.webp`,
});

/**
 * Here the id is the bare file name, and a separate display size is set as `preview`.
 */
const recent = (file: string, alt: string, credit: string): SitePhoto => ({
  ...photo(file, alt, credit),
  src: `/assets/photo-${file}.webp`,
  preview: `/assets/display-${file}.webp`,
  thumbnail: `/assets/thumb-${file}.webp`,
});

const big = (shown: SitePhoto): SitePhoto => ({ ...shown, scale: 'big' });

/**
 * The order matters, because `rankedPhotoSets` cuts this list by `builtInSets`. Each big photo
 * opens a set of three.
 */
const builtIn: readonly SitePhoto[] = [
  big(recent('arms-up', 'The whole room has its arms up', 'Las Cucharas • Roller Palace • Ines Karr')),
  recent(
    'hat-singer',
    'A singer in a hat holds the microphone with both hands',
    'Tomo Vale Trio • The Velvet Ledger • Dev Okafor',
  ),
  archive('first-night', 'Four people and a drummer share a small red stage', 'Ghost Pension • Dry Dock 4 • ?'),

  recent('slow-chord', 'Fingers hold one chord on a long neck', 'Marrow • The Tin Cathedral • Mara Voss'),
  archive(
    'string-lights',
    'One guitar, string lights, and every chair taken',
    'Gutter Almanac • Paper Moon Laundromat • Mara Voss',
  ),
  archive('count-in', 'A drummer counts in, sticks still in the air', 'Concrete Orchard • Corner Cellar • Dev Okafor'),
  recent('late-horn', 'The horn comes in late and everybody grins', 'Brass Knuckle Lunch • Union Hall 9 • Tomas Reyes'),

  big(recent('blue-beams', 'Blue light falls on a band of five', 'Low Tide Signal • The Anvil Room • Dev Okafor')),
  archive('topknot', 'A guitarist turns away from the lamps', 'Aunt Static • Corner Cellar • Ines Karr'),
  recent('green-strings', 'A hand on six strings, very close', 'Nan’s Carpet • Roller Palace • Mara Voss'),

  recent('both-sticks', 'Both sticks up, the cymbals still shaking', 'Grief Cardio • Union Hall 9 • Tomas Reyes'),
  archive('front-row', 'The front row, seen from the row behind it', 'Wet Signature • The Anvil Room • Mara Voss'),
  archive('after-the-rain', 'A quiet set for forty chairs', 'Cousin Fog • Saint Orrin Parish Hall • ?'),
  recent('whisper', 'Somebody sings so quietly that nobody moves', 'Ines Karr • Saint Orrin Parish Hall • Dev Okafor'),

  big(recent('pier-night', 'A band plays to a pier full of people', 'Warm Bandit • Dry Dock 4 • Ines Karr')),
  archive('long-hair', 'Long hair, short song', 'The Long Receipts • Union Hall 9 • Tomas Reyes'),
  archive('borrowed-guitar', 'A borrowed guitar in black and white', 'Horse Insurance • The Long Counter • Mara Voss'),

  recent(
    'moths',
    'A band in green light, like moths around a sign',
    'Moth Department • The Tin Cathedral • Tomas Reyes',
  ),
  archive('piano-night', 'One keyboard on a stage made for ten people', 'Sleeper Train • ? • Ines Karr'),
  recent('cymbal', 'A drummer leans into the last cymbal', 'Velvet Hinge • The Velvet Ledger • Dev Okafor'),
  archive('one-more', 'The crowd asks for one more', '? • The Anvil Room • Dev Okafor'),
];

/**
 * The sizes add up to 21, the number of built-in photos. A photo added without raising a size here
 * would land in no set.
 */
const builtInSets = [3, 4, 3, 4, 3, 4];

/** This one list is shared by the carousel and the viewer, so it is changed in place. */
export const photos: SitePhoto[] = [...builtIn];

/**
 * The path has to start with one of two folders on this site, so a full address of another host
 * fails. A missing `src` fails too.
 */
const isShowable = ({ id, label, src }: SitePhoto): boolean =>
  Boolean(id && label) && /^\/(?:assets|community\/media)\//.test(src);

/** Replaces the list with the community's photos, if all of them are valid. */
export const replacePhotoCatalog = (items: unknown): boolean => {
  // One bad item or an empty list refuses the whole answer, and the photos on show stay as they
  // were.
  if (!Array.isArray(items) || !items.length || !items.every((item) => item && isShowable(item))) return false;
  photos.splice(0, photos.length, ...items);
  return true;
};

/** The photos in sets, as the carousel shows them. */
export const rankedPhotoSets = (items: readonly { id: string }[] = photos): string[][] => {
  const ids = items.map(({ id }) => id);
  // Only the same ids in the same order get the hand-made sizes. Other lists get one size of three
  // per photo, which is more than enough: seven photos give sets of 3, 3 and 1, and the four empty
  // ones are dropped.
  const sizes = ids.join() === builtIn.map(({ id }) => id).join() ? builtInSets : ids.map(() => 3);
  const rest = [...ids];
  return sizes.map((size) => rest.splice(0, size)).filter((set) => set.length);
};

/**
 * The second remainder keeps steps backwards in range: from index 0 with step -1 and 21 photos, -1
 * becomes 20. The length must be above zero. Its default is read at each call, so it follows a
 * replaced catalog.
 */
export const nextPhotoIndex = (index: number, step: number, length = photos.length): number =>
  (((index + step) % length) + length) % length;
