/** Shared by the volunteer pages: their navigation, and the texts for terms, people and times. */

import { path } from '../../kit/answers.ts';
import { moneyLabel } from '../../kit/forms/money.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { tryAgain } from '../../kit/parts/try-again.ts';
import { deskHead, dotted, facts, tabs, workSpace } from '../../kit/parts.ts';
import { clockText, eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel, recordedLabel } from '../../kit/time/labels.ts';
import type { NamedPerson, TaskTerms } from '../../records/volunteer-records.ts';
import { personLabel } from '../../specialist/shared/desk-words.ts';
import { stateBadge } from '../shared/work-tools.ts';
import './volunteer.css';

/** `sheetOf` is the show whose sheet a manager can open from here. */
export const volunteerSpace = (body: Value, { home = false, sheetOf = '' } = {}): Markup => {
  // Only the home entry sets `current`, so on the other volunteer pages no tab is marked. With the
  // default empty `sheetOf` the spread adds nothing, and the Show Sheet link is left out.
  const ways = [
    { href: '#/work/home', label: 'My work' },
    { href: '#/work/volunteer', label: 'Volunteer home', current: home },
    { href: '#/work/opportunities?role=street_team', label: 'Street-team opportunities' },
    { href: '#/work/availability', label: 'Availability & interests' },
    ...(sheetOf ? [{ href: path`#/work/show/${sheetOf}/sheet`, label: 'Show Sheet' }] : []),
  ];
  return workSpace([tabs('Volunteer workspace', ways, { level: 2, attributes: html`data-specialist-nav` }), body], {
    className: 'volunteer',
    attributes: html`data-volunteer`,
  });
};

/**
 * Leaves `home` and `sheetOf` at their defaults, so the usual navigation stays usable while the
 * body offers another try.
 */
export const failedPage = (failure: unknown): Markup =>
  volunteerSpace([deskHead({ title: 'Volunteer & street team' }), tryAgain(failure, html`data-vol-retry`)]);

export const tag = (state: string): Markup => stateBadge(state || 'unknown');

/**
 * Takes the whole terms because the instant is labeled in the task's own time zone.
 */
export const whenLabel = (instant: string | undefined, { timeZone }: TaskTerms): string =>
  recordedLabel(instant, timeZone);

export const compensationLabel = ({ compensation, payoutRate, payoutBasis, currency, benefits }: TaskTerms): string => {
  // The check is against null, so a rate of 0 still counts as a rate. Every basis except `hourly`
  // reads as flat, and an empty currency becomes USD. Paid work without a rate falls through to
  // "Terms need clarification", so that nobody reads it as unpaid.
  if (compensation === 'paid' && payoutRate != null)
    return `${moneyLabel(payoutRate, { currency: currency || 'USD' })}${payoutBasis === 'hourly' ? ' / hour' : ' flat'}`;
  if (compensation === 'benefit') return `Benefit only · ${benefits || 'Exact reservation needs confirmation'}`;
  return compensation === 'unpaid' ? 'Unpaid / volunteer' : 'Terms need clarification';
};

const missing = 'Not supplied';

export const taskFacts = (terms: TaskTerms, contact: NamedPerson | undefined): Markup => {
  const { date, call, out, timeZone, durationMinutes: minutes, location } = terms;
  // 150 minutes give "2 hr 30 min · scheduled" and 45 give "0 hr 45 min". A duration of 0 is shown
  // as such; only null or undefined becomes "Not supplied".
  const duration = minutes == null ? missing : `${Math.floor(minutes / 60)} hr ${minutes % 60} min · scheduled`;
  // Start and end fall back separately, so a task with only a call time still shows it.
  return facts([
    [
      'When',
      dotted(dayLabel(date), `${clockText(call) || missing} – ${clockText(out) || missing}`),
      eventLocalTimeLabel(timeZone),
    ],
    ['Duration', duration],
    ['Meeting point', location || missing],
    ['Supervisor / contact', personLabel(contact)],
    ['Compensation', compensationLabel(terms)],
  ]);
};
