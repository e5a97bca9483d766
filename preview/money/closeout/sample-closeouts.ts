/** The archive of the sample scene, a closeout that is done, and two private notes. */
import type { Account } from '../../account/people.ts';
import { sampleOn } from '../../cities/sample-work.ts';
import { acting } from '../../operations/desk/sample-desk.ts';
import type { ShowAtWork } from '../../production/productions.ts';
import { due as expireTasks } from '../../production/tasks/edits.ts';
import { sampleId } from '../../sample/sample-people.ts';
import type { Town } from '../../server/town.ts';
import { pastShows } from '../../shows/listings.ts';
import { closeoutOn } from '../closeouts.ts';
import { appealCoaching, startCoaching } from './coaching.ts';
import { reviewGroup, saveRecap } from './decisions.ts';
import { reviewedPerformers } from './facts.ts';
import { assignFollowup } from './followups.ts';
import { assemble } from './needs.ts';
import { planPublish } from './publication.ts';
import { statisticsOf } from './statistics.ts';

/**
 * Past shows take these texts in turn by their place in the list, so the sixth show (index 5, and
 * 5 % 5 = 0) gets the first text again.
 */
const summaries = [
  'Doors opened on time and the room was full by the second set. Nobody wanted to be the first to leave.',
  'A small crowd, standing close. The last band played every song they had, and then the first one again.',
  'It rained all evening and people came anyway. The coats made a pile as high as the merch table.',
  'The power went once, for about a minute. The drummer kept going and the room sang the rest.',
  'Half the audience was in a band on the bill, and the other half is in one now.',
];

const warmNight = {
  publicSummary:
    'The last show outside before the weather turned. The gate opened at six and the dock was full by sunset.\nEvery set began on time.',
  recap:
    'We put out eighty chairs and nobody sat in them.\n\nSomebody’s father ran the grill, the tide came in during the last set, and the encore was played with the work lights on because we had already begun to pack. Thank u to everybody who carried something back to the van.',
};

/**
 * Plans a publication and applies it at once, without any edits in between. `statistics`, the
 * consent and the reason come after the spread, so they win over fields of the same name in
 * `words`.
 */
const publish = (work: ShowAtWork, words: object): void => {
  // Only counts above zero are named. With 12 `verifiedMembers` and `null` `recordedAdmissions`,
  // the list is just `verifiedMembers`, because an empty array vanishes in `flatMap`.
  const statistics = Object.entries(statisticsOf(work.town, work.show)).flatMap(([key, count]) => (count ? key : []));
  planPublish(work, { ...words, statistics, creditConsent: true, reason: 'Checked with the show’s lead.' }).apply({});
};

/**
 * Takes one show through the whole closeout: follow-ups, group reviews and recap by one member,
 * publication by another, then a coaching note and its appeal. Each step works on what the step
 * before it stored.
 */
const seedSettled = (town: Town): void => {
  const as = acting(town, 'last-warm-night');
  // A function and not a value, so that each review and the recap are sent with the revision that
  // the previous save left behind. A number read once up here would be out of date after the first
  // change.
  const revision = () => closeoutOn(town, 'last-warm-night')?.revision;
  // Offers that are due expire first, so that the review below is of their final state.
  expireTasks(town);
  as('rafa.d', 0, (work) => {
    for (const { key } of assemble(work).needs)
      assignFollowup(work, 'new', { key, owner: sampleId('sol'), due: town.clock.day(7), reason: 'Sol sees to it.' });
    const lineup = { lineupReviewed: true, actualArtistIds: reviewedPerformers(town, work.show) };
    // The facts are assembled a second time because the follow-ups above have changed them. Each
    // `basis` has to describe the data as it is now, not as it was before Sol got the tasks.
    for (const { key: group, basis } of Object.values(assemble(work).groups))
      reviewGroup(work, { ...lineup, group, basis, revision: revision(), reason: 'Went through it with Sol.' });
    saveRecap(work, { recap: warmNight.recap, revision: revision(), reason: 'Written on the bus home.' });
  });
  as('sol', 0, (work) => publish(work, warmNight));
  as('rafa.d', 3, (work) => {
    const coach = (username: string, body: string) =>
      startCoaching(work, { personId: sampleId(username), body, reason: 'Talked over after the show.' });
    const late = coach(
      'tomas.r',
      'The door opened ten minutes late.\nNext time, count the float before the line forms.',
    );
    const reason = 'The float came late from the bank. I was at my post at half past five.';
    // The appeal is made by the account stored on the note, not by the member who acts in this
    // callback, and it carries the revision of the note itself, not that of the closeout.
    appealCoaching(town, town.accounts.get(late.account) as Account, late, { revision: late.revision, reason });
  });
};

/**
 * The order matters: the older shows are published first, and only then is one of them altered, so
 * that its publication still holds the earlier facts.
 */
export const seed = (town: Town): void => {
  const older = pastShows(town).filter(({ date }) => date < town.clock.day(-7));
  for (const [at, { id, date }] of older.entries()) {
    // A show 20 days back gives 20 - 5 = 15. The filter above leaves shows at least 8 days old, so
    // the result is 3 or more.
    const days = Math.round((Date.parse(town.clock.day()) - Date.parse(date)) / 86_400_000) - 5;
    acting(town, id)('sol', days, (work) => publish(work, { publicSummary: summaries[at % summaries.length] }));
  }
  // A band reported later that it never got there, so the facts differ from the approved ones.
  const disputed = town.performances.get(older.at(-2)?.id ?? '');
  // `slice` makes a new array, so a list that the publication may have kept by reference is not
  // shortened along with this one.
  if (disputed) disputed.artistIds = disputed.artistIds.slice(1);
  publish(sampleOn(town, 'sol', 'the-show-that-wasnt'), {
    publicSummary: 'This show was called off before its day. Every ticket was refunded.',
  });
  seedSettled(town);
};
