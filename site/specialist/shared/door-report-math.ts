/** The calculation of a door report, for the live preview and the preview server. Money is in whole cents. */
import { workedMinutes } from '../../money/shared/payout-terms.ts';
import type { DoorReportData, DoorReportTotals } from '../../records/door-report-records.ts';

type Optional = 'zelle' | 'capacity' | 'hourly';
type Figures = Omit<DoorReportData, Optional | 'status' | 'notes'> & Partial<Pick<DoorReportData, Optional>>;

/** The promoter's share grows with attendance: from this percentage of capacity on, this percentage. */
const tiers = [
  [100, 25],
  [91, 20],
  [81, 19],
  [71, 18],
  [61, 17],
  [51, 16],
  [41, 15],
  [31, 14],
  [21, 13],
  [0, 12],
] as const;

const sum = (values: readonly number[]): number => values.reduce((total, value) => total + value, 0);

/** Rounds halves up. Adding 0 turns -0 into 0. */
const rounded = (cents: number): number => Math.round(cents) + 0;

/** If a value is `NaN`, so is everything that depends on it. */
export const doorReportMath = (input: Figures): DoorReportTotals => {
  const { doorRate, card, onlineGA, onlineDOS, venmo, cashapp, zelle = 0, capacity, hourly = [] } = input;
  const cash = Math.max(0, input.drawer - input.till - input.tips);
  const payment = {
    cash,
    card: card * doorRate,
    onlineGA: onlineGA * input.presaleRate,
    onlineDOS: onlineDOS * doorRate,
    venmo: venmo * doorRate,
    cashapp: cashapp * doorRate,
    zelle: zelle * doorRate,
  };
  const gross = sum(Object.values(payment));

  const staff = input.staff.map((shift) => {
    const minutes = shift.in && shift.out ? workedMinutes(shift.in, shift.out) : null;
    return { ...shift, minutes, pay: minutes === null ? null : rounded((minutes * input.rates[shift.role]) / 60) };
  });
  const staffPay = sum(staff.map(({ pay }) => pay || 0));

  // Percentages are multiplied by 100, so that the products are whole numbers and exact halves are rounded correctly.
  const shares = [gross * Math.round(input.venuePercent * 100), cash * 900, payment.card * 500];
  const [venueFee = 0, cashTax = 0, cardFees = 0] = shares.map((share) => rounded(share / 10_000));
  const fees = venueFee + cashTax + cardFees;
  const expenses = sum(Object.values(input.costs)) + staffPay + fees;

  const cashTickets = doorRate === 0 || doorRate === undefined ? null : cash / doorRate;
  const fromCash = cashTickets ?? (cash === 0 ? 0 : null);
  const tickets = fromCash === null ? null : fromCash + card + onlineGA + onlineDOS + venmo + cashapp + zelle;
  const capacityPercent = capacity && tickets !== null ? (tickets * 100) / capacity : null;
  const promoterRate = capacityPercent === null ? null : (tiers.find(([from]) => from <= capacityPercent)?.[1] ?? null);
  const per = gross - expenses;
  const promoterCut = promoterRate === null ? null : rounded((Math.max(0, per) * promoterRate) / 100);

  const merch = input.merch.map((item) => {
    const sold = item.venmo + item.cashapp + item.zelle + item.cash + item.card;
    return { ...item, sold, gross: sold * item.price };
  });
  const counted = (kind: 'cash' | 'online') => sum(hourly.map((window) => Number(window[kind]) || 0));

  return {
    payment,
    cashTickets,
    hourlyCash: counted('cash'),
    hourlyOnline: counted('online'),
    staff,
    staffPay,
    venueFee,
    cashTax,
    cardFees,
    percentageRounding: fees - rounded(sum(shares) / 10_000),
    gross,
    expenses,
    tickets,
    capacityPercent,
    promoterRate,
    per,
    promoterCut,
    net: promoterCut === null ? null : per - promoterCut,
    merch,
    merchGross: sum(merch.map((item) => item.gross)),
  };
};
