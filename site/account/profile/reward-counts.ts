/** Shows how many rewards a member has, beside the link to them. */
import type { ScreenHelpers } from '../../kit/room.ts';
import type { Wallet } from '../../records/sticker-records.ts';

/**
 * Also serves as a mark: a line with exactly this text may be counted again.
 */
const uncounted = 'Reward counts unavailable.';

export const countRewards = async (
  { api, userId }: Pick<ScreenHelpers, 'api' | 'userId'>,
  fold: HTMLElement,
): Promise<void> => {
  const line = fold.querySelector('[data-reward-counts]');
  // Any other text stops here, 'Loading rewards…' included, so opening the fold repeatedly sends
  // one request unless it fails.
  if (!line || (line.textContent && line.textContent !== uncounted)) return;
  const owner = userId();
  line.textContent = 'Loading rewards…';
  const wallet = await api<Wallet>('/wallet').catch(() => undefined);
  // During the wait the line may have left the page or another member may have signed in, who must
  // not see these counts.
  if (!line.isConnected || userId() !== owner) return;
  const available = wallet?.rewards.filter(({ eligible }) => eligible).length;
  const reserved = wallet?.history.filter(({ state }) => state === 'reserved').length;
  line.textContent = wallet ? `${available} available • ${reserved} reserved` : uncounted;
};
