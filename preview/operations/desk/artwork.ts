/** The flyer desk of a show. Each format is a flyer task, which carries its versions and their review. */

import { isFinishedTask } from '../../../site/crew/shared/finished-tasks.ts';
import { flyerFormats } from '../../../site/operations/shared/channels.ts';
import type { AgencyFile, ApprovedAsset, ArtworkRecord } from '../../../site/records/operations-records.ts';
import type { Account } from '../../account/people.ts';
import { payoutFrom } from '../../money/payout.ts';
import type { ShowAtWork } from '../../production/productions.ts';
import { addVersion } from '../../production/tasks/deliveries.ts';
import { briefOf, createTask } from '../../production/tasks/edits.ts';
import { type Task, tasksOn } from '../../production/tasks/tasks.ts';
import { fieldsFrom, read, rowsOn, type Sent } from '../../server/desk-records.ts';
import { pictureFrom, typeOf } from '../../server/files.ts';
import { refuse, text, texts } from '../../server/http.ts';
import { privateFileAnswer } from '../../server/private-files.ts';
import { runsShow } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { factsChanged, mayGoOut } from '../../specialist/flyers/commissions.ts';
import { isEngaged } from '../partners.ts';
import { checkStillOn } from '../show-facts.ts';

/**
 * Everything below starts from this list. Finished tasks stay in it, since their approved versions
 * are still offered; a cancelled one drops out, which also frees its format for a new commission.
 */
const flyersOn = (town: Town, show: string): Task[] =>
  tasksOn(town, show).filter(
    ({ kind, optionalPhase, status }) => kind === 'flyer' && !optionalPhase && status !== 'cancelled',
  );

/**
 * A task without a known format goes by its title. Titles of tasks made here are format names, so
 * the comparison in `commission` works either way.
 */
const formatOf = ({ flyerSpec, title }: Task): string => flyerFormats.find((one) => one === flyerSpec?.format) ?? title;

const printed = ['title', 'date', 'time', 'venue', 'lineup', 'age'] as const;

/**
 * A commissioned task has its own test of changed facts. For any other, the show's present brief
 * is compared with the snapshot kept on the task, and one difference is enough: a start moved from
 * 20:00 to 21:00 makes the flyer stale.
 */
const isStale = (town: Town, task: Task): boolean => {
  if (task.commission) return factsChanged(town, task);
  const now = briefOf(town, task.show);
  return printed.some((fact) => now[fact] !== task.briefSnapshot[fact]);
};

/**
 * `stale` and `ready` are reported separately, so a flyer can be both. approvedAssets offers it
 * only if it is ready and not stale.
 */
export const artworkOf = (town: Town, show: string): ArtworkRecord[] =>
  flyersOn(town, show).map((task) => ({
    id: task.id,
    revision: task.revision,
    kind: 'artwork',
    owner: task.assignee,
    data: { format: formatOf(task), direction: task.brief, taskId: task.id },
    progress: task.status,
    stale: isStale(town, task),
    ready: mayGoOut(task),
  }));

/** The final exports that still match the show's facts. Each has the id of its approved version. */
export const approvedAssets = (town: Town, show: string): ApprovedAsset[] =>
  flyersOn(town, show).flatMap((task) =>
    mayGoOut(task) && task.approvedDeliveryId && !isStale(town, task)
      ? { id: task.approvedDeliveryId, format: formatOf(task) }
      : [],
  );

/**
 * An engaged partner or the owner of a promotion item that was not cancelled counts as promoting
 * the show.
 */
const promotes = (town: Town, { id }: Account, show: string): boolean =>
  rowsOn(town.partners, show).some((partner) => partner.owner === id && isEngaged(partner)) ||
  rowsOn(town.promoItems, show).some(({ owner, state }) => owner === id && state !== 'cancelled');

/** Refuses everybody but those who run the show or promote it. */
export const assetFor = async (town: Town, account: Account, id: string): Promise<AgencyFile> => {
  const task = [...town.tasks.values()].find(({ approvedDeliveryId }) => approvedDeliveryId === id);
  // Asks approvedAssets again at each request, so a link that worked before stops working once the
  // show's facts change or the approval no longer holds.
  const isOffered = task && approvedAssets(town, task.show).some((asset) => asset.id === id);
  // A missing flyer and a missing right get the same answer, so the reply does not tell which it
  // was.
  if (!isOffered || !(runsShow(town, account, task.show) || promotes(town, account, task.show)))
    return refuse(404, 'This artwork is no longer approved, or not available to your account.');
  // A version is either a stored file or a link. The file goes first; with neither, the answer is
  // an empty `url`.
  const { fileId, url = '' } = task.deliveries.find((version) => version.id === id) ?? {};
  return fileId ? privateFileAnswer(town, fileId) : { url };
};

const promoter = read.needed(read.line, 'Enter the promoter credit.');
/**
 * Used in two ways: as a field of uploadFlyer, and on each name that `commission` receives.
 */
const format = read.choice(flyerFormats, 'Choose a flyer format.');

/**
 * Makes one task per format and returns the first. The deadline and the clash of formats are
 * checked before any task is created, so one format that is already being made refuses the whole
 * request.
 */
export const commission = ({ town, account, show }: ShowAtWork, sent: Sent): Task => {
  const fields = fieldsFrom(sent, {
    promoter,
    direction: read.text,
    owner: read.needed(read.line, 'Choose a flyer artist.'),
    due: read.needed(read.day, 'Enter the first draft deadline.'),
  });
  // A format that was sent twice gives one task.
  const formats = [...new Set(texts(sent.formats))].map(format);
  const pay = payoutFrom(sent);
  checkStillOn(town, show.id);
  // Today is still accepted; only an earlier day is refused.
  if (fields.due < town.clock.day()) refuse(400, 'This deadline has passed. Choose an upcoming one.');
  // Finished tasks do not count, so a format can be commissioned again after its flyer is done.
  const underWay = flyersOn(town, show.id).flatMap((task) => (isFinishedTask(task) ? [] : formatOf(task)));
  const twice = formats.find((one) => underWay.includes(one));
  if (twice) refuse(409, `“${twice}” is already being made. Cancel that assignment first, or untick it.`);
  // Every task carries the whole pay, not a share of it, in a copy of its own, so that setting a
  // field on one task's pay leaves the others alone.
  const [first] = formats.map((title) =>
    createTask(town, account.id, {
      show: show.id,
      kind: 'flyer',
      title,
      assignee: fields.owner,
      due: fields.due,
      brief: fields.direction,
      pay: { ...pay },
      flyerSpec: { promoter: fields.promoter, format: title },
    }),
  );
  // Reached without a task only if no format was sent, in which case nothing was created.
  return first ?? refuse(400, 'Choose at least one deliverable.');
};

/** A flyer that exists already goes straight to review, as the final version of a task of its own. */
export const uploadFlyer = ({ town, account, show }: ShowAtWork, sent: Sent): Task => {
  // The note belongs to the version; the format and promoter that remain are the task's flyerSpec
  // as they stand.
  const { note, ...flyerSpec } = fieldsFrom(sent, { format, promoter, note: read.text });
  const bytes = pictureFrom(sent.base64);
  // The type is read from the bytes and not from the name that was sent, which serves only as a
  // label and falls back to `flyer`.
  const file = { bytes, type: typeOf(bytes), name: text(sent.name, 255) || 'flyer' };
  checkStillOn(town, show.id);
  // The picture is read and the show checked before this, so a refusal there leaves no empty task
  // behind. Unlike `commission`, this does not look for a task of the same format under way.
  const task = createTask(town, account.id, { show: show.id, kind: 'flyer', title: flyerSpec.format, flyerSpec });
  addVersion(town, account, task, { stage: 'final', note, file, submit: true });
  return task;
};
