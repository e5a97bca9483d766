/** Pay for nights that were played, which somebody still waits for. */
import type { Account } from '../../account/people.ts';
import { grouped } from '../../server/grouped.ts';
import type { Town } from '../../server/town.ts';
import { lineHref, reckoningOf } from './figures.ts';

/** What an administrator can bring on: nobody decides about their own pay. The oldest night comes first. */
export const owedPay = (town: Town, account: Account) => {
  const today = town.clock.day();
  const lines = [...town.payLines.values()].filter(({ terms }) => terms.payeeId !== account.id);
  return grouped(lines, ({ show }) => show)
    .flatMap(([id, ofShow]) => {
      const show = town.shows.get(id);
      if (!show || show.mergedInto || !show.date || show.date >= today) return [];
      const { reckon } = reckoningOf(town, show);
      return ofShow
        .filter(
          (line) =>
            line.status !== 'void' && (line.hours?.status === 'submitted' || (reckon(line).outstanding ?? 0) > 0),
        )
        .map((line) => ({
          payee: line.terms.payee,
          show: show.title,
          played: show.date,
          href: lineHref(line),
        }));
    })
    .sort((one, other) => one.played.localeCompare(other.played));
};
