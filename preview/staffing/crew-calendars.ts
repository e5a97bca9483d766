/** The open shifts of a month, and the shifts and deadlines that people hold in it. */
import { Hono } from 'hono';
import { path } from '../../site/kit/answers.ts';
import { assignmentPath } from '../../site/production/shared/work-task.ts';
import type { CrewMonthEntry, CrewMonthView } from '../../site/records/open-work-records.ts';
import { isNightOver } from '../../site/shows/shared/show-hours.ts';
import { personOf } from '../crew/crew-members.ts';
import { crewMember } from '../crew/workspace.ts';
import { showsWith } from '../production/productions.ts';
import { isOpenWork } from '../production/tasks/tasks.ts';
import { visibleTasks } from '../production/tasks/views.ts';
import type { Call, Env } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { chosen } from '../staff/paging.ts';
import { fitsRole } from './shifts/offers.ts';
import { isCovered, isLive, isOff, type Shift, shiftHref, titleOfShow } from './shifts/shifts.ts';
import { shiftRoles } from './shifts/terms.ts';
import { callTimesOf, showsToCrew, unaskedRoles } from './shifts/views.ts';

/**
 * Does what both calendars share: it settles who is asking, which days are wanted and which shows
 * the account staffs, and gathers the shifts in that range. Each route then narrows them by its
 * own rules.
 */
const monthOf = (call: Call) => {
  const { town } = call.var;
  const account = crewMember(call);
  // Days are compared as text. A missing `from` is empty and sorts before any date, and `9` sorts
  // after one such as 2031-05-14, so a bound that is left out does not limit the range.
  const { from = '', until = '9' } = call.req.query();
  const staffed = new Set(showsWith(town, account, 'assignShifts').map(({ id }) => id));
  const isShown = (day: string, show: string) => from <= day && day <= until && !isOff(town, show);
  // `account` in these parameters is the holder of the shift and hides the outer one, which is the
  // person asking. The open entries of `coverage` replace `kind`, `path`, `canOffer` and
  // `interested`.
  const entryOf = ({ id, show, account, terms }: Shift): CrewMonthEntry => ({
    id,
    day: terms.date,
    kind: 'shift',
    label: terms.role,
    canOffer: false,
    interested: false,
    show: titleOfShow(town, show),
    owner: personOf(town, account)?.name ?? '',
    detail: `${terms.call} – ${terms.out}`,
    path: shiftHref({ id }),
  });
  // Sorted by the instant of the start. The workload keeps this order, while the coverage sorts
  // again by call time.
  const shifts = [...town.shifts.values()]
    .filter(({ terms, show }) => isShown(terms.date, show))
    .sort((one, other) => one.terms.startsAt.localeCompare(other.terms.startsAt));
  // Both answers spread these values first and then set their own: the coverage replaces `role`,
  // and the workload replaces `canSeeAll`, `all` and `scope`.
  const usual = {
    today: town.clock.day(),
    roles: Object.keys(shiftRoles),
    role: '',
    canSeeAll: false,
    all: false,
    scope: '',
  };
  return { town, account, staffed, isShown, entryOf, shifts, usual };
};

/** A role of the show's preset that has no shift yet. */
const unaskedEntry = (town: Town, show: ShowRecord, role: string): CrewMonthEntry => ({
  id: `${show.id}-${role}`,
  day: show.date,
  kind: 'open',
  label: role,
  canOffer: false,
  interested: false,
  show: show.title,
  owner: '',
  detail: callTimesOf(town, show)[role] ?? '',
  path: path`#/operations/${show.id}/crew`,
});

export const routes = new Hono<Env>()
  .get('/workspace/staff/coverage', (call) => {
    const { town, account, staffed, isShown, entryOf, shifts, usual } = monthOf(call);
    // The empty choice stands for all roles, and the filters below skip the comparison then.
    const role = chosen(call, 'role', ['', ...usual.roles]);
    // A needed shift stays listed after it has started, until its end has passed. People who staff
    // the show see it in any case and are linked to its crew page. Others see it only if it is
    // open to the crew and the role fits them.
    const entries = shifts
      .filter(
        ({ status, terms }) =>
          status === 'needed' && terms.endsAt > town.clock.stamp() && (!role || terms.role === role),
      )
      .filter(
        ({ show, openToCrew, terms }) => staffed.has(show) || (openToCrew && fitsRole(town, account, show, terms.role)),
      )
      .map(
        (shift): CrewMonthEntry => ({
          ...entryOf(shift),
          kind: 'open',
          canOffer: staffed.has(shift.show),
          path: staffed.has(shift.show) ? path`#/operations/${shift.show}/crew` : '#/work/partners/roles',
          interested: Boolean(shift.interested?.includes(account.id)),
        }),
      );
    // These roles have no shift record, so the day and the end of the night come from the show.
    // The role filter runs last, because the labels only exist once the shows are spread into
    // roles.
    const unasked = showsToCrew(town, account)
      .filter((show) => !isNightOver(show, town.clock.now()) && isShown(show.date, show.id))
      .flatMap((show) => unaskedRoles(town, show.id).map((label) => unaskedEntry(town, show, label)))
      .filter(({ label }) => !role || label === role);
    // Entries without a call time come last.
    const callOf = ({ detail }: (typeof entries)[number]) => detail || '24:00';
    // Orders by call time alone, across days: 18:00 on the 20th comes before 19:00 on the 3rd. The
    // sort is stable, so shifts with the same hours keep their order by start.
    const byCall = [...entries, ...unasked].sort((one, other) => callOf(one).localeCompare(callOf(other)));
    return call.json({ ...usual, role, entries: byCall } satisfies CrewMonthView);
  })
  .get('/workspace/staff/workload', (call) => {
    const { town, account, staffed, isShown, entryOf, shifts, usual } = monthOf(call);
    const canSeeAll = staffed.size > 0;
    // Asking for everything has an effect only for somebody who staffs at least one show. For
    // others it quietly falls back to their own work.
    const all = canSeeAll && call.req.query('scope') === 'all';
    // One's own shifts stay in with the wider scope, even on shows that one does not staff.
    const held = shifts.filter(
      (shift) =>
        (isLive(shift) || isCovered(shift)) && (shift.account === account.id || (all && staffed.has(shift.show))),
    );
    // With the wider scope, `visibleTasks` sets the limit, not the set of staffed shows. Testing
    // `task.due` first drops tasks without a deadline, which have no day to stand on.
    const due = visibleTasks(town, account)
      .filter(
        ({ task }) =>
          task.due && isOpenWork(task) && isShown(task.due, task.show) && (all || task.assignee === account.id),
      )
      .map(
        ({ task: { id, due, title, show, assignee } }): CrewMonthEntry => ({
          id,
          day: due,
          kind: 'task',
          label: title,
          detail: '',
          canOffer: false,
          interested: false,
          show: titleOfShow(town, show),
          owner: personOf(town, assignee)?.name ?? '',
          path: assignmentPath(id),
        }),
      );
    const scope = all ? 'Shifts and task deadlines on the shows you staff.' : 'Your shifts and task deadlines.';
    // Shifts come first and deadlines after them. The two lists are not merged by day.
    return call.json({
      ...usual,
      canSeeAll,
      all,
      scope,
      entries: [...held.map(entryOf), ...due],
    } satisfies CrewMonthView);
  });
