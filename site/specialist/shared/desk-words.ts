/*
 * Turns people and clock times into short labels, with a plain phrase where the person or the time
 * is missing. The choices for a select field reuse the same person label, so both read alike.
 */
import { clockText } from '../../kit/time/clock-display.ts';
import type { WorkPerson } from '../../records/production-store-records.ts';
import type { NamedPerson } from '../../records/volunteer-records.ts';

export const personLabel = (person: NamedPerson | null | undefined): string =>
  person ? `${person.name} · @${person.username}` : 'Not assigned';

export const personChoices = (people: readonly WorkPerson[]) =>
  people.map((one) => [one.id, personLabel(one)] as const);

export const timeLabel = (time: string | undefined): string => clockText(time) || 'Not provided';
