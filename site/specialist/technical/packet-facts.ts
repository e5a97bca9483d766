/** The packet's documents and production facts. */

import { area, consent, input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import { saidOnce } from '../../kit/parts/said-once.ts';
import {
  button,
  dotted,
  type Fact,
  facts,
  fold,
  formGrid,
  hint,
  isPhone,
  recordList,
  recordRow,
  section,
  stamp,
  table,
  toned,
} from '../../kit/parts.ts';
import { dayLabel, recordedLabel } from '../../kit/time/labels.ts';
import type { PacketDocument, ProductionFact, TechnicalPacket } from '../../records/technical-records.ts';
import { stateBadge } from '../../staffing/shared/work-tools.ts';
import { personChoices, personLabel } from '../shared/desk-words.ts';
import { documentField } from '../shared/private-documents.ts';
import { packetForm } from './technical-frame.ts';

const documentRow = (
  title: string,
  at: string,
  { name, href, source, owner, version, external }: PacketDocument,
  zone: string,
) =>
  recordRow({
    title,
    line: [
      source || 'Source not provided',
      `Owner ${personLabel(owner)}`,
      recordedLabel(at, zone),
      `Version ${external ? version : version.slice(0, 12) || 'Current'}`,
    ],
    actions: external
      ? outsideLink(href, 'Open supplied link', 'pill small')
      : button(`Download ${name}`, { small: true, attributes: html`data-tech-file="${href}"` }),
  });

const bandKinds = new Map([
  ['Input list', 'input-list'],
  ['Stage plot', 'stage-plot'],
]);

/** Whether the file that a band's fact is about has come. */
const isSupplied = ({ documents, files }: TechnicalPacket, { artistId, label }: ProductionFact): boolean => {
  const kind = bandKinds.get(label);
  return (
    documents.some((one) => one.artistId === artistId && one.kind === kind) ||
    files.some((one) => one.artistId === artistId && one.label.toLowerCase().includes(label.toLowerCase()))
  );
};

const uploadForm = ({ artists, artistId = '' }: TechnicalPacket): Markup =>
  packetForm(
    'attachment',
    '',
    [
      formGrid(
        [
          selectField(
            'artistId',
            'Share for',
            [['', 'Whole show'], ...artists.map(({ id, name }) => [id, name] as const)],
            artistId,
          ),
          input(
            'label',
            'Document label · use the same label for a replacement version',
            '',
            'text',
            html`required maxlength="120"`,
          ),
          input('source', 'Source / supplied by', '', 'text', html`required maxlength="300"`),
          documentField('document', 'PDF or image · up to 4 MB'),
        ],
        { columns: 3 },
      ),
      consent('confirmShare', 'Share this document with this show’s authorized technical crew'),
    ],
    'Upload private document',
  );

export const documentsSection = (packet: TechnicalPacket): Markup => {
  const { documents, files, event, canEdit } = packet;
  const rows = [
    ...documents.map((one) => documentRow(`${one.artist} · ${spaced(one.kind)}`, one.updated, one, event.timeZone)),
    ...files.map((one) => documentRow(one.label || one.name, one.at, one, event.timeZone)),
  ];
  return section(
    'Technical documents',
    [
      recordList(rows, { empty: 'No technical files have been explicitly shared with this show yet.' }),
      canEdit && fold('Upload a show-specific technical document', uploadForm(packet)),
    ],
    { line: `${rows.length} shared` },
  );
};

const statuses = { missing: 'Missing', requested: 'Requested / awaiting confirmation', confirmed: 'Confirmed' };

const factForm = (fact: ProductionFact, { people }: TechnicalPacket): Markup => {
  const { key, canonical, sourceHref, value, status, ownerId, due, source } = fact;
  return packetForm(
    'section',
    key,
    [
      canonical &&
        hint(
          html`This follows the saved source. ${sourceHref && html`<a href="${sourceHref}">Edit on source sheet</a>`}`,
        ),
      formGrid(
        [
          area('value', 'Details', value, canonical ? html`readonly` : html`maxlength="4000"`),
          selectField('status', 'Fact status', Object.entries(statuses), status),
          selectField('ownerId', 'Responsible person', personChoices(people), ownerId),
          input('due', 'Deadline · show time zone', due, 'date'),
          input('source', 'Source / who confirmed this', source, 'text', html`maxlength="300"`),
        ],
        { columns: 2 },
      ),
    ],
    'Save production detail',
  );
};

/** Who sees to a fact until when, and where it comes from. */
const particulars = (fact: ProductionFact, { event }: TechnicalPacket): (Fact | false)[] => {
  const { owner, due, dueSource, source, updated, updatedBy } = fact;
  const late = event.date && due > event.date && 'after show date; lead review required';
  return [
    ['Responsible', personLabel(owner)],
    ['Deadline', dayLabel(due, { empty: 'Not set · lead needs to assign one' }), due && dotted(dueSource, late)],
    ['Source', source || 'Not provided'],
    updated !== '' && ['Updated', html`${recordedLabel(updated, event.timeZone)} · ${personLabel(updatedBy)}`],
  ];
};

/** A fact's own words, and what is left to say of it beside what all have in common. */
const factWords = ({ value, changed }: ProductionFact, own: (Fact | false)[]): Markup => {
  const quiet = own.flatMap((fact) => (fact ? [html`${fact[0]} ${fact[1]}${fact[2] && html` (${fact[2]})`}`] : []));
  return html`<span class="${value ? 'as-typed' : 'muted'}">${value || 'Not provided yet.'}</span>${
    changed && html` <small>${toned('attention', 'Source changed · confirmation needs review.')}</small>`
  }${quiet.length > 0 && html` <small>${dotted(...quiet)}</small>`}`;
};

const editFold = (fact: ProductionFact, packet: TechnicalPacket): Value =>
  packet.canEdit && fold(html`Edit <span class="sr-only">${fact.label.toLowerCase()}</span>`, factForm(fact, packet));

const factRow = (fact: ProductionFact, own: (Fact | false)[], packet: TechnicalPacket): Markup =>
  recordRow({
    title: fact.label,
    line: factWords(fact, own),
    stamp: stateBadge(fact.status),
    more: editFold(fact, packet),
    attributes: html`data-id="${fact.key}"`,
  });

type Told = readonly [fact: ProductionFact, own: (Fact | false)[]];

/** One state for what a band has to hand in: its file may be there before somebody has looked at it. */
const bandFact = (fact: ProductionFact, own: (Fact | false)[], packet: TechnicalPacket): Markup => {
  const { key, status, value, changed } = fact;
  const supplied = isSupplied(packet, fact);
  const isNew = supplied && status === 'missing';
  const file = status !== 'missing' && (supplied ? 'Supplied · review the current file' : 'File missing');
  const isTold = value || changed || own.some(Boolean);
  return html`<div class="band-fact line-folds quiet" data-id="${key}">
    ${isNew ? stamp('ready', 'Supplied · review the current file') : stateBadge(status)}
    ${file && hint(file)}
    ${editFold(fact, packet)}
    ${isTold && html`<div>${factWords(fact, own)}</div>`}
  </div>`;
};

/** What the bands have to hand in: a line for each band, a column for each thing. */
const bandTable = (told: readonly Told[], packet: TechnicalPacket): Markup =>
  table<TechnicalPacket['artists'][number]>({
    label: 'Band advance',
    className: 'band-advance',
    columns: [
      { label: 'Band', cell: ({ name }) => html`${name}<span class="sr-only"> · advance</span>` },
      ...[...new Set(told.map(([{ label }]) => label))].map((label) => ({
        label,
        kind: 'text' as const,
        cell: ({ id }: TechnicalPacket['artists'][number]) =>
          told
            .filter(([fact]) => fact.artistId === id && fact.label === label)
            .map(([fact, own]) => bandFact(fact, own, packet)),
      })),
    ],
    rows: packet.artists.filter(({ id }) => told.some(([{ artistId }]) => artistId === id)),
  });

const urgency = Object.keys(statuses);

/** What is missing first. */
export const productionFacts = (packet: TechnicalPacket): Markup => {
  const { common, own, unless } = saidOnce(packet.sections.map((fact) => particulars(fact, packet)));
  const told = packet.sections.map((fact, at): Told => [fact, own[at] ?? []]);
  const ofShow = told
    .filter(([{ artistId }]) => !artistId)
    .toSorted(([one], [other]) => urgency.indexOf(one.status) - urgency.indexOf(other.status));
  const title = 'Production facts';
  const body = [
    common.length > 0 && html`<div class="common-facts">${unless && hint(unless)}${facts(common)}</div>`,
    bandTable(
      told.filter(([{ artistId }]) => artistId),
      packet,
    ),
    recordList(
      ofShow.map(([fact, own]) => factRow(fact, own, packet)),
      { className: 'told-rows in-columns' },
    ),
  ];
  if (!isPhone()) return section(title, body);
  const counts = urgency.map((state) => {
    const { length } = packet.sections.filter(({ status }) => status === state);
    return length > 0 && `${length} ${state}`;
  });
  return fold(html`<h2>${title}</h2>`, body, { line: counts, boxed: true, className: 'packet-part' });
};
