/** Updates a band's shows and their plans when the band is renamed, as they contain its name. */
import type { LiveRow } from '../../site/records/live-records.ts';
import { sameName } from '../booking/offers.ts';
import { type Guest, guestsOf } from '../production/guide/guest-list.ts';
import { lineupNames } from '../production/guide/lineup.ts';
import { changeProduction } from '../production/productions.ts';
import { type Activity, keptRunOfShow, setRunOfShow } from '../production/run-of-show/run-of-show.ts';
import type { Town } from '../server/town.ts';
import { billLineRenamed } from '../shows/listings.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { confirmedShows } from './band-workspace.ts';

/** Gives the new name for an old one, and every other name as it is. */
export type Renamed = (name: string) => string;

export const renamedFrom =
  (before: readonly string[], name: string): Renamed =>
  (one) =>
    before.some((old) => sameName(old, one)) ? name : one;

export const billRenamed = (town: Town, show: ShowRecord, before: string[], renamed: Renamed): ShowRecord => {
  if (!show.subtitle) return show;
  const names = [...before, ...lineupNames(town, show)];
  return { ...show, subtitle: billLineRenamed(show.subtitle, names, renamed) };
};

export const setRenamed = (row: Activity, renamed: Renamed): Activity =>
  row.value.kind === 'set' ? { ...row, value: { ...row.value, activity: renamed(row.value.activity) } } : row;

export const guestRenamed = (row: LiveRow<Guest>, renamed: Renamed): LiveRow<Guest> => ({
  ...row,
  value: { ...row.value, band: renamed(row.value.band) },
});

export const carryName = (town: Town, band: string, before: string, actor: string): void => {
  const { name = before } = town.bands.get(band) ?? {};
  if (name === before) return;
  const renamed = renamedFrom([before], name);
  for (const partner of town.partners.values()) partner.band = renamed(partner.band);
  for (const show of town.shows.values()) {
    const next = billRenamed(town, show, [before], renamed);
    // The name is part of the listing: a new revision keeps an open editor from saving the old one again.
    if (show.artistIds.includes(band) && next.subtitle !== show.subtitle)
      town.shows.set(show.id, { ...next, viewRevision: show.viewRevision + 1 });
  }
  for (const { id } of confirmedShows(town, band)) {
    const { rows } = keptRunOfShow(town, id);
    const next = rows.map((row) => setRenamed(row, renamed));
    setRunOfShow(town, id, actor, next);
    const guests = guestsOf(town, id).filter(({ value }) => renamed(value.band) !== value.band);
    for (const guest of guests) guest.value = guestRenamed(guest, renamed).value;
    if (guests.length) changeProduction(town, id, actor);
  }
};
