/** The terms of a shift: read from what a form sent, completed, checked and compared. */
import { isDeepStrictEqual } from 'node:util';
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import { wallClock } from '../../../site/kit/time/show-clock.ts';
import { hourlyPay, typedCents } from '../../../site/money/shared/payout-terms.ts';
import type { PayoutTerms } from '../../../site/records/payout-records.ts';
import type { ShiftTerms } from '../../../site/records/shift-records.ts';
import { crewRoleName } from '../../../site/staffing/shared/crew-roles.ts';
import { payoutFrom } from '../../money/payout.ts';
import { oneOf, refuse, text, texts, zoneFrom } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { instantOfLocal, isClockTime, spanOf } from '../local-time.ts';
import { skills } from '../skills.ts';
import type { StoredTerms } from './stored-terms.ts';

/** The roles that can be offered, in order, with their names. */
export const shiftRoles: Record<string, string> = Object.fromEntries(
  ['show_lead', 'door', 'sound', 'stage', 'photo', 'video', 'security', 'vendor', 'street_team', 'other'].map(
    (role) => [role, crewRoleName(role)],
  ),
);

export type Wanted = Partial<StoredTerms>;

const longest = { role: 40, date: 10, call: 5, start: 5, out: 5, location: 300, contactId: 200 } as const;
const texted = { ...longest, briefing: 4000, terms: 2000, benefits: 2000 } as const;

/** Pay as the offer editor sends it (`compensation`, `rate`), or as the shared pay fields do (`expectedPayout`). */
const payFrom = (sent: Record<string, unknown>): Wanted => {
  if (sent.compensation !== undefined) {
    const compensation = oneOf(['unpaid', 'paid', 'benefit'], sent.compensation, 'Choose the compensation explicitly.');
    if (compensation !== 'paid') return { compensation };
    const payoutRate = typedCents(sent.rate) ?? refuse(400, 'Enter the amount or hourly rate, up to two decimals.');
    return {
      compensation,
      payoutRate,
      payoutBasis: oneOf(['flat', 'hourly'], sent.payoutBasis, 'Choose a pay basis.'),
    };
  }
  const { expectedPayout, payoutBasis } = payoutFrom(sent, 60);
  if (expectedPayout === undefined) return {};
  if (expectedPayout === null) return { compensation: '' };
  if (expectedPayout === 0) return { compensation: 'unpaid' };
  return {
    compensation: 'paid',
    payoutRate: expectedPayout,
    payoutBasis: payoutBasis === 'hourly' ? 'hourly' : 'flat',
  };
};

/** The terms in the fields of any shift form. A field that was not sent is left out, and so keeps its value. */
export const wantedFrom = (sent: Record<string, unknown>, before?: StoredTerms): Wanted => {
  const wanted: Wanted = payFrom(sent);
  for (const [name, limit] of Object.entries(texted))
    if (sent[name] !== undefined) Object.assign(wanted, { [name]: text(sent[name], limit) });
  for (const name of ['startFold', 'endFold'] as const)
    if (sent[name] !== undefined) wanted[name] = oneOf(['', 'earlier', 'later'], sent[name], 'Choose an occurrence.');
  if (sent.timeZone !== undefined) wanted.timeZone = zoneFrom(sent.timeZone);
  if (sent.requirements !== undefined) wanted.requirements = [...new Set(texts(sent.requirements))];
  if (sent.cashDuties !== undefined) wanted.cashDuties = sent.cashDuties === true;
  // The pay fields show a benefit as an amount of 0. Sending that back must not change it.
  if (before?.compensation === 'benefit' && sent.compensation === undefined && wanted.compensation === 'unpaid')
    delete wanted.compensation;
  if (sent.deadlineLocal !== undefined) {
    const zone = wanted.timeZone ?? before?.timeZone ?? sceneZone;
    const held = before?.responseUntil && wallClock(Date.parse(before.responseUntil), zone);
    // The field has no seconds, and no occurrence is chosen at first. If it is untouched, the deadline stays.
    const isAsHeld = held && !sent.deadlineFold && sent.deadlineLocal === `${held.date}T${held.time}`;
    wanted.responseUntil = isAsHeld
      ? before.responseUntil
      : instantOfLocal('response deadline', sent.deadlineLocal, zone, sent.deadlineFold);
  }
  return wanted;
};

const startingTerms = (town: Town, id: string): StoredTerms => {
  const show = town.shows.get(id);
  return {
    role: '',
    date: show?.date ?? '',
    call: '',
    start: '',
    out: '',
    startFold: '',
    endFold: '',
    timeZone: show?.timeZone ?? sceneZone,
    location: show?.venue ?? '',
    contactId: town.productions.get(id)?.lead ?? '',
    compensation: '',
    payoutBasis: 'flat',
    payoutRate: null,
    expectedPayout: null,
    currency: 'USD',
    briefing: '',
    terms: '',
    benefits: '',
    requirements: [],
    cashDuties: false,
    responseUntil: '',
    startsAt: '',
    endsAt: '',
    durationMinutes: 0,
  };
};

const sinceCall = (call: string, time: string): string => `${time < call ? 1 : 0}${time}`;

/** Complete and checked terms. Missing values come from the terms before, or from the show. */
export const completeTerms = (town: Town, show: string, wanted: Wanted, before?: StoredTerms): StoredTerms => {
  const terms = { ...(before ?? startingTerms(town, show)), ...wanted };
  const { role, call, start, out, compensation, contactId } = terms;
  if (!Object.hasOwn(shiftRoles, role)) refuse(400, 'Choose a role.');
  const span = spanOf(terms);
  const hours = Math.floor(span.durationMinutes / 60);
  if (hours >= 20) refuse(400, `The expected end is ${hours} hours after the call time. Check both times.`);
  if (start && !(isClockTime(start) && sinceCall(call, start) < sinceCall(call, out))) {
    // Only refuse if the form has this field. Otherwise drop a start that does not fit any more.
    if (wanted.start) refuse(400, 'The work start must be between the call time and the expected end.');
    terms.start = '';
  }
  if (terms.requirements.some((skill) => !Object.hasOwn(skills, skill))) refuse(400, 'Choose among the listed skills.');
  if (compensation === 'benefit' && !terms.benefits) refuse(400, 'Say which benefit this work is for.');
  if (wanted.contactId && !town.accounts.has(contactId)) refuse(400, 'Choose a show contact from the list.');
  if (compensation !== 'paid') {
    const amount = compensation ? 0 : null;
    return { ...terms, ...span, payoutBasis: 'flat', payoutRate: amount, expectedPayout: amount };
  }
  const rate = terms.payoutRate ?? refuse(400, 'Enter the amount of this paid work.');
  const expectedPayout = terms.payoutBasis === 'hourly' ? hourlyPay(rate, span.durationMinutes) : rate;
  return { ...terms, ...span, expectedPayout };
};

const workedOut = ['startsAt', 'endsAt', 'durationMinutes'];

/** The names of the terms that differ. */
export const differencesOf = <Terms extends ShiftTerms>(one: Terms, other: Terms): (keyof Terms)[] =>
  (Object.keys({ ...one, ...other }) as (keyof Terms)[]).filter(
    (name) => !workedOut.includes(String(name)) && !isDeepStrictEqual(one[name], other[name]),
  );

/** The pay of a shift, in the form that the shared pay fields and labels need. */
export const payoutOfShift = (terms: StoredTerms): PayoutTerms => {
  const { expectedPayout, payoutBasis, payoutRate, durationMinutes, currency } = terms;
  return { expectedPayout, payoutBasis, payoutRate, payoutMinutes: durationMinutes, payoutCurrency: currency };
};
