/** Mistakes in a show's listing: anybody can report one, and staff review it. */

import { path } from '../../kit/answers.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { area, input, selectField } from '../../kit/forms/form-controls.ts';
import { type Sending, sending } from '../../kit/forms/form-sender.ts';
import { renewFields } from '../../kit/forms/typing.ts';
import { built, html, type Markup, nothing } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { deviceStore } from '../../kit/sync/device-store.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { Told } from '../../records/plain-answers.ts';
import type {
  CorrectionField,
  CorrectionForReview,
  CorrectionReceipt,
  CorrectionReviewed,
  CorrectionStatus,
  CorrectionsForReview,
} from '../../records/show-answers.ts';

/**
 * Labels by field key. The order here is the order of the choices in the visitor's form, and the
 * same labels head the reports that staff read.
 */
export const correctionFields: Record<CorrectionField, string> = {
  date: 'Date',
  doors: 'Doors',
  show_time: 'Music start',
  lineup: 'Lineup',
  venue: 'Venue',
  age: 'Age policy',
  price: 'Price or tickets',
  access: 'Arrival and access',
  flyer_credit: 'Flyer credit',
  description: 'Description',
  other: 'Other',
};

/* ---- What visitors send ---- */

/** The last receipt for each show, kept until the tab is closed. */
const receipts = deviceStore('kx-show-correction-receipt', { tab: true, plain: true });

/**
 * The button carries the show, not the receipt id, so it keeps working when a later report
 * replaces the stored id. The status paragraph has to stay beside the button, as `checkReceipt`
 * looks for it in the button's parent.
 */
const receiptButton = (show: string): Markup =>
  html`<div class="actions" data-correction-receipt><button type="button" class="pill" data-check-receipt="${show}">Check private receipt</button><p role="status"></p></div>`;

/**
 * The form's `data-show-correction` is where `send` and `saved` find the show again. The date
 * appears only together with a title. If this tab already holds a receipt for the show, its button
 * is drawn right after the form, the same place where `saved` puts it.
 */
export const guestCorrectionMarkup = (show: string, { title = '', date = '' } = {}): Markup =>
  html`<details class="ev-more show-correction"><summary>Flag a mistake on this show</summary>
    ${title && html`<p><strong>${title}</strong>${date && ` · ${dayLabel(date)}`}</p>`}
    <p>Send the specific correction privately to K.X’s review team.</p>
    <form class="sheet-form" data-show-correction="${show}">
      ${selectField('field', 'Field', Object.entries(correctionFields), '', { attributes: html`required ${preselected}` })}
      ${area('message', 'What should change?', '', html`required maxlength="3000" rows="4"`)}
      ${input('sourceUrl', 'Public source link (optional)', '', 'url', html`maxlength="2048"`)}
      <p class="form-error" role="alert"></p><p role="status" data-correction-status></p>
      <div class="actions"><button class="pill primary">Send correction</button></div>
    </form>${receipts.get(show) && receiptButton(show)}</details>`;

/**
 * Writes to the form's own status line, and does nothing if the form has none. Both kinds of form
 * use it.
 */
const say = (form: HTMLFormElement, words: string): void => {
  const line = form.querySelector('[data-correction-status]');
  if (line) line.textContent = words;
};

/**
 * Sends a visitor's report and turns the answer into a receipt. `send` reads the show from the
 * form and `saved` stores the returned id under it, where `checkReceipt` finds it later.
 */
export const guestCorrectionForm = ({ api }: Pick<ScreenHelpers, 'api'>): Sending<unknown> =>
  sending({
    // A report cannot be edited after it was sent, so the form is emptied instead of being marked as saved.
    staysUnsaved: true,
    onConflict: 'kept',
    send(form, data, requestId) {
      // Clears the words of the previous report, so that an old thank-you does not stand beside a
      // new failure.
      say(form, '');
      const address = path`/entry/shows/${form.dataset.showCorrection ?? ''}/corrections`;
      // The request id is spread in last, so no form field can replace it. It comes from the
      // sender, which repeats it when a failed report is tried again.
      return api<CorrectionReceipt>(address, 'POST', { ...Object.fromEntries(data), requestId });
    },
    saved({ id, message }: CorrectionReceipt, form) {
      const show = form.dataset.showCorrection ?? '';
      // There is one receipt per show: a second report replaces the id of the first, and the
      // button then asks about the newer one.
      receipts.set(show, id);
      // Looks in the parent because the receipt is a sibling of the form. Without this check every
      // further report would add another button.
      if (!form.parentElement?.querySelector('[data-correction-receipt]')) form.after(built(receiptButton(show)));
      form.reset();
      say(form, message);
    },
  });

/**
 * Asks how the last report for a show is getting on and writes the answer beside the button. The
 * stored id is read at the press, so a button that was drawn earlier still asks about the latest
 * report.
 */
export const checkReceipt = async ({ api }: Pick<ScreenHelpers, 'api'>, button: HTMLButtonElement): Promise<void> => {
  const show = button.dataset.checkReceipt ?? '';
  const receipt = receipts.get(show);
  const line = button.parentElement?.querySelector('[role=status]') as HTMLElement;
  // A failed request is turned into its message, so success, failure and a missing receipt all end
  // as words in the same line. The button is disabled until they are there.
  line.textContent = await whileDisabled([button], async () => {
    if (!receipt) return 'No receipt saved on this tab.';
    const answer = api<Told>(path`/entry/shows/${show}/corrections/${receipt}`);
    return answer.then(
      ({ message }) => message,
      ({ message }: Error) => message,
    );
  });
};

/* ---- The review by staff ---- */

const reviewChoices: [CorrectionStatus, string][] = [
  ['reviewing', 'Reviewing'],
  ['resolved', 'Resolved'],
  ['closed', 'Closed'],
];

/**
 * Resolved and closed are final: the review form is disabled for both, when it is drawn and after
 * it was saved.
 */
const isOver = (status: string): boolean => status === 'resolved' || status === 'closed';

/**
 * Without any reports there is no section at all, not even its heading.
 */
export const correctionReviewMarkup = (show: string, items: readonly CorrectionForReview[]): Markup =>
  items.length
    ? html`<section class="stack correction-review">
      <h2>Corrections for this show</h2>
      <p class="hint">Verify each change in the show editor. Update the receipt after review.</p>
      ${items.map((item) => correctionForReview(show, item))}
    </section>`
    : nothing;

/**
 * The hidden `status` is the state that staff were looking at, and `action` is the one they
 * choose. Both are sent, so a server can tell when the report has moved on meanwhile. A new report
 * preselects "Reviewing"; one that is over shows its final status in a disabled fieldset. This
 * part is separate from the form so that a conflict can renew it alone.
 */
const reviewFields = ({ status }: CorrectionForReview): Markup => html`
  <input type="hidden" name="status" value="${status}">
  <fieldset class="filter-bar" ${isOver(status) && html`disabled`}>
    ${selectField('action', 'Review status', reviewChoices, isOver(status) ? status : 'reviewing')}
    <button class="pill">Update receipt</button>
  </fieldset>
  <p class="form-error work-error" role="alert"></p>
  <p class="status-line" role="status" data-correction-status></p>`;

/**
 * Draws one report with its form. The two data attributes hold the report and the show, from which
 * `correctionReviewForm` builds its addresses. A field without a label here is headed "Show
 * detail".
 */
const correctionForReview = (show: string, correction: CorrectionForReview): Markup => {
  const { id, field, body, olderRevision } = correction;
  return html`<article class="panel stack"><h3>${correctionFields[field] ?? 'Show detail'}</h3><p class="ev-lines">${body}</p>
    ${olderRevision && html`<p class="muted">This report was sent about an older revision. Compare it with the current listing.</p>`}
    <form class="agency-form" data-correction-review="${id}" data-show="${show}">${reviewFields(correction)}</form></article>`;
};

/**
 * Moves a report from one status to the next. The hidden `status` must be kept up to date by
 * `saved` and `onConflict`, as the form stays on the page and may be sent again: after new to
 * reviewing, the next body is `status: reviewing, action: resolved`.
 */
export const correctionReviewForm = ({ api }: Pick<ScreenHelpers, 'api'>): Sending<unknown> =>
  sending({
    send(form, data) {
      say(form, '');
      const { show = '', correctionReview = '' } = form.dataset;
      return api<CorrectionReviewed>(
        path`/events/${show}/correction-review/${correctionReview}`,
        'POST',
        Object.fromEntries(data),
      );
    },
    async onConflict(form) {
      const { show = '', correctionReview = '' } = form.dataset;
      // There is no request for a single report, so the show's whole list is read and searched. If
      // the report is no longer in it, the form stays as it is.
      const { items } = await api<CorrectionsForReview>(path`/events/${show}/correction-review`);
      const newest = items.find(({ id }) => id === correctionReview);
      if (newest) renewFields(form, reviewFields(newest));
    },
    saved({ status, message }: { status: CorrectionStatus; message: string }, form) {
      // The answer's status becomes the starting point of the next update. Without this line a
      // second update would still claim the old status.
      (form.elements.namedItem('status') as HTMLInputElement).value = status;
      (form.querySelector('fieldset') as HTMLFieldSetElement).disabled = isOver(status);
      say(form, message);
    },
  });
