/** The assignments of a show, as far as its guide deals with them. */
import type { GuideTask } from '../../../site/records/production-records.ts';
import type { Town } from '../../server/town.ts';

export const tasksOf = (_town: Town, _show: string): GuideTask[] => [];
