/** Ticket links whose clicks are counted, and the purchases of each according to an analytics report. */
import * as kit from '../../cities/shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../../cities/shared/staff-tool.ts';
import { path } from '../../kit/answers.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { area, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  actions,
  button,
  dotted,
  emptyLine,
  facts,
  fold,
  foldList,
  formGrid,
  hint,
  linkButton,
  panel,
  statusLine,
  wide,
} from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { PromoLink, PromoLinksView } from '../../records/show-cycle-records.ts';
import { channelName, linkChannels, linkPath, tooLongReport, trackingLabel } from '../shared/promo-links.ts';
import { operationsLink, quiet, showLine } from '../shared/staff-page-parts.ts';
import { helpLink } from './help-pages.ts';
import './show-cycle.css';

/**
 * Pairs of the value sent and the label shown.
 */
const media = [
  ['link', 'Shareable link'],
  ['qr', 'Printed QR'],
] as const;

/**
 * The channel is sent by its key and shown by its name: `street-flyer` appears as "Street flyer".
 * A band's name serves as both value and label, and "No band" sends an empty value.
 */
const newLink = ({ bands }: PromoLinksView, { show }: StaffPlace): Markup =>
  kit.form(
    kit.showPath(show, 'promo-links'),
    [
      kit.input('label', 'Link name', '', 'text', true),
      selectField(
        'channel',
        'Channel',
        linkChannels.map((channel) => [channel, channelName(channel)] as const),
        '',
        { attributes: preselected },
      ),
      kit.select('band', 'Band (optional)', [['', 'No band'], ...bands.map((band) => [band, band] as const)]),
      kit.select('medium', 'Use as', media),
    ],
    'Create tracking link',
    { action: 'create' },
  );

/**
 * Options for the disable button, whose question says that the step is final.
 */
const ending = {
  kind: 'danger',
  attributes: html`data-question="Disable this link? Where it is printed or shared, it stops working. It cannot be turned on again."`,
} as const;

/**
 * Drawn for active links only, see `linkFold`. `linkPath` gives a path without a host, which is
 * enough for the link on this page; the copied text needs `location.origin` in front to work
 * elsewhere. For the slug `a1`, the tracking label is `kx_a1`.
 */
const linkTools = ({ data: { slug }, revision }: PromoLink, { show }: StaffPlace): Value => {
  const to = kit.showPath(show, 'promo-links');
  return [
    actions([
      html`<a class="pill" href="${linkPath(slug)}" target="_blank" rel="noopener noreferrer">Open ticket link</a>`,
      button('Copy promo link', { attributes: html`data-cycle-copy="${location.origin + linkPath(slug)}"` }),
      statusLine(),
    ]),
    facts([['Tracking label', html`<code>${trackingLabel(slug)}</code>`]]),
    actions([
      button('Get QR code', { attributes: html`data-staff-preview="${to + path`?qr=${slug}`}"` }),
      html`<div data-preview-result></div>`,
    ]),
    kit.form(to, '', 'Disable link', { action: 'disable', slug, revision }, ending),
  ];
};

/**
 * A disabled link keeps its counts but loses its tools. `??` matters for purchases: a count of 0
 * is a result and is shown as such, while a missing count means that no report has matched the
 * link yet.
 */
const linkFold = (link: PromoLink, place: StaffPlace): Markup => {
  const { slug, label, channel, band, active } = link.data;
  return fold(
    label,
    [
      facts([
        ['Band', band],
        ['Redirects', link.clicks],
        ['GA4 purchases', link.purchases ?? 'Awaiting matching report data'],
      ]),
      active && linkTools(link, place),
    ],
    {
      line: dotted(channelName(channel), !active && 'disabled'),
      state: !active && 'done',
      className: 'agency-record',
      attributes: html`data-view-anchor="${slug}"`,
    },
  );
};

/**
 * The import form appears once there is a link to attribute purchases to. Its dates and source
 * start with those of the latest report, but the pasted text starts empty.
 */
const attribution = ({ report, links }: PromoLinksView, { show }: StaffPlace): Value => {
  // Before the first import there is no report: the fields are then empty and the form's
  // `revision` is undefined.
  const { start = '', end = '', source = '' } = report?.data ?? {};
  return [
    report && kit.line('Latest report', dotted(dayLabel(start), dayLabel(end), source)),
    hint([
      'In GA4, export one row per Session manual ad content value with Ecommerce purchases. A new import replaces this show’s attribution snapshot. ',
      helpLink('dimensions', 'GA4 report dimensions'),
    ]),
    links.length > 0 &&
      kit.form(
        kit.showPath(show, 'promo-links'),
        [
          formGrid(
            [
              kit.input('start', 'Report start', start, 'date', true),
              kit.input('end', 'Report end', end, 'date', true),
            ],
            { short: true },
          ),
          kit.input('source', 'Export name or reference', source, 'text', true),
          // No `maxlength`: it would silently cut a pasted report.
          wide(area('csv', 'Paste GA4 CSV', '', html`required rows="5" spellcheck="false"`)),
        ],
        'Import purchase totals',
        { action: 'import', revision: report?.revision },
        quiet,
      ),
  ];
};

/**
 * Makes a spreadsheet cell fit for CSV. `1,234` becomes `"1,234"`, as its comma would otherwise
 * start a new column, and `5" vinyl` becomes `"5"" vinyl"`. A cell already wrapped in quotes stays
 * as it is, so it is not quoted twice.
 */
const quoted = (cell: string): string =>
  /[",]/.test(cell) && !/^".*"$/.test(cell) ? `"${cell.replaceAll('"', '""')}"` : cell;

/** Rows copied from a spreadsheet have tabs between their cells, and may have commas in their numbers. */
const asCsv = (report: string): string =>
  report
    .split(/\r?\n/)
    .map((row) => (row.includes('\t') ? row.split('\t').map(quoted).join() : row))
    .join('\n');

/**
 * Creating a link requires `view.ready`; existing links and their attribution are shown
 * regardless.
 */
export const promoLinks: StaffTool<PromoLinksView> = {
  draw(view, place) {
    const { show } = place;
    return [
      kit.showTop('Tracked promo links', showLine(view), [
        operationsLink(show),
        linkButton(path`#/operations/${show}/promotion`, 'Promotion'),
      ]),
      panel(
        'New promo link',
        view.ready ? newLink(view, place) : emptyLine('Connect a published Ticket Tailor event first.'),
      ),
      panel(
        'Links and QR codes',
        foldList(
          view.links.map((link) => linkFold(link, place)),
          { empty: 'No tracked links yet.', columns: true },
        ),
      ),
      panel('Purchase attribution', attribution(view, place)),
    ];
  },
  rules: () => [
    {
      // Changes the body in place and returns nothing. A refused report throws before the
      // assignment, so the body keeps the text as it was typed.
      convert({ body }) {
        // The forms that create or disable a link have no `csv` field, so their bodies are left
        // alone.
        if (body.csv === undefined) return;
        // Converting comes before measuring, because quotes add characters: `1,234` grows from 5
        // to 7. Measured the other way round, a report just under the limit could exceed it once
        // converted.
        const csv = asCsv(String(body.csv));
        // An empty text means that the length is accepted; exactly 90,000 characters still pass.
        const refusal = tooLongReport(csv);
        if (refusal) throw new Error(refusal);
        body.csv = csv;
      },
    },
  ],
};
