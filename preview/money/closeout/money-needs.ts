/** What a show's money leaves open, as its closeout sees it. */
import type { ShowAtWork } from '../../production/productions.ts';
import { financeHref, financeOf } from '../finance/figures.ts';
import { settlementHref, settlementOf } from '../finance/settlements.ts';
import type { Item } from './needs.ts';

export const moneyItems = ({ town, show }: ShowAtWork): Item[] => {
  const finance = financeOf(town, show);
  const { isSigned, status, stale, revision } = settlementOf(town, show, finance);
  const payees = new Map(finance.all.map(({ line }) => [`line:${line.id}`, line.terms.payee]));
  const items: Item[] = [
    { key: 'figures', label: '', href: financeHref(show.id), done: true, state: finance.basis },
    ...finance.open.map(({ key, label, href }) => ({
      ...{ key, label, href, done: false, state: label },
      ...(payees.has(key) && { title: `Settle the pay of ${payees.get(key)}` }),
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
  return items.map((item) => ({ ...item, restricted: 'finance' }));
};
