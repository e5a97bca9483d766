/** The log of submitted phases and their reviews, and one entry of it. */
import { path, withoutNull } from '../../kit/answers.ts';
import { options } from '../../kit/forms/choices.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { httpsAddress, outsideLink } from '../../kit/outside-link.ts';
import { factColumns, factLine } from '../../kit/parts/fact-columns.ts';
import {
  actions,
  button,
  deskHead,
  dotted,
  facts,
  filterBar,
  linkButton,
  recordList,
  recordRow,
  stack,
} from '../../kit/parts.ts';
import { pageBackLink } from '../../kit/return-links.ts';
import { dayLabel, instantLabel } from '../../kit/time/labels.ts';
import { validDay } from '../../kit/time/show-days.ts';
import { proofLink, rowCells } from '../../production/shared/phase-rows.ts';
import type { PhaseReportEntry, PhaseReportEvidence, PhaseReportLog } from '../../records/desk-records.ts';
import { card, chip } from '../shared/desk-markup.ts';

/**
 * The keys are the names of the selects in the log, of the fields that room.ts reads and of the
 * parameters that desk.ts sends.
 */
type Filters = Record<'show' | 'phase' | 'type', string>;

const reportHref = (id: string): string => path`#/work/phase-reports/${id}`;
const when = (at: string): string => instantLabel(at, { zone: 'device' });

/**
 * The key `entry` tells the two answers apart. The filters matter to the log alone.
 */
export const reportsMarkup = (result: PhaseReportLog | PhaseReportEntry, filters: Filters): Value =>
  'entry' in result ? entryPage(result) : logPage(result, filters);

/** The widths of show, person and time, in rem. */
const columns = [14, 10, 12];

/**
 * Shows and phases come with the answer, but these choices are fixed here, and their ids go to the
 * server as `type`.
 */
const types = [
  { id: 'submissions', title: 'Submissions' },
  { id: 'decisions', title: 'Review decisions' },
];

/**
 * Draws the filters with their present values and the entries of one page. In room.ts, the form
 * sets the filters and returns to page 1, while a pager button changes only the page. On page 3
 * with `more`, the buttons carry 2 and 4; on page 1 there is no 'Previous'.
 */
const logPage = ({ shows, phases, entries, page, more }: PhaseReportLog, filters: Filters): Value => {
  const choice = (name: keyof Filters, label: string, all: string, items: typeof types) =>
    html`<label>${label}<select name="${name}">${options([['', all], ...items.map(({ id, title }) => [id, title] as const)], filters[name])}</select></label>`;
  const turn = (label: string, to: number) => button(label, { attributes: html`data-report-page="${to}"` });
  return [
    deskHead({ title: 'Phase reports', line: 'Submitted versions and decisions for administrators.' }),
    card('Report log', [
      filterBar({
        attributes: html`data-phase-report-filters`,
        filters: [
          choice('show', 'Show', 'All shows', shows),
          choice('phase', 'Phase', 'All phases', phases),
          choice('type', 'Entries', 'All entries', types),
          button('Filter', { submit: true }),
        ],
      }),
      recordList(
        entries.map(({ id, title, event, actor, created, status }) =>
          recordRow({
            href: reportHref(id),
            title,
            line: factColumns(columns, [event.title, actor, when(created)]),
            stamp: chip(status),
          }),
        ),
        { empty: 'No reports match this view.', columns: true },
      ),
      actions([page > 1 && turn('Previous', page - 1), more && turn('Next page', page + 1)], { className: 'pager' }),
    ]),
  ];
};

/**
 * Splits a key where a small letter meets a capital, then capitalises each word: `guestList`
 * becomes `guest List` and then `Guest List`.
 */
const fieldName = (key: string): string =>
  key.replace(/([a-z])([A-Z])/g, '$1 $2').replace(/(^| )\w/g, (letter) => letter.toUpperCase());

/** Formats a calendar day like the rest of the site. Other values stay as they were typed. */
const cellText = (cell: unknown): string => {
  const text = String(cell);
  return validDay(text) ? dayLabel(text) : text;
};

/**
 * `null` is an object to `typeof`, so it is excluded before `rowCells`. An object becomes its
 * cells in one line, as in 'Promoter · Ada'; anything else is a line with one cell.
 */
const rowWords = (row: unknown): Markup =>
  factLine(...(row && typeof row === 'object' ? rowCells(row).map(cellText) : [cellText(row)]));

const lines = (text: string): Markup => html`<span class="desk-lines">${text}</span>`;

/**
 * The order of the tests matters. Arrays are objects too, so they come first; and booleans come
 * before the empty check, or `false` would read '—' instead of 'Unchecked'.
 */
const valueWords = (value: unknown): Value => {
  if (Array.isArray(value))
    return html`<ul class="desk-entries">${value.map((row) => html`<li>${rowWords(row)}</li>`)}</ul>`;
  if (typeof value === 'boolean') return value ? 'Checked' : 'Unchecked';
  if (!value) return '—';
  return typeof value === 'object' ? rowWords(value) : lines(cellText(value));
};

/**
 * An https address becomes a link; any other is shown as plain text, so it can be read but not
 * followed. A delivery without a file name is called 'Delivery link'.
 */
const evidenceRow = ({ id, title, deliveries }: PhaseReportEvidence): Markup =>
  recordRow({
    title,
    href: path`#/assignment/${id}`,
    line: `${deliveries.length} delivered version${deliveries.length === 1 ? '' : 's'}`,
    body: deliveries.map(
      ({ version, stage, file, url }) =>
        html`<p>${dotted(`v${version}`, stage, file?.name || 'Delivery link')} ${url && (httpsAddress(url) ? outsideLink(url, 'Open link', 'pill small') : url)}</p>`,
    ),
  });

/**
 * Shows what was recorded, with a link to the phase as it stands now. The summary, proof links and
 * assignments are in the card of the fields, so they appear only if at least one field was saved.
 * The link to the submitted snapshot is left out if `report.logId` is the entry itself.
 */
const entryPage = ({ entry, snapshot }: PhaseReportEntry): Value => {
  const { id, title, event, phase, actor, created } = entry;
  // Defaults in destructuring replace only `undefined`, not `null`, so the snapshot goes through
  // `withoutNull` first. A null in `links` would otherwise fail at `links.length`.
  const { fields = {}, report, summary, links = [], evidence = [] } = withoutNull(snapshot);
  const status = spaced(entry.status);
  return [
    stack(
      [
        html`<div data-way-out>${pageBackLink('#/work/phase-reports', 'Back to Phase Reports')}</div>`,
        deskHead({
          title,
          line: dotted(event.title, status),
          ways: linkButton(path`#/production/${event.id}/${phase}`, 'Open current phase'),
        }),
      ],
      { gap: 'tight' },
    ),
    card(`Recorded ${status}`, [
      html`<p class="muted">${dotted(actor, when(created))}</p>`,
      report?.note && html`<p>${lines(report.note)}</p>`,
      report?.logId && report.logId !== id && linkButton(reportHref(report.logId), 'Open submitted snapshot'),
    ]),
    Object.keys(fields).length > 0 &&
      card('Saved submission', [
        facts(
          Object.entries(fields).map(([key, value]) => [fieldName(key), valueWords(value)]),
          {
            className: 'desk-submission',
          },
        ),
        summary && html`<h3>Show your work</h3><p>${lines(summary)}</p>`,
        links.length > 0 && html`<h3>Proof links</h3>${links.map((link) => html`<p>${proofLink(link)}</p>`)}`,
        evidence.length > 0 && html`<h3>Supporting assignments</h3>${recordList(evidence.map(evidenceRow))}`,
      ]),
  ];
};
