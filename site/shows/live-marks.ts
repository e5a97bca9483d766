/** Marks that can change while a page is open: an accepted follow request, and a saved show that has changed. */
import { built, isEmpty } from '../kit/markup.ts';
import type { ScreenHelpers } from '../kit/room.ts';
import { followButtons, syncFollowButtons } from '../kit/widgets/follow-button.ts';
import type { FollowRecord } from '../records/catalog-records.ts';
import type { SavedShows } from '../records/show-answers.ts';

type Shell = Pick<ScreenHelpers, 'api' | 'dialog' | 'render' | 'state' | 'userId'>;

/**
 * Shared by all callers in the page, so a second refresh returns at once while the first still
 * waits for its answer.
 */
let asking = false;

/** Changes "Requested" to "Following" where a member has accepted. */
export const refreshPendingFollows = async ({ api, dialog, render, state, userId }: Shell): Promise<void> => {
  if (asking || dialog.open) return;
  asking = true;
  // The member may sign out or change while the request runs. The answer belongs to this one and
  // is dropped if another id is there afterwards.
  const actor = userId();
  // A copy from before the request: a follow that is requested while the answer is on its way is
  // not judged by it.
  const pending = new Set(state.requested);
  const record = await api<FollowRecord>('/follows').catch(() => undefined);
  asking = false;
  if (!record || userId() !== actor) return;
  for (const { type, id } of record.follows) {
    // `delete` returns `false` if the request was withdrawn meanwhile, so such a profile is not
    // marked as followed.
    if (type !== 'profile' || !pending.has(id) || !state.requested.delete(id)) continue;
    state.following.add(`profile:${id}`);
    if (state.connectionCounts && record.counts) state.connectionCounts.following = record.counts.following ?? 0;
    const buttons = followButtons(type, id);
    syncFollowButtons(state, type, id, buttons[0]);
    // A locked profile shows its content only after it is read again, so changing the button is
    // not enough.
    if (buttons.some((button) => button.closest('.locked-profile'))) void render({ again: 'read' });
  }
};

/** Marks the member's saved shows that have changed. */
export const refreshSavedMarks = async ({ api }: Pick<Shell, 'api'>): Promise<void> => {
  // A failure leaves no answer, so no show is found below and the rows keep their marks.
  const answer = await api<SavedShows>('/saves').catch(() => undefined);
  const { savedUpdateDot, savedUpdateMarkup } = await import('./shared/show-rows.ts');
  for (const row of document.querySelectorAll<HTMLElement>('[data-saved-event]')) {
    const show = answer?.events.find(({ id }) => id === row.dataset.savedEvent);
    if (!show) continue;
    const dot = row.querySelector('.saved-update-dot');
    if (!show.unreadUpdate) dot?.remove();
    else if (!dot) row.querySelector('h3')?.append(built(savedUpdateDot));
    const detail = row.querySelector('.saved-update-detail');
    const news = savedUpdateMarkup(show);
    // An old detail is replaced even if there is no news now, which takes it off the page. A new
    // one is added only if it has content.
    if (detail) detail.replaceWith(built(news));
    else if (!isEmpty(news)) row.querySelector('.event-bill > .muted')?.after(built(news));
  }
};
