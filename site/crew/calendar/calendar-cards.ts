/** The contents of a day in the calendar: cards of shows, and rows of the member's own entries. */
import { path } from '../../kit/answers.ts';
import { options } from '../../kit/forms/choices.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { httpsAddress, outsideLink } from '../../kit/outside-link.ts';
import { type ButtonOptions, button, errorLine, linkButton, submitButton } from '../../kit/parts.ts';
import { withReturn } from '../../kit/return-links.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { nightInZone } from '../../kit/time/scene-clock.ts';
import { prioritySelect } from '../../production/shared/show-priority.ts';
import type { CalendarView, PersonalCalendarEntry } from '../../records/calendar-records.ts';
import { calendarPriority, contentStageLabel, priorityFact } from '../shared/workspace-calendar.ts';
import { calendarFlyer } from '../shared/workspace-flyers.ts';
import type { CalendarEntry } from './calendar-entries.ts';

/** A button of the calendar. Its key identifies it in a redraw, so that it keeps the focus. */
export const verbButton = (verb: string, label: Value, { attributes, ...options }: ButtonOptions = {}): Markup =>
  button(label, {
    small: true,
    ...options,
    attributes: html`data-work-action="${verb}" data-key="${verb}" ${attributes}`,
  });

const manageHref = (id: string): string => path`#/staff-show/${id}/manage`;

/**
 * The order decides. A started show opens its sheet even if it has an archive link; otherwise the
 * archive comes first, then the manage page for an unpublished show. Only an explicit false counts
 * as unpublished, so a missing value leads to the public page.
 */
const hrefOf = ({ event: { id, published }, started, archiveHref }: CalendarEntry): string => {
  if (started) return path`#/work/show/${id}/sheet`;
  return archiveHref || (published === false ? manageHref(id) : path`#/event/${id}`);
};

/** Members without a part in a show get the link to its public page, outside Crew HQ. */
const leadsOutside = (entry: CalendarEntry): boolean => hrefOf(entry).startsWith('#/event/');

/**
 * A content stage on the entry wins over the event's own status, so a cancelled event that has one
 * is shown in that stage. Without one, cancelled is tested before published.
 */
const stageOf = ({ event, contentStage }: CalendarEntry): string => {
  if (contentStage) return contentStage;
  if (event.status === 'cancelled') return 'cancelled';
  return event.published === false ? 'concept' : 'posted';
};

/**
 * The event's own venue hides the requested one. With only a notionVenue of "Hall" this gives
 * "Hall · requested", and with neither an empty string, for which no line is drawn.
 */
const venueOf = ({ event, notionVenue }: CalendarEntry): string =>
  event.venue || (notionVenue ? `${notionVenue} · requested` : '');

/**
 * A next phase is shown whatever the passed count is. Without one, only a count of exactly 9 gives
 * a text.
 */
const phaseLine = ({ workflow }: CalendarEntry): string => {
  if (workflow?.next) return `Phase ${workflow.next.number} · ${workflow.next.title}`;
  return workflow?.passed === 9 ? 'All phases passed' : '';
};

/**
 * The field names are a contract with assignPromoterForm, which reads id, promoter and revision by
 * name and tests only whether guided is present. An entry without a revision, such as a catalogue
 * event with no production, sends 0.
 */
const assignForm = ({ event, lead, revision = 0 }: CalendarEntry, { promoters }: CalendarView): Markup =>
  html`<details class="kx-calendar-assign" data-key="assign">
    <summary>${lead ? 'Reassign promoter' : 'Assign promoter'}</summary>
    <form data-work-form="assign-promoter" data-key="assign-promoter:${event.id}">
      <input type="hidden" name="id" value="${event.id}"><input type="hidden" name="revision" value="${revision}">
      <select name="promoter" required aria-label="Promoter for ${event.title}">${options(
        [['', 'Choose promoter'], ...promoters.map(({ id, name }) => [id, name] as const)],
        lead?.id,
      )}</select>
      <label class="checkbox-line"><input type="checkbox" name="guided"> Add optional phase practice tasks</label>
      ${submitButton('Assign show', { small: true })}
      ${errorLine()}
    </form>
  </details>`;

/**
 * An entry with an archive link gets no controls, even when it has started. For the others each
 * control has its own condition, so a member may see one without the rest.
 */
const cardActions = (entry: CalendarEntry, view: CalendarView): Markup => {
  const { event, archiveHref, started, revision, priorityOverride, contentStage } = entry;
  if (archiveHref) return nothing;
  // Either the content stage or the event status can rule the show out as cancelled. The dates are
  // compared as text, so both must be written in year-month-day order; a show dated tonight still
  // qualifies.
  const isAssignable =
    view.promoters.length > 0 && event.date >= nightInZone() && ![contentStage, event.status].includes('cancelled');
  const offered = [
    view.canSetPriority && [
      prioritySelect(`Priority for ${event.title}`, event.id, revision, priorityOverride),
      linkButton(withReturn(manageHref(event.id), '#/work'), 'Manage show', { small: true }),
    ],
    isAssignable && assignForm(entry, view),
    view.global && !started && verbButton('start-calendar', 'Start production', { id: event.id }),
  ];
  // Failed conditions leave false in the list, so this test keeps an empty box off the card.
  return offered.some(Boolean) ? html`<div class="kx-calendar-actions">${offered}</div>` : nothing;
};

/**
 * Hands an empty or false text back as it is, so callers can pass a failed condition and get no
 * empty element.
 */
const line = (text: Value, className = ''): Value => text && html`<small class="${className}">${text}</small>`;

/**
 * Draws one entry in three forms. Agenda cards leave out the flyer, and only detailed cards add
 * the lead, the open button and the actions. The stage is dropped where it would repeat the
 * priority fact, as when both say "Cancelled".
 */
export const showCard = (entry: CalendarEntry, form: 'compact' | 'agenda' | 'detailed', view: CalendarView): Markup => {
  const { event, lead, archiveHref, started, priorityOverride } = entry;
  const fact = priorityFact(entry);
  const stage = contentStageLabel(stageOf(entry));
  // The event's general link is used only when it has no ticket link. A cancelled show gives false
  // here, which removes the tickets line.
  const tickets = event.status !== 'cancelled' && httpsAddress(event.ticketUrl || event.url);
  const detailed = form === 'detailed';
  const href = withReturn(hrefOf(entry), '#/work');
  return html`<article class="day-item kx-calendar-show work-priority-${calendarPriority(entry.priority)} ${form === 'agenda' && 'kx-dated-show'} ${fact === 'Cancelled' && 'called-off'} ${leadsOutside(entry) && 'public-page'}" data-key="show:${event.id}">
    <div class="kx-calendar-name">${form !== 'agenda' && calendarFlyer(event.flyer, entry.approvedFlyer)}<a href="${href}">${event.title}</a></div>
    ${line(venueOf(entry), 'kx-calendar-venue')}
    ${line(fact + (detailed && priorityOverride ? ' · Manual' : ''), 'kx-calendar-priority')}
    ${line(stage !== fact && stage, 'kx-calendar-stage')} ${line(phaseLine(entry), 'kx-calendar-phase')}
    ${line(tickets && outsideLink(tickets, 'Tickets ↗'), 'kx-calendar-tickets')}
    ${line(started && archiveHref && html`<a href="${archiveHref}">Notion archive</a>`)}
    ${
      detailed && [
        line(lead?.name, 'kx-calendar-lead'),
        linkButton(href, 'Open show', { small: true }),
        cardActions(entry, view),
      ]
    }
  </article>`;
};

const captions = { shift: 'Shift', task: 'Due', rehearsal: 'Rehearsal' };

export const personalRow = (entry: PersonalCalendarEntry): Markup => {
  const { kind, path: href, label, show, detail, timeZone, status, overdue } = entry;
  // Tasks leave out the time zone and only shifts show a status. A rehearsal with a detail and a
  // zone therefore gives two parts joined by a dot, while a task with the same values gives the
  // detail alone.
  const more = [detail, kind !== 'task' && timeZone && eventLocalTimeLabel(timeZone), kind === 'shift' && status]
    .filter(Boolean)
    .join(' · ');
  // The separator appears only when there is something on both sides of it. With just one of the
  // two, that one stands alone; with neither, the value is empty and no line is drawn.
  const facts = show && more ? html`${show}<span> · ${more}</span>` : show || more;
  return html`<article class="day-item kx-calendar-own" data-kind="${kind}" ${overdue && html`data-overdue`}>
    <small class="kx-calendar-caption">${captions[kind]}${overdue && ' · Overdue'}</small>
    <a href="${href}">${label}</a>
    ${line(facts)}
  </article>`;
};
