/** Reads the door report from its form, and computes its totals. */
import { dollars } from '../../kit/forms/money.ts';
import type { DoorReportData, DoorReportTotals, PaidShift } from '../../records/door-report-records.ts';
import {
  amountLabels,
  costLabels,
  eachOf,
  merchLabels,
  positionLabels,
  type RowGroup,
  ticketLabels,
} from '../shared/door-report-fields.ts';
import { doorReportMath } from '../shared/door-report-math.ts';
import { nameOnly } from './report-rows.ts';

type Texts = Record<string, string>;

export type ReportValues = Record<'costs' | 'rates', Texts> & Record<RowGroup, Texts[]> & Record<string, unknown>;

/** Includes disabled controls, as a locked report has totals too. */
const namedIn = (scope: Element): HTMLInputElement[] => [
  ...scope.querySelectorAll<HTMLInputElement>(':is(input, select, textarea)[name]'),
];

export const rowsOf = (form: Element, group: RowGroup): HTMLElement[] => [
  ...form.querySelectorAll<HTMLElement>(`[data-door-group="${group}"] [data-door-row]`),
];

/** All values as they were typed. A name with a period belongs to the group before the period. */
export const read = (form: HTMLFormElement, status: DoorReportData['status']): ReportValues => {
  const rows = (group: RowGroup) =>
    rowsOf(form, group).map((row) =>
      Object.fromEntries(
        namedIn(row).map(({ name, value }) => [name, name === 'memberId' && value === nameOnly ? '' : value]),
      ),
    );
  const values: ReportValues = {
    status,
    rates: {},
    costs: {},
    hourly: rows('hourly'),
    staff: rows('staff'),
    merch: rows('merch'),
  };
  for (const { name, value } of namedIn(form).filter((control) => !control.closest('[data-door-row]'))) {
    const [group, key] = name.split('.');
    if (key) (values[group as 'costs' | 'rates'] as Texts)[key] = value;
    else values[name] = value;
  }
  return values;
};

const cents = (text: unknown): number => Math.round(Number(dollars(text)) * 100);

/** An empty text counts as 0, and a text that is not a number as `NaN`. */
export const preview = (values: ReportValues): DoorReportTotals =>
  doorReportMath({
    capacity: Number(values.capacity),
    venuePercent: Number(values.venuePercent),
    ...eachOf(amountLabels, (key) => cents(values[key])),
    ...eachOf(ticketLabels, (key) => Number(values[key])),
    costs: eachOf(costLabels, (key) => cents(values.costs[key])),
    rates: eachOf(positionLabels, (key) => cents(values.rates[key])),
    hourly: values.hourly as unknown as DoorReportData['hourly'],
    staff: values.staff as unknown as PaidShift[],
    merch: values.merch.map((item) => ({
      name: item.name ?? '',
      price: cents(item.price),
      ...eachOf(merchLabels, (key) => Number(item[key])),
    })),
  });
