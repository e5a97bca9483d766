/** How the states, quantities, times and terms of benefits are written, for members and staff alike. */
import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { deskHead, facts, stack, stamp } from '../../kit/parts.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import { dayLabel, instantLabel } from '../../kit/time/labels.ts';
import type { BenefitReservation, BenefitTerms, ReservationState } from '../../records/benefit-records.ts';

export const reservationStates: [ReservationState, string][] = [
  ['reserved', 'Reserved / temporary hold'],
  ['pending_approval', 'Pending approval'],
  ['confirmed', 'Confirmed'],
  ['redeemed', 'Redeemed'],
  ['expired', 'Expired'],
  ['cancelled', 'Cancelled'],
  ['returned', 'Returned'],
  ['needs_help', 'Needs help'],
];

const labels = new Map<string, string>([
  ['eligible', 'Eligible'],
  ['unavailable', 'Unavailable'],
  ...reservationStates,
]);

export const stateLabel = (state: string): string => labels.get(state) ?? state;

/** Whether its holder can still use it or give it back. */
export const isUnused = ({ state }: BenefitReservation): boolean =>
  ['reserved', 'pending_approval', 'confirmed', 'needs_help'].includes(state);

/** The state as a stamp. For staff, a reservation that waits for approval is waiting for them. */
export const stateChip = (state: string, isForStaff = false): Markup =>
  stamp(isForStaff && state === 'pending_approval' ? 'waiting_staff' : state, stateLabel(state), {
    className: 'benefit-status',
    attributes: html`data-benefit-state="${state}"`,
  });

export const timeLabel = (instant: string, zone?: string): string =>
  instantLabel(instant, { zone, empty: 'No deadline set' });

export const showLabel = (show?: { title: string; date: string }): string =>
  show ? `${show.title} · ${dayLabel(show.date)}` : 'Not show-specific';

export const holderLabel = ({ holder }: BenefitReservation): string =>
  holder ? holder.display_name + (holder.username ? ` · @${holder.username}` : '') : '';

export const quantityLabel = ({ quantity, type, guests }: BenefitReservation, plus = '+'): string =>
  `${quantity} ${type === 'merch' ? 'item(s)' : 'person(s)'} · ${guests ? `holder ${plus} ${guests}` : 'holder only'}`;

export const confirmBy = ({ holdUntil, event }: BenefitReservation): string =>
  holdUntil && `Confirm by ${timeLabel(holdUntil, event?.timeZone)}`;

export const termsFacts = (terms: BenefitTerms): Markup => {
  const { fulfillmentOwnerName: owner, fulfillmentOwnerUsername: username } = terms;
  return facts([
    ['Provider', terms.provider || 'Provider not recorded'],
    ['Sponsor', terms.sponsor],
    ['Benefit', terms.value || 'See stated terms'],
    ['Included guests', terms.plusOne ? terms.plusOneRules || 'See stated terms' : 'Holder only'],
    [
      'Fulfillment owner',
      username
        ? html`<a href="${path`#/profile/${username}`}">${owner || username}</a>`
        : owner || 'Not assigned / contact support',
    ],
    ['Handoff', terms.fulfillment || 'Legacy arrangement not recorded; check with staff'],
    ['Support', terms.support || 'Ask authorized K.X staff'],
    ['Exclusions', terms.exclusions || 'None additionally recorded; stated terms still apply'],
  ]);
};

export const backToRewards = { href: '#/book/rewards', label: 'Back to Rewards' };

const isInAdminDesk = (): boolean => location.hash.startsWith('#/admin/');

/** Crew HQ and the Admin Desk both have the redemptions desk. The link stays in the one that the reader is in. */
export const redemptionsHref = (): string => (isInAdminDesk() ? '#/admin/redemptions' : '#/work/benefits');

/** The heading of a page below the redemptions desk. In the Admin Desk its way back is above the title. */
export const headFromDesk = (head: Parameters<typeof deskHead>[0]): Markup => {
  const back = { href: redemptionsHref(), label: 'Back to Staff Redemptions' };
  if (!isInAdminDesk()) return deskHead({ back, ...head });
  return stack([html`<div data-way-out>${pageBackLink(back.href, back.label)}</div>`, deskHead(head)], {
    gap: 'tight',
  });
};
