/** The skills that staff verify, and who holds them. */
import type { CrewQualification } from '../../site/records/shift-records.ts';
import { keyOf } from '../server/http.ts';
import type { Town } from '../server/town.ts';

export const skills: Record<string, string> = {
  volunteer: 'Volunteer orientation',
  cash_handling: 'Cash handling',
  door_training: 'Door and ID checks',
  first_aid: 'First aid',
  de_escalation: 'De-escalation',
  live_sound: 'Live sound',
  stage_safety: 'Stage and power safety',
};

export const stores = () => ({
  /** By `keyOf(owner, skill)`. */
  qualifications: new Map<string, CrewQualification>(),
});

/** The labels of the wanted skills for which somebody has no valid verification on that day. */
export const missingSkills = (town: Town, account: string, wanted: readonly string[], day: string): string[] =>
  wanted
    .filter((skill) => {
      const { state, data } = town.qualifications.get(keyOf(account, skill)) ?? {};
      return !(state === 'verified' && data && data.validFrom <= day && (!data.expires || day <= data.expires));
    })
    .map((skill) => skills[skill] ?? skill);
