/** The people a member follows who are going to a show. */
import { path } from '../../kit/answers.ts';
import { fill, html, type Markup, nothing } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { avatar } from '../../kit/small-markup.ts';
import { recognizedName } from '../../kit/widgets/community-identity.ts';
import type { FriendsGoing } from '../../records/show-answers.ts';

const heading = html`<h2>People u follow who are going</h2>`;
/**
 * With 5 friends, 3 show at once and the other 2 are folded under `See all 5`.
 */
const shownAtOnce = 3;

const list = (friends: FriendsGoing['friends']): Markup =>
  html`<ul class="ev-friends">${friends.map(
    (friend) =>
      html`<li><a href="${path`#/profile/${friend.username}`}">${avatar(friend)}<span>${recognizedName(friend)}<small>@${friend.username}</small></span></a></li>`,
  )}</ul>`;

/** Loads and fills the panel after the page is shown. */
export const mountFriends = async (
  { api, userId }: Pick<ScreenHelpers, 'api' | 'userId'>,
  panel: HTMLElement,
): Promise<void> => {
  // Remembers who asked, since the session may change while the answer is on its way.
  const actor = userId();
  const show = panel.dataset.eventFriends;
  if (!actor || !show) return;
  // Tested after the wait on both paths, so that an answer for another member, or for a page that
  // was left, is dropped.
  const isWanted = () => panel.isConnected && userId() === actor;
  try {
    const { total, friends } = await api<FriendsGoing>(path`/event-friends/${show}`);
    if (!isWanted()) return;
    // The panel starts hidden and stays so when nobody is going, but a failure reveals it, as the
    // retry button must be seen.
    panel.hidden = total === 0;
    const rest = friends.slice(shownAtOnce);
    fill(
      panel,
      total
        ? html`${heading}${list(friends.slice(0, shownAtOnce))}${total > shownAtOnce && html`<details class="ev-more"><summary>See all ${total}</summary>${list(rest)}</details>`}`
        : nothing,
    );
  } catch {
    if (!isWanted()) return;
    panel.hidden = false;
    fill(
      panel,
      html`${heading}<p>Couldn’t load this part of the show page.</p><button type="button" class="pill" data-friends-retry>Try again</button>`,
    );
    const retry = panel.querySelector('button') as HTMLButtonElement;
    // Focus moves to the panel before the button is disabled and later replaced, so a keyboard
    // user keeps their place. This needs the panel's `tabindex`, which `eventMarkup` sets.
    retry.addEventListener('click', () => {
      panel.focus({ preventScroll: true });
      retry.disabled = true;
      void mountFriends({ api, userId }, panel);
    });
  }
};
