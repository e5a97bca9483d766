/** The calculations of the growth chart: the visible rows, and the positions of days and values. */
import type { BandMetricSnapshot, MetricKey } from '../../records/contact-records.ts';
import { isRecorded } from './metric-words.ts';

export const dayOf = ({ day, month }: BandMetricSnapshot): string => day || `${month}-01`;

export const timeOf = (day: string): number => Date.parse(`${day}T00:00:00Z`);

const monthIndex = (month: string): number => Number(month.slice(0, 4)) * 12 + Number(month.slice(5, 7)) - 1;

export const monthOf = (index: number): string =>
  `${Math.floor(index / 12)}-${String((index % 12) + 1).padStart(2, '0')}`;

export interface GrowthWindow {
  rows: BandMetricSnapshot[];
  /** Months, counted from the year 0. */
  start: number;
  end: number;
}

/** The rows of the last `months`, the current one included, oldest first; 0 months are all time. */
export const bandGrowthWindow = (
  all: readonly BandMetricSnapshot[],
  months: number,
  currentMonth: string,
): GrowthWindow => {
  const end = monthIndex(currentMonth);
  const first = months ? end - months + 1 : -Infinity;
  const rows = all
    .filter(({ month }) => monthIndex(month) <= end && monthIndex(month) >= first)
    .sort((one, other) => dayOf(one).localeCompare(dayOf(other)));
  return { rows, end, start: months ? first : monthIndex(rows[0]?.month ?? currentMonth) };
};

/** The two ends of the timeline, in milliseconds. */
export type Scale = readonly [from: number, to: number];

export const scaleOf = ({ start, end }: GrowthWindow): Scale => [
  timeOf(`${monthOf(start)}-01`),
  timeOf(`${monthOf(end + 1)}-01`),
];

/** In percent. */
export const across = ([from, to]: Scale, day: string): number => ((timeOf(day) - from) / (to - from)) * 100;

export interface LanePoint {
  row: BandMetricSnapshot;
  value: number;
  x: string;
  y: string;
  /** A line connects it with the point before: no value was missed, and no month is missing in between. */
  joined: boolean;
}

/** The recorded values of one metric in a plot of 100 by 40, scaled between that lane's lowest and highest value. */
export const lanePoints = (rows: readonly BandMetricSnapshot[], key: MetricKey, scale: Scale): LanePoint[] => {
  const measured = rows.filter((row) => key in row);
  const values = measured.map((row) => row[key]).filter(isRecorded);
  const low = Math.min(...values);
  const high = Math.max(...values);
  return measured.flatMap((row, at) => {
    const value = row[key];
    const before = measured[at - 1];
    if (!isRecorded(value)) return [];
    return {
      row,
      value,
      x: across(scale, dayOf(row)).toFixed(3),
      y: (low === high ? 20 : 34 - ((value - low) / (high - low)) * 28).toFixed(2),
      joined: Boolean(before && isRecorded(before[key]) && monthIndex(row.month) - monthIndex(before.month) <= 1),
    };
  });
};

/** The index of the nearest of the ascending `times`; the earlier one if two are equally near. */
export const nearestOf = (times: readonly number[], time: number): number =>
  times.reduce((best, one, at) => (Math.abs(one - time) < Math.abs((times[best] ?? one) - time) ? at : best), 0);
