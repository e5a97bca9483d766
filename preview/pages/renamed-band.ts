/** A band's shows and their plans call it by its name, so they follow a new one. */
import { sameName } from '../booking/offers.ts';
import { guestsOf } from '../production/guide/guest-list.ts';
import { changeProduction } from '../production/productions.ts';
import { keptRunOfShow, setRunOfShow } from '../production/run-of-show/run-of-show.ts';
import type { Town } from '../server/town.ts';
import { billLineRenamed } from '../shows/listings.ts';
import { confirmedShows } from './band-workspace.ts';

export const carryName = (town: Town, band: string, before: string, actor: string): void => {
  const { name = before } = town.bands.get(band) ?? {};
  if (name === before) return;
  for (const partner of town.partners.values()) if (partner.band && sameName(partner.band, before)) partner.band = name;
  for (const show of town.shows.values()) {
    const subtitle = billLineRenamed(show, before, name);
    // An editor of the listing that was opened before would write the old name back.
    if (show.artistIds.includes(band) && subtitle !== (show.subtitle ?? ''))
      town.shows.set(show.id, { ...show, subtitle, viewRevision: show.viewRevision + 1 });
  }
  for (const { id } of confirmedShows(town, band)) {
    const rows = keptRunOfShow(town, id).rows.map((row) =>
      row.value.kind === 'set' && sameName(row.value.activity, before)
        ? { ...row, value: { ...row.value, activity: name } }
        : row,
    );
    setRunOfShow(town, id, actor, rows);
    const guests = guestsOf(town, id).filter(({ value }) => sameName(value.band, before));
    for (const guest of guests) guest.value = { ...guest.value, band: name };
    if (guests.length) changeProduction(town, id, actor);
  }
};
