/** Texts for dates, times, pay and complete terms on the shift pages. */
import { moneyLabel } from '../../kit/forms/money.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { facts } from '../../kit/parts.ts';
import { clockText, eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel, instantLabel } from '../../kit/time/labels.ts';
import type { ShiftOptions, ShiftTerms } from '../../records/shift-records.ts';

/**
 * Narrowed to three fields, so a caller can pass any object that has these and need not hold the
 * complete shift options.
 */
export type Labels = Pick<ShiftOptions, 'roles' | 'skills' | 'members'>;

const empty = 'Not recorded';

/**
 * `||` rather than `??`, so that an empty result of `clockText` also becomes the fallback text.
 */
const clock = (time: string | undefined): string => clockText(time) || empty;
/**
 * The amount is in cents and may be null; the fallback text goes along for `moneyLabel` to use.
 * Terms with an empty or missing currency are shown in USD.
 */
const money = (cents: number | null, { currency }: ShiftTerms): string =>
  moneyLabel(cents, { currency: currency || 'USD', empty });

/**
 * `Date.parse` gives `NaN` for text that is not a date, and `NaN` is falsy, so such text ends as
 * "Not recorded" and does not reach `instantLabel`. The time is shown in the zone of the terms,
 * not that of the reader.
 */
export const moment = (at: string, { timeZone }: ShiftTerms): string =>
  Date.parse(at) ? instantLabel(at, { zone: timeZone }) : empty;

export const roleLabel = (role: string, { roles }: Labels): string => roles[role] ?? spaced(role);

/**
 * The kind of compensation is settled before any amount is formatted, so a rate left on unpaid or
 * benefit terms is not shown. An unknown kind asks for clarification instead of passing as paid.
 * Among paid terms, each basis other than `hourly` reads as flat and omits the expected total.
 */
export const payLabel = (terms: ShiftTerms): string => {
  const { compensation, payoutBasis, payoutRate, expectedPayout } = terms;
  if (compensation === 'unpaid') return 'Unpaid / volunteer';
  if (compensation === 'benefit') return 'Benefit only';
  if (compensation !== 'paid') return 'Terms need clarification';
  return payoutBasis === 'hourly'
    ? `${money(payoutRate, terms)} / hour · expected ${money(expectedPayout, terms)}`
    : `${money(payoutRate, terms)} flat`;
};

export const termsFacts = (terms: ShiftTerms, { skills }: Labels): Markup => {
  const { date, call, out, start, timeZone, location } = terms;
  // A skill without a label falls back to its key in spaced form. With no requirements the join
  // gives an empty string, which the facts below replace with their own sentence.
  const required = terms.requirements.map((skill) => skills[skill] ?? spaced(skill)).join(', ');
  return facts(
    [
      ['Compensation', payLabel(terms)],
      [
        'Commitment',
        html`${dayLabel(date, { empty: 'Date not recorded' })} · <span class="shift-hours">${clock(call)} – ${clock(out)}</span>`,
        `Start ${clock(start)} · ${eventLocalTimeLabel(timeZone)}`,
      ],
      ['Reporting location', location || empty],
      ['Requirements', required || 'No additional verified training recorded'],
    ],
    { className: 'beside shift-facts' },
  );
};

/** Text with its line breaks. */
export const lines = (text: string): Value => text && html`<p class="shift-lines">${text}</p>`;

/** "payoutRate" becomes "payout Rate". */
export const fieldWords = (name: string): string => spaced(name).replace(/[A-Z]/g, ' $&');

/**
 * Keys of the brief that `briefLines` leaves out of a comparison.
 */
const unshown = ['schema', 'routeApproved', 'flyerApproved', 'benefitRewardId'];

/**
 * Turns the brief into one line per entry, and joins the values of a nested object or list:
 * `['gloves', 'water']` becomes "gloves · water". A missing brief, or one with nothing but
 * left-out keys, joins to an empty string and so gives the fallback.
 */
const briefLines = ({ preparation }: ShiftTerms): string =>
  Object.entries(preparation ?? {})
    .filter(([name]) => !unshown.includes(name))
    .map(
      ([name, value]) => `${fieldWords(name)}: ${typeof value === 'object' ? Object.values(value).join(' · ') : value}`,
    )
    .join('\n') || 'No structured brief';

/** The value of one term, for a comparison. */
export const termLabel = (name: keyof ShiftTerms, terms: ShiftTerms): string => {
  if (name === 'call' || name === 'start' || name === 'out') return clock(terms[name]);
  if (name === 'date') return dayLabel(terms.date, { empty });
  if (name === 'responseUntil') return moment(terms[name], terms);
  if (name === 'payoutRate' || name === 'expectedPayout') return money(terms[name], terms);
  if (name === 'preparation') return briefLines(terms);
  // Reached by the terms without a format of their own. Null and undefined become an empty string
  // and then "Not recorded", while 0 survives as "0" because the test comes after the conversion
  // to text.
  const value = terms[name];
  return (Array.isArray(value) ? value.map(spaced).join(', ') : String(value ?? '')) || empty;
};
