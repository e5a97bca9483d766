/** A few relationships, and one band that has been measured for thirty months. */

import type { BandMetricSnapshot } from '../../../site/records/contact-records.ts';
import { isCompleted } from '../../money/completion.ts';
import { newIncident } from '../../money/incidents.ts';
import type { Town } from '../../server/town.ts';
import { changeEntry, entryOf } from '../band-figures.ts';
import { billsOf } from '../roster.ts';
import { saveContact } from './contacts.ts';

/**
 * Must be the id of a band in the roster, because its readings, its incident and its bills are all
 * looked up by it.
 */
const measured = 'low-tide-signal';

/** Three months are missing. In others a count is missing, and the pull is known only now and then. */
const thirtyMonths = (today: string): BandMetricSnapshot[] =>
  Array.from({ length: 30 }, (_, turn) => turn)
    .filter((turn) => ![8, 9, 19].includes(turn))
    .map((turn) => {
      // `Date.UTC` counts months from 0 and carries negative ones into earlier years. In June the
      // last turn gives 6 - 30 + 29 = 5, which is June itself, and the first gives -24, the
      // January two years before.
      const first = new Date(Date.UTC(Number(today.slice(0, 4)), Number(today.slice(5, 7)) - 30 + turn));
      const month = first.toISOString().slice(0, 7);
      // A sine in place of random numbers, so the figures rise and fall but come out the same on
      // every start.
      const sway = Math.sin(turn * 1.3);
      // The day runs from the 10th to the 14th but is capped at today, so the current month has no
      // reading from the future. A count that is null was missed in that month, while a property
      // left out was not taken at all. Reliability is 100 for twelve turns, then climbs from 95 to
      // 98.
      return {
        month,
        day: [`${month}-${10 + (turn % 5)}`, today].sort()[0] as string,
        listeners: turn === 14 ? null : Math.round(900 * 1.085 ** turn + sway * 14 * turn),
        local: turn === 26 ? null : Math.round(120 + turn * 21 + sway * 35),
        ...(turn > 4 && { instagram: turn === 22 ? null : 400 + turn * turn * 3 }),
        ...(turn % 7 > 0 && { pull: Math.round(18 + turn * 1.4 + sway * 4) }),
        reliability: turn < 12 ? 100 : 95 + Math.floor((turn - 12) / 5),
      };
    });

export const seed = (town: Town): void => {
  const { day } = town.clock;
  const snapshots = thirtyMonths(day());
  // The last turn is not among the missing months and has both counts, which is what the cast
  // relies on.
  const { local, listeners, day: date } = snapshots.at(-1) as { local: number; listeners: number; day: string };
  // The newest snapshot also becomes the imported count. The other imported fields are spread
  // first so that they are kept.
  changeEntry(town, measured, { snapshots, imported: { ...entryOf(town, measured).imported, local, listeners, date } });

  // The incident needs a show that is over, so without one none is added.
  const bill = billsOf(town, measured).find(isCompleted);
  if (bill)
    town.incidents.set('incident-van', {
      id: 'incident-van',
      show: bill.id,
      revision: 1,
      by: '',
      data: newIncident({
        day: bill.date,
        title: 'Van broke down, missed soundcheck',
        category: 'artist',
        bandId: measured,
        impact: 'medium',
        communicated: true,
        status: 'resolved',
        followup: 'They line-checked before their set.',
      }),
    });

  // The bands and the venue are linked by type and name alone, so these names must match their
  // pages. The vendor and the flyer artist get no page.
  const contacts = [
    {
      type: 'band',
      name: 'Low Tide Signal',
      genres: 'Surf, Indie rock',
      email: 'van@low-tide-signal.example',
      contact: 'Ask for Dee. Texts, never calls.',
      lastContact: day(-12),
      nextContact: day(9),
      technical: 'Two guitar amps of their own. Needs a drum rug.',
    },
    {
      type: 'band',
      name: 'Rest Stop Oracle',
      genres: 'Post-punk',
      email: 'agent@northbound.example',
      lastContact: day(-30),
      nextContact: day(3),
      notes: 'Routing south in spring. Floor space for five.',
    },
    {
      type: 'venue',
      name: 'Corner Cellar',
      email: 'stairs@corner-cellar.example',
      lastContact: day(-4),
      nextContact: day(17),
      agreement: 'https://files.example/cellar-terms',
    },
    { type: 'vendor', name: 'Midnight Dumpling Cart', genres: 'Food, late', contact: '555-0142' },
    { type: 'flyer_artist', name: 'Two Color Toni', genres: 'Screen print, collage', email: 'toni@twocolor.example' },
  ];
  // `nonlocal` is needed because one of the bands is touring and would otherwise be refused. Each
  // call makes a new id, so seeding a town twice would double the contacts.
  for (const contact of contacts) saveContact(town, { nonlocal: true }, contact);
};
