/** Follow buttons, including their state while a private profile has not accepted yet. */
import { html, type Markup, nothing } from '../markup.ts';
import { actionLabel, setActionLabel } from '../page/action-label.ts';
import type { State } from '../room.ts';
import { followLabel } from '../small-markup.ts';

export type FollowType = 'profile' | 'artist' | 'venue' | 'promoter' | 'partner';

type Follows = Pick<State, 'following' | 'followers' | 'requested'>;

const cancelRequest = 'Cancel follow request';

/** Only a profile may have to accept a follow first, and only a profile can follow back. Bands and venues cannot. */
const standing = ({ following, followers, requested }: Follows, type: string, id: string) => {
  const isProfile = type === 'profile';
  const follows = following.has(`${type}:${id}`);
  const asked = !follows && isProfile && requested.has(id);
  return { follows, asked, label: followLabel(follows, asked, isProfile && followers.has(id)) };
};

/** On the page of the person, band or venue itself, the button is `primary` until it is pressed. */
export const followButton = (state: Follows, type: FollowType, id: string, kind?: 'primary'): Markup => {
  const { follows, asked, label } = standing(state, type, id);
  const standsAs = html`aria-pressed="${String(follows)}"${asked ? html` title="${cancelRequest}"` : nothing}`;
  return html`<button type="button" class="pill follow-button ${kind}" data-action="follow" data-type="${type}" data-id="${id}" ${standsAs}>${actionLabel(label, follows || asked)}</button>`;
};

export const followButtons = (type: string, id: string): HTMLButtonElement[] => [
  ...document.querySelectorAll<HTMLButtonElement>(
    `[data-action="follow"][data-type="${CSS.escape(type)}"][data-id="${CSS.escape(id)}"]`,
  ),
];

/** Updates every copy of a follow button. The change is animated on the button `played`. */
export const syncFollowButtons = (state: Follows, type: string, id: string, played?: Element): void => {
  const { follows, asked, label } = standing(state, type, id);
  for (const button of followButtons(type, id)) {
    setActionLabel(button, label, follows || asked, button === played);
    button.setAttribute('aria-pressed', String(follows));
    if (asked) button.title = cancelRequest;
    else button.removeAttribute('title');
  }
};
