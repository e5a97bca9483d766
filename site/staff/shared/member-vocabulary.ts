/** The fixed lists of the Member Desk. */
import type { AccountState, MemberTab } from '../../records/member-desk-records.ts';

export const accountStates: readonly AccountState[] = [
  'active',
  'pending',
  'denied',
  'restricted',
  'unverified',
  'test',
];

export const memberTabs: Readonly<Record<MemberTab, string>> = {
  overview: 'Overview',
  associations: 'Associations',
  participation: 'Participation',
  recognitions: 'Recognitions',
  access: 'Access',
  customization: 'Customization',
  history: 'History',
};

export const memberTab = (name = ''): MemberTab => (Object.hasOwn(memberTabs, name) ? (name as MemberTab) : 'overview');

/** Every recognition except `manager`, which needs a band of the member. */
export const bulkRecognitions: readonly string[] = [
  'ambassador',
  'crew',
  'crew_lead',
  'discord_mod',
  'promoter',
  'touring_artist',
  'kx_tv_crew',
  'sound_engineer',
  'show_lead',
  'volunteer',
  'flyer_artist',
  'vendor_coordinator',
];

export const contributionKinds: readonly string[] = [
  'community',
  'discord_joined',
  'discord_achievement',
  'discord_mod',
  'crew',
  'crew_lead',
  'kx_tv',
  'kx_community_beta',
];

/** The highest number of shows in one attendance correction. */
export const attendanceLimit = 50;
