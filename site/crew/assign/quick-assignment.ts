/** Assigns a task, from any page with the button. */
import { messageOf, path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { onSubmit, sendForm } from '../../kit/forms/form-sender.ts';
import { askBeforeClosing } from '../../kit/forms/unsaved-dialog.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { openOwnDialog } from '../../kit/page/own-dialog.ts';
import { button, dialogFrame, errorLine, linkButton, note } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { assignmentPath, taskKinds } from '../../production/shared/work-task.ts';
import type { AssignmentOptions, AssignmentShow, CreatedTask } from '../../records/task-records.ts';
import { assignmentForm, assignmentOf, bindAssignmentForm } from './assignment-form.ts';
import './quick-assignment.css';

const title = 'Assign task';
const frame = (body: Value, foot?: Value): Markup => dialogFrame({ title, body, foot });

/** The person that each member last assigned for each show, until the site is reloaded. */
const lastAssigned = new Map<string, string>();

/**
 * Without a username, as for a task left unassigned, the title says only that the task was saved.
 */
const savedPanel = (id: string, task: string, username?: string): Markup =>
  frame(note('saved', html`<p>${task}</p>`, { title: username ? `Assigned to @${username}` : 'Task saved' }), [
    button('Assign another', { attributes: html`data-another` }),
    linkButton(assignmentPath(id), 'Open task'),
    button('Done', { kind: 'primary', attributes: html`data-own-close` }),
  ]);

/** `invite` is the query of the link that continues an assignment after a signup invite. */
export const openQuickAssignment = async (
  shell: Pick<ScreenHelpers, 'api' | 'render' | 'toast' | 'userId'>,
  pressed: HTMLElement,
  invite?: URLSearchParams,
): Promise<void> => {
  // A second press while the dialog is in the page does nothing, so an unfinished form is not
  // replaced.
  if (document.querySelector('.quick-assign-dialog')) return;
  const named = pressed.dataset.quickAssign ?? '';
  // Member and address are noted at opening, because either may have changed by the time the
  // dialog closes.
  const actor = shell.userId();
  const address = location.hash;
  let hasCreated = false;

  const { dialog, show, whileBusy } = openOwnDialog({
    name: 'quick-assign-dialog',
    title,
    close: 'Close assignment',
    body: frame(html`<p aria-live="polite">Loading available shows…</p>`),
    async closed(stays) {
      if (!stays) return;
      // The page is drawn again once, after closing, however many tasks were created in between.
      // It is skipped if another member is there by then.
      if (hasCreated && shell.userId() === actor) await drawAfterWrite(shell);
      if (location.hash !== address || document.querySelector('dialog[open]')) return;
      // The redraw may have replaced the pressed button. Its successor is found by the same show
      // and the same classes, as several buttons can name one show.
      const twins = [...document.querySelectorAll<HTMLElement>('[data-quick-assign]')].filter(
        ({ dataset, className }) => dataset.quickAssign === named && className === pressed.className,
      );
      (pressed.isConnected ? pressed : twins[0])?.focus();
    },
  });

  // Runs again for each further task. Every run puts a new form into the dialog, so its fields,
  // listeners and closing question are bound anew.
  const drawForm = (options: AssignmentOptions, preset?: AssignmentShow, resumed?: URLSearchParams) => {
    show(
      assignmentForm(
        options,
        preset,
        taskKinds.find((kind) => kind === resumed?.get('inviteRole')),
      ),
    );
    const form = dialog.querySelector('form') as HTMLFormElement;
    // The person from the invite link comes first, then the one this member last assigned for the
    // show. The key includes the member, so a change of member does not carry suggestions over.
    const suggested = (id: string) => resumed?.get('inviteMember') || lastAssigned.get(`${actor}|${id}`) || '';
    const fields = bindAssignmentForm(form, options, suggested);
    askBeforeClosing(dialog, form, 'Close and discard this unsaved task?');

    const create = async (_: HTMLFormElement, data: FormData, operationId: string) => {
      const { show, task } = assignmentOf(data);
      const { id } = await shell.api<CreatedTask>(path`/workspace/shows/${show}/tasks`, 'POST', {
        ...task,
        operationId,
      });
      // This is reached only after the server has answered with an id. A failed request leaves the
      // flag and the remembered person as they were.
      hasCreated = true;
      if (task.assignee) lastAssigned.set(`${actor}|${show}`, task.assignee);
      return { id, task, on: options.shows.find((one) => one.id === show) };
    };

    onSubmit(form, async () => {
      if (!fields.isComplete()) return;
      const isSaved = await whileBusy(() =>
        sendForm(
          form,
          {
            send: create,
            onConflict: 'kept',
            // The show is read from the sent form, since without a preset it is known only from
            // the reader's choice.
            listedIn: (sent) => ['the show’s tasks', path`#/work/show/${assignmentOf(new FormData(sent)).show}/tasks`],
            saved({ id, task, on }) {
              show(savedPanel(id, task.title, options.members.find((one) => one.id === task.assignee)?.username));
              dialog.querySelector('[data-another]')?.addEventListener('click', () => drawForm(options, on));
            },
            // The duplicate is recognised by the start of the message, so this text has to match
            // the server's wording. The box then appears, and ticking it sends confirmDuplicate
            // with the next attempt.
            failed: (message) => message.startsWith('A task with this title') && fields.offerDuplicate(true),
          },
          shell,
        ),
      );
      // The saved panel has replaced the form that held the focus, so the focus moves to its Done
      // button.
      if (isSaved) dialog.querySelector<HTMLElement>('.primary')?.focus();
    });
  };

  try {
    const options = await shell.api<AssignmentOptions>(
      `/workspace/assignment-options${named && path`?eventId=${named}`}`,
    );
    const { shows } = options;
    // The reader may have closed the dialog while the shows were loading.
    if (!dialog.open) return;
    // A named show or a single result is preset from the first entry. With two or more shows and
    // no name, the form offers the search field instead.
    if (shows.length) drawForm(options, named || shows.length === 1 ? shows[0] : undefined, invite);
    else
      show(frame(html`<p>Start a production page to give the task a show.</p>`, linkButton('#/work', 'Open Crew HQ')));
  } catch (failure) {
    show(frame(errorLine(messageOf(failure))));
  }
};
