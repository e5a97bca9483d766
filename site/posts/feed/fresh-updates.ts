/** The banner that offers updates published since the feed was loaded. */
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

/** Shows the banner, but not while the member is typing or a dialog is open. */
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

/** The first control of a card that can get the focus. Its folds are closed, so controls inside them cannot. */
export const firstControl = (card: ParentNode): HTMLElement | undefined =>
  [...card.querySelectorAll<HTMLElement>('a[href], button')].find((control) => !control.closest('details'));

/** Loads the feed again, and moves the member to the first new card. */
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
