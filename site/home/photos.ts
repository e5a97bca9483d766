/** The photos of the gallery: those the site brings along, until the community's own take their place. */
import type { CommunityPhoto } from '../posts/photo-records.ts';

type Credit = [band: string, venue: string, photographer: string];

const photo = (id: string, alt: string, credit: Credit): CommunityPhoto => {
  const [band, venue, photographer] = credit.map((name) => name || '?') as Credit;
  return { id, src: '', alt, band, venue, credit: photographer, label: [band, venue, photographer].join(' • ') };
};

const archive = (name: string, alt: string, ...credit: Credit): CommunityPhoto => ({
  ...photo(`archive-${name}`, alt, credit),
  src: `/assets/archive-${name}.webp`,
  thumbnail: `/assets/thumb-archive-${name}.webp`,
});

const recent = (file: string, alt: string, ...credit: Credit): CommunityPhoto => ({
  ...photo(file, alt, credit),
  src: `/assets/photo-${file}.webp`,
  preview: `/assets/display-${file}.webp`,
  thumbnail: `/assets/thumb-${file}.webp`,
});

const big = (shown: CommunityPhoto): CommunityPhoto => ({ ...shown, scale: 'big' });

const builtIn: readonly CommunityPhoto[] = [
  big(recent('chorus', 'A whole room sings with its arms up', 'Las Cucharas', 'Roller Palace', 'Ines Karr')),
  recent(
    'bass-corner',
    'A bass player leans against the wall, eyes shut',
    'Velvet Hinge',
    'The Velvet Ledger',
    'Dev Okafor',
  ),
  archive('first-night', 'Four people on a stage made of pallets', 'Ghost Pension', 'Dry Dock 4', ''),

  recent('two-songs', 'Smoke, two amplifiers, one slow chord', 'Marrow', 'The Tin Cathedral', 'Mara Voss'),
  archive('laundry', 'A trio plays between washing machines', 'Paper Lanterns', 'Paper Moon Laundromat', 'Mara Voss'),
  archive('merch-table', 'Hands over a table of tapes and patches', '', 'Corner Cellar', 'Dev Okafor'),
  recent('horns', 'Four horns lift at the same time', 'Brass Knuckle Lunch', 'Union Hall 9', 'Tomas Reyes'),

  big(recent('crowd-light', 'One lamp swings over the front row', 'Grief Cardio', 'The Anvil Room', 'Dev Okafor')),
  archive('pedals', 'Eleven pedals and a pair of slippers', 'Aunt Static', 'Corner Cellar', 'Ines Karr'),
  recent('last-train', 'A synthesizer glows in an empty hall', 'Sleeper Train', 'Dry Dock 4', 'Mara Voss'),

  recent('parish', 'A singer under paper stars', 'Ines Karr', 'Saint Orrin Parish Hall', 'Tomas Reyes'),
  archive('load-in', 'Three friends carry one cabinet up the stairs', 'The Long Receipts', 'Union Hall 9', ''),
  archive(
    'floor-show',
    'A band plays on the floor, the crowd stands around it',
    'Wet Signature',
    'The Anvil Room',
    'Mara Voss',
  ),
  recent('drums', 'Sticks blur over a taped snare', 'Concrete Orchard', 'Switchyard Records', 'Dev Okafor'),

  big(recent('skaters', 'People on roller skates circle the stage', 'Warm Bandit', 'Roller Palace', 'Ines Karr')),
  archive('banjo', 'A banjo held above the heads', 'Gravel Psalm', 'Dry Dock 4', 'Tomas Reyes'),
  archive('long-counter', 'A quiet set at the end of a long bar', 'Horse Insurance', 'The Long Counter', 'Mara Voss'),

  recent('moths', 'Silhouettes against the exit sign', 'Moth Department', 'The Tin Cathedral', 'Tomas Reyes'),
  archive('rehearsal', 'Rehearsal by the light of one open fridge', 'Minor Appliance', '', 'Ines Karr'),
  recent(
    'encore',
    'The band looks at each other before the last song',
    'Low Tide Signal',
    'The Anvil Room',
    'Dev Okafor',
  ),
  archive('sweeping-up', 'Somebody sweeps confetti after the show', '', 'Union Hall 9', 'Dev Okafor'),
];

const builtInSets = [3, 4, 3, 4, 3, 4];

/** One list, shared by the carousel and the viewer, and changed in place. */
export const photos: CommunityPhoto[] = [...builtIn];

const isShowable = ({ id, label, src }: CommunityPhoto): boolean =>
  Boolean(id && label) && /^\/(?:assets|community\/media)\//.test(src);

/** Takes the community's photos, all of them or none. */
export const replacePhotoCatalog = (items: unknown): boolean => {
  if (!Array.isArray(items) || !items.length || !items.every((item) => item && isShowable(item))) return false;
  photos.splice(0, photos.length, ...items);
  return true;
};

/** The photos in the sets in which the carousel turns them. */
export const rankedPhotoSets = (items: readonly { id: string }[] = photos): string[][] => {
  const ids = items.map(({ id }) => id);
  const sizes = ids.join() === builtIn.map(({ id }) => id).join() ? builtInSets : ids.map(() => 3);
  let from = 0;
  return sizes.map((size) => ids.slice(from, (from += size))).filter((set) => set.length);
};

export const nextPhotoIndex = (index: number, step: number, length = photos.length): number =>
  (((index + step) % length) + length) % length;
