/** Bands, venues and the people who put shows on. */

import * as kits from './kits.ts';
import * as policies from './policies.ts';
import * as teams from './teams.ts';

export const pagesRoom = [teams, policies, kits] as const;
