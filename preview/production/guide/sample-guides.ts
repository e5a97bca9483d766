/** Guides of the sample shows, written, handed in and reviewed through the same functions as any other. */
import { promoterGuest } from '../../../site/crew/shared/workspace-guest.ts';
import type { PhaseId } from '../../../site/records/production-records.ts';
import type { Account } from '../../account/people.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Town } from '../../server/town.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { showAtWork } from '../productions.ts';
import { guidedShow, openGuide } from './guides.ts';
import { lineupNames } from './lineup.ts';
import { type PhasePlan, phasePlans } from './phase-plans.ts';
import { keepValues } from './phase-saves.ts';
import { phaseOf } from './phases.ts';
import { decideException, reviewPhase, submitPhase } from './reviews.ts';

/**
 * Gives each row an id of its own beside its value, the shape in which the lists below are handed
 * to keepValues.
 */
const rows = (values: object[]) => values.map((value) => ({ id: crypto.randomUUID(), value }));

/**
 * Answers for every phase of one show. They are built in one go, before any of them is written,
 * and several quote the show's title or its first band.
 */
const wordsFor = (town: Town, id: string): Record<PhaseId, Record<string, unknown>> => {
  const { show } = guidedShow(town, id);
  // With one band, second is the same as first. With none, both are empty strings.
  const [first = '', second = first] = lineupNames(town, show);
  // Counts from the town's clock at the time of the call: -12 is twelve days back and 4 is four
  // days ahead.
  const day = (away: number) => town.clock.day(away);
  return {
    proposal: {
      showType: 'normal',
      angle: `${first} at the top of a bill that gets louder by the hour, for people who like to stand close.`,
      audience: 'Regulars, and friends they have been meaning to bring',
      expectedAttendance: '140',
      flyerConcept: 'One strong shape, two inks, type you can read from the bus.',
    },
    assets: {
      flyerArtist: 'Bea',
      concept: 'The name large, the bands in playing order, the door time where nobody can miss it.',
      ticketCopy: `${show.title}: ${first} and friends, one night, one room. Come early, the opener is the secret.`,
      namesChecked: true,
    },
    promo: { announceDate: day(-12), caption: `${show.title} is on. Tickets are up now.`, bandsHaveAssets: true },
    structure: {
      postingSchedule: rows([
        { date: day(-12), content: 'Announcement, everywhere at noon', owner: 'Ines' },
        { date: day(-5), content: `Rehearsal clip from ${first}`, owner: first },
        { date: day(4), content: 'Flyer run along Lantern Row', owner: 'Omar' },
      ]),
      backline: 'House kit and bass cab. Everybody brings cymbals and heads.',
    },
    public: {
      ticketsSold: '41',
      pace: 'slow',
      campaign: 'Announcement, two band clips and the weekend story cards.',
      bandsPosted: true,
    },
    content: {
      coveragePlan: 'Photos from the pit for three songs, then from the back of the room.',
      photoDestination: 'The show’s gallery, within three days',
      soundcheck: '5:30 PM',
      techNeeds: 'Four vocal mics, two DIs, no strobes.',
    },
    final: {
      staffNames: 'Sound: Kit\nDoor: Tomas and Lena\nPhotos: Mara',
      loadIn: 'Side door, two hours before doors. Ring twice.',
      parking: 'One van in the alley; everybody else on the street.',
      bandsBriefed: true,
    },
    showweek: {
      guestlist: rows([
        { band: first, first: 'Odile', last: 'Nakamura' },
        { band: second, first: 'Wen', last: 'Takeda' },
        { band: promoterGuest, first: 'Ruth', last: 'Nakamura' },
      ]),
      dayNotes: 'Water and towels are behind the merch table.',
      finalPush: true,
    },
    postshow: {
      attendance: '163',
      wentWell: 'Changeovers took ten minutes, and nobody left before the last song.',
      nextTime: 'A second person on the door for the first hour.',
      thanked: true,
    },
  };
};

/**
 * Binds the guide functions to one show, so that the seed below reads as a list of events. The
 * show must exist already, as wordsFor reads it at once.
 */
const atWork = (town: Town, id: string) => {
  // Fetches the show anew for each step, because the step before may have changed its production.
  // The account must exist, and needs at least the right to view the show.
  const as = (account: string) => showAtWork(town, town.accounts.get(account) as Account, id);
  // A function, not a value, so the lead is read when a step runs.
  const lead = () => as(guidedShow(town, id).production.lead);
  const planOf = (phase: PhaseId) => phasePlans.find((plan) => plan.id === phase) as PhasePlan;
  const words = wordsFor(town, id);
  // Writes as the lead. Without values of its own, a phase gets all its prepared answers.
  const write = (phase: PhaseId, values = words[phase]) => keepValues(lead(), planOf(phase), values);
  const guide = {
    write,
    /** Hands the phase in, after waiving the requirements that the show does not meet. */
    handIn(phase: PhaseId, values = words[phase]): void {
      // Comes first because the requirements below are judged on what is stored. Waiving before
      // writing would excuse fields that are about to be filled, and an exception made on the old
      // facts would lapse.
      write(phase, values);
      // The requirements are read once, after the write, and each open one gets its own exception.
      // A recorded blocker cannot be waived, so a sample show that has one would make the seed
      // fail here.
      for (const { key, done } of phaseOf(guidedShow(town, id), planOf(phase)).requirements)
        if (!done)
          decideException(as(sampleId('sol')), planOf(phase), {
            key,
            confirm: true,
            reason: 'Agreed with the lead for this show.',
            replacement: 'Confirm it at the weekly meeting.',
          });
      // Has to follow the waivers, as submitPhase refuses a phase that still has something open.
      submitPhase(lead(), planOf(phase));
    },
    // Decisions come from another account than the waivers and the answers. A status other than
    // "passed" needs a note, and a pass needs a show whose date is approved, or reviewPhase
    // refuses it.
    review: (phase: PhaseId, status = 'passed', note = '', correctionFields: string[] = []) =>
      reviewPhase(as(sampleId('noor.h')), planOf(phase), { status, note, correctionFields }),
    words,
  };
  // The order matters: a phase can be reviewed only while it is waiting as submitted.
  const pass = (phase: PhaseId): void => {
    guide.handIn(phase);
    guide.review(phase);
  };
  return { ...guide, pass };
};

/**
 * How many phases, counted from the start of phasePlans, each show has behind it. The largest
 * count, 9, equals the number of phases that wordsFor has answers for.
 */
const passedUpTo = {
  'rust-carnival': 6,
  'low-tide-signal': 8,
  'coat-check-blues': 8,
  'last-warm-night': 9,
  'kite-hospital-in-daylight': 2,
};

export const seed = (town: Town): void => {
  const daysAgo = (days: number, work: () => void) => earlier(town, town.clock.now() - days * 24 * hour, work);

  for (const [id, count] of Object.entries(passedUpTo)) {
    const { pass } = atWork(town, id);
    // Phases are five days apart, the first one 50 days ago. For a count of 6 that gives 50, 45,
    // 40, 35, 30 and 25 days. The phase after the show is set apart, at 3 days ago. They run in
    // plan order, each passed before the next is handed in.
    for (const [at, { id: phase }] of phasePlans.slice(0, count).entries())
      daysAgo(phase === 'postshow' ? 3 : 50 - at * 5, () => pass(phase));
  }
  const carnival = atWork(town, 'rust-carnival');
  // Leaves this phase begun but not handed in, with a guest list and none of its other answers.
  carnival.write('showweek', { guestlist: carnival.words.showweek.guestlist });

  // One phase in every status.
  const { pass, handIn, review, write, words } = atWork(town, 'exit-sign');
  // Set by hand, five days before the first phase is handed in, so that the guide starts ahead of
  // its own events.
  openGuide(town, 'exit-sign').startDate = town.clock.day(-30);
  daysAgo(25, () => pass('proposal'));
  daysAgo(18, () => pass('assets'));
  // Nobody reviews this one, so it stays with staff. The unticked box counts as unfilled, and
  // handIn waives it if the plan requires it.
  daysAgo(10, () => handIn('promo', { ...words.promo, bandsHaveAssets: false }));
  // Two phases end in different refusals. The first names the field to correct, and the second has
  // just a note.
  daysAgo(4, () => {
    handIn('structure');
    review('structure', 'revision', 'Nothing goes out in the last week. Add two posts, and say who makes them.', [
      'postingSchedule',
    ]);
    handIn('public');
    review('public', 'failed', 'Sales are well behind. Let us talk about a smaller room.');
  });
  daysAgo(1, () => {
    // The assets phase passed seventeen days before this, so its answers now differ from those
    // that staff passed.
    write('assets', { flyerArtist: 'Bea, with lettering by Mara' });
    // One answer out of four, which leaves the phase in progress.
    write('content', { coveragePlan: words.content.coveragePlan });
    // Another show, with a proposal that is written but not handed in.
    atWork(town, 'untitled-spring-thing').write('proposal', {
      showType: 'day',
      angle: 'An afternoon outdoors with two small stages that take turns, so the music never stops.',
      venueVision: 'Somewhere with a roof to run under.',
    });
  });
};
