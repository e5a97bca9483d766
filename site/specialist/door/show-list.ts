/** The shows whose door somebody may work, and finding one among them. */
import { countPending, lockedNote, unlockForm } from '../../door-offline/copy-controls.ts';
import type { DoorFile } from '../../door-offline/copy-store.ts';
import { path } from '../../kit/answers.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { narrow } from '../../kit/forms/narrow.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { longList } from '../../kit/parts/long-list.ts';
import { button, emptyLine, fold, hint, linkButton, note, recordList, recordRow, section } from '../../kit/parts.ts';
import { empty } from '../../kit/small-markup.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { sceneZone } from '../../kit/time/scene-clock.ts';
import type { DoorShow, DoorShowList } from '../../records/door-records.ts';

const hasEnded = ({ reason }: DoorShow): boolean =>
  ['Door window ended', 'No confirmed after-midnight hours'].includes(reason);

const isComing = ({ open, reason }: DoorShow): boolean => !open && reason === 'Not show day';

/** A show stands in the first that fits. Those that have nothing to be done yet come after those that have. */
const groups: [heading: string, fits: (show: DoorShow) => boolean][] = [
  ['Open for check-in', ({ open }) => open],
  ['Ended', hasEnded],
  ['Upcoming', isComing],
  ['Unavailable', () => true],
];

const listOf = (rows: Markup[], fits: (show: DoorShow) => boolean): Markup => {
  if (fits === hasEnded) return recordList(rows, { className: 'whole-rows' });
  if (fits !== isComing) return recordList(rows, { className: 'one-button' });
  return longList(recordList(rows, { className: 'one-button long-list' }), rows.length, 'Show all');
};

export const doorShowGroups = (shows: readonly DoorShow[], row: (show: DoorShow) => Markup): Markup =>
  html`${groups.map((group) => {
    const [heading, fits] = group;
    const own = shows.filter((show) => groups.find(([, fitsShow]) => fitsShow(show)) === group);
    return own.length > 0 && section(heading, listOf(own.map(row), fits), { attributes: html`data-door-group` });
  })}`;

/** The heading above a show says why its door is open, or not yet. */
const saidByGroup = ({ open, reason }: DoorShow): boolean => open || reason === 'Not show day';

/** Where a reviewer takes back what was recorded by mistake. */
export const entriesHref = (show: string): string => path`#/work/participation?type=verified_entry&eventId=${show}`;

const showRow = (show: DoorShow, canCorrect: boolean): Markup => {
  const { id, title, date, venue, timeZone, reason, assigned, open } = show;
  const day = dayLabel(date);
  const past = canCorrect
    ? linkButton(entriesHref(id), 'Open attendance review', { small: true })
    : hint('Ask your show lead or attendance reviewer about past entry.');
  const opener = button(html`Open door <span class="sr-only">for ${title} — ${day}, ${venue}</span>`, {
    kind: 'primary',
    attributes: html`data-door-open="${id}"`,
  });
  return recordRow({
    title: html`<h3>${title}</h3>`,
    line: [
      day,
      html`<span>${venue}</span>`,
      timeZone && timeZone !== sceneZone && eventLocalTimeLabel(timeZone),
      !saidByGroup(show) && reason,
      assigned && 'Assigned to u',
    ],
    actions: open ? opener : hasEnded(show) && past,
    className: open ? 'door-show is-open' : 'door-show',
    attributes: html`data-door-search="${`${title} ${date} ${day} ${venue}`.toLowerCase()}"`,
  });
};

/** So few are seen at a glance. */
const worthSearching = 6;

const unlockFold = (files: readonly DoorFile[], open = false): Value =>
  files.length > 0 &&
  fold(`Unlock an existing encrypted copy (${files.length})`, unlockForm(files), { boxed: true, open });

const noneFound = 'No matching shows with Door access.';

const clearSearch = button('Clear search', { attributes: html`data-door-whole` });

export const showList = (
  { shows, canCorrect }: DoorShowList,
  filter: string,
  files: readonly DoorFile[],
): Markup => html`
  ${lockedNote(files, 'below')}
  <p class="hint door-advice">Choose the show. Confirm its date and venue before recording anyone.</p>
  ${
    shows.length >= worthSearching &&
    input(
      'show',
      'Find a show',
      filter,
      'search',
      html`placeholder="Show, date or venue" autocomplete="off" data-door-filter`,
    )
  }
  <div class="stack loose" data-door-shows>${doorShowGroups(shows, (show) => showRow(show, canCorrect))}</div>
  ${shows.length ? html`<div data-door-empty hidden>${empty(noneFound, 'Try a different search.', clearSearch)}</div>` : emptyLine(noneFound)}
  ${unlockFold(files, countPending(files) > 0)}`;

/** Which doors are open only the server knows. */
export const listWithoutLine = (files: readonly DoorFile[]): Markup => html`
  ${note('warning', html`<p>A door can be opened once the connection is back.</p>`, {
    title: 'No connection.',
    actions: button('Try again', { attributes: html`data-door-retry` }),
    attributes: html`data-door-cut-off`,
  })}
  ${unlockFold(files, true)}`;

export const filterShows = (station: HTMLElement, filter: string): void => {
  const all = (hook: string) => station.querySelectorAll<HTMLElement>(hook);
  const isAny = narrow(all('[data-door-search]'), filter, ({ dataset }) => dataset.doorSearch);
  for (const group of all('[data-door-group]')) group.hidden = !group.querySelector('[data-door-search]:not([hidden])');
  for (const line of all('[data-door-empty]')) line.hidden = isAny;
};
