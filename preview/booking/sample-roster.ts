/** What the bookers know of the scene's bands, and a few bands on tour that only they have entered. */
import { changeDetails } from '../pages/kits.ts';
import type { Town } from '../server/town.ts';
import { changeEntry } from './band-figures.ts';
import { createRosterBand } from './roster.ts';

const touring: [name: string, hometown: string, ...genres: string[]][] = [
  ['Miner Appliance', 'NV', 'Electronic', 'Noise'],
  ['Rest Stop Oracle', 'OR', 'Post-punk', 'Darkwave'],
  ['Your Other Left', 'WA', 'Indie rock', 'Emo'],
  ['Weigh Station Sweethearts', 'TX', 'Country', 'Punk'],
];

export const seed = (town: Town): void => {
  for (const [name, hometown, ...genres] of touring) createRosterBand(town, { name, hometown, genres });
  // Every sixth band has no figures at all, and others lack one.
  for (const [turn, id] of [...town.bands.keys()].entries())
    if (turn % 6 !== 5 && id !== 'first-practice')
      changeEntry(town, id, {
        imported: {
          ...(turn % 7 !== 3 && { pull: String(15 + ((turn * 37) % 24) * 5) }),
          ...(turn % 5 !== 2 && { local: 40 + ((turn * 613) % 1900), listeners: 2100 + ((turn * 3571) % 30_000) }),
          date: town.clock.day(-45),
        },
        manual: turn % 3 === 1 ? { reliability: 62 + ((turn * 11) % 36) } : {},
      });
  changeDetails(town, 'weigh-station-sweethearts', { rosterInactive: true });
};
