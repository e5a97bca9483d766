/** Who reads and writes the address book. */
import type { Account } from '../../account/people.ts';
import { producesForHouse, workspaceOf } from '../../crew/workspace.ts';
import { holds, isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';

/**
 * The `content` permission gives both reading and editing. Otherwise reading comes from the
 * workspace's roster right and editing from producing for the house. `nonlocal` is separate, so
 * somebody may edit contacts and still not reach touring bands.
 */
export const contactRights = (town: Town, account: Account) => {
  const { canViewRoster } = workspaceOf(town, account);
  const content = holds(account, 'content');
  const operations = holds(account, 'operations_lead');
  return {
    read: Boolean(canViewRoster) || content,
    edit: producesForHouse(town, account) || content,
    /** Whether they see how to reach bands from elsewhere. */
    nonlocal: operations || Boolean(town.profiles.get(account.id)?.roles.includes('crew_lead')),
    operations,
    admin: isAdministrator(account),
  };
};

/**
 * Derived from the function, so a right added there appears here too.
 */
export type ContactRights = ReturnType<typeof contactRights>;
