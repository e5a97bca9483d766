/** Cancelling a show: asks for a reason, and shows the consequences before the confirmation. */
import { path } from '../../kit/answers.ts';
import { hiddenField, reasonField } from '../../kit/forms/form-controls.ts';
import { entriesOf } from '../../kit/forms/path-form.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { asTyped, facts, formFrame, submitButton } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { reviewPage } from '../../kit/sync/review-page.ts';
import type { ShowManagement } from '../../records/show-cycle-records.ts';

/**
 * What one submitted form boils down to. It is read from the form once, then used by both the
 * confirmation panel and the final request, so what was confirmed is what gets sent.
 */
interface Cancellation {
  route: string;
  title: string;
  body: Record<string, string>;
}

/**
 * The show's id and title ride on data attributes, which showCancelling reads back through
 * dataset; data-show-cancel is also the selector by which the room finds this form. The revision
 * and fingerprint are ordinary fields, so they reach the request body with the reason.
 */
export const cancelForm = (show: string, { event, revision, listingFingerprint }: ShowManagement): Markup =>
  formFrame({
    body: [
      hiddenField('revision', revision),
      hiddenField('listingFingerprint', listingFingerprint),
      reasonField('Reason for cancelling', 1000),
    ],
    actions: submitButton('Cancel show', { kind: 'danger' }),
    attributes: html`data-show-cancel="${show}" data-show-title="${event.title}" data-key="cancel ${show}"`,
  });

export const showCancelling = (shell: ScreenHelpers) =>
  reviewPage<Cancellation, undefined>(shell, {
    // The action is written after the spread, so a form field of the same name could not replace
    // it.
    input: ({ dataset }, data) => ({
      route: path`/workspace/shows/${dataset.showCancel ?? ''}/manage`,
      title: dataset.showTitle ?? '',
      body: { ...entriesOf(data), action: 'cancel' },
    }),
    // Nothing is fetched before the confirmation: the panel's wording is fixed, apart from the
    // title and reason already in the form.
    preview: async () => undefined,
    apply: ({ route, body }, _, requestId) => shell.api(route, 'POST', { ...body, requestId }),
    panel: (_, { title, body }) => ({
      title: `Cancel ${title}?`,
      body: [html`<p>Its crew is told at once.</p>`, facts([['Reason', asTyped(body.reason ?? '')]])],
      confirm: 'Yes, cancel this show',
      danger: true,
    }),
    texts: { refused: '', failed: '', done: 'Saved.', cancel: 'Keep the show' },
  });
