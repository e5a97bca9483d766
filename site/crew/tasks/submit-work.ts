/** Submits several of the member's own tasks, one after another, each with its own result. */
import { messageOf, path, statusOf } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { area } from '../../kit/forms/form-controls.ts';
import { onSubmit } from '../../kit/forms/form-sender.ts';
import { askBeforeClosing } from '../../kit/forms/unsaved-dialog.ts';
import { fill, html } from '../../kit/markup.ts';
import { openOwnDialog } from '../../kit/page/own-dialog.ts';
import { button, dialogFrame, hint, stack, statusLine, submitButton } from '../../kit/parts.ts';
import type { DeskTaskRow, WorkTaskAction } from '../../records/task-records.ts';
import { maySubmit } from './task-filters.ts';
import type { DeskShell } from './task-list.ts';

/**
 * Opens a dialog with a text box for each selected task that the viewer may submit, and sends the
 * filled ones in turn. A task leaves `pending` once it is submitted or plainly refused. Missing
 * text, a 429, or a failure that leaves the result open keeps it there, so the same button can
 * send the rest again. The tasks that are not eligible are named above the boxes and are never
 * sent.
 */
export const openSubmission = (shell: DeskShell, selected: readonly DeskTaskRow[], viewer: string): void => {
  const eligible = selected.filter((task) => maySubmit(task, viewer));
  const title = 'Submit work for review';
  const frame = dialogFrame({
    title,
    form: true,
    line: `${eligible.length} eligible of ${selected.length} selected. Add completion details for each task.`,
    body: [
      selected
        .filter((task) => !eligible.includes(task))
        .map(({ title }) => hint(`${title} · Open the task to check its status, requirements or delivery steps.`)),
      eligible.map(({ id, title }) =>
        stack([area(id, title, '', html`required rows="2" maxlength="3000"`), statusLine()], { gap: 'tight' }),
      ),
      html`<p data-summary aria-live="polite"></p>`,
    ],
    foot: [submitButton(`Send ${eligible.length} to review`), button('Close', { attributes: html`data-own-close` })],
  });
  const pending = new Set(eligible);
  let submitted = 0;
  const { dialog, whileBusy } = openOwnDialog({
    name: 'task-dialog',
    title,
    body: frame,
    close: false,
    // Closing before a task has been submitted leaves the page as it is.
    closed: (stays) => stays && submitted > 0 && drawAfterWrite(shell),
  });
  const form = dialog.querySelector('form') as HTMLFormElement;
  const send = form.querySelector('[type=submit]') as HTMLButtonElement;
  // Each box carries its task's id as its name, which is how the form finds it.
  const boxOf = ({ id }: DeskTaskRow) => form.elements.namedItem(id) as HTMLTextAreaElement;
  // Text in the box of a settled task no longer counts as unsent, so it does not hold up closing.
  askBeforeClosing(dialog, form, 'Close and discard unsent completion details?', () =>
    [...pending].some((task) => boxOf(task).value.trim()),
  );

  const submit = async (task: DeskTaskRow) => {
    const box = boxOf(task);
    const outcome = box.closest('.stack')?.querySelector('[role=status]') as Element;
    const note = box.value.trim();
    // Returning here skips the delete at the end: the task stays pending, and the loop goes on to
    // the next one.
    if (!note) return fill(outcome, html`Add completion details before sending.`);
    try {
      const action: WorkTaskAction = { action: 'submit', revision: task.revision, note };
      await shell.api(path`/workspace/tasks/${task.id}/action`, 'POST', action);
      submitted++;
      box.disabled = true;
      outcome.textContent = 'Submitted for review.';
    } catch (failure) {
      // A failure without a status counts as 500, because the server may have taken the work
      // before the answer was lost. Both early returns keep the task pending. Other statuses, such
      // as 409, go on to the refusal below.
      const status = statusOf(failure) ?? 500;
      if (status === 429) return fill(outcome, html`${messageOf(failure)}`);
      if (status >= 500) return fill(outcome, html`Result uncertain. A retry will use the same task revision.`);
      // The text can still be copied.
      box.readOnly = true;
      fill(outcome, html`${messageOf(failure)} <a href="${task.href}">Review this task</a>`);
    }
    pending.delete(task);
  };

  onSubmit(form, async () => {
    if (send.disabled) return;
    send.disabled = true;
    await whileBusy(async () => {
      // The loop runs over a copy, since submit() removes tasks from the set. Closing the dialog
      // stops the tasks not yet begun, while the request already under way still finishes.
      for (const task of [...pending]) if (dialog.open) await submit(task);
    });
    // Of 5 eligible tasks with 2 submitted and 2 pending, 1 was refused.
    const refused = eligible.length - submitted - pending.size;
    (form.querySelector('[data-summary]') as Element).textContent =
      `${submitted} submitted · ${refused} need individual review · ${pending.size} pending`;
    send.disabled = !pending.size;
    send.textContent = pending.size ? 'Retry pending tasks' : 'Finished';
    // With nothing pending the send button is disabled and cannot take the focus, so it goes to
    // Close.
    (pending.size ? send : form.querySelector<HTMLElement>('[data-own-close]'))?.focus();
  });
};
