/** Reviews, requests and decisions about the sample venues. */

import { scoreCategories } from '../../../site/pages/shared/venue-facts.ts';
import type { VenueRecord } from '../../../site/records/page-records.ts';
import type { Account } from '../../account/people.ts';
import type { Shot } from '../../art/photos.ts';
import { samplePicture } from '../../posts/sample-media.ts';
import { addPeople, open, sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import { keyOf } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { pastShows } from '../../shows/listings.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { join } from '../teams.ts';
import { answerArrival, requestArrival } from './arrival-requests.ts';
import { decide, propose, ratingCounts } from './experiences.ts';

/**
 * Keyed by venue id and laid over the existing records by seed. The merge is shallow, so a nested
 * value given here would replace the old one entirely.
 */
const details: Record<string, Partial<VenueRecord>> = {
  'corner-cellar': {
    descriptionCredit: 'Written by the Cellar’s own team',
    website: 'https://corner-cellar.example/',
    links: ['https://corner-cellar.example/calendar'],
  },
  'union-hall-9': { descriptionCredit: 'Hall committee', descriptionCreditUrl: 'https://union-hall-9.example/history' },
  'tin-cathedral': { room: 'Shed 6', siteId: 'turntable-yard', descriptionCredit: 'Yard office' },
  'switchyard-records': { room: 'The signal box', siteId: 'turntable-yard' },
  'bramble-house': {
    generalArea: 'Saint Orrin, five minutes from the chapel',
    locationInstructions: 'The address is sent to ticket holders at noon on the day of the show.',
  },
};

/** The banner and look of venues whose team has chosen them. */
const looks: Record<string, [Shot, look: Record<string, string>]> = {
  'anvil-room': ['stage', {}],
  'union-hall-9': ['crowd', {}],
  'tin-cathedral': ['drummer', { accent: 'gold', background: 'grain' }],
  'paper-moon': ['singer', {}],
  'dry-dock-4': ['crowd', {}],
  'velvet-ledger': ['hands', { accent: 'gold', font: 'editorial' }],
};

/** By venue, newest first: the text, and the venue's response. */
const written: Record<string, [text: string, reply?: string][]> = {
  'corner-cellar': [
    [
      'Stood so close to the bass amp that I could read the set list upside down. Sweaty, kind, perfect.\nThe basket of dumplings coming down the stairwell mid-song got its own applause.',
      'The basket thanks you. We have oiled the pulley, so it should no longer be in the recordings.',
    ],
    [
      'I use a cane and the stairs took a while, but somebody at the door carried my bag and kept me a place on the bench without making a thing of it.',
    ],
  ],
  'union-hall-9': [
    ['Took my dad, who danced here in the seventies. He found his initials under the third window.'],
    [
      'The ramp is real, wide and lit. The restroom door opens outward. I did not have to ask anybody for anything all night.',
    ],
    ['Best-sounding floor in town. Worst-tasting coffee. I had three cups.'],
    ['My first show, at fourteen. Nobody made me feel fourteen.'],
    ['Gets cold near the back doors in winter. Keep your coat on until the second band.'],
    ['Everybody stacks the chairs together at the end and it is somehow the best part.'],
    ['Soup on a Sunday, three bands, home by ten. More of this, please.'],
  ],
  'anvil-room': [['Found the anvil with my toe, as promised. The mix was so clear that I forgave it.']],
  'paper-moon': [
    ['Came for one song, left with clean towels and a new favorite band.', 'You left a sock. It is by the register.'],
  ],
};

/**
 * Who signs the venue's responses. A venue with a reply in the texts above needs an entry here, as
 * the reply is proposed under this person's account.
 */
const owners: Record<string, string> = { 'corner-cellar': 'ines.k', 'paper-moon': 'dolores.m' };

/**
 * Fills in ratings and reviews in three passes: scores and texts from a slice of the crowd, then
 * ratings from people who attended a show, then single entries left rejected or waiting. The
 * passes build on each other, because the second skips pairs already rated and the third looks up
 * a review written by the first.
 */
const seedFeedback = (town: Town): void => {
  const crowd = [...town.accounts.values()].filter(({ about }) => about === '').map(({ id }) => id);
  const past = pastShows(town);
  for (const [index, venue] of [...town.venues.values()].entries()) {
    const texts = written[venue.id] ?? [];
    const show = past.find(({ venueId }) => venueId === venue.id);
    // Each venue starts three people further along, so neighbors share some raters. At index 2
    // with no texts, the size is the larger of 14 and 4, giving places 6 to 19 of the crowd. The
    // texts.length + 4 floor asks for more raters than texts, so that each text can find a writer.
    // Without a past show there are no raters, and the venue's texts go unused.
    const raters = show ? crowd.slice(index * 3, index * 3 + Math.max((index * 7) % 23, texts.length + 4)) : [];
    for (const [turn, account] of raters.entries()) {
      // An empty array drops a category, and the doubled brackets leave one pair after flatMap has
      // flattened a level. The remainder is 0 to 6, so at most 2 is taken off and scores stay
      // within 1 to 5. For example, index 1, turn 2, at 1 gives 12 % 7 = 5, then 15 / 8 rounded
      // down to 1, and a score of 4.
      const scores = scoreCategories.flatMap((category, at) => {
        const isHard = category === 'accessibility' && venue.guide.entranceAccess?.state === 'no';
        // Leaves gaps on a diagonal: turn 0 skips the category at 6, turn 1 the one at 5, so the
        // missing scores do not all fall in one category.
        return (turn + at) % 7 === 6
          ? []
          : [
              [
                category,
                (isHard ? 3 : 5) - Math.floor((((turn * turn + index * 3 + at * 5) % 7) * (at % 2 ? 3 : 2)) / 8),
              ],
            ];
      });
      // Turns 8, 17 and so on get no day at all, which leaves some undated ratings. The others go
      // back six days a turn: turn 2 is dated 16 days ago.
      const day = turn % 9 === 8 ? {} : { day: town.clock.day(-4 - turn * 6) };
      // The key joins account and venue, so there is one rating for each pair and a second write
      // would replace the first.
      town.venueRatings.set(keyOf(account, venue.id), {
        account,
        venue: venue.id,
        values: Object.fromEntries(scores),
        show: '',
        ...day,
      });
      const [body, reply] = texts[turn] ?? [];
      // Raters beyond the last text leave scores only.
      if (!body) continue;
      // Only the first writer names the show that was visited. For the others this is false or
      // undefined, and spreading that adds nothing.
      const visit = show && turn === 0 && { eventId: show.id, visitDate: show.date };
      const experience = propose(town, venue, { account, body, ...visit });
      // Turn 0 is decided 3 days back, turn 1 12 days back, and so on. This is why the texts must
      // be listed newest first.
      decide(town, experience, true, 'Thank you for writing.', { at: town.clock.stamp(-(turn * 9 + 3) * 24 * hour) });
      const owner = sampleId(owners[venue.id] ?? '');
      // A response is an entry of its own that points at the review through answers, so the review
      // has to be proposed first to have an id.
      if (reply)
        decide(town, propose(town, venue, { account: owner, body: reply, answers: experience.id }), true, 'Fine.');
    }
  }
  // These ratings name the show attended, unlike those above. Existing ratings are left alone,
  // juno.park is kept out, and the count is taken afresh on each round so that a venue gets no
  // more once its verifiedCount is 4.
  for (const { account, show } of town.attendance.values()) {
    const venue = town.shows.get(show)?.venueId;
    if (
      venue &&
      account !== sampleId('juno.park') &&
      !town.venueRatings.has(keyOf(account, venue)) &&
      ratingCounts(town, venue).verifiedCount < 4
    )
      town.venueRatings.set(keyOf(account, venue), {
        account,
        venue,
        values: { sound: 5, value: 4 },
        show,
        day: town.clock.day(-5),
      });
  }

  // The cast hides a missing venue, so the ids used below must exist in the town.
  const at = (id: string) => town.venues.get(id) as VenueRecord;
  const rejected = propose(town, at('anvil-room'), {
    account: sampleId('theo.l'),
    body: 'Dave at the coat check still owes me four dollars.',
  });
  // Passing false turns the text down, and the message gives the reason. The next proposal gets no
  // decision and stays waiting.
  decide(town, rejected, false, 'Please leave names out. We passed the four dollars on.');
  propose(town, at('tin-cathedral'), {
    account: sampleId('mara.voss'),
    body: 'Bring gloves and give the echo a song or two. After that you will not want to hear drums anywhere else.',
  });
  // The test is that the entry is not itself a response. The last such entry is the second text
  // for this venue, the one about the cane, which has no reply in the list. The response below is
  // left undecided.
  const unanswered = [...town.venueFeedback.values()].findLast(
    ({ venue, answers }) => venue === 'corner-cellar' && !answers,
  );
  if (unanswered)
    propose(town, at('corner-cellar'), {
      account: sampleId('ines.k'),
      answers: unanswered.id,
      body: 'Thank you for coming down. A second handrail goes in next month; write ahead and the bench is yours.',
    });
};

/** One request in every state, for the next Laundry Day. */
const seedArrivals = (town: Town): void => {
  // Both accounts must exist by now; Dolores is added in seed before this runs. She asks, and Ines
  // decides.
  const [dolores, ines] = ['dolores.m', 'ines.k'].map((name) => town.accounts.get(sampleId(name))) as [
    Account,
    Account,
  ];
  // The show is looked up on each call rather than once, so a record replaced by an earlier answer
  // is picked up.
  const ask = (key: string, state: string, detail: string, reason: string) =>
    requestArrival(town, dolores, town.shows.get('laundry-day-no-113') as ShowRecord, {
      key,
      fact: { state, detail, source: 'Dolores, owner', confirmed: town.clock.day(-1) },
      reason,
    });
  const steps = ask('steps', 'no', 'Level all the way to the dryers', 'People keep phoning to ask.');
  // Applying needs confirmPublic, since the detail becomes visible on the show. The
  // acknowledgement by the asker can only follow this decision.
  answerArrival(town, ines, steps, { action: 'apply', resolution: 'Checked it myself.', confirmPublic: true });
  answerArrival(town, dolores, steps, { action: 'acknowledge' });
  const door = ask('entranceAccess', 'yes', 'Back door, code 1914', 'The front step is being painted.');
  answerArrival(town, ines, door, {
    action: 'decline',
    resolution: 'The door code cannot be public. Can somebody stand there?',
  });
  ask('parkingTransit', 'provided', 'Park on Weir Road', 'Roadworks.');
  // A second request for the same fact, made while the first is still unanswered.
  ask(
    'parkingTransit',
    'provided',
    'Weir Road is dug up: take the 3 bus to Mill Bridge',
    'The roadworks have eaten the parking too.',
  );
};

/**
 * Order matters here: venue details and looks come first, then Dolores and her role, because both
 * the feedback and the arrival requests act under her account.
 */
export const seed = (town: Town): void => {
  // The records are changed in place. An id that is not in the town is merged into a throwaway
  // object and has no effect.
  for (const [id, more] of Object.entries(details)) Object.assign(town.venues.get(id) ?? {}, more);
  // Two venues above carry this siteId, which makes each appear among the other's rooms on the
  // venue page.
  town.venueSites.set('turntable-yard', 'Turntable Yard');
  for (const [id, [shot, look]] of Object.entries(looks)) {
    const banner = samplePicture(town, {
      id: `${id}-banner`,
      account: sampleId('noor.h'),
      shot,
      width: 1500,
      height: 500,
    });
    // Looks are filed under the page key, 'venue:' and the id, the same key that the venue page
    // passes to lookOf.
    town.pageLooks.set(`venue:${id}`, { ...look, banner: banner.id });
  }
  addPeople(town, {
    'dolores.m': { name: 'Dolores Marsh', about: 'Owns Paper Moon Laundromat; asks for arrival changes.', page: open },
  });
  join(town, {
    account: sampleId('dolores.m'),
    page: 'venue:paper-moon',
    role: 'Owner',
    positions: [],
    actions: ['organization.owner', 'organization.edit', 'organization.publish', 'organization.manage'],
  });
  seedFeedback(town);
  seedArrivals(town);
};
