/** Paging through a list. The page number is kept in the address; the rest of the query stays as it is. */
import { html, type Markup, nothing, type Value } from '../markup.ts';
import { pathOf, queryOf } from '../return-links.ts';
import { type Extras, isGiven, outer } from './extras.ts';

export interface Paging {
  /** The name of the page number in the query. */
  key?: string;
  /** The number of the first page. */
  first?: number;
}

/** The page that an address asks for, or the first one when it names no valid page. */
export const pageOf = (hash: string, { key = 'page', first = 1 }: Paging = {}): number => {
  const asked = queryOf(hash).get(key) ?? '';
  return /^\d{1,9}$/.test(asked) ? Math.max(Number(asked), first) : first;
};

interface Pager extends Paging, Extras {
  /** The address of the page with the list. */
  hash: string;
  /** The page that is shown, when the server says which; otherwise the one that the address asks for. */
  page?: number;
  more: boolean;
  /** How much one press changes the number. When the query holds an offset, this is the length of a page. */
  step?: number;
  previous?: string;
  next?: string;
  /** Where the reader is: "120 entries; page 2". */
  line?: Value;
  /** Tells two pagers on the same page apart. */
  label?: string;
}

export const pager = (paging: Pager): Markup => {
  const { hash, key = 'page', first = 1, step = 1, page = pageOf(hash, paging), more, line } = paging;
  const { previous = 'Previous', next = 'Next', label = 'Pages' } = paging;
  const link = (to: number, rel: string, words: string): Markup => {
    const query = queryOf(hash);
    query.set(key, String(to));
    return html`<a class="pill" rel="${rel}" href="${`${pathOf(hash)}?${query}`}">${words}</a>`;
  };
  const links = [
    page > first && link(Math.max(page - step, first), 'prev', previous),
    more && link(page + step, 'next', next),
  ];
  if (!isGiven([links, line])) return nothing;
  return html`<nav ${outer('pager', paging)} aria-label="${label}">${isGiven(line) && html`<p>${line}</p>`}${links}</nav>`;
};
