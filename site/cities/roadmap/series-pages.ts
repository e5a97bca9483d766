/** Show series: their list, the page of one, and its editor. */

import { path } from '../../kit/answers.ts';
import { box, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { showStamp } from '../../kit/parts/meanings.ts';
import { asTyped, deskHead, emptyLine, fieldset, linkButton, section, stamp } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { nightInZone } from '../../kit/time/scene-clock.ts';
import type { SeriesList, SeriesShow, SeriesView } from '../../records/roadmap-records.ts';
import { longField, roadmapForm, roadmapPage, textField } from './roadmap-form.ts';

const managing = '?manage=1';

/**
 * Missing parts are dropped before joining, so that no separator stands alone.
 */
const details = ({ date, venue, age }: SeriesShow): string => [dayLabel(date), venue, age].filter(Boolean).join(' · ');

/**
 * `manage` is the view asked for, `canManage` the reader's permission. The permission only adds
 * the link to the managing view; stamps with the state and links that keep `?manage=1` depend on
 * `manage`.
 */
export const seriesList = ({ items, canManage }: SeriesList, manage: boolean): Markup => {
  const rows = items.map(
    ({ id, title, state, description }) => html`<li ${state === 'published' && html`class="on-paper"`}>
      <h2><a href="${path`#/series/${id}`}${manage && managing}">${title}</a></h2>
      ${manage && stamp(state)}
      ${description && html`<p>${description}</p>`}
    </li>`,
  );
  const actions = manage
    ? [
        linkButton(`#/series/new${managing}`, 'New series', { kind: 'primary' }),
        linkButton('#/series', 'Public series'),
      ]
    : canManage && linkButton(`#/series${managing}`, 'Manage series');
  return roadmapPage([
    deskHead({ title: 'Show series', actions }),
    rows.length ? html`<ul class="series-list">${rows}</ul>` : emptyLine('No show series yet.', { className: 'empty' }),
  ]);
};

const dateRow = (show: SeriesShow): Markup => {
  const { id, title, date, status, previousDate } = show;
  // A postponed show has no date, so its day falls back to the one that it lost. The number is cut
  // from position 8 on: `2999-03-03` gives `03`, shown as 3. Without both dates the day stays
  // empty instead of becoming 0.
  const day = date || previousDate || '';
  const moved = date ? stamp('rescheduled', 'Rescheduled') : stamp('postponed', 'Postponed');
  // Cancelled comes first, even if the show was moved before. Otherwise a stamp needs a previous
  // date: with a date now it is "Rescheduled", without one "Postponed". A show that never moved
  // gets none.
  const mark = status === 'cancelled' ? showStamp(status, 'Cancelled') : previousDate && moved;
  // The dates are compared as text, which puts year-month-day dates in order of time. A show on
  // the current night is not over yet.
  return html`<li ${(date < nightInZone() || status === 'cancelled') && html`data-over`}>
    <span class="series-day" aria-hidden="true">${dayLabel(day, { as: 'Mar' })} <b>${day && Number(day.slice(8))}</b></span>
    <div><a href="${path`#/event/${id}`}"><strong>${title}</strong></a><p>${details(show)} ${mark}</p></div>
  </li>`;
};

/**
 * The view may come without a record; the page then keeps a general title and leaves out the
 * description. The shows are drawn in the order in which they arrive, without sorting.
 */
export const seriesPage = ({ record, events, canManage }: SeriesView, id: string): Markup =>
  roadmapPage([
    deskHead({
      title: record?.title ?? 'Show series',
      ways: canManage && linkButton(path`#/series/${id}` + managing, 'Edit series'),
    }),
    record?.description && html`<div class="scene-lead">${asTyped(record.description)}</div>`,
    section(
      'Show dates',
      events.length
        ? html`<ol class="series-dates">${events.map(dateRow)}</ol>`
        : emptyLine('No public dates are listed.', { className: 'empty' }),
    ),
  ]);

/**
 * Each pair is the stored value and its label.
 */
const states = [
  ['draft', 'Draft'],
  ['published', 'Published'],
  ['archived', 'Archived'],
] as const;

export const seriesEditor = ({ record, options = [] }: SeriesView, id: string): Markup => {
  // Ticks come from the ids stored in the record, not from the shows themselves. Without a record
  // nothing is ticked.
  const boxes = options.map((show) =>
    box('eventIds', `${show.title} · ${details(show)}`, show.id, record?.eventIds.includes(show.id)),
  );
  const fields = [
    textField('title', 'Series name', record?.title, { longest: 110 }),
    longField('description', 'Description', record?.description, { longest: 600, optional: true }),
    select('state', 'Visibility', states, record?.state),
    fieldset('Show dates', [
      // The field belongs to no form, so searching is not an edit, and Enter saves nothing.
      html`<label>Find dates<input type="search" form="" data-series-search placeholder="Show, date or venue"></label>`,
      boxes.length ? html`<div class="series-options">${boxes}</div>` : emptyLine('No public shows available.'),
    ]),
  ];
  // With the id `new` the form goes to `/entry/show-series/new`, and that ending makes the sending
  // rule open the created series in this editor. The revision sent is the one that was loaded, so
  // it must not be taken from elsewhere.
  return roadmapPage(
    [
      deskHead({
        title: id === 'new' ? 'New show series' : 'Edit show series',
        ways: linkButton(`#/series${managing}`, 'Manage series'),
      }),
      roadmapForm({
        action: 'series',
        to: path`/entry/show-series/${id}`,
        revision: record?.revision,
        fields,
        submit: 'Save series',
      }),
    ],
    true,
  );
};
