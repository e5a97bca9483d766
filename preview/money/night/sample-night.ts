/** Tonight's tally, a worksheet that waits and one that is signed, and an incident in every state. */
import { sampleOn } from '../../cities/sample-work.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Town } from '../../server/town.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { followUpIncident, newIncident, reportIncident } from '../incidents.ts';
import { logCount } from './tally.ts';
import { prepareWorksheet, signWorksheet } from './worksheets.ts';

/**
 * Show, hours ago, kind, count and note. The order matters, because `logCount` checks each row
 * against those before it: the 3 re-entries are accepted only once the 5 exits are in.
 */
const counts = [
  ['low-tide-signal', 1, 'paid', 21, 'Ticket screens, one by one.'],
  ['low-tide-signal', 0.7, 'cash', 18, 'Clicker at the cash box.'],
  ['low-tide-signal', 0.4, 'exit', 5, 'Out to the yard, stamped.'],
  ['low-tide-signal', 0.2, 'reentry', 3, 'Stamps seen.'],
  ['coat-check-blues', 20, 'paid', 41, 'Ticket screens, one by one.'],
  ['coat-check-blues', 19, 'cash', 22, 'Clicker at the cash box.'],
] as const;

const seedIncidents = (town: Town): void => {
  const id = 'incident-keys';
  const day = town.clock.day(-1);
  const data = newIncident({
    day: town.clock.day(-6),
    title: 'Left the keys in the amp',
    category: 'staffing',
    impact: 'low',
    staffId: sampleId('tomas.r'),
    staffScoreApproved: true,
    status: 'resolved',
    followup: 'The keys came back the next morning.',
  });
  // Stored directly rather than reported, so it can start out resolved and with its staff score
  // approved.
  town.incidents.set(id, { id, show: 'last-warm-night', revision: 1, by: sampleId('rafa.d'), data });

  const lead = sampleOn(town, 'rafa.d', 'coat-check-blues');
  const reader = reportIncident(lead, {
    category: 'equipment',
    day,
    time: '21:05',
    title: 'The card reader dropped out',
    body: 'No signal at the door for ten minutes.',
    immediate: 'Took cash and Venmo in the meantime.',
  });
  // Spreading `reader` passes on the id and revision of the report just made, which the follow-up
  // refers to.
  followUpIncident(lead, { ...reader, status: 'assigned', assignee: sampleId('ines.k'), due: town.clock.day(5) });
  reportIncident(lead, {
    category: 'medical',
    day,
    time: '22:20',
    title: 'A guest fainted by the stage',
    sensitive: true,
    body: 'It was very warm at the front.',
    immediate: 'Water, air and a ride home with a friend.',
  });
};

export const seed = (town: Town): void => {
  // Runs the work as of some hours ago, so that the entries get their times from that moment.
  const ago = (hours: number, work: () => unknown) => earlier(town, town.clock.now() - hours * hour, work);
  for (const [show, hours, kind, count, note] of counts)
    ago(hours, () => logCount(sampleOn(town, 'ines.k', show), { kind, count, note }));
  seedIncidents(town);

  // 491 less 200 and 296 is 5 short. Nobody signs this one, so it stays open for review.
  const waiting = { opening: '200', counted: '491', expected: '296', note: 'Tips are still in the drawer.' };
  prepareWorksheet(sampleOn(town, 'rafa.d', 'coat-check-blues'), waiting);
  ago(3 * 24, () => {
    // 685 less 200 and 485 leaves no difference.
    const agreed = { opening: '200', counted: '685', expected: '485' };
    // The revision goes straight on to the signature, which has to come from another person than
    // the one who prepared the sheet.
    const { revision } = prepareWorksheet(sampleOn(town, 'rafa.d', 'last-warm-night'), agreed);
    signWorksheet(sampleOn(town, 'noor.h', 'last-warm-night'), { revision, note: 'Counted again at the bank.' });
  });
};
