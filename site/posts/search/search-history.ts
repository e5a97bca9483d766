/**
 * Recent searches. A member's changes are sent one after another, and the list is only loaded after the last of them.
 */
import { messageOf } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { loadGuard } from '../../kit/load-guard.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { SearchHistory, SearchHistoryChange } from '../../records/search-records.ts';
import { changedSearch } from './search-values.ts';

/** The key contains the search, so that the fold is closed above the results of the next one. */
export const recentSearches = (
  hash: string,
): Markup => html`<details class="universal-recents" data-view-anchor="${`recent searches ${hash}`}">
  <summary>Recent searches</summary>
  <div data-search-history><p class="muted">Loading recent searches…</p></div>
  <p class="form-error" role="alert" data-history-error></p>
</details>`;

/**
 * A missing history means that loading failed and offers a retry, while an empty one is a normal
 * answer.
 */
const list = (history: SearchHistory | undefined): Markup => {
  if (!history)
    return html`<p class="muted">Recent searches are unavailable.</p><button type="button" class="text-button" data-retry-history>Retry recent searches</button>`;
  if (!history.items.length) return html`<p class="muted">No recent searches.</p>`;
  // Each link replaces only `q` in the current address, so the filters stay and the results start
  // at the first page.
  return html`<ul class="rows">${history.items.map(
    ({ q }) =>
      html`<li><a href="${changedSearch(location.hash, { q })}">${q}</a><button type="button" class="text-button" data-remove-search="${q}">Remove</button></li>`,
  )}</ul><button type="button" class="text-button" data-clear-searches>Clear recent searches</button>`;
};

/**
 * Writes queue in `chains`, and a load waits for the end of that queue, so a list read before a
 * change is not drawn after it. `changing` keeps a second change out of the same fold.
 */
export const createSearchHistory = ({ api, userId }: Pick<ScreenHelpers, 'api' | 'userId'>) => {
  /** The last write of each member. This promise never fails. */
  const chains = new Map<string, Promise<unknown>>();
  const loads = loadGuard();
  /** The fold with a running change. */
  let changing: HTMLElement | undefined;

  // Appends a change to the member's queue. If "remember a" is still running when "remove a"
  // arrives, the second request starts once the first has settled.
  const write = (change: SearchHistoryChange): Promise<unknown> => {
    const member = userId();
    // The member is compared again when the turn comes. After signing out or switching accounts
    // the queued change is skipped, not sent for someone else.
    const written = Promise.resolve(chains.get(member)).then(
      () => member && member === userId() && api('/search-history', 'POST', change),
    );
    // The queue keeps a copy that swallows the error, so one failed change does not block the
    // next. The caller gets `written`, which still rejects.
    chains.set(
      member,
      written.catch(() => {}),
    );
    return written;
  };

  const say = (fold: HTMLElement, message: string): void =>
    fill(fold.querySelector('[data-history-error]') as Element, html`${message}`);

  const load = async (fold: HTMLElement): Promise<void> => {
    const isLatest = loads.begin();
    const member = userId();
    // Checked again after each wait, because the fold may have left the page, a newer load may
    // have begun or the member may have changed.
    const isWanted = () => member && fold.isConnected && isLatest() && member === userId();
    while (isWanted()) {
      const last = chains.get(member);
      await last;
      // Another change was queued during the wait, so wait for that one too.
      if (last !== chains.get(member)) continue;
      const history = await api<SearchHistory>('/search-history').catch(() => undefined);
      // A change queued while the list was on its way makes the answer stale. The loop then starts
      // over, or ends if the load is no longer wanted.
      if (last !== chains.get(member) || !isWanted()) continue;
      const place = fold.querySelector('[data-search-history]') as HTMLElement;
      // Filling the place removes the focused element, so the focus moves to the summary first.
      if (place.contains(document.activeElement)) fold.querySelector('summary')?.focus({ preventScroll: true });
      say(fold, '');
      return fill(place, list(history));
    }
  };

  return {
    /** If a search cannot be stored, no error is shown. */
    remember: (q: string): void => void write({ action: 'remember', q }).catch(() => {}),

    // A running change loads the list itself when it is done, so a toggle of the same fold has
    // nothing to add.
    load: async (fold: HTMLElement): Promise<void> => (changing === fold ? undefined : load(fold)),

    async change(button: HTMLButtonElement): Promise<void> {
      const fold = button.closest('details');
      if (!fold || changing === fold || !userId()) return;
      changing = fold;
      loads.drop();
      say(fold, '');
      // A bare `data-clear-searches` reads as an empty string, which is falsy, so both values are
      // compared with `undefined`. The retry button has neither and goes straight to the load.
      const { removeSearch: q, clearSearches } = button.dataset;
      try {
        await whileDisabled([button], async () => {
          if (q !== undefined) await write({ action: 'remove', q });
          if (clearSearches !== undefined) await write({ action: 'clear' });
          await load(fold);
        });
        if (document.activeElement === document.body) fold.querySelector('summary')?.focus({ preventScroll: true });
      } catch (failure) {
        // `load` turns a failed request into the retry text, so a message here usually comes from
        // the write.
        say(fold, messageOf(failure));
      } finally {
        // Another fold may have begun its own change in the meantime, and its mark must stay.
        if (changing === fold) changing = undefined;
      }
    },
  };
};
