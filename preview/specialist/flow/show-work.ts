/** The member's own part in the shows that they work on, read from the offers inbox and the tasks. */
import type { ShowWorkView } from '../../../site/records/flow-records.ts';
import type { Account } from '../../account/people.ts';
import { ownWork } from '../../crew/own-work.ts';
import { inboxItems } from '../../operations/inbox/inbox-items.ts';
import { comingFirst, type ShowAtWork, showsWith } from '../../production/productions.ts';
import { tasksAssignedTo } from '../../production/tasks/tasks.ts';
import type { Town } from '../../server/town.ts';
import { datedShow } from './flow-fields.ts';

/**
 * The set folds several pieces of work on one show into one entry. Work on a show that showsWith
 * does not return is dropped, so both conditions must hold.
 */
export const assignedShows = (town: Town, account: Account): ShowWorkView => {
  const given = new Set(ownWork(town, account.id).map(({ show }) => show));
  return {
    shows: comingFirst(
      town,
      showsWith(town, account).filter(({ id }) => given.has(id)),
    ).map(datedShow),
  };
};

/**
 * Fills the same view for a single show. Inbox items and tasks are read for the whole account and
 * then narrowed to this show. Cancelled tasks drop out, while those with any other status stay.
 */
export const showWorkOf = ({ town, account, show }: ShowAtWork): ShowWorkView => ({
  eventId: show.id,
  shows: [datedShow(show)],
  items: inboxItems(town, account).filter(({ eventId }) => eventId === show.id),
  tasks: tasksAssignedTo(town, account.id)
    .filter((task) => task.show === show.id && task.status !== 'cancelled')
    .map(({ id, title, status, due }) => ({ id, title, status, due })),
});
