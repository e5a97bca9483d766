/** The Show Sheet: its page, saving, printing and the fan preview. */
import { path } from '../../kit/answers.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import { printSheet } from '../../kit/page/print-sheet.ts';
import { actions, button, emptyLine } from '../../kit/parts.ts';
import type { Drawn, ScreenHelpers, Visit } from '../../kit/room.ts';
import type { GuidedView, ProductionView } from '../../records/production-records.ts';
import { mountShowSheetLineup } from './sheet-lineup.ts';
import type { SheetAtWork } from './sheet-saving.ts';
import { showSheetDocument } from './show-sheet-document.ts';
import './show-sheet.css';

export type ShowSheetScreen = ReturnType<typeof createShowSheet>;

export const sheet = (view: GuidedView): Markup => {
  const { rights, guide } = view;
  // Either right is enough, but neither helps once the show is past, cancelled or removed: then an
  // admin reads the sheet too.
  const canEdit =
    Boolean(rights.editProduction || rights.admin) && !['past', 'cancelled', 'removed'].includes(guide.showState);
  return html`<section class="show-sheet toast-on-top" data-visual-sheet>
    ${actions([
      button('Print', { kind: 'text', attributes: html`data-print-sheet` }),
      guide.homepageTicket.eligible && button('Fan preview', { kind: 'text', attributes: html`data-preview-sheet` }),
    ])}
    ${showSheetDocument(view, { canEdit })}
  </section>`;
};

/** Draws the run of show, which is only visible in print. */
const drawPrintedRun = async (root: ParentNode, view: GuidedView): Promise<void> => {
  const { printedRun } = await import('./printed-run.ts');
  // Looked up after the import has finished. If the root holds no such place, nothing is drawn.
  const place = root.querySelector('[data-printed-run]');
  if (place) fill(place, html`${printedRun(view)}`);
};

const hasGuide = (view: ProductionView): view is GuidedView => Boolean(view.guide);

const loadSaving = () => import('./sheet-saving.ts');

/**
 * `page` reads the production and returns the markup, and `arrive` runs once that markup is in the
 * document. `page` therefore leaves the view under its visit, and `arrive` picks it up and makes
 * it the sheet at work.
 */
export const createShowSheet = (shell: ScreenHelpers) => {
  const views = new WeakMap<Visit, GuidedView>();
  // One object for the life of the screen, shared with sheetForm, which reads `shown` when it
  // sends.
  const atWork: SheetAtWork = {};

  return {
    page(visit: Visit<{ show: string; focus?: string }>): Promise<Markup> {
      // Starts loading in parallel with the workspace's own records. Nothing waits for it if the member may not open
      // the tab.
      const reading = shell.api<ProductionView>(path`/workspace/shows/${visit.params.show}`);
      // Marks a failure as handled in case nothing ever waits for it. The promise itself still
      // rejects, so the wait below sees the error.
      reading.catch(() => {});
      return shell.screen('showWorkspace').call('page', visit, 'sheet', async () => {
        const view = await visit.fresh(reading);
        // The sheet's facts belong to the guide, and a production may have none.
        if (!hasGuide(view)) return emptyLine('Not available');
        views.set(visit, view);
        return sheet(view);
      });
    },

    arrive({ root, visit }: Drawn): void {
      const view = views.get(visit);
      // Set before any early return, so that drawing a page without a sheet clears it and a
      // preview cannot show the show left behind.
      atWork.shown = view;
      if (view) void drawPrintedRun(root, view);
      const form = root.querySelector<HTMLFormElement>('form[data-guide-form="show-sheet"]');
      if (!view || !form) return;
      mountShowSheetLineup(form, view.guide.sheetBands);
      form.addEventListener('kx-unlisted', ({ detail }) => {
        form.dataset.unlistedVenue = detail;
      });
      // A venue picked from the list settles the matter, so the note of the unmatched text is
      // dropped and the next save is not stopped by it.
      form.querySelector('[name="venueId"]')?.addEventListener('change', () => delete form.dataset.unlistedVenue);
      const follow = async () => (await loadSaving()).followSheet(form, view);
      // Runs once straight away, because typing restored by a redraw may equal the values that are
      // saved by now.
      void follow();
      for (const type of ['input', 'change']) form.addEventListener(type, follow);
    },

    form: async () => (await loadSaving()).sheetForm(shell, atWork),

    print: printSheet,

    async preview(): Promise<void> {
      const { fanPreview } = await import('./fan-preview.ts');
      // Read after the import, so the preview shows the sheet that is at work by then.
      if (atWork.shown) shell.modal(fanPreview(atWork.shown.guide));
    },
  };
};
