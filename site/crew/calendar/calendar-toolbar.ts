/** The calendar's toolbar: the range and its buttons, the layers, the show filters and the tools. */
import { options } from '../../kit/forms/choices.ts';
import { box, checked } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { linkButton } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { CalendarView } from '../../records/calendar-records.ts';
import { priorities } from '../shared/priorities.ts';
import { addDays } from '../shared/workspace-calendar.ts';
import { verbButton } from './calendar-cards.ts';
import {
  type CalendarState,
  type Fold,
  type Layer,
  layerNames,
  modeNames,
  type ShowFilters,
  unitOf,
} from './calendar-state.ts';

/**
 * The `as` text is a sample that picks the format and is not a date itself: '2026-03-16' comes out
 * as "Mar 16".
 */
export const shortDate = (day: string): string => dayLabel(day, { as: 'Mar 5' });

export const weekdayDate = (day: string): string => dayLabel(day, { as: 'Fri, Mar 5' });

/**
 * Each mode takes its title from its own field of the state: a day from `cursor`, a week from
 * `week`, and both month and agenda from `month`. So those fields have to be changed together, as
 * `focusCalendar` does.
 */
export const calendarTitle = ({ mode, month, week, cursor }: CalendarState): string => {
  if (mode === 'day') return weekdayDate(cursor);
  // `week` is a Monday, so six days later is the Sunday that ends it: 2026-03-16 gives "Mar 16 –
  // Mar 22".
  if (mode === 'week') return `${shortDate(week)} – ${shortDate(addDays(week, 6))}`;
  // `month` holds only year and month, so a first day is added to make a full date: '2026-03'
  // becomes '2026-03-01' and reads "March 2026".
  return dayLabel(`${month}-01`, { as: 'March 2027' });
};

/** The attributes of a fold whose state is remembered. */
export const remembered = (fold: Fold, state: CalendarState): Markup =>
  html`data-calendar-fold="${fold}" ${state[fold] && html`open`}`;

/**
 * The names of the fields are those of `ShowFilters`, and an empty value means that the field does
 * not filter. The attribute on the form is the hook by which the room filters on each input and
 * stops a submit.
 */
export const calendarFiltersMarkup = ({ projects }: CalendarView, filters: ShowFilters): Markup => {
  // The map is keyed by id, so a lead of several shows is offered once, in the order of first
  // appearance. A show without a lead adds an empty list, which `flatMap` drops.
  const leads = new Map(projects.flatMap(({ lead }) => (lead ? [[lead.id, lead.name] as const] : [])));
  return html`<form class="kx-calendar-menu" data-calendar-filter>
    <label>Find a show<input type="search" name="q" value="${filters.q}" placeholder="Show, venue or lead" autocomplete="off"></label>
    <label>Priority<select name="priority">${options([['', 'All priorities'], ...priorities.map(({ id, name }) => [id, name] as const)], filters.priority)}</select></label>
    <label>Show lead<select name="owner">${options([['', 'All leads'], ['unassigned', 'No lead assigned'], ...leads], filters.owner)}</select></label>
    ${checked('attention', 'Needs attention', filters.attention)}
    ${verbButton('clear-calendar', 'Clear filters')}
  </form>`;
};

/**
 * The boxes come from `layerNames`, so a layer added there gets its box here too.
 */
const layersMenu = ({ layers }: CalendarState): Markup =>
  html`<fieldset class="kx-calendar-menu">
    <legend class="sr-only">Calendar layers</legend>
    ${Object.entries(layerNames).map(([layer, name]) =>
      box('layer', name, layer, layers[layer as Layer], html`data-calendar-layer="${layer}"`),
    )}
    ${verbButton('calendar-reset-layers', 'Reset layers')}
  </fieldset>`;

/**
 * The weekly brief is offered to a member with a global view or with at least one show. The
 * staffing link carries the month of the state, so it follows each step of the calendar.
 */
const toolsMenu = (view: CalendarView, { expanded, month }: CalendarState): Markup =>
  html`<div class="kx-calendar-menu" role="group" aria-label="Calendar tools">
    ${verbButton('calendar-expand', expanded ? 'Exit expanded calendar' : 'Expand calendar', { pressed: expanded })}
    ${(view.global || view.projects.length > 0) && verbButton('discord-week', 'Weekly crew brief')}
    ${view.canStaffCalendar && linkButton(`#/work/staff/coverage?staffing=1&month=${month}`, 'Staffing Calendar', { small: true })}
    <label class="kx-calendar-jump">Jump to month<input type="month" data-calendar-month value="${month}" placeholder="YYYY-MM"></label>
  </div>`;

/**
 * The whole state is passed on as the filters, since `CalendarState` extends `ShowFilters`. With
 * the show layer off the filter menu is left out, but the filter values stay in the state and
 * apply again when the layer returns.
 */
export const calendarToolbar = (view: CalendarView, state: CalendarState): Markup => {
  const { mode, layers, q, priority, owner, attention } = state;
  // The label names what a step really moves: in the agenda `unitOf` gives "month", the same unit
  // that `stepped` uses.
  const stepper = (verb: string, sign: string, way: string) =>
    verbButton(verb, sign, { className: 'icon', attributes: html`aria-label="${way} ${unitOf(mode)}"` });
  // The fold's name serves both as the key of the element and as the name under which its open
  // state is remembered, so the two cannot drift apart.
  const menu = (fold: Fold, hook: Markup, summary: string, body: Value) =>
    html`<details ${hook} data-key="${fold}" ${remembered(fold, state)}><summary>${summary}</summary>${body}</details>`;
  // The values in `noFilters` are all falsy, so one truthy field is enough to mark the folded menu
  // as active.
  const filterSummary = q || priority || owner || attention ? 'Filter shows · Active' : 'Filter shows';
  // The page adds its room's mark to the heading, so a redraw changes only the heading's text.
  return html`<div class="kx-calendar-toolbar line-folds">
    <div class="kx-calendar-range">
      ${stepper('calendar-prev', '‹', 'Previous')}
      <h1 aria-live="polite" data-keep="title"><span data-calendar-title>${calendarTitle(state)}</span></h1>
      ${stepper('calendar-next', '›', 'Next')}
      ${verbButton('calendar-today', 'Today')}
      <select data-work-calendar-mode aria-label="Calendar view">${options(Object.entries(modeNames), mode)}</select>
    </div>
    ${menu('layersOpen', html`class="kx-calendar-layer-menu"`, 'Layers', layersMenu(state))}
    ${layers.show && menu('filtersOpen', html`data-calendar-filters`, filterSummary, calendarFiltersMarkup(view, state))}
    ${menu('toolsOpen', html`class="kx-calendar-tool-menu"`, 'Calendar tools', toolsMenu(view, state))}
    ${view.canStart && linkButton('#/work/new-show', 'Request a show', { kind: 'primary', small: true })}
  </div>`;
};
