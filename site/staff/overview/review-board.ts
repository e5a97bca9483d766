/** The board of the review queues with its meter, and the cards of the other tools. New counts are updated in place. */

import { html, type Markup, nothing } from '../../kit/markup.ts';
import { setText } from '../../kit/page/set-text.ts';
import { section } from '../../kit/parts.ts';
import { type StaffSection, sectionGroups, sectionRoute } from '../staff-sections.ts';

type Counts = Record<string, unknown> | undefined;

/**
 * Counts arrive untyped, so each is forced to a whole number from zero up: '3.9' gives 3, -1 gives
 * 0, and undefined or text that is no number gives NaN and then 0.
 */
const whole = (value: unknown): number => Math.max(0, Math.trunc(Number(value)) || 0);

/**
 * The inbox counts open messages where that number is given and falls back to `inbox` otherwise.
 * `??` keeps an `openInbox` of 0, which `||` would replace by the fallback.
 */
const workIn = (key: string, counts: Counts): number =>
  whole(key === 'inbox' ? (counts?.openInbox ?? counts?.inbox) : counts?.[key]);

/**
 * The single calculation behind both the first drawing and the live update, so they cannot
 * disagree. Credit corrections are treated as part of the inbox: 5 credits with 2 open messages
 * give 2, and without an inbox lane they give 0.
 */
export const staffQueueProgress = (keys: readonly string[], counts: Counts) => {
  const work = keys.map((key) => workIn(key, counts));
  const credits = Math.min(workIn('inbox', counts), whole(counts?.openCredits ?? counts?.credits));
  return {
    open: work.reduce((sum, count) => sum + count, 0),
    clear: work.filter((count) => !count).length,
    total: keys.length,
    credits: keys.includes('inbox') ? credits : 0,
  };
};

/**
 * Queues without an entry here say "pending".
 */
const waitingWords: Record<string, string> = { accounts: 'ready', inbox: 'open' };
const laneStatus = (key: string, work: number): string =>
  work ? `${work} ${waitingWords[key] ?? 'pending'}` : 'Clear';

/**
 * The names of these lines are also the ends of the hooks `data-review-total`,
 * `data-review-progress` and `data-review-credits`. The live update builds its selectors from
 * them, so a name changed here must change in the markup too.
 */
const linesOf = ({ open, clear, total, credits }: ReturnType<typeof staffQueueProgress>) => ({
  total: open ? `${open} ${open === 1 ? 'item' : 'items'} to review` : 'All review queues clear',
  progress: `${clear} of ${total} queues clear`,
  credits: `${credits} credit ${credits === 1 ? 'correction' : 'corrections'}`,
});

const arrow = html`<span aria-hidden="true">→</span>`;

/**
 * The queue keys are written to `data-review-board`, separated by spaces, and the live update
 * splits them again to know what to count. A key must therefore contain no space.
 */
const board = (lanes: readonly StaffSection[], counts: Counts): Markup => {
  const keys = lanes.map(({ queue = '' }) => queue);
  const progress = staffQueueProgress(keys, counts);
  const { open, clear, total, credits } = progress;
  const lines = linesOf(progress);
  const lane = (one: StaffSection) => {
    const { queue: key = '' } = one;
    const work = workIn(key, counts);
    // The credits line stays in the markup even at zero, only hidden, so that a later update can
    // fill and show it without redrawing the lane.
    return html`<a class="staff-tool" href="${sectionRoute(one)}" data-review-lane="${key}" data-clear="${String(!work)}">
      <span><strong>${one.title}</strong>${key === 'inbox' && html`<small data-review-credits ${!credits && html`hidden`}>${lines.credits}</small>`}</span>
      <b data-review-count>${laneStatus(key, work)}</b> ${arrow}
    </a>`;
  };
  // The meter fills from the left: with three of four queues clear the first three segments are
  // marked, whichever queues those are. A segment does not stand for the lane at its place.
  return html`<section class="panel stack staff-board" aria-labelledby="staff-board-title" data-review-board="${keys.join(' ')}" data-all-clear="${String(!open)}" data-clear-count="${clear}">
    <header class="cluster apart">
      <div><h2 id="staff-board-title">Review queue</h2><p role="status" data-review-total>${lines.total}</p></div>
      <div>
        <div class="staff-meter" role="progressbar" aria-label="Review queues clear" aria-valuemin="0" aria-valuemax="${total}" aria-valuenow="${clear}">${keys.map((_, at) => html`<i data-clear="${String(at < clear)}"></i>`)}</div>
        <p class="hint" data-review-progress>${lines.progress}</p>
      </div>
    </header>
    <div class="staff-lanes">${lanes.map(lane)}</div>
  </section>`;
};

const toolCard = (one: StaffSection): Markup =>
  html`<a class="staff-tool" href="${sectionRoute(one)}"><span><strong>${one.title}</strong><small>${one.description}</small></span> ${arrow}</a>`;

/**
 * Lanes are chosen by having a queue and cards by their group, with the Reviews group left out. A
 * section with a queue in another group would appear in both. Groups without sections get no
 * heading, and without lanes there is no board.
 */
export const boardAndTools = (sections: readonly StaffSection[], counts: Counts): Markup => {
  const lanes = sections.filter(({ queue }) => queue);
  const tools = sectionGroups.map((title) => {
    const held = sections.filter(({ group }) => group === title && group !== 'Reviews');
    return held.length ? section(title, html`<div class="staff-lanes">${held.map(toolCard)}</div>`) : nothing;
  });
  return html`${lanes.length > 0 && board(lanes, counts)}${tools}`;
};

/* ---- Live counts ---- */

const mark = (element: Element | null, name: string, value: unknown): void => {
  // Writes only when the text differs, so an unchanged count causes no change in the document. A
  // missing element is passed over.
  if (element?.getAttribute(name) !== String(value)) element?.setAttribute(name, String(value));
};

/**
 * Updates the board without redrawing it, so focus and the elements themselves stay. The clear
 * count must be set before `rememberStaffProgress`, which reads it from the attribute and not from
 * `counts`.
 */
export const updateReviewBoard = (root: ParentNode, counts: Counts): void => {
  const shown = root.querySelector<HTMLElement>('[data-review-board]');
  // Unknown counts leave the board as it is. An empty object is different: it reads as zero
  // everywhere and would mark each queue clear.
  if (!shown || !counts) return;
  const progress = staffQueueProgress(shown.dataset.reviewBoard?.split(' ') ?? [], counts);
  mark(shown, 'data-all-clear', !progress.open);
  mark(shown, 'data-clear-count', progress.clear);
  rememberStaffProgress(root);
  for (const [name, words] of Object.entries(linesOf(progress)))
    setText(shown.querySelector(`[data-review-${name}]`), words);
  shown.querySelector('[data-review-credits]')?.toggleAttribute('hidden', !progress.credits);
  mark(shown.querySelector('[role=progressbar]'), 'aria-valuenow', progress.clear);
  for (const [at, segment] of shown.querySelectorAll('.staff-meter > i').entries())
    mark(segment, 'data-clear', at < progress.clear);
  for (const lane of shown.querySelectorAll<HTMLElement>('[data-review-lane]')) {
    const { reviewLane: key = '' } = lane.dataset;
    mark(lane, 'data-clear', !workIn(key, counts));
    setText(lane.querySelector('[data-review-count]'), laneStatus(key, workIn(key, counts)));
  }
};

/**
 * Kept at module level, so it survives a redraw of the page and a visit to another one, until the
 * site is reloaded.
 */
let last: { member: string; keys: string; clear: number } | undefined;

/** Stores how many queues are clear. The board glows if they are more than the same member last saw. */
export const rememberStaffProgress = (root: ParentNode, member = last?.member): void => {
  const shown = root.querySelector<HTMLElement>('[data-review-board]');
  if (!shown || !member) return;
  const now = { member, keys: shown.dataset.reviewBoard ?? '', clear: Number(shown.dataset.clearCount) };
  // Different queues cannot be compared by number, so a changed set only stores a new starting
  // point. Going from 1 to 3 clear queues glows; 3 to 3 or 3 to 2 does not.
  if (last?.member === member && last.keys === now.keys && now.clear > last.clear) {
    // Adding a class that is already there would change nothing. Taking it off now and adding it
    // in the next frame lets the glow start again, unless the board has left the page by then.
    shown.classList.remove('staff-cleared');
    requestAnimationFrame(() => shown.isConnected && shown.classList.add('staff-cleared'));
  }
  // Stored even when the number fell, so after 3, 1, 2 the last step counts as progress again.
  last = now;
};
