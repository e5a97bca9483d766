/** The board's panels about the artists: their offers, their running order and their advance. */
import { path } from '../../kit/answers.ts';
import { hiddenFields, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import {
  actions,
  badge,
  button,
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
  toned,
} from '../../kit/parts.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { smallLink } from '../../operations/shared/desk-words.ts';
import type { AdvanceReadiness, BookingBoard, LineupEntry, OfferListRow } from '../../records/booking-records.ts';
import { bookingForm, home, morePages, searchForm, showRoute } from './booking-markup.ts';
import { scheduleRows } from './summaries.ts';

/**
 * A legacy entry gets a hint to use the roster editor in place of the link to its offer. The
 * version uses `??`, so a number 0 would be shown as such, while null or undefined reads “not
 * sent”. The public state wins over the warning when both are present.
 */
const offerRow = (show: string, row: OfferListRow): Markup =>
  recordRow({
    title: row.name,
    line: [
      row.amendment && toned('waiting', 'Amendment awaiting response'),
      `Version ${row.versionNumber ?? 'not sent'} / ${spaced(row.termsBasis)}`,
      row.deadline ? `Respond by ${row.deadline}` : 'No response deadline recorded',
      row.publicState || row.warning,
      row.legacy && 'Use the roster editor below to link this legacy entry.',
    ],
    stamp: [badge(row.status), badge(row.slot)],
    onward: !row.legacy && smallLink(home + path`/${show}/offer/${row.id}`, 'Open exact offer'),
    attributes: html`data-id="${row.id}"`,
  });

/**
 * The search form carries `panel: 'offers'` as a hidden field, because the board falls back to the
 * holds when no panel is named. The empty text depends on `q`: a filter without matches must not
 * read as if the show had no artists. `rosterTools` is false for members who may not edit, and the
 * fold is then left out.
 */
export const offersPanel = ({ q, offers }: BookingBoard, show: string, hash: string, rosterTools: Value): Value => [
  section('Offers', [
    searchForm('Find artist, slot or status', q, 'Search offers', { panel: 'offers' }),
    recordList(
      offers.items.map((row) => offerRow(show, row)),
      {
        empty: q ? 'No artists match this filter.' : 'No artist entries yet. Use the roster below to add them.',
      },
    ),
    morePages(hash, offers),
  ]),
  rosterTools && fold('Add artists / existing roster and confirmation tools', rosterTools, { boxed: true }),
];

/**
 * Pairs of the value that is sent and the label that is shown. `as const` keeps each one a pair;
 * without it TypeScript would widen the list to plain arrays of strings.
 */
const localities = [
  ['not_recorded', 'Not recorded'],
  ['local', 'Local'],
  ['touring', 'Touring'],
] as const;

/**
 * Each row carries its id in a hidden `ids` field. Form data keeps the order of the document, so
 * rows A, B and C send `ids` as A, B, C, which tells the server the order that was on the screen.
 */
const lineupEntry = (entries: LineupEntry[], entry: LineupEntry, mayMove: boolean): Markup => {
  const { id, name, status = 'confirmed', publicState, locality } = entry;
  // The button submits the form with its direction as name and the artist's id as value, so
  // “Later” on row B stands for `later=B`. It is disabled when the entry already stands at that
  // end: `at(0)` is the first and `at(-1)` the last. The comparison is by identity, so `entry`
  // must come from this same `entries` array. A lineup of one has both buttons disabled.
  const move = (way: string, label: string, end: number) =>
    button(label, {
      submit: true,
      small: true,
      name: way,
      value: id,
      disabled: entries.at(end) === entry,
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

/**
 * Without a `lineupOrder` the confirmed artists are listed in their own order. That default
 * replaces undefined but not null, which is why the board passes its data through `withoutNull`
 * before calling this. The hidden `projectRevision` tells the server on which state the new order
 * was based.
 */
export const lineupPanel = (
  { event, rights, revision, schedule, confirmed, lineupOrder: entries = confirmed }: BookingBoard,
  show: string,
) =>
  html`<div class="booking-columns">
    ${section(
      'Canonical lineup',
      entries.length
        ? bookingForm('lineup', {
            route: `${showRoute(show)}/lineup`,
            hidden: { projectRevision: revision },
            // Enter presses a form's first button, so the first one does nothing. Otherwise an artist would be moved.
            body: html`<button hidden></button><ol class="booking-lineup">${entries.map((entry) => lineupEntry(entries, entry, rights.edit))}</ol>`,
            button: 'Save order & local / touring labels',
          })
        : emptyLine('No lineup entries yet.'),
      {
        line: 'Acceptance by an authorized artist representative confirms the slot. Public announcement stays separate.',
      },
    )}
    ${panel(`Run of show / ${event.timeZone ? eventLocalTimeLabel(event.timeZone) : 'zone not recorded'}`, [
      scheduleRows(schedule.entries),
      schedule.conflicts.map((line) => note('error', line)),
      schedule.gaps.map((line) => hint(line)),
      actions(smallLink(path`#/operations/${show}/schedule`, 'Edit the live run of show')),
    ])}
  </div>`;

/**
 * With five requests of which two are accepted the line reads “2 / 5 requested items accepted”. An
 * artist without requests shows “0 / 0”.
 */
const readinessRow = (show: string, { id, name, shared, expired, requests }: AdvanceReadiness): Markup => {
  // Chosen before it is known whether anything was shared. The row uses it when `shared` is set,
  // so an unshared packet reads “Not shared” even if `expired` is true.
  const packet = expired ? stamp('stale', 'Packet expired') : stamp('current', 'Packet shared');
  const accepted = requests.filter(({ status }) => status === 'accepted').length;
  return recordRow({
    title: html`<h3>${name}</h3>`,
    line: `${accepted} / ${requests.length} requested items accepted`,
    stamp: shared ? packet : stamp('draft', 'Not shared'),
    onward: smallLink(home + path`/${show}/advance/${id}`, 'Open this artist’s advance'),
  });
};

export const readinessPanel = ({ advance }: BookingBoard, show: string): Markup =>
  section(
    'Advance readiness',
    recordList(
      advance.map((artist) => readinessRow(show, artist)),
      { empty: 'Confirm the artist before preparing an advance.', columns: true },
    ),
    { line: 'Only deliberately approved instructions are shared. Blank fields remain unconfirmed.' },
  );
