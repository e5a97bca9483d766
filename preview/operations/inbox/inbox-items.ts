/*
 * Builds a member's inbox from the shifts, partner offers, promotion tasks and follow-ups of all
 * shows that carry the member's account. A builder for each kind of row makes an item without its
 * show; a shared step then adds the show's details, recasts outstanding work on a called-off show
 * as cancelled, and the whole list is sorted by show date. A separate path finds the open crew
 * roles that the member could take. No state is kept here: each call works the lists out anew from
 * the town's stores.
 */
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import type { InboxItem, OpenCrewRole } from '../../../site/records/offers-inbox-records.ts';
import type { BandIntake } from '../../../site/records/operations-records.ts';
import { isNightOver } from '../../../site/shows/shared/show-hours.ts';
import type { Account } from '../../account/people.ts';
import { campaignRecord, isApprovalCurrent, type PromoItem } from '../../booking/promo-items.ts';
import { personOf } from '../../crew/crew-members.ts';
import { followupRecord } from '../../money/closeouts.ts';
import { guestlistDeadline, guestsOf } from '../../production/guide/guest-list.ts';
import { guidedShow } from '../../production/guide/guides.ts';
import { ownedBy } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { scheduleCheck } from '../../staffing/schedule-check.ts';
import { unfitFor } from '../../staffing/shifts/offers.ts';
import { isCovered, isOff, type Shift, titleOfShow } from '../../staffing/shifts/shifts.ts';
import { hasDirectPay } from '../../staffing/shifts/views.ts';
import { approvedAssets } from '../desk/artwork.ts';
import { shiftRecord } from '../desk/shift-records.ts';
import { isEngaged, isPaidOffer, type Partner, partnerRecord, standsForBand } from '../partners.ts';
import { awaitsReconfirmation } from './reconfirmation.ts';

/**
 * The two show fields are missing because `inboxItems` fills them in for all kinds in one place.
 */
type Item = Omit<InboxItem, 'eventId' | 'event'>;

/**
 * False for an unknown show, and for one that was called off even when its night has passed.
 */
const isPlayed = (town: Town, id: string): boolean => {
  const show = town.shows.get(id);
  return Boolean(show && isNightOver(show, town.clock.now())) && !isOff(town, id);
};

const shiftItem = (town: Town, shift: Shift): Item => {
  const record = shiftRecord(shift, { mine: true });
  // `mine` includes the pay but not the backups or the lead's proof and reason. `preparation` is
  // cut down to an empty object, which tells only that there is some. The schedule is checked just
  // while the shift is an offer, when the answer is still open.
  return {
    ...record,
    data: { ...record.data, preparation: shift.terms.preparation && {} },
    schedule: shift.status === 'offered' ? scheduleCheck(town, shift.account, shift) : undefined,
    reconfirmation: shift.reconfirmation && {
      canConfirm: awaitsReconfirmation(town, shift),
      reconfirmRevision: shift.reconfirmation.revision,
    },
    directPay: hasDirectPay(shift),
    canFeedback: isCovered(shift) && isPlayed(town, shift.show),
  };
};

const intakeOf = (town: Town, partner: Partner): BandIntake => {
  const { band, show } = partner;
  const { status, label } = guestlistDeadline(guidedShow(town, show));
  // Keeps only the guests of this band, and of those only the names, so a band does not see other
  // bands' guests or the other fields of a guest.
  const guests = guestsOf(town, show).flatMap(({ value: { first, last, ...guest } }) =>
    guest.band === band ? { first, last } : [],
  );
  return { band, guests, limit: town.guideRules.guestSlots, deadline: { status, label } };
};

const partnerItem = (town: Town, partner: Partner): Item => {
  const record = partnerRecord(town, partner);
  // Decides on the artwork, the band's intake and feedback together. A partner who is not engaged,
  // or whose show is off, gets none of the three.
  const isOn = isEngaged(partner) && !isOff(town, partner.show);
  return {
    ...record,
    data: {
      ...record.data,
      assets: isOn ? approvedAssets(town, partner.show) : [],
      ...(partner.applicationId && { vendorApplicationId: partner.applicationId }),
    },
    attachment: partner.attachment?.name,
    directPay: isPaidOffer(partner),
    intake: isOn && standsForBand(town, partner) ? intakeOf(town, partner) : undefined,
    canFeedback: isOn && isPlayed(town, partner.show),
  };
};

const campaignItem = (town: Town, item: PromoItem): Item => {
  const record = campaignRecord(town, item);
  const { status } = record.data;
  // An approval counts as current only while the status is approved. A cancelled task gets no
  // artwork.
  const data = {
    ...record.data,
    ticketUrl: town.shows.get(item.show)?.url ?? '',
    approvalCurrent: status === 'approved' && isApprovalCurrent(town, item),
    assets: status === 'cancelled' ? [] : approvedAssets(town, item.show),
  };
  return { ...record, data };
};

/** Work on a show that was called off is shown as cancelled, even before its lead has released it. */
const calledOff = (item: Item): Item => {
  const { data } = item;
  // Statuses outside this list are kept, so a published post stays published and an open follow-up
  // stays open on a called-off show.
  const isOutstanding = ['offered', 'accepted', 'confirmed', 'draft', 'needs_review', 'approved'].includes(data.status);
  if (!isOutstanding) return item;
  return { ...item, data: { ...data, status: 'cancelled', approvalCurrent: false } };
};

/** The soonest show first. */
export const inboxItems = (town: Town, { id: account }: Account): InboxItem[] => {
  // For stores whose rows name their member as `owner`. Shifts keep theirs in `account` and go
  // through `ownedBy` instead.
  const owned = <Row extends { owner: string }>(store: Map<string, Row>) =>
    [...store.values()].filter(({ owner }) => owner === account);
  const itemsOf = <Row extends { show: string }>(rows: Row[], itemOf: (town: Town, row: Row) => Item) =>
    rows.flatMap((row): InboxItem[] => {
      const show = town.shows.get(row.show);
      // A row whose show is gone is dropped, so each item in the inbox has a show. The response
      // route relies on this.
      if (!show) return [];
      const { id, title, date, venue = '', timeZone = sceneZone } = show;
      const leadName = personOf(town, town.productions.get(id)?.lead)?.name ?? '';
      const item = isOff(town, id) ? calledOff(itemOf(town, row)) : itemOf(town, row);
      return [{ ...item, eventId: id, event: { title, date, venue, timeZone, leadName } }];
    });
  // A show without a date sorts as '9', which comes after dates that start with 2, so undated work
  // ends up last. The sort is stable, so on one date shifts come before partner offers, tasks and
  // follow-ups.
  return [
    ...itemsOf(ownedBy(town.shifts, account), shiftItem),
    ...itemsOf(owned(town.partners), partnerItem),
    ...itemsOf(owned(town.promoItems), campaignItem),
    ...itemsOf(owned(town.followups), (_, row) => followupRecord(row)),
  ].sort((one, other) => (one.event.date || '9').localeCompare(other.event.date || '9'));
};

/** The open roles that this member could take. */
export const openRolesFor = (town: Town, account: string): OpenCrewRole[] =>
  [...town.shifts.values()]
    .filter(({ status, openToCrew, terms }) => status === 'needed' && openToCrew && terms.endsAt > town.clock.stamp())
    .filter(({ show, terms }) => !isOff(town, show) && !unfitFor(town, account, show, terms))
    .sort((one, other) => one.terms.startsAt.localeCompare(other.terms.startsAt))
    .map(({ id, show, interested = [], terms }) => ({
      id,
      role: terms.role,
      date: terms.date,
      call: terms.call,
      out: terms.out,
      title: titleOfShow(town, show),
      interested: interested.includes(account),
    }));
