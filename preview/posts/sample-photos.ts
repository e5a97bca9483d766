/** A photographer who follows one band around, the pages that use her work, and files in every state. */
import { publish } from '../account/portfolio.ts';
import { addPeople, open, sampleId } from '../sample/sample-people.ts';
import { hour } from '../server/clock.ts';
import type { Town } from '../server/town.ts';
import type { StoredMedia } from './media.ts';
import { repost } from './page-photos.ts';
import { creditedTo, samplePicture, shots } from './sample-media.ts';

const day = 24 * hour;

/**
 * Seven captions serve fourteen pictures, so each comes up twice. The blank one leaves `hinge-4`
 * and `hinge-11` without a caption.
 */
const captions = [
  'The surprise chord, as it happened.',
  'Marisol counts in with her eyebrows.',
  'Sold out, if you count the stairs.',
  '',
  'Borrowed strings, own blisters.',
  'Soundcheck, before the room got warm.',
  'They turned every light on for the last one.',
];

/**
 * The photographer is added before her pictures, which are stored under her account and credited
 * to her.
 */
const followTheBand = (town: Town): void => {
  addPeople(town, {
    'yuki.b': {
      name: 'Yuki Brandt',
      about: 'Photographer whose work appears on band and venue pages',
      page: {
        ...open,
        types: ['fan', 'photographer'],
        reviews: [
          { type: 'fan', status: 'approved' },
          { type: 'photographer', status: 'approved' },
        ],
        bio: 'One band, one lens, every night they will have me.',
      },
    },
  });
  // The ids run from `hinge-1` to `hinge-14`, one ahead of the index. The page choices below name
  // them outright, so the count and the numbering have to hold.
  const ids = Array.from({ length: 14 }, (_, index) => {
    // Six motifs for fourteen pictures: `hinge-7` shows the same motif as `hinge-1`, but seed 330
    // instead of 300 sets them apart.
    const [shot, alt] = shots[index % shots.length] as (typeof shots)[number];
    // Odd numbers such as `hinge-1` are tied to the venue by its id. Even ones name a place in
    // words only, with no page behind it.
    const credited = creditedTo(town, 'yuki.b', {
      bandId: 'velvet-hinge',
      ...(index % 2 ? { venue: 'A friend’s garage' } : { venueId: 'corner-cellar' }),
      genres: town.bands.get('velvet-hinge')?.genres ?? [],
    });
    // Keyed by index, not by id: 4 is `hinge-5`, which withholds page images, and 9 is `hinge-10`,
    // which withholds shared reposts too.
    const withheld = { 4: ['page_image'], 9: ['page_image', 'shared_repost'] }[index] ?? [];
    // The pictures lie three days apart, from 4 days old for `hinge-1` to 43 for `hinge-14`. The
    // sixth and twelfth are upright. `permittedUses` has to follow the spread of `credited`, or
    // the withheld uses would come back.
    const { id } = samplePicture(town, {
      id: `hinge-${index + 1}`,
      account: sampleId('yuki.b'),
      at: town.clock.now() - (index * 3 + 4) * day,
      shot,
      seed: 300 + index * 5,
      ...(index % 6 === 5 && { width: 900, height: 1200 }),
      alt,
      caption: captions[index % captions.length] ?? '',
      ...credited,
      permittedUses: credited.permittedUses.filter((use) => !withheld.includes(use)),
    });
    publish(town, id);
    return id;
  });
  // Writes the choice straight into the town as a first revision, replacing any earlier one for
  // that page.
  const choose = (page: string, featured: string[], bannerId: string) =>
    town.pagePhotos.set(page, { featured, photoId: '', bannerId, revision: 1 });
  // None of the pictures chosen for either page is among those that withhold `page_image`. The
  // venue's four all have odd numbers, so they were taken there.
  choose('artist:velvet-hinge', ['hinge-2', 'hinge-4'], 'hinge-1');
  choose('venue:corner-cellar', ['hinge-3', 'hinge-7', 'hinge-11'], 'hinge-13');
  // Each repost comes 1.7 days after its picture: `hinge-1` is 4 days old and was reposted 2.3
  // days ago. `hinge-10`, which withholds shared reposts, is not among these six.
  for (const [index, id] of ids.slice(0, 6).entries())
    repost(town, 'artist:velvet-hinge', id, town.clock.now() - (index * 3 + 2.3) * day);
  // The same picture now stands on two pages with different times: 8.3 days ago for the band, 5.2
  // for the venue.
  repost(town, 'venue:corner-cellar', 'hinge-3', town.clock.now() - 5.2 * day);
};

const fillLibrary = (town: Town): void => {
  const ready = creditedTo(town, 'mara.voss', { bandId: 'aunt-static', venueId: 'corner-cellar' });
  // From nothing filled in, through complete and hidden, to old files with and without a creator's
  // name. Each entry is spread last below, so it may override the basics.
  const files: Partial<StoredMedia>[] = [
    {},
    { ...ready, caption: 'Ready for the portfolio, if I dare.' },
    { ...ready, hidden: true, caption: 'The drummer asked me nicely.' },
    { legacy: true, creatorName: 'Mara Voss', caption: 'From the old hard drive.' },
    { legacy: true },
  ];
  for (const [index, file] of files.entries()) {
    // Steps of five through six motifs give 2, 1, 0, 5 and 4, so no two of these files share one.
    const [shot] = shots[(index * 5 + 2) % shots.length] as (typeof shots)[number];
    // One minute apart: `roll-1` is a minute old and `roll-5` five, which makes the first the
    // newest.
    const at = town.clock.now() - ((index + 1) * hour) / 60;
    samplePicture(town, { id: `roll-${index + 1}`, account: sampleId('mara.voss'), at, shot, ...file });
  }
};

/** `FILES=1000` gives one library that many more, for measuring. */
const crowdLibrary = (town: Town): void => {
  // Unset means zero, and a value that is no number fails the comparison at once, so neither adds
  // a file. The seed repeats after 24, which keeps the number of different drawings small however
  // many files are asked for.
  for (let index = 0; index < Number(process.env.FILES ?? 0); index++)
    samplePicture(town, { id: `more-${index}`, account: sampleId('mara.voss'), shot: 'stage', seed: index % 24 });
};

/**
 * The three steps use ids with different beginnings, so none replaces a picture of another. The
 * account `mara.voss` is not made here and belongs to the people set up before.
 */
export const seed = (town: Town): void => {
  followTheBand(town);
  fillLibrary(town);
  crowdLibrary(town);
};
