/** The offer to a partner, as a request for other pay sees it. */
import { agreedPay, askablePay } from '../money/pay-changes/job-pay.ts';
import type { PayOffer } from '../money/pay-changes/pay-offers.ts';
import { noteActivity, producersOf } from '../production/productions.ts';
import { changeRow } from '../server/desk-records.ts';
import { showRights } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { isOff } from '../staffing/shifts/shifts.ts';
import { assignmentHref } from './desk-news.ts';
import { isPaidOffer, partnerState } from './partners.ts';

/**
 * Gives undefined for an unknown offer or one without a recipient. The plain values are a snapshot
 * of this moment, whereas the functions look up rights and accounts when they are called. An offer
 * still waiting on a show that is off counts as answered, so its standing is not open.
 */
export const partnerOffer = (town: Town, id: string): PayOffer | undefined => {
  const partner = town.partners.get(id);
  if (!partner?.owner) return undefined;
  const { title: name, show, owner: account, revision, version, expires: deadline } = partner;
  const state = partnerState(town, partner);
  const reviews: PayOffer['reviews'] = (reviewer) => showRights(town, reviewer, show).assign;
  return {
    name,
    show,
    account,
    revision,
    version,
    deadline,
    reviews,
    href: assignmentHref(id),
    standing: state === 'offered' && !isOff(town, show) ? 'open' : state === 'expired' ? 'expired' : 'answered',
    pay: isPaidOffer(partner) ? askablePay(partner.pay) : undefined,
    // The set keeps a producer who also made the offer from appearing twice. Removed accounts and
    // people without the assign right drop out.
    reviewers: () =>
      [...new Set([partner.by, ...producersOf(town, show)])].filter((one) => {
        const reviewer = town.accounts.get(one);
        return reviewer && reviews(reviewer);
      }),
    // Moves the offer straight to confirmed with the agreed pay. The new version is counted from
    // the snapshot: an offer read at version 3 becomes 4.
    confirm(reviewer, pay) {
      noteActivity(town, show, reviewer, `Partner offer confirmed with a pay change: ${name}`);
      return changeRow(partner, { status: 'confirmed', version: version + 1, pay: agreedPay(pay) }).version;
    },
  };
};
