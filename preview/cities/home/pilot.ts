/**
 * The crew pilot of a show: members try out each role beforehand. Whether a role is ready is calculated, not stored.
 */
import { path } from '../../../site/kit/answers.ts';
import type { PilotView, Walkthrough } from '../../../site/records/staff-home-records.ts';
import { startTimeOf } from '../../../site/shows/shared/show-hours.ts';
import type { Account } from '../../account/people.ts';
import { personOf } from '../../crew/crew-members.ts';
import { deskHref, tellPeople } from '../../operations/desk-news.ts';
import { isEngaged } from '../../operations/partners.ts';
import { guestlistDeadline } from '../../production/guide/guest-list.ts';
import { guidedShow } from '../../production/guide/guides.ts';
import { changeProduction, type ShowAtWork, workOn } from '../../production/productions.ts';
import { runOfShowOf } from '../../production/run-of-show/run-of-show.ts';
import { onlyRow, read, rowsOn, type Sent, type ShowRow, saveRow } from '../../server/desk-records.ts';
import { type Call, oneOf, refuse, text } from '../../server/http.ts';
import { holds, runsShow, showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { pickablePeople } from '../../specialist/flow/flow-fields.ts';
import { isHeld, shiftsOn } from '../../staffing/shifts/shifts.ts';
import { toolRoutes } from '../tool-routes.ts';
import { workerFrom, workersFor } from '../workers.ts';
import { frictionOf, logFriction, pilotHref, triageFriction, verifyFriction } from './pilot-friction.ts';

/**
 * A show has at most one such row, and none until something is saved. Readers therefore take the
 * first row and fall back to empty seats.
 */
export interface CrewPilot extends ShowRow {
  /**
   * Keyed by the keys of `roles`. `completed` belongs to the member in the seat and goes when the
   * seat passes to somebody else.
   */
  seats: Record<string, { memberId: string; completed?: Walkthrough }>;
  /** Another show, whose door the crew may use for practice. */
  drillId?: string;
}

export const stores = () => ({ crewPilots: new Map<string, CrewPilot>() });

const seatsOn = (town: Town, show: string): CrewPilot['seats'] => rowsOn(town.crewPilots, show)[0]?.seats ?? {};

export const hasPilotSeat = (town: Town, account: string, show: string): boolean =>
  Object.values(seatsOn(town, show)).some(({ memberId }) => memberId === account);

/**
 * Searches from the end, so the latest offer that is not cancelled counts when a band has several
 * on the same show.
 */
const bandOffer = (town: Town, account: string, show: string) =>
  rowsOn(town.partners, show).findLast(
    ({ owner, type, status }) => owner === account && type === 'band' && status !== 'cancelled',
  );

interface Role {
  title: string;
  check: string;
  /**
   * Only whether the result is truthy matters, which lets a role return undefined or use an
   * existing check directly. `pilotOf` turns it into a boolean.
   */
  isReady(town: Town, account: Account, show: string): unknown;
}

/**
 * The keys serve three purposes: they name the seats, the fields that `assign` reads, and the
 * roles that `report` accepts. Renaming one would cut it off from seats already stored.
 */
const roles: Record<string, Role> = {
  lead: {
    title: 'Show lead',
    check: 'Open the show plan, find the next deadline, change one line of the run of show and see who is told.',
    isReady: runsShow,
  },
  band: {
    title: 'Band rep',
    check: 'Answer the offer, send stage details and add two guests, without asking anybody where.',
    // An offer alone is not enough; it must also count as engaged.
    isReady(town, { id }, show) {
      const offer = bandOffer(town, id, show);
      return offer && isEngaged(offer);
    },
  },
  door: {
    title: 'Door',
    check: 'Open the control room on a phone, find a guest by name and print the outage packet.',
    isReady: (_, account, show) => holds(account, 'checkin', show),
  },
  sound: {
    title: 'Sound and stage',
    check: 'Accept the shift, read the technical packet and find the first changeover.',
    // One held shift in either role is enough, so a stage hand can fill this seat too.
    isReady: (town, { id }, show) =>
      shiftsOn(town, show).some(
        (shift) => shift.account === id && isHeld(shift) && ['sound', 'stage'].includes(shift.terms.role),
      ),
  },
};

/**
 * Lets in managers and anybody with a seat, whichever role it is. The separate writes then apply
 * their own, narrower checks.
 */
const pilotOn = (call: Call): ShowAtWork => {
  const work = workOn(call);
  const { town, account, show, rights } = work;
  return rights.manage || hasPilotSeat(town, account.id, show.id)
    ? work
    : refuse(403, 'The crew pilot is for this show’s producers and its pilot accounts.');
};

const pilotOf = (work: ShowAtWork): PilotView => {
  const { town, account, show, production, rights } = work;
  // Without a stored pilot the view still works: revision 0, no seats, and every role listed
  // without a holder.
  const { revision = 0, seats = {}, drillId = '' } = rowsOn(town.crewPilots, show.id)[0] ?? {};
  const rows = Object.entries(roles).map(([key, { title, check, isReady }]) => {
    // The holder is looked up among the accounts. If the account is gone, the role shows as empty
    // and not ready, although the seat still holds its id.
    const holder = town.accounts.get(seats[key]?.memberId ?? '');
    // The offer is linked only when the band rep looks at their own row, not when a producer does.
    const isOwnBand = key === 'band' && holder === account;
    return {
      key,
      title,
      check,
      memberId: holder?.id ?? '',
      person: personOf(town, holder?.id),
      ready: Boolean(holder && isReady(town, holder, show.id)),
      completed: holder && seats[key]?.completed,
      assignment: isOwnBand ? bandOffer(town, account.id, show.id)?.id : undefined,
    };
  });
  const { label, configurable } = guestlistDeadline(guidedShow(town, show.id));
  const isReady = (key: string) => rows.some((row) => row.key === key && row.ready);
  // Everybody who opens the pilot sees the same steps and whether they are done. Only the link is
  // held back from those without the right, which is managing the show unless another is passed.
  const item = (label: string, done: unknown, href: string, may = rights.manage) => ({
    label,
    done: Boolean(done),
    href: may ? href : undefined,
  });
  const guide = path`#/production/${show.id}`;
  // The list of members gets the current holders as well, so someone who has left the show can
  // still be shown as selected. A practice show is passed on only if it exists and this member has
  // day rights there.
  return {
    event: { title: show.title, date: show.date, venue: show.venue ?? '', time: startTimeOf(show) },
    revision,
    rows,
    ...(label && { deadline: { label } }),
    manage: rights.manage,
    admin: rights.admin,
    canAssign: rights.assign,
    checklist: [
      item('Show date approved', production.dateRequest.status === 'approved', `${guide}/proposal/focus-date`),
      // The cutoff is counted from the show's start, which can only be set once the date is approved.
      configurable
        ? item('Guestlist cutoff set', label, `${guide}/guestlist-time`, rights.dateReview)
        : item('Guestlist cutoff set', label, `${guide}/proposal/focus-date`),
      item('Run of show written', runOfShowOf(town, show.id).length, deskHref(show.id, 'schedule/focus-schedule')),
      item(
        'Pilot accounts assigned',
        rows.every(({ memberId }) => memberId),
        `${pilotHref(show.id)}/accounts`,
        rights.admin,
      ),
      item('Band offer accepted', isReady('band'), deskHref(show.id, 'partners')),
      item('Door access granted', isReady('door'), path`#/work/show-team/${show.id}`, rights.manageAccess),
      item('Sound or stage shift accepted', isReady('sound'), deskHref(show.id, 'crew')),
    ],
    source: [...town.importedSheets.values()].find(({ workspaceId }) => rights.notion && workspaceId === show.id)?.url,
    room: rights.day,
    canPrintGuests: rights.manage || rights.door,
    drillId: town.shows.has(drillId) && showRights(town, account, drillId).day ? drillId : undefined,
    members: rights.admin
      ? workersFor(
          town,
          show.id,
          rows.map(({ memberId }) => memberId),
        )
      : [],
    friction: frictionOf(work),
    canTriage: rights.assign,
    triageMembers: rights.assign ? pickablePeople(town) : [],
  };
};

/** A new member in a role has to walk through it again. */
const assign = (work: ShowAtWork, sent: Sent): CrewPilot => {
  const { town, account, show, production, rights } = work;
  if (!rights.admin) refuse(403, 'An administrator assigns the pilot accounts.');
  const before = onlyRow(town.crewPilots, show.id, sent);
  // Keeps just the roles whose member differs from the stored one. If the lead stays and sound
  // goes from nobody to a new member, only sound is in the list: the lead keeps their walkthrough
  // and is not checked again, even after leaving the show.
  const changed = Object.keys(roles)
    .filter((key) => text(sent[key]) !== (before?.seats[key]?.memberId ?? ''))
    .map((key) => {
      // An empty choice skips the check and clears the seat. All new members are checked before
      // the first message goes out below, so a refusal tells nobody anything.
      const memberId = text(sent[key]) && workerFrom(town, show.id, sent[key], 'Choose accounts from the list.');
      return [key, { memberId }] as const;
    });
  for (const [key, { memberId }] of changed)
    tellPeople(work, [memberId], `you walk through the pilot role “${roles[key]?.title}”`, pilotHref(show.id));
  // Marks the production once, at the first assignment that changes a seat.
  if (!production.pilot && changed.length)
    changeProduction(town, show.id, account.id, 'Joined the crew pilot', { pilot: true });
  // Changed seats replace the old ones whole. They carry no `completed`, which is how a new member
  // starts without a walkthrough.
  return saveRow(town.crewPilots, show.id, before, { seats: { ...before?.seats, ...Object.fromEntries(changed) } });
};

const report = ({ town, account, show }: ShowAtWork, sent: Sent): CrewPilot => {
  const before = onlyRow(town.crewPilots, show.id, sent);
  const role = oneOf(Object.keys(roles), sent.role, 'Choose a pilot role.');
  // Being a producer does not help here: only the member in the seat can report its walkthrough.
  // An empty seat is refused too.
  if (before?.seats[role]?.memberId !== account.id) refuse(403, 'This pilot role is not yours.');
  const minutes = read.needed(read.count, 'Enter the minutes spent.')(sent.minutes);
  const seat = { memberId: account.id, completed: { minutes, friction: read.upTo(2000)(sent.friction) } };
  // A second report replaces the first one for that role, and the other seats are copied over
  // unchanged.
  return saveRow(town.crewPilots, show.id, before, { seats: { ...before?.seats, [role]: seat } });
};

/**
 * A manager without a seat gets past `pilotOn` and is refused here.
 */
const friction = (work: ShowAtWork, sent: Sent) =>
  hasPilotSeat(work.town, work.account.id, work.show.id)
    ? logFriction(work, sent)
    : refuse(403, 'Pilot feedback comes from those who hold a pilot role.');

/**
 * Each function checks its own rights, because they differ: an administrator assigns, a holder
 * reports, and those who assign work do the triage and verification.
 */
const writes = { assign, report, friction, triage: triageFriction, verify: verifyFriction };

/**
 * `oneOf` limits the action to the names listed, so an unknown one is refused before `writes` is
 * looked up.
 */
export const writePilot = (work: ShowAtWork, sent: Sent): ShowRow =>
  writes[oneOf(['assign', 'report', 'friction', 'triage', 'verify'], sent.action, 'Choose an action.')](work, sent);

export const routes = toolRoutes('/show/:id/pilot', { open: pilotOn, read: pilotOf, write: writePilot });
