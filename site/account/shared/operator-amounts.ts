/** Shows the numbers of the operator ledger. An unknown number is named as such, and never shown as 0. */
import type { OperatorLedgerEntry } from '../../records/measurement-records.ts';

const plain = new Intl.NumberFormat('en-US', { maximumFractionDigits: 1 });

export const figure = (value: number | null | undefined): string => (value == null ? 'Unknown' : plain.format(value));

/** On these pages, the minus sign is after the dollar sign. */
export const money = (cents: number | null | undefined): string =>
  cents == null ? 'Unknown' : `$${(cents / 100).toFixed(2)}`;

/** The amount of an entry: money for regular payments, and minutes for everything else. */
export const amount = ({ category, value }: Pick<OperatorLedgerEntry, 'category' | 'value'>): string =>
  category.startsWith('recurring') ? money(value) : `${figure(value)} minutes`;
