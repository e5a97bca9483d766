/** The volunteer's home, the lead's queue, and one task. */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import type { OpenTask, VolunteerHome, VolunteerRow, VolunteerTask } from '../../../site/records/volunteer-records.ts';
import { crewRoleName } from '../../../site/staffing/shared/crew-roles.ts';
import type { Account } from '../../account/people.ts';
import { reviewsAttendance } from '../../book/participation/views.ts';
import { stickerFinder } from '../../book/sticker-catalogue.ts';
import { personName } from '../../crew/crew-members.ts';
import { showsWith } from '../../production/productions.ts';
import { body, type Call, type Env, keyOf, member, once, refuse } from '../../server/http.ts';
import { privateFileAnswer } from '../../server/private-files.ts';
import type { Town } from '../../server/town.ts';
import { namedPerson } from '../../specialist/desk-facts.ts';
import { chosen, matches, pageFrom } from '../../staff/paging.ts';
import { availabilityOf } from '../open-work/availability.ts';
import { openingsFor, placesLeft, stands } from '../open-work/openings.ts';
import { opportunityView } from '../open-work/views.ts';
import {
  fellThrough,
  isHeld,
  isLive,
  isOff,
  openProposal,
  type Shift,
  shiftFor,
  staffsShow,
  titleOfShow,
} from '../shifts/shifts.ts';
import { shownTerms, taskTerms } from '../shifts/stored-terms.ts';
import { exportOn, isActiveRoute, streetRouteView } from './street-routes.ts';
import { actOnTask, fittingReservations, volunteerSticker } from './task-actions.ts';
import { hasStarted, isVolunteerTask, volunteerHref, volunteerWorkOf } from './volunteer-tasks.ts';

/**
 * The short form of a task, used for the lists and as the base of `taskView`. What it holds
 * depends on whether the viewer is the worker.
 */
const rowOf = (town: Town, viewer: Account, shift: Shift): VolunteerRow => {
  const { show, status, terms } = shift;
  const { report, credit: creditId = '' } = volunteerWorkOf(town, shift);
  const credit = town.participation.get(creditId);
  const own = shift.account === viewer.id;
  const title = shift.title ?? `${crewRoleName(terms.role)} task`;
  // Rows of other people need a name to tell them apart. A door shift without a title ends in
  // “task” for its worker, and has the worker's name added for a lead.
  return {
    status,
    terms: taskTerms(terms),
    href: volunteerHref(shift),
    title: own ? title : `${title} · ${personName(town, shift.account)}`,
    event: { title: titleOfShow(town, show) },
    cancelRequestedAt: (isHeld(shift) && shift.release?.at) || '',
    // A draft is the worker's alone.
    submission: report && (own || report.status !== 'draft') ? { status: report.status } : undefined,
    credit: credit && {
      status: credit.status,
      verifiedAt: credit.recordedAt,
      verifiedBy: namedPerson(town, credit.by),
      correctionHref: own
        ? path`#/participation/${credit.id}`
        : reviewsAttendance(viewer)
          ? path`#/work/participation/${credit.id}`
          : '',
    },
    supervisor: namedPerson(town, terms.contactId),
  };
};

/** The report that a viewer may read. Leads never see a draft, or what was written since they asked for changes. */
const reportFor = (town: Town, shift: Shift, own: boolean): VolunteerTask['submission'] => {
  // Both the task page and the proof download read the report through this function, so what is
  // hidden here cannot be downloaded there either.
  const { report } = volunteerWorkOf(town, shift);
  if (!report || (!own && report.status === 'draft')) return undefined;
  // The status stays, so that leads see that changes were asked for. The rest is blanked because
  // the worker may be editing it.
  if (!own && report.status === 'changes_requested')
    return { ...report, notes: '', count: null, files: [], revision: 0 };
  // The report holds only file ids. An id without a stored file, or one whose file has no name, is
  // dropped instead of giving a broken link.
  const files = report.files.flatMap((id) => {
    const name = town.privateFiles.get(id)?.name;
    return name ? { id, name, href: path`/workspace/volunteer/shift/${shift.id}/proof/${id}` } : [];
  });
  return { ...report, files };
};

/**
 * Adds to the row what only the page of a single task needs: the full terms, the report, the
 * benefit, the sticker and the street route.
 */
const taskView = (town: Town, viewer: Account, shift: Shift): VolunteerTask => {
  const row = rowOf(town, viewer, shift);
  const own = shift.account === viewer.id;
  const manage = staffsShow(town, viewer, shift.show);
  const { reservation = '', credit = '' } = volunteerWorkOf(town, shift);
  const held = town.reservations.get(reservation);
  const cancelled = isOff(town, shift.show);
  // Reservations are only looked up for somebody who staffs the show, and only for work that is
  // done for a benefit. Others get an empty list.
  const links = manage && shift.terms.compensation === 'benefit';
  // The row must be spread first, because `event`, `terms` and `credit` below replace its shorter
  // versions.
  return {
    ...row,
    id: shift.id,
    event: { id: shift.show, ...row.event },
    terms: { ...shownTerms(shift.terms), durationMinutes: shift.terms.durationMinutes },
    credit: row.credit && { ...row.credit, type: town.participation.get(credit)?.type ?? '' },
    own,
    manage,
    cancelled,
    pendingTerms: Boolean(openProposal(town, shift)),
    revision: shift.revision,
    canStart: hasStarted(town, shift) && !cancelled && !fellThrough(shift),
    arrivedAt: shift.arrivedAt ?? '',
    visibility:
      'A draft is yours alone. Once submitted, your notes and photos are seen by u and this show’s staffing leads.',
    submission: reportFor(town, shift, own),
    benefit: held && { id: held.id, name: held.accepted.name, state: held.state, href: path`#/benefit/${held.id}` },
    benefitOptions: (links ? fittingReservations(town, shift) : []).map(({ id, accepted, state }) => ({
      id,
      name: accepted.name,
      state,
    })),
    sticker: {
      canCollect: own && row.credit?.status === 'accepted' && Boolean(stickerFinder(town)(volunteerSticker)?.published),
      owned: own && town.awards.has(keyOf(viewer.id, volunteerSticker)),
    },
    cancelReason: (row.cancelRequestedAt && shift.release?.reason) || '',
    streetRoute: shift.terms.role === 'street_team' ? streetRouteView(town, shift, own, manage) : undefined,
  };
};

/** Open work that a member can still apply for, or join the waitlist of. */
const openTasksFor = (town: Town, account: Account, role: string, q: string): OpenTask[] =>
  openingsFor(town, account)
    .filter(({ commitment }) => (role ? [role] : ['other', 'street_team']).includes(commitment.role))
    .filter(
      (opening) =>
        !stands(town.applications.get(keyOf(account.id, opening.id))) &&
        (opening.waitlist || placesLeft(town, opening)),
    )
    .filter((opening) => matches(q, opening.title, titleOfShow(town, opening.show)))
    .sort((one, other) => one.commitment.startsAt.localeCompare(other.commitment.startsAt))
    .map((opening) => {
      // The display fields come from the view made for this member, while the terms are cut down
      // from the opening's own commitment, with only `preparation` added.
      const { id, title, event, terms, remaining, method, waitlist } = opportunityView(town, account, opening);
      return {
        id,
        title,
        event: event && { title: event.title },
        terms: { ...taskTerms(opening.commitment), preparation: terms.preparation },
        remaining,
        method,
        waitlist,
        contact: namedPerson(town, terms.contactId),
      };
    });

/**
 * Serves four views with one answer. `current` and `history` list the member's own tasks, `review`
 * and `routes` those of shows that they staff.
 */
const homeOf = (call: Call): VolunteerHome => {
  const { town } = call.var;
  const account = member(call);
  const view = chosen(call, 'view', ['current', 'history', 'review', 'routes']);
  const role = chosen(call, 'role', ['', 'street_team']);
  const { q = '', show } = call.req.query();
  // The shows this member may assign shifts for. It limits the lead's views and decides
  // `canManage`.
  const staffed = new Set(showsWith(town, account, 'assignShifts').map(({ id }) => id));
  const isListed = (shift: Shift): boolean => {
    // The two views split the member's tasks without overlap. A live shift on a show that was
    // called off gives false for the middle part, so it is missing from `current` and appears in
    // `history`.
    if (view === 'current' || view === 'history')
      return shift.account === account.id && (isLive(shift) && !isOff(town, shift.show)) === (view === 'current');
    // Naming a show in the query only narrows the list. It cannot open a show that the member does
    // not staff.
    if (!staffed.has(shift.show) || (show && show !== shift.show)) return false;
    if (view === 'routes') return isActiveRoute(town, shift);
    // Two things wait for a lead: a held shift whose worker asked to be released, and a submitted
    // report. Reports on the lead's own work are left out, so that they do not turn up in their
    // own queue.
    return (
      Boolean(isHeld(shift) && shift.release) ||
      (!fellThrough(shift) &&
        shift.account !== account.id &&
        town.volunteerTasks.get(shift.id)?.report?.status === 'submitted')
    );
  };
  // The search runs after `rowOf`, because it looks at the shown title. Leads can therefore find a
  // task by the name of its worker.
  const rows = [...town.shifts.values()]
    .filter((shift) => isVolunteerTask(shift) && (!role || shift.terms.role === role) && isListed(shift))
    .sort((one, other) => one.terms.startsAt.localeCompare(other.terms.startsAt))
    .map((shift) => rowOf(town, account, shift))
    .filter(({ title, event }) => matches(q, title, event.title));
  // Rows are sorted by start, earliest first, and history is turned round so that the latest comes
  // first. This must happen before the page is cut, or only the order within each page would
  // change. `total` below counts all matching rows, not those of the page.
  const { items, page, more } = pageFrom(call, view === 'history' ? rows.reverse() : rows, 20);
  const { interests, sharing, timeZone } = availabilityOf(town, account.id);
  return {
    view,
    role,
    q,
    page,
    items,
    ...(view === 'current' && { opportunities: openTasksFor(town, account, role, q) }),
    interests,
    total: rows.length,
    hasMore: more,
    availability: {
      sharing: sharing === 'staff' ? 'shared with staffing staff' : 'private',
      timeZone,
    },
    canManage: show ? staffed.has(show) : staffed.size > 0,
  };
};

/**
 * The shared start of all routes for one task: finds the member, gets the shift through
 * `shiftFor`, and refuses shifts that are not volunteer tasks.
 */
const taskOf = (call: Call) => {
  const { town } = call.var;
  const account = member(call);
  const shift = shiftFor(town, account, call.req.param('id') ?? '');
  return isVolunteerTask(shift) ? { town, account, shift } : refuse(404, 'This shift is not a volunteer task.');
};

const task = '/workspace/volunteer/shift/:id';

export const routes = new Hono<Env>()
  .get('/workspace/volunteer', (call) => call.json(homeOf(call)))
  .get(task, (call) => {
    const { town, account, shift } = taskOf(call);
    return call.json(taskView(town, account, shift));
  })
  .get(`${task}/proof/:file`, async (call) => {
    // The file is sought in the report as this viewer may read it, not among all private files. A
    // lead who has the id of a photo in a draft finds nothing, and the id from the path is never
    // passed on by itself.
    const { town, account, shift } = taskOf(call);
    const file = reportFor(town, shift, shift.account === account.id)?.files.find(
      ({ id }) => id === call.req.param('file'),
    );
    return call.json(await privateFileAnswer(town, file?.id ?? ''));
  })
  .get(`${task}/artwork`, async (call) => {
    const { town, shift } = taskOf(call);
    // A task that fell through and a route without an export end in the same refusal. Otherwise
    // there is either a stored file, which is sent itself, or an address for the page to open.
    const { file, url } =
      (!fellThrough(shift) && exportOn(town, shift)) || refuse(409, 'This artwork is no longer approved.');
    return call.json(file ? await privateFileAnswer(town, file) : { url });
  })
  .post(`${task}/:action`, async (call) => {
    const { town, account, shift } = taskOf(call);
    const sent = await body(call);
    // The actor comes from the session and the shift from `taskOf`, so neither is read from the
    // fields that were sent.
    const turn = { town, shift, actor: account.id, sent };
    // The action runs inside `once` with the request id that the page sent. Whether the actor
    // staffs the show is passed along, since workers and leads use this same route.
    await once(town, account, sent.requestId, () =>
      actOnTask(turn, call.req.param('action'), staffsShow(town, account, shift.show)),
    );
    // The answer holds no task data, so a page has to load the task again to show the result.
    return call.json({ ok: true });
  });
