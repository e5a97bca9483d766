/** Rules about the terms of a finance line, shared by its form and the server. */
import type { LineBasis } from '../../records/finance-records.ts';

/** The fields of the terms form that apply only to certain bases. All others apply to every basis. */
export const basisFields = {
  unknown: [],
  flat: ['amount'],
  hourly: ['rate', 'plannedHours'],
  split: ['percent', 'splitPool', 'splitNote', 'customPool'],
  flat_plus_split: ['amount', 'percent', 'splitPool', 'splitNote', 'customPool'],
  unpaid: [],
  benefit: ['benefits'],
} satisfies Record<LineBasis, string[]>;

export const lineBases = Object.keys(basisFields) as LineBasis[];

export const countsFor = (field: string, basis: string, splitPool: string): boolean =>
  (basisFields[basis as LineBasis] as string[] | undefined)?.includes(field) === true &&
  (field !== 'customPool' || splitPool === 'custom');

/** Minutes as hours with at most two decimals, from which the same minutes can be computed again. */
export const hoursLabel = (minutes: number | null | undefined): string =>
  minutes == null ? '' : String(Math.round((minutes / 60) * 100) / 100);
