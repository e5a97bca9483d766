/**
 * My Work, every worker's home in Crew HQ. As it is the first page of most visits, its page code is part of this
 * file's.
 */
import { messageOf } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { queryOf } from '../../kit/return-links.ts';
import type { OpenRoom, Visit } from '../../kit/room.ts';
import type { MyWorkView } from '../../records/my-work-records.ts';
import { failedPage, workBoard } from './work-board.ts';
import { viewWith } from './work-list.ts';

const searchIn = (root: ParentNode) => root.querySelector<HTMLInputElement>('[data-my-work-search]');

export const openRoom: OpenRoom = (shell) => {
  const { api, state } = shell;
  // Zero means that no search is waiting. "Refresh" reads this too, so it must be reset as soon as
  // the wait ends.
  let timer = 0;
  /** The search field whose text is being loaded. It stays usable in the meantime. */
  let searching: HTMLInputElement | undefined;
  /** The data loaded by "Refresh", for the drawing that follows. */
  let handed: { revision: number; data: MyWorkView } | undefined;

  // Rejects an answer that belongs to another account than the one on screen. An empty `actor`
  // skips the comparison.
  const load = async (hash: string, actor: string): Promise<MyWorkView> => {
    const view = await api<MyWorkView>(`/workspace/my-work?${queryOf(hash)}`);
    if (actor && view.actor.id !== actor)
      throw new Error('Your signed-in account changed. Reload before refreshing your work.');
    return view;
  };

  const draw = async ({ hash, actor, query, fresh }: Visit) => {
    // Refreshed data counts for one drawing: stored at revision 7, it is used at revision 8. At
    // any other revision the view is loaded anew.
    const view = handed?.revision === state.renderRevision - 1 ? handed.data : await fresh(load(hash, actor));
    let here = hash;
    // The answer may hold another page than the address asks for. If `page=9` comes back as page
    // 3, the address is corrected to 3; for page 1 the value is dropped altogether.
    if (query.has('page') && Number(query.get('page')) !== view.page) {
      here = viewWith(hash, 'page', view.page > 1 ? String(view.page) : '');
      shell.readdress(here);
    }
    return workBoard({ view, session: state.session, here, isSearching: Boolean(searching) });
  };

  const search = (field: HTMLElement): void => {
    // A further keystroke restarts the wait of 350 ms, so a search starts after a pause in typing.
    clearTimeout(timer);
    timer = window.setTimeout(() => {
      timer = 0;
      const input = field as HTMLInputElement;
      const text = input.value.trim();
      const query = queryOf(location.hash);
      // The member may have left the page during the wait, and then the address of another page
      // must not be changed.
      if (!input.isConnected || !location.hash.startsWith('#/work/home')) return;
      // Unchanged text needs no new search, unless the address names a page: then the search goes
      // back to the first one.
      if (text === (query.get('q') ?? '') && !query.has('page')) return;
      searching = input;
      // Redraw in place: a new page would remove the field while the member is typing.
      shell.readdress(viewWith(location.hash, 'q', text), true);
      void shell.render({ again: 'read' });
    }, 350);
  };

  const refresh = (pressed: HTMLElement): Promise<void> => {
    const line = pressed.closest('[data-my-work]')?.querySelector('[data-my-work-error]') as HTMLElement;
    const revision = state.renderRevision;
    // False once another drawing has begun or the button is gone. Late data or a late error is
    // then dropped.
    const isCurrent = () => revision === state.renderRevision && pressed.isConnected;
    line.textContent = '';
    pressed.textContent = 'Refreshing…';
    return whileDisabled([pressed as HTMLButtonElement], async () => {
      try {
        const data = await load(location.hash, shell.userId());
        // A waiting search also wins over the refreshed data, which was loaded for the address
        // without the newly typed text.
        if (isCurrent() && !timer) {
          handed = { revision, data };
          await shell.render({ again: 'read' });
          // Cleared after the drawing, so that later drawings load their own data.
          handed = undefined;
        }
      } catch (failure) {
        if (isCurrent()) line.textContent = `${messageOf(failure)} Your current view is still here.`;
      }
      // The error line was emptied at the start, so text in it here means that this attempt
      // failed.
      pressed.textContent = line.textContent ? 'Retry refresh' : 'Refresh';
    });
  };

  return {
    name: 'my work',
    routes: [{ path: 'work/home', catalogue: 'none', draw, failed: failedPage }],
    listeners: [
      { on: 'input', hook: '[data-my-work-search]', run: search },
      { on: 'click', hook: '[data-my-work-refresh]', run: refresh },
    ],
    steps: [
      {
        at: 'drawn',
        name: 'my work search',
        run({ root }) {
          // Taken and cleared before the early return, so a drawing without a search field, such
          // as the failure page, also ends the search.
          const before = searching;
          const field = searchIn(root);
          searching = undefined;
          if (!before || !field) return;
          // Text typed while the answer was loading is searched for next.
          field.value = before.value;
          field.focus({ preventScroll: true });
          field.setSelectionRange(before.selectionStart, before.selectionEnd);
          // Ends at the text comparison when nothing more was typed. If the address has `rad` and
          // the field `radio`, a second load follows.
          search(field);
        },
      },
    ],
  };
};
