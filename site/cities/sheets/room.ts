/** The archive of imported show sheets, and the panel with their files on a show's overview. */
import type { OpenRoom } from '../../kit/room.ts';
import { staffRoute } from '../shared/staff-tool.ts';

/**
 * Holds one abort controller per visit to a page, which the click listener and the leaving step
 * share.
 */
export const openRoom: OpenRoom = (shell) => {
  let page = new AbortController();
  return {
    name: 'imported sheets',
    routes: [
      staffRoute(shell, 'work/staff/notion-sheets', async () => (await import('./notion-sheets.ts')).notionSheets),
    ],
    listeners: [
      {
        on: 'click',
        hook: '[data-notion-show-files] > button',
        async run(pressed) {
          // Read before the imports are awaited: leaving during the load replaces the controller,
          // and the old click would otherwise get the signal of the next page.
          const { signal } = page;
          await (await import('./sheet-files.ts')).showImportedFiles(pressed as HTMLButtonElement, shell.api, signal);
        },
      },
    ],
    steps: [
      {
        at: 'leaving',
        name: 'imported files',
        run() {
          // Ends the work of the page being left. An aborted controller cannot be used again, so
          // the next page gets a new one.
          page.abort();
          page = new AbortController();
        },
      },
    ],
  };
};
