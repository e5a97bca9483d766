/** A comparison of past shows, and the changes planned for the next ones. */

import { input, required, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  amount,
  type Column,
  cards,
  dotted,
  facts,
  fieldset,
  formGrid,
  panel,
  recordList,
  recordRow,
  section,
  stamp,
  table,
} from '../../kit/parts.ts';
import { capitalised } from '../../kit/words.ts';
import { phaseIds } from '../../production/shared/planning-defaults.ts';
import type { ComparedShow, ComparisonRange, ShowComparison, ShowLesson } from '../../records/flow-records.ts';
import { comparedPeriods, weekdayNames } from '../shared/flow-words.ts';
import { card, choice, datedLabel, dateLabel, factRows, form, muted, showChoices, words } from './flow-forms.ts';
import type { FlowTool } from './tools.ts';

const filters = (view: ShowComparison): Markup => {
  // These choices use the name itself as both value and label. The empty value stands for no
  // restriction.
  const among = (name: 'venue' | 'genre' | 'weekday', label: string, any: string, names: string[]) =>
    choice(name, label, [['', any], ...names.map((one) => [one, one] as const)], view[name]);
  const range = (name: ComparisonRange, label: string) => {
    // The key is both the field's name and the property of the view that holds its current value:
    // `range('capacity', …)` gives `capacityMin` and `capacityMax`. The template type makes the
    // compiler refuse a range that the view doesn't have.
    const end = (key: `${ComparisonRange}${'Min' | 'Max'}`, said: string) =>
      input(key, said, view[key], 'number', html`min="0" step="any"`);
    return fieldset(label, formGrid([end(`${name}Min`, 'Minimum'), end(`${name}Max`, 'Maximum')], { short: true }));
  };
  return form(
    '',
    [
      html`<div class="flow-filters">${[
        choice('days', 'Review period', comparedPeriods, view.days),
        among('venue', 'Venue', 'Any venue', view.venues),
        among('genre', 'Genre', 'Any genre', view.genres),
        among('weekday', 'Day of week', 'Any day', weekdayNames),
      ]}</div>`,
      cards(
        [
          range('capacity', 'Venue capacity'),
          range('price', 'Ticket price in USD'),
          range('lead', 'Promo lead time in days'),
        ],
        { attributes: html`style="--width-card: 16rem"` },
      ),
    ],
    'Compare',
    { mode: 'filter' },
  );
};

/**
 * One list feeds both the table's columns and the facts of each list row, so labels, order and
 * values agree in both. A figure gives null when its source has no value, and each place then
 * draws a dash. Purchases give null only if the report range is missing too; with a range but no
 * count, the cell has a dash followed by the dates the report covers.
 */
const figures: [label: string, of: (show: ComparedShow) => Value][] = [
  ['Planned paid', ({ projected }) => projected],
  ['Actual paid', ({ attended }) => attended],
  ['Door entries', ({ loggedEntries }) => loggedEntries],
  ['Presales', ({ presales }) => (presales === null ? null : amount(presales))],
  ['Tracked clicks', ({ clicks }) => clicks],
  [
    'Imported purchases',
    ({ purchases, reportRange }) =>
      purchases === null && !reportRange
        ? null
        : html`${purchases ?? '—'} ${reportRange && html`<small>${reportRange.map((day) => dateLabel(day)).join(' – ')}</small>`}`,
  ],
  ['Promo lead days', ({ lead }) => lead],
];

const particulars = ({ date, venue, tags }: ComparedShow): Markup => dotted(datedLabel(date), venue, tags.join(', '));

/**
 * The first column identifies the show and the rest are made from `figures`, so a new figure needs
 * no change here.
 */
const columns: Column<ComparedShow>[] = [
  { label: 'Show', cell: (show) => html`<a href="${show.href}">${show.title}</a> <small>${particulars(show)}</small>` },
  ...figures.map(([label, of]) => ({
    label,
    kind: 'number' as const,
    // `??` and not `||`, because 0 is a real result: a show with 0 clicks shows 0, and only a
    // missing value becomes a dash.
    cell: (show: ComparedShow) => of(show) ?? '—',
  })),
];

/**
 * Draws the same show as a list row, with the same dash for missing figures as in the table.
 */
const comparedRow = (show: ComparedShow): Markup =>
  recordRow({
    title: show.title,
    href: show.href,
    line: particulars(show),
    body: facts(figures.map(([label, of]) => [label, of(show) ?? '—'])),
  });

/**
 * The status decides what can be done. A proposed lesson can be applied, by an admin only. An
 * applied one asks what later shows showed, and that form doesn't depend on `admin`. In every
 * state but applied, the stored result is shown as text.
 */
const lessonCard = ({ id, revision, data }: ShowLesson, admin: boolean): Markup => {
  const { title, status, observation, experiment, metric, result, eventId } = data;
  // Each change names the lesson, its reference show and the revision that was drawn.
  const write = (action: string, fields: Value, label: string) =>
    form('results', fields, label, { data: { action, id, eventId, revision } });
  return card(
    title,
    [
      muted(observation),
      factRows({ 'Change to try': experiment, Measure: metric }),
      admin && status === 'proposed' && write('apply', '', 'Apply to preset'),
      status === 'applied'
        ? write('review', words('result', 'What did later shows show?'), 'Save comparison')
        : muted(result),
    ],
    { key: id, stamp: stamp(status) },
  );
};

/**
 * A new proposal has no id or revision to send, which sets it apart from the forms in
 * `lessonCard`. The reference show must be picked, while preset and phase have no empty choice.
 */
const proposal = ({ choices }: ShowComparison): Markup =>
  form(
    'results',
    [
      selectField('eventId', 'Reference show', [['', 'Choose a show'], ...showChoices(choices)], '', {
        attributes: required,
      }),
      words('observation', 'What did you notice?'),
      words('experiment', 'What should change?'),
      formGrid(
        [
          input('metric', 'What should we measure?', '', 'text', required),
          choice('preset', 'Preset', { normal: 'Normal', night: 'Night', day: 'Day' }),
          choice(
            'phase',
            'Phase',
            phaseIds.map((phase) => [phase, capitalised(phase)]),
          ),
        ],
        { columns: 3 },
      ),
    ],
    'Save proposal',
    { data: { action: 'propose' } },
  );

export const results: FlowTool<ShowComparison> = {
  // The compared rows are drawn twice, as a table and as a record list, each with its own class.
  // Only the table has a text for an empty result. The proposal form needs a reference show, so it
  // is left out when `choices` is empty.
  draw: (view) => [
    panel('Compare shows', [
      filters(view),
      muted(
        'Blank cells mean the source is unavailable. Imported GA4 counts are purchases reported for tracked links.',
      ),
    ]),
    section('Results', [
      table({
        label: 'Results',
        columns,
        rows: view.rows,
        matrix: true,
        empty: 'No completed shows match these filters.',
        className: 'flow-wide-table',
      }),
      recordList(view.rows.map(comparedRow), { className: 'flow-view-list' }),
    ]),
    section('Changes to try', [
      view.lessons.map((lesson) => lessonCard(lesson, view.admin)),
      view.choices.length > 0 && card('Propose a change', proposal(view)),
    ]),
  ],
};
