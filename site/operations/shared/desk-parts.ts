/** Markup for the records of the operations desk, the offers inbox and the show day, in addition to the kit's parts. */

import { path } from '../../kit/answers.ts';
import { moneyLabel } from '../../kit/forms/money.ts';
import { html, type Markup, nothing, spaced, type Value } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import {
  badge,
  button,
  cluster,
  deskHead,
  type Fact,
  type FoldOptions,
  facts,
  fold,
  foldList,
  linkButton,
  type RecordWords,
  statusLine,
  workSpace,
} from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { AgencyRecord, ApprovedAsset, PartnerMessage, ShowFacts } from '../../records/operations-records.ts';
import './desk.css';

export const usd = (cents?: number | null): string => moneyLabel(cents, { empty: '—' });

/** The parts that are not empty, as one text. */
export const joined = (...parts: (string | false | null | undefined)[]): string => parts.filter(Boolean).join(' · ');

/** The path of a form about a show, below `/workspace/agency`. */
export const showPath = ({ event }: { event: { id: string } }, kind: string): string =>
  `${path`/show/${event.id}`}/${kind}`;

/** Marks an element as being about a show, so that its forms report "Saved to <title>.". */
export const aboutShow = (title?: string): Markup => (title ? html`data-agency-show="${title}"` : nothing);

export const agencySpace = (body: Value, showTitle?: string): Markup =>
  workSpace(body, { className: 'agency-space', attributes: aboutShow(showTitle) });

export const title = (heading: Value, line?: Value): Markup =>
  deskHead({ title: heading, line, className: 'agency-header' });

export const pill = (href: string, label: Value): Markup => linkButton(href, label, { small: true });

/* ---- Records ---- */

const assignmentStatusLabel = (status: string): string =>
  status === 'accepted' ? 'Accepted · waiting on confirmation' : spaced(status);

export const assignmentBadge = (status: string, label: Value = assignmentStatusLabel(status)): Markup =>
  badge(status, label);

export const recordHeading = (name: Value, status?: string | Markup, small?: Value): RecordWords => ({
  title: name,
  line: small,
  stamp: typeof status === 'string' ? status && assignmentBadge(status) : status,
});

/**
 * The stamp shows only the state. Who has to act is in the small line, and the time of confirmation is inside the
 * record.
 */
export const stateHeading = (name: Value, status: string, label = assignmentStatusLabel(status), small = '') => {
  const [state, ...more] = label.split(' · ');
  return recordHeading(name, assignmentBadge(status, state), joined(small, status !== 'confirmed' && more.join(' · ')));
};

/** A fold. Pass a record's `id`, so that it stays open after a redraw and can be linked to. */
export const details = (
  summary: string | RecordWords,
  body: Value,
  { id, ...options }: FoldOptions & { id?: string } = {},
): Markup => {
  const { title, ...more } = typeof summary === 'string' ? { title: summary } : summary;
  const attributes = html`${id && html`data-id="${id}" data-view-anchor="${id}"`} ${options.attributes}`;
  return fold(title, body, {
    ...more,
    ...options,
    attributes,
    className: `agency-record ${options.className ?? ''}`.trim(),
  });
};

/** A fold for each record; the text `empty` if there are none. */
export const records = <Item>(items: readonly Item[], draw: (item: Item) => Markup, empty?: string): Markup =>
  foldList(items.map(draw), { empty, columns: true });

export const bullets = (texts: readonly string[]): Markup =>
  texts.length ? html`<ul class="agency-bullets">${texts.map((text) => html`<li>${text}</li>`)}</ul>` : nothing;

/** Values with their labels. Those without a value are left out. */
export const lines = (...list: (Fact | false | undefined)[]): Markup => facts(list, { className: 'agency-lines' });

export const comments = (items: readonly PartnerMessage[] = []): Markup =>
  lines(...items.map(({ by, message }): Fact => [by === 'staff' ? 'K.X staff' : 'Partner', message]));

/** "Mar 5, 2027 · Doors 7:00 PM · Music 8:00 PM · Corner Cellar". */
export const whenAndWhere = ({ date, doorsTime, time, venue }: Partial<ShowFacts>): string =>
  joined(dayLabel(date), doorsTime && `Doors ${clockText(doorsTime)}`, time && `Music ${clockText(time)}`, venue);

export const showSummary = ({ date, time, venue, lineup }: Partial<ShowFacts>): string =>
  joined(dayLabel(date), clockText(time), venue, lineup);

/* ---- Texts and files to copy or download ---- */

const download = (hook: Markup, label: string): Markup =>
  cluster([button(label, { small: true, attributes: hook }), statusLine('', { attributes: html`data-asset-result` })], {
    className: 'agency-download',
  });

/** Downloads a private file from its path below `/workspace/agency`. */
export const receiptButton = (receiptPath: string, label: string): Markup =>
  download(html`data-agency-receipt="${receiptPath}"`, label);

/** Downloads approved artwork. With `preview` it is shown on the page. */
const assetButton = (id: string, label: string, { preview = false } = {}): Markup =>
  download(html`data-agency-asset="${id}" ${preview && html`data-asset-preview`}`, label);

/** Several files of one format are numbered. */
export const assetButtons = (assets: readonly ApprovedAsset[], { preview = false } = {}): Markup[] =>
  assets.map((asset) => {
    const alike = assets.filter(({ format }) => format === asset.format);
    const number = alike.length > 1 && ` · ${alike.indexOf(asset) + 1} of ${alike.length}`;
    return assetButton(asset.id, `${preview ? 'Preview' : 'Get'} ${spaced(asset.format)}${number || ''}`, { preview });
  });

/** A link that somebody typed. An unsafe address is shown as plain text. */
export const outsidePill = (address: string | undefined, label: string): Markup => {
  if (!address) return nothing;
  const link = outsideLink(address, label, 'pill small');
  return String(link).startsWith('<a') ? link : html`<span class="muted small">${label}: ${address}</span>`;
};

export const confirmationMarkup = (
  view: { event: { id: string } },
  { id, data, confirmation }: AgencyRecord<{ proof?: string }>,
): Markup =>
  data.proof || confirmation
    ? cluster([
        outsidePill(data.proof, 'Open confirmation link'),
        confirmation && receiptButton(showPath(view, path`confirmation/${id}`), `Download ${confirmation.name}`),
      ])
    : nothing;
