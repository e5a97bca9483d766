/** A show's lineup by name. Bands with a page are the show's own `artistIds`; the guide keeps the others. */
import type { Town } from '../../server/town.ts';
import { billLineAfter, lineupOf } from '../../shows/listings.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { guideOf, openGuide } from './guides.ts';

export const lineupNames = (town: Town, show: ShowRecord): string[] => {
  const listed = lineupOf(town, show).map(({ name }) => name);
  const { bill } = guideOf(town, show.id);
  if (!bill) return listed;
  if (bill.artistIds.join() !== show.artistIds.join()) return [...listed, ...bill.unlisted];
  // Take the names from the bands' pages: one may have been renamed since.
  return bill.names.flatMap((name) => (bill.unlisted.includes(name) ? name : (listed.shift() ?? [])));
};

/** Stores the names, and returns the show with these bands on its bill, for `recordEdit`. */
export const setLineup = (town: Town, show: ShowRecord, names: string[]): ShowRecord => {
  const bands = [...town.bands.values()];
  const line = billLineAfter(show, lineupNames(town, show), names);
  const idOf = (name: string) => bands.find((band) => band.name.toLowerCase() === name.toLowerCase())?.id;
  const artistIds = names.flatMap((name) => idOf(name) ?? []);
  openGuide(town, show.id).bill = { names, artistIds, unlisted: names.filter((name) => !idOf(name)) };
  return { ...show, artistIds, subtitle: line };
};
