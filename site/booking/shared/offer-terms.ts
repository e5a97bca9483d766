/** The terms of an offer as text, the same on all pages. */

import { moneyLabel } from '../../kit/forms/money.ts';
import { spaced } from '../../kit/markup.ts';
import { clockText, eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { OfferTerms } from '../../records/booking-records.ts';

/**
 * Used for money, expenses and the split. Other terms that are missing read "Not recorded".
 */
export const notAgreed = 'Not agreed';
export const notRecorded = 'Not recorded';

/** In minutes. */
export const longestSet = 240;
export const setRange = `A set lasts 1 to ${longestSet} minutes.`;

/** The parts that are not empty, with slashes between them. */
export const slashed = (...pieces: (string | false | undefined)[]): string => pieces.filter(Boolean).join(' / ');

type Line = [label: string, value: string];

/**
 * Amounts are in cents.
 */
const money = (cents: number | null): string => moneyLabel(cents, { empty: notAgreed });

/** Somebody may describe the split without a percentage: "60/40 of the door". */
const split = ({ percent, splitBasis }: OfferTerms): string =>
  percent == null ? slashed(notAgreed, splitBasis) : `${percent}% / ${splitBasis || 'Basis not recorded'}`;

/**
 * Only a missing percentage counts as not agreed, so 0 gives "0% / …". Without one, the basis
 * "60/40 of the door" gives "Not agreed / 60/40 of the door".
 */
export const payLines = (terms: OfferTerms): Line[] => [
  ['Pay basis', spaced(terms.basis) || notRecorded],
  ['Guarantee', money(terms.guarantee)],
  ['Split', split(terms)],
  ['Expenses', terms.expenses || notAgreed],
  ['Expense cap', money(terms.expensesCap)],
  ['Deposit', slashed(money(terms.deposit), dayLabel(terms.depositDue))],
  ['Payment due', dayLabel(terms.paymentDue, { empty: notRecorded })],
];

/**
 * Without a date the result is empty, even if a time or a time zone is set, and `termLines` then
 * shows "Not recorded".
 */
export const deadlineLabel = ({ responseDate, responseTime, timeZone }: OfferTerms): string =>
  responseDate && slashed(dayLabel(responseDate), clockText(responseTime), timeZone && eventLocalTimeLabel(timeZone));

/**
 * The pay lines come first, so a change to `payLines` also changes this list. A set length of 0 is
 * shown as not recorded, just like a missing one.
 */
export const termLines = (terms: OfferTerms): Line[] => [
  ...payLines(terms),
  ['Set length', terms.setMinutes ? `${terms.setMinutes} minutes` : notRecorded],
  ['Contact', slashed(terms.contactName, terms.contactMethod) || notRecorded],
  ['Notes', terms.notes || notRecorded],
  ['Response deadline', deadlineLabel(terms) || notRecorded],
];
