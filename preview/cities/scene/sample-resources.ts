/** A shelf of scene resources, one in every state. */
import type { ResourceEntry } from '../../../site/records/scene-listing-records.ts';
import type { Account } from '../../account/people.ts';
import { homeScene } from '../../sample/places.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Town } from '../../server/town.ts';
import { openItem } from '../../staff/content/drafts.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { planResource } from './resources.ts';

/**
 * What sets a sample apart from the defaults in `seed`: a key left out here falls back to a
 * published guide credited to “Ida G.”, with no linked artists, venues or events.
 */
interface Sample {
  /**
   * Becomes the editorial kind. Besides choosing the label it decides the review date: `seed`
   * gives one to a 'guide', while 'scene_history' and 'interview' get an empty string.
   */
  kind?: string;
  /** The steps taken with it. By default it is just published. */
  intents?: string[];
  /**
   * Words for `ownerCredit` only. The account that answers for the resource is set apart from it,
   * through `resourceOwnerId`.
   */
  owner?: string;
  /**
   * Handed on as they are, like the venue ids; only `eventIds` are compared with the town before
   * use.
   */
  artistIds?: string[];
  venueIds?: string[];
  eventIds?: string[];
}

/**
 * A title also settles the address: “Your first basement show” is opened in the tests as
 * `your-first-basement-show`, so rewording a title breaks them. The topic ends up in the URL of
 * the first source, and a blank line in the body parts two paragraphs. The ages are chosen for the
 * states they lead to, so change them with care.
 */
const samples: [title: string, topic: string, daysAgo: number, body: string, more: Sample][] = [
  [
    'Your first basement show',
    'first_show',
    4,
    'Doors is when the door opens, not when the music starts. Come anyway: the first band has nobody yet, and they will remember your face for years.\n\nBring small bills, ear plugs and a sweater you can tie around something. If the sign says “nobody turned away”, it means you.\n\nWhen somebody falls, everybody stops. When somebody carries an amp, hold the door. When you like a band, tell them; they are the people folding T-shirts by the stairs.\n\nYou do not need to know anybody. By the third show you will.',
    {
      venueIds: ['corner-cellar', 'roller-palace'],
      artistIds: ['velvet-hinge', 'marrow'],
      eventIds: ['doom-dumplings'],
    },
  ],
  [
    'Rooms without stairs',
    'accessibility',
    12,
    'Three rooms where you can roll from the sidewalk to the front row.\n\nWe went to each with a tape measure and a friend who does not forgive. Ask at the door for a stool: nobody will ask you why.',
    { venueIds: ['anvil-room', 'union-hall-9', 'paper-moon'], owner: 'The Tuesday table' },
  ],
  [
    'How to ask for a gig',
    'booking',
    25,
    'One song, three dates, five sentences. Say who you would love to play with, and how many friends really come.\n\nNo answer after two weeks is not a no. It is somebody with a day job.',
    { owner: 'Kitchen Table Booking' },
  ],
  [
    'Getting home after the last song',
    'getting_there',
    130,
    'The 14 runs until 12:40 AM, and the night ferry waits for the encore if somebody rings the office.\n\nAfter that, ask at the merch table who is driving your way.',
    { venueIds: ['anvil-room'], owner: 'Night Bus regulars' },
  ],
  [
    'The borrowed PA: a survival guide',
    'sound_and_gear',
    40,
    'Amplifiers go on last and off first. Label your cables with nail polish. If it hums, it is the fridge.',
    { owner: 'Boiler Room B' },
  ],
  [
    'When the Anvil was a smithy',
    'history',
    200,
    'The last horse was shod in 1974. The first band played in 1975, because nobody had come to collect the key.\n\nThe anvil stayed, since four drummers together could not lift it.',
    { kind: 'scene_history', venueIds: ['anvil-room'], artistIds: ['the-long-receipts'] },
  ],
  [
    'Gravel Psalm on recording in a trailer',
    'releases',
    60,
    '“We wanted the sound of a room. We only had the sound of a trailer.”\n\nNine songs, two microphones, and the neighbor on track six.',
    { kind: 'interview', artistIds: ['gravel-psalm'] },
  ],
  ['Looking out for each other', 'safety', 2, 'Who to find, what to say, where the water is.', { intents: ['review'] }],
  ['Flyer walls that are fair game', 'booking', 1, 'The laundromat, yes. The bank, no.', { intents: ['save'] }],
  ['Summer roof rules', 'safety', 150, 'Stay behind the chalk line.', { intents: ['publish', 'archive'] }],
];

/**
 * Looked up by intent. An intent without a line here is sent with an empty reason, so a new kind
 * of step wants its own words.
 */
const reasons: Record<string, string> = {
  save: 'A first pass.',
  review: 'Needs a second pair of eyes.',
  publish: 'Checked on foot, and read by two of us.',
  archive: 'The roof is closed for the winter.',
};

/**
 * Takes the samples through the same `planResource` and `apply` steps as an editor's work instead
 * of writing finished records, so they must meet the rules of publishing. Accounts and shows have
 * to be in the town first: the one for the editor, the other for filtering the linked events.
 */
export const seed = (town: Town): void => {
  const ida = town.accounts.get(sampleId('ida.g')) as Account;
  // Samples are handled one after another, each with its own `id`, so nothing carries over from
  // one resource to the next.
  for (const [title, topic, daysAgo, body, more] of samples) {
    const {
      kind = 'guide',
      intents = ['publish'],
      owner = 'Ida G.',
      eventIds = [],
      artistIds = [],
      venueIds = [],
    } = more;
    // Days count from the town's today. A guide published 4 days ago was reviewed on day -5 and is
    // due on day 116; one from 130 days ago was due on day -10, which is already past. Either way
    // the due date lies 120 days after publication.
    const resource = {
      topic,
      artistIds,
      venueIds,
      ownerCredit: owner,
      reviewedAt: town.clock.day(-daysAgo - 1),
      reviewBy: kind === 'guide' ? town.clock.day(120 - daysAgo) : '',
      sources: [
        { label: 'Notes of the Tuesday table', url: `https://tuesday-table.example/${topic}` },
        { label: 'Morvane public library, zine shelf', url: 'https://library.morvane.example/zines' },
      ],
    };
    const credits = { curatorCredit: 'The Tuesday table', criteria: 'Asked for at the door, again and again' };
    // An event id that the town lacks is dropped here, so the sample does not link to a show that
    // is not there. The entry starts with an owner even for `sound_and_gear`, because publishing
    // asks for a responsible editor; that owner is cleared after the steps are done.
    const entry = {
      title,
      body,
      credit: 'Juno P. and friends',
      sceneId: homeScene,
      resourceOwnerId: ida.id,
      editorial: { kind, eventIds: eventIds.filter((id) => town.shows.has(id)), resource, ...credits },
    } as ResourceEntry;
    // The first step creates the item and hands back its id, which the next step then uses.
    // Without this, 'archive' after 'publish' would start a second resource instead of closing the
    // first.
    let id = 'new';
    for (const intent of intents) {
      const sent = { intent, entry, creditConsent: true, reason: reasons[intent] ?? '' };
      // Read again for every step, as an edit sent with an outdated version is refused.
      const { version } = openItem(town, 'editorial', id);
      // The steps of one sample share this moment: the roof rules are published and archived 150
      // days ago.
      const then = town.clock.now() - daysAgo * 24 * hour;
      // Planning happens inside the callback, together with `apply`, so that both belong to the
      // earlier moment. Planned today, a due date such as day -10 would be refused as passed.
      ({ id } = earlier(town, then, () => planResource(town, ida, id, { ...sent, version }).apply()));
    }
    // The owner of this resource has left.
    if (topic === 'sound_and_gear') Object.assign(town.stories.get(id) ?? {}, { resourceOwnerId: '' });
  }
};
