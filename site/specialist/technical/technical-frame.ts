/** The frame of the technical pages, the list of technical shifts, and the layout of the packet's forms. */
import { path } from '../../kit/answers.ts';
import { input, selectField, sentByButton } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import { searchBar } from '../../kit/parts/search-bar.ts';
import { tryAgain } from '../../kit/parts/try-again.ts';
import {
  deskHead,
  fold,
  formFrame,
  linkButton,
  recordList,
  recordRow,
  submitButton,
  type Tab,
  tabs,
  workSpace,
} from '../../kit/parts.ts';
import { empty } from '../../kit/small-markup.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { ProductionFact, TechnicalPacket, TechnicalShiftList } from '../../records/technical-records.ts';
import { stateBadge } from '../../staffing/shared/work-tools.ts';
import { personChoices, personLabel, timeLabel } from '../shared/desk-words.ts';

/**
 * The checks run in order and the first match ends the search, so a packet gets at most one extra
 * tab. An artist id goes before `manage`, and `manage` before duty: a manager whose packet carries
 * an `artistId` gets Band advance and not the Show Sheet.
 */
const wayOn = ({ artistId, manage, shifts, event }: TechnicalPacket): Tab[] => {
  if (artistId) return [{ href: path`#/band-workspace/${artistId}/advance`, label: 'Band advance' }];
  if (manage) return [{ href: path`#/work/show/${event.id}/sheet`, label: 'Show Sheet' }];
  // Offered or accepted shifts do not count as duty. With no shifts at all `some` gives false, so
  // the list of extra tabs stays empty.
  const isOnDuty = shifts.some(({ status }) => status === 'confirmed' || status === 'attended');
  return isOnDuty ? [{ href: path`#/show-day/${event.id}`, label: 'Show Day' }] : [];
};

/**
 * The packet is optional because the shift list and the failure page use the same frame. Without
 * it, Technical shifts is the current tab and the mark `data-print-alone` is left out.
 */
export const technicalSpace = (body: Value, packet?: TechnicalPacket): Markup => {
  const ways = [
    { href: '#/work/home', label: 'My work' },
    { href: '#/work/technical', label: 'Technical shifts', current: !packet },
    ...(packet ? wayOn(packet) : []),
  ];
  return workSpace(
    [tabs('Technical work', ways, { level: 2, className: 'screen-only', attributes: html`data-specialist-nav` }), body],
    {
      className: 'technical',
      attributes: html`data-technical-packet data-compact-specialist ${packet && html`data-print-alone`}`,
    },
  );
};

/**
 * No packet is passed on, since none could be read, so the tabs are those of the shift list.
 */
export const failedPage = (failure: unknown): Markup =>
  technicalSpace([deskHead({ title: 'Technical packet' }), tryAgain(failure, html`data-tech-retry`)]);

export const shiftList = ({ q, history, page, hasMore, items }: TechnicalShiftList): Markup => {
  // The select field compares strings, so the boolean becomes the same '1' or '0' that the options
  // use as keys. The pager's address carries this value too, and all three have to change
  // together.
  const view = history ? '1' : '0';
  const rows = items.map(({ title, cancelled, status, date, venue, role, call, out, timeZone, href }, at) => {
    // The label goes by position and compares no dates: it needs the first item of page one in the
    // upcoming view. On page two, or among completed shifts, no row gets it.
    const isNext = at === 0 && page === 1 && !history;
    return recordRow({
      title,
      line: [
        isNext && 'Next confirmed technical shift',
        `${dayLabel(date)} / ${venue}`,
        spaced(role),
        `Call ${timeLabel(call)} – ${timeLabel(out)} / ${eventLocalTimeLabel(timeZone)}`,
      ],
      stamp: stateBadge(cancelled ? 'cancelled' : status),
      actions: linkButton(href, 'Open technical packet', { small: true }),
    });
  });
  // A search without results and a list that is empty by itself need different advice, so the text
  // depends on whether `q` has content.
  const none = q
    ? empty('No matching shifts', 'Clear your search to see other assignments.')
    : empty(
        'No confirmed technical shifts',
        'An offered or accepted role needs lead confirmation before its technical packet opens.',
      );
  const search = searchBar({
    attributes: html`data-tech-filter`,
    search: input('q', 'Find a technical shift', q, 'search'),
    filters: selectField('history', 'View', Object.entries({ 0: 'Upcoming / active', 1: 'Completed' }), view),
    apply: 'Apply',
  });
  // `URLSearchParams` encodes the search text, so that a query such as "a&b" stays one value
  // (`q=a%26b`). The page is not part of this address; the pager gets it separately, and both view
  // and search survive paging.
  const hash = `#/work/technical?${new URLSearchParams({ history: view, q })}`;
  return technicalSpace([
    deskHead({ title: 'Technical shifts' }),
    fold('Find a shift', search, { open: Boolean(q) || history }),
    rows.length ? recordList(rows) : none,
    pager({ hash, page, more: hasMore, previous: 'Previous page', next: 'Next page' }),
  ]);
};

/** The present person, or nobody, is always in the list, so that the first one is not chosen by accident. */
export const personField = (
  name: string,
  label: string,
  people: TechnicalPacket['people'],
  { chosen = '', person }: { chosen?: string | undefined; person: ProductionFact['owner'] },
): Markup => {
  // When `chosen` is 'p7' and nobody in `people` has that id, the list starts with 'p7' under the
  // label of `person`. When the id is found, nothing is added, which avoids a double entry.
  const present = people.some(({ id }) => id === chosen) ? [] : [[chosen, personLabel(person)] as const];
  return selectField(name, label, [...present, ...personChoices(people)], chosen);
};

/** `about` is the id of the fact, shift or update. */
export const packetForm = (kind: string, about: string, body: Value, label: string): Markup =>
  formFrame({
    body,
    actions: submitButton(label),
    attributes: html`data-tech-action="${kind}" data-key="${kind}:${about}" data-about="${about}" data-unsaved-question="Leave these unsaved technical edits?" ${sentByButton}`,
  });
