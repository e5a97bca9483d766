/** What a queued edit sets, in the words of the form that it was typed into. */
import { clockText } from '../site/kit/time/clock-display.ts';
import { type Guide, isPhase, type OutboxItem, stepOf } from './edits.ts';

/**
 * Turns one queued edit into pairs of label and text for display. A phase edit takes its labels
 * from the step in the guide and then from the report labels, while any other edit takes them from
 * this table. A name without a label is shown as it is, so a new field still appears.
 */
const sheetLabels: Record<string, string> = {
  title: 'Show name',
  date: 'Date',
  venueId: 'Venue',
  age: 'Ages',
  doorsTime: 'Doors',
  startTime: 'Music start',
  endTime: 'End time',
  lineup: 'Lineup',
  description: 'Public description',
  price: 'Ticket price',
};
const reportLabels: Record<string, string> = { summary: 'Show your work', links: 'Proof links' };

/**
 * A list of strings gives one line per entry, and an empty list gives empty text. Mixed lists,
 * numbers and objects are shown as JSON.
 */
const textOf = (value: unknown): string => {
  if (Array.isArray(value) && value.every((entry) => typeof entry === 'string')) return value.join('\n');
  if (typeof value === 'boolean') return value ? 'Yes' : 'No';
  return typeof value === 'string' ? value : JSON.stringify(value);
};

export const savedValues = ({ route, data }: OutboxItem, guide?: Guide): [label: string, text: string][] => {
  if (isPhase(data)) {
    // The step's own fields lie one level deeper than the report values beside them, so both are
    // merged into one flat list.
    const { fields, ...report } = data.patch.changes;
    const labelOf = (name: string) =>
      stepOf(guide, route)?.definition?.find(({ id }) => id === name)?.label ?? reportLabels[name] ?? name;
    return Object.entries({ ...fields, ...report }).map(([name, value]) => [labelOf(name), textOf(value)]);
  }
  return Object.entries(data.fields).map(([name, value]) => {
    // Without a guide, or with a venue that it does not list, this is not a name, and the stored
    // id is shown instead.
    const venue = name === 'venueId' && guide?.venues?.find(({ id }) => id === value)?.name;
    return [sheetLabels[name] ?? name, venue || (name.endsWith('Time') ? clockText(value) : value)];
  });
};
