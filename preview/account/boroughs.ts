/** Where members are based, and the map of the city's boroughs with its venues. */
import { Hono } from 'hono';
import type {
  BoroughChange,
  BoroughPreference,
  GeographyDesk,
  MapPoint,
  MapVenue,
  VenuePlacing,
} from '../../site/records/borough-records.ts';
import type { VenueRecord } from '../../site/records/page-records.ts';
import { isArchived } from '../pages/teams.ts';
import { boroughs, homeScene, rooms } from '../sample/places.ts';
import { body, checkRevision, type Env, member, ownedBy, refuse, text } from '../server/http.ts';
import { administrator, isCrew } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { pastShowsIn } from '../shows/listings.ts';
import { isCovered, isHeld } from '../staffing/shifts/shifts.ts';
import type { Account } from './people.ts';

export interface Home {
  borough: string;
  showOnProfile: boolean;
  revision: number;
}

/** A venue's point on the map. Its borough is a part of its address. */
export interface VenuePlace {
  point?: MapPoint;
  revision: number;
}

export const stores = () => ({
  /** By account. */
  homes: new Map<string, Home>(),
  /** By venue. */
  venuePlaces: new Map<string, VenuePlace>(
    Object.entries(rooms).map(([id, { point }]) => [id, { ...(point && { point }), revision: 1 }]),
  ),
});

const homeOf = (town: Town, account: string): Home =>
  town.homes.get(account) ?? { borough: '', showOnProfile: false, revision: 0 };

/** The borough as visitors of a member's page read it. */
export const publicBorough = (town: Town, account: string): string => {
  const { borough, showOnProfile } = homeOf(town, account);
  return showOnProfile ? borough : '';
};

/** The place of a venue. A public one without a point is placed by its address, or else by its neighborhood. */
const placeOf = (town: Town, venue: VenueRecord): { borough: string; point: MapPoint } | undefined => {
  const { id, address, addressPrivate, sceneId, location } = venue;
  const { point } = town.venuePlaces.get(id) ?? {};
  if (point) return { borough: location.neighborhood, point };
  const borough = sceneId === homeScene && !addressPrivate && boroughAt(address || location.neighborhood);
  return borough ? { borough, point: spotIn(borough, id) } : undefined;
};

const listedVenues = (town: Town): VenueRecord[] =>
  [...town.venues.values()].filter(({ id }) => !isArchived(town, `venue:${id}`));

const venuesIn = (town: Town, borough: string): MapVenue[] =>
  listedVenues(town).flatMap((venue) => {
    const place = placeOf(town, venue);
    return place?.borough === borough
      ? [{ id: venue.id, name: venue.name, point: place.point, private: venue.addressPrivate }]
      : [];
  });

/** The group to which a member belongs in the scene. */
const kindOf = (town: Town, account: Account): 'staff' | 'volunteers' | 'contractors' | 'fans' => {
  const roles = town.profiles.get(account.id)?.roles ?? [];
  if (account.permissions.length || roles.includes('crew_lead')) return 'staff';
  const accepted = ownedBy(town.shifts, account.id).filter((shift) => isHeld(shift) || isCovered(shift));
  if (accepted.some(({ terms }) => terms.compensation === 'paid')) return 'contractors';
  if (roles.includes('volunteer') || (accepted.length && !isCrew(town, account))) return 'volunteers';
  return isCrew(town, account) ? 'contractors' : 'fans';
};

/** Crew of other cities answer too. */
const choices = [...boroughs.map(({ name }) => name), 'Outside Morvane'];

/** Staff and contractors must say where they are based. */
const needsBorough = (town: Town, account: Account): boolean =>
  ['staff', 'contractors'].includes(kindOf(town, account));

const preferenceOf = (town: Town, account: Account): BoroughPreference => ({
  ...homeOf(town, account.id),
  choices,
  required: needsBorough(town, account),
  // Members choose on this map, so it holds no venue whose address is private.
  map: boroughs.map((borough) => ({
    ...borough,
    venues: venuesIn(town, borough.name).filter((venue) => !venue.private),
  })),
});

/* ---- The staff's desk ---- */

const deskOf = (town: Town): GeographyDesk => ({
  boroughs: boroughs.map((borough) => {
    const held = pastShowsIn(town, borough.name);
    const [last] = held;
    const counts = { staff: 0, volunteers: 0, contractors: 0, fans: 0 };
    for (const [id, home] of town.homes) {
      const account = town.accounts.get(id);
      if (account && home.borough === borough.name) counts[kindOf(town, account)]++;
    }
    return {
      ...borough,
      ...counts,
      venues: venuesIn(town, borough.name),
      shows: { count: held.length, ...(last && { lastShow: last.date }) },
    };
  }),
  credit: 'the Morvane Map Club',
  unmapped: listedVenues(town)
    .filter((venue) => venue.sceneId === homeScene && !placeOf(town, venue))
    .map(({ id, name, addressPrivate }) => ({
      id,
      name,
      private: addressPrivate,
      revision: town.venuePlaces.get(id)?.revision ?? 0,
    })),
});

const streetOf = (address: string): string =>
  address
    .toLowerCase()
    .replace(/,.*$/, '')
    .replace(/[^a-z ]/g, '')
    .trim();

/** The borough of an address: named in it, or known from another venue in the same street. */
const boroughAt = (address: string): string | undefined =>
  boroughs.find(({ name }) => address.toLowerCase().includes(name.toLowerCase()))?.name ??
  Object.values(rooms).find((room) => room.point && streetOf(room.address) === streetOf(address))?.borough;

/** A point between the middle of a borough and one of its corners, so that its venues do not cover each other. */
const spotIn = (borough: string, venue: string): MapPoint => {
  const ring = boroughs.find(({ name }) => name === borough)?.ring ?? [];
  const corner = ring[[...venue].reduce((sum, letter) => sum + letter.charCodeAt(0), 0) % ring.length] ?? [0, 0];
  const along = (axis: 0 | 1) =>
    (0.6 * ring.reduce((sum, point) => sum + point[axis], 0)) / ring.length + 0.4 * corner[axis];
  return [along(0), along(1)];
};

export const routes = new Hono<Env>()
  .get('/borough-preference', (call) => call.json(preferenceOf(call.var.town, member(call))))
  .put('/borough-preference', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const { borough = '', showOnProfile, revision } = await body<BoroughChange>(call);
    const held = homeOf(town, account.id);
    checkRevision(revision, held.revision, 'Your borough was changed elsewhere.');
    if (borough && !choices.includes(borough)) refuse(400, 'Choose a borough on the map.');
    if (!borough && needsBorough(town, account)) refuse(400, 'Staff and contracted work need a borough.');
    town.homes.set(account.id, {
      borough,
      showOnProfile: Boolean(borough && showOnProfile),
      revision: held.revision + 1,
    });
    return call.json(preferenceOf(town, account));
  })
  .get('/admin/geographical-intelligence', (call) => {
    administrator(call);
    return call.json(deskOf(call.var.town));
  })
  .put('/admin/geographical-intelligence', async (call) => {
    const { town } = call.var;
    administrator(call);
    const { venueId = '', address, revision } = await body<VenuePlacing>(call);
    const venue = town.venues.get(venueId) ?? refuse(404, 'This venue is no longer listed.');
    const { revision: held = 0 } = town.venuePlaces.get(venueId) ?? {};
    if (!venue.addressPrivate) return refuse(400, 'Change a public venue in its own record.');
    checkRevision(revision, held, 'This venue was placed by somebody else.');
    const borough = boroughAt(text(address, 250)) ?? refuse(400, 'This address matches no borough. Check the street.');
    town.venues.set(venueId, { ...venue, location: { ...venue.location, neighborhood: borough } });
    town.venuePlaces.set(venueId, { point: spotIn(borough, venueId), revision: held + 1 });
    return call.json({});
  });
