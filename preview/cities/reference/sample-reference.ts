/** The reference pack as it was exported six weeks ago. */
import { billsOf } from '../../booking/roster.ts';
import type { Town } from '../../server/town.ts';
import { importSnapshot } from './snapshot.ts';

/**
 * Stored as one plain string, with its layout carried by the text: `# ` opens a section, `---`
 * stands between two sections, and each other line after the first is a word, a colon and its
 * meaning. The import does not take these marks apart, so a new entry should follow the same
 * pattern.
 */
const lingo = `Words you will hear in your first week.
# 1) Holds and dates
Hold: the venue keeps a date for us, without a promise yet.
Second hold: we get the date if the first lets go.
Challenge: asking the first hold to confirm or release.
---
# 2) Money
Guarantee: what a band is paid whoever comes.
Door split: a share of what the door took, after costs.
Settlement: counting it all up with the band, that night.
# 3) The stage
Backline: amps and drums that everybody shares.
Line check: a soundcheck with no time for one.
Changeover: the fifteen minutes that are never fifteen.
# 4) The bill
Advance: agreeing every detail before the day.
Direct support: plays just before the last band.
Pull: how many people come for this band alone.`;

/**
 * Two more spaces of indent mean one level further down. In a new library this text takes the
 * structure from revision 0 to 1. It does not count as edited, so a later import may still replace
 * it.
 */
const structure = `Founders
  Operations Lead: dates, venues, every show's readiness
    Promoters: one show each, from proposal to closeout
      Show lead on the night: door, sound, volunteers
    Staffing manager: shifts and qualifications
    Vendor coordinator
  Content: listings, editorials, the front page`;

/**
 * The first entry names no roles and so goes to everybody; the others go to members with the named
 * role and to the operations side. The library test looks for a title that starts with `Promoter`.
 * The sources are numbered by position, from `sop-1` to `sop-3`, so moving an entry changes its
 * source and that of its neighbours.
 */
const docs = [
  {
    title: 'Your first shift',
    guidance: 'My Work shows your call time and who to report to. Confirm the shift there.',
    body: 'Arrive at call time, not at doors.\nFind the show lead and say your name.\nLearn where the exits, the water and the first aid are.',
  },
  {
    title: 'Promoter: from hold to settlement',
    roles: ['promoter'],
    guidance: 'Follow the show guide phase by phase. Look bands up in Booking contacts before you offer.',
    body: 'Hold the date before you ask a band.\nLeave a week between a band’s shows, or ask Operations.\nAdvance every band seven days out.\nSettle the same night.',
  },
  {
    title: 'Door: counting the drawer',
    roles: ['door'],
    guidance: 'Open the show-day control room; hand over through Drawer handoff.',
    body: 'Count the float with a second person.\nNever leave the drawer alone.\nAt a handoff both count, neither peeks.',
  },
].map((doc, at) => ({ ...doc, source: `https://handbook.example/sop-${at + 1}` }));

/** A diagram's name and its boxes, each with text, left, top, width and height. */
const diagrams: [string, ...[string, number, number, number, number][]][] = [
  ['Floor plan', ['Stage', 40, 80, 200, 280], ['Floor', 260, 80, 300, 280], ['Bar', 580, 80, 100, 280]],
  ['Stage dimensions', ['Drum riser 8 x 8 ft', 250, 80, 220, 110], ['Deck 24 x 16 ft', 80, 210, 560, 150]],
  ['Load-in route', ['Alley', 40, 180, 180, 80], ['Ramp', 240, 180, 200, 80], ['Stage door', 460, 140, 220, 160]],
  ['Lighting positions', ['Upstage truss', 80, 100, 560, 50], ['Front pipe', 80, 290, 560, 50]],
  ['Power drops', ['SR 20 A', 60, 100, 160, 90], ['SL 20 A', 500, 100, 160, 90], ['FOH 15 A', 280, 270, 160, 90]],
  ['Merch corner', ['Table', 60, 100, 280, 90], ['Table', 60, 230, 280, 90], ['Exit: keep clear', 420, 100, 240, 220]],
];

/**
 * Draws one diagram as SVG text, a title above outlined boxes. Each label is centred on its box:
 * `Stage` at left 40, top 80, width 200 and height 280 gets its text at x 140 and y 227, where the
 * extra 7 lowers the baseline so that the letters look centred. Words go into the markup as they
 * stand, so they must not contain `<` or `&`.
 */
const drawing = ([name, ...boxes]: (typeof diagrams)[number]): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="720" height="400" font-family="sans-serif" font-size="20" fill="#1a1410"><rect width="720" height="400" fill="#f0e6d2"/><text x="40" y="48" font-weight="bold">Ashen Crow: ${name}</text>${boxes
    .map(
      ([words, x, y, width, height]) =>
        `<rect x="${x}" y="${y}" width="${width}" height="${height}" fill="none" stroke="#1a1410" stroke-width="3"/><text x="${x + width / 2}" y="${y + height / 2 + 7}" text-anchor="middle">${words}</text>`,
    )
    .join('')}</svg>`;

/**
 * The one sample venue with a production pack. Its diagram names come from the same list as the
 * drawings, so that name and number agree. The empty table in `lighting` is kept by the import as
 * a table without rows, which gives pages an example of one.
 */
const ashenCrow = {
  name: 'Ashen Crow',
  capacity: 320,
  gear: 'House kit without cymbals, one bass cabinet.',
  loadIn: 'Alley door, up the ramp.\nRing twice.',
  parking: 'One van in the alley. Cones are behind the bar.',
  booking: {
    hours: '3 PM to 1 AM',
    houseSound: true,
    greenRoom: true,
    contact: 'shows@ashen-crow.example',
    phone: '555-0177',
  },
  resource: {
    tech: '32 channels, four monitor mixes.\nLoad-in from 3 PM; cases go under the stairs.\nTwo merch tables by the exit. The house takes no cut.',
    lighting: [
      [
        ['Channel', 'Fixture', 'Position', 'Colour'],
        ['1–4', 'LED wash', 'Upstage truss', 'Mixed'],
        ['5–6', 'Profile', 'Front pipe', 'Warm white'],
      ],
      [],
      [
        ['Fader', 'Look'],
        ['1', 'House to half'],
        ['2', 'Red, for everything'],
      ],
    ],
    notes: 'No haze: it sets off the alarm next door.',
    diagrams: diagrams.map(([name]) => name),
  },
};

/**
 * Fills a town through the same import that administrators use, so the sample passes the same
 * checks. The bands in the roster below come without a home location or genres, so they must be in
 * the town already; otherwise the whole import is refused.
 */
export const seed = (town: Town): void => {
  // Dates are offsets from the town's clock, so the sample keeps its age whatever day the town is
  // opened on.
  const { day } = town.clock;
  // Only shows from before the capture date qualify, as the pack could not have counted later
  // ones. At most two of them are used below; with fewer, the sample simply has fewer audits.
  const counted = billsOf(town, 'low-tide-signal').filter(({ date }) => date < day(-45));
  // In the audits taken from real bills, Low Tide Signal gets a crowd of 118 and every other band
  // 74, in a room of 140. The band names are looked up by id, and a missing one would refuse the
  // import, since each set needs a name.
  importSnapshot(town, {
    captured: day(-45),
    roster: [
      { name: 'Low Tide Signal', pull: '40–60', contact: 'Dee · van@low-tide-signal.example' },
      { name: 'Paper Lanterns', instagram: 1180, contact: 'hello@paper-lanterns.example' },
      { name: 'Rest Stop Oracle', pull: '20–30', contact: 'agent@northbound.example' },
    ],
    venues: [
      ashenCrow,
      {
        name: 'Corner Cellar',
        verified: day(-50),
        capacity: 120,
        gear: 'Vocal PA, drum rug.',
        loadIn: 'Fourteen steps down. Bring a friend.',
        notes: 'Music ends at 11 PM on weeknights.',
        booking: {
          sound: 'Bring your own engineer',
          services: 'Bar, coat hooks',
          contact: 'stairs@corner-cellar.example',
        },
      },
    ],
    audits: [
      { date: day(-700), title: 'Boathouse Benefit', room: 90, sets: [{ band: 'Low Tide Signal', crowd: 70 }] },
      ...counted.slice(0, 2).map(({ date, title, artistIds }) => ({
        date,
        title,
        room: 140,
        sets: artistIds.map((id) => ({ band: town.bands.get(id)?.name, crowd: id === 'low-tide-signal' ? 118 : 74 })),
      })),
    ],
    links: [
      {
        name: 'Flyer route map',
        url: 'https://maps.example/flyer-routes',
        fallback: 'https://handbook.example/maps',
        note: 'Poles, boards and friendly windows.',
      },
      { name: 'Noise permits', url: 'https://city.example/permits', note: 'Ten working days for anything outdoors.' },
      { name: 'Logos and type', url: 'https://handbook.example/look' },
    ],
    docs,
    lingo,
    organization: { body: structure, source: 'https://handbook.example/structure' },
  });
  // The import does not touch diagrams, so they are stored separately. Keys are text and start at
  // 1: `Floor plan`, at position 0, is kept under `1`, and `Merch corner` under `6`. An
  // administrator's upload with the same number takes the drawing's place.
  for (const [at, diagram] of diagrams.entries()) town.venueDiagrams.set(String(at + 1), drawing(diagram));
};
