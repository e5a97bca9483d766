/** The page of a door report: its totals, beside the form with the figures. */
import * as kit from '../../cities/shared/staff-ops-kit.ts';
import type { StaffPlace } from '../../cities/shared/staff-tool.ts';
import { path } from '../../kit/answers.ts';
import { hiddenField, input, sentByEnter } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  actionBar,
  button,
  cluster,
  facts,
  fold,
  formGrid,
  hint,
  linkButton,
  note,
  panel,
  stamp,
} from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { DoorReport, DoorReportData } from '../../records/door-report-records.ts';
import { amountLabels, costLabels, eachOf, positionLabels, ticketLabels } from '../shared/door-report-fields.ts';
import { amountField, countField, groupMarkup, groups } from './report-rows.ts';
import { amountLabel, countLabel, summary } from './report-summary.ts';
import './door-report.css';

/**
 * Drawn with the page, and again after a save to replace the old stamp.
 */
export const statusStamp = (status: DoorReportData['status']): Markup =>
  status === 'submitted' ? stamp('submitted', 'Submitted') : stamp('draft', 'Draft');

/**
 * The keys are the values of the hidden `guaranteeMode` field, and the words beside the button
 * change together with it.
 */
export const guaranteeWords = { manual: 'Manual override', automatic: 'Using artist guarantees' };

/**
 * The labels decide which fields exist and what they are called; `field` turns each key into its
 * control. A label added to one of these lists therefore brings its field along, without a change
 * on this page.
 */
const fieldsOf = <Key extends string>(labels: Record<Key, string>, field: (key: Key, label: string) => Markup) =>
  Object.values<Markup>(eachOf(labels, (key) => field(key, labels[key])));

const grid = (fields: Value): Markup => formGrid(fields, { short: true, className: 'door-report-fields' });

/**
 * Shows where the guarantee comes from. The total goes into the button in cents, and the editing
 * turns it back into an amount: 123450 becomes 1234.50 before it is formatted.
 */
const guaranteeSource = ({ total, override, artists }: DoorReport['guarantees']): Value => {
  const mode = override ? 'manual' : 'automatic';
  return html`<div class="stack tight">
    ${hint(`Confirmed artist guarantees ${amountLabel(total)}`)}
    ${facts(artists.map(({ name, amount }) => [name, amountLabel(amount)]))}
    ${hiddenField('guaranteeMode', mode)}
    ${cluster([
      button('Use artist guarantees', { small: true, attributes: html`data-guarantee-reset="${total}"` }),
      html`<span class="hint" data-guarantee-mode>${guaranteeWords[mode]}</span>`,
    ])}
  </div>`;
};

/**
 * Expense fields carry the prefix `costs.`, so the guarantee is found as `costs.guarantee`. The
 * editing looks for that very name, and another prefix would cut the amount off from its mode.
 */
const boxOffice = ({ data, guarantees }: DoorReport): Value => [
  grid([
    countField('capacity', 'Venue capacity', data.capacity),
    input('venuePercent', 'Venue share (%)', data.venuePercent, 'number', html`min="0" max="100" step="0.01"`),
    fieldsOf(amountLabels, (key, label) => amountField(key, label, data[key])),
  ]),
  html`<h3>Ticket counts by payment type</h3>`,
  grid(fieldsOf(ticketLabels, (key, label) => countField(key, label, data[key]))),
  html`<h3>Other expenses</h3>`,
  grid(fieldsOf(costLabels, (key, label) => amountField(`costs.${key}`, label, data.costs[key]))),
  guaranteeSource(guarantees),
];

/**
 * When the report is not editable, the disabled fieldset switches off the controls inside it, the
 * save button included. `canSubmit` only decides whether the final button is drawn.
 */
const form = (view: DoorReport, { show }: StaffPlace): Markup => {
  const { data, record, editable, canSubmit } = view;
  // Time windows and box office start open, staff and merch closed. `carryRows` unfolds a part
  // into which it moves edited rows, so that the kept typing is in view.
  const part = (title: string, open: boolean, ...body: Value[]) =>
    fold(html`<h2>${title}</h2>`, body, { boxed: true, open });
  // `data-door-report` serves three ends: it marks the form, completes the address for saving and
  // tells the forms of different shows apart. A report without a record starts at revision 0.
  return html`<form class="agency-form" data-door-report="${kit.showPath(show, 'door-report')}" data-revision="${record?.revision ?? 0}" data-key="door-report" ${sentByEnter}>
    <fieldset class="stack door-report-controls" ${!editable && html`disabled`}>
      ${part(
        groups.hourly.title,
        true,
        hint(
          'Log cash admissions and online check-ins for each time window. Enter online checked-in and total tickets as separate numbers.',
        ),
        groupMarkup('hourly', view),
      )}
      ${part('Box office and expenses', true, boxOffice(view))}
      ${part(
        groups.staff.title,
        false,
        hint('Choose a position, then search qualified staff. Call times come from the Show Sheet and can be edited.'),
        grid(
          fieldsOf(positionLabels, (key, label) =>
            amountField(`rates.${key}`, `${label} hourly rate`, data.rates[key]),
          ),
        ),
        groupMarkup('staff', view),
      )}
      ${part(
        groups.merch.title,
        false,
        hint('Merch revenue is tracked separately from the ticket settlement.'),
        groupMarkup('merch', view),
      )}
      ${kit.area('notes', 'Report notes', data.notes, 2000)}
      ${actionBar(
        [
          button('Save draft', { submit: true, name: 'status', value: 'draft' }),
          canSubmit &&
            button('Submit final report', {
              submit: true,
              kind: 'primary',
              name: 'status',
              value: 'submitted',
            }),
        ],
        { status: html`<span class="toned" data-door-report-feedback></span>` },
      )}
    </fieldset>
  </form>`;
};

/**
 * The stamp and the totals stand outside the form, which is why saving and editing look them up in
 * the whole section. Their `data-` hooks must keep the same names on both sides.
 */
export const reportPage = (view: DoorReport, place: StaffPlace): Value => {
  const { title, day, tally, totals, data, editable } = view;
  const { show } = place;
  // The live tally is shown beside the form but not copied into it; the fields start from `data`.
  return [
    kit.showTop('Door report', title, [
      kit.dayLink(show),
      linkButton(kit.showLink(show, 'door-tally'), 'Live door tally'),
    ]),
    html`<div class="door-report">
      ${panel('Show report', [
        html`<p data-door-report-status>${statusStamp(data.status)}</p>`,
        hint(dayLabel(day)),
        cluster([linkButton(path`#/work/show-tools/door-drawer/${show}`, 'Door drawer handoff', { small: true })]),
        html`<h3>Live Door tally</h3>`,
        facts([
          ['First entries', countLabel(tally.firstEntries)],
          ['Cash', countLabel(tally.cash)],
          ['Paid', countLabel(tally.paid)],
        ]),
        hint('Enter the reconciled figures in the report. Attendance is recorded in the Door station.'),
        html`<div class="stack tight sums" data-door-report-summary>${summary(totals)}</div>`,
      ])}
      ${!editable && note('info', 'Closeout is locked. Reopen closeout to edit the report.')}
      ${form(view, place)}
    </div>`,
  ];
};
