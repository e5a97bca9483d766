/** Reconfirmations and briefs in each of their states, an assigned readiness item, and a drill under way. */
import { sampleOn } from '../../cities/sample-work.ts';
import { answerReconfirmation } from '../../operations/inbox/reconfirmation.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Town } from '../../server/town.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import type { Shift } from '../../staffing/shifts/shifts.ts';
import { writeBrief } from './briefs.ts';
import { assignReadiness } from './checklist.ts';
import { practise } from './door-drill.ts';

const seedBriefs = (town: Town): void => {
  // Revision 0 stands for a brief that was not published before. Publishing again has to name the
  // version that it replaces.
  const publish = (show: string, role: string, note: string, revision = 0) =>
    writeBrief(sampleOn(town, 'ines.k', show), { action: 'publish', role, note, revision });
  const acknowledge = (username: string, show: string, role: string, revision = 1) =>
    writeBrief(sampleOn(town, username, show), { action: 'ack', role, revision });

  // These briefs are published with a higher capacity, so that they are out of date.
  const { production } = sampleOn(town, 'ines.k', 'rust-carnival');
  // Published under this capacity, the sound brief goes out of date once the number is put back.
  // The door brief does too, but is published again afterwards and so is current as version 2.
  production.capacity += 40;
  publish('rust-carnival', 'sound', 'Two stages share one desk. The yard stage stops at eleven.');
  publish('rust-carnival', 'door', 'Wristbands for the yard, stamps for the hall.');
  production.capacity -= 40;
  publish(
    'rust-carnival',
    'door',
    'Wristbands for the yard, stamps for the hall.\nThe count is lower than first said.',
    1,
  );
  // Names version 2, since the first door brief has been replaced by now.
  acknowledge('gus.m', 'rust-carnival', 'door', 2);
  publish('low-tide-signal', 'sound', 'The bass amp hums on the left circuit. Use the right one.');
  for (const username of ['kit.a', 'dev.p']) acknowledge(username, 'low-tide-signal', 'sound');
  publish('low-tide-signal', 'door', 'No re-entry after eleven. The guest list is on the tablet.');
  acknowledge('tomas.r', 'low-tide-signal', 'door');
};

/**
 * Runs as if five hours ago, so that the records look older than the moment the town starts.
 */
export const seed = (town: Town): void =>
  earlier(town, town.clock.now() - 5 * hour, () => {
    const shift = (key: string) => town.shifts.get(`rust-carnival-${key}`) as Shift;
    // The order is the ranking: lena.w is tried before tomas.r.
    shift('security').backups = ['lena.w', 'tomas.r'].map(sampleId);
    // One refusal and one confirmation, while other shifts stay unanswered. The refusal also keeps
    // the “reconfirm” item open, and an item that is done could not be assigned below.
    answerReconfirmation(town, shift('security'), 'declined', 'My knee has not got better.');
    answerReconfirmation(town, shift('street'), 'confirmed');
    seedBriefs(town);
    const ines = sampleOn(town, 'ines.k', 'rust-carnival');
    // The day of the show itself is the latest deadline that is accepted.
    assignReadiness(ines, { key: 'reconfirm', owner: sampleId('rafa.d'), due: ines.show.date });
    const steps = [
      { action: 'start' },
      ...['PAID', 'REFUND'].map((code) => ({ action: 'scan', code: `PRACTICE-${code}` })),
    ];
    // The index matches the revision that each step expects: 0 to start, then 1 and 2. The drill
    // ends at revision 3 with one guest inside and one ticket turned away.
    for (const [revision, step] of steps.entries())
      practise(sampleOn(town, 'ines.k', 'low-tide-signal'), { ...step, revision });
  });
