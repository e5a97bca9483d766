/** The controls of one task: what it waits for, its deadline, and its history. */
import { messageOf, path } from '../../kit/answers.ts';
import { drawAfterWrite, sendPress } from '../../kit/forms/after-write.ts';
import { box } from '../../kit/forms/form-controls.ts';
import { onSubmit, sendForm } from '../../kit/forms/form-sender.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { isPastDue } from '../../kit/parts/due-words.ts';
import { longList } from '../../kit/parts/long-list.ts';
import { nextStep } from '../../kit/parts/steps.ts';
import { timeline } from '../../kit/parts/timeline.ts';
import {
  button,
  deskHead,
  dotted,
  emptyLine,
  fieldset,
  fold,
  formFrame,
  linkButton,
  recordList,
  recordRow,
  submitButton,
  titleOfShow,
} from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { dayLabel, instantLabel } from '../../kit/time/labels.ts';
import { taskSeen } from '../../production/shared/task-seen.ts';
import { assignmentPath } from '../../production/shared/work-task.ts';
import type { DeskTaskDetail } from '../../records/task-records.ts';
import { card, dateLabel, deskPage, showPath } from '../shared/desk-markup.ts';
import { isFinishedTask } from '../shared/finished-tasks.ts';
import { nextTask, type StatusFact, statusGroups, taskStates } from '../shared/state-vocabulary.ts';
import { openChanges } from './task-changes.ts';
import { type Editable, mayChange } from './task-operations.ts';

const prerequisitesForm = ({ gates, peers, meta }: DeskTaskDetail): Markup => {
  const requirements = Object.entries(gates).map(([key, label]) => box('gate', label, key, meta.gates.includes(key)));
  const isChosen = ({ id }: { id: string }) => meta.dependencies.includes(id);
  const others = peers
    .toSorted((one, other) => Number(isChosen(other)) - Number(isChosen(one)))
    .map((peer) => box('peer', peer.title, peer.id, isChosen(peer)));
  return formFrame({
    attributes: html`data-desk-dependencies`,
    body: [
      fieldset('Show requirements', html`<div class="task-choices">${requirements}</div>`),
      fieldset(
        'Other assignments on this show',
        others.length
          ? longList(html`<div class="task-choices long-list">${others}</div>`, others.length)
          : emptyLine('No other assignments.'),
      ),
    ],
    actions: submitButton('Save prerequisites'),
  });
};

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

const itemOf = ({ task, meta, blockers }: DeskTaskDetail): Editable => ({
  ...task,
  ...meta,
  blockers,
  title: task.data.title,
  owner: task.assigneePerson ?? null,
  versionedFlyer: Boolean(task.data.commission),
  canEdit: task.rights.assign,
  canReview: task.rights.review,
});

/** How the work stands, who has it and when it is due, before anything that is known besides. */
const standing = ({ task, meta }: DeskTaskDetail): StatusFact[] => {
  const [work, ...others] = taskStates(task);
  const isLate = Boolean(meta.due) && !isFinishedTask(task) && isPastDue(meta.due);
  const daysFromShow = Number.isInteger(meta.dueOffset) && `${meta.dueOffset} days from show`;
  return [
    ...(work ? [work] : []),
    { domain: 'owner', state: 'unknown', label: task.assigneePerson?.name ?? 'Unassigned' },
    {
      domain: 'deadline',
      state: isLate ? 'overdue' : 'unknown',
      label: [dateLabel(meta.due), daysFromShow].filter(Boolean).join(' · '),
    },
    ...others.filter(({ label }) => label !== work?.label),
  ];
};

export const taskDetail = (view: DeskTaskDetail): Markup => {
  const { task, blockers } = view;
  const { assign, manage } = task.rights;
  const next = nextTask(task);
  const waiting = blockers.map(({ id, label }) => recordRow({ title: label, href: id && assignmentPath(id) }));
  return deskPage(
    'task',
    deskHead({
      title: task.data.title,
      line: titleOfShow(task.event.title, 'Assignment controls and history'),
      actions: linkButton(showPath(task.event_id, 'tasks'), 'Show assignments'),
    }),
    html`<div class="stack" data-task-desk data-work-event="${task.event_id}">
      <div class="cluster task-standing">
        ${statusGroups(standing(view))}
        ${mayChange(itemOf(view)) && button('Edit owner, deadline or progress', { small: true, attributes: html`data-desk-edit="${task.id}"` })}
      </div>
      ${nextStep({
        eyebrow: dotted('Next', next.owner),
        title: next.action,
        actions: linkButton(assignmentPath(task.id), 'Open assignment', { kind: 'primary' }),
      })}
      <div class="task-detail">
        ${card('Prerequisites', [
          recordList(waiting, { empty: 'No prerequisites blocking this assignment.' }),
          assign && fold('Edit prerequisites', prerequisitesForm(view)),
        ])}
        ${manage && card('Change history', historyOf(view))}
      </div>
    </div>`,
  );
};

/** The task as the page shows it now; a dialog outlives the drawing it was opened on. */
let shown: DeskTaskDetail['task'] | undefined;

export const mountTaskDetail = (
  root: HTMLElement,
  view: DeskTaskDetail,
  shell: ScreenHelpers,
  signal: AbortSignal,
): void => {
  const { task, people } = view;
  const { rights, revision } = task;
  const write = (change: object) => shell.api(path`/workspace/desk/task/${task.id}`, 'POST', { ...change, revision });
  shown = task;
  if (rights.own) void taskSeen(shell, task.id);

  const edit = () => openChanges(shell, [itemOf(view)], people, () => shown);
  root.querySelector('[data-desk-edit]')?.addEventListener('click', edit, { signal });

  const restore = (pressed: HTMLElement) =>
    confirm('Restore the assignment title, deadline and prerequisites from before this change?') &&
    sendPress(pressed, shell, {
      send: () => write({ operation: 'restore', snapshot: pressed.dataset.deskRestore }),
      message: 'Assignment details restored.',
    }).catch((failure) => shell.toast(messageOf(failure)));
  for (const one of root.querySelectorAll<HTMLElement>('[data-desk-restore]'))
    one.addEventListener('click', () => restore(one), { signal });

  const form = root.querySelector<HTMLFormElement>('[data-desk-dependencies]');
  if (!form) return;
  onSubmit(form, () =>
    sendForm(
      form,
      {
        send: (_, data) => write({ operation: 'dependencies', ids: data.getAll('peer'), gates: data.getAll('gate') }),
        saved: () => drawAfterWrite(shell, { message: 'Prerequisites updated.' }),
        latest: 'drawn',
      },
      shell,
    ),
  );
};
