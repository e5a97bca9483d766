/** What the folds of a member's own page hold: the list that leads to all their things, and the count of their rewards. */
import { fill, html } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { Wallet } from '../../records/sticker-records.ts';

type Shell = Pick<ScreenHelpers, 'api' | 'userId'>;

/**
 * Can be called each time a fold opens, since it fills only what is still missing. The list comes
 * first because it needs no loading.
 */
export const fillFold = async (shell: Shell, fold: HTMLElement): Promise<void> => {
  const list = fold.querySelector('ul:empty');
  if (list) fill(list, myThings);
  const line = fold.querySelector('[data-reward-counts]');
  // A blank line or a failed earlier attempt is loaded. While loading, or once counts are shown,
  // the text differs from both, so no second request starts.
  if (line && (!line.textContent || line.textContent === uncounted)) await countRewards(shell, line);
};

const uncounted = 'Reward counts unavailable.';

/**
 * A failed load leaves the very text that `fillFold` checks for, so the next call tries again. Two
 * eligible rewards and one reserved entry in the history read "2 available • 1 reserved".
 */
const countRewards = async ({ api, userId }: Shell, line: Element): Promise<void> => {
  const owner = userId();
  line.textContent = 'Loading rewards…';
  const wallet = await api<Wallet>('/wallet').catch(() => undefined);
  // The page may have been redrawn, or the member changed, during the wait.
  if (!line.isConnected || userId() !== owner) return;
  const available = wallet?.rewards.filter(({ eligible }) => eligible).length;
  const reserved = wallet?.history.filter(({ state }) => state === 'reserved').length;
  line.textContent = wallet ? `${available} available • ${reserved} reserved` : uncounted;
};

const places: [href: string, label: string, line: string][] = [
  ['#/saved', 'Saved shows', 'What u want to see'],
  ['#/journal', 'Show journal', 'Ur memories of shows'],
  ['#/participation', 'Participation', 'Where u were and helped'],
  ['#/media', 'Media library', 'Ur photos and files'],
  ['#/my-bands', 'Shared pages', 'Bands, venues and teams'],
  ['#/inquiries', 'Work inquiries', 'Who wants to work with u'],
  ['#/access', 'Access & invitations', 'What u may do here'],
  ['#/cases', 'Private cases', 'What u asked K.X'],
  ['#/reviews', 'Private reviews', 'Where ur requests stand'],
  ['#/decisions', 'Decisions & appeals', 'What K.X decided about u'],
  ['#/context', 'Scene & identity', 'Where u browse, as whom u post'],
  ['#/settings', 'Settings', 'Account, privacy, notifications'],
];

/**
 * Built once when the module loads, so it must stay below `places`, which can't be read before it
 * is set.
 */
const myThings = html`${places.map(([href, label, line]) => html`<li><a href="${href}"><b>${label}</b> <small>${line}</small></a></li>`)}`;
