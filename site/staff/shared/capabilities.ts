/** The names of the staff's permissions. */
import { codeWords } from './staff-words.ts';

export const capabilityNames: Readonly<Record<string, string>> = {
  content: 'Content staff',
  checkin: 'Door',
  attendance_review: 'Attendance review',
  moderation: 'Moderation',
  submissions: 'Submissions',
  profile_approval: 'Profile approvals',
  page_approval: 'Shared page approvals',
  operations_lead: 'Operations Lead',
  show_auditor: 'Show auditor',
  staffing_manager: 'Staffing manager',
  street_team_lead: 'Street team lead',
  street_team: 'Street team',
  vendor_coordinator: 'Vendor coordinator',
  admin: 'Full admin',
};

/** These can be given for a single show. */
export const showCapabilities: readonly string[] = ['checkin', 'show_auditor'];

/**
 * `checkin` gives "Door", and a key without an entry is worded by `codeWords`. The `hasOwn` check
 * keeps inherited keys such as `toString` from returning a function of the object's prototype
 * instead of a name.
 */
export const capabilityName = (capability: string): string =>
  (Object.hasOwn(capabilityNames, capability) && capabilityNames[capability]) || codeWords(capability);
