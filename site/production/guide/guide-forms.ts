/** Sends the forms of the guide. Pending autosaves are sent first, so that the redraw after the write loses nothing. */

import { apiError, beforeWrite, path } from '../../kit/answers.ts';
import { drawAfterWrite, drawLatest } from '../../kit/forms/after-write.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { goOn, sendForm } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { saveUnsavedWork } from '../../kit/forms/unsaved-work.ts';
import { setText } from '../../kit/page/set-text.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { GuidedView } from '../../records/production-records.ts';
import { markApproved } from '../shared/live-marks.ts';
import { equal } from '../shared/row-patch.ts';
import { sendDeadlines } from './deadline-form.ts';
import type { PhaseForm } from './phase-form.ts';
import { startAndAge } from './staff-decisions.ts';

/**
 * The three helpers that sending needs: the request function, the toast and the redraw.
 */
export type GuideShell = Pick<ScreenHelpers, 'api' | 'toast' | 'render'>;

/**
 * How one kind of form becomes one request. The revision is not part of it, because `write` in
 * `sendGuideForm` adds that when it sends.
 */
interface Write {
  method: 'PUT' | 'POST';
  /** Relative to the show's path; `:` is replaced by the form's phase. */
  path: string;
  /**
   * The result is spread after `revision`, so a key of that name returned here would replace the
   * revision that was checked.
   */
  body(data: FormData): object;
  /**
   * The saved values that this form sends back whole. If somebody has changed them in the meantime, the form is not
   * sent. Forms that do not follow the live view have these values in their field `drawn`.
   */
  overwrites?(view: GuidedView): unknown;
}

/**
 * An unticked checkbox is missing from form data, so its presence is turned into an explicit true
 * or false. With only `confirm` ticked, asking for `revoke` and `confirm` gives `{ revoke: false,
 * confirm: true }`.
 */
const ticked = (data: FormData, ...names: string[]) => Object.fromEntries(names.map((name) => [name, data.has(name)]));

/**
 * The keys are the `data-guide-form` values of the forms. Schedules and assignments are absent
 * because they have senders of their own.
 */
const writes: Record<string, Write> = {
  'homepage-ticket': {
    method: 'PUT',
    path: 'guide/homepage-ticket',
    body: (data) => ({
      ...textsOf(data, 'url'),
      publicListing: { ...ticked(data, 'sneakPeek'), ...textsOf(data, 'livestreamUrl', 'endTime') },
    }),
    // The body nests three of these values under `publicListing`, while the saved record holds
    // them flat. A field added to the body belongs here too, or a change made to it elsewhere
    // would be overwritten unnoticed.
    overwrites: ({ guide: { homepageTicket: saved } }) => [
      saved.url,
      saved.sneakPeek,
      saved.livestreamUrl,
      saved.endTime,
    ],
  },
  date: {
    method: 'POST',
    path: 'guide/date',
    body: (data) => textsOf(data, 'status', 'date', 'venueId', 'note'),
    // Both the date approval and the venue decision count, so a change to either stops this form.
    overwrites: ({ guide }) => [guide.dateApproval, guide.venueDecision],
  },
  'guestlist-time': {
    method: 'PUT',
    path: 'guide/guestlist-time',
    // When the form has no `age` entry, the spread of `false` adds nothing and the key stays out
    // of the request.
    body: (data) => ({ ...textsOf(data, 'time'), ...(data.has('age') && textsOf(data, 'age')) }),
    overwrites: startAndAge,
  },
  link: { method: 'POST', path: 'guide/link', body: (data) => textsOf(data, 'eventId') },
  'content-stage': { method: 'PUT', path: 'content-stage', body: (data) => textsOf(data, 'stage') },
  review: {
    method: 'POST',
    path: 'guide/:/review',
    // Several ticks can share the name `correctionFields`; `getAll` collects them and gives an
    // empty list when none is ticked.
    body: (data) => ({ ...textsOf(data, 'status', 'note'), correctionFields: data.getAll('correctionFields') }),
  },
  exception: {
    method: 'POST',
    path: 'guide/:/exception',
    body: (data) => ({ ...textsOf(data, 'key', 'reason', 'replacement'), ...ticked(data, 'revoke', 'confirm') }),
  },
  'phase-task': {
    method: 'POST',
    path: 'guide/:/phase-task',
    body: (data) => ({ ...textsOf(data, 'taskId', 'reason'), ...ticked(data, 'confirm') }),
  },
};

/**
 * A form without a kind falls back to the empty string, which is no key of `writes`, and so is not
 * a guide write.
 */
export const isGuideWrite = (kind = ''): boolean => kind in writes || kind === 'schedule' || kind === 'assignment';

/**
 * The fields of `more` are spread last, so the phase and operation id win over form fields with
 * the same names.
 */
const assign = (
  { api }: GuideShell,
  show: string,
  data: FormData,
  more: { guidePhase: string; operationId: string },
): Promise<{ id: string }> => {
  // Stops before any request when somebody is assigned without a pay basis. Tasks of the kind
  // `decision` are exempt, and so are tasks without an assignee.
  if (data.get('assignee') && data.get('kind') !== 'decision' && !data.get('payoutBasis'))
    throw new Error('Choose flat or hourly pay and enter an amount. Enter 0 for unpaid.');
  return api(`${show}/tasks`, 'POST', { ...Object.fromEntries(data), ...more });
};

/**
 * Runs one form from press to redraw: unsaved work goes first, then the request for its kind, then
 * `saved` or `onConflict`. The kind must be one that `isGuideWrite` accepts, since `writes` is
 * read without a further check.
 */
export const sendGuideForm = (
  shell: GuideShell,
  view: GuidedView,
  form: HTMLFormElement,
  pressed: HTMLElement | null,
): Promise<boolean> => {
  const { api, toast } = shell;
  const { guideForm: kind = '', phase = '' } = form.dataset;
  const show = path`/workspace/shows/${view.event.id}`;
  // Decided once at the press, like `isApproval` below, so `saved` judges the form as it was then,
  // whatever has changed on it during sending.
  const isPreview = kind === 'schedule' && !form.dataset.deadlinePreview;
  const isApproval = kind === 'review' && new FormData(form).get('status') === 'passed';

  // Forms with `overwrites` fetch the show again and compare only the values they would replace.
  // If those are equal, the newer revision is sent, so an unrelated change does not block the
  // form: drawn at revision 12 and now at 14, it sends 14. Other forms send the revision of the
  // drawn view, here 12.
  const write = async (data: FormData, { method, path, body, overwrites }: Write): Promise<void> => {
    let { revision } = view.project;
    if (overwrites) {
      // The `drawn` field takes precedence, because the view may have moved on since such a form
      // was drawn. Without that field, the current view supplies the values.
      const drawn = data.get('drawn') ?? overwrites(view);
      const now = await beforeWrite(api<GuidedView>(show));
      if (!equal(drawn, overwrites(now)))
        throw apiError('Nothing was saved. This was changed elsewhere in the meantime.', 409);
      revision = now.project.revision;
    }
    // The phase fills the first colon: `guide/:/review` for `promo` becomes `guide/promo/review`.
    // Paths without a colon stay as they are.
    await api(`${show}/${path.replace(':', phase)}`, method, { revision, ...body(data) });
  };

  return sendForm(
    form,
    {
      staysUnsaved: isPreview,
      ...(kind === 'assignment' && { elsewhere: 'Assignment created.' }),
      async send(_, data, operationId) {
        // Only the message is passed on. Other properties of the failure, such as a status, are
        // dropped, so that a failed autosave is not taken for a failure of this form's own
        // request.
        await saveUnsavedWork(form).catch(({ message }) => Promise.reject(new Error(message)));
        if (kind === 'assignment') return assign(shell, show, data, { guidePhase: phase, operationId });
        if (kind !== 'schedule') return write(data, writes[kind] as Write);
        // The revision is handed over as a function, so it is read when the deadline sender asks
        // for it and not at this point.
        return sendDeadlines(form, { api, address: `${show}/guide`, revision: () => view.project.revision });
      },
      async saved(answer, sent) {
        // `assign` resolves with the new id and `write` with nothing, so an answer here leads to
        // the new assignment instead of a redraw.
        if (answer) return goOn(sent, path`#/assignment/${answer.id}`, (hash) => location.assign(hash));
        if (isPreview) return;
        // An approval redraws without a message because it gets its own toast below, after the
        // marks are changed.
        const ending = isApproval ? {} : { message: 'Saved.', success: true };
        const isDrawn = await drawAfterWrite(shell, ending);
        // The marks to be stamped belong to the redrawn page, so nothing is marked or announced if
        // the redraw did not happen.
        if (!isDrawn || !isApproval) return;
        document
          .querySelectorAll(`[data-live-phase-status="${phase}"], .guide-step-passed[data-phase="${phase}"] .step-mark`)
          .forEach(markApproved);
        toast('Phase approved.', { success: true, approval: true });
      },
      async onConflict() {
        // If nothing has changed, the page keeps the ticked confirmation.
        const isSame = async () => (await api<GuidedView>(show)).project.revision === view.project.revision;
        // The extra request is made only if a confirmation is ticked. The redraw is skipped only
        // when that tick exists and the revision is still the same.
        if (!form.querySelector('[name=confirm]:checked') || !(await isSame())) await drawLatest(shell);
      },
      fieldOf(message) {
        // The field is found by the wording of the error, so rewording those messages would lose
        // the link to `note` or `url`.
        if (kind === 'review') return message.includes('review notes') ? 'note' : undefined;
        return message.startsWith('The ticket page') ? 'url' : undefined;
      },
    },
    shell,
    pressed,
  );
};

/**
 * The keys serve twice: they choose the closing message, and `sendPhase` treats these intents as
 * needing all other work saved first.
 */
const sentMessages: Record<string, string> = {
  submit: 'Phase submitted for K.X review.',
  'request-dates': 'Date request sent. You can finish Phase 1 while K.X reviews it.',
};

/** Handles the buttons of a phase's own form, which shows its failures itself. */
export const sendPhase = async (shell: GuideShell, phase: PhaseForm, intent: string): Promise<void> => {
  const { form } = phase;
  // Screenshots are stored in an assignment that may not be on the page yet.
  const attaches = Boolean(form.querySelector<HTMLInputElement>('[name="proof"]')?.files?.length);
  // True for a submission, a date request, or a form drawn with `data-guide-sheet`. These send
  // other unsaved work first and redraw afterwards.
  const needsAll = intent in sentMessages || 'guideSheet' in form.dataset;
  const buttons = [...form.querySelectorAll<HTMLButtonElement>('[name="intent"]')];
  const ending = { message: sentMessages[intent] ?? 'Saved.', success: true };
  try {
    // Both saves run while the intent buttons are disabled, so a second press cannot start another
    // one in between.
    await whileDisabled(buttons, async () => {
      if (needsAll) await saveUnsavedWork(form);
      await phase.save({ intent, files: true });
    });
  } catch (failure) {
    // The failure ends here: it is written into the form's own error line and not thrown on, and
    // neither toast nor redraw follows.
    const line = form.querySelector('.phase-foot > .form-error');
    setText(line, (failure as Error).message);
    line?.scrollIntoView({ block: 'nearest' });
    return;
  }
  // A plain draft save without files leaves the page as it is and only shows the toast.
  if (needsAll || attaches) await drawAfterWrite(shell, ending);
  else shell.toast(ending.message, { success: true });
};
