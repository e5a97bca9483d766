/** The dialog in which a member writes privately to the staff, with the fields of the two corrections. */

import { messageOf, path } from '../../kit/answers.ts';
import { area, input, selectField } from '../../kit/forms/form-controls.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { photoCreditFields, readPhotoCredits } from '../../kit/forms/photo-credit-fields.ts';
import { typedLinks } from '../../kit/forms/typed-lists.ts';
import { keepTyping } from '../../kit/forms/typing.ts';
import { askBeforeClosing } from '../../kit/forms/unsaved-dialog.ts';
import { loadGuard } from '../../kit/load-guard.ts';
import { fill, html, type Markup, nothing, spaced } from '../../kit/markup.ts';
import { fromHere } from '../../kit/page/from-here.ts';
import { dialogFrame, errorLine, formGrid, hint, submitButton } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { smallPhotoAddress } from '../../kit/widgets/photo-address.ts';
import type { CreditRequest, PrivateSubmission, SubmissionReceipt } from '../../records/submission-records.ts';
import { submissionKinds } from '../shared/submission-kinds.ts';
import './private-feedback.css';

const question = 'Close this feedback and discard the unsent text?';
/**
 * With required, the empty first option does not count as an answer, so the browser holds the form
 * back until the member picks a show and a record.
 */
const chosen = { attributes: html`required` };

/**
 * Loads the extra fields for a category, opens the dialog with them, redraws them as category or
 * target change, and turns the form into one submission. What the member typed lives in the form
 * itself; the closure keeps only the load guard.
 */
export const createPrivateFeedback = (shell: ScreenHelpers) => {
  const { api, state, dialog } = shell;
  // feedback and follow share this guard, so a newer load of either one makes the older result
  // stale, even if that arrives last.
  const loads = loadGuard();

  const attendanceCaseFields = (target: string, chosenShow: string): Markup => {
    // Newest first. The dates compare as text, so 2026-03-04 comes before 2026-01-02, and toSorted
    // copies the list so that the shared catalogue keeps its order.
    const shows = (state.catalogue?.events ?? []).toSorted((one, other) => other.date.localeCompare(one.date));
    // People also describe the show in their own words. These must not take back their choice.
    const event = shows.some(({ id }) => id === target) ? target : chosenShow;
    const choices = shows.map(({ id, date, title }) => [id, `${dayLabel(date)} · ${title}`] as const);
    const records = {
      '': 'Choose the correction',
      yes: 'I attended — verify my check-in',
      no: 'I did not attend — remove my check-in',
    };
    return html`${selectField('attendanceEvent', 'Show for attendance correction', [['', 'Choose the show'], ...choices], event, chosen)}
      ${selectField('attendanceVerified', 'Requested attendance record', Object.entries(records), '', chosen)}
      ${hint('Staff will review this against your recorded attendance.')}`;
  };

  /** The credit fields include the revision of the credits that they show. */
  const creditFields = async (target: string, heading = nothing): Promise<Markup> => {
    // The two loads run side by side, and a failure of either rejects the whole, which follow
    // turns into an error line.
    const [{ photo, photographers }] = await Promise.all([
      api<CreditRequest>(path`/credit-request?target=${target}`),
      shell.loadCatalog(),
    ]);
    // The revision travels in the image's data attribute, from which submissionOf reads it back. A
    // submission thus names the credits that the member saw.
    return html`<img src="${smallPhotoAddress(photo)}" alt="Photo for credit correction" data-credit-revision="${photo.revision}">
      ${heading}${photoCreditFields(state, photo, { photographers })}`;
  };

  /** The fields that a category needs besides the details. */
  const fieldsFor = async (kind: string, target: string, heading?: Markup, chosenShow = '') => {
    // attendanceCaseFields reads state.catalogue at once; without this wait a fresh page could
    // offer no shows.
    if (kind === 'attendance') await shell.loadCatalog();
    return {
      attendance: kind === 'attendance' ? attendanceCaseFields(target, chosenShow) : nothing,
      credit: kind === 'attribution' ? await creditFields(target, heading) : nothing,
    };
  };

  const slotOf = (form: HTMLFormElement, name: 'attendance' | 'credit') =>
    form.querySelector(`[data-request-${name}-fields]`) as HTMLElement;

  const show = (form: HTMLFormElement, fields: Record<'attendance' | 'credit', Markup>): void => {
    // Both slots are filled on every call, so no field of the former category remains to be sent
    // with the next one.
    for (const name of ['attendance', 'credit'] as const) fill(slotOf(form, name), fields[name]);
    form.dispatchEvent(new Event('kx-fields-drawn', { bubbles: true }));
  };

  /** Updates the fields after a change of category or target. */
  const follow = async (form: HTMLFormElement): Promise<void> => {
    const isLatest = loads.begin();
    // The chosen show is read now, before a redraw replaces its select. With the target 'The night
    // after' and the show 'new', the new select starts at 'new' again.
    const { kind, target, attendanceEvent } = textsOf(new FormData(form), 'kind', 'target', 'attendanceEvent');
    // Credits belong to their photo. A correction of the attendance is the member's own, whatever else they name.
    if (kind !== 'attendance') show(form, { attendance: nothing, credit: nothing });
    // A failed load still ends in something to draw: the message stands in the credit slot,
    // whichever category was asked for.
    const fields = await fieldsFor(kind, target, nothing, attendanceEvent).catch((failure) => ({
      attendance: nothing,
      credit: errorLine(messageOf(failure)),
    }));
    if (!isLatest()) return;
    // The member may have gone on writing in the meantime.
    const typing = keepTyping(form);
    // show discards the old inputs, so their values are noted before it and put back after it.
    show(form, fields);
    typing.restore(form);
  };

  // Builds the body in layers where later ones win: the raw form data, the texts from textsOf, the
  // list of links, then the correction. For attendance the chosen show replaces what was typed as
  // target, so 'The night after' with the show 'new' is sent as target 'new'.
  const submissionOf = (form: HTMLFormElement, data: FormData, requestId: string): PrivateSubmission => {
    const said = textsOf(data, 'kind', 'target', 'body', 'contact', 'evidenceLinks');
    const { attendanceEvent: eventId, attendanceVerified } = textsOf(data, 'attendanceEvent', 'attendanceVerified');
    // Without a photo this is NaN, which goes no further because only an attribution includes it.
    const revision = Number(form.querySelector<HTMLElement>('[data-credit-revision]')?.dataset.creditRevision);
    return {
      ...Object.fromEntries(data),
      ...said,
      evidenceLinks: typedLinks(said.evidenceLinks),
      requestId,
      ...(said.kind === 'attendance' && {
        target: eventId,
        correction: { eventId, verified: attendanceVerified === 'yes' },
      }),
      ...(said.kind === 'attribution' && { proposedCredits: { ...readPhotoCredits(data), revision } }),
    };
  };

  return {
    async feedback(kind = 'suggestion', target = '', body = ''): Promise<void> {
      const isLatest = loads.begin();
      const isHere = fromHere();
      // The fields load before the dialog opens, so a failed load rejects the call and no dialog
      // appears without its fields.
      const { attendance, credit } = await fieldsFor(kind, target, html`<h3>suggested credits</h3>`);
      // The member may have asked for other feedback or left the page during the load; then this
      // dialog must not open.
      if (!isLatest() || !isHere()) return;
      shell.modal(
        dialogFrame({
          eyebrow: 'private / K.X staff only',
          title: 'Send Private Feedback',
          line: 'This goes to staff. It won’t appear on your profile or change your achievements.',
          form: true,
          attributes: html`id="feedback-form" data-key="${crypto.randomUUID()}" data-unsaved-question="${question}"`,
          body: [
            formGrid([
              selectField(
                'kind',
                'Category',
                submissionKinds.map((key) => [key, spaced(key)] as const),
                kind,
              ),
              kind === 'attribution'
                ? html`<input type="hidden" name="target" value="${target}">`
                : input('target', 'Related event, image or profile', target, 'text', html`maxlength="200"`),
            ]),
            html`<div class="stack feedback-slot" data-request-attendance-fields>${attendance}</div>`,
            html`<div class="stack feedback-slot" data-request-credit-fields>${credit}</div>`,
            area(
              'evidenceLinks',
              'Evidence links / optional, one https link per line',
              '',
              html`maxlength="10000" rows="2"`,
            ),
            area('body', 'Details', body, html`required maxlength="4000" rows="4"`),
            input('contact', 'Contact email / optional', '', 'email', html`autocomplete="email"`),
          ],
          foot: submitButton(html`<span>send privately</span>`),
        }),
      );
      askBeforeClosing(dialog, dialog.querySelector('form') as HTMLFormElement, question);
    },

    follow,

    form: sending({
      inert: true,
      send: (form, data, requestId) =>
        api<SubmissionReceipt>('/submissions', 'POST', submissionOf(form, data, requestId)),
      saved({ message, href }: SubmissionReceipt, form) {
        shell.toast(message);
        // Leave members alone who have gone on to something else.
        if (!form.isConnected || !dialog.open) return;
        dialog.close();
        // Only an address within the page is followed. A missing href or one to another site leads
        // to the list of cases instead.
        shell.go(href?.startsWith('#/') ? href : '#/cases');
      },
      listedIn: ['Your private cases', '#/cases'],
      /** The photo's credits have changed: show the newest, except for those that the member corrected. */
      async onConflict(form) {
        const { kind, target } = textsOf(new FormData(form), 'kind', 'target');
        // This brings the current revision into the form too, so the next send no longer names the
        // old one.
        const fields = await fieldsFor(kind, target);
        const typing = keepTyping(form);
        show(form, fields);
        typing.restore(form);
        // show has already sent this event, but before the typing was back; the second one lets
        // listeners see the restored values.
        form.dispatchEvent(new Event('kx-fields-drawn', { bubbles: true }));
      },
    }),
  };
};

export type PrivateFeedback = ReturnType<typeof createPrivateFeedback>;
