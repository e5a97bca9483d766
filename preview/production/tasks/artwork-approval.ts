/** Approving artwork: the main flyer hangs on its show from then on. A commission's is published under its own terms. */
import type { ShowFlyer } from '../../../site/records/task-records.ts';
import type { Account } from '../../account/people.ts';
import { refuse } from '../../server/http.ts';
import { canEditShow, showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { discardFlyer, flyerPicture, keepFlyer } from '../../shows/flyer-pictures.ts';
import { recordEdit } from '../../shows/show-edits.ts';
import { creditName } from '../../specialist/flyers/commissions.ts';
import { moveTask, plannedMove, type Said } from './moves.ts';
import { checkTask, type Task } from './tasks.ts';

/** The file that would hang on the show once it is approved. */
const nextFlyer = (town: Town, account: Account, task: Task): string | undefined => {
  // The answer is a file only for a main flyer outside a commission, whose latest delivery is
  // final, and for somebody with edit rights on the show. The title counts as the format when the
  // task has no flyer specification.
  const { kind, commission, flyerSpec, title, show, deliveries } = task;
  const latest = deliveries.at(-1);
  const isMain = kind === 'flyer' && !commission && (flyerSpec?.format ?? title) === 'Main flyer';
  return isMain && latest?.stage === 'final' && showRights(town, account, show, []).edit ? latest.fileId : undefined;
};

/**
 * Tells the task page which step to offer: approving, adding an approved flyer to the show, or
 * noting that it already hangs there.
 */
export const showFlyerOf = (town: Town, account: Account, task: Task): ShowFlyer | undefined => {
  const show = town.shows.get(task.show);
  const isPublic = Boolean(show?.published);
  if (!show || task.kind !== 'flyer' || task.commission) return undefined;
  if (task.status === 'draft_submitted')
    return nextFlyer(town, account, task) ? { step: 'approve', isPublic } : undefined;
  if (task.status !== 'final_ready' || !showRights(town, account, show.id, []).edit) return undefined;
  // The first half matters: without it, a task never shown and a show without a flyer would match
  // as undefined.
  if (task.shownAs && task.shownAs === show.flyer?.src) return { step: 'shown', isPublic };
  // Changing a published show takes the stricter right, so others are offered nothing.
  return isPublic && !canEditShow(town, account, show.id) ? undefined : { step: 'add', isPublic };
};

/** The caller has checked the revision. */
export const approveArtwork = async (town: Town, account: Account, task: Task, said: Said): Promise<void> => {
  const { revision } = task;
  // The result is not used; a move that is refused stops here, before a picture is made.
  plannedMove(town, account, task, 'approve', said.note);
  const fileId = nextFlyer(town, account, task);
  const picture = fileId && (await flyerPicture(town, fileId));
  // Others may have written while the picture was made.
  checkTask(task, revision);
  moveTask(town, account, task, 'approve', said);
  if (!picture) return;
  const show = town.shows.get(task.show) ?? refuse(404, 'This show is no longer here.');
  const credit = creditName(town, task, task.approvedDeliveryId ?? '');
  // The old credit goes with the old flyer, or its artist would be named under the new picture
  // when that has no credit.
  const { flyer: former, flyerCredit: _, ...bare } = show;
  const flyer = keepFlyer(town, picture, { title: show.title, credit });
  recordEdit(town, show, { ...bare, flyer, ...(credit && { flyerCredit: { name: credit } }) }, account.id);
  task.shownAs = flyer.src;
  // Last, once the show points to the new picture.
  if (former) discardFlyer(town, former.src);
};
