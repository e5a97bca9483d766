/** Rows of many shows, each show's under its name. */
import type { Markup } from '../../kit/markup.ts';
import { recordList, section } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';

/**
 * Groups by date and title together, as in '2027-01-08 Tide', so that two nights of one title stay
 * separate. Groups and their rows keep the order in which the items came; nothing is sorted here.
 */
export const byShow = <Item extends { date: string }>(
  items: readonly Item[],
  row: (item: Item) => Markup,
  titleOf: (item: Item) => string,
): Markup[] =>
  [...Map.groupBy(items, (item) => `${item.date} ${titleOf(item)}`).values()].flatMap((rows) =>
    rows[0]
      ? section(titleOf(rows[0]), recordList(rows.map(row)), {
          line: dayLabel(rows[0].date),
        })
      : [],
  );
