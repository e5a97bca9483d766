/** Who may do what with a show's money. */
import type { Account } from '../../account/people.ts';
import type { Acting } from '../../operations/desk-news.ts';
import { refuse } from '../../server/http.ts';
import { holds, showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { closeoutOn } from '../closeouts.ts';

export const financeRights = (town: Town, account: Account, show: string) => {
  const { admin, financial, edit } = showRights(town, account, show, []);
  return {
    /** Its lead, administrators, and whoever has the position of finance reader. */
    read: financial || Boolean(town.productions.get(show)?.positions.finance?.includes(account.id)),
    edit: financial && edit,
    hours: financial || holds(account, 'staffing_manager'),
    sign: financial,
    admin,
  };
};

export type FinanceRights = ReturnType<typeof financeRights>;

/** Audited figures stay as they are. An archived administration leaves its money open, for what is still to be paid. */
export const checkBooksOpen = ({ town, show }: Acting): void => {
  const { status, audited } = closeoutOn(town, show.id) ?? {};
  if (status === 'closed' && audited) refuse(400, 'This show is closed. An administrator can open its audit again.');
};
