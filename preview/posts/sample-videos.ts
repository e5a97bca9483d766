/** What K.X TV has brought out, and two premieres: one to come, and one whose time has passed. */
import { nameOf } from '../art/darkroom.ts';
import { sampleId } from '../sample/sample-people.ts';
import { hour } from '../server/clock.ts';
import type { Town } from '../server/town.ts';
import { refusedMark } from './players/players.ts';
import { samplePicture, shots } from './sample-media.ts';
import type { StoredVideo } from './videos.ts';

/**
 * Flattens a video for easy writing: the parts of its release stand beside its own fields, and
 * `daysAgo` takes the place of a release time. The seed puts them back into their nesting.
 */
type Sample = Pick<StoredVideo, 'id' | 'eventId' | 'artistIds' | 'companion' | 'publication'> &
  Partial<NonNullable<StoredVideo['release']>> & { title: string; daysAgo: number };

/**
 * Eleven characters is the length of a YouTube video id, so the made-up link has the usual form.
 */
const watch = (name: string): string => `https://www.youtube.com/watch?v=${nameOf(name).slice(0, 11)}`;
/**
 * Several samples point to this one object. To change a video's publication, put a new object in
 * its place; editing it in place would change the others as well.
 */
const published = { state: 'published' } as const;
const scheduled = { state: 'scheduled' } as const;

/**
 * A negative `daysAgo` lies ahead. The trailer is scheduled for three days from now, while the
 * recap is still `scheduled` although its time passed a day ago. `null` stands for no publication
 * at all, and the talk has an empty `eventId` because it belongs to no show. Between them the
 * companions cover `published` and `submitted`.
 */
const samples: Sample[] = [
  {
    id: 'gravel-psalm-in-the-yard',
    title: 'Gravel Psalm in the yard',
    eventId: 'rust-carnival',
    artistIds: ['gravel-psalm'],
    publication: published,
    daysAgo: 2,
    captionStatus: 'transcript',
    captionNote: 'English, with the shouting marked',
    captionReviewed: true,
    transcript: 'Kit: Why the yard?\nGravel Psalm: The trailer would not go any further.\n[banjo, then shouting]',
    chapters: [
      { seconds: 0, label: 'Unhitching' },
      { seconds: 92, label: 'Trailer Hitch Hymn' },
      { seconds: 415, label: 'The neighbor joins in' },
    ],
    companion: {
      state: 'published',
      title: 'Thirty seconds of the neighbor',
      url: watch('neighbor'),
      credit: 'Cut by Kit Amadi',
      transcript: 'Neighbor: Is that a banjo?\n[it is]',
    },
  },
  {
    id: 'rust-carnival-trailer',
    title: 'Rust Carnival: the trailer',
    eventId: 'rust-carnival',
    artistIds: ['the-long-receipts', 'owl-tax'],
    publication: scheduled,
    daysAgo: -3,
  },
  {
    id: 'owl-tax-answers-slowly',
    title: 'Owl Tax answer one question',
    eventId: 'rust-carnival',
    artistIds: ['owl-tax'],
    publication: published,
    daysAgo: 9,
  },
  {
    id: 'four-horns-one-lift',
    title: 'Four horns, one elevator',
    eventId: 'rust-carnival',
    artistIds: ['brass-knuckle-lunch'],
    publication: published,
    daysAgo: 16,
    captionStatus: 'none',
    url: `https://youtu.be/${refusedMark}`,
  },
  {
    id: 'break-room-session',
    title: 'The break room session',
    eventId: 'rust-carnival',
    artistIds: ['the-long-receipts'],
    publication: published,
    daysAgo: 30,
    companion: {
      state: 'submitted',
      title: 'The vending machine solo',
      url: watch('vending machine'),
      credit: 'Cut by Dev Prasad',
      transcript: '[a can drops, on the beat]\nBassist: Keep that.',
    },
  },
  {
    id: 'last-warm-night-recap',
    title: 'Last Warm Night in four minutes',
    eventId: 'last-warm-night',
    artistIds: ['las-cucharas', 'warm-bandit'],
    publication: scheduled,
    daysAgo: 1,
  },
  {
    id: 'velvet-hinge-moth-ball',
    title: 'Velvet Hinge at the Moth Ball',
    eventId: 'moth-ball',
    artistIds: ['velvet-hinge'],
    publication: published,
    daysAgo: 50,
  },
  {
    id: 'bass-first',
    title: 'Bass first: a talk with Marisol Vega',
    eventId: '',
    artistIds: ['velvet-hinge'],
    publication: published,
    daysAgo: 12,
  },
  {
    id: 'exit-sign-teaser',
    title: 'Exit Sign teaser, rough cut',
    eventId: 'exit-sign',
    artistIds: ['velvet-hinge'],
    publication: null,
    daysAgo: -9,
  },
];

/**
 * Expects the bands to be in the town, since the participants are written out by name from there.
 * Each sample yields two things: a still in the library and the video that points to it.
 */
export const seed = (town: Town): void => {
  // What is named here goes to the video itself or is worked into it. `details` is left with the
  // title and whatever the sample says about its release.
  for (const [turn, { id, eventId, artistIds, publication, companion, daysAgo, ...details }] of samples.entries()) {
    // Nine samples share six motifs, so the seventh starts over with the first. The defaults
    // satisfy the types; with a filled list they are not reached.
    const [shot = 'stage', alt = ''] = shots[turn % shots.length] ?? [];
    // The still must exist first, because the release names its id. No seed is passed, so its
    // looks follow from the id and stay the same when samples are moved, unless the motif changes.
    const still = samplePicture(town, {
      id: `still-${id}`,
      account: sampleId('dev.p'),
      shot,
      alt,
      width: 800,
      height: 500,
      creatorName: 'Dev Prasad',
      rightsAttestation: 'creator',
      permittedUses: ['video_thumbnail'],
    });
    // The values above `details` are defaults, and the spread must stay last for a sample to
    // replace them, as one does with its `url`. Release times are cut to the full hour: at 15:40
    // UTC, `daysAgo: 2` gives 15:00 two days earlier and `daysAgo: -3` gives 15:00 three days
    // ahead.
    const release: StoredVideo['release'] = {
      url: watch(id),
      thumbnailId: still.id,
      participants: artistIds.map((band) => town.bands.get(band)?.name).join(', '),
      credits: 'Camera and sound: Kit Amadi\nEdit: Dev Prasad',
      captionStatus: 'provider_captions',
      captionReviewed: false,
      transcript: '',
      chapters: [],
      releaseAt: new Date(Math.floor(town.clock.now() / hour - daysAgo * 24) * hour).toISOString(),
      ...details,
    };
    // The `companion` key is left out, not set to undefined, when a sample has none.
    town.videos.set(id, { id, revision: 1, eventId, artistIds, release, publication, ...(companion && { companion }) });
  }
};
