/** Audits in every state, ticket counts, and the debrief and plans of a finished show. */
import { hour } from '../../server/clock.ts';
import type { Town } from '../../server/town.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { sampleOn } from '../sample-work.ts';
import { writeAudit } from './audits.ts';
import { writeDebrief } from './debriefs.ts';
import { actOnPlan, planSourceOf, savePlan } from './show-plans.ts';
import { recordTicketCount } from './ticket-pace.ts';

const seedAudits = (town: Town): void => {
  // The id and revision of the submitted audit are needed for the follow-up below, which acts on
  // that same report.
  const { id, revision } = writeAudit(sampleOn(town, 'noor.h', 'last-warm-night'), {
    action: 'submitted',
    entry: 4,
    timing: 3,
    sound: 5,
    safety: 4,
    artists: 5,
    crew: 4,
    attendance: 190,
    doors: '18:05',
    firstSet: '19:10',
    headliner: '21:35',
    end: '22:40',
    priority: 'low',
    wentWell: 'The yard sounded better than it ever has, and every band was paid before it left.',
    needsFixing: 'Changeovers ran ten minutes long: nobody knew whose drum kit it was.',
    actions: 'Name the shared backline in the advance.',
  });
  // Operations close this follow-up, so that one submitted audit is finished while the next one
  // stays open.
  writeAudit(sampleOn(town, 'ines.k', 'last-warm-night'), {
    id,
    revision,
    action: 'followup',
    followupStatus: 'done',
    followupNote: 'The advance now asks who brings the kit.',
  });
  // No follow-up is written for this one. With a due date four days ahead and `immediate` set, it
  // remains something to act on.
  writeAudit(sampleOn(town, 'noor.h', 'coat-check-blues'), {
    action: 'submitted',
    entry: 2,
    timing: 4,
    sound: 4,
    safety: 2,
    crew: 4,
    attendance: 140,
    doors: '19:20',
    firstSet: '20:00',
    headliner: '22:00',
    end: '23:05',
    priority: 'high',
    followupDue: town.clock.day(4),
    immediate: true,
    wentWell: 'The sets kept to the minute.',
    needsFixing: 'One line for tickets, the guest list and coats.',
    highlights: 'The whole room sang the last song without the band.',
    redFlags: 'The coat rail stood in front of the side exit for most of the night.',
    actions: 'Move the coat rail. Give the guest list a line of its own.',
  });
  // Stays a draft without scores. The tests submit this report and expect its note to be kept.
  writeAudit(sampleOn(town, 'dev.p', 'rust-carnival'), {
    action: 'draft',
    notes: 'Watch the gap between the fire barrels and the line for the bar.',
  });
};

/**
 * `void` drops the saved debrief, as nothing here needs it.
 */
const seedDebrief = (town: Town): void =>
  void writeDebrief(sampleOn(town, 'rafa.d', 'last-warm-night'), {
    action: 'save',
    preset: 'normal',
    phase: 'structure',
    lesson: 'Agree on one shared drum kit two weeks ahead.',
    summary: 'A full yard and a calm door. Three kits went on and off the stage, which cost us half an hour.',
  });

const seedPlans = (town: Town): void => {
  const work = sampleOn(town, 'sol', 'last-warm-night');
  // Fails with a refusal unless the show has a debrief, so `seedDebrief` must run first. Its
  // lesson becomes the lesson of the first plan.
  const { tasks, debrief: lesson } = planSourceOf(work);
  savePlan(work, { title: 'An evening in the yard', type: 'venue', lesson, taskIds: tasks.map(({ id }) => id) });
  // Has no tasks; a lesson alone is enough for a plan.
  savePlan(work, { title: 'Season closer', type: 'series', lesson: 'Announce the next season from the stage.' });
  // Saved and then archived, so that the list also has a plan that starts no requests.
  const { id } = savePlan(work, { title: 'Sunday matinees', type: 'series', lesson: 'Doors at two, done by six.' });
  actOnPlan(work, { id, action: 'archive' });
};

/** Two weeks of ticket counts that grow faster towards the end. One show has not been synced for two days. */
const seedTicketCounts = (town: Town): void => {
  // For each show: the total on the last day, the seller's cap, and the age of the last count in
  // hours.
  const shows = [
    ['exit-sign', 58, 160, 50],
    ['rust-carnival', 236, 400, 0],
    ['low-tide-signal', 96, 160, 2],
  ] as const;
  for (const [show, issued, providerCap, hoursAgo] of shows)
    for (let day = 1; day <= 14; day++) {
      // The square makes the curve steeper towards the end. For a total of 236, day 1 gives 72,
      // day 7 gives 112 and day 14 gives the full 236.
      const total = Math.round(issued * (0.3 + 0.7 * (day / 14) ** 2));
      // Counts are 24 hours apart, because `recordTicketCount` keeps one per day and would replace
      // a closer one. With 50 hours, day 14 lies 50 hours back and day 1 another 312, so 362.
      const stamp = town.clock.stamp(-(hoursAgo + (14 - day) * 24) * hour);
      recordTicketCount(town, show, { total, paid: Math.round(total * 0.92), providerCap, stamp });
    }
};

export const seed = (town: Town): void =>
  earlier(town, town.clock.now() - 3 * hour, () => {
    // The order matters for the debrief and the plans: a plan can only be made from a show that
    // has its debrief.
    seedAudits(town);
    seedDebrief(town);
    seedPlans(town);
    seedTicketCounts(town);
  });
