/** The audiences for a show day's updates and for notes to its crew. Used by page and server. */
import type { LeadRights } from '../../records/lead-records.ts';
import type { NoticeAudience } from '../../records/show-day-records.ts';

export const dayUpdateAudiences: readonly NoticeAudience[] = [
  'all',
  'security',
  'care',
  'door',
  'production',
  'media',
  'vendors',
  'street',
];

const teams = ['production', 'door', 'media', 'security', 'vendors'];

const teamsOfDepartment = new Map([
  ['crew', teams],
  ['front_of_house', ['door']],
  ['production', ['production']],
  ['media', ['media']],
  ['security', ['security']],
]);

/** The audiences that a member with these rights may choose for a note to the crew. */
export const crewNoteAudiences = ({ full, departments }: Pick<LeadRights, 'full' | 'departments'>): string[] =>
  full ? ['all', ...teams] : [...new Set(departments.flatMap((key) => teamsOfDepartment.get(key) ?? []))];
