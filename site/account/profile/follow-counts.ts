/**
 * How many people follow a member, are followed by them, and ask to follow them. These counts are on the member's own
 * page and on the tabs of the connections dialog.
 */
import { fill, html, type Markup } from '../../kit/markup.ts';
import type { ScreenHelpers, State } from '../../kit/room.ts';
import type { FollowRecord } from '../../records/catalog-records.ts';
import type { ConnectionTab } from '../../records/connection-records.ts';

type Look = 'number' | 'words' | 'badge';

const counted = ({ connectionCounts }: State, tab: ConnectionTab, look: Look): Markup => {
  const count = connectionCounts?.[tab] ?? 0;
  if (look === 'badge') return html`${count > 0 && html`<b class="count-badge">${count}</b>`}`;
  if (look === 'number') return html`${count}`;
  return html`<strong>${count}</strong> ${tab === 'followers' && count === 1 ? 'follower' : tab}`;
};

/** A count that `takeFollows` keeps up to date. As a badge, it is hidden at 0. */
export const followCount = (state: State, tab: ConnectionTab, look: Look = 'number'): Markup =>
  html`<span data-follow-count="${tab}" data-look="${look}">${counted(state, tab, look)}</span>`;

/** Takes over the server's lists of who follows whom, and updates every count on the page. */
export const takeFollows = (state: State, { follows, followers, requested, counts }: FollowRecord): void => {
  state.following = new Set(follows.map(({ type, id }) => `${type}:${id}`));
  state.followers = new Set(followers);
  state.requested = new Set(requested);
  if (counts) state.connectionCounts = counts;
  for (const place of document.querySelectorAll<HTMLElement>('[data-follow-count]'))
    fill(place, counted(state, place.dataset.followCount as ConnectionTab, place.dataset.look as Look));
};

/** Loads the counts again. If that fails, the old ones stay. */
export const renewFollows = async ({ api, state, userId }: Pick<ScreenHelpers, 'api' | 'state' | 'userId'>) => {
  const member = userId();
  const record = await api<FollowRecord>('/follows').catch(() => undefined);
  if (record && userId() === member) takeFollows(state, record);
};
