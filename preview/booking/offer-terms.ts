/** The terms of an offer: reading them from a form, and checking that they do not contradict each other. */
import { longestSet, notAgreed, notRecorded, payLines, setRange } from '../../site/booking/shared/offer-terms.ts';
import { sceneZone } from '../../site/kit/time/scene-clock.ts';
import type { OfferTerms, PayTerms } from '../../site/records/booking-records.ts';
import { fieldsFrom, read } from '../server/desk-records.ts';
import { refuse, text } from '../server/http.ts';
import type { ShowRecord } from '../shows/shows.ts';

const basis = read.choice(['', 'flat', 'split', 'flat_plus_split', 'unpaid', 'to_be_agreed'], 'Choose a pay basis.');

const percentFrom = (sent: unknown): number | null => {
  const typed = text(sent);
  if (!typed) return null;
  return /^\d*\.?\d{0,2}$/.test(typed) && Number(typed) <= 100
    ? Number(typed)
    : refuse(400, 'A split is a percentage from 0 to 100.');
};

const minutesFrom = (sent: unknown): number | null => {
  const minutes = read.count(sent);
  return minutes === null || (minutes >= 1 && minutes <= longestSet) ? minutes : refuse(400, setRange);
};

const payFields = {
  basis: (sent: unknown) => basis(sent ?? ''),
  guarantee: read.cents,
  percent: percentFrom,
  splitBasis: read.line,
  expenses: read.passage,
  expensesCap: read.cents,
  deposit: read.cents,
  depositDue: read.day,
  paymentDue: read.day,
};

const termFields = {
  ...payFields,
  setMinutes: minutesFrom,
  contactName: read.line,
  contactMethod: read.line,
  responseDate: read.day,
  responseTime: read.time,
  notes: read.passage,
};

/** A term that was not sent stays as it was `before`. */
export const termsFrom = (show: ShowRecord, sent: unknown, before?: OfferTerms): OfferTerms => ({
  ...fieldsFrom(Object(sent), termFields, before),
  timeZone: show.timeZone ?? sceneZone,
});

export const payOf = (terms?: OfferTerms): PayTerms => fieldsFrom({}, payFields, terms);

/** Whether these terms commit the show to any payment. */
export const isFinancial = ({ basis, guarantee, percent, expenses, expensesCap, deposit }: PayTerms): boolean =>
  /flat|split/.test(basis) || [guarantee, percent, expenses, expensesCap, deposit].some(Boolean);

/** The terms that are settled, as lines of text. The guarantee is included even when it is open. */
export const inWords = (lines: [string, string][]): string[] =>
  lines
    .filter(([label, value]) => label === 'Guarantee' || ![notAgreed, notRecorded].includes(value))
    .map((line) => line.join(': '));

export const payInWords = (terms: OfferTerms): string => inWords(payLines(terms)).join('\n');

/** What the operations desk shows as the guarantee. */
export const guaranteeOf = ({ basis, guarantee }: OfferTerms): number | null => (basis === 'unpaid' ? 0 : guarantee);

/** The terms of an offer that is recorded at the operations desk, which has only a guarantee and a last day. */
export const deskTerms = (
  show: ShowRecord,
  { guarantee, expires }: { guarantee: number | null; expires: string },
  before?: OfferTerms,
): OfferTerms => ({
  ...(before ?? {
    ...termsFrom(show, {}),
    basis: guarantee === null ? 'to_be_agreed' : guarantee ? 'flat' : 'unpaid',
    guarantee: guarantee || null,
  }),
  responseDate: expires,
  responseTime: expires && '23:59',
});

/** Refuses terms that contradict each other, before they are sent. A draft may still be unfinished. */
export const checkPay = ({
  basis,
  guarantee,
  percent,
  splitBasis,
  deposit,
  depositDue,
  paymentDue,
}: PayTerms): void => {
  const hasFlat = basis.includes('flat');
  const hasSplit = basis.includes('split');
  if (!basis) refuse(400, 'Choose the actual pay basis.');
  if (hasFlat && !guarantee) refuse(400, 'Enter the guarantee, or choose another pay basis.');
  if (hasSplit && !(percent && splitBasis))
    refuse(400, 'Enter the split percentage and exactly what revenue is split.');
  if (!hasFlat && guarantee) refuse(400, 'This pay basis has no guarantee. Clear it, or choose another basis.');
  if (!hasSplit && percent) refuse(400, 'This pay basis has no split. Clear the percentage, or choose another basis.');
  if (deposit && !hasSplit && deposit > (guarantee ?? 0)) refuse(400, 'The deposit cannot be more than the guarantee.');
  if (depositDue && paymentDue && depositDue > paymentDue)
    refuse(400, 'The deposit cannot be due after the remaining pay.');
};
