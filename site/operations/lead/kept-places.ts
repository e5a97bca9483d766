/**
 * Whoever was logged as here keeps their row until the page is opened anew: a second press in the same spot would
 * otherwise meet another record.
 */
import type { LeadAttentionItem } from '../../records/lead-records.ts';
import { mayArrive } from './day-panels.ts';
import type { LeadShow } from './lead-markup.ts';

export interface KeptPlaces {
  /** The rows of the summary. */
  summary: LeadAttentionItem[];
  /** The shifts whose arrival was logged since the page was opened. */
  logged: ReadonlySet<string>;
}

export type LeadShowPage = LeadShow & KeptPlaces;

/** The shift that an item is about, if it is one. */
export const shiftOf = ({ key }: LeadAttentionItem): string => key.replace(/^shift:/, '');

/** For one opening of the page: takes each view that is drawn. */
export const keepPlaces = () => {
  const awaited = new Set<string>();
  let summary: LeadAttentionItem[] = [];
  return (view: LeadShow): LeadShowPage => {
    for (const row of view.staffing) if (mayArrive(view, row)) awaited.add(row.id);
    const here = view.staffing.filter(({ id, arrivedAt }) => arrivedAt && awaited.has(id));
    const logged = new Set(here.map(({ id }) => id));
    const isLogged = (item: LeadAttentionItem) => logged.has(shiftOf(item));
    const rows = view.issues.filter((item) => item.state !== 'dismissed' && !isLogged(item));
    for (const [place, item] of summary.entries()) if (isLogged(item)) rows.splice(place, 0, item);
    summary = rows.slice(0, 4);
    return { ...view, summary, logged };
  };
};
