/** The save, follow and reaction buttons. All copies of one button on a page change together. */

import { messageOf, retryMessage } from '../kit/answers.ts';
import { drawAfterWrite } from '../kit/forms/after-write.ts';
import { whileDisabled } from '../kit/forms/disabling.ts';
import { animateOnce } from '../kit/page/motion.ts';
import type { ScreenHelpers } from '../kit/room.ts';
import { followButtons, syncFollowButtons } from '../kit/widgets/follow-button.ts';
import { react } from '../kit/widgets/reaction-bars.ts';
import type { FollowAnswer } from '../records/connection-records.ts';
import type { ReactionSummary } from '../records/reaction-records.ts';
import { saveButtons, syncSaveButtons } from './shared/save-button.ts';
import { undoSave } from './undo-save.ts';

type Shell = Pick<ScreenHelpers, 'api' | 'auth' | 'render' | 'state' | 'toast' | 'userId'>;

/** Sends one write for all copies of a button. After a failure nothing changes, and a message is shown. */
const write = async (copies: HTMLButtonElement[], toast: Shell['toast'], work: () => Promise<void>): Promise<void> => {
  try {
    await whileDisabled(copies, work);
  } catch (failure) {
    toast(retryMessage(failure));
  }
};

/* ---- Saving a show ---- */

const showRow = '.community-show-row, .event-card, .search-card';

/**
 * Asks for the opposite of what `state.saved` holds now. Only after the answer does it change the
 * set, bring the copies in line, take the row away where needed and offer the undo bar.
 */
export const toggleSave = async (shell: Shell, button: HTMLElement): Promise<void> => {
  const { api, auth, state, toast, userId } = shell;
  const actor = userId();
  if (!actor) return auth('signin');
  const show = button.dataset.id ?? '';
  const wasSaved = state.saved.has(show);
  const onSaved = location.hash.startsWith('#/saved');
  const onMyPage = location.hash === '#/me';
  // A row leaves only when a save is taken back on the saved page or on `#/me`. In other cases, or
  // for a button outside such a row, this is null.
  const leaving = wasSaved && (onSaved || onMyPage) ? button.closest<HTMLElement>(showRow) : null;
  const hadFocus = document.activeElement === button;
  await write(saveButtons(show), toast, async () => {
    await api('/save', 'POST', { eventId: show, saved: !wasSaved });
    // Somebody else may have signed in during the request, and this answer must not change that
    // member's `state`.
    if (userId() !== actor) return;
    if (wasSaved) state.saved.delete(show);
    else state.saved.add(show);
    syncSaveButtons(state, show, button);
    const isDrawn = leaving && (await takeAway(leaving, hadFocus, shell));
    undoSave(shell, show, wasSaved);
    // The saved page is redrawn unless `takeAway` has just done so. On `#/me` a new save calls for
    // a redraw, while a removed one is gone with its row.
    if ((onSaved || (onMyPage && !wasSaved)) && !isDrawn) await drawAfterWrite(shell);
  });
};

/** Fades a row out of its list. After the last one the page is redrawn, to show that the list is empty. */
const takeAway = async (row: HTMLElement, hadFocus: boolean, shell: Shell): Promise<boolean> => {
  const neighbour = [row.nextElementSibling, row.previousElementSibling].find((next) => next?.matches(showRow));
  await animateOnce(row, [{ opacity: 1 }, { opacity: 0.15 }], { duration: 150 })?.finished.catch(() => {});
  // A redraw during the fade may have dropped the row already. False then tells the caller that
  // nothing was redrawn here.
  if (!row.isConnected) return false;
  if (neighbour) row.remove();
  else await drawAfterWrite(shell);
  // Focus would be lost with the button, so it moves into the neighbouring row, or on the redrawn
  // page to the first of three places that exists.
  const next = neighbour
    ? neighbour.querySelector<HTMLElement>('a[href], button:enabled')
    : ['[data-filter=saved]', '.my-saved a', '.kx-back']
        .map((place) => document.querySelector<HTMLElement>(place))
        .find(Boolean);
  if (hadFocus) next?.focus({ preventScroll: true });
  return !neighbour;
};

/* ---- Following ---- */

const setMember = (set: Set<string>, value: string, held: boolean): void => {
  if (held) set.add(value);
  else set.delete(value);
};

export const toggleFollow = async (shell: Shell, button: HTMLElement): Promise<void> => {
  const { api, auth, state, toast, userId } = shell;
  const actor = userId();
  if (!actor) return auth('signin');
  const { type = '', id = '' } = button.dataset;
  const key = `${type}:${id}`;
  const followed = state.following.has(key);
  const isProfile = type === 'profile';
  // A pending request for a profile counts like a follow, so pressing again withdraws it. Not
  // followed and not requested gives true; followed or requested gives false.
  const wanted = !followed && !(isProfile && state.requested.has(id));
  await write(followButtons(type, id), toast, async () => {
    const answer = await api<FollowAnswer>('/follow', 'POST', { type, id, following: wanted });
    if (userId() !== actor) return;
    const { following, requested = false } = answer;
    // The answer decides, not `wanted`: a follow may come back as requested and not yet following.
    setMember(state.following, key, following);
    if (isProfile) setMember(state.requested, id, requested);
    syncFollowButtons(state, type, id, button);
    const counts = state.connectionCounts;
    // With 5 followed, a new follow gives 5 + 1 - 0 = 6 and a mere request 5 + 0 - 0 = 5. The
    // count stops at zero.
    if (counts) counts.following = Math.max(0, (counts.following ?? 0) + Number(following) - Number(followed));
    const { page } = document.getElementById('community-main')?.dataset ?? {};
    // The feed depends on whom the member follows, and a private page closes again after unfollowing.
    if (page === 'feed' || (page === 'profile' && isProfile && !following && !requested)) await drawAfterWrite(shell);
  });
};

/* ---- Reacting ---- */

export const toggleReaction = async (shell: Shell, button: HTMLElement): Promise<void> => {
  const { api, auth, toast, userId } = shell;
  const actor = userId();
  if (!actor) return auth('signin');
  await react(button, {
    async send(pick) {
      const summary = await api<ReactionSummary>('/react', 'POST', pick);
      // After a change of account `react` gets undefined instead of a summary that was meant for
      // the earlier member.
      return userId() === actor ? summary : undefined;
    },
    failed: (failure) => toast(messageOf(failure)),
  });
};
