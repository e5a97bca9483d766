/** A door report in each state: a draft tonight, a final one for yesterday, and one under a locked closeout. */
import { sampleOn } from '../../cities/sample-work.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Sent } from '../../server/desk-records.ts';
import type { Town } from '../../server/town.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { keepDoorReport } from './report-writes.ts';
import { guaranteesOf } from './reports.ts';

/**
 * Windows last an hour and follow each other from 19:00: the second pair gets 20:00 to 21:00. Each
 * window has as many tickets as online entries.
 */
const windows = (...counts: [cash: number, online: number][]) =>
  counts.map(([cash, online], at) => ({ start: `${19 + at}:00`, end: `${20 + at}:00`, cash, online, tickets: online }));

/**
 * Clocking in equals the call time. Without an end the shift is still running, as in tonight's
 * draft.
 */
const shift = (role: string, username: string, from: string, until = '') => ({
  role,
  memberId: sampleId(username),
  call: from,
  in: from,
  out: until,
});

/**
 * Figures are dollars as text, as the form would send them, because they pass through the same
 * readers.
 */
const usual = {
  doorRate: '15',
  presaleRate: '12',
  till: '200',
  venuePercent: '20',
  rates: { door: '20', sound: '30' },
};

export const seed = (town: Town): void => {
  const report = (username: string, show: string, hoursAgo: number, figures: Sent) => {
    const work = sampleOn(town, username, show);
    // The total is in cents and the form sends dollars, hence the division. An automatic report
    // whose guarantee differs from the confirmed total would be refused.
    const costs = { hospitality: '50', guarantee: guaranteesOf(town, show).total / 100 };
    const sent = { ...usual, capacity: work.production.capacity, costs, guaranteeMode: 'automatic', merch: [] };
    // The figures are spread last, so a report can replace a usual value, such as a door rate of
    // 12 instead of 15. Saving inside earlier dates the report back.
    earlier(town, town.clock.now() - hoursAgo * hour, () => keepDoorReport(work, { ...sent, ...figures }));
  };
  report('tomas.r', 'low-tide-signal', 0.2, {
    status: 'draft',
    drawer: '470',
    card: 6,
    onlineGA: 21,
    hourly: windows([18, 21]),
    staff: [shift('door', 'tomas.r', '18:30')],
  });
  // Submitting needs the right to manage the show, so this account must be one of its producers.
  report('rafa.d', 'coat-check-blues', 12, {
    status: 'submitted',
    doorRate: '12',
    drawer: '491',
    tips: '27',
    card: 6,
    onlineGA: 76,
    venmo: 2,
    zelle: 2,
    hourly: windows([5, 19], [11, 39], [6, 16]),
    staff: [shift('door', 'lena.w', '18:30', '23:00'), shift('sound', 'kit.a', '17:00', '00:15')],
    merch: [{ name: 'Tour shirt', price: '25', venmo: 3, cash: 6, card: 4 }],
    notes: 'The card reader dropped out for ten minutes around nine.',
  });
  // Five days are given in hours. The second shift has a name and no member id, which shows
  // somebody from outside the crew.
  report('rafa.d', 'last-warm-night', 5 * 24, {
    status: 'submitted',
    drawer: '685',
    tips: '35',
    card: 10,
    onlineGA: 145,
    cashapp: 4,
    hourly: windows([12, 58], [18, 83]),
    staff: [
      shift('door', 'tomas.r', '18:00', '23:30'),
      { role: 'sound', name: 'Wen, of the house', in: '16:30', out: '00:00' },
    ],
  });
};
