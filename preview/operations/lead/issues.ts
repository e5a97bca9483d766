/** The open issues of a show, worked out from records stored elsewhere. A room adds a line to `sources`. */

import { path } from '../../../site/kit/answers.ts';
import { dayAfter } from '../../../site/kit/time/show-days.ts';
import { assignmentPath, awaitsReview } from '../../../site/production/shared/work-task.ts';
import { hoursOf } from '../../../site/shows/shared/show-hours.ts';
import { crewRoleName } from '../../../site/staffing/shared/crew-roles.ts';
import { isStillBilled, isUnannounced, offerName } from '../../booking/offers.ts';
import { personName } from '../../crew/crew-members.ts';
import { readinessOf } from '../../crew/readiness.ts';
import { isCompleted } from '../../money/completion.ts';
import { isWorkAccepted } from '../../money/worked-shifts.ts';
import { producersOf } from '../../production/productions.ts';
import { isOpenWork, isOverdue, reviewersOf, type Task, tasksOn } from '../../production/tasks/tasks.ts';
import { hour } from '../../server/clock.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { hadMoved, isLive, isOff, type Shift, shiftHref, shiftsOn } from '../../staffing/shifts/shifts.ts';
import { doorReadinessOf, uncoveredRoles } from '../../staffing/shifts/views.ts';
import { outstandingOf } from '../changes/changes.ts';
import { noticesOn } from '../day/day-notices.ts';
import { isShowDay } from '../day/progress.ts';
import { assignmentHref, deskHref } from '../desk-news.ts';
import { reconfirmHref } from '../inbox/reconfirmation.ts';
import { commandOf, onDutyLead, type ShowOnDesk, seesRole } from './command.ts';

export interface Issue {
  /**
   * Names the source and its record, such as `shift:` plus the shift's id, and stays the same when
   * the label or severity changes. `crew`, `command` and `occurrence` come up at most once per
   * show and carry no id.
   */
  key: string;
  label: string;
  /** From 3 on it is urgent. */
  severity: 1 | 2 | 3;
  /** An account, or empty if the issue has no owner. */
  owner: string;
  /**
   * A day or an instant, compared as text when issues are sorted. Empty puts the issue behind the
   * dated ones of the same severity.
   */
  due: string;
  /** Link to the source, and whether the reader may open it. */
  href: string;
  opens: boolean;
  /** The owner's link, if it is not `href`. */
  ownerHref?: string;
  /** The crew role that it is about. An issue without one is for leads with full authority. */
  role?: string;
  /** The issue is itself an assignment, so it gets no follow-up task. */
  assigned?: boolean;
}

/**
 * What a single check has to say. It is spread over the defaults of its source, so a field given
 * here wins, and a field left out keeps the default. A field set to undefined would wipe the
 * default out.
 */
type Found = Pick<Issue, 'label' | 'severity'> & Partial<Issue>;

export const commandHref = (show: string): string => path`#/work/lead/${show}?panel=handoff`;

/** Whether the show is on today or within two days. */
const isClose = ({ town, show }: ShowOnDesk): boolean =>
  isShowDay(town, show) ||
  (show.date >= town.clock.day(0, show.timeZone) && show.date <= town.clock.day(2, show.timeZone));

/** Whether the show's night is over, also if it lasted past midnight or began after it. */
export const isOver = ({ town, show }: ShowOnDesk): boolean => {
  const today = town.clock.day(0, show.timeZone);
  const { end } = hoursOf(show);
  // On its own date a show is over two hours after its end: one that ends at 04:10 is over from
  // 06:10. Without an end time it stays open for the whole of that date.
  if (show.date === today) return end !== null && town.clock.now() >= end + 2 * hour;
  // Once the date has passed, only a night that `isShowDay` still counts as running keeps the show
  // open. The test for a date is needed because an empty one sorts before today, which would make
  // an undated show look finished.
  return Boolean(show.date) && show.date < today && !isShowDay(town, show);
};

/**
 * The first state that applies wins, so the order of the checks is part of the rule: a cancelled
 * show, then a shift that has ended, then whatever the worker or the production still has to do. A
 * shift gets at most one issue from here, and false means that there is nothing to report.
 */
const aboutShift = (desk: ShowOnDesk, shift: Shift): Found | false => {
  const { town, show } = desk;
  const { status, pending, terms, account = '', next } = shift;
  const now = town.clock.stamp();
  const role = crewRoleName(terms.role);
  const [whose, pressing] = [`${role}: ${personName(town, account)}`, isClose(desk) ? 3 : 2] as const;
  // A worker who came cannot be released any more: their shift is closed like any other.
  if (isOff(town, show.id) && status !== 'attended')
    return (
      isLive(shift) && terms.endsAt > now && { label: `${whose} still holds a shift on a cancelled show`, severity: 3 }
    );
  // On a cancelled show only attended shifts get this far, and they are to be closed even before
  // their planned end. On other shows a confirmed shift counts too, as its worker may have come
  // without anybody logging it.
  if (terms.endsAt <= now || isOff(town, show.id))
    return (
      ['confirmed', 'attended'].includes(status) &&
      !isWorkAccepted(town, shift) && {
        label: `${whose}’s shift is not marked done`,
        severity: 1,
        due: terms.endsAt,
      }
    );
  // Comes before the check on arrivals, so that somebody who has already said no is not reported
  // as late. No owner is given, which leaves the issue with the production's lead.
  if (status === 'confirmed' && shift.reconfirmation?.status === 'declined')
    return { label: `${whose} cannot attend`, severity: pressing, href: reconfirmHref(show.id) };
  // Nobody is expected on a night that the show has left.
  if (status === 'confirmed' && terms.startsAt <= now && !hadMoved(town, shift))
    return { label: `${whose} has not arrived`, severity: 3, owner: account };
  // The answer has to come from the worker, so the issue is theirs, and it is due when the time to
  // respond runs out instead of at the start of the shift.
  if (pending)
    return {
      label: `${whose} has changed terms to answer`,
      severity: pressing,
      owner: account,
      due: pending.terms.responseUntil,
    };
  // Here the worker has done their part, so the production's lead stays the owner.
  if (status === 'accepted') return { label: `${whose} waits for confirmation`, severity: pressing };
  // An unanswered offer weighs less than an unconfirmed worker while the show is far off, 1
  // against 2, but both are 3 once it is close.
  if (status === 'offered')
    return {
      label: `${whose} has not answered the offer`,
      severity: pressing === 3 ? 3 : 1,
      owner: account,
      due: terms.responseUntil,
    };
  // The empty owner replaces the production's lead, whom `shifts` would fill in otherwise.
  if (status === 'needed') return { label: `${role}: the place is still open`, severity: pressing, owner: '' };
  // A refused or lapsed offer is reported only while the shift has no `next`.
  return ['declined', 'expired'].includes(status) && !next && { label: `${whose}’s offer is ${status}`, severity: 2 };
};

const shifts = (desk: ShowOnDesk): Issue[] => {
  const { town, show, production, lead } = desk;
  return shiftsOn(town, show.id).flatMap((shift) => {
    const { id, status, terms, account } = shift;
    // Defaults for both kinds of issue below. The role matters most: `issuesOn` uses it to keep a
    // shift from a lead who may not see that role.
    const common = {
      href: shiftHref(shift),
      opens: lead.sourceStaffing,
      role: terms.role,
      owner: production.lead,
      due: terms.startsAt,
    };
    const found = aboutShift(desk, shift);
    // Checked apart from the shift's own state, because somebody can be confirmed and still lack
    // access. Offers without an answer and shifts that have ended are left out.
    const lacksDoor =
      status !== 'offered' && terms.endsAt > town.clock.stamp() && doorReadinessOf(town, shift) === 'missing_access';
    const door: Found = {
      label: `Door: ${personName(town, account)} has no door access`,
      severity: isClose(desk) ? 3 : 2,
    };
    // A confirmed worker who is late and has no access gives two entries: `shift:`, owned by the
    // worker, and `door:`, owned by the production's lead. The separate prefixes keep their keys
    // apart.
    return [
      ...(found ? [{ key: `shift:${id}`, ...common, ...found }] : []),
      ...(lacksDoor ? [{ key: `door:${id}`, ...common, ...door }] : []),
    ];
  });
};

/**
 * Only the first match is reported, so a blocked task reads as blocked even if it is also overdue
 * or has no owner.
 */
const aboutTask = (desk: ShowOnDesk, task: Task): Found | false => {
  const { title, status, assignee } = task;
  if (status === 'blocked') return { label: `Blocked: ${title}`, severity: isClose(desk) ? 3 : 2 };
  if (awaitsReview(task))
    return { label: `Waits for review: ${title}`, severity: 2, owner: reviewersOf(desk.town, task)[0] ?? '' };
  if (!assignee) return { label: `Needs an owner: ${title}`, severity: 2 };
  if (status === 'offered') return { label: `Not accepted yet: ${title}`, severity: 1 };
  return isOverdue(desk.town, task) && { label: title, severity: 2 };
};

const tasks = (desk: ShowOnDesk): Issue[] =>
  tasksOn(desk.town, desk.show.id)
    .filter(isOpenWork)
    .flatMap((task) => {
      // The assignee owns the issue, except while the task waits for review. Then `aboutTask`
      // names the first reviewer instead, or nobody if there is none.
      const { id, assignee: owner, due } = task;
      const found = aboutTask(desk, task);
      // Those who cannot manage the production may still open a task of their own.
      const opens = desk.rights.manage || owner === desk.account.id;
      return found ? { key: `task:${id}`, owner, due, href: assignmentPath(id), opens, assigned: true, ...found } : [];
    });

/** An issue that the producers answer for. */
const ofProduction = ({ production, rights }: ShowOnDesk, key: string, href: string, found: Found): Issue => ({
  key,
  href,
  owner: production.lead,
  due: '',
  opens: rights.manage,
  ...found,
});

/**
 * Gate for the sources about preparation, which fall silent once the show is cancelled or over. An
 * undated show counts as ahead, since it is never over.
 */
const isAhead = (desk: ShowOnDesk): boolean => !isOff(desk.town, desk.show.id) && !isOver(desk);

/**
 * There is no lower bound, so a show dated yesterday whose night is still running is within range.
 * An undated one never is.
 */
const isWithin = ({ town, show }: ShowOnDesk, days: number): boolean =>
  Boolean(show.date) && show.date <= town.clock.day(days);

/** Roles without confirmed crew, once the show is near. */
const crew = (desk: ShowOnDesk): Issue[] => {
  const { town, show } = desk;
  // With ten days to go the open roles are listed with severity 2, and from seven days on with 3.
  // At fifteen days nothing is asked yet.
  const open = isAhead(desk) && isWithin(desk, 14) ? uncoveredRoles(town, show.id) : [];
  const label = `Confirm crew coverage: ${open.map(crewRoleName).join(', ')}`;
  const found: Found = { label, severity: isWithin(desk, 7) ? 3 : 2, due: show.date };
  // All open roles share one issue, so its key survives when one of them is filled and only the
  // label gets shorter.
  return open.length ? [ofProduction(desk, 'crew', deskHref(show.id, 'crew'), found)] : [];
};

/** Open steps of the show's readiness, from a week before their deadline. The crew has an issue of its own. */
const readiness = (desk: ShowOnDesk): Issue[] =>
  (isAhead(desk) ? readinessOf(desk) : [])
    .filter(({ key, done, due }) => !done && key !== 'crew' && (!due || due <= desk.town.clock.day(7)))
    .map(({ key, label, href = '', due = '', owner = desk.production.lead }) =>
      ofProduction(desk, `ready:${key}`, href, { label, due, owner, severity: 2 }),
    );

const command = (desk: ShowOnDesk): Issue[] => {
  const { town, show } = desk;
  if (!isAhead(desk)) return [];
  // Unlike the other issues of the production, this one opens for every reader who gets it,
  // whether or not they may manage the show.
  const issue = (label: string, severity: Issue['severity']) => [
    ofProduction(desk, 'command', commandHref(show.id), { label, severity, due: show.date, opens: true }),
  ];
  // A blocked handoff is reported however far off the show is, and it hides the request to name a
  // lead. Both use the key `command`, so there is never more than one.
  if (commandOf(town, show.id).blocked) return issue('A lead handoff could not take effect', 3);
  // A show without a lead ten days ahead gets severity 1, and one that is tomorrow gets 3.
  return isWithin(desk, 14) && !onDutyLead(town, show.id)
    ? issue('Name the on-duty Show Lead', isClose(desk) ? 3 : 1)
    : [];
};

const advances = (desk: ShowOnDesk): Issue[] =>
  (isAhead(desk) ? rowsOn(desk.town.advances, desk.show.id) : [])
    .filter(({ status }) => status !== 'accepted')
    .map(({ id, artistId, title, status, direction, due = '' }) => {
      const band = desk.town.bands.get(artistId)?.name ?? 'A band';
      const state = status === 'submitted' ? 'answered' : 'still owes';
      // A row with a `direction` reads as a question whatever its status. The status only chooses
      // the wording for the others.
      const label = direction ? `${band} has a question` : `${band} ${state} “${title}”`;
      const href = path`#/work/booking/${desk.show.id}/advance/${artistId}`;
      return ofProduction(desk, `advance:${id}`, href, { label, due, severity: 1 });
    });

const changes = (desk: ShowOnDesk): Issue[] => {
  const { town, show } = desk;
  const all = isAhead(desk) ? rowsOn(town.showChanges, show.id) : [];
  // The last applied change in the order of `rowsOn`. Only this one is chased for
  // acknowledgements, so people are not asked about a change that a later one has followed.
  const latest = all.findLast(({ status }) => status === 'applied');
  return all.flatMap((change) => {
    const waiting = change === latest ? outstandingOf(town, change).length : 0;
    // Take two applied changes, with three people outstanding on the second, and one proposal. The
    // first drops out here, the second reads “3 still to acknowledge the show change”, and the
    // proposal waits for a decision.
    if (change.status !== 'proposed' && !waiting) return [];
    const label = waiting ? `${waiting} still to acknowledge the show change` : 'A show change waits for a decision';
    return ofProduction(desk, `change:${change.id}`, deskHref(show.id, 'changes'), {
      label,
      due: show.date,
      severity: isClose(desk) ? 3 : 2,
    });
  });
};

const bill = (desk: ShowOnDesk): Issue[] => {
  const { town, show } = desk;
  return (isAhead(desk) ? rowsOn(town.offers, show.id) : []).flatMap((offer) => {
    // Within this callback `isOver` is about the offer and hides the function of that name, which
    // is about the show. An offer that is neither wrongly on the bill nor missing from it gives no
    // issue.
    const isOver = isStillBilled(town, show, offer);
    if (!isOver && !isUnannounced(town, show, offer)) return [];
    const state = isOver
      ? 'has dropped out but is still on the public bill'
      : 'is confirmed, and not on the public bill yet';
    return ofProduction(desk, `bill:${offer.id}`, deskHref(show.id, isOver ? 'changes' : 'booking'), {
      label: `${offerName(town, offer)} ${state}`,
      severity: isClose(desk) ? 3 : 2,
    });
  });
};

/**
 * An urgent notice remains an issue until it is no longer open, or until the show is over or
 * cancelled.
 */
const notices = (desk: ShowOnDesk): Issue[] =>
  (isAhead(desk) ? noticesOn(desk.town, desk.show.id) : [])
    .filter(({ status, urgent }) => status === 'open' && urgent)
    .map(({ id, title, by }) =>
      ofProduction(desk, `notice:${id}`, path`#/show-day/${desk.show.id}`, {
        label: title,
        severity: 3,
        // Leads on duty and supervisors can post an update, but only a producer can resolve it.
        ...(producersOf(desk.town, desk.show.id).includes(by) && { owner: by }),
        opens: desk.rights.day,
      }),
    );

const afterwards = (desk: ShowOnDesk): Issue[] => {
  const { town, show, production, rights } = desk;
  // A cancelled show has nothing to verify, and neither has one that is already completed or whose
  // production is not active.
  const isUnverified = isOver(desk) && !isOff(town, show.id) && !isCompleted(show) && production.state === 'active';
  // Built even when it goes unused, so an undated show must not reach `dayAfter`. A show on the
  // 10th is to be verified by the 12th.
  const verify: Found = {
    label: 'Verify that the show happened',
    severity: 2,
    due: show.date && dayAfter(show.date, 2),
  };
  // Readers with financial rights are sent to the closeout, all others to the page that records
  // whether the show took place.
  const closeout = path`#/work/closeout/show/${show.id}`;
  const occurrence = path`#/work/show/${show.id}/overview/occurrence`;
  return [
    ...(isUnverified ? [ofProduction(desk, 'occurrence', rights.financial ? closeout : occurrence, verify)] : []),
    // Follow-ups are part of the closeout, which only those with financial rights read.
    ...(rights.financial ? rowsOn(town.followups, show.id) : [])
      .filter(({ status }) => status === 'open')
      .map(({ id, title: label, owner, due }) =>
        ofProduction(desk, `followup:${id}`, deskHref(show.id, 'closeout'), {
          label,
          owner,
          due,
          severity: 1,
          assigned: true,
          ownerHref: assignmentHref(id),
        }),
      ),
  ];
};

/**
 * The order decides between issues of equal severity and due date, because the sort in `issuesOn`
 * is stable: a command issue then stands before a notice, and a notice before a shift.
 */
const sources: ((desk: ShowOnDesk) => Issue[])[] = [
  command,
  notices,
  shifts,
  tasks,
  changes,
  bill,
  crew,
  readiness,
  advances,
  afterwards,
];

/** Those within the reader's scope, the most pressing first. */
export const issuesOn = (desk: ShowOnDesk): Issue[] =>
  (desk.lead.full ? sources : [shifts])
    .flatMap((source) => source(desk))
    .filter(({ role }) => !role || seesRole(desk, role))
    .sort((one, other) => other.severity - one.severity || (one.due || '9').localeCompare(other.due || '9'));
