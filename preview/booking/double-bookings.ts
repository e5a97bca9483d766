/** The acts of a show that already play elsewhere on a day that it might move to. */
import type { Acting } from '../operations/desk-news.ts';
import { rowsOn } from '../server/desk-records.ts';
import { gapShows } from './gaps.ts';
import { isOpenOffer, offerTo, sameName } from './offers.ts';

/** Names the other shows only if the reader may know of them. The act in `leaving` is off the bill, so it is free. */
export const doubleBookings = (acting: Acting, date: string, leaving = ''): string[] => {
  const { town, show } = acting;
  const nameOf = (id: string) => town.bands.get(id)?.name ?? '';
  const asked = rowsOn(town.offers, show.id).filter((offer) => isOpenOffer(town, offer));
  const billed = show.artistIds.filter((id) => !offerTo(town, show.id, nameOf(id)));
  return [...new Set([...asked.map(({ artistId = '' }) => artistId), ...billed])]
    .filter((id) => nameOf(id) && !sameName(nameOf(id), leaving))
    .flatMap((id) => {
      const shows = gapShows(acting, id, { date });
      return shows.length ? `${nameOf(id)} also plays ${shows.join(' and ')}` : [];
    });
};
