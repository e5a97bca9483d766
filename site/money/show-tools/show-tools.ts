/** The three show tools: finds the page to draw, says how current the call sheet is, and sends drawer counts. */
import { isUnanswered, messageOf, path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { entriesOf } from '../../kit/forms/path-form.ts';
import type { Markup } from '../../kit/markup.ts';
import { redraw } from '../../kit/redraw.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { CallSheet, DoorDrawer, DrawerAction, NearCoverage } from '../../records/show-tool-records.ts';
import { callSheetBody, callSheetPage, connectionLost, coveragePage } from './call-pages.ts';
import { drawerPage } from './drawer-page.ts';
import './show-tools.css';

const base = '/workspace/show-tools';

/**
 * Holds the state of the mounted page: one abort controller, which ends the window listeners of
 * the previous call sheet.
 */
export const createShowOperationsTools = (shell: ScreenHelpers) => {
  const { api } = shell;
  const readCalls = () => api<CallSheet>(`${base}/call-sheet`);
  let mounted: AbortController | undefined;
  const stop = (): void => mounted?.abort();

  // The window outlives the page, so its two listeners need the signal to be removed. The click
  // listener belongs to the sheet element and goes with it.
  const bindCallSheet = (sheet: HTMLElement, signal: AbortSignal): void => {
    // Looks the banner up on each call, because a refresh replaces the sheet's content and a kept
    // reference would point at a removed element.
    const say = (connection: string, words: string): void => {
      const banner = sheet.querySelector('[data-connection]') as HTMLElement;
      banner.dataset.connection = connection;
      (banner.querySelector('[role=status]') as HTMLElement).textContent = words;
    };
    // Load the calls before redrawing: without a connection, the sheet on the page is all that the worker has.
    const refresh = () =>
      readCalls().then(
        (calls) => redraw(sheet, callSheetBody(calls)),
        (failure) => say('stale', messageOf(failure)),
      );
    addEventListener('offline', () => say('offline', connectionLost), { signal });
    // Being connected again does not make the calls current, so the sheet is marked stale and the
    // worker is asked to refresh; nothing is loaded here.
    addEventListener('online', () => say('stale', 'Connected again · refresh for current calls'), { signal });
    // Listens on the sheet and not on the button, which is replaced on every redraw. The button is
    // disabled while the refresh runs, so a second press does not start another.
    sheet.addEventListener('click', ({ target }) => {
      const button = (target as Element).closest<HTMLButtonElement>('[data-refresh-calls]');
      if (button) void whileDisabled([button], refresh);
    });
  };

  return {
    coverage: async (): Promise<Markup> => coveragePage(await api<NearCoverage>(`${base}/coverage`)),
    callSheet: async (): Promise<Markup> => callSheetPage(await readCalls()),
    // One address serves both ways: the drawer is read from it, and the page carries it along for
    // the forms to post to.
    async doorDrawer({ params: { show } }: Visit<{ show: string }>): Promise<Markup> {
      const route = base + path`/door-drawer/${show}`;
      return drawerPage(await api<DoorDrawer>(route), route);
    },
    // Stops the earlier page's listeners before adding new ones; otherwise each visit would leave
    // another pair on the window. Pages without a call sheet get a controller but no listeners.
    mount(root: HTMLElement): void {
      stop();
      mounted = new AbortController();
      const sheet = root.querySelector<HTMLElement>('[data-call-sheet]');
      if (sheet) bindCallSheet(sheet, mounted.signal);
    },
    stop,
    drawerForm: sending({
      inert: true,
      async send(form: HTMLFormElement, data: FormData, requestId: string) {
        // Dataset values are text, so the revision is turned back into a number for the request.
        // An empty id is falsy and is left out of it, as for a new handover.
        const { drawerAction: action, id, revision } = form.dataset;
        const route = form.closest<HTMLElement>('[data-drawer-tool]')?.dataset.drawerTool ?? '';
        const button = form.querySelector('[type=submit]') as HTMLElement;
        // Remembered so that the finally block can put the wording back after success and failure
        // alike.
        const label = button.textContent;
        button.textContent = 'Saving…';
        try {
          await api(route, 'POST', {
            ...entriesOf(data),
            action,
            ...(id && { id }),
            revision: Number(revision),
            requestId,
          } satisfies DrawerAction);
        } catch (failure) {
          // An answered failure passes on unchanged, with its own message. If no answer came, the
          // count may or may not have been recorded, so the worker is told to retry. The same
          // error object is thrown on with just its message replaced, which keeps its other
          // properties for the code that handles it.
          if (!isUnanswered(failure)) throw failure;
          const message = 'Connection lost. Your input is kept here. Retry to recover the same receipt.';
          throw Object.assign(failure as Error, { message });
        } finally {
          button.textContent = label;
        }
      },
      saved: () => drawAfterWrite(shell, { message: 'Drawer receipt updated.', success: true }),
      // Shows what was recorded in the meantime. The server's message says that this count was not.
      onConflict: () =>
        shell.render({ again: 'saved' }).then(() => Promise.reject(new Error('Nothing to send again.'))),
    }),
  };
};

/**
 * Derived from the function, so the type that room.ts registers follows any change to the returned
 * methods.
 */
export type ShowOperationsTools = ReturnType<typeof createShowOperationsTools>;
