/** The markup of the run-of-show panel. The run-of-show room binds its editor wherever the panel is. */

import { path } from '../../kit/answers.ts';
import { clockControl } from '../../kit/forms/clock-fields.ts';
import { checked, input, options, select, sentByEnter } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  actionBar,
  actions,
  badge,
  button,
  cluster,
  facts,
  fold,
  formGrid,
  hint,
  iconButton,
  note,
  panel,
  recordList,
  recordRow,
  section,
  statusLine,
  submitButton,
} from '../../kit/parts.ts';
import { clockText, eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { RunOfShow, RunOfShowRow, Schedule } from '../../records/run-of-show-records.ts';
import { crewRoleName } from '../../staffing/shared/crew-roles.ts';
import { fieldHistoryPanel } from './field-history-panel.ts';
import { activityFields, activityKinds, activityLine, dayNames, joined, newActivity } from './run-of-show-rows.ts';
import './live-marks.css';
import './run-of-show-panel.css';

/**
 * Builds the whole panel from one view of the schedule. `rights.edit` picks between the editor
 * form and a plain list; the facts, warnings, crew shifts and field history appear either way.
 * Nothing is bound here: the `data-ros-…` attributes are the hooks by which a script finds the
 * status text, people, conflicts and history, so renaming one breaks that link without a type
 * error.
 */
export const runOfShowPanel = (view: RunOfShow): Markup => {
  const { event, rights, schedule } = view;
  // The next-day flag counts only together with a curfew: `01:00` with the flag reads "1:00 AM
  // next day", while a flag without a time still reads "Awaiting verification".
  const { curfew, curfewNextDay } = schedule.logistics;
  // The gaps go out twice, as JSON in `data-gaps` and as readable lines inside the same element,
  // so they stay readable as data apart from the warning text.
  const body = html`${facts(
    [
      ['Show start', clockText(event.time) || 'Awaiting confirmation'],
      ['Guestlist cutoff', schedule.guestlist?.label || 'Awaiting a confirmed start'],
      ['Venue curfew', curfew ? `${clockText(curfew)}${curfewNextDay ? ' next day' : ''}` : 'Awaiting verification'],
    ],
    { className: 'beside ros-facts' },
  )}
    ${hint(`Schedule zone: ${eventLocalTimeLabel(event.timeZone)} / show start and crew calls are separate.`)}
    <div data-ros-conflicts data-gaps="${JSON.stringify(schedule.gaps)}">${warningsMarkup(schedule.conflicts, schedule.gaps)}</div>
    ${rights.edit ? editorForm(view) : html`<ul class="ros-lines" data-ros-readonly>${readOnlyLines(schedule.entries)}</ul>`}
    ${crewShifts(schedule)}
    <p class="small"><a href="${path`#/production/${event.id}`}">Confirm start time in the show plan</a></p>
    ${fieldHistoryPanel('Run of Show field history', html`data-ros-history`)}`;
  // The `data-keep` key holds the edit right as well as the show's id, so the key changes when a
  // member gains or loses that right, as the form and the read-only list must not pass for the
  // same content. `tabindex="-1"` lets a script focus the panel without adding a stop for the Tab
  // key.
  return html`<div class="run-of-show-editor" data-ros-id="${event.id}" data-keep="run-of-show ${event.id} ${String(rights.edit)}" tabindex="-1">${panel(
    'Run of show',
    body,
    {
      line: html`<span data-ros-live role="status">${rights.edit ? 'Connecting…' : 'Read only'}</span> <span data-ros-people></span>`,
      actions: html`<a href="${path`#/work/show/${event.id}/sheet`}">Show Sheet</a>`,
    },
  )}</div>`;
};

/** The conflicts in the schedule and the missing staff, one line each. */
export const warningsMarkup = (conflicts: readonly string[], gaps: readonly string[]): Markup => {
  // Conflicts come before gaps in one list, but the all-clear hint looks at conflicts alone. With
  // no conflict and one gap, both the hint and a warning of one line appear; with neither, only
  // the hint.
  const lines = [...conflicts, ...gaps];
  return html`${!conflicts.length && hint('No schedule conflicts found.')}
    ${lines.length > 0 && note('warning', html`<ul class="ros-notes">${lines.map((line) => html`<li>${line}</li>`)}</ul>`)}`;
};

/**
 * Keeps the order of the rows it is given. The text for an empty schedule passes through the same
 * `map`, so the surrounding `<ul>` gets an `<li>` in that case too.
 */
export const readOnlyLines = (rows: readonly RunOfShowRow[]): Markup =>
  html`${(rows.length ? rows.map(activityLine) : ['No set times yet.']).map((line) => html`<li>${line}</li>`)}`;

/**
 * Shows the saved shifts as text, with no controls, and so stands outside the editor form. Editors
 * and readers see the same list.
 */
const crewShifts = ({ shifts }: Schedule): Markup =>
  section(
    'Crew shifts',
    recordList(
      shifts.map(({ role, date, call, out, status }) =>
        recordRow({
          title: crewRoleName(role),
          line: joined(dayLabel(date), `${clockText(call)} – ${clockText(out)}`),
          stamp: badge(status),
        }),
      ),
      { empty: 'No crew shifts saved.', columns: true },
    ),
    { level: 3 },
  );

/**
 * Offered only for filling all rows at once. The `owner` field of a row is free text, so a
 * schedule may hold names that are not in this list. "Show Lead" is also the owner that
 * `newActivity` starts with.
 */
const responsibilities = ['Show Lead', 'Production Lead', 'Sound Engineer', 'Band'];

/** The panel may be inside a phase's form, whose code must not use this error line. */
const editorForm = ({ event, revision, schedule }: RunOfShow): Markup =>
  html`<form class="agency-form" data-agency-form="${path`/show/${event.id}/schedule`}" novalidate ${sentByEnter}>
      <input type="hidden" name="projectRevision" value="${revision}">
      ${templateBuilder(schedule)}
      ${cluster(
        [
          select(
            'bulkOwner',
            'Set every responsibility',
            responsibilities.map((name) => [name, name] as const),
          ),
          button('Fill responsibilities', { attributes: html`data-ros-fill` }),
        ],
        { className: 'ros-fill' },
      )}
      ${hint('Rows sort by start time. If an end time is earlier than its start, it falls on the following day.')}
      <div data-schedule-list data-saved-rows="${JSON.stringify(schedule.liveRows)}">${schedule.liveRows.map(({ id, value }) => activityRow(value, id))}</div>
      <template data-schedule-template>${activityRow(newActivity)}</template>
      ${actions(button('Add activity', { attributes: html`data-schedule-add` }))}
      <p class="work-error" role="alert" data-ros-error></p>
      ${actionBar(submitButton('Save schedule'))}
    </form>`;

/**
 * Suggests the builder's times from what the schedule already holds. The fold lies inside the
 * editor form, so its controls belong to that form's data; their own names, such as `builderLoad`,
 * keep them apart from the `time` and `end` of the rows.
 */
const templateBuilder = ({ entries, logistics }: Schedule): Markup => {
  // Takes the first entry of each kind in the order of `entries`; a kind that is not in the
  // schedule gives `undefined`, which the optional chaining below allows for.
  const [loadIn, curfew] = ['load-in', 'curfew'].map((wanted) => entries.find(({ kind }) => kind === wanted));
  // A curfew entry goes before the logistics record. Its day is chosen with a conditional and not
  // with `||`, because an offset of 0 is an answer too: an entry at 23:00 on the show date leaves
  // the box unticked even if the logistics say next day. The form is `novalidate`, so `min` and
  // `max` do not make the browser hold back a submit.
  return fold(
    'Build from a K.X schedule template',
    html`${hint('Leave the number empty to use the lineup. Without one, a template needs 4 to 12 bands; for fewer, use “Add activity”.')}
    ${formGrid(
      html`<label>Load in${clockControl('builderLoad', loadIn?.time)}</label>
        <label>Curfew${clockControl('builderCurfew', curfew?.time || logistics.curfew)}</label>
        ${input('builderCount', 'Number of bands', '', 'number', html`min="4" max="12" placeholder="Use confirmed lineup"`)}
        ${checked('builderNextDay', 'Curfew is next day', Boolean(curfew ? curfew.dayOffset : logistics.curfewNextDay))}`,
      { columns: 3 },
    )}
    ${cluster(button('Find schedules that fit', { attributes: html`data-ros-templates` }))}
    <div data-ros-options></div>
    ${statusLine('', { attributes: html`data-ros-builder-status` })}
    ${checked('replaceSchedule', 'Replace current activities when applying a template')}`,
    { className: 'ros-builder' },
  );
};

/**
 * Draws a saved row, or with `newActivity` and no id the content of the `<template>` for added
 * rows. Only a row with an id gets `data-live-row`, which tells saved rows from new ones.
 */
export const activityRow = (value: RunOfShowRow, id = ''): Markup => {
  // The defaults come first, so a field that the value lacks gets the one of a new activity, while
  // a field that is present wins, even when it is empty.
  const row = { ...newActivity, ...value };
  // The position in `dayNames` is the stored `dayOffset`: 0 is "Show date" and 1 is "Next day".
  // Reordering the names would change the meaning of saved rows.
  const days = dayNames.map((name, day) => [String(day), name] as const);
  // The type demands a control for every field of a row, so a new field does not compile until it
  // has one here. The newline at the start of the textarea is deliberate: HTML parsers drop the
  // first newline there, and without it notes that begin with an empty line would lose that line.
  const controls: Record<keyof RunOfShowRow, Value> = {
    dayOffset: html`<select name="dayOffset">${options(days, row.dayOffset)}</select>`,
    time: clockControl('time', row.time),
    end: clockControl('end', row.end),
    kind: html`<select name="kind">${options(Object.entries(activityKinds), row.kind)}</select>`,
    activity: html`<input name="activity" value="${row.activity}" maxlength="200" autocomplete="off" placeholder="Activity or artist">`,
    owner: html`<input name="owner" value="${row.owner}" maxlength="120" autocomplete="off">`,
    notes: html`<textarea name="notes" rows="1" maxlength="2000" placeholder="Notes">${'\n'}${row.notes}</textarea>`,
  };
  // The order of the cells comes from `activityFields`, not from `controls`. Each label wraps its
  // control, so repeated rows need no unique ids to tie the two together.
  return html`<div class="ros-row" role="group" aria-label="Activity" data-schedule-row ${id && html`data-live-row="${id}"`}>
    ${Object.entries(activityFields).map(
      ([key, label]) =>
        html`<label data-cell="${key}"><span class="ros-label">${label}</span>${controls[key as keyof RunOfShowRow]}</label>`,
    )}
    ${iconButton('×', 'Remove row', { attributes: html`data-schedule-remove` })}
  </div>`;
};
