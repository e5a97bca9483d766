/** What the finance pages tell of records that are kept elsewhere. */
import type { FinanceShowView } from '../../../site/records/finance-records.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';

export const ticketFinanceOf = (_town: Town, _show: ShowRecord): FinanceShowView['ticketFinance'] => undefined;

export { sharedStatementOf, statementsFor } from '../partner/statements.ts';
