/** The facts of a show that an outside source can supply, each as one text. */
import type { SourceField } from '../../site/records/integration-records.ts';
import { startTimeOf } from '../../site/shows/shared/show-hours.ts';
import type { ShowRecord } from './shows.ts';

export type SourceValues = Partial<Record<SourceField, string>>;

export const sourceValuesOf = (show: ShowRecord): Record<SourceField, string> => ({
  title: show.title,
  date: show.date,
  time: startTimeOf(show) ?? '',
  venue: show.venue ?? '',
  url: show.url ?? '',
  status: show.status ?? 'available',
  description: show.description ?? '',
  flyer: show.flyer?.src ?? '',
});

export const entriesOf = (values: SourceValues) => Object.entries(values) as [SourceField, string][];

/** The name that the Content Desk uses when it protects this field from imports. */
export const protectedName = (field: SourceField): string => (field === 'venue' ? 'venueId' : field);

export const changedSourceFields = (before: ShowRecord, after: ShowRecord): SourceField[] => {
  const old = sourceValuesOf(before);
  return entriesOf(sourceValuesOf(after)).flatMap(([field, value]) => (value === old[field] ? [] : field));
};
