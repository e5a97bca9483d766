import type { RunOfShowRow } from '../../../site/records/run-of-show-records.ts';
import type { Town } from '../../server/town.ts';

export const conflictsOf = (_town: Town, _show: string, _rows: RunOfShowRow[]): string[] => [];
