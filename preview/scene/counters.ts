/** Every counter that answers for shows. */
import { Hono } from 'hono';
import type { Desk } from '../desk.ts';
import { album } from './album.ts';
import { calendars } from './calendars.ts';
import { corrections } from './corrections.ts';
import { featureRequests } from './feature-requests.ts';
import { finding } from './finding.ts';
import { guests } from './guests.ts';
import { plans } from './plans.ts';
import { showPolicies } from './policies.ts';
import { productions } from './productions.ts';
import { showEdits } from './show-edits.ts';
import { showPages } from './show-page.ts';

export const shows = new Hono<Desk>();
// All are mounted at the root, so each counter spells out its full paths. Hono tries handlers in
// the order they were added: where two counters match the same address, the one higher in this
// list gets the request first.
for (const counter of [
  finding,
  guests,
  showPages,
  showPolicies,
  showEdits,
  plans,
  calendars,
  corrections,
  productions,
  featureRequests,
  album,
])
  shows.route('/', counter);
