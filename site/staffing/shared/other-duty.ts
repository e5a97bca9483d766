/** How a list of people who could take a shift tells what else they have in its hours. */
import type { OtherDuty } from '../../records/shift-records.ts';

const words: Record<OtherDuty, string> = {
  held: 'has another shift then',
  offered: 'is asked for another shift then',
};

export const withDuty = (name: string, duty?: OtherDuty): string => (duty ? `${name} · ${words[duty]}` : name);
