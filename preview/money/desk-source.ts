/** Money decisions for the production desk: requests for other pay, and settlements without their second signature. */
import type { Account } from '../account/people.ts';
import { personName } from '../crew/crew-members.ts';
import type { WorkItem } from '../crew/desk-work.ts';
import type { Town } from '../server/town.ts';
import { financeRights } from './finance/rights.ts';
import { settlementHref, settlementOf } from './finance/settlements.ts';
import { payChangeHref, payMatter } from './pay-changes/pay-changes.ts';

/**
 * Each entry gives either one item or an empty array, which `flatMap` drops. Pay changes come
 * before settlements.
 */
export const moneyDecisions = (town: Town, account: Account): WorkItem[] => [
  ...[...town.payChanges.values()].flatMap((change) => {
    // `payMatter` may find nothing. The empty object then leaves `offer` undefined, and the change
    // is left out like one that this account cannot review.
    const { offer, canReview } = payMatter(town, account, change.type, change.id) ?? {};
    if (!offer || !canReview) return [];
    const title = `${personName(town, offer.account)} · ${offer.name}`;
    return { show: offer.show, type: 'Pay change', title, href: payChangeHref(change) };
  }),
  ...[...town.settlements.values()].flatMap(({ show: id, status, preparedBy }) => {
    const show = town.shows.get(id);
    // Whoever prepared the settlement is not asked to sign it, as the second signature must come
    // from somebody else.
    if (!show || status !== 'prepared' || preparedBy === account.id) return [];
    // A stale settlement is left out even for somebody with the right to sign.
    if (!financeRights(town, account, id).sign || settlementOf(town, show).stale) return [];
    return { show: id, type: 'Settlement', title: 'Sign the prepared settlement', href: settlementHref(id) };
  }),
];
