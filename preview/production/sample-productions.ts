/** Who makes the sample shows. The samples of other rooms build on these productions. */

import { wallClock } from '../../site/kit/time/show-clock.ts';
import type { Production } from '../../site/records/production-store-records.ts';
import { hoursOf } from '../../site/shows/shared/show-hours.ts';
import { sampleId } from '../sample/sample-people.ts';
import { hour } from '../server/clock.ts';
import type { Town } from '../server/town.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { changeProduction } from './productions.ts';

/** Who leads the shows of each promoter. */
const leads: Record<string, string> = {
  'k-x-presents': 'ines.k',
  'the-saturday-committee': 'rafa.d',
  'loud-library': 'ruth.n',
};

const people = (...usernames: string[]): string[] => usernames.map(sampleId);

/**
 * Takes the town because the request dates, the request's stamp and one load-in are counted from
 * its clock. The load-in of low-tide-signal falls two hours before that show's start, so a start
 * at eight gives a load-in at six; without a start, the current time is used instead. That show
 * has to be in the town before this runs.
 */
const samples = ({ clock, shows }: Town): Record<string, Partial<Production>> => ({
  'untitled-spring-thing': {
    lead: sampleId('rafa.d'),
    notes: 'Ask Ruth about the tent. Rain plan: move the second stage under the loading roof.',
    dateRequest: {
      status: 'requested',
      dates: [clock.day(96), clock.day(103), clock.day(110)],
      venueIds: ['dry-dock-4', 'kiln-yard'],
      requestedVenue: '',
      note: '',
      by: sampleId('rafa.d'),
      at: clock.stamp(-26 * hour),
    },
  },
  'exit-sign': {
    capacity: 180,
    loadIn: '17:30',
    notes: 'The lamp stays on. Moth Department bring their own haze; tell the venue first.',
    positions: { flyers: people('bea.o'), technical: people('kit.a') },
  },
  'rust-carnival': {
    team: people('rafa.d'),
    capacity: 420,
    loadIn: '15:00',
    pilot: true,
    notes: 'Fire barrels need the yard permit on site. The turntable is locked during changeovers.',
    positions: { staffing: people('faye.o'), vendors: people('omar.b'), photography: people('mara.voss') },
  },
  'low-tide-signal': {
    capacity: 180,
    loadIn: wallClock((hoursOf(shows.get('low-tide-signal') as ShowRecord).start ?? clock.now()) - 2 * hour).time,
    positions: { technical: people('kit.a') },
  },
  'coat-check-blues': { capacity: 180, loadIn: '17:00', positions: { photography: people('mara.voss') } },
  'last-warm-night': { state: 'archived', capacity: 250, loadIn: '17:00' },
  'kite-hospital-in-daylight': { lead: sampleId('ines.k') },
  counterclockwise: { lead: sampleId('rafa.d') },
});

/**
 * Needs the shows in place first: it walks the town's shows, so a sample above whose id belongs to
 * no show is passed over.
 */
export const seed = (town: Town): void => {
  const given = samples(town);
  for (const { id, organizerIds, mergedInto, date } of town.shows.values()) {
    // The first promoter with an entry in `leads` decides, in the order of `organizerIds`: an
    // unlisted promoter followed by loud-library gives ruth.n. A show from more than thirty days
    // ago gets no name this way.
    const username = date >= town.clock.day(-30) && organizerIds.map((promoter) => leads[promoter]).find(Boolean);
    const lead = given[id]?.lead ?? (username ? sampleId(username) : '');
    const activity = [{ label: 'Production started', actor: lead, created: town.clock.stamp(-70 * 24 * hour) }];
    // Without a lead the show's other sample values are dropped too. Lead and activity follow the
    // spread so that they win over the sample's own.
    if (lead && !mergedInto) changeProduction(town, id, lead, '', { ...given[id], lead, activity });
  }
  // Nobody has verified last night's show yet.
  delete town.shows.get('coat-check-blues')?.occurrence;
};
