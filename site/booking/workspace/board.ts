/** A show's booking board: its five panels under one head. */
import { path } from '../../kit/answers.ts';
import { select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { sectionSwitch } from '../../kit/parts/section-switch.ts';
import {
  actions,
  button,
  cards,
  cluster,
  emptyLine,
  fold,
  hint,
  note,
  panel,
  recordList,
  recordRow,
  section,
  stamp,
} from '../../kit/parts.ts';
import { queryOf } from '../../kit/return-links.ts';
import { hiddenFields, smallLink, spaced } from '../../operations/shared/desk-words.ts';
import type { AdvanceReadiness, BookingBoard, LineupEntry, OfferListRow } from '../../records/booking-records.ts';
import {
  badge,
  boardHref,
  bookingForm,
  bookingHead,
  home,
  morePages,
  searchForm,
  showRoute,
} from './booking-markup.ts';
import { comparePanel, holdsPanel } from './holds-panel.ts';
import { scheduleRows } from './summaries.ts';

const offerRow = (show: string, row: OfferListRow): Markup =>
  recordRow({
    title: row.name,
    line: [
      `Version ${row.versionNumber ?? 'not sent'} / ${spaced(row.termsBasis)}`,
      row.deadline ? `Respond by ${row.deadline}` : 'No response deadline recorded',
      row.publicState || row.warning,
    ],
    stamp: cluster([badge(row.status), badge(row.slot)]),
    actions: !row.legacy && smallLink(home + path`/${show}/offer/${row.id}`, 'Open exact offer'),
    body: [
      row.amendment && stamp('pending', 'Amendment awaiting response'),
      row.legacy && hint('Use the roster editor below to link this legacy entry.'),
    ],
    attributes: html`data-id="${row.id}"`,
  });

const offersPanel = ({ event, q, offers }: BookingBoard, hash: string, rosterTools: Value): Value => [
  section('Offers', [
    searchForm('Find artist, slot or status', q, 'Search offers', { panel: 'offers' }),
    recordList(
      offers.items.map((row) => offerRow(event.id, row)),
      { empty: q ? 'No artists match this filter.' : 'No artist entries yet. Use the roster below to add them.' },
    ),
    morePages(hash, offers),
  ]),
  rosterTools && fold('Add artists / existing roster and confirmation tools', rosterTools, { boxed: true }),
];

const localities = [
  ['not_recorded', 'Not recorded'],
  ['local', 'Local'],
  ['touring', 'Touring'],
] as const;

const lineupEntry = (entries: LineupEntry[], entry: LineupEntry, mayMove: boolean): Markup => {
  const { id, name, status = 'confirmed', publicState, locality } = entry;
  const move = (way: string, label: string, end: number) =>
    button(label, {
      ...{ submit: true, small: true, name: way, value: id, disabled: entries.at(end) === entry },
      attributes: html`aria-label="Move ${name} ${way}"`,
    });
  return html`<li data-id="${id}">
    ${hiddenFields({ ids: id })}
    <div class="stack tight">
      <strong>${name}</strong>
      ${cluster([badge(status), hint(publicState || 'Public announcement stays separate')])}
    </div>
    ${select(`locality.${id}`, 'Local / touring', localities, locality)}
    ${mayMove && actions([move('earlier', 'Earlier', 0), move('later', 'Later', -1)])}
  </li>`;
};

const lineupPanel = ({
  event,
  rights,
  revision,
  schedule,
  confirmed,
  lineupOrder: entries = confirmed,
}: BookingBoard) =>
  html`<div class="booking-columns">
    ${section(
      'Canonical lineup',
      entries.length
        ? bookingForm('lineup', {
            ...{ route: `${showRoute(event.id)}/lineup`, hidden: { projectRevision: revision } },
            // Enter in a field presses a form's first button, which must not be one that moves an artist.
            body: html`<button hidden></button><ol class="booking-lineup">${entries.map((entry) => lineupEntry(entries, entry, rights.edit))}</ol>`,
            button: 'Save order & local / touring labels',
          })
        : emptyLine('No lineup entries yet.'),
      {
        line: 'Acceptance by an authorized artist representative confirms the slot. Public announcement stays separate.',
      },
    )}
    ${panel(`Run of show / ${event.timeZone || 'zone not recorded'}`, [
      scheduleRows(schedule.entries),
      schedule.conflicts.map((line) => note('error', line)),
      schedule.gaps.map((line) => hint(line)),
      actions(smallLink(path`#/operations/${event.id}/schedule`, 'Edit the live run of show')),
    ])}
  </div>`;

const readinessCard = (show: string, { id, name, shared, expired, requests }: AdvanceReadiness): Markup => {
  const packet = expired ? stamp('stale', 'Packet expired') : stamp('current', 'Packet shared');
  const accepted = requests.filter(({ status }) => status === 'accepted').length;
  return panel(
    name,
    [
      cluster(shared ? packet : stamp('draft', 'Not shared')),
      html`<p>${accepted} / ${requests.length} requested items accepted</p>`,
      actions(smallLink(home + path`/${show}/advance/${id}`, 'Open this artist’s advance')),
    ],
    { level: 3 },
  );
};

const readinessPanel = ({ event, advance }: BookingBoard): Markup =>
  section(
    'Advance readiness',
    advance.length
      ? cards(advance.map((artist) => readinessCard(event.id, artist)))
      : emptyLine('Confirm the artist before preparing an advance.'),
    { line: 'Only deliberately approved instructions are shared. Blank fields remain unconfirmed.' },
  );

/** `rosterTools` is the lineup panel of the operations desk, for those who may use it. */
export const boardPage = (board: BookingBoard, hash: string, rosterTools: Value): Value => {
  const { event } = board;
  const query = queryOf(hash);
  const chosen = query.get('panel') || 'holds';
  const panels = [
    { key: 'holds', label: 'Holds', draw: () => holdsPanel(board, query.get('hold')) },
    { key: 'compare', label: 'Compare dates', draw: comparePanel },
    { key: 'offers', label: 'Offers', draw: () => offersPanel(board, hash, rosterTools) },
    { key: 'confirmed', label: 'Confirmed lineup', draw: lineupPanel },
    { key: 'advance', label: 'Advance readiness', draw: readinessPanel },
  ];
  return [
    bookingHead(event.title, event),
    html`<div class="stack tight">
      ${sectionSwitch(
        panels.map(({ key, label }) => ({ href: boardHref(event.id, key), label, current: key === chosen })),
        { tabs: 'Booking sections', selector: 'Booking section', attributes: html`data-booking-panel` },
      )}
      ${fold(
        'Related show work',
        actions([
          smallLink(path`#/work/show/${event.id}/sheet`, 'Show Sheet'),
          smallLink(path`#/production/${event.id}`, 'Phases'),
          smallLink(path`#/work/show/${event.id}/tasks`, 'Work'),
        ]),
        { className: 'booking-related' },
      )}
    </div>`,
    (panels.find(({ key }) => key === chosen)?.draw ?? readinessPanel)(board),
  ];
};
