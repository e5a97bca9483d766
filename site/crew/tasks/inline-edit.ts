/** Changes a task's owner or deadline in its cell of the table. */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite, drawLatest } from '../../kit/forms/after-write.ts';
import { onSubmit, sendForm } from '../../kit/forms/form-sender.ts';
import { mountCrewPickers } from '../../kit/forms/searchable-pickers.ts';
import { differsFromRecord } from '../../kit/forms/written-fields.ts';
import { built, html } from '../../kit/markup.ts';
import { focusAndReveal } from '../../kit/page/page-position.ts';
import { button, formFrame, submitButton } from '../../kit/parts.ts';
import { dialogValue } from './operation-fields.ts';
import type { DeskShell } from './task-list.ts';
import type { ListMemory } from './task-panel.ts';

/**
 * The form survives a redraw of the list. It sends the revision that it was opened with, or the one after the last
 * refusal.
 */
export const openInlineEdit = (shell: DeskShell, trigger: HTMLElement, id: string, memory: ListMemory): void => {
  const shown = () => memory.shown?.tasks.find((task) => task.id === id);
  const task = shown();
  const cell = trigger.parentElement;
  const operation = trigger.dataset.inlineOperation ?? '';
  if (!task?.canEdit || !cell || cell.querySelector('form')) return;
  const form = built(
    formFrame({
      attributes: html`data-inline-form="${id}" data-operation="${operation}" data-key="${operation}"`,
      body: dialogValue(operation, memory.shown?.members ?? [], [task]),
      actions: [
        submitButton('Save', { small: true }),
        button('Cancel', { small: true, attributes: html`data-cancel` }),
      ],
    }),
  ).firstElementChild as HTMLFormElement;
  cell.append(form);
  memory.inline.add(form);
  mountCrewPickers(form);
  const focusField = () => form.querySelector('input')?.focus();
  focusField();

  const close = () => {
    memory.inline.delete(form);
    form.remove();
  };
  // The new deadline may have moved the row within the list.
  const focusTrigger = () => {
    const next = document.querySelector<HTMLElement>(
      `[data-inline-task="${CSS.escape(id)}"][data-inline-operation="${operation}"]`,
    );
    if (next) focusAndReveal(next);
  };
  const cancel = () => {
    close();
    focusTrigger();
  };
  form.querySelector('[data-cancel]')?.addEventListener('click', cancel);

  const edited = (one = task) => (operation === 'due' ? one.due : one.assignee);
  let known = task;
  let isTried = false;
  const save = () =>
    sendForm(
      form,
      {
        send(_, data) {
          isTried = true;
          // If the newer row still has the value that the member saw, saving overwrites nothing of others.
          const { revision } = edited(shown()) === edited(known) ? (shown() ?? known) : known;
          return shell.api(path`/workspace/desk/task/${id}`, 'POST', { operation, value: data.get('value'), revision });
        },
        async saved() {
          // Draw the list down to its open edits, so that the row is still there.
          await drawAfterWrite(shell, { message: 'Assignment updated.' });
          close();
          focusTrigger();
        },
        async onConflict() {
          await drawLatest(shell);
          focusField();
          const before = known;
          known = shown() ?? known;
          if (known.revision === before.revision) throw new Error('The task has not changed.');
        },
        // The new deadline may have moved the row within the list.
        failed: (_, refused) => refused.scrollIntoView({ block: 'nearest' }),
      },
      shell,
    );
  // A deadline may have a time, which would be lost if the same day were sent again. A deadline that follows the show
  // has none; a day of its own ends that.
  const isFollowing = operation === 'due' && task.dueOffset !== undefined;
  const isAsRecorded = () => !isTried && !differsFromRecord(form) && edited(shown()) === edited();
  onSubmit(form, () => (isAsRecorded() && !isFollowing ? cancel() : save()));
};
