/** The shows in the calendar: which are in it, their priority, and which match the filters. */
import { nightInZone } from '../../kit/time/scene-clock.ts';
import { sought } from '../../kit/words.ts';
import type { CalendarProject, CalendarView, PersonalCalendarEntry } from '../../records/calendar-records.ts';
import { calendarPriority, productionPriority, showPriority } from '../shared/workspace-calendar.ts';
import type { ShowFilters } from './calendar-state.ts';

/** The server's view, with the member's own entries for the days shown. */
export interface CalendarPage extends CalendarView {
  /**
   * Empty while the entries load and after a failed load, so the two flags below are needed to
   * tell those cases from a member without entries.
   */
  personalItems: PersonalCalendarEntry[];
  personalLoading?: boolean;
  personalError?: boolean;
}

/**
 * Productions and catalogue events both take this shape, so the cards and filters can treat them
 * alike.
 */
export interface CalendarEntry extends CalendarProject {
  /** The show has a production. */
  started: boolean;
}

export const calendarEntries = ({ projects, events }: CalendarView): CalendarEntry[] => {
  const night = nightInZone();
  // Holds both ids of each production's event, so a catalogue event that already has a production
  // is left out below and the show appears once.
  const produced = new Set(projects.flatMap(({ event }) => [event.id, event.publicEventId]));
  const entries: CalendarEntry[] = [
    ...projects.map((project) => ({
      ...project,
      started: true,
      priority: productionPriority(project.event.date, night, project),
    })),
    ...events
      .filter(({ id }) => !produced.has(id))
      .map((event) => ({
        event,
        archiveHref: event.archiveHref,
        contentStage: event.contentStage,
        priority: showPriority(event.date, night, event.status === 'cancelled' && 'done'),
        started: false,
      })),
  ];
  // Sorts by date as text, then by title within a date. The array was built here, so sorting in
  // place leaves the view's lists alone.
  return entries.sort(({ event: one }, { event: other }) =>
    one.date === other.date ? one.title.localeCompare(other.title) : one.date < other.date ? -1 : 1,
  );
};

/**
 * One true flag is enough. A next phase counts once it is submitted or its due date lies before
 * today; one due today does not count yet.
 */
export const needsAttention = (entry: CalendarProject, today: string): boolean => {
  const { overdue, review, blocked, unassigned, readiness, workflow } = entry;
  const next = workflow?.next;
  return [
    ...[overdue, review, blocked, unassigned, readiness],
    ...[workflow?.blocked, workflow?.scheduleWarning, workflow?.datePending],
    ...[next?.status === 'submitted', next?.due && next.due < today],
  ].some(Boolean);
};

/**
 * All filters must match, and an empty priority or owner lets every entry through. Catalogue
 * events without a production carry no lead and none of the attention flags, so the owner
 * "unassigned" includes them while the attention filter removes them.
 */
export const filterCalendar = (
  entries: readonly CalendarEntry[],
  { q, priority, owner, attention }: ShowFilters,
  today: string,
): CalendarEntry[] => {
  const words = sought(q.trim());
  return entries.filter((entry) => {
    const { event, lead } = entry;
    return (
      sought([event.title, event.venue, lead?.name, lead?.username].join(' ')).includes(words) &&
      (!priority || calendarPriority(entry.priority) === priority) &&
      (!owner || (lead?.id ?? 'unassigned') === owner) &&
      (!attention || needsAttention(entry, today))
    );
  });
};
