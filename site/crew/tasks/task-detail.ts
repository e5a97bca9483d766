/** The controls of one task: its prerequisites, its deadline, and its history. */
import { messageOf, path } from '../../kit/answers.ts';
import { drawAfterWrite, sendPress } from '../../kit/forms/after-write.ts';
import { box } from '../../kit/forms/form-controls.ts';
import { onSubmit, sendForm } from '../../kit/forms/form-sender.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { timeline } from '../../kit/parts/timeline.ts';
import {
  button,
  deskHead,
  dotted,
  emptyLine,
  fieldset,
  formFrame,
  linkButton,
  recordList,
  recordRow,
  submitButton,
} from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { dayLabel, instantLabel } from '../../kit/time/labels.ts';
import { taskSeen } from '../../production/shared/task-seen.ts';
import { assignmentPath } from '../../production/shared/work-task.ts';
import type { DeskTaskDetail } from '../../records/task-records.ts';
import { card, dateLabel, deskPage, workspaceHref } from '../shared/desk-markup.ts';
import { openChanges } from './task-changes.ts';
import type { Editable } from './task-operations.ts';

/**
 * Draws the page of one task and later wires it up. taskDetail() leaves out the controls the
 * member has no right to, and mountTaskDetail(), given the same view once the markup is in place,
 * looks them up by their data attributes and skips those it does not find. Each write from this
 * page carries the revision it was drawn with. `shown` outlives a redraw, so an edit dialog that
 * is still open can read the newer task.
 */
const prerequisitesForm = ({ gates, peers, meta }: DeskTaskDetail): Markup => {
  // The names gate and peer, here and below, are the ones that saving collects from the form.
  const requirements = Object.entries(gates).map(([key, label]) => box('gate', label, key, meta.gates.includes(key)));
  const others = peers.map((peer) => box('peer', peer.title, peer.id, meta.dependencies.includes(peer.id)));
  return formFrame({
    attributes: html`data-desk-dependencies`,
    body: [
      fieldset('Show requirements', html`<div class="task-choices">${requirements}</div>`),
      fieldset(
        'Other assignments on this show',
        others.length ? html`<div class="task-choices">${others}</div>` : emptyLine('No other assignments.'),
      ),
    ],
    actions: submitButton('Save prerequisites'),
  });
};

/**
 * An entry names the deadline only if that change moved it. Restoring is offered to an admin, and
 * only where the earlier state recorded its dependencies. The button carries the entry's id, which
 * is sent back as the snapshot.
 */
const historyOf = ({ history, admin }: DeskTaskDetail): Markup =>
  timeline(
    history.map(({ id, action, actor, created, before, after }) => ({
      time: dayLabel(created, { zone: 'device', as: 'Mar 5' }),
      title: action,
      line: dotted(actor, instantLabel(created, { zone: 'device' })),
      body: html`${before.due !== after.due && html`<p class="timeline-line">Deadline · ${dateLabel(before.due)} → ${dateLabel(after.due)}</p>`}
        ${admin && before.dependencies && html`<p>${button('Restore details', { small: true, attributes: html`data-desk-restore="${id}"` })}</p>`}`,
    })),
    { empty: 'No history recorded yet.' },
  );

/**
 * Brings the detail into the shape that the edit dialog shares with the lists. Where task and meta
 * have a field of the same name, meta wins; the fields written out after them win over both.
 */
const itemOf = ({ task, meta }: DeskTaskDetail): Editable => ({
  ...task,
  ...meta,
  title: task.data.title,
  owner: task.assigneePerson ?? null,
  canEdit: task.rights.assign,
  canReview: task.rights.review,
});

export const taskDetail = (view: DeskTaskDetail): Markup => {
  const { task, meta, blockers } = view;
  const { assign, review, manage } = task.rights;
  // A blocker without an id is shown as plain text, with no link.
  const waiting = blockers.map(({ id, label }) => recordRow({ title: label, href: id && assignmentPath(id) }));
  // Tests for a whole number because 0 is a real offset and gives "0 days from show"; a test for
  // truth would drop it. Without an offset this is false, and only the deadline is shown.
  const daysFromShow = Number.isInteger(meta.dueOffset) && `${meta.dueOffset} days from show`;
  return deskPage(
    'task',
    deskHead({
      title: task.data.title,
      line: 'Assignment controls and history',
      ways: [
        linkButton(assignmentPath(task.id), 'Open assignment'),
        linkButton(workspaceHref(task.event_id, 'tasks'), 'Show assignments'),
      ],
    }),
    html`<div class="task-detail" data-task-desk data-work-event="${task.event_id}">
      ${card('Prerequisites', recordList(waiting, { empty: 'No prerequisites blocking this assignment.' }))}
      ${card('Deadline', [
        html`<p>${dotted(dateLabel(meta.due), daysFromShow)}</p>`,
        (assign || review) &&
          button('Edit owner, deadline or progress', { attributes: html`data-desk-edit="${task.id}"` }),
      ])}
      ${assign && card('Edit prerequisites', prerequisitesForm(view))}
      ${manage && card('Change history', historyOf(view))}
    </div>`,
  );
};

/** The task as the page shows it now. A dialog stays open when the page is redrawn. */
let shown: DeskTaskDetail['task'] | undefined;

/**
 * Has to run again after each drawing, since the controls are new elements. The click listeners
 * end with the signal.
 */
export const mountTaskDetail = (
  root: HTMLElement,
  view: DeskTaskDetail,
  shell: ScreenHelpers,
  signal: AbortSignal,
): void => {
  const { task, people } = view;
  const { rights, revision } = task;
  // The revision is written last, so that a change cannot replace it.
  const write = (change: object) => shell.api(path`/workspace/desk/task/${task.id}`, 'POST', { ...change, revision });
  shown = task;
  // Only the owner's visit marks the task as seen. Nothing waits for the answer, so the page can
  // be used at once.
  if (rights.own) void taskSeen(shell, task.id);

  // The dialog is given this one task, so its lookup can ignore the id. It reads `shown` when
  // called and so gets the task of the latest drawing, not the one captured here.
  const edit = () => openChanges(shell, [itemOf(view)], people, () => shown);
  root.querySelector('[data-desk-edit]')?.addEventListener('click', edit, { signal });

  // Declining the question ends the expression before a request is sent. A failure is shown as a
  // toast, and the page stays as it is.
  const restore = (pressed: HTMLElement) =>
    confirm('Restore the assignment title, deadline and prerequisites from before this change?') &&
    sendPress(pressed, shell, {
      send: () => write({ operation: 'restore', snapshot: pressed.dataset.deskRestore }),
      message: 'Assignment details restored.',
    }).catch((failure) => shell.toast(messageOf(failure)));
  for (const one of root.querySelectorAll<HTMLElement>('[data-desk-restore]'))
    one.addEventListener('click', () => restore(one), { signal });

  const form = root.querySelector<HTMLFormElement>('[data-desk-dependencies]');
  // The form exists only for those who may assign. Controls that do not depend on it must be wired
  // above this line.
  if (!form) return;
  onSubmit(form, () =>
    sendForm(
      form,
      {
        // Form data holds only ticked boxes, so these lists are the whole selection. Unticking all
        // of them sends two empty lists.
        send: (_, data) => write({ operation: 'dependencies', ids: data.getAll('peer'), gates: data.getAll('gate') }),
        saved: () => drawAfterWrite(shell, { message: 'Prerequisites updated.' }),
        onConflict: 'drawn',
      },
      shell,
    ),
  );
};
