/** The door report as its form holds it, and what that comes to. */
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

/** Disabled controls count too: a locked report is settled like any other. */
const namedIn = (scope: Element): HTMLInputElement[] => [
  ...scope.querySelectorAll<HTMLInputElement>(':is(input, select, textarea)[name]'),
];

export const rowsOf = (form: Element, group: RowGroup): HTMLElement[] => [
  ...form.querySelectorAll<HTMLElement>(`[data-door-group="${group}"] [data-door-row]`),
];

/** Everything as it was typed. A name with a dot goes into the group before the dot. */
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

/** Empty text counts as 0, and text that is no number as not a number. */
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
