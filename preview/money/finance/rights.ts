/** Who may do what with a show's money. */
import type { Account } from '../../account/people.ts';
import { holds, showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';

export const financeRights = (town: Town, account: Account, show: string) => {
  const { admin, financial, edit } = showRights(town, account, show, []);
  return {
    /** For the show's lead, administrators and those with the position of finance reader. */
    read: financial || Boolean(town.productions.get(show)?.positions.finance?.includes(account.id)),
    edit: financial && edit,
    hours: financial || holds(account, 'staffing_manager'),
    sign: financial,
    admin,
  };
};

export type FinanceRights = ReturnType<typeof financeRights>;
