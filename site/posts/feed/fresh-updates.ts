/** The banner that offers updates which came while the feed was being read. */
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { markReturn } from '../../kit/page/restore-card.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { rollCount } from './roll-count.ts';

export const freshBanner: Markup = html`<button type="button" class="pill primary kx-feed-new" data-action="feed-new" hidden>
    <span>See <span data-fresh-count>0</span> <span data-fresh-label>new updates</span></span>
  </button>
  <p class="sr-only" role="status" data-fresh-announcement></p>`;

const writing = 'input:not([type="checkbox"], [type="radio"]), textarea, [contenteditable="true"]';

/** Nothing moves while the member types or a dialog is open. */
export const showFresh = ({ state, dialog }: Pick<ScreenHelpers, 'state' | 'dialog'>): void => {
  const banner = document.querySelector<HTMLElement>('.kx-feed-new');
  if (!banner || dialog.open || document.activeElement?.matches(writing)) return;
  const count = state.feedScope === 'private' ? (state.session.unreadFollowPosts ?? 0) : 0;
  const label = count === 1 ? 'new update' : 'new updates';
  const write = (hook: string, words: string) => {
    const line = document.querySelector(hook);
    if (line && line.textContent !== words) line.textContent = words;
  };
  banner.hidden = !count;
  rollCount(banner.querySelector<HTMLElement>('[data-fresh-count]'), count);
  write('[data-fresh-label]', label);
  write('[data-fresh-announcement]', count ? `${count} ${label} from accounts u follow` : '');
};

const cards = (): HTMLElement[] => [...document.querySelectorAll<HTMLElement>('[data-motion-card]')];

export const cardKeys = (): Set<string | undefined> => new Set(cards().map(({ dataset }) => dataset.motionCard));

/** What takes the focus in a card: its folds are closed, and so is whatever stands in them. */
export const firstControl = (card: ParentNode): HTMLElement | undefined =>
  [...card.querySelectorAll<HTMLElement>('a[href], button')].find((control) => !control.closest('details'));

/** Reads the feed again and takes the member to the first card that is new. */
export const readFresh = async (
  { render, toast }: Pick<ScreenHelpers, 'render' | 'toast'>,
  button: HTMLButtonElement,
): Promise<void> => {
  const known = cardKeys();
  if (!(await whileDisabled([button], () => render({ again: 'read' })))) return;
  const card = cards().find(({ dataset }) => !known.has(dataset.motionCard));
  if (!card) return toast('You’re caught up for these filters.');
  card.scrollIntoView({ block: 'nearest', behavior: 'instant' });
  markReturn(card);
  firstControl(card)?.focus({ preventScroll: true });
};
