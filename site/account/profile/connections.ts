/** The dialog with a member's followers, the people they follow, and the requests to follow them. */
import { statusOf } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { unrefreshedMessage } from '../../kit/forms/form-sender.ts';
import { loadGuard } from '../../kit/load-guard.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { avatar } from '../../kit/small-markup.ts';
import { type FollowType, followButton } from '../../kit/widgets/follow-button.ts';
import type { Connection, ConnectionsView, ConnectionTab } from '../../records/connection-records.ts';
import { followCount, renewFollows, takeFollows } from './follow-counts.ts';
import './connections.css';

/**
 * The keys are sent as the `tab` parameter, and their order is the order of the tabs. The second
 * text is shown for an empty list without a search.
 */
const tabs: Record<ConnectionTab, [title: string, empty: string]> = {
  followers: ['followers', 'No followers yet.'],
  following: ['following', 'Follow someone from Search to find them here.'],
  requests: ['requests', 'No pending requests.'],
};

/**
 * Tab, search and owner are shared by all the methods returned here, so `show()` without arguments
 * loads again whatever was asked for last. `open` and `decide` both end in `show`, which is the
 * one place that changes these three.
 */
export const createConnectionsUI = (shell: ScreenHelpers) => {
  const { api, state, modal, userId } = shell;
  const loads = loadGuard();
  let tab: ConnectionTab = 'followers';
  let q = '';
  /** The member whose tab and search these are. */
  let owner = userId();

  // The requests tab offers only the two decisions. Elsewhere the follow button also appears for
  // somebody who is already followed or asked but can't be followed anew, so that this can be
  // undone. Removing is offered among followers only.
  const actions = ({ type, id, canFollow, following, requested }: Connection): Markup => {
    if (tab === 'requests')
      return html`${(['approve', 'decline'] as const).map(
        (decision) =>
          html`<button type="button" class="pill ${decision === 'approve' && 'primary'}" data-action="follow-request" data-id="${id}" data-decision="${decision}">${decision}</button>`,
      )}`;
    // The type is checked too, because an id alone does not tell a member from another kind of
    // page.
    const isMember = type === 'profile' && id === userId();
    return html`${(canFollow || following || requested) && !isMember && followButton(state, type as FollowType, id)}${
      tab === 'followers' &&
      html`<button type="button" class="text-button" data-action="remove-follower" data-id="${id}"><span>remove</span></button>`
    }`;
  };

  const row = (item: Connection): Markup => {
    const name = html`<strong>${item.display_name}</strong>${item.username && html` <span>@${item.username}</span>`}`;
    return html`<li>${avatar(item)}<div>${
      item.href ? html`<a href="${item.href}" data-connection-link>${name}</a>` : name
    }${item.privacy === 'ghost' && html`<small>ghost profile</small>`}</div><div class="actions">${actions(item)}</div></li>`;
  };

  // Reads `tab` and `q` from the closure, so they must be set before this runs. The requests tab
  // is left out unless the profile is private. With a search, an empty list says that nothing
  // matched instead of giving the tab's own hint.
  const draw = ({ privacy, items, total }: ConnectionsView): Markup => html`<div class="connections">
    <p class="eyebrow">your connections</p><h2>Followers & Following</h2>
    <div class="connections-tabs">${Object.entries(tabs).map(([key, [title]]) =>
      key === 'requests' && privacy !== 'private'
        ? nothing
        : html`<button type="button" data-action="connections" data-tab="${key}" aria-pressed="${String(key === tab)}">${title} ${followCount(state, key as ConnectionTab)}</button>`,
    )}</div>
    <form id="connections-search">${input('q', 'Find someone', q, 'search', html`placeholder="name or username" maxlength="120"`)}<button class="pill"><span>find</span></button></form>
    ${items.length ? html`<ul>${items.map(row)}</ul>` : html`<p class="muted">${q ? 'No matches.' : tabs[tab][1]}</p>`}
    ${total > items.length && html`<p class="muted">Showing the first 200. Search to narrow this list.</p>`}</div>`;

  // An omitted tab or search keeps its last value for the same member, and falls back to
  // `followers` and an empty search for another one. An empty string counts as given, so it clears
  // the search. If loading fails, the new choice stays set while the dialog still shows the old
  // list.
  const show = async (nextTab?: ConnectionTab, text?: string): Promise<void> => {
    // Has to be compared before the next line overwrites `owner`.
    const isSameMember = owner === userId();
    owner = userId();
    tab = nextTab ?? (isSameMember ? tab : 'followers');
    q = text ?? (isSameMember ? q : '');
    const isNewest = loads.begin();
    const view = await api<ConnectionsView>(`/connections?${new URLSearchParams({ tab, q })}`);
    // Drops an answer that a later load has overtaken, or that belongs to a member who is no
    // longer the one signed in.
    if (!isNewest() || owner !== userId()) return;
    // Counts and follow lists go into the state before drawing, because the tab labels and follow
    // buttons are drawn from it.
    state.connectionCounts = view.counts;
    if (view.followState) takeFollows(state, view.followState);
    modal(draw(view));
  };

  return {
    show,
    /** Updates the counts after somebody was followed or unfollowed. Their row stays, so that it can be undone. */
    recount: (): Promise<void> => renewFollows(shell),
    /** Opens the dialog, or another tab of it. */
    open: (button: HTMLButtonElement): Promise<void> =>
      whileDisabled([button], () => show(button.dataset.tab as ConnectionTab)),
    /** Accepts or declines a request to follow, or removes a follower. */
    decide: (button: HTMLButtonElement): Promise<void> =>
      whileDisabled([button], async () => {
        const { id = '', decision } = button.dataset;
        try {
          // The button for removing a follower carries no `data-decision`, and that alone selects
          // the second call.
          if (decision) await api('/follow-requests', 'POST', { requesterId: id, decision });
          else await api('/remove-follower', 'POST', { userId: id });
        } catch (failure) {
          // The request was already answered, perhaps by an earlier attempt that got no answer. The list shows how
          // things are now.
          if (statusOf(failure) === 404) await show().catch(() => {});
          // Thrown on even after the list was redrawn, so the caller still learns of the refusal.
          // A failed reload is swallowed above so that it can't take the place of this error.
          throw failure;
        }
        // The write has succeeded by now, so a failed reload is only announced and does not count
        // as a failed decision.
        if (await drawAfterWrite(shell, { session: true })) await show().catch(() => shell.toast(unrefreshedMessage));
      }),
  };
};

export type ConnectionsUI = ReturnType<typeof createConnectionsUI>;
