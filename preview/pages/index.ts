/** Bands, venues and the people who put shows on. */

import * as kits from './kits.ts';
import * as partnerPages from './partner-pages.ts';
import * as policies from './policies.ts';
import * as showReposts from './show-reposts.ts';
import * as teams from './teams.ts';

export const pagesRoom = [teams, partnerPages, showReposts, policies, kits] as const;
