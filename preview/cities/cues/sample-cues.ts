/** Tonight's crew is partly through its lists. */
import type { Town } from '../../server/town.ts';
import { sampleOn } from '../sample-work.ts';
import { updateCues } from './cue-sheet.ts';

/**
 * Keys are separated by exactly one space, because `seed` splits on a single space: a doubled
 * space would send an empty key to `updateCues`.
 */
const ticked = {
  'ines.k': 'lead-packet lead-briefing care-water care-times vendors-tables vendors-power',
  'tomas.r': 'door-float door-list',
};

export const seed = (town: Town): void => {
  for (const [username, keys] of Object.entries(ticked)) {
    const work = sampleOn(town, username, 'low-tide-signal');
    for (const key of keys.split(' ')) updateCues(work, { action: 'done', key, revision: 0 });
  }
};
