/** The two steps of moving phase deadlines: a preview of the exact plan, then the change. */
import { type Api, beforeWrite, messageOf, withoutNull } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { box, consent } from '../../kit/forms/form-controls.ts';
import { errorLine, textsOf } from '../../kit/forms/form-values.ts';
import { saveUnsavedWork } from '../../kit/forms/unsaved-work.ts';
import { fill, html, type Markup, nothing } from '../../kit/markup.ts';
import { dotted, facts, fieldset, reviewPanel } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { DeadlineChange, DeadlinePlan, DeadlineWish, ShortNotice } from '../../records/production-records.ts';
import { previewLabel } from './staff-decisions.ts';

interface DeadlineOptions {
  api: Api;
  /** The server path of the guide. */
  address: string;
  /**
   * A function, so that each request asks for the revision at the time it is sent.
   */
  revision(): number;
}

const moved = ({ old, proposed }: { old: string; proposed: string }): string =>
  `${dayLabel(old)} → ${dayLabel(proposed)}`;

/**
 * A row whose date does not change says "Keep saved deadline", even if it is marked as an
 * override. Only a changed date is described as explicit or as the SOP default. The ids of the
 * ticked assignments are what sendDeadlines later passes on as selectedTasks.
 */
const planMarkup = ({ rows, tasks = [], acceptedCalls = [] }: DeadlinePlan): Markup =>
  reviewPanel({
    title: 'Review these exact deadlines',
    level: 4,
    body: [
      facts(
        rows.map((row) => [
          row.title,
          moved(row),
          row.old === row.proposed ? 'Keep saved deadline' : row.override ? 'Explicit deadline' : 'SOP default',
        ]),
      ),
      tasks.length > 0 &&
        fieldset(
          'Linked assignments to move',
          tasks.map((task) =>
            box(
              'selectedTasks',
              html`${task.title} <small>${task.owner || 'Unassigned'} · ${moved(task)}</small>`,
              task.id,
              true,
            ),
          ),
        ),
      acceptedCalls.length > 0 &&
        html`<h5>Accepted calls stay as agreed</h5>
          <ul class="guide-lines">${acceptedCalls.map(({ role, date, call }) => html`<li>${dotted(role, dayLabel(date), clockText(call))}</li>`)}</ul>`,
      consent('confirmDeadlines', 'I approve this deadline plan and reason.', { optional: true }),
    ],
  });

/** Counts a form's edits. A plan that was requested before the latest edit is not shown. */
const edits = new WeakMap<Element, number>();

const showPlan = (form: HTMLFormElement, plan?: DeadlinePlan): void => {
  // The signature on the form also says which step comes next: with it, sendDeadlines applies the
  // plan, and without it, it asks for a preview.
  if (plan) form.dataset.deadlinePreview = plan.signature;
  else delete form.dataset.deadlinePreview;
  fill(form.querySelector('[data-deadline-preview]') as Element, plan ? planMarkup(plan) : nothing);
  form.querySelector('[type="submit"]')?.replaceChildren(plan ? 'Apply reviewed deadlines' : previewLabel);
};

/**
 * Counts the edit and takes the plan away, so the next submit asks for a new preview. The count
 * also makes a preview that is still on its way out of date.
 */
export const dropPlan = (form: HTMLFormElement): void => {
  edits.set(form, (edits.get(form) ?? 0) + 1);
  showPlan(form);
};

/** Requests a preview, or applies the plan that is shown. */
export const sendDeadlines = async (
  form: HTMLFormElement,
  { api, address, revision }: DeadlineOptions,
): Promise<void> => {
  const data = new FormData(form);
  // Remembered before the request, to be compared when the answer arrives.
  const edit = edits.get(form);
  const preview = form.dataset.deadlinePreview;
  // Both steps send the same wish. Its dates hold every field of the form by name, not only the
  // deadlines, and a name that occurs twice keeps its last value.
  const body: DeadlineWish = {
    revision: revision(),
    ...textsOf(data, 'startDate', 'reason'),
    dates: Object.fromEntries(data) as Record<string, string>,
    moveLinked: data.has('moveLinked'),
  };
  if (preview) {
    if (!data.has('confirmDeadlines')) throw new Error('Confirm the exact deadline plan.');
    // The signature goes along with the wish, so the request names the plan that was on screen.
    await api(`${address}/schedule`, 'PUT', {
      ...body,
      preview,
      confirm: true,
      selectedTasks: data.getAll('selectedTasks').map(String),
    } satisfies DeadlineChange);
    return;
  }
  const plan = withoutNull(await beforeWrite(api<DeadlinePlan>(`${address}/schedule-preview`, 'POST', body)));
  // If the count was 3 when the request left and is 4 now, the answer belongs to older input and
  // is dropped. A form never edited has no count either time, which matches.
  if (edit !== edits.get(form)) return;
  showPlan(form, plan);
  // `:scope` is needed: the form itself has the same attribute as the plan.
  form.querySelector<HTMLElement>(':scope [data-deadline-preview] input')?.focus();
};

/**
 * Fills the form with suggested dates but applies nothing: the member still gives a reason and
 * goes through the preview.
 */
export const suggestShortNotice = (
  pressed: HTMLButtonElement,
  { api, address, revision }: DeadlineOptions,
): Promise<void> =>
  whileDisabled([pressed], async () => {
    const form = pressed.form as HTMLFormElement;
    // The names come from the keys of the server's answer, so they are escaped before they go into
    // a selector.
    const field = (name: string) => form.querySelector<HTMLInputElement>(`[name="${CSS.escape(name)}"]`);
    errorLine(form).textContent = '';
    try {
      // Unsaved work goes first, and revision is called only after it, so the request can carry a
      // number which that save has changed.
      await saveUnsavedWork(form);
      const { dates, startDate } = await api<ShortNotice>(`${address}/short-notice`, 'POST', { revision: revision() });
      // Setting a value by script fires no event, so each field gets an input event that bubbles
      // as if somebody had typed. A name without a field falls to a throwaway target and changes
      // nothing.
      for (const [name, value] of Object.entries({ ...dates, startDate }))
        Object.assign(field(name) ?? new EventTarget(), { value }).dispatchEvent(new Event('input', { bubbles: true }));
      field('reason')?.focus();
    } catch (failure) {
      // A failure of any step ends up in the form's error line, and the returned promise does not
      // reject because of it.
      errorLine(form).textContent = messageOf(failure);
    }
  });
