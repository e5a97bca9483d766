/** Shows that a page has passed on to its followers. */
import { hour } from '../server/clock.ts';
import type { Town } from '../server/town.ts';
import { comingShows } from '../shows/listings.ts';

export interface ShowRepost {
  id: string;
  /** The page's kind and id, as in `artist:<id>`. */
  page: string;
  show: string;
  at: number;
}

export const stores = () => ({ showReposts: new Map<string, ShowRepost>() });

export const repostShow = (town: Town, page: string, show: string, at = town.clock.now()): void => {
  const id = `repost-${page.replace(':', '-')}-${show}`;
  town.showReposts.set(id, { id, page, show, at });
};

export const seed = (town: Town): void => {
  const next = comingShows(town).find(({ artistIds }) => artistIds.includes('velvet-hinge'));
  if (next) repostShow(town, 'artist:velvet-hinge', next.id, town.clock.now() - 7 * hour);
};
