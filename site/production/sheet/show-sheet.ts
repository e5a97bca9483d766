/** The Show Sheet: its page, its save, its print and its fan preview. */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { errorLine, sending } from '../../kit/forms/form-sender.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import { printSheet } from '../../kit/page/print-sheet.ts';
import { actions, button } from '../../kit/parts.ts';
import type { Drawn, ScreenHelpers, Visit } from '../../kit/room.ts';
import type { GuidedView } from '../../records/production-records.ts';
import type { ShowSheet, ShowSheetEdit } from '../../records/show-sheet-records.ts';
import { mountShowSheetLineup } from './sheet-lineup.ts';
import { showSheetDocument } from './show-sheet-document.ts';
import './show-sheet.css';

export type ShowSheetScreen = ReturnType<typeof createShowSheet>;

export const sheet = (view: GuidedView, news?: Markup): Markup => {
  const { rights, guide } = view;
  const canEdit =
    Boolean(rights.editProduction || rights.admin) && !['past', 'cancelled', 'removed'].includes(guide.showState);
  return html`<section class="show-sheet" data-visual-sheet>
    ${actions([
      button('Print', { attributes: html`data-print-sheet` }),
      guide.homepageTicket.eligible && button('Fan preview', { attributes: html`data-preview-sheet` }),
    ])}
    ${showSheetDocument(view, { canEdit, ...(news && { news }) })}
  </section>`;
};

/** The facts that the form says otherwise than the sheet it was drawn from. */
const sheetEdits = (form: HTMLFormElement, facts: ShowSheet): ShowSheetEdit['fields'] => {
  const sneakPeek = form.querySelector<HTMLInputElement>('[name="sneakPeek"]');
  const said = { ...Object.fromEntries(new FormData(form)), ...(sneakPeek && { sneakPeek: sneakPeek.checked }) };
  return Object.fromEntries(
    Object.entries(said).filter(([name, value]) => name in facts && value !== facts[name as keyof ShowSheet]),
  );
};

/** Only print shows it. */
const drawPrintedRun = async (root: ParentNode, view: GuidedView): Promise<void> => {
  const { printedRun } = await import('./printed-run.ts');
  const place = root.querySelector('[data-printed-run]');
  if (place) fill(place, html`${printedRun(view)}`);
};

export const createShowSheet = (shell: ScreenHelpers) => {
  const views = new WeakMap<Visit, GuidedView>();
  let shown: GuidedView | undefined;
  let modeBeforeSave: string | undefined;

  return {
    page(visit: Visit<{ show: string; focus?: string }>): Promise<Markup> {
      // Asked for beside the workspace's own records; who may not open the tab never waits for it.
      const reading = shell.api<GuidedView>(path`/workspace/shows/${visit.at.show}`);
      reading.catch(() => {});
      return shell.screen('showWorkspace').call('page', visit, 'sheet', async () => {
        const view = await visit.fresh(reading);
        views.set(visit, view);
        if (modeBeforeSave === undefined || modeBeforeSave === view.guide.homepageTicket.mode) return sheet(view);
        const { listingNews } = await import('./publishing-words.ts');
        return sheet(view, listingNews(view));
      });
    },

    arrive({ root, visit }: Drawn): void {
      shown = views.get(visit);
      if (shown) void drawPrintedRun(root, shown);
      const form = root.querySelector<HTMLFormElement>('form[data-guide-form="show-sheet"]');
      if (!shown || !form) return;
      const { sheetFacts, sheetBands } = shown.guide;
      mountShowSheetLineup(form, sheetBands);
      const view = shown;
      const tellOfPublishing = async () => {
        const { publishingWords } = await import('./publishing-words.ts');
        const line = form.querySelector('.sheet-publishes');
        const words = publishingWords(view, new FormData(form));
        if (line && line.textContent !== words) line.textContent = words;
      };
      void tellOfPublishing();
      // What was put back as it stood is not asked about on leaving.
      for (const type of ['input', 'change'])
        form.addEventListener(type, () => {
          void tellOfPublishing();
          if (form.matches(':valid') && !Object.keys(sheetEdits(form, sheetFacts)).length) forgetTyping(form);
        });
    },

    form: sending({
      async send(form, data): Promise<string> {
        const { event, project, guide } = shown as GuidedView;
        const fields = sheetEdits(form, guide.sheetFacts);
        const requestDate = data.get('intent') === 'request-date';
        if (!requestDate && !Object.keys(fields).length) return '';
        const { listingRevision } = guide.sheetFacts;
        const edit: ShowSheetEdit = { revision: project.revision, listingRevision, fields, requestDate };
        await shell.api(path`/workspace/shows/${event.id}/guide/sheet`, 'PUT', edit);
        // Should the page fail to follow, the next edit is still measured against what is saved.
        Object.assign(guide.sheetFacts, fields);
        return requestDate ? 'Date approval requested.' : 'Show Sheet saved.';
      },
      async saved(message: string) {
        const before = shown?.guide.homepageTicket.mode;
        modeBeforeSave = before;
        const isDrawn = message && (await drawAfterWrite(shell, { message, success: true }));
        modeBeforeSave = undefined;
        // The public sees the show now, or no longer: nobody may overlook that.
        if (isDrawn && shown?.guide.homepageTicket.mode !== before)
          document.querySelector('.sheet-badge')?.scrollIntoView({ block: 'center' });
      },
      latest: async (form) => (await import('../../kit/forms/settled-fields.ts')).drawLatestWithoutSettled(form, shell),
      failed: (_, form) => errorLine(form).scrollIntoView({ block: 'nearest' }),
    }),

    print: printSheet,

    async preview(): Promise<void> {
      const { fanPreview } = await import('./fan-preview.ts');
      if (shown) shell.modal(fanPreview(shown.guide));
    },
  };
};
