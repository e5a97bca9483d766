/** The dialog for a private report to the administrators, and its receipt. */
import { area, input, labelWithNote, selectField } from '../../kit/forms/form-controls.ts';
import { imageUpload } from '../../kit/forms/image-upload.ts';
import { typedLinks } from '../../kit/forms/typed-lists.ts';
import { askBeforeClosing } from '../../kit/forms/unsaved-dialog.ts';
import { html } from '../../kit/markup.ts';
import { dialogFrame, fileLine, formGrid, linkButton, submitButton } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { pictures } from '../../kit/small-markup.ts';
import { fileId } from '../../kit/sync/request-ids.ts';
import type { PrivateReport, ReportReceipt } from '../../records/case-records.ts';
import { reportCategories, reportedTypes } from '../shared/post-vocabulary.ts';

const question = 'Close this report and discard the unsent changes?';

const named = (keys: readonly string[]) => keys.map((key) => [key, key] as const);

/** The ids of images that are already uploaded, so that a retry sends the same report. */
const stored = new WeakMap<File, string>();

export const createPrivateReports = ({ api, dialog, modal, toast }: ScreenHelpers) => ({
  /** `target` is an item's id, optionally with its type and a colon before it. */
  report(target = '', type = ''): void {
    const told = reportedTypes.find((known) => target.startsWith(`${known}:`));
    modal(
      dialogFrame({
        title: 'Report privately',
        line: 'K.X admins receive this report. Your name and evidence are not published.',
        form: true,
        attributes: html`id="community-report-form" data-unsaved-question="${question}"`,
        errorHook: html`data-publish-error`,
        body: formGrid(html`${selectField('targetType', 'Item type', named(reportedTypes), told ?? (type || 'post'))}
          ${input('targetId', 'Related item', told ? target.slice(told.length + 1) : target, 'text', html`required maxlength="200"`)}
          ${selectField('category', 'Category', named(reportCategories), 'other')}
          ${area('reason', 'Reason', '', html`required maxlength="4000" rows="4"`)}
          ${area('evidenceLinks', 'Evidence links / optional, one https link per line', '', html`maxlength="10300" rows="2"`)}
          ${fileLine('evidenceImage', labelWithNote('Evidence image / optional'), { accept: pictures })}`),
        foot: submitButton('Send private report'),
      }),
    );
    askBeforeClosing(dialog, dialog.querySelector('form') as HTMLFormElement, question);
  },

  async send(form: HTMLFormElement, data: FormData, requestId: string): Promise<ReportReceipt> {
    const sent = (name: string) => String(data.get(name) ?? '');
    const file = (form.elements.namedItem('evidenceImage') as HTMLInputElement).files?.[0];
    if (file && !stored.has(file)) {
      // Each image has a request id of its own: with the report's id, a second image would count as a retry of the
      // first.
      const evidence = await imageUpload(api, file, 'Private report evidence', '', fileId(form, file));
      if (evidence) stored.set(file, evidence.id);
    }
    return api<ReportReceipt>('/reports', 'POST', {
      requestId,
      targetType: sent('targetType'),
      targetId: sent('targetId'),
      category: sent('category'),
      reason: sent('reason'),
      evidenceLinks: typedLinks(sent('evidenceLinks')),
      evidenceMediaId: (file && stored.get(file)) ?? '',
    } satisfies PrivateReport);
  },

  received({ id, message, status }: ReportReceipt, form: HTMLFormElement) {
    // Another dialog has replaced the form in the meantime.
    if (!form.isConnected) return toast(`Report received. Receipt: ${id}`);
    modal(
      dialogFrame({
        title: 'Report received',
        body: html`<p>${message}</p>
          <p>Receipt: <code>${id}</code></p>
          <p>Status: ${status}</p>`,
        foot: linkButton('#/feedback', 'View your private submissions'),
      }),
    );
  },
});

export type PrivateReports = ReturnType<typeof createPrivateReports>;
