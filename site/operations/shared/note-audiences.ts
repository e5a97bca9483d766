/** Whom a member may address with a crew note. For page and server. */
import type { LeadRights } from '../../records/lead-records.ts';

const teams = ['production', 'door', 'media', 'security', 'vendors'];

const ofDepartment = new Map([
  ['crew', teams],
  ['front_of_house', ['door']],
  ['production', ['production']],
  ['media', ['media']],
  ['security', ['security']],
]);

export const noteAudiences = ({ full, departments }: Pick<LeadRights, 'full' | 'departments'>): string[] =>
  full ? ['all', ...teams] : [...new Set(departments.flatMap((key) => ofDepartment.get(key) ?? []))];
