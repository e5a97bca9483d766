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

/** Where a venue stands on the map; its borough is a part of its address. */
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

const venuesIn = (town: Town, borough: string): MapVenue[] =>
  [...town.venuePlaces].flatMap(([id, place]) => {
    const venue = town.venues.get(id);
    return venue?.location.neighborhood === borough && place.point
      ? [{ id, name: venue.name, point: place.point, private: venue.addressPrivate }]
      : [];
  });

/** What somebody is to the scene. */
const kindOf = (town: Town, account: Account): 'staff' | 'volunteers' | 'contractors' | 'fans' => {
  const roles = town.profiles.get(account.id)?.roles ?? [];
  if (account.permissions.length || roles.includes('crew_lead')) return 'staff';
  const accepted = ownedBy(town.shifts, account.id).filter((shift) => isHeld(shift) || isCovered(shift));
  if (accepted.some(({ terms }) => terms.compensation === 'paid')) return 'contractors';
  if (roles.includes('volunteer') || (accepted.length && !isCrew(town, account))) return 'volunteers';
  return isCrew(town, account) ? 'contractors' : 'fans';
};

/** Staff and contracted work need to be found. */
const needsBorough = (town: Town, account: Account): boolean =>
  ['staff', 'contractors'].includes(kindOf(town, account));

const preferenceOf = (town: Town, account: Account): BoroughPreference => ({
  ...homeOf(town, account.id),
  choices: boroughs.map(({ name }) => name),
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
  unmapped: [...town.venuePlaces].flatMap(([id, { point, revision }]) => {
    const venue = town.venues.get(id);
    return venue?.sceneId === homeScene && !point
      ? [{ id, name: venue.name, private: venue.addressPrivate, revision }]
      : [];
  }),
});

const streetOf = (address: string): string =>
  address
    .toLowerCase()
    .replace(/,.*$/, '')
    .replace(/[^a-z ]/g, '')
    .trim();

/** The borough of an address: named in it, or known from a neighbour in the same street. */
const boroughAt = (address: string): string | undefined =>
  boroughs.find(({ name }) => address.toLowerCase().includes(name.toLowerCase()))?.name ??
  Object.values(rooms).find((room) => room.borough && streetOf(room.address) === streetOf(address))?.borough;

const middleOf = (borough: string): MapPoint => {
  const ring = boroughs.find(({ name }) => name === borough)?.ring ?? [];
  const mean = (axis: 0 | 1) => ring.reduce((sum, point) => sum + point[axis], 0) / ring.length;
  return [mean(0), mean(1)];
};

export const routes = new Hono<Env>()
  .get('/borough-preference', (call) => call.json(preferenceOf(call.var.town, member(call))))
  .put('/borough-preference', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const { borough = '', showOnProfile, revision } = await body<BoroughChange>(call);
    const held = homeOf(town, account.id);
    checkRevision(revision, held.revision, 'Your borough was changed elsewhere.');
    if (borough && !boroughs.some(({ name }) => name === borough)) refuse(400, 'Choose a borough of the map.');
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
    const venue = town.venues.get(venueId) ?? refuse(404, 'This venue is not listed any more.');
    const { revision: held = 0 } = town.venuePlaces.get(venueId) ?? {};
    if (!venue.addressPrivate) return refuse(400, 'Change a public venue in its own record.');
    checkRevision(revision, held, 'This venue was placed by somebody else.');
    const borough = boroughAt(text(address, 250)) ?? refuse(400, 'This address matches no borough. Check the street.');
    town.venues.set(venueId, { ...venue, location: { ...venue.location, neighborhood: borough } });
    town.venuePlaces.set(venueId, { point: middleOf(borough), revision: held + 1 });
    return call.json({});
  });
