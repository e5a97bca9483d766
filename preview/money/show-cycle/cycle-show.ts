/*
 * Picks the three show fields that the show-cycle pages share, with an empty venue when none is
 * set.
 */
import type { CycleShow } from '../../../site/records/show-cycle-records.ts';
import type { ShowRecord } from '../../shows/shows.ts';

export const cycleShow = ({ title, date, venue = '' }: ShowRecord): CycleShow => ({ title, date, venue });
