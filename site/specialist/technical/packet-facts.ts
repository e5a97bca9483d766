/** The packet's documents and production facts. */

import { preselected } from '../../kit/forms/decisions.ts';
import { area, consent, input, selectField } from '../../kit/forms/form-controls.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import {
  asTyped,
  button,
  cards,
  dotted,
  facts,
  fold,
  formGrid,
  hint,
  note,
  recordList,
  recordRow,
  section,
} from '../../kit/parts.ts';
import { dayLabel, recordedLabel } from '../../kit/time/labels.ts';
import type { PacketDocument, ProductionFact, TechnicalPacket } from '../../records/technical-records.ts';
import { stateBadge } from '../../staffing/shared/work-tools.ts';
import { personLabel } from '../shared/desk-words.ts';
import { documentField } from '../shared/private-documents.ts';
import { packetForm, personField } from './technical-frame.ts';

/**
 * Draws band documents and uploaded files alike; the caller passes title and time because the two
 * records name them differently. An external document shows its version in full, another one only
 * the first 12 characters, and a missing version reads "Current". The download button carries the
 * address in `data-tech-file`, which `press` in the technical screen reads.
 */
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
      `Version ${(external ? version : version?.slice(0, 12)) || 'Current'}`,
    ],
    actions: external
      ? outsideLink(href, 'Open supplied link', 'pill small')
      : button(`Download ${name}`, { small: true, attributes: html`data-tech-file="${href}"` }),
  });

/**
 * Each kind of document, with the last part of the key of the production fact that tells who owes
 * it.
 */
const bandKinds = [
  ['input-list', 'input'],
  ['stage-plot', 'stage'],
] as const;

/**
 * Gives one line for each kind in `bandKinds`, so a band's missing papers show up with the person
 * responsible and the deadline.
 */
const supplies = ({ documents, files, sections }: TechnicalPacket, band: string): Markup[] =>
  bandKinds.map(([kind, fact]) => {
    // A document must match band and kind exactly. An uploaded file has no kind here, so its label
    // decides: "Input list v2" contains "input list" and counts as `input-list`. A file shared for
    // the whole show has no band's id and does not count for a band.
    const isSupplied =
      documents.some((one) => one.artistId === band && one.kind === kind) ||
      files.some(({ artistId, label }) => artistId === band && label?.toLowerCase().includes(kind.replace('-', ' ')));
    // The fact for band `hinge` and its input list has the key `band:hinge:input`. If there is no
    // such fact, the empty object leaves owner and deadline undefined, and the line below still
    // reads properly.
    const { owner, due } = sections.find(({ key }) => key === `band:${band}:${fact}`) ?? {};
    const state = isSupplied
      ? 'Supplied · review the current file'
      : `Missing · ${personLabel(owner)} · due ${dayLabel(due, { empty: 'not assigned' })}`;
    return html`<span class="toned" data-tone="${isSupplied ? 'good' : 'attention'}">${kind} · ${state}</span><br>`;
  });

/**
 * The packet's own artist is preselected; a packet of the whole show has none and falls back to
 * the empty value, "Whole show". The field names are part of the request: the sender in the
 * technical screen replaces `document` with the file's name and content and reads `confirmShare`
 * as a tick.
 */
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
  const { documents, files, artists, event, canEdit } = packet;
  // Documents come before uploaded files, and the count in the section's line covers both. A file
  // without a label is listed under its file name.
  const rows = [
    ...documents.map((one) => documentRow(`${one.artist} · ${spaced(one.kind)}`, one.updated, one, event.timeZone)),
    ...files.map((one) => documentRow(one.label || one.name, one.at, one, event.timeZone)),
  ];
  return section(
    'Technical documents',
    [
      recordList(rows, { empty: 'No technical files have been explicitly shared with this show yet.' }),
      facts(artists.map(({ id, name }) => [name, supplies(packet, id)])),
      canEdit && fold('Upload a show-specific technical document', uploadForm(packet)),
    ],
    { line: `${rows.length} shared` },
  );
};

/**
 * The keys are the values sent as `status`; the words are only for the select field.
 */
const statuses = { missing: 'Missing', requested: 'Requested / awaiting confirmation', confirmed: 'Confirmed' };

/**
 * For a fact that follows a saved source, the details are read-only and a link leads to the
 * source, if there is one. Status, person, deadline and source stay editable. Read-only text is
 * still submitted with the form, which a disabled field would not be.
 */
const factForm = (fact: ProductionFact, { people }: TechnicalPacket): Markup => {
  const { key, canonical, sourceHref, value, status, owner, ownerId, due, source } = fact;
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
          area(
            'value',
            'Details',
            value,
            canonical ? html`readonly` : html`maxlength="4000" ${chooses('status', 'requested', 'missing')}`,
          ),
          selectField('status', 'Fact status', Object.entries(statuses), status, { attributes: preselected }),
          personField('ownerId', 'Responsible person', people, { chosen: ownerId, person: owner }),
          input('due', 'Deadline · show time zone', due, 'date'),
          input('source', 'Source / who confirmed this', source, 'text', html`maxlength="300"`),
        ],
        { columns: 2 },
      ),
    ],
    'Save production detail',
  );
};

/**
 * Shows one fact with its state, and the form for it only to those who can edit. Deadline and show
 * date are compared as text, which works because dates such as `2027-01-09` and `2027-01-08` sort
 * by time: that deadline is after the show and gets the extra remark. Without a deadline the
 * remark and its source are left out.
 */
const factRow = (fact: ProductionFact, packet: TechnicalPacket): Markup => {
  const { label, status, value, changed, owner, due, dueSource, source, updated, updatedBy } = fact;
  const { date, timeZone } = packet.event;
  return recordRow({
    title: label,
    stamp: stateBadge(status),
    body: [
      asTyped(value || 'Not provided yet.'),
      changed && note('warning', 'Source changed · confirmation needs review.'),
      facts([
        ['Responsible', personLabel(owner)],
        [
          'Deadline',
          dayLabel(due, { empty: 'Not set · lead needs to assign one' }),
          due && dotted(dueSource, date && due > date && 'after show date; lead review required'),
        ],
        ['Source', source || 'Not provided'],
        Boolean(updated) && ['Updated', html`${recordedLabel(updated, timeZone)} · ${personLabel(updatedBy)}`],
      ]),
      packet.canEdit && fold(`Edit ${label.toLowerCase()}`, factForm(fact, packet)),
    ],
    attributes: html`data-id="${fact.key}"`,
  });
};

/**
 * Splits the facts into those of the show and those of each artist. A fact is drawn only if its
 * `artistId` is undefined or belongs to one of `packet.artists`.
 */
export const factSections = (packet: TechnicalPacket): Value => {
  // Called without a band, this compares with `undefined` strictly, so a fact whose `artistId` is
  // null or an empty string would not count as the show's own.
  const of = (band?: string) =>
    packet.sections.filter(({ artistId }) => artistId === band).map((fact) => factRow(fact, packet));
  // Without facts of its own the show gets no section, whereas each artist gets a card even if its
  // list is empty.
  return [
    of().length > 0 && section('Production facts', recordList(of())),
    cards(packet.artists.map(({ id, name }) => section(`${name} · advance`, recordList(of(id))))),
  ];
};
