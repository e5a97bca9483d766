/** Shows and venues on the Content Desk. */

import { path } from '../../../site/kit/answers.ts';
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import { factKeys, unknownFact } from '../../../site/pages/shared/venue-facts.ts';
import type { ShowFields, VenueFields } from '../../../site/records/content-records.ts';
import type { VenueRecord } from '../../../site/records/page-records.ts';
import { cityOf } from '../../cities/scenes.ts';
import { editListing } from '../../operations/changes/proposals.ts';
import { textIn } from '../../pages/drafted-page.ts';
import { keepVenue, sameFact, venueFrom } from '../../pages/venues/venues.ts';
import { homeScene } from '../../sample/places.ts';
import { refuse } from '../../server/http.ts';
import { isAdministrator, isDeleted, runsShow } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { checkForFeed, recordEdit, withBasics } from '../../shows/show-edits.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { counted, type Shelf } from './shelf.ts';

/**
 * Reads shows and venues out of the town for the desk and writes them back, both through the same
 * `Shelf` shape. `live` gives the current record, over which the drafts module lays the working
 * draft. `publish` and `archive` make their checks at once and return a sentence for the preview
 * with a function; the records change only when that function runs. An archived show stays in its
 * map with `published` off, while a venue moves between two maps, and the map that holds it
 * decides whether it counts as published.
 */
type InScene<Fields> = Fields & { sceneId: string };

export const stores = () => ({
  /** Venues that were taken out of the directory; publishing brings them back whole. */
  archivedVenues: new Map<string, VenueRecord>(),
});

/**
 * The time zone is stored only if the scene has one that differs from `sceneZone`; a show without
 * the field is thus in the default zone. The show starts as an unpublished draft at view revision
 * 0.
 */
export const newShow = (town: Town, id: string, date: string, sceneId: string): ShowRecord => {
  const timeZone = town.scenes.get(sceneId)?.timeZone;
  return {
    id,
    date,
    sceneId,
    title: '',
    artistIds: [],
    organizerIds: [],
    genres: [],
    ...(timeZone && timeZone !== sceneZone && { timeZone }),
    published: false,
    publication: 'draft',
    viewRevision: 0,
    edits: [],
  };
};

/** The desk has a single time field. It edits the time that the show's page displays. */
const timeField = ({ doorsTime, showTime }: ShowRecord) => (doorsTime || showTime ? 'showTime' : 'time');

/**
 * Keyed by the publication that `publish` settles on, and used to open its preview.
 */
const listings = {
  published: 'The show is listed on the public site and for members.',
  unlisted: 'The show opens for anybody with its address, but appears in no list, feed or search.',
};

/** A show without a scene of its own is where its venue is. */
const sceneOfShow = (town: Town, { sceneId, venueId }: InScene<ShowFields>): string =>
  sceneId || town.venues.get(venueId)?.sceneId || homeScene;

export const showShelf: Shelf<InScene<ShowFields>> = {
  kind: 'event',
  noun: 'show',
  blank: {
    title: '',
    sceneId: '',
    date: '',
    time: '',
    age: '',
    status: 'available',
    venueId: '',
    artistIds: [],
    genres: [],
    subtitle: '',
    description: '',
    url: '',
    keepEdits: true,
  },
  own: ['keepEdits'],
  sceneOf: sceneOfShow,
  // Deleted shows can still be in the map, so they are filtered out here.
  ids: (town) => [...town.shows.keys()].filter((id) => !isDeleted(town, id)),
  // A merged show counts as having no live record, the same as an unknown id, whereas a deleted
  // one is refused outright.
  live(town, id) {
    if (isDeleted(town, id)) refuse(404, 'This show was deleted.');
    const show = town.shows.get(id);
    if (!show || show.mergedInto) return undefined;
    const { published, publication, provider, ...entry } = show;
    // The desk's `time` is filled from whichever field `timeField` picks. A show with a doors time
    // but no show time therefore opens with an empty time, and `publish` will write to `showTime`.
    return { published, provider, entry: { ...entry, time: show[timeField(show)] ?? '' } };
  },
  row: (town, { date, venueId, subtitle }) => ({
    date,
    summary: [town.venues.get(venueId)?.name, subtitle].filter(Boolean).join(' · '),
  }),
  links: (town, id, _, actor) => [
    { href: path`#/event/${id}`, label: 'Public page' },
    { href: path`#/event-edit/${id}`, label: 'Show editor: flyer, cancelling' },
    ...(runsShow(town, actor, id) ? [{ href: path`#/production/${id}`, label: 'Production' }] : []),
  ],
  publish(town, { id, entry, actor }) {
    const sceneId = sceneOfShow(town, entry);
    const show = town.shows.get(id) ?? newShow(town, id, entry.date, sceneId);
    // An unlisted show stays unlisted when it is published again; any other becomes fully listed.
    const publication = show.publication === 'unlisted' ? 'unlisted' : 'published';
    // Only a newly chosen venue must be in the directory. A show whose venue has since been
    // archived can still be corrected without moving it.
    if (entry.venueId && entry.venueId !== show.venueId && !town.venues.has(entry.venueId))
      refuse(400, 'This venue is no longer listed. Choose another.');
    // The computed key comes last so that it wins when it is `time` itself. When it is `showTime`,
    // the stored `time` is passed on unchanged.
    const times = { time: show.time ?? '', [timeField(show)]: textIn(entry.time, 'Published time', 200) };
    // The fields after the spread override what `withBasics` returns, so the show stores the scene
    // worked out above even if the editor left it blank.
    const next: ShowRecord = {
      ...withBasics(town, show, entry, times, runsShow(town, actor, id)),
      sceneId,
      publication,
      published: true,
      private: false,
    };
    // Runs while the change is being planned, so a refusal comes before the preview and not
    // halfway through saving.
    checkForFeed(next);
    const savers = [...town.saves.values()].filter((save) => save.show === id).length;
    return [
      listings[publication] +
        (savers ? ` It is saved by ${counted(savers, 'member')}; they hear of changed facts.` : ''),
      () =>
        town.shows.has(id) ? editListing(town, show, next, actor) : town.shows.set(id, { ...next, viewRevision: 1 }),
    ];
  },
  // The show must exist. Its publication goes back to `draft`, so a show that was unlisted becomes
  // listed if it is published again later.
  archive(town, id, actor) {
    const show = town.shows.get(id) as ShowRecord;
    return [
      'The show leaves the public site and the members’ pages. It is not cancelled; saves, attendance and stickers stay.',
      () => recordEdit(town, show, { ...show, published: false, publication: 'draft' }, actor.id),
    ];
  },
};

/**
 * Looks in the directory first, then among the archived venues, so both can be opened and
 * published.
 */
const heldVenue = (town: Town, id: string) => town.venues.get(id) ?? town.archivedVenues.get(id);

const newVenue = (id: string): VenueRecord => ({
  id,
  name: '',
  sceneId: '',
  aliases: [],
  address: '',
  addressPrivate: false,
  bio: '',
  guide: {},
  location: { neighborhood: '', municipality: '' },
});

export const venueShelf: Shelf<InScene<VenueFields>> = {
  kind: 'venue',
  noun: 'venue',
  blank: {
    name: '',
    sceneId: '',
    website: '',
    address: '',
    manualOverride: true,
    guide: Object.fromEntries(factKeys.map((key) => [key, unknownFact])),
  },
  own: ['manualOverride'],
  // Archived venues are listed too; otherwise nobody could find them to bring them back.
  ids: (town) => [...town.venues.keys(), ...town.archivedVenues.keys()],
  live(town, id) {
    const entry = heldVenue(town, id);
    return entry && { entry, published: town.venues.has(id) };
  },
  row: (_, { address, guide }) => ({
    summary: `${address || 'No public address'} · ${counted(Object.values(guide).filter(({ state }) => state !== 'unknown').length, 'known fact')}`,
  }),
  links: (town, id, published, actor) => [
    ...(published ? [{ href: path`#/venue/${id}`, label: 'Open venue page' }] : []),
    ...(published && isAdministrator(actor)
      ? [{ href: path`#/records?kind=venue&q=${town.venues.get(id)?.name ?? ''}`, label: 'Review duplicate records' }]
      : []),
  ],
  publish(town, { id, entry: { name, website, address, guide, sceneId: chosen } }) {
    const held = heldVenue(town, id) ?? newVenue(id);
    // The chosen scene wins, then the one the venue already has, then the home scene.
    const sceneId = chosen || held.sceneId || homeScene;
    const known = Object.fromEntries(Object.entries(guide).filter(([, fact]) => !sameFact(fact)));
    // A new scene resets the location: the old neighborhood belongs to the former city, and the
    // municipality becomes the name of the new one.
    const venue = {
      ...venueFrom(town, held, { name, website, address, guide: known }),
      ...(sceneId !== held.sceneId && { sceneId, location: { neighborhood: '', municipality: cityOf(town, sceneId) } }),
    };
    return [
      `The venue page and its guide show these facts, and so do its shows.${venue.addressPrivate ? ' Its address is restricted and stays withheld.' : ''}`,
      () => [keepVenue(town, venue), town.archivedVenues.delete(id)],
    ];
  },
  // Refused while the venue has a published show that is not cancelled, dated today or later. A
  // show from yesterday does not block it, nor does an unpublished one.
  archive(town, id) {
    const today = town.clock.day();
    const coming = [...town.shows.values()].filter(
      ({ venueId, published, date, status }) => venueId === id && published && date >= today && status !== 'cancelled',
    );
    if (coming.length)
      refuse(400, `This venue still has ${counted(coming.length, 'upcoming show')}. Move or archive those first.`);
    // The order matters: the venue is read from the directory as it is put aside, so deleting it
    // first would store `undefined`.
    return [
      'The venue leaves the directory and its page closes. Past shows keep its name.',
      () => [town.archivedVenues.set(id, town.venues.get(id) as VenueRecord), town.venues.delete(id)],
    ];
  },
};
