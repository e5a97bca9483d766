/** The booking roster, worked out from the band pages and their shows. Only the bookers' own figures are stored. */
import { Hono } from 'hono';
import { hometownChoice, hometowns } from '../../site/account/shared/community-customization.ts';
import { bandExistsMessage, bandIncompleteMessage, rosterNameKey } from '../../site/booking/shared/roster-names.ts';
import type {
  CreatedRosterBand,
  NewRosterBand,
  RosterArtist,
  RosterGap,
  RosterList,
} from '../../site/records/roster-records.ts';
import { showDisrupted } from '../../site/shows/shared/show-order.ts';
import { workspaceOf } from '../crew/workspace.ts';
import { activePages, createPage } from '../pages/access/pages.ts';
import { detailsOf } from '../pages/kits.ts';
import { type BandRecord, genres } from '../sample/roster.ts';
import { body, type Call, type Env, member, once, refuse, text, texts } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { countedSets, countOf, daysBetween, entryOf, pullOf, reliabilityOf } from './band-figures.ts';

/** The show being booked; a date alone is enough. Without either, no gaps to other shows are worked out. */
export interface BookedShow {
  /**
   * Leaves the show itself out of the comparison, as it would otherwise be its own nearest show at
   * 0 days.
   */
  id?: string;
  date?: string;
}

/**
 * Page keys have the form 'artist:' and then the band's id. A page without a band record is
 * skipped, as flatMap drops the empty list.
 */
const bandsOf = (town: Town): BandRecord[] =>
  activePages(town, 'artist').flatMap((page) => town.bands.get(page.slice('artist:'.length)) ?? []);

/** Whether a show was played or will be. */
export const isBill = (town: Town, show: ShowRecord): boolean =>
  Boolean(show.date) && !show.mergedInto && town.productions.get(show.id)?.state !== 'removed' && !showDisrupted(show);

/**
 * Past and future shows alike; callers separate them by date.
 */
export const billsOf = (town: Town, band: string): ShowRecord[] =>
  [...town.shows.values()].filter((show) => show.artistIds.includes(band) && isBill(town, show));

/**
 * Finds the nearest other show on either side of the date. On a tie the earlier date wins: with
 * shows 3 days before and 3 days after, the one before is given. Another show on the same day
 * counts as 0 days and 'after'. Without other shows the result is undefined.
 */
const gapAmong = (bills: readonly ShowRecord[], { id, date }: BookedShow): RosterGap | undefined => {
  if (!date) return undefined;
  return bills
    .filter((bill) => bill.id !== id)
    .map((bill) => ({
      days: Math.abs(daysBetween(bill.date, date)),
      date: bill.date,
      direction: bill.date < date ? 'before' : 'after',
    }))
    .sort((one, other) => one.days - other.days || one.date.localeCompare(other.date))[0];
};

export const rosterArtistOf = (town: Town, band: BandRecord, show: BookedShow = {}): RosterArtist => {
  const { id } = band;
  const entry = entryOf(town, id);
  // What the bookers entered goes before the band's page. The defaults apply only where a value is
  // undefined, so an empty text that was entered would stay. From here on, genres means this
  // band's and hides the imported list.
  const { name = band.name, hometown = band.hometown, genres = band.genres } = entry.manual;
  const bills = billsOf(town, id);
  // Adds the shows before today to the counted sets that are not tied to a show; a set that names
  // its show is left out so that it does not count twice. A show today is not yet past.
  const pastCount =
    bills.filter(({ date }) => date < town.clock.day()).length +
    countedSets(town, id).filter((set) => !set.show).length;
  // A hometown that matches no choice is kept as it was typed. If the bookers entered one, it
  // alone decides whether the band is local, by the choice 'MV' or the bare word 'local' in any
  // case; otherwise the band's own flag holds.
  return {
    id,
    name,
    hometown: hometownChoice(hometown) || hometown,
    genres,
    pastCount,
    local: entry.manual.hometown ? hometownChoice(hometown) === 'MV' || /^local$/i.test(hometown) : band.local,
    inactive: detailsOf(town, id).rosterInactive,
    pull: pullOf(town, id).pull ?? undefined,
    listeners: countOf(entry, 'local').value ?? undefined,
    reliability: reliabilityOf(town, id, pastCount).reliability,
    nearest: gapAmong(bills, show),
  };
};

/** The band that has this name, on its page or in the roster. */
export const bandNamed = (town: Town, name: string): BandRecord | undefined =>
  bandsOf(town).find((band) =>
    [band.name, entryOf(town, band.id).manual.name].some((own) => own && rosterNameKey(own) === rosterNameKey(name)),
  );

/** Every band whose page is not archived, the inactive ones too. */
export const rosterOf = (town: Town, show: BookedShow = {}): RosterArtist[] =>
  bandsOf(town)
    .map((band) => rosterArtistOf(town, band, show))
    .sort((one, other) => one.name.localeCompare(other.name));

/**
 * The standard genres joined with those on active band pages, without duplicates. New bands are
 * checked against this same list, so what the form offers is what the check accepts.
 */
export const rosterGenres = (town: Town): string[] =>
  [...new Set([...genres, ...bandsOf(town).flatMap((band) => band.genres)])].sort((one, other) =>
    one.localeCompare(other),
  );

/** A band that may be created, or a refusal. A batch checks all its bands with this before it creates the first. */
export const newBandFrom = (town: Town, sent: Partial<NewRosterBand> | undefined): NewRosterBand => {
  const name = text(sent?.name, 120);
  const hometown = text(sent?.hometown);
  // Duplicates go before the limit of 12 is applied, so one genre sent 13 times counts as one.
  const chosen = [...new Set(texts(sent?.genres))];
  // The name is tested by its key, so a name that leaves nothing to compare is refused like a
  // missing one.
  if (!rosterNameKey(name) || !hometowns.includes(hometown) || !chosen.length || chosen.length > 12)
    refuse(400, bandIncompleteMessage);
  const offered = rosterGenres(town);
  if (!chosen.every((genre) => offered.includes(genre))) refuse(400, 'Choose genres from the list.');
  // Compares with the page name and the bookers' own name for each band, so a band renamed in the
  // roster is found under both.
  if (bandNamed(town, name)) refuse(409, bandExistsMessage);
  // Returns just these fields, so extras in the request, such as requestId, do not reach the new
  // page.
  return { name, hometown, genres: chosen };
};

/** Creates the band's public page. Nobody owns it until the band claims it. */
export const createRosterBand = (town: Town, sent: Partial<NewRosterBand> | undefined): BandRecord => {
  // The check runs while the arguments are being built, so a refusal comes before any page is
  // made.
  const page = createPage(town, 'artist', { ...newBandFrom(town, sent), bio: '', links: [] });
  // The cast relies on createPage having stored the band under the id in the page key.
  return town.bands.get(page.slice('artist:'.length)) as BandRecord;
};

/**
 * Guards both routes: reading the roster needs the same right to start shows as adding a band.
 */
const booker = (call: Call) => {
  const account = member(call);
  return workspaceOf(call.var.town, account).canStart
    ? account
    : refuse(403, 'The roster is for people who book shows.');
};

export const routes = new Hono<Env>()
  .basePath('/workspace/agency/directory/bands')
  .get('/', (call) => {
    booker(call);
    const { town } = call.var;
    return call.json({ roster: rosterOf(town), genres: rosterGenres(town) } satisfies RosterList);
  })
  .post('/', async (call) => {
    const account = booker(call);
    const { town } = call.var;
    const sent = await body<NewRosterBand & { requestId: string }>(call);
    // The name check runs inside once, so a repeated request gets its band back and is not refused
    // for the name it has just taken.
    const { id, name } = await once(town, account, sent.requestId, () => createRosterBand(town, sent));
    return call.json({ band: { id, name } } satisfies CreatedRosterBand);
  });
