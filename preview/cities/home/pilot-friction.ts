/** Problems that the crew met during a pilot. Each report gets a fix, which somebody else verifies. */
import { frictionCategories, frictionStates } from '../../../site/cities/shared/friction-words.ts';
import { path } from '../../../site/kit/answers.ts';
import type { FrictionData, PilotView } from '../../../site/records/staff-home-records.ts';
import { tellPeople } from '../../operations/desk-news.ts';
import { producersOf, type ShowAtWork } from '../../production/productions.ts';
import { createTask } from '../../production/tasks/edits.ts';
import { changeRow, namedRow, read, rowsOn, type Sent, type ShowRow, saveRow } from '../../server/desk-records.ts';
import { oneOf, refuse } from '../../server/http.ts';
import { crewFrom } from '../../specialist/flow/flow-fields.ts';

/**
 * `by` stays with the reporter, while `owner` moves to whoever takes on the fix. Verification
 * depends on that difference.
 */
export interface Friction extends ShowRow, FrictionData {
  by: string;
  /** The person responsible for the fix; until there is one, the reporter. */
  owner: string;
}

export const stores = () => ({ pilotFriction: new Map<string, Friction>() });

export const pilotHref = (show: string): string => path`#/staff-show/${show}/pilot`;

/**
 * Does not check who is reporting. The caller in the pilot does so first, by asking for a pilot
 * role.
 */
export const logFriction = (work: ShowAtWork, sent: Sent): Friction => {
  const { town, account, show } = work;
  const report = saveRow(town.pilotFriction, show.id, undefined, {
    category: oneOf(frictionCategories, sent.category, 'Choose what got in the way.'),
    detail: read.needed(read.upTo(2000), 'Say what happened.')(sent.detail),
    status: 'open',
    note: '',
    by: account.id,
    owner: account.id,
  });
  tellPeople(work, producersOf(town, show.id), `pilot feedback: ${report.category}`, pilotHref(show.id));
  return report;
};

/**
 * The shared entry to triage and verification, so both require the right to assign work and a
 * report of this show.
 */
const reportFrom = ({ town, show, rights }: ShowAtWork, sent: Sent): Friction => {
  if (!rights.assign) refuse(403, 'Pilot feedback is followed up by those who assign this show’s work.');
  return namedRow(town.pilotFriction, show.id, sent) ?? refuse(400, 'Choose a report.');
};

export const triageFriction = (work: ShowAtWork, sent: Sent): Friction => {
  const { town, account, show } = work;
  const report = reportFrom(work, sent);
  const status = oneOf(frictionStates, sent.status, 'Choose a status.');
  const note = read.upTo(1600)(sent.note);
  const owner = crewFrom(town, sent.owner);
  const due = read.day(sent.due);
  // A fix gets one task. It is created when the report has none in the store and an owner, a
  // deadline or the status "fix scheduled" is sent. With a task in place, triage changes only the
  // status and the note.
  if (!town.tasks.has(report.taskId ?? '') && (owner || due || status === 'fix scheduled')) {
    if (!owner || !due) refuse(400, 'A fix needs an owner and a deadline.');
    // Filtering drops an empty note, so the brief does not end in blank lines.
    const brief = [report.detail, note].filter(Boolean).join('\n\n');
    const title = `Pilot fix: ${report.category}`;
    const task = createTask(town, account.id, { show: show.id, title, brief, due, assignee: owner });
    Object.assign(report, { taskId: task.id, owner });
  }
  // Has to come before `changeRow`, which overwrites the old status; afterwards the two would be
  // equal and the reporter would hear nothing.
  if (status !== report.status)
    tellPeople(work, [report.by], `your pilot feedback is now “${status}”`, pilotHref(show.id));
  // Any status other than resolved clears an earlier verification, so a reopened problem has to be
  // verified again once it is resolved.
  return changeRow(report, { status, note, verified: status === 'resolved' ? report.verified : undefined });
};

export const verifyFriction = (work: ShowAtWork, sent: Sent): Friction => {
  const report = reportFrom(work, sent);
  if (report.owner === work.account.id) refuse(403, 'Somebody else verifies your own fix.');
  // A report resolved without a task has no fix to verify, and one already verified is not
  // verified twice. Both get 409.
  if (report.status !== 'resolved' || !report.taskId || report.verified)
    refuse(409, 'This report has no resolved fix that waits to be verified.');
  const note = read.needed(read.upTo(1600), 'Say what worked on the second walkthrough.')(sent.note);
  return changeRow(report, { verified: { note } });
};

/** The problems of a show. The task of a fix is linked only for members who can open it. */
export const frictionOf = ({ town, account, show, rights }: ShowAtWork): PilotView['friction'] =>
  rowsOn(town.pilotFriction, show.id).map(({ id, revision, owner, show: _, by, taskId = '', ...data }) => {
    const task = town.tasks.get(taskId);
    // The assignee may open their task without managing the show. For others the report itself
    // stays visible, just without the link.
    const opens = rights.manage || task?.assignee === account.id;
    return { id, revision, owner, data: { ...data, taskId: opens ? task?.id : undefined } };
  });
