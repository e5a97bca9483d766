/** The shows whose door the member may work, with a search. */
import { countPending, lockedNote, unlockForm } from '../../door-offline/copy-controls.ts';
import type { DoorFile } from '../../door-offline/copy-store.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { narrow } from '../../kit/forms/narrow.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { button, dotted, emptyLine, fold, hint, recordList, recordRow, section } from '../../kit/parts.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { DoorShow, DoorShowList } from '../../records/door-records.ts';

/**
 * Compares the exact wording of the reason. If that wording changes, an ended show moves to
 * 'Unavailable' and loses its pointer to past entry.
 */
const hasEnded = ({ reason }: DoorShow): boolean =>
  ['Door window ended', 'No confirmed after-midnight hours'].includes(reason);

/** A show is listed in the first group that matches. */
const groups: [heading: string, fits: (show: DoorShow) => boolean][] = [
  ['Open for check-in', ({ open }) => open],
  ['Upcoming', ({ reason }) => reason === 'Not show day'],
  ['Ended', hasEnded],
  ['Unavailable', () => true],
];

/**
 * Each show is compared with the first group that fits, so it appears once: an open show whose
 * reason is 'Not show day' stands only under 'Open for check-in'. The last group takes whatever is
 * left, and a group without shows is not drawn.
 */
export const doorShowGroups = (shows: readonly DoorShow[], card: (show: DoorShow) => Markup): Markup =>
  html`${groups.map((group) => {
    const own = shows.filter((show) => groups.find(([, fits]) => fits(show)) === group);
    return own.length > 0 && section(group[0], recordList(own.map(card)), { attributes: html`data-door-group` });
  })}`;

/**
 * An open show gets the button, an ended one the way to past entry, and the others no action.
 */
const showCard = (show: DoorShow, canCorrect: boolean): Markup => {
  const { id, title, date, venue, timeZone, reason, assigned, open } = show;
  const day = dayLabel(date);
  const past = canCorrect
    ? html`<a href="#/admin/members">Open attendance review</a>`
    : hint('Ask your show lead or attendance reviewer about past entry.');
  // The search text holds the date both as recorded and as labelled, so either spelling can be
  // found. It is lower-cased here and read back by filterShows.
  return recordRow({
    title: html`<h3>${title}</h3>`,
    line: html`${day} · ${venue}<br><small>${dotted(eventLocalTimeLabel(timeZone), reason, assigned && 'Assigned to u')}</small>`,
    actions: open
      ? button(`Open door for ${title} — ${day}, ${venue}`, {
          kind: 'primary',
          attributes: html`data-door-open="${id}"`,
        })
      : hasEnded(show) && past,
    className: 'door-show',
    attributes: html`data-door-search="${`${title} ${date} ${day} ${venue}`.toLowerCase()}"`,
  });
};

/**
 * The filter only fills the search field here, and all shows are drawn. filterShows has to run on
 * the drawn list to narrow it. The fold for unlocking starts open if a copy still has pending
 * entries.
 */
export const showList = (
  { shows, canCorrect }: DoorShowList,
  filter: string,
  files: readonly DoorFile[],
): Markup => html`
  ${lockedNote(files)}
  <p>Choose the show. Confirm its date and venue before recording anyone.</p>
  ${input('show', 'Find a show', filter, 'search', html`placeholder="Show, date or venue" autocomplete="off" data-door-filter`)}
  <div class="stack loose" data-door-shows>${doorShowGroups(shows, (show) => showCard(show, canCorrect))}</div>
  ${emptyLine('No matching shows with Door access.', { attributes: html`data-door-empty ${shows.length > 0 && html`hidden`}` })}
  ${files.length > 0 && fold(`Unlock an existing encrypted copy (${files.length})`, unlockForm(files), { boxed: true, open: countPending(files) > 0 })}`;

export const filterShows = (station: HTMLElement, filter: string): void => {
  const all = (hook: string) => station.querySelectorAll<HTMLElement>(hook);
  const isAny = narrow(all('[data-door-search]'), filter, ({ dataset }) => dataset.doorSearch);
  // Runs after the cards were narrowed, because a group stays visible only while it has a card
  // that is not hidden.
  for (const group of all('[data-door-group]')) group.hidden = !group.querySelector('[data-door-search]:not([hidden])');
  for (const line of all('[data-door-empty]')) line.hidden = isAny;
};
