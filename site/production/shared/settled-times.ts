/** Which times of a show still stand open on its sheet once the date is approved. */
import type { ShowSheet } from '../../records/show-sheet-records.ts';

/**
 * A time that nobody has entered is not settled. Doors are part of a change request only once the show is listed, and
 * so stay open until then.
 */
export const isTimeSettled = (
  name: 'doorsTime' | 'startTime',
  facts: Pick<ShowSheet, 'scheduleLocked' | 'doorsTime' | 'startTime'>,
  isListed: boolean,
): boolean => facts.scheduleLocked && facts[name] !== '' && (isListed || name === 'startTime');
