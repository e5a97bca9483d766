/** A list of work that people can take, in which a show may look for many of one role. */
import type { Markup, Value } from '../../kit/markup.ts';
import { html } from '../../kit/markup.ts';
import { fold, foldList } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { CrewOpportunity } from '../../records/open-work-records.ts';
import { crewRoleName } from './crew-roles.ts';

type Work = Pick<CrewOpportunity, 'event' | 'terms'>;

const shortDay = ({ terms }: Work): string => dayLabel(terms.date, { as: 'Mar 5', empty: 'Date not set' });

/**
 * Many runs of one role on one show differ by day and place alone: they are one row until somebody opens it. That row
 * names the show of those `below` it.
 */
export const workRuns = <Item extends Work>(
  items: readonly Item[],
  rows: (some: readonly Item[], below?: 'below') => Value,
): Value => {
  const alike = [...Map.groupBy(items, ({ event, terms }) => `${event?.id} ${terms.role}`).values()];
  const runs = alike.filter(({ length }) => length > 3);
  if (!runs.length || alike.length === 1) return rows(items);
  const folds = runs.map((some): Markup => {
    const [{ event, terms }] = some as [Item];
    const days = [...new Set(some.map(shortDay))];
    return fold(html`<h3>${crewRoleName(terms.role)}</h3>`, rows(some, 'below'), {
      line: [
        event?.title,
        html`<span class="run-days">${days.length > 1 ? `${days[0]} – ${days.at(-1)}` : days[0]}</span>`,
      ],
      due: `${some.length} opportunities`,
    });
  });
  const others = rows(items.filter((item) => !runs.some((some) => some.includes(item))));
  return html`<div class="work-runs">${foldList(folds)}${others}</div>`;
};
