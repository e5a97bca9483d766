/*
 * Checks the door report calculation against figures worked out by hand. Each row lays a few
 * figures over an empty report and lists only the totals it is about, since `toMatchObject`
 * ignores the rest. Money is in cents.
 */
import { expect, test } from 'vitest';
import type { PaidShift } from '../../records/door-report-records.ts';
import { doorReportMath } from './door-report-math.ts';

/**
 * The capacity of 100 makes the number of tickets equal to the percentage of capacity, so a row
 * can aim at a tier directly. The rates are cents per hour.
 */
const nothing = {
  drawer: 0,
  till: 0,
  tips: 0,
  doorRate: 0,
  presaleRate: 0,
  capacity: 100,
  venuePercent: 0,
  card: 0,
  onlineGA: 0,
  onlineDOS: 0,
  venmo: 0,
  cashapp: 0,
  staff: [] as PaidShift[],
  merch: [],
  costs: { hospitality: 0, soundRental: 0, drumRental: 0, guarantee: 0 },
  rates: { door: 2000, sound: 3000, show_lead: 0 },
};
/**
 * The parameter is called `from` because `in` is a reserved word. An empty time stands for a shift
 * without a recorded end.
 */
const shift = (role: PaidShift['role'], from: string, out: string): PaidShift => ({
  role,
  in: from,
  out,
  memberId: '',
  name: '',
  call: '',
  notes: '',
});
/**
 * Without a door price, cash cannot be converted into tickets, and every total that depends on
 * attendance is null too.
 */
const unknown = { tickets: null, capacityPercent: null, promoterRate: null, promoterCut: null, net: null };

// In the first row, cash is 60,000 − 10,000 − 2,000 = 48,000, or 32 tickets at 1,500. With 58
// others that makes 90, so the promoter gets 19 percent of 23,330, rounded to 4,433. In the
// second, the fees round to 100 + 9 + 5 = 114, while their exact sum of 114.54 rounds to 115,
// hence −1.
test.each([
  [
    'a whole night',
    {
      drawer: 60_000,
      till: 10_000,
      tips: 2000,
      doorRate: 1500,
      presaleRate: 1200,
      venuePercent: 20,
      card: 10,
      onlineGA: 40,
      onlineDOS: 5,
      venmo: 2,
      cashapp: 1,
      staff: [shift('door', '18:00', '23:30'), shift('sound', '17:00', '01:00')],
      costs: { ...nothing.costs, hospitality: 5000, guarantee: 30_000 },
    },
    {
      cashTickets: 32,
      gross: 123_000,
      staff: [{ minutes: 330 }, { minutes: 480 }],
      staffPay: 35_000,
      venueFee: 24_600,
      cashTax: 4320,
      cardFees: 750,
      percentageRounding: 0,
      expenses: 99_670,
      tickets: 90,
      promoterRate: 19,
      per: 23_330,
      promoterCut: 4433,
      net: 18_897,
    },
  ],
  [
    'percentages round one by one',
    { drawer: 101, doorRate: 109, card: 1, presaleRate: 790, onlineGA: 1, venuePercent: 10 },
    { venueFee: 100, cashTax: 9, cardFees: 5, percentageRounding: -1 },
  ],
  ['an exact half cent goes up', { presaleRate: 5000, onlineGA: 1, venuePercent: 1.13 }, { venueFee: 57 }],
  ['no door price and no cash', { onlineGA: 91 }, { cashTickets: null, tickets: 91, promoterRate: 20 }],
  ['cash without a door price', { drawer: 100 }, unknown],
  ['a short drawer', { drawer: 100, till: 200, doorRate: 1, card: 100 }, { payment: { cash: 0 }, promoterRate: 25 }],
  [
    'shifts without worked time',
    { staff: [shift('door', '18:00', '18:00'), shift('door', '18:00', '')] },
    { staff: [{ pay: 0 }, { minutes: null, pay: null }], staffPay: 0, promoterRate: 12 },
  ],
  ['a loss', { costs: { ...nothing.costs, guarantee: 500 } }, { promoterCut: 0, net: -500 }],
  ['a negative count', { card: -1 }, { capacityPercent: -1, promoterRate: null, net: null }],
  ['text that is no amount', { drawer: Number.NaN, doorRate: 1500 }, { gross: Number.NaN, promoterRate: null }],
])('%s', (_, figures, totals) => expect(doorReportMath({ ...nothing, ...figures })).toMatchObject(totals));
