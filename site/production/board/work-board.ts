/** The work board: what needs attention, the member's productions, and every assignment they can see. */

import { assignTaskButton } from '../../crew/shared/assign-task-button.ts';
import { isFinishedTask } from '../../crew/shared/finished-tasks.ts';
import { path } from '../../kit/answers.ts';
import { longChoice } from '../../kit/forms/form-controls.ts';
import { goOn } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { cards, cluster, deskHead, emptyLine, fold, hint, submitButton, toned } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { CalendarProject, StartedProduction } from '../../records/calendar-records.ts';
import type { WorkspaceView } from '../../records/work-page-records.ts';
import { workDate } from '../shared/task-words.ts';
import { workNav } from '../shared/work-nav.ts';
import { mountTaskList, taskDatabase } from '../task-list/task-list.ts';
import { takeCounts } from '../workspace/work-counts.ts';
import { workForm } from '../workspace/work-markup.ts';
import type { DrawPage } from '../workspace/work-page.ts';
import { focusMarkup, mountRest, queueActions, resumeReviews } from './today-queue.ts';
import './work-board.css';

/**
 * A record may leave out its counts, which then read as 0. The bar's max is kept at 1 or more
 * because HTML wants it above zero: 3 of 12 gives value 3 and max 12, while a show without
 * assignments gives value 0 and max 1, an empty bar beside "0 / 0 finished".
 */
const projectCard = ({ event, lead, overdue, complete = 0, total = 0, review = 0 }: CalendarProject): Markup =>
  html`<a class="panel work-project" href="${path`#/work/show/${event.id}`}">
    <small><span>${workDate(event.date)}</span> ${Boolean(overdue) && toned('stopped', `${overdue} overdue`)}</small>
    <h3>${event.title}</h3>
    <p>${lead?.name ?? 'No show lead assigned'}</p>
    <progress aria-label="Completed assignments" value="${complete}" max="${Math.max(total, 1)}"></progress>
    <small><span>${complete} / ${total} finished</span> <span>${review} for approval</span></small>
  </a>`;

const startForm = ({ events }: WorkspaceView): Markup => {
  // Events whose id starts with "notion-archive-" cannot be chosen. The others are offered as
  // pairs of id and label, and the id is what the form sends.
  const shows = events
    .filter(({ id }) => !id.startsWith('notion-archive-'))
    .map(({ id, title, date }) => [id, `${title} / ${dayLabel(date)}`] as const);
  const fields = [
    longChoice('eventId', 'Existing show', shows),
    hint(
      'Uses the existing show. Public details continue to sync from ticketing; production notes and tasks live here.',
    ),
  ];
  // The form kind has to match the "create-show" key under forms in workBoard, and the field name
  // "eventId" has to match what its send reads.
  return fold('Start a production page', workForm('create-show', fields, submitButton('Start production page')));
};

/**
 * The start form is only drawn for a global view. Without projects the fold still appears, with a
 * line of explanation in place of the cards.
 */
const productions = (view: WorkspaceView): Markup =>
  fold('All production pages + start a show', [
    view.global && startForm(view),
    view.projects.length
      ? cards(view.projects.map(projectCard))
      : emptyLine('Assigned show leads see their production pages here. Contributors can open their work below.'),
  ]);

const counts = ({ tasks, unreadTotal }: WorkspaceView, member: string): Markup => {
  // This counts every overdue task in the view, whoever it is assigned to, while the next count
  // takes only the member's own unfinished tasks. An overdue task of a colleague therefore gives 0
  // open assignments and 1 overdue.
  const overdue = tasks.filter((task) => task.overdue).length;
  const own = tasks.filter((task) => task.assignee === member && !isFinishedTask(task)).length;
  return cluster(
    [
      html`<span><b>${own}</b> your open assignments</span>`,
      html`<span><b>${overdue > 0 ? toned('stopped', overdue) : 0}</b> overdue in your view</span>`,
      html`<a href="#/work/notifications"><b>${unreadTotal}</b> unread workspace updates</a>`,
    ],
    { className: 'work-counts' },
  );
};

/**
 * Draws the page from one view and hands back its handlers. The same list options go to
 * taskDatabase for drawing and to mountTaskList for binding, so both work from the same member,
 * scope and filter.
 */
export const workBoard: DrawPage<WorkspaceView> = (view, context) => {
  const { api, state, go } = context;
  const { global, projects, tasks, today } = view;
  const member = context.userId();
  // One project that lets the member assign is enough to show the assign button, even without
  // global rights.
  const assigns = global || projects.some(({ canAssign }) => canAssign);
  // True only for a member who can neither assign nor review anywhere. A reviewer of a single
  // project gets false.
  const mine = !assigns && !projects.some(({ canReview }) => canReview);
  const list = { member, scope: 'board', title: 'Assignments', mine, today };
  const { forms, verbs } = queueActions(api);
  takeCounts(view, context);
  return {
    body: [
      deskHead({
        title: 'Work Board',
        line: 'Your assignments, deadlines and decisions in one place.',
        actions: assigns && assignTaskButton(),
      }),
      workNav(state.session),
      focusMarkup(view, member),
      counts(view, member),
      productions(view),
      taskDatabase(tasks, list),
    ],
    verbs,
    forms: {
      ...forms,
      'create-show': {
        send: (_, data) => api('/workspace/shows', 'POST', textsOf(data, 'eventId')),
        // The address comes from the id in the server's reply, not from the choice in the form.
        saved: ({ eventId }: StartedProduction, form) => goOn(form, path`#/production/${eventId}`, go),
        elsewhere: 'Show production started.',
      },
    },
    mount(section, signal) {
      mountTaskList(section, tasks, list, signal);
      mountRest(section, view, member, signal);
      resumeReviews(section);
    },
  };
};
