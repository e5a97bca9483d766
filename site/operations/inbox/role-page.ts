/** One open crew role on a page of its own, as whoever comes from the list of open work finds every offer there. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { nextStep } from '../../kit/parts/steps.ts';
import { deskHead, hint, isPhone, split } from '../../kit/parts.ts';
import { clockRange } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { payoutLabel } from '../../money/shared/payout-terms.ts';
import type { OpenCrewRole } from '../../records/offers-inbox-records.ts';
import { crewRoleName } from '../../staffing/shared/crew-roles.ts';
import { form } from '../shared/agency-form.ts';
import { joined, lines, panel } from '../shared/agency-markup.ts';

export const interestLine = 'Let the show lead know you’re interested. They’ll send an offer if they select you.';

export const interestForm = ({ id, interested }: OpenCrewRole): Markup =>
  form(path`/open-role/${id}`, [], {
    values: { action: interested ? 'withdraw' : 'request' },
    button: interested ? 'Withdraw interest' : 'I’m interested',
    quiet: interested,
    key: 'interest',
  });

/** The tabs lead to the same list, but are folded away on a phone. */
export const headOfRole = (title: string, line: string): Markup =>
  deskHead({
    title,
    line,
    back: { href: '#/work/opportunities', label: 'Back to opportunities' },
    className: 'agency-header',
    attributes: html`data-way-out`,
  });

export const rolePage = (offer: OpenCrewRole): Value => {
  const { id, role, title, date, call, out } = offer;
  const terms = lines(
    ['Compensation', payoutLabel(offer.pay)],
    ['Commitment', joined(dayLabel(date), clockRange(call, out))],
    ['Location', offer.location],
    ['Terms', offer.terms],
    ['Briefing', offer.briefing],
  );
  const agreed = panel(title, terms);
  const answer = nextStep({ title: 'Crew role interest', body: [hint(interestLine), interestForm(offer)] });
  // On a phone the answer would stand below all terms.
  const [first, second] = isPhone() ? [answer, agreed] : [agreed, answer];
  return [headOfRole(crewRoleName(role), 'Crew role'), split(first, second, { attributes: html`data-id="${id}"` })];
};
