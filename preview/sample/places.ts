/** The city and its neighbours: scenes, boroughs and the rooms where music happens. */

import { sceneZone } from '../../site/kit/time/scene-clock.ts';
import type { VenueFact, VenueFactKey, VenueRecord } from '../../site/records/page-records.ts';
import type { Scene } from '../../site/records/show-answers.ts';
import { hangPhoto } from '../art/darkroom.ts';
import { chance, times } from '../art/drawing.ts';
import type { Clock } from '../server/clock.ts';

/**
 * Rooms that name no scene belong to this one, and createVenues takes their city name from its
 * entry in establishedScenes.
 */
export const homeScene = 'scene-morvane';

/** The scenes that the town begins with; `town.scenes` has those that were opened since as well. */
export const establishedScenes: Scene[] = [
  { id: homeScene, name: 'Morvane', timeZone: sceneZone },
  { id: 'scene-port-ellery', name: 'Port Ellery', timeZone: 'America/New_York' },
  { id: 'scene-saltgate', name: 'Saltgate', timeZone: 'America/Chicago' },
  { id: 'scene-copper-hollow', name: 'Copper Hollow', timeZone: 'America/Denver' },
  { id: 'scene-tamsin-falls', name: 'Tamsin Falls', timeZone: sceneZone },
  { id: 'scene-grey-county', name: 'Grey County', timeZone: sceneZone },
  { id: 'scene-low-harbor', name: 'Low Harbor', timeZone: 'Pacific/Honolulu' },
  { id: 'scene-lakehead-nine', name: 'Lakehead Nine', timeZone: 'America/Toronto' },
  { id: 'scene-mirasol', name: 'Mirasol', timeZone: 'America/Mexico_City' },
  { id: 'scene-dunmarrow', name: 'Dunmarrow', timeZone: 'Europe/London' },
];

/** Street corners that neighbouring boroughs share, as longitude and latitude. */
const corners = {
  northWest: [-121.94, 38.47],
  north: [-121.885, 38.492],
  northEast: [-121.82, 38.478],
  westGate: [-121.952, 38.436],
  mill: [-121.9, 38.447],
  clock: [-121.872, 38.452],
  tracks: [-121.83, 38.444],
  eastGate: [-121.796, 38.44],
  chapel: [-121.934, 38.404],
  bridge: [-121.893, 38.418],
  market: [-121.861, 38.42],
  pier: [-121.815, 38.408],
  cape: [-121.789, 38.405],
  southWest: [-121.918, 38.38],
  south: [-121.872, 38.386],
  southEast: [-121.826, 38.377],
} satisfies Record<string, [number, number]>;

/**
 * The corners are checked with `satisfies`, which keeps their exact names. A misspelled corner in
 * a ring is therefore a type error.
 */
type Corner = keyof typeof corners;

/** The way from one corner to the next wanders a little, and is the same for the boroughs on both sides. */
const way = (from: Corner, to: Corner): [number, number][] => {
  // The order in which the corners are written feeds the seed below. Inserting or moving a corner
  // changes the shape of existing ways, though both sides of a border would still agree.
  const names = Object.keys(corners);
  // Sorting makes the way independent of its direction. Downtown Morvane goes from mill to clock
  // and Gasworks Hill from clock to mill, yet both work out the line from clock to mill and so
  // share one border.
  const [one, other] = [from, to].sort() as [Corner, Corner];
  const [x, y] = corners[one];
  const [toX, toY] = corners[other];
  // Each pair of corners gets its own seed, as the second position is always smaller than the
  // number of corners. With 16 corners, clock at position 5 and mill at 4 give 5 * 16 + 4 = 84.
  const random = chance(names.indexOf(one) * names.length + names.indexOf(other));
  // The steps run from 0 to 5, so the points lie at 0, 1/6 and so on up to 5/6 of the line. The
  // far corner is left out because the next way of the ring begins there.
  const points = times(6, (step): [number, number] => {
    const done = step / 6;
    // Step 0 stays exactly on its corner; otherwise ways that meet there would leave a gap. For
    // the other steps, draws between 0 and 1 move the point by at most 7 percent of the line's
    // length to either side.
    const aside = step && (random() - 0.5) * 0.14;
    // The shift is at right angles to the line: the difference in one direction moves the point in
    // the other. Halfway from clock to mill the straight line is at [-121.886, 38.4495]. An
    // `aside` of 0.05 moves that to [-121.88575, 38.4481].
    return [x + (toX - x) * done - (toY - y) * aside, y + (toY - y) * done + (toX - x) * aside];
  });
  // The points were worked out from `one`. For the opposite direction they are reversed, the
  // starting corner that they lack is put in front, and the first point is dropped, since it is
  // now the destination. Either way the caller gets six points that begin at `from` and stop short
  // of `to`.
  return from === one ? points : [corners[from], ...points.slice(1).reverse()];
};

/**
 * Joins the ways around a borough; the remainder leads from the last corner back to the first.
 * Four corners give 24 points, and the first is not repeated at the end. Names must be listed in
 * order around the borough, as any two that follow each other are joined by a line.
 */
const ring = (...names: Corner[]): [number, number][] =>
  names.flatMap((name, index) => way(name, names[(index + 1) % names.length] as Corner));

/** The public map of the city's boroughs. */
export const boroughs = [
  { name: 'Downtown Morvane', ring: ring('mill', 'clock', 'market', 'bridge') },
  { name: 'Lantern Row', ring: ring('clock', 'tracks', 'pier', 'market') },
  { name: 'Gasworks Hill', ring: ring('northWest', 'north', 'clock', 'mill', 'westGate') },
  { name: 'Old Switchyard', ring: ring('north', 'northEast', 'eastGate', 'tracks', 'clock') },
  { name: 'Saint Orrin', ring: ring('westGate', 'mill', 'bridge', 'chapel') },
  { name: 'Millrace', ring: ring('chapel', 'bridge', 'south', 'southWest') },
  { name: 'Cannery Flats', ring: ring('bridge', 'market', 'pier', 'southEast', 'south') },
  { name: 'Kiln Point', ring: ring('tracks', 'eastGate', 'cape', 'southEast', 'pier') },
];

/**
 * Facts as they are written by hand below. A room may leave out those that nobody has given, and
 * factsFrom adds the two omitted fields, so the date is written once for a room and not for each
 * fact.
 */
type Facts = Partial<Record<VenueFactKey, Omit<VenueFact, 'sourceUrl' | 'confirmed'>>>;

/**
 * The constant state keeps its exact type; as a plain string it would not fit a venue fact. The
 * source comes first because it is required, while the detail may stay empty.
 */
const yes = (source: string, detail = '') => ({ state: 'yes' as const, detail, source });
const no = (source: string, detail = '') => ({ state: 'no' as const, detail, source });
/**
 * Here the detail is required, unlike for yes and no: the state says only that something was
 * provided, so the detail is the whole answer.
 */
const told = (source: string, detail: string) => ({ state: 'provided' as const, detail, source });

/**
 * A room in short form, which createVenues turns into a full venue record. Optional fields get
 * their defaults there. The map point is not copied to the record, so it can be read only from
 * `rooms`.
 */
interface Room {
  name: string;
  aliases?: string[];
  /**
   * The id of an established scene, or nothing for the home scene. An id that is not in that list
   * gives the venue an empty city name.
   */
  scene?: string;
  /**
   * The rooms that have a borough use a name from `boroughs`, but it is a plain string, so the
   * compiler would not notice a misspelling. It is empty for a room such as the Ferry Office.
   */
  borough: string;
  /**
   * Both private rooms leave this empty, so their venue records hold no street either.
   */
  address: string;
  /** Its point on the borough map. A room without one is on no map yet. */
  point?: [number, number];
  /**
   * Becomes addressPrivate on the record. It is a flag alone and removes no address that is
   * written above.
   */
  isPrivate?: boolean;
  bio: string;
  /** Days since the facts were last confirmed. */
  checked?: number;
  facts?: Facts;
}

/**
 * The keys become the venue ids. Their order matters too, as the position of a room decides the
 * seed of its photo: a room inserted in the middle changes the seeds of those after it, while one
 * added at the end changes none.
 */
export const rooms: Record<string, Room> = {
  'anvil-room': {
    name: 'The Anvil Room',
    aliases: ['the Anvil'],
    borough: 'Gasworks Hill',
    address: '41 Bellows Street',
    point: [-121.912, 38.463],
    bio: 'A smithy until 1974. The anvil is still bolted to the floor behind the merch table, and everybody finds it with a toe exactly once. 220 people, one very patient sound engineer.',
    checked: 12,
    facts: {
      age: told('House manager', '21 and over unless the show says otherwise'),
      entranceAccess: yes('House manager', 'Level door on Bellows Street'),
      restroomAccess: yes('House manager'),
      seating: yes('House manager', 'Twelve stools along the back wall. Ask at the door and one is yours.'),
      parkingTransit: told('House manager', 'The 14 bus stops outside until 12:40 AM. No parking, only optimism.'),
      bagRules: told('House manager', 'Small bags only; the coat check is two dollars and run by somebody’s aunt.'),
      reentry: no('House manager'),
    },
  },
  'union-hall-9': {
    name: 'Union Hall 9',
    aliases: ['the Nine', 'Cannery Workers’ Hall'],
    borough: 'Cannery Flats',
    address: '900 Brine Avenue',
    point: [-121.868, 38.402],
    bio: 'Cannery workers danced here in 1931 and the floor remembers. Folding chairs, terrible coffee, the best-sounding wood in the city.',
    checked: 5,
    facts: {
      age: told('Hall committee', 'All ages, always. It is in the charter.'),
      entranceAccess: yes('Hall committee', 'Ramp on the Brine Avenue side'),
      restroomAccess: yes('Hall committee'),
      seating: yes('Hall committee', 'Folding chairs for everyone who wants one'),
      parkingTransit: told(
        'Hall committee',
        'Free lot behind the hall after 6 PM. Ferry dock is four minutes on foot.',
      ),
      foodWater: told('Hall committee', 'Free water, soup on Sundays'),
      reentry: yes('Hall committee'),
    },
  },
  'corner-cellar': {
    name: 'Corner Cellar',
    aliases: ['the Cellar'],
    borough: 'Downtown Morvane',
    address: '12 Tallow Lane, under the noodle shop',
    point: [-121.882, 38.431],
    bio: 'Eleven steps down from the noodle shop. Holds seventy people or one tuba. The ceiling is low; the standards are not.',
    checked: 60,
    facts: {
      age: told('Noodle shop', 'All ages until the kitchen closes at 10 PM'),
      parkingTransit: told('Noodle shop', 'Two minutes from the Market Square stop. Bikes go in the alley.'),
      entranceAccess: no('Noodle shop', 'Eleven steps, handrail on the left'),
      steps: yes('Noodle shop', 'Eleven, the fourth one creaks'),
      restroomAccess: no('Noodle shop'),
      seating: yes('Noodle shop', 'Two benches and an amp nobody has claimed'),
      foodWater: told('Noodle shop', 'Order upstairs, they lower it in a basket'),
    },
  },
  'paper-moon': {
    name: 'Paper Moon Laundromat',
    aliases: ['the Laundromat'],
    borough: 'Millrace',
    address: '77 Weir Road',
    point: [-121.905, 38.398],
    bio: 'Shows between the dryers every Tuesday. The spin cycle is in B flat, so most bands tune to that. Bring quarters.',
    checked: 20,
    facts: {
      age: told('Dolores, owner', 'All ages'),
      entranceAccess: yes('Dolores, owner'),
      restroomAccess: yes('Dolores, owner', 'Key hangs by the detergent'),
      seating: yes('Dolores, owner', 'On machines 1 to 9. Not on machine 10.'),
    },
  },
  'tin-cathedral': {
    name: 'The Tin Cathedral',
    aliases: ['Shed 6', 'the Tin'],
    borough: 'Old Switchyard',
    address: 'Shed 6, Turntable Yard',
    point: [-121.842, 38.462],
    bio: 'A locomotive shed with a 4.1 second echo. Fast bands learn patience here, slow bands learn hubris.',
    checked: 33,
    facts: {
      age: told('Yard office', '18 and over'),
      entranceAccess: yes('Yard office', 'Level from the yard; gravel path, lit'),
      restroomAccess: yes('Yard office'),
      seating: no('Yard office'),
      bagRules: told('Yard office', 'Bags are looked into, politely'),
      curfew: told('Yard office', '11:30 PM. The owls were here first.'),
    },
  },
  'dry-dock-4': {
    name: 'Dry Dock 4',
    borough: 'Kiln Point',
    address: 'End of Caulker’s Pier',
    point: [-121.812, 38.424],
    bio: 'Outdoors, below sea level, and louder than you think. If it rains the show moves under the hull.',
    checked: 90,
    facts: {
      entranceAccess: yes('Harbor crew', 'Freight elevator, ask for Teo'),
      seating: yes('Harbor crew', 'Bring a blanket; the steps are seats too'),
      foodWater: told('Harbor crew', 'Taco boat until it runs out'),
    },
  },
  'saint-orrin-parish': {
    name: 'Saint Orrin Parish Hall',
    aliases: ['Parish Hall'],
    borough: 'Saint Orrin',
    address: '3 Vesper Court',
    point: [-121.923, 38.421],
    bio: 'Basketball hoops up, lights down. The priest plays bass on Thursdays and will tell you about his pedalboard.',
    checked: 15,
    facts: {
      age: told('Parish office', 'All ages'),
      entranceAccess: yes('Parish office'),
      restroomAccess: yes('Parish office'),
      seating: yes('Parish office', 'Pews, donated, surprisingly kind'),
      curfew: told('Parish office', '10 PM, the bell means it'),
    },
  },
  'velvet-ledger': {
    name: 'The Velvet Ledger',
    borough: 'Downtown Morvane',
    address: '200 Exchange Street',
    point: [-121.876, 38.44],
    bio: 'A piano bar in a bank that failed twice. Quiet shows in the vault, where your phone gives up.',
    checked: 8,
    facts: {
      age: told('Front desk', '21 and over'),
      entranceAccess: yes('Front desk', 'Revolving door is locked open on show nights'),
      restroomAccess: yes('Front desk', 'Elevator to the second floor'),
      seating: yes('Front desk', 'Tables; first come, first seated'),
    },
  },
  'roller-palace': {
    name: 'Roller Palace',
    borough: 'Lantern Row',
    address: '1500 Lantern Row',
    point: [-121.838, 38.431],
    bio: 'The band plays in the middle, everyone else goes counterclockwise. Skates are three dollars, courage is included.',
    facts: { entranceAccess: yes('Skate desk'), seating: yes('Skate desk', 'Carpeted benches from 1983') },
  },
  'switchyard-records': {
    name: 'Switchyard Records',
    aliases: ['the record shop'],
    borough: 'Old Switchyard',
    address: '8 Signal Street',
    point: [-121.85, 38.47],
    bio: 'In-stores on Saturdays. The jazz bins roll aside, the cat does not.',
    checked: 28,
    facts: { age: told('Counter', 'All ages'), entranceAccess: yes('Counter'), restroomAccess: no('Counter') },
  },
  'long-counter': {
    name: 'The Long Counter',
    borough: 'Lantern Row',
    address: '640 Ferry Street',
    point: [-121.849, 38.437],
    bio: 'Diner, 31 stools, open all night. Songwriters play for pie and usually win.',
    checked: 41,
    facts: {
      age: told('Night cook', 'All ages until 11 PM'),
      entranceAccess: yes('Night cook'),
      seating: yes('Night cook', '31 stools, one wobbles'),
      foodWater: told('Night cook', 'Yes. So much.'),
    },
  },
  'kiln-yard': {
    name: 'Kiln Yard',
    borough: 'Kiln Point',
    address: '19 Ember Way',
    point: [-121.808, 38.411],
    bio: 'Potters by day. At night the kiln is the heating and the shelves are the balcony. Please do not lean on the mugs.',
  },
  'bramble-house': {
    name: 'Bramble House',
    borough: 'Saint Orrin',
    address: '',
    point: [-121.929, 38.412],
    isPrivate: true,
    bio: 'Somebody’s living room. The address comes with your ticket; so does a list of which plants are not to be touched.',
    checked: 10,
    facts: { entranceAccess: no('Host', 'Three porch steps'), seating: yes('Host', 'Cushions') },
  },
  'greenhouse-3': {
    name: 'Greenhouse 3',
    borough: 'Millrace',
    address: 'Botanic Garden, north gate',
    bio: 'Humid, green and slightly out of tune by nine. New this year, not on the borough map yet.',
  },
  'ferry-office': {
    name: 'The Ferry Office',
    scene: 'scene-port-ellery',
    borough: '',
    address: '1 Slipway, Port Ellery',
    bio: 'Tickets for boats on the left, tickets for bands on the right. Mix them up at least once.',
    facts: { entranceAccess: yes('Harbor master') },
  },
  'moth-attic': {
    name: 'The Moth Attic',
    borough: '',
    address: '',
    isPrivate: true,
    bio: 'Up the ladder and past the winter coats. Twenty people, one skylight, no drummers after nine.',
  },
};

/**
 * Searches only the scenes that the town begins with, so a scene opened later gives an empty name.
 */
export const establishedCity = (scene: string): string => establishedScenes.find(({ id }) => id === scene)?.name ?? '';

/**
 * A room without facts gets an empty guide. All facts of one room share the same date, which is
 * empty when the room does not say when it was checked.
 */
const factsFrom = (facts: Facts = {}, confirmed: string): VenueRecord['guide'] =>
  Object.fromEntries(Object.entries(facts).map(([key, fact]) => [key, { ...fact, sourceUrl: '', confirmed }]));

/**
 * The clock is needed to turn a count of days into a date: the Anvil Room, checked 12 days ago,
 * gets the day at -12. The test is for undefined, so a count of 0 would mean today and not a
 * missing date. Roller Palace has facts but no count, so theirs stay undated. Photo seeds start at
 * 500 for the first room and go up by one.
 */
export const createVenues = (clock: Clock): Map<string, VenueRecord> =>
  new Map(
    Object.entries(rooms).map(([id, room], index) => [
      id,
      {
        id,
        name: room.name,
        sceneId: room.scene ?? homeScene,
        aliases: room.aliases ?? [],
        address: room.address,
        addressPrivate: room.isPrivate ?? false,
        location: { neighborhood: room.borough, municipality: establishedCity(room.scene ?? homeScene) },
        bio: room.bio,
        photoUrl: hangPhoto({ shot: 'room', seed: index + 500, width: 900, height: 600 }).preview,
        guide: factsFrom(room.facts, room.checked === undefined ? '' : clock.day(-room.checked)),
      },
    ]),
  );
