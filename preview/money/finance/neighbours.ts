/** What the finance pages tell of records that are kept elsewhere. */
import type { FinanceIndex, FinanceShowView } from '../../../site/records/finance-records.ts';
import type { Account } from '../../account/people.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';

export const ticketFinanceOf = (_town: Town, _show: ShowRecord): FinanceShowView['ticketFinance'] => undefined;

export const sharedStatementOf = (
  _town: Town,
  _show: ShowRecord,
): Pick<FinanceShowView, 'sharedBlockers'> & Pick<Required<FinanceShowView>['figureSources'], 'released'> => ({
  sharedBlockers: [],
});

export const statementsFor = (_town: Town, _account: Account): FinanceIndex['partnerStatements'] => [];
