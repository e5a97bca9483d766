/** A band that is chased for an answer, and a workflow on trial. */
import { acting } from '../../operations/desk/sample-desk.ts';
import { sampleId } from '../../sample/sample-people.ts';
import type { Town } from '../../server/town.ts';
import { quietly } from '../sample-work.ts';
import { writeRollout } from './rollout.ts';
import { saveFollowUp, waitingOn } from './waiting.ts';

/**
 * Adds its two examples through the same functions that the routes use, so they pass the same
 * checks as real input.
 */
export const seed = (town: Town): void => {
  const show = 'untitled-spring-thing';
  const { day } = town.clock;
  // The show must already have an open venue hold. Without one the id is undefined, and
  // saveFollowUp refuses.
  const { id } = waitingOn(town, show).find(({ label }) => label === 'Venue') ?? {};
  acting(town, show)('rafa.d', 1, (work) =>
    saveFollowUp(work, {
      id,
      owner: sampleId('rafa.d'),
      due: day(-1),
      next: 'Call Ruth about the tent',
      note: 'Left a message with the harbor office.',
    }),
  );
  // The start lies 30 days back so that shows since then can count as evidence.
  quietly(town, 'sol', (account) =>
    writeRollout(town, account, {
      action: 'trial',
      kind: 'booking',
      start: day(-30),
      owner: sampleId('ines.k'),
      note: 'Every new offer is recorded here first, and copied to the calendar on Fridays.',
    }),
  );
};
