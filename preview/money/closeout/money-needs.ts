/** The outstanding items of a show's money, for its closeout. */
import { path } from '../../../site/kit/answers.ts';
import type { ShowAtWork } from '../../production/productions.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { financeHref, financeOf } from '../finance/figures.ts';
import { settlementHref, settlementOf } from '../finance/settlements.ts';
import { worksheetHref, worksheetOf } from '../night/worksheets.ts';
import { sharedStatementOf, statementHref } from '../partner/statements.ts';
import { openTicketChecks } from '../show-cycle/reconciliation.ts';
import type { Item } from './needs.ts';

export const moneyItems = (work: ShowAtWork): Item[] =>
  [ledger, tickets, drawers, worksheet, sharedStatement]
    .flatMap((source) => source(work))
    .map((item) => ({ ...item, restricted: 'finance' }));

const ledger = ({ town, show }: ShowAtWork): Item[] => {
  const finance = financeOf(town, show);
  const { isSigned, status, stale, revision } = settlementOf(town, show, finance);
  const titles = new Map<string, string>([
    ...finance.all.map(({ line }) => [`line:${line.id}`, `Settle the pay of ${line.terms.payee}`] as const),
    ...finance.sources.map(({ id, label }) => [`source:${id}`, `Record the pay of ${label}`] as const),
  ]);
  return [
    {
      key: 'figures',
      label: 'The figures in Pay & finance',
      href: financeHref(show.id),
      done: true,
      state: finance.basis,
    },
    ...finance.open.map(({ key, label, href }) => ({
      key,
      label,
      href,
      done: false,
      state: label,
      title: titles.get(key) ?? label.replace(/\.$/, ''),
    })),
    {
      key: 'settlement',
      label: status === 'prepared' && !stale ? 'Approve the prepared settlement' : 'Prepare and sign the settlement',
      href: settlementHref(show.id),
      // A show that took nothing and owes nothing has nothing to sign.
      done: isSigned || !(finance.needsRevenue || finance.sales || finance.lines.length),
      state: revision,
    },
  ];
};

const tickets = ({ town, show }: ShowAtWork): Item[] => {
  const open = openTicketChecks(town, show.id).map(({ key, difference }) => [key, difference]);
  const label = 'Explain the differences in the ticket report';
  const href = path`#/staff-show/${show.id}/reconciliation`;
  return [{ key: 'tickets', label, href, done: !open.length, state: open }];
};

const drawers = ({ town, show }: ShowAtWork): Item[] =>
  rowsOn(town.drawerHandoffs, show.id).map(({ id, state }) => ({
    key: `drawer:${id}`,
    label: state === 'awaiting' ? 'Get the second count of a cash drawer' : 'Resolve a difference in a cash drawer',
    href: path`#/work/show-tools/door-drawer/${show.id}?receipt=${id}`,
    done: state === 'acknowledged' || state === 'resolved',
    state,
  }));

/** Not every show has cash, so a worksheet is only outstanding once somebody has started it. */
const worksheet = ({ town, show }: ShowAtWork): Item[] => {
  const sheet = worksheetOf(town, show);
  if (!sheet) return [];
  const { stale, revision, data } = sheet;
  const label = stale ? 'Review the cash worksheet again' : 'Sign off on the cash worksheet';
  const done = data.status === 'signed' && !stale;
  return [{ key: 'worksheet', label, href: worksheetHref(show.id), done, state: [revision, stale] }];
};

const sharedStatement = ({ town, show }: ShowAtWork): Item[] => {
  const { sharedBlockers, released } = sharedStatementOf(town, show);
  const label = 'Finish the statement shared with the co-promoter';
  const href = statementHref(show.id);
  return [{ key: 'statement', label, href, done: !sharedBlockers.length, state: [sharedBlockers, released?.number] }];
};
