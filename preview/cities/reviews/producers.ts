/** Who may review work across several shows, and which shows these are. */
import type { Account } from '../../account/people.ts';
import { isStarted } from '../../crew/calendar/projects.ts';
import { workspaceOf } from '../../crew/workspace.ts';
import { type ShowAtWork, showAtWork, showsWith } from '../../production/productions.ts';
import { type Call, member, refuse } from '../../server/http.ts';
import { holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';

export interface Producer {
  town: Town;
  account: Account;
  /** The shows that the member manages, without those that nobody has worked on yet. Earliest first. */
  works: ShowAtWork[];
}

export const producer = (call: Call): Producer => {
  const { town } = call.var;
  const account = member(call);
  const shows = showsWith(town, account, 'manage');
  if (!shows.length && !workspaceOf(town, account).canStart && !holds(account, 'content'))
    refuse(403, 'This is for people who produce shows.');
  const works = shows
    .filter(({ id }) => isStarted(town.productions.get(id)))
    .map(({ id }) => showAtWork(town, account, id));
  return { town, account, works };
};
