/** The routes of the address book. The roster is always sent whole: the page narrows it while somebody types. */
import { Hono } from 'hono';
import { sought } from '../../../site/kit/words.ts';
import type { BookingDirectoryView, DirectoryVenue } from '../../../site/records/contact-records.ts';
import type { AgencySaved } from '../../../site/records/operations-records.ts';
import { activePages, pageFrom } from '../../pages/access/pages.ts';
import type { BandRecord } from '../../sample/roster.ts';
import { read } from '../../server/desk-records.ts';
import { body, type Call, type Env, member, once, refuse } from '../../server/http.ts';
import { pageRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { isBill, rosterArtistOf, rosterOf } from '../roster.ts';
import { bandFacts, saveOverrides } from './band-facts.ts';
import { contactRights } from './contact-rights.ts';
import { contactView, saveContact } from './contacts.ts';

/**
 * Returns `never`, so it can stand in a conditional expression where a band or a view is expected.
 */
const closed = (): never => refuse(403, 'Booking contacts are for people who book shows.');

/**
 * Every route starts here, which puts sign-in and rights ahead of any work on the request.
 */
const reader = (call: Call) => {
  const { town } = call.var;
  const account = member(call);
  const rights = contactRights(town, account);
  // People who may not read the address book can still open a band whose page they are a member
  // of.
  const opens = (band: string) => rights.read || pageRights(town, account, `artist:${band}`).member;
  const bandOf = (id = ''): BandRecord => {
    // `pageFrom` gives a page key such as "artist:marrow", and the prefix is cut off to get the
    // band's id.
    const band = town.bands.get(pageFrom(town, { kind: 'artist', id }).slice('artist:'.length)) as BandRecord;
    return opens(band.id) ? band : closed();
  };
  // Without a date in the query, the day is today.
  return { town, account, rights, opens, bandOf, day: read.day(call.req.query('date')) || town.clock.day() };
};

const byName = (one: { name: string }, other: { name: string }) => one.name.localeCompare(other.name);

/** The most frequent first. */
const tally = (names: readonly string[]) =>
  [...new Set(names)]
    .map((name) => ({ name, count: names.filter((one) => one === name).length }))
    .sort((one, other) => other.count - one.count || byName(one, other));

const venueOf = (town: Town, id: string): DirectoryVenue => {
  // Only published bills before today count as played, newest first. An unannounced show therefore
  // cannot show up in a venue's history.
  const played = [...town.shows.values()]
    .filter((show) => show.venueId === id && show.published && isBill(town, show) && show.date < town.clock.day())
    .sort((one, other) => other.date.localeCompare(one.date));
  // A band appears once for each show it played, so the tallies count appearances. Acts without a
  // band record are skipped.
  const bands = played.flatMap(({ artistIds }) => artistIds.flatMap((band) => town.bands.get(band) ?? []));
  // Blank dates are dropped before sorting. The last item is then the latest contact and the first
  // is the earliest one planned, and a venue without either gets an empty string.
  const days = (field: 'lastContact' | 'nextContact') =>
    [...town.bookingContacts.values()].flatMap(({ venueId, data }) => (venueId === id && data[field]) || []).sort();
  return {
    id,
    name: town.venues.get(id)?.name ?? '',
    genres: tally(bands.flatMap(({ genres }) => genres))
      .slice(0, 4)
      .map(({ name }) => name),
    pastCount: played.length,
    lastContact: days('lastContact').at(-1) ?? '',
    nextContact: days('nextContact')[0] ?? '',
    coBills: tally(bands.map(({ name }) => name)),
    history: played.map(({ id, title, date }) => ({ id, title, date })),
  };
};

/**
 * NFKC turns variants such as full-width letters into their usual form. Both the search terms and
 * the searched words pass through here, since they would not match if only one side did.
 */
const folded = (words: string): string => sought(words.normalize('NFKC'));

/**
 * Somebody without the right to read contacts gets just the bands they belong to, or a refusal if
 * there are none. Everybody else gets the roster, contacts and venues, narrowed by the chosen band
 * or by the search.
 */
const directoryView = (call: Call): BookingDirectoryView => {
  const { town, rights, opens, bandOf, day } = reader(call);
  const band = call.req.query('band') ? bandOf(call.req.query('band')) : undefined;
  const focused = band && rosterArtistOf(town, band, { date: day });
  // The chosen band is left out because it is put at the front of the roster below.
  const others = rosterOf(town, { date: day }).filter(({ id }) => id !== band?.id && opens(id));
  const focus = focused && { focused: { id: focused.id, name: focused.name } };
  if (!rights.read) {
    const roster = focused ? [focused] : others;
    return roster.length ? { roster, ...focus, bandOnly: true, contacts: [], canEdit: false, venues: [] } : closed();
  }
  // A chosen band's name replaces the typed search. With neither, the single empty term is
  // contained in every text, so everything fits.
  const terms = folded(band?.name ?? call.req.query('q') ?? '').split(/\s+/);
  // Every term must occur, but each may be in a different field: "wa emo" finds a band with WA in
  // its hometown and emo in its genres.
  const fits = (...words: (string | undefined)[]) => terms.every((term) => folded(words.join(' ')).includes(term));
  const roster = focused ? [focused, ...others] : others;
  return {
    roster,
    ...focus,
    bandOnly: false,
    canEdit: rights.edit,
    contacts: [...town.bookingContacts.values()]
      .filter(({ artistId, data }) => {
        // A contact without a band in the roster is searched by its own name and genres. Emails
        // and notes are not searched, so a match gives away nothing that a restricted contact
        // hides.
        const { name, hometown, genres = [] } = roster.find(({ id }) => id === artistId) ?? {};
        return band ? artistId === band.id : fits(data.name, data.genres, name, hometown, ...genres);
      })
      .sort((one, other) => byName(one.data, other.data))
      .map((contact) => contactView(town, rights, contact)),
    venues: activePages(town, 'venue')
      .map((page) => venueOf(town, page.slice('venue:'.length)))
      .filter(({ name, genres, coBills }) => fits(name, ...genres) || coBills.some((played) => fits(played.name)))
      .sort(byName),
  };
};

/**
 * Serves both posting routes. Without an id in the path it adds a contact, and with one it changes
 * that contact or answers 404.
 */
const writeContact = async (call: Call) => {
  const { town, account, rights } = reader(call);
  if (!rights.edit) closed();
  const id = call.req.param('id');
  const sent = await body(call);
  const before = id ? (town.bookingContacts.get(id) ?? refuse(404, 'This contact is no longer here.')) : undefined;
  // `once` ties the save to the `operationId`, so a form that is sent twice adds one contact.
  const saved = await once(town, account, sent.operationId, () => saveContact(town, rights, sent, before));
  return call.json({ id: saved.id } satisfies AgencySaved);
};

export const routes = new Hono<Env>()
  .basePath('/workspace/agency/directory')
  .get('/', (call) => call.json(directoryView(call)))
  .get('/band/:id', (call) => {
    // `bandOf` refuses a band that this reader may not open, before any facts are gathered.
    const { town, account, rights, bandOf, day } = reader(call);
    return call.json(bandFacts(town, account, rights, bandOf(call.req.param('id')), day));
  })
  .post('/band/:id', async (call) => {
    const { town, account, rights, bandOf } = reader(call);
    // This is the only check of the operations right on the way to `saveOverrides`, which does not
    // repeat it.
    if (!rights.operations) refuse(403, 'Roster overrides are for Operations.');
    const band = bandOf(call.req.param('id'));
    const sent = await body(call);
    await once(town, account, sent.requestId, () => saveOverrides(town, account, rights, band, sent));
    return call.json({ id: band.id } satisfies AgencySaved);
  })
  .post('/', writeContact)
  .post('/:id', writeContact);
