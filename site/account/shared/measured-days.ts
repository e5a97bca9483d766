/** The periods for which results can be shown, in days. */
export const measuredDays: readonly number[] = [7, 28, 90, 366];

export const measuredPeriods = measuredDays.map((days) => [String(days), `${days} days`] as const);
