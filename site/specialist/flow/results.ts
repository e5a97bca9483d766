/** Past shows side by side, and the changes that somebody wants to try on the next ones. */
import { input, required } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { amount, type Column, dotted, fieldset, fold, formGrid, panel, section, table } from '../../kit/parts.ts';
import { phaseIds } from '../../production/shared/planning-defaults.ts';
import type { ComparedShow, ComparisonRange, ShowComparison, ShowLesson } from '../../records/flow-records.ts';
import { comparedPeriods, titleCase, weekdayNames } from '../shared/flow-words.ts';
import { card, choice, dateLabel, factRows, form, muted, showChoices, words } from './flow-forms.ts';
import type { FlowTool } from './tools.ts';

const ranges: ComparisonRange[] = ['capacity', 'price', 'lead'];

const filters = (view: ShowComparison): Markup => {
  const among = (name: 'venue' | 'genre' | 'weekday', label: string, any: string, names: string[]) =>
    choice(name, label, [['', any], ...names.map((one) => [one, one] as const)], view[name]);
  const range = (name: ComparisonRange, label: string) => {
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
      fold(
        'Capacity, price and lead time',
        formGrid(
          [
            range('capacity', 'Venue capacity'),
            range('price', 'Ticket price in USD'),
            range('lead', 'Promo lead time in days'),
          ],
          { columns: 3 },
        ),
        { open: ranges.some((name) => view[`${name}Min`] || view[`${name}Max`]) },
      ),
    ],
    'Compare',
    { mode: 'filter' },
  );
};

const figure = (label: string, cell: (show: ComparedShow) => Value): Column<ComparedShow> => ({
  label,
  kind: 'number',
  cell: (show) => cell(show) ?? '—',
});

const columns: Column<ComparedShow>[] = [
  {
    label: 'Show',
    cell: ({ href, title, date, venue, tags }) =>
      html`<a href="${href}">${title}</a> <small>${dotted(dateLabel(date), venue, tags.join(', '))}</small>`,
  },
  figure('Planned paid', ({ projected }) => projected),
  figure('Actual paid', ({ attended }) => attended),
  figure('Door entries', ({ loggedEntries }) => loggedEntries),
  figure('Presales', ({ presales }) => amount(presales)),
  figure('Tracked clicks', ({ clicks }) => clicks),
  figure(
    'Imported purchases',
    ({ purchases, reportRange }) =>
      html`${purchases ?? '—'} ${reportRange && html`<small>${reportRange.map((day) => dateLabel(day)).join(' – ')}</small>`}`,
  ),
  figure('Promo lead days', ({ lead }) => lead),
];

const lessonCard = ({ id, revision, data }: ShowLesson, admin: boolean): Markup => {
  const { title, status, observation, experiment, metric, result, eventId } = data;
  const write = (action: string, fields: Value, label: string) =>
    form('results', fields, label, { data: { action, id, eventId, revision } });
  return card(
    `${title} · ${status}`,
    [
      muted(observation),
      factRows({ 'Change to try': experiment, Measure: metric }),
      admin && status === 'proposed' && write('apply', '', 'Apply to preset'),
      status === 'applied'
        ? write('review', words('result', 'What did later shows show?'), 'Save comparison')
        : muted(result),
    ],
    { key: id },
  );
};

const proposal = ({ choices }: ShowComparison): Markup =>
  form(
    'results',
    [
      choice('eventId', 'Reference show', showChoices(choices)),
      words('observation', 'What did you notice?'),
      words('experiment', 'What should change?'),
      formGrid(
        [
          input('metric', 'What should we measure?', '', 'text', required),
          choice('preset', 'Preset', { normal: 'Normal', night: 'Night', day: 'Day' }),
          choice(
            'phase',
            'Phase',
            phaseIds.map((phase) => [phase, titleCase(phase)]),
          ),
        ],
        { columns: 3 },
      ),
    ],
    'Save proposal',
    { data: { action: 'propose' } },
  );

export const results: FlowTool<ShowComparison> = {
  draw: (view) => [
    panel('Compare shows', [
      filters(view),
      muted(
        'Blank cells mean the source is unavailable. Imported GA4 counts are purchases reported for tracked links.',
      ),
    ]),
    section(
      'Results',
      table({
        label: 'Results',
        columns,
        rows: view.rows,
        matrix: true,
        empty: 'No completed shows match these filters.',
      }),
    ),
    section('Changes to try', [
      view.lessons.map((lesson) => lessonCard(lesson, view.admin)),
      view.choices.length > 0 && card('Propose a change', proposal(view)),
    ]),
  ],
};
