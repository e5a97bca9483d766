/** Searching and paging, as the lists of pages, requests, listings and inquiries do it alike. */
import { fold } from '../../../site/shows/shared/fold-text.ts';

/** Returns a test that is true if every word of the search is found in the given texts. */
export const matcher = (search = ''): ((...texts: (string | undefined | readonly string[])[]) => boolean) => {
  const words = fold(search.replaceAll('@', ' ')).split(/\s+/).filter(Boolean);
  return (...texts) => {
    const said = words.length ? fold(texts.flat().join(' ')) : '';
    return words.every((word) => said.includes(word));
  };
};

/** The page of a list that a query asks for, counted from 1. */
export const paged = <Item>(all: readonly Item[], asked: string | undefined, size: number) => {
  const page = /^\d{1,9}$/.test(asked ?? '') ? Math.max(1, Number(asked)) : 1;
  return {
    items: all.slice((page - 1) * size, page * size),
    page,
    total: all.length,
    hasMore: page * size < all.length,
  };
};

const names = new Intl.Collator('en-US', { sensitivity: 'base', numeric: true });

export const byName = (one: { name: string }, other: { name: string }): number => names.compare(one.name, other.name);
