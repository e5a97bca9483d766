/** Finds one member among all. Results come from the server page by page. */
import { messageOf } from '../answers.ts';
import { loadGuard } from '../load-guard.ts';
import { built, fill, html, type Markup, nothing } from '../markup.ts';

/**
 * The search as it is first drawn, without results and with its button hidden.
 * `mountLiveMemberSearch` finds the parts by their `data-` attributes, so both have to change
 * together.
 */
export const liveMemberSearch = (title = 'Find a member'): Markup =>
  html`<div class="kx-member-search" data-live-member-search>
    <label>${title}<input type="search" data-member-query placeholder="Name or @username" autocomplete="off" maxlength="120"></label>
    <p class="kx-member-search-status" role="status" data-member-search-status></p>
    <ul class="kx-member-results" aria-label="Matching members" data-member-search-results></ul>
    <button type="button" class="pill" data-member-search-more hidden>More members</button>
  </div>`;

interface MemberSearch<Member> {
  /**
   * Pages count from 1. Without `more`, the page counts as the last one.
   */
  fetchMembers(query: string, page: number): Promise<{ items: readonly Member[]; more?: boolean }>;
  /** Draws one result as a button or a link. */
  memberRow(member: Member): Markup;
  /**
   * Aborting it removes the listeners, stops a waiting search and makes late answers count for
   * nothing. A request that is already running is not cancelled by it.
   */
  signal: AbortSignal;
}

export const mountLiveMemberSearch = <Member>(
  root: HTMLElement,
  { fetchMembers, memberRow, signal }: MemberSearch<Member>,
): { open(): void } => {
  // The cast hides a missing part, so `root` must already contain the markup of
  // `liveMemberSearch`.
  const part = <Kind extends HTMLElement>(hook: string) => root.querySelector<Kind>(hook) as Kind;
  const query = part<HTMLInputElement>('[data-member-query]');
  const status = part('[data-member-search-status]');
  const results = part('[data-member-search-results]');
  const more = part<HTMLButtonElement>('[data-member-search-more]');
  const searches = loadGuard();
  let timer: ReturnType<typeof setTimeout> | undefined;
  // The text and number of the last page that was added; undefined while the list is empty after a
  // reset.
  let shown: { query: string; page: number } | undefined;

  const wait = () => {
    status.textContent = 'Searching…';
    more.hidden = true;
  };
  const empty = () => {
    fill(results, nothing);
    shown = undefined;
  };

  const search = async (page: number): Promise<void> => {
    const isNewest = searches.begin();
    // Checked after the request, because by then a newer search may have begun, the signal may be
    // aborted or the list may have left the page.
    const isWanted = () => isNewest() && !signal.aborted && root.isConnected;
    const text = query.value.trim();
    if (page === 1) empty();
    wait();
    try {
      const answer = await fetchMembers(text, page);
      if (!isWanted()) return;
      results.append(built(html`${answer.items.map((member) => html`<li>${memberRow(member)}</li>`)}`));
      // Set only after a page has loaded. If page 2 fails, this still says 1, so the next press
      // asks for 1 + 1 = 2 again.
      shown = { query: text, page };
      // Counts the whole list, not just this page: one member on each of two pages gives "2
      // members shown".
      const count = results.children.length;
      status.textContent = count ? `${count} member${count === 1 ? '' : 's'} shown` : 'No matching members';
      more.hidden = !answer.more;
    } catch (failure) {
      if (!isWanted()) return;
      status.textContent = messageOf(failure) || 'Member search unavailable';
      // If a page did not load, its button stays, to try again.
      more.hidden = page === 1;
    }
  };

  const type = () => {
    // Answers to the previous text become outdated at once, not only when the next search begins.
    // Otherwise one could fill the emptied list during the 180 ms.
    searches.drop();
    clearTimeout(timer);
    empty();
    wait();
    timer = setTimeout(search, 180, 1);
  };

  query.addEventListener('input', type, { signal });
  more.addEventListener('click', () => search((shown?.page ?? 0) + 1), { signal });
  signal.addEventListener('abort', () => clearTimeout(timer));
  return {
    open() {
      query.focus();
      // Results that still fit the text are kept when the search is opened again. The first time,
      // the list is empty, so page 1 is loaded even without any text.
      if (!results.children.length || shown?.query !== query.value.trim()) void search(1);
    },
  };
};
