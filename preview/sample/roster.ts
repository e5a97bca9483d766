/** Everyone on the bills: bands, and the people who put the shows on. */

import type { OrganizationRecord } from '../../site/records/organization-records.ts';
import type { Band } from '../../site/records/page-records.ts';
import { hangPhoto } from '../art/darkroom.ts';
import { establishedCity, homeScene } from './places.ts';

/** Name, genres, what they say about themselves. */
type Act = [name: string, genres: string[], bio: string, scene?: string];

/**
 * The order matters: createBands takes the choice of shot and the seed of each photo from an act's
 * position, so a new act in the middle changes the photos of those after it, and one at the end
 * changes none. The name matters too, since the band's id is made from it. A renamed act loses its
 * link to favourites, teams and follows that spell out the old id, such as velvet-hinge. An act
 * without a scene belongs to homeScene.
 */
const acts: Act[] = [
  ['Low Tide Signal', ['Surf', 'Indie rock'], 'Surf music from a river city. The waves are implied.'],
  ['Paper Lanterns', ['Dream pop'], 'Three guitars, one amp, a lot of trust.'],
  ['Dial Tone Choir', ['Indie rock'], 'Five people who met in a phone queue and never hung up.'],
  ['Kite Hospital', ['Shoegaze'], 'Quiet people with a loud hobby.'],
  ['Marrow', ['Doom', 'Metal'], 'Two songs per set. Both are long.'],
  ['Sunday Static', ['Slowcore'], 'Music for washing one plate.'],
  ['Velvet Hinge', ['Post-punk'], 'Bass first, feelings later.'],
  ['Gravel Psalm', ['Folk punk', 'Punk'], 'Banjo, shouting, a borrowed trailer.'],
  ['The Long Receipts', ['Garage rock'], 'Recorded everything in the break room. Bring ear plugs and a union card.'],
  ['Aunt Static', ['Noise', 'Electronic'], 'She is a real aunt and she has eleven pedals.'],
  ['Concrete Orchard', ['Math rock'], 'Please clap on the seven.'],
  ['Soft Parking', ['Synth pop'], 'City pop for a city with four bus lines.'],
  ['Gutter Almanac', ['Folk'], 'Songs about weather and the people who stand in it.'],
  ['Hot Laminate', ['Power pop'], 'Two minutes, one chorus, three key changes.'],
  ['Wet Signature', ['Punk', 'Synth pop'], 'Nervous music for copy machines.'],
  ['Ghost Pension', ['Hardcore', 'Punk'], 'Nineteen songs in nineteen minutes, then they help stack the chairs.'],
  ['Dentist Summer', ['Emo'], 'Crying, but in drop D.'],
  ['Cousin Fog', ['Ambient'], 'Plays lying down. You may also lie down.'],
  ['Feral Notary', ['Metal'], 'Witnessed, stamped, screamed.'],
  ['Horse Insurance', ['Country'], 'Sad songs at a reasonable premium.'],
  ['Ines Karr', ['Songwriter', 'Folk'], 'Writes on the night bus, sings on the day off.'],
  ['Tomo Vale Trio', ['Jazz'], 'Piano, brushes and a bass older than the bank.'],
  ['The Understudies', ['Indie rock', 'Synth pop'], 'Seven members. On a good night six of them come.'],
  ['Grief Cardio', ['Dance punk'], 'Sweat it out. Towels at the merch table.'],
  ['Lake Telephone', ['Ambient', 'Post-rock'], 'One very long note, lovingly maintained.'],
  ['Warm Bandit', ['Funk', 'Soul'], 'Stole your heart, brought it back, kept the bass line.'],
  ['Nan’s Carpet', ['Psych'], 'Patterns you can hear.'],
  ['Sleeper Train', ['Krautrock', 'Electronic'], 'Departs on time. Does not stop.'],
  ['Plum Deacon', ['Hip hop'], 'Raps about the library’s opening hours and means it.'],
  ['Bad Atlas', ['Post-rock'], 'Instrumental, mostly because the singer moved away.'],
  ['Minor Appliance', ['Electronic'], 'Sampled your fridge. Your fridge is getting royalties.'],
  ['Las Cucharas', ['Cumbia'], 'Eleven people, one van, everybody dances including the van.'],
  ['Owl Tax', ['Doom', 'Psych'], 'Slow, feathered, inevitable.'],
  ['Moth Department', ['Darkwave'], 'Attracted to the exit sign.'],
  ['DJ Lost Property', ['Electronic'], 'Every record was left on a bus.'],
  ['Brass Knuckle Lunch', ['Ska', 'Brass'], 'Four horns and no indoor voice.'],
  ['Wednesday’s Bees', ['Bluegrass', 'Folk'], 'Fast fingers, local honey at the merch table.'],
  ['Perpetual Cousins', ['Soul'], 'Not actually related. It is complicated.'],
  ['Chapel Hardware', ['Noise', 'Doom'], 'Organ pipes, power tools, a permit.'],
  ['Tiny Municipal', ['Dream pop', 'Indie rock'], 'Love songs about public works.'],
  ['Salt Ledger', ['Folk', 'Indie rock'], 'Harbor songs, carefully accounted for.', 'scene-port-ellery'],
  ['Harbor Nerves', ['Post-punk'], 'Foghorn tuned to E.', 'scene-port-ellery'],
];

/**
 * Turns a name into an id. NFKD splits an accented letter into a base letter and a mark, and the
 * mark is dropped with the apostrophes. That has to happen before other characters become hyphens,
 * so "Nan’s Carpet" gives nans-carpet and not nan-s-carpet. Runs of other characters collapse into
 * one hyphen, as in k-x-presents, so the last step has at most one to remove at each end. A name
 * without Latin letters or digits gives an empty string, and two names with the same result would
 * share one place in the maps below.
 */
export const slug = (name: string): string =>
  name
    .normalize('NFKD')
    .toLowerCase()
    .replace(/[’']|\p{M}/gu, '')
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');

/** The stored part of a band's page. Its reactions are counted on demand. */
export type BandRecord = Omit<Band, 'reactionTotal'>;

/**
 * Builds a new map with new records at each call, but the genres array in a record is the one in
 * acts, so replace it instead of changing it in place. Kite Hospital stands at index 3, which
 * divides by 3, so it gets a stage shot with seed 303, while its neighbours get a singer. Only
 * acts whose scene is homeScene count as local, so Salt Ledger does not.
 */
export const createBands = (): Map<string, BandRecord> =>
  new Map(
    acts.map(([name, genres, bio, scene = homeScene], index) => [
      slug(name),
      {
        id: slug(name),
        name,
        hometown: establishedCity(scene),
        genres,
        local: scene === homeScene,
        bio,
        links: [`https://${slug(name)}.example/`],
        photoUrl: hangPhoto(
          {
            shot: index % 3 ? 'singer' : 'stage',
            seed: index + 300,
            width: 640,
            height: 427,
          },
          `/community/media/band-${slug(name)}`,
        ).src,
      },
    ]),
  );

/**
 * A genre is listed here only while some act plays it. The Set keeps one of each, however many
 * acts share it, and the sort works on the new array, so acts keeps its order.
 */
export const genres = [...new Set(acts.flatMap(([, played]) => played))].sort();

/** The people who put shows on. */
const promoters: [name: string, scene?: string][] = [
  ['K.X Presents'],
  ['The Saturday Committee'],
  ['Loud Library'],
  ['Good Neighbor Noise'],
  ['Kitchen Table Booking'],
  ['Night Ferry', 'scene-port-ellery'],
];

/**
 * The ids follow from the names, so The Saturday Committee becomes the-saturday-committee. The
 * teams in sample-lives.ts write out that id and loud-library, and have to change with the names.
 * Promoters without a scene belong to homeScene.
 */
export const createOrganizers = (): Map<string, OrganizationRecord> =>
  new Map(
    promoters.map(([name, sceneId = homeScene]) => [
      slug(name),
      { id: slug(name), name, sceneId, contactUrl: `https://${slug(name)}.example/contact` },
    ]),
  );

/**
 * Plain names without ids. None of them is the name of a person in samplePeople, so they lead to
 * no account there.
 */
export const flyerArtists = ['Bea Okafor', 'Lino Park', 'Scissor Ruth', 'Juno Aalto', 'Copy Shop Dave', 'Mika Torres'];

/** What people in the scene can be hired for. */
export const services = [
  'Sound',
  'Lights',
  'Door',
  'Photography',
  'Video',
  'Flyer art',
  'Screen printing',
  'Backline',
  'Booking',
  'Catering',
];
