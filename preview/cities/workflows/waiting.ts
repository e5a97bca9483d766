/** The list of what a show is waiting for comes from its records. Only the follow-ups are stored here. */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import type { AllWaitingView, WaitingRow, WaitingView } from '../../../site/records/workflow-records.ts';
import { crewRoleName } from '../../../site/staffing/shared/crew-roles.ts';
import { holdState, venueName } from '../../booking/holds.ts';
import { offerName, offerState } from '../../booking/offers.ts';
import { personName, personOf } from '../../crew/crew-members.ts';
import { crewMember } from '../../crew/workspace.ts';
import { holdersOf, tellPeople } from '../../operations/desk-news.ts';
import { partnerState } from '../../operations/partners.ts';
import { producersOf, type ShowAtWork, showsWith, workOn } from '../../production/productions.ts';
import { changeRow, checkRow, read, rowsOn, type Sent, type ShowRow } from '../../server/desk-records.ts';
import { type Env, oneOf, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { isOff, shiftsOn } from '../../staffing/shifts/shifts.ts';
import { nextOn } from '../home/handoffs.ts';
import { toolRoutes } from '../tool-routes.ts';

/** A follow-up. Its id is that of the record that somebody waits for. */
interface FollowUp extends ShowRow, Pick<WaitingRow, 'owner' | 'updates'> {
  /** `action` and `due` are only set where they differ from the record's own, so that they follow its changes. */
  action?: string | undefined;
  due?: string | undefined;
}

/**
 * Keyed by the id of the hold, offer, partner, shift or handoff that is awaited. An entry whose
 * record no longer waits is simply not shown, because waitingOn starts from the records.
 */
export const stores = () => ({ waitingNotes: new Map<string, FollowUp>() });

/**
 * What a source works out from its record. Revision, owner and updates come from the follow-up and
 * are added in waitingOn.
 */
type Open = Pick<WaitingRow, 'id' | 'title' | 'label' | 'section' | 'waitingOn' | 'action' | 'due'>;

/** Stores whose records wait for somebody. A new one adds its function here. */
const sources: ((town: Town, show: string) => Open[])[] = [
  (town, show) =>
    rowsOn(town.holds, show)
      .filter((hold) => ['requested', 'held'].includes(holdState(town, hold)))
      .map(({ id, venueId, date, status, expires }) => ({
        id,
        title: `${venueName(town, venueId)}, ${dayLabel(date)}`,
        label: 'Venue',
        section: 'booking-grid',
        waitingOn: venueName(town, venueId),
        due: expires,
        action: status === 'held' ? 'Confirm or release the hold' : 'Ask whether the date is free',
      })),
  (town, show) =>
    rowsOn(town.offers, show)
      .filter((offer) => ['contacted', 'offered'].includes(offerState(town, offer)))
      .map((offer) => ({
        id: offer.id,
        title: offerName(town, offer),
        label: 'Artist',
        section: 'booking',
        waitingOn: offerName(town, offer),
        due: offer.followUp || offer.expires,
        action: offer.status === 'offered' ? 'Get an answer to the offer' : 'Ask whether they are free',
      })),
  (town, show) =>
    rowsOn(town.partners, show)
      .filter((partner) => partner.owner && partnerState(town, partner) === 'offered')
      .map(({ id, title, owner, expires }) => ({
        id,
        title,
        label: 'Partner',
        section: 'partners',
        waitingOn: personName(town, owner),
        due: expires,
        action: 'Get an answer to the offer',
      })),
  (town, show) =>
    shiftsOn(town, show)
      .filter(({ status }) => status === 'offered')
      .map(({ id, title, terms, account }) => ({
        id,
        title: title ?? `${crewRoleName(terms.role)} shift`,
        label: 'Crew',
        section: 'crew',
        waitingOn: personName(town, account),
        due: '',
        action: 'Get an answer to the shift offer',
      })),
  (town, show) =>
    rowsOn(town.showHandoffs, show)
      .filter(nextOn)
      .map((handoff) => ({
        id: handoff.id,
        title: handoff.title,
        label: 'Handoff',
        section: 'handoffs',
        due: handoff.due,
        waitingOn: personName(town, nextOn(handoff)),
        action: handoff.status === 'ready' ? 'Have it acknowledged' : 'Check on the delivery',
      })),
];

/**
 * A show that is off waits for nothing, so its list is empty and saveFollowUp refuses for it too.
 */
const awaitedOn = (town: Town, show: string): Open[] =>
  isOff(town, show) ? [] : sources.flatMap((source) => source(town, show));

/**
 * Sorts the given array in place. Rows without a date are compared as '9', which comes after a
 * date that begins with a year such as 2030, so they end up last.
 */
const soonestFirst = <Row extends { due: string }>(rows: Row[]): Row[] =>
  rows.sort((one, other) => (one.due || '9').localeCompare(other.due || '9'));

/** Everything that a show is waiting for. Without another owner, the lead follows up. */
export const waitingOn = (town: Town, show: string): WaitingRow[] =>
  soonestFirst(
    awaitedOn(town, show).map((row) => {
      // The defaults apply only to undefined. A follow-up that stored no action or date shows the
      // record's current one, while a date that was deliberately cleared is stored as '' and stays
      // empty.
      const {
        revision = 0,
        action = row.action,
        due = row.due,
        updates = [],
        owner: named,
      } = town.waitingNotes.get(row.id) ?? {};
      // The lead also steps in when the named owner cannot be found. If there is no lead either,
      // the row has an empty owner and reads 'Unassigned'.
      const owner = personOf(town, named) ?? personOf(town, town.productions.get(show)?.lead);
      return { ...row, revision, action, due, updates, owner: owner?.id ?? '', ownerName: owner?.name ?? 'Unassigned' };
    }),
  );

/**
 * Serves both as the choice offered in the view and as the list of owners that saveFollowUp
 * accepts, so the two agree.
 */
const teamOf = (town: Town, show: string): string[] => [
  ...new Set([...producersOf(town, show), ...holdersOf(town, 'operations_lead')]),
];

export const saveFollowUp = (work: ShowAtWork, sent: Sent): FollowUp => {
  const { town, show, rights } = work;
  if (!rights.edit) refuse(403, 'You cannot edit this production.');
  // Looks the row up among what is awaited now. If the venue or artist has answered since the page
  // was loaded, the follow-up is refused. The row holds the record's own action and date, without
  // the changes of an earlier follow-up.
  const row =
    awaitedOn(town, show.id).find(({ id }) => id === sent.id) ?? refuse(409, 'The show no longer waits for this.');
  const before = town.waitingNotes.get(row.id);
  checkRow(before, sent);
  // An empty owner is allowed and leaves the follow-up to the lead.
  const owner = oneOf(['', ...teamOf(town, show.id)], text(sent.owner), 'Choose somebody on this show’s team.');
  const action = read.needed(read.line, 'Name the next action.')(sent.next);
  const due = read.day(sent.due);
  const note = read.upTo(1600)(sent.note);
  // For an offer the date is written to the offer itself and never to the follow-up, so there is
  // one date and not two. Clearing it makes the row fall back to the day on which the offer
  // expires.
  const offer = town.offers.get(row.id);
  // Offers store their own follow-up date, which the lineup shows too.
  if (offer && due !== row.due) changeRow(offer, { followUp: due });
  // Saving a note or a date without changing the owner sends no news.
  if (owner !== before?.owner)
    tellPeople(work, [owner], `you follow up on ${row.title}`, path`#/staff-show/${show.id}/waiting`);
  // Values equal to the record's own are stored as undefined. If a hold expires on Friday and
  // Friday is saved, a later change of the hold moves the follow-up too; if Wednesday is saved, it
  // stays on Wednesday. An empty note adds no update, and earlier updates are kept.
  const followUp = {
    id: row.id,
    show: show.id,
    revision: (before?.revision ?? 0) + 1,
    owner,
    action: action === row.action ? undefined : action,
    due: offer || due === row.due ? undefined : due,
    updates: [...(before?.updates ?? []), ...(note ? [{ at: town.clock.stamp(), note }] : [])],
  };
  town.waitingNotes.set(row.id, followUp);
  return followUp;
};

/**
 * Joins two tools: a list across shows that can only be read, and the list of one show, which also
 * takes follow-ups.
 */
export const routes = new Hono<Env>()
  .route(
    '/',
    toolRoutes('/waiting', {
      open: (call) => ({ town: call.var.town, account: crewMember(call) }),
      // waitingOn sorts within one show, so the joined rows are sorted once more. Shows on which
      // this account lacks the 'manage' right are left out.
      read: ({ town, account }): AllWaitingView => ({
        today: town.clock.day(),
        rows: soonestFirst(
          showsWith(town, account, 'manage').flatMap(({ id: eventId, title: show }) =>
            waitingOn(town, eventId).map(({ title, action, ownerName, due }) => ({
              title,
              show,
              action,
              ownerName,
              due,
              eventId,
            })),
          ),
        ),
      }),
    }),
  )
  .route(
    '/',
    toolRoutes('/show/:id/waiting', {
      // Opening the list takes the 'manage' right. Saving also needs the edit right, which
      // saveFollowUp checks itself.
      open: (call) => workOn(call, 'manage'),
      // Team members for whom personOf finds nobody are dropped from the choice.
      read: ({ town, show, rights }): WaitingView => ({
        title: show.title,
        today: town.clock.day(),
        edit: rights.edit,
        rows: waitingOn(town, show.id),
        team: teamOf(town, show.id).flatMap((id) => personOf(town, id) ?? []),
      }),
      write: saveFollowUp,
    }),
  );
