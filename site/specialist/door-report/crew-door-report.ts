/** The door report: the reconciled figures of a night, saved as a draft or submitted as final. */
import * as kit from '../../cities/shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../../cities/shared/staff-tool.ts';
import { mayBeDone, statusOf } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { errorLine, onSubmit, sendForm, sending } from '../../kit/forms/form-sender.ts';
import { hasTyping } from '../../kit/forms/typing.ts';
import { built, fill, html, type Markup } from '../../kit/markup.ts';
import { unfold } from '../../kit/page/folds.ts';
import { button, note } from '../../kit/parts.ts';
import { sameValue } from '../../kit/sync/merge.ts';
import type { DoorReport, DoorReportData, DoorReportSaved } from '../../records/door-report-records.ts';
import type { RowGroup } from '../shared/door-report-fields.ts';
import { doorReportMath } from '../shared/door-report-math.ts';
import { bindEditing, partOf } from './report-editing.ts';
import { reportPage, statusStamp } from './report-page.ts';
import { hoursLabel } from './report-rows.ts';
import { amountLabel } from './report-summary.ts';
import { read } from './report-values.ts';

/** The current form, and the saved report from which its rows began, if that is known. */
let current: { form: HTMLFormElement; saved: DoorReportData | undefined } | undefined;
/** The previous form, while the page is being redrawn around it. */
let carried: typeof current;

/**
 * Puts the saved rows of one group into words for the warning. Merch goes through
 * `doorReportMath`, because the number sold is worked out there: "Tape, 3 at $7.50".
 */
const rowWords = (data: DoorReportData, group: RowGroup): string[] => {
  return {
    hourly: data.hourly.map(
      ({ start, end, cash, online }) => `${hoursLabel(start, end)}, ${cash} cash, ${online} online`,
    ),
    staff: data.staff.map((shift) => `${shift.name}, ${hoursLabel(shift.in, shift.out)}`),
    merch: doorReportMath(data).merch.map(({ name, sold, price }) => `${name}, ${sold} at ${amountLabel(price)}`),
  }[group];
};

/** Shown above moved rows: the saved ones, and whether somebody else has changed them, if that is known. */
const savedNow = (rows: string[], isChanged: boolean): Markup =>
  note(
    'warning',
    html`${isChanged && 'These rows were changed elsewhere while you were typing. '}Yours are kept here; check them before you save. Saved now: ${rows.join('; ') || 'no rows'}.`,
  );

/** Rows have no ids by which a redraw could find them, so an edited list moves into the new form as a whole. */
const carryRows = (form: HTMLFormElement, { data }: DoorReport): void => {
  for (const list of carried?.form.querySelectorAll<HTMLElement>('[data-door-group]') ?? []) {
    // A list without typing stays behind, so the new form shows the latest saved rows there.
    if (!hasTyping(list)) continue;
    const group = list.dataset.doorGroup as RowGroup;
    // The listeners of `bindEditing` sit on the form, so the buttons of a moved list work in its
    // new place.
    partOf(form, `[data-door-group="${group}"]`).replaceWith(list);
    unfold(list);
    const before = carried?.saved?.[group];
    // Unchanged saved rows need no warning. If the starting rows are unknown, `before` is
    // undefined, and the warning then leaves out that somebody else changed them.
    if (sameValue(before, data[group])) continue;
    // The moved list may still carry the warning of an earlier redraw.
    list.querySelector(':scope > .note')?.remove();
    list.prepend(built(savedNow(rowWords(data, group), Boolean(before))));
  }
  carried = undefined;
};

/**
 * `bound` is the same object as `current`, so what happens to `bound.saved` here decides what
 * `carryRows` compares with at the next redraw.
 */
const bindSaving = (section: HTMLElement, bound: NonNullable<typeof current>, { shell }: StaffPlace): void => {
  const { form } = bound;
  const address = `/workspace/staff${form.dataset.doorReport}`;
  const feedback = partOf<HTMLElement>(form, '[data-door-report-feedback]');
  const say = (words: Markup | string, tone = '') => {
    fill(feedback, html`${words}`);
    feedback.dataset.tone = tone;
  };
  /** Reads the saved rows, as the starting point for later edits. Somebody else may have saved in the meantime. */
  const readSaved = async (revision: number): Promise<void> => {
    // Cleared first, so that a failed or outdated reading leaves the starting rows unknown and not
    // wrong.
    bound.saved = undefined;
    const { record, data } = await shell.api<DoorReport>(address);
    // Say revision 4 was saved here and somebody else then saved 5: the answer holds rows this
    // form never started from, so it is dropped. The second check drops an answer that a further
    // save of this form has overtaken.
    if (record?.revision === revision && form.dataset.revision === String(revision)) bound.saved = data;
  };
  let isBehind = false;
  const row = sending({
    onConflict: 'kept',
    async send(_: HTMLFormElement, data: FormData, requestId: string) {
      const status = data.get('status') === 'submitted' ? 'submitted' : 'draft';
      // Read before the fieldset is disabled, because disabled fields are left out of form data.
      const body = { ...read(form, status), revision: Number(form.dataset.revision), requestId };
      const post = () => shell.api<DoorReportSaved>(address, 'POST', body);
      say('');
      const { revision } = await whileDisabled([partOf<HTMLFieldSetElement>(form, 'fieldset')], post).catch(
        (failure) => {
          isBehind = statusOf(failure) === 409;
          // If the write may have gone through all the same, the saved rows are no longer known.
          if (mayBeDone(failure)) bound.saved = undefined;
          throw failure;
        },
      );
      return { revision, status } as const;
    },
    saved({ revision, status }) {
      // Comes before `readSaved`, which compares with it. The next save sends it along as its
      // base.
      form.dataset.revision = String(revision);
      readSaved(revision).catch(() => {});
      for (const told of form.querySelectorAll('[data-door-group] > .note, [data-typed-from]')) told.remove();
      fill(partOf(section, '[data-door-report-status]'), statusStamp(status));
      say(status === 'submitted' ? 'Final report submitted.' : 'Draft saved.', 'good');
    },
    failed(message) {
      errorLine(form).textContent = '';
      const review = button('Review latest / keep my figures', { small: true, attributes: html`data-door-latest` });
      say(message, 'stopped');
      // A conflict, status 409, offers the latest report. The button is not added a second time
      // while it is still there.
      if (isBehind && !form.querySelector('[data-door-latest]')) feedback.after(built(review));
    },
  });
  onSubmit(form, ({ submitter }) => sendForm(form, row, shell, submitter));
  form.addEventListener('input', () => {
    if (feedback.dataset.tone === 'good') say('');
  });
  form.addEventListener('click', ({ target }) => {
    if ((target as Element).closest('[data-door-latest]')) void shell.render({ again: 'read' });
  });
};

export const doorReportUI: StaffTool<DoorReport> = {
  draw(view, place) {
    // A form that has left the page or belongs to another show must not hand its rows over. `draw`
    // therefore has to run while the old form is still in place.
    const isHere = current?.form.isConnected && current.form.dataset.doorReport === kit.showPath(place.show, place.tab);
    carried = isHere ? current : undefined;
    return reportPage(view, place);
  },
  mount(section, view, place, signal) {
    const form = partOf<HTMLFormElement>(section, '[data-door-report]');
    // Goes before `bindEditing`, whose closing refresh must count the moved rows.
    carryRows(form, view);
    current = { form, saved: view.data };
    bindEditing(section, form, view, signal);
    bindSaving(section, current, place);
  },
};
