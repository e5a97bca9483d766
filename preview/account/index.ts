/** Accounts, profiles and preferences. */

import * as access from './access.ts';
import * as accounts from './accounts.ts';
import * as boroughs from './boroughs.ts';
import * as connections from './connections.ts';
import * as entry from './entry.ts';
import * as followGraph from './follow-graph.ts';
import * as identity from './identity.ts';
import * as invites from './invites.ts';
import * as journal from './journal.ts';
import * as measurementResults from './measurement-results.ts';
import * as measurements from './measurements.ts';
import * as operatorLedger from './operator-ledger.ts';
import * as people from './people.ts';
import * as portfolio from './portfolio.ts';
import * as preferences from './preferences.ts';
import * as profileView from './profile-view.ts';
import * as profiles from './profiles.ts';

/**
 * Gathers the modules as they are, each with what it exports: `boroughs` has stores and routes,
 * `followGraph` has stores but no routes, and `connections` has routes but no stores. `as const`
 * keeps the exact type of each entry, where a plain array would blur them into one union.
 */
export const accountRoom = [
  people,
  access,
  accounts,
  boroughs,
  connections,
  entry,
  followGraph,
  identity,
  invites,
  journal,
  measurementResults,
  measurements,
  operatorLedger,
  portfolio,
  preferences,
  profileView,
  profiles,
] as const;
