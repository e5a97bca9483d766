/** A member's work of every kind, as items of My Work. A store of work that is addressed to a person adds a source. */

import { isFinishedTask } from '../../../site/crew/shared/finished-tasks.ts';
import { path } from '../../../site/kit/answers.ts';
import { spaced } from '../../../site/kit/markup.ts';
import { dayInZone, sceneZone } from '../../../site/kit/time/scene-clock.ts';
import { partnerTrades } from '../../../site/operations/shared/channels.ts';
import { assignmentPath, awaitsReview } from '../../../site/production/shared/work-task.ts';
import type { MyWorkItem } from '../../../site/records/my-work-records.ts';
import { isNightOver } from '../../../site/shows/shared/show-hours.ts';
import { crewRoleName } from '../../../site/staffing/shared/crew-roles.ts';
import type { Account } from '../../account/people.ts';
import { artistRights, awaitsAnswer, offerHref as bandOfferHref } from '../../booking/offer-answers.ts';
import { offerName } from '../../booking/offers.ts';
import { campaignStatus } from '../../booking/promo-items.ts';
import { promoStateLabel } from '../../booking/promotion/states.ts';
import { personOf } from '../../crew/crew-members.ts';
import { assignmentHref } from '../../operations/desk-news.ts';
import { partnerState } from '../../operations/partners.ts';
import { advanceHref, requestsTo, waitsForBand } from '../../pages/advances.ts';
import { confirmedShows, contactFor, showFor } from '../../pages/band-workspace.ts';
import { pagesOf } from '../../pages/teams.ts';
import { tasksAssignedTo } from '../../production/tasks/tasks.ts';
import { ownedBy } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { owesHandoff } from '../../specialist/flyers/commissions.ts';
import { mediaWork } from '../../specialist/media-work.ts';
import { applicationOf, canRequest, isActive, isExpired, offerHref } from '../ambassador/offers.ts';
import { isCovered, isLive, isOff, openProposal, type Shift, shiftHref } from '../shifts/shifts.ts';
import { swapsFor } from '../shifts/swaps.ts';
import { shiftStatusLabels } from '../shifts/views.ts';
import { isVolunteerTask, volunteerHref } from '../volunteer/volunteer-tasks.ts';

/** The show's facts are added later. `contact` is an account id; by default it is the show's lead. */
export type OwnItem = Omit<MyWorkItem, 'event' | 'contact'> & {
  contact?: string | undefined;
  /** The title for work without a show. */
  subject?: string;
};

/**
 * A source has to limit its items to what concerns the account, because `workItemsOf` adds facts
 * about the show but does not check again whose work it is.
 */
type Source = (town: Town, account: Account) => OwnItem[];

/**
 * A role missing here stands for itself. `street_team` work is found under two roles, while
 * `other` is listed as `volunteer`, so `other` itself does not become a choice in the role filter.
 */
const volunteerRoles: Record<string, string[]> = { other: ['volunteer'], street_team: ['volunteer', 'street_team'] };
const rolesIn = (role: string): string[] => volunteerRoles[role] ?? [role];

/**
 * The first rule that fits decides. Ended shifts and cancelled shows come first, so that an
 * unanswered offer for a cancelled show does not keep asking for a reply. What the member has to
 * do comes next, before anything that waits for others.
 */
const groupOfShift = (town: Town, shift: Shift): MyWorkItem['group'] => {
  const report = town.volunteerTasks.get(shift.id)?.report?.status;
  if (!isLive(shift) || isOff(town, shift.show)) return 'history';
  if (shift.status === 'offered' || openProposal(town, shift) || report === 'changes_requested') return 'waiting_me';
  const isOver = shift.terms.endsAt <= town.clock.stamp();
  // A volunteer task that is over still needs its report. One that ends at 14:00 moves to
  // `waiting_me` at 14:00 exactly, and to `waiting_others` once the report is submitted.
  if (isOver && isVolunteerTask(shift) && isCovered(shift) && report !== 'submitted') return 'waiting_me';
  // An accepted shift still waits for staff to confirm it, and a release request for their
  // decision. A shift that is over but still live stays here until its status changes.
  return shift.status === 'accepted' || shift.release || report === 'submitted' || isOver ? 'waiting_others' : 'active';
};

const reportLabels: Record<string, string> = {
  submitted: 'Completion submitted',
  changes_requested: 'Update requested',
};

const shifts: Source = (town, account) =>
  ownedBy(town.shifts, account.id).map((shift) => {
    const { id, show, status } = shift;
    const pending = openProposal(town, shift);
    const { role, date, call, out, contactId } = shift.terms;
    const group = groupOfShift(town, shift);
    // A shift can also wait for this member because of a report. That is not a reply, so such an
    // item gets no `due` date and keeps the action `Open shift`.
    const reply = group === 'waiting_me' && (status === 'offered' || Boolean(pending));
    const report = town.volunteerTasks.get(id)?.report?.status ?? '';
    // The safety and technical links appear while somebody really covers the shift, so an offer or
    // a past shift does not show them.
    const isSet = isCovered(shift) && group !== 'history';
    // The first match wins, and the order matters: a shift that has ended shows its own status
    // even if the show was cancelled later, and pending terms hide a release request.
    const stateAndLabel = (): [state: string, label?: string | undefined] => {
      if (!isLive(shift)) return [status];
      if (isOff(town, show)) return ['called_off', 'Show cancelled'];
      if (pending) return ['changed', 'Changed terms pending'];
      if (shift.release) return ['cancel_requested', 'Release requested'];
      return report in reportLabels ? [report, reportLabels[report]] : [status];
    };
    // A result with one element leaves the label undefined, so the default applies: `[status]` for
    // an accepted shift takes the text that `shiftStatusLabels` has for `accepted`.
    const [state, stateLabel = shiftStatusLabels[status]] = stateAndLabel();
    return {
      key: `shift:${id}`,
      eventId: show,
      source: 'shift',
      group,
      reply,
      due: reply ? dayInZone(Date.parse((pending ?? shift).terms.responseUntil)) : undefined,
      date,
      call,
      out,
      state,
      stateLabel,
      roles: rolesIn(role),
      title: shift.title ?? `${crewRoleName(role)} shift`,
      contact: contactId,
      href: shiftHref(shift),
      action: reply ? (pending ? 'Review new terms' : 'Review offer') : 'Open shift',
      volunteerHref: isVolunteerTask(shift) && status !== 'offered' ? volunteerHref(shift) : undefined,
      safetyHref: isSet && role === 'security' ? path`#/work/safety/show/${show}` : undefined,
      technicalHref: isSet && ['sound', 'stage'].includes(role) ? path`#/work/technical/show/${show}` : undefined,
    };
  });

/**
 * Requests that this member cannot answer are dropped, so each remaining one waits for a reply.
 * The row from `swapsFor` is not used for the show; that is looked up through the swap and its
 * shift, and is left blank if either no longer exists.
 */
const replacements: Source = (town, account) =>
  swapsFor(town, account)
    .filter(({ canReply }) => canReply)
    .map(({ id, role, from, terms: { date, call, out } }) => ({
      key: `swap:${id}`,
      source: 'swap',
      group: 'waiting_me',
      state: 'requested',
      reply: true,
      date,
      call,
      out,
      eventId: town.shifts.get(town.shiftSwaps.get(id)?.shift ?? '')?.show ?? '',
      roles: rolesIn(role),
      title: `Take over a ${crewRoleName(role)} shift from ${from}`,
      href: '#/work/shifts/swaps',
      action: 'Review request',
    }));

/** Applications without a shift. Afterwards, the shift is listed instead. */
const applications: Source = (town, account) =>
  ownedBy(town.applications, account.id).flatMap(({ id, state, shiftId, opening: openingId }) => {
    const opening = town.openings.get(openingId);
    // An application with a shift is left out because `shifts` already lists that work; without
    // this check, the member would see it twice. An application whose opening is gone is dropped
    // as well.
    if (!opening || shiftId) return [];
    const { role, date, call, out, endsAt, contactId } = opening.commitment;
    // Once the work has ended or the show is off, neither `waits` nor `reply` can be true, so the
    // item falls into `history` whatever its state is. A held place for tomorrow is `waiting_me`;
    // the same place after the end is history.
    const isOn = endsAt > town.clock.stamp() && !isOff(town, opening.show);
    const waits = isOn && ['applied', 'waitlisted'].includes(state);
    const reply = isOn && state === 'held';
    return {
      key: `application:${id}`,
      eventId: opening.show,
      source: 'application',
      state,
      reply,
      date,
      call,
      out,
      group: reply ? 'waiting_me' : waits ? 'waiting_others' : 'history',
      roles: rolesIn(role),
      title: opening.title,
      contact: contactId,
      href: path`#/work/opportunities/${openingId}`,
      action: reply ? 'Take the held place' : 'View your status',
    };
  });

const shows: Source = (town, { id: account }) =>
  [...town.productions.values()].flatMap(({ id, lead, team, positions, state }) => {
    const show = town.shows.get(id);
    // `positions` maps each position to the account ids that fill it, so one member may hold
    // several positions in a show and still gets a single item.
    const held = Object.keys(positions).filter((key) => positions[key]?.includes(account));
    // The lead and the team run the show: they get the link to its sheet and the role `show_lead`
    // or `promoter`. Somebody with a position alone gets `show_position` and no sheet.
    const runs = lead === account || team.includes(account);
    if (!show || show.mergedInto || state === 'removed' || !(runs || held.length)) return [];
    // A show counts as past from the second day after it, as the night may last until morning.
    const isPast = isOff(town, id) || state === 'archived' || (show.date !== '' && show.date < town.clock.day(-1));
    // Cancellation is tested first because `isPast` is also true for a cancelled show, which would
    // otherwise read as `past`. A published show from yesterday is still `published`; from the day
    // before yesterday it is `past`. A show without a date does not become past by its date.
    const stage = isOff(town, id) ? 'cancelled' : isPast ? 'past' : show.published ? 'published' : 'draft';
    return {
      key: `show:${id}`,
      eventId: id,
      source: 'show',
      title: show.title,
      state: stage,
      responsibilities: held,
      group: isPast ? 'history' : 'active',
      roles: [lead === account ? 'show_lead' : runs ? 'promoter' : 'show_position'],
      href: path`#/work/show/${id}`,
      action: 'Open show',
      sheetHref: runs ? path`#/work/show/${id}/sheet` : undefined,
    };
  });

const taskRoles = { flyer: 'flyer', promo: 'promotion', coverage: 'photo', decision: 'production' };

const tasks: Source = (town, account) =>
  tasksAssignedTo(town, account.id).map((task) => {
    const { id, show, title, kind, status, due, by, optionalPhase } = task;
    // A finished task stays open while its handoff is still owed, so the member keeps seeing it. A
    // cancelled show closes the task in either case.
    const isOver = (isFinishedTask(task) && !owesHandoff(task)) || isOff(town, show);
    // For `coverage`, `accepted` means that the next step is with somebody else; for other kinds,
    // an accepted task is still the member's own to do.
    const waits = awaitsReview(task) || status === 'blocked' || (kind === 'coverage' && status === 'accepted');
    // Also used for the group below: a task in an optional phase is normally `active` and does not
    // press the member, but while it is an offer it still needs an answer and goes to
    // `waiting_me`.
    const reply = !isOver && status === 'offered';
    return {
      key: `task:${id}`,
      eventId: show,
      source: 'task',
      state: status,
      stateLabel: awaitsReview(task) ? 'Submitted for review' : undefined,
      title,
      reply,
      contact: by,
      group: isOver
        ? 'history'
        : waits
          ? 'waiting_others'
          : !reply && (optionalPhase || status === 'confirmed')
            ? 'active'
            : 'waiting_me',
      due: due || undefined,
      roles: [taskRoles[kind]],
      href: assignmentPath(id),
      action: reply ? 'Review offer' : 'Open assignment',
    };
  });

/** What the operations desk sends to somebody is answered in their offers inbox. */
const inboxItem = (
  { id, show, title, due }: { id: string; show: string; title: string; due: string },
  source: string,
) => ({
  key: `${source}:${id}`,
  eventId: show,
  source,
  title,
  due: due || undefined,
  href: assignmentHref(id),
  action: 'Open assignment',
});

const partnerOffers: Source = (town, account) =>
  [...town.partners.values()]
    .filter(({ owner }) => owner === account.id)
    .map((partner) => {
      const state = partnerState(town, partner);
      // A show without a date counts as on, since `9` sorts after any date of this century.
      // Yesterday's show is still on as well, as its night may last until morning.
      const isOn = !isOff(town, partner.show) && (town.shows.get(partner.show)?.date || '9') >= town.clock.day(-1);
      // A state that is not listed here, or a show that is no longer on, ends up in `history`
      // through the fallback below. A new open state therefore needs an entry, or its offers
      // vanish from the current work.
      const groups = { offered: 'waiting_me', accepted: 'waiting_others', confirmed: 'active' } as const;
      const group = (isOn && groups[state as keyof typeof groups]) || 'history';
      // The order of the spreads matters: for `waiting_me`, the later one replaces the action and
      // due date from `inboxItem`. The date on which the offer expires then goes before the date
      // for the work. In other groups it spreads `false`, which adds nothing.
      return {
        ...inboxItem(partner, 'partner'),
        state,
        group,
        contact: town.photoBriefs.get(partner.id)?.terms?.contactId ?? partner.by,
        ...(group === 'waiting_me' && { reply: true, action: 'Review offer', due: partner.expires || partner.due }),
        roles: [partnerTrades[partner.type] ?? partner.type],
      };
    });

/** An offer waits for everybody on the band's team who may answer it. */
const bandOffers: Source = (town, account) =>
  [...town.offers.values()]
    .filter((offer) => awaitsAnswer(town, offer) && !isOff(town, offer.show))
    .filter(({ artistId = '' }) => artistRights(town, account, artistId).respond)
    .map((offer) => ({
      key: `offer:${offer.id}`,
      eventId: offer.show,
      source: 'offer',
      group: 'waiting_me',
      state: 'offered',
      due: offer.respondBy && dayInZone(Date.parse(offer.respondBy)),
      roles: ['band'],
      title: `Offer for ${offerName(town, offer)}`,
      href: bandOfferHref(offer),
      action: 'Review offer',
      reply: true,
    }));

/** A band's shows that are on or still to come. */
const comingNights = (town: Town, band: string): ShowRecord[] =>
  confirmedShows(town, band).filter((show) => !isNightOver(show, town.clock.now()) && !isOff(town, show.id));

/** What a member's bands are booked to play. */
const bandShows: Source = (town, account) =>
  pagesOf(town, account.id, 'artist').flatMap(({ id: band, name }) =>
    comingNights(town, band).map((show) => ({
      key: `band:${band}:${show.id}`,
      eventId: show.id,
      source: 'band',
      group: 'active',
      state: 'confirmed',
      call: showFor(town, band, show, account).arrival,
      roles: ['band'],
      title: `${name} plays`,
      href: advanceHref(band, show.id),
      action: 'Open show details',
    })),
  );

/** What production asks of a band waits for everybody on its team, because each of them may answer. */
const bandRequests: Source = (town, account) =>
  pagesOf(town, account.id, 'artist').flatMap(({ id: band, name }) =>
    comingNights(town, band).flatMap((show) =>
      requestsTo(town, band, [show.id])
        .filter(waitsForBand)
        .map((request) => ({
          key: `advance:${request.id}`,
          eventId: show.id,
          source: 'advance',
          group: 'waiting_me',
          state: request.status,
          stateLabel: spaced(request.status),
          due: request.due,
          roles: ['band'],
          title: `${request.title} from ${name}`,
          href: advanceHref(band, show.id) + path`?request=${request.id}`,
          action: 'Answer production',
          reply: true,
        })),
    ),
  );

const deskWork: Source = (town, { id }) => [
  ...[...town.promoItems.values()]
    .filter(({ owner }) => owner === id)
    .map((item): OwnItem => {
      // The group follows this derived status, while the item shows the stored `state` with its
      // own label. Any status that is neither over nor in review is the owner's turn.
      const status = campaignStatus(item);
      const isOver = status === 'published' || status === 'cancelled' || isOff(town, item.show);
      const group = isOver ? 'history' : status === 'needs_review' ? 'waiting_others' : 'waiting_me';
      const { state } = item;
      return { ...inboxItem(item, 'campaign'), state, stateLabel: promoStateLabel(item), group, roles: ['promotion'] };
    }),
  ...[...town.followups.values()]
    .filter(({ owner }) => owner === id)
    .map((row): OwnItem => {
      // Unlike a campaign, a follow-up is not closed by a cancelled show. It stays with its owner
      // until it is marked as done.
      const group = row.status === 'done' ? 'history' : 'waiting_me';
      return { ...inboxItem(row, 'closeout_followup'), state: row.status, group, roles: ['production'] };
    }),
];

/** Invitations to offers; once the member has applied, the application and the agreed work. */
const ambassadorOffers: Source = (town, account) =>
  [...town.ambassadorOffers.values()].flatMap((offer) => {
    // A member who has applied keeps the item whatever became of the invitation. Without an
    // application, the member must be invited and still be able to request the offer.
    const application = applicationOf(town, offer, account.id);
    if (!application && !(offer.invitees.includes(account.id) && canRequest(town, offer, account.id))) return [];
    const { state = 'invited', submission } = application ?? {};
    const isAgreed = state === 'accepted';
    // Two different ends: agreed work is over when its submission is accepted, even if the offer
    // has expired by then. Before the agreement, expiry or an application that is no longer active
    // ends it.
    const isOver =
      isOff(town, offer.show) ||
      (isAgreed
        ? submission?.status === 'accepted'
        : isExpired(town, offer) || (application && !isActive(application)));
    const waits = isAgreed ? submission?.status === 'submitted' : state === 'requested';
    // An invitation without an application has the state `invited`, so it needs a reply and is due
    // on the day of the deadline. Agreed work without a submission also waits for the member, but
    // as work to deliver: no reply and no due date.
    const reply = !isOver && !isAgreed && !waits;
    return {
      key: `ambassador:${offer.id}`,
      eventId: offer.show,
      source: 'ambassador',
      state,
      reply,
      stateLabel: isAgreed && submission ? `Deliverables: ${submission.status.replace('_', ' ')}` : undefined,
      group: isOver ? 'history' : waits ? 'waiting_others' : 'waiting_me',
      due: reply ? dayInZone(Date.parse(offer.deadline)) : undefined,
      roles: ['ambassador'],
      title: offer.title,
      contact: offer.contact,
      href: offerHref(offer),
      action: reply ? 'Review offer' : 'Review offer & access',
    };
  });

/**
 * Work from a source that is missing here does not reach the page. The order shows for ties alone,
 * because `myWork` sorts by date and time and keeps equal items as they come.
 */
const sources: Source[] = [
  shifts,
  replacements,
  applications,
  shows,
  tasks,
  partnerOffers,
  bandOffers,
  bandShows,
  bandRequests,
  deskWork,
  mediaWork,
  ambassadorOffers,
];

/**
 * `subject` is taken out of the item here, so that it serves as the title for work without a show
 * but is not sent along itself.
 */
export const workItemsOf = (town: Town, account: Account): MyWorkItem[] =>
  sources
    .flatMap((source) => source(town, account))
    .map(({ subject = '', ...item }) => {
      // If the item names a show that cannot be found, it stays in the list as `Unavailable show`
      // with blank facts, so the member can still open the work.
      const show = town.shows.get(item.eventId);
      const {
        title = item.eventId ? 'Unavailable show' : subject,
        date = '',
        venue = '',
        timeZone = sceneZone,
      } = show ?? {};
      // Falls back to the show's lead when the source gave no contact. If no person is found for
      // the id, the name stays undefined.
      const person = personOf(town, item.contact || town.productions.get(item.eventId)?.lead)?.name;
      // Bands may play shows without a lead here, which have another contact.
      const contact = person ?? (show && item.source === 'band' ? contactFor(town, show) : undefined);
      // Bands cannot open the show's desk, so without an id the desktop edition does not prepare it for offline use.
      const eventId = ['band', 'advance'].includes(item.source) ? '' : item.eventId;
      // The item is spread first, so the fields after it win. This replaces the contact's account
      // id with an object that holds just the name.
      return {
        ...item,
        eventId,
        event: { title, date, venue, timeZone },
        contact: contact ? { name: contact } : undefined,
      };
    });
