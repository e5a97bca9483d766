/** The lengths, in days, of the periods that can be measured. */
export const measuredDays: readonly number[] = [7, 28, 90, 366];

export const measuredPeriods = measuredDays.map((days) => [String(days), `${days} days`] as const);
