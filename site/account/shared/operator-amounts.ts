/** Figures of the operator ledger as people read them; what is not known is said, never counted as nothing. */
import type { OperatorLedgerEntry } from '../../records/measurement-records.ts';

const plain = new Intl.NumberFormat('en-US', { maximumFractionDigits: 1 });

export const figure = (value: number | null | undefined): string => (value == null ? 'Unknown' : plain.format(value));

/** Here a minus sign stands after the dollar sign. */
export const money = (cents: number | null | undefined): string =>
  cents == null ? 'Unknown' : `$${(cents / 100).toFixed(2)}`;

/** An entry's amount: minutes, or money for what recurs. */
export const amount = ({ category, value }: Pick<OperatorLedgerEntry, 'category' | 'value'>): string =>
  category.startsWith('recurring') ? money(value) : `${figure(value)} minutes`;
