/** A member's own days: their shifts, what is due from them, and their bands' rehearsals. */

import { Hono } from 'hono';
import { clockRange } from '../../../site/kit/time/clock-display.ts';
import { validDay } from '../../../site/kit/time/show-days.ts';
import { assignmentPath } from '../../../site/production/shared/work-task.ts';
import type { PersonalCalendarEntry, PersonalEntries } from '../../../site/records/calendar-records.ts';
import { crewRoleName } from '../../../site/staffing/shared/crew-roles.ts';
import { addressOf, invitedOf } from '../../pages/rehearsal-polls.ts';
import { isOpenWork, isOverdue, tasksAssignedTo } from '../../production/tasks/tasks.ts';
import { nextStepOf } from '../../production/tasks/views.ts';
import { type Env, ownedBy, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { fellThrough, isOff, shiftHref, titleOfShow } from '../../staffing/shifts/shifts.ts';
import { shiftStatusLabels } from '../../staffing/shifts/views.ts';
import { crewMember } from '../workspace.ts';

/**
 * A source returns everything it has for the account. The route cuts the result to the days asked
 * for, so a new source needs no range of its own.
 */
type Source = (town: Town, account: string) => PersonalCalendarEntry[];

/**
 * Shifts that fell through and those of shows that are off are left out. The shift's own title
 * goes before the name of its role, and the day is that of the shift, which need not be the
 * show's.
 */
const shifts: Source = (town, account) =>
  ownedBy(town.shifts, account)
    .filter((shift) => !fellThrough(shift) && !isOff(town, shift.show))
    .sort((one, other) => one.terms.startsAt.localeCompare(other.terms.startsAt))
    .map(({ id, show, status, title, terms }) => ({
      kind: 'shift',
      day: terms.date,
      path: shiftHref({ id }),
      label: title || crewRoleName(terms.role),
      show: titleOfShow(town, show),
      detail: clockRange(terms.call, terms.out),
      timeZone: terms.timeZone,
      status: shiftStatusLabels[status],
    }));

/**
 * A task without a due day has no place in a calendar, so it is dropped here before `due` becomes
 * the day.
 */
const tasks: Source = (town, account) =>
  tasksAssignedTo(town, account)
    .filter((task) => task.due && isOpenWork(task))
    .map((task) => ({
      kind: 'task',
      day: task.due,
      path: assignmentPath(task.id),
      label: task.title,
      show: titleOfShow(town, task.show),
      detail: nextStepOf(task),
      overdue: isOverdue(town, task),
    }));

const rehearsals: Source = (town, account) =>
  [...town.rehearsals.values()].flatMap((poll) => {
    // False or undefined unless the poll is confirmed and has an event with a slot; the next line
    // treats both alike.
    const slot = poll.state === 'confirmed' && poll.event?.slot;
    // An empty array adds nothing to the flatMap, so one callback both filters the polls and
    // converts them.
    if (!slot || !invitedOf(town, poll).some(({ id }) => id === account)) return [];
    return {
      kind: 'rehearsal',
      day: slot.date,
      path: addressOf(poll),
      label: poll.title || 'Untitled rehearsal',
      show: town.bands.get(poll.band)?.name ?? '',
      detail: clockRange(slot.start, slot.end),
      timeZone: slot.timeZone,
    };
  });

export const routes = new Hono<Env>().get('/workspace/personal-calendar/entries', (call) => {
  const account = crewMember(call);
  const { from = '', until = '' } = call.req.query();
  // `from` and `until` may be the same day, which asks for that day alone. The check has to come
  // before the sources are read, since the filter below compares days as plain text.
  if (!validDay(from) || !validDay(until) || from > until) refuse(400, 'Choose a first and a last day.');
  // Entries come grouped by source, shifts first, and are not sorted by day across the sources.
  const entries = [shifts, tasks, rehearsals]
    .flatMap((source) => source(call.var.town, account.id))
    .filter(({ day }) => day >= from && day <= until);
  return call.json({ entries } satisfies PersonalEntries);
});
