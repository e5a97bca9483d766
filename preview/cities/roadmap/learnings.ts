/** What to repeat and what to change after a show, and the action that a later show takes from it. */
import { Hono } from 'hono';
import type { PostShowLearning } from '../../../site/records/roadmap-records.ts';
import type { Account } from '../../account/people.ts';
import { type ShowAtWork, showAtWork, showsWith, workOn } from '../../production/productions.ts';
import { createTask } from '../../production/tasks/edits.ts';
import { taskRights } from '../../production/tasks/tasks.ts';
import { onlyRow, rowsOn, type Sent, type ShowRow, saveRow } from '../../server/desk-records.ts';
import { type Env, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { dated, upTo, writing } from '../../specialist/media-fields.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';

/**
 * An empty taskId means that no action was taken from the note.
 */
interface Learning extends ShowRow {
  repeat: string;
  change: string;
  taskId: string;
}

export const stores = () => ({ showLearnings: new Map<string, Learning>() });

/** Later shows on which the member may assign work. */
const targetsOf = ({ town, account, show }: ShowAtWork): NonNullable<PostShowLearning['targets']> =>
  showsWith(town, account, 'assign')
    .filter(({ id, date }) => date > show.date && date >= town.clock.day() && !isOff(town, id))
    .map(dated);

/**
 * Only someone with rights on the task gets its title and id; others learn from hasLinked that
 * there is one. Later shows are offered just while no task exists.
 */
const viewOf = (at: ShowAtWork): PostShowLearning => {
  const { town, account, show } = at;
  const [held] = rowsOn(town.showLearnings, show.id);
  const task = town.tasks.get(held?.taskId ?? '');
  const rights = task && taskRights(town, account, task);
  return {
    show: { title: show.title },
    ...(held && { record: { repeat: held.repeat, change: held.change, revision: held.revision } }),
    ...(task && (rights?.own || rights?.manage) && { linked: { title: task.title, taskId: task.id } }),
    hasLinked: Boolean(task),
    ...(!task && { targets: targetsOf(at) }),
  };
};

export const saveLearning = (town: Town, account: Account, sent: Sent, id: string): void => {
  const at = showAtWork(town, account, id, 'manage');
  const held = onlyRow(town.showLearnings, at.show.id, sent);
  const repeat = upTo(1200, 'Say what to repeat.')(sent.repeat);
  const change = upTo(1200, 'Say what to change.')(sent.change);
  // Saving the words alone must keep an earlier link, so the old id is the starting value.
  let taskId = held?.taskId ?? '';
  if (text(sent.nextId)) {
    // Looks for the task itself, not for a stored id. Once the task is gone, the note can be
    // linked again.
    if (town.tasks.has(taskId)) refuse(409, 'This note has a linked action already.');
    // Builds the targets anew, so a chosen show that has meanwhile passed or been called off is
    // refused. A show on the same day as this one does not count as later.
    const next = targetsOf(at).find(({ id }) => id === sent.nextId) ?? refuse(400, 'Choose one of your later shows.');
    const title = upTo(180, 'Give the action a title.')(sent.title);
    const brief = `Learned at ${at.show.title}.\n\nRepeat: ${repeat}\n\nChange: ${change}`;
    // The task is created after the title, both texts and the show were checked, so that a refusal
    // there leaves no stray task. Its brief is a copy: later edits of the note do not reach it.
    taskId = createTask(town, account.id, { show: next.id, title, brief }).id;
  }
  saveRow(town.showLearnings, at.show.id, held, { repeat, change, taskId });
};

export const routes = new Hono<Env>()
  .get('/workspace/learnings/:id', (call) => call.json(viewOf(workOn(call, 'manage'))))
  .put('/workspace/learnings/:id', writing(saveLearning));
