/** Verifying that a show took place, and undoing a mistaken verification. */

import { path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { consent } from '../../kit/forms/choices.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { type FoldOptions, fold, formFrame, hint, recordList, recordRow, submitButton } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { instantLabel } from '../../kit/time/labels.ts';
import type { OccurrenceChange, OccurrenceVerification } from '../../records/desk-records.ts';

/**
 * Draws the completion state of one show as a fold, with the forms that `occurrenceForm` sends.
 * The wording comes from `completed` and `cancelled`, while `canComplete` and `canClear` each
 * decide whether their own form appears, so text and forms are chosen separately.
 */
export const occurrenceControls = (
  record: OccurrenceVerification | undefined,
  show: string,
  options: Pick<FoldOptions, 'boxed'> = {},
): Markup => {
  // Without a record there is no revision or fingerprint to send, so nothing is drawn.
  if (!record) return nothing;
  const { completed, cancelled, canComplete, canClear, history, timeZone, revision, listingFingerprint } = record;
  // Times are read in the show's zone, not the reader's, and the zone label beside them says so.
  const when = (at?: string) => `${instantLabel(at, { zone: timeZone })} · ${eventLocalTimeLabel(timeZone)}`;
  // The `data-` attributes carry what the fields do not: `send` below reads them back from the
  // dataset. Revision and fingerprint are those of the record drawn here, so a request names the
  // state the person was looking at. The action is part of `data-key`, which keeps the two forms
  // apart.
  const form = (action: string, body: Value, actions: Value) =>
    formFrame({
      attributes: html`data-occurrence-form="${action}" data-key="occurrence ${action}" data-id="${show}" data-revision="${revision}" data-fingerprint="${listingFingerprint}"`,
      body,
      actions,
    });
  // The first match wins: a show both completed and cancelled reads as verified, and a cancelled
  // one gets the cancellation text even if `canComplete` is set.
  const state =
    (completed && `Verified ${when(record.at)}.`) ||
    (cancelled && 'This show is cancelled. Resolve its cancellation before verifying completion.') ||
    (canComplete
      ? 'Confirm after the show has actually happened and finished.'
      : 'Verification opens on the recorded show date.');
  // The last ten entries, last one first: of 12 entries, the 12th down to the 3rd are shown.
  // `slice` makes a copy, so `reverse` leaves the record's own array in order.
  const past = history
    .slice(-10)
    .reverse()
    .map(({ action, actorName, at, reason }) =>
      recordRow({
        title: action === 'complete' ? 'Verified complete' : 'Verification removed',
        line: [actorName || 'Recorded staff member', when(at)],
        body: reason && html`<p>${reason}</p>`,
      }),
    );
  // `options` is spread first, so the class and the hook set here cannot be replaced by the
  // caller.
  return fold(
    completed ? 'Show verified complete' : 'Verify show completion',
    [
      html`<p>${state} Tasks, phases, attendance and payments stay unchanged.</p>`,
      canComplete &&
        form(
          'complete',
          html`${consent('confirm', 'I confirm this show happened and has finished.')}
            <label><span>Completion note <span class="muted">(optional)</span></span><textarea name="reason" maxlength="1000" rows="2"></textarea></label>`,
          submitButton('Verify show completed'),
        ),
      canClear &&
        fold('Correct a mistaken verification', [
          hint(
            'Removes the completion claim and keeps its history. This does not reopen tickets, undo a cancellation or change payments.',
          ),
          form(
            'clear',
            html`<label>Reason for correction<textarea name="reason" required maxlength="1000" rows="2"></textarea></label>`,
            submitButton('Remove completion verification', { kind: 'danger' }),
          ),
        ]),
      past.length > 0 && fold('Verification history', recordList(past)),
    ],
    {
      ...options,
      className: 'show-occurrence',
      attributes: html`data-show-occurrence`,
    },
  );
};

/** The form row for `[data-occurrence-form]`. */
export const occurrenceForm = (shell: Pick<ScreenHelpers, 'api' | 'render' | 'toast'>) =>
  sending({
    // Dataset values are text, hence `Number(revision)`. A ticked checkbox is present in the form
    // data and an unticked one is absent, so `has` gives the boolean; the `clear` form has no such
    // box and sends `false`.
    send: ({ dataset: { occurrenceForm: action, id = '', revision, fingerprint } }, data) =>
      shell.api(path`/workspace/shows/${id}/occurrence`, 'POST', {
        action,
        confirm: data.has('confirm'),
        ...textsOf(data, 'reason'),
        revision: Number(revision),
        listingFingerprint: fingerprint,
      } satisfies OccurrenceChange),
    // The message depends on the action of the form that was sent; anything but `clear` is
    // reported as a completion.
    saved: (_, { dataset }) =>
      drawAfterWrite(shell, {
        message: dataset.occurrenceForm === 'clear' ? 'Completion verification removed.' : 'Show verified complete.',
      }),
    onConflict: 'drawn',
  });
