/*
 * Lists the preparation modules as whole namespaces, so that their exports, such as `stores`,
 * `routes` and `seed`, are reachable from one typed array.
 */
import * as readinessOwners from '../../crew/readiness-owners.ts';
import * as briefs from './briefs.ts';
import * as checklist from './checklist.ts';
import * as doorDrill from './door-drill.ts';
import * as exceptions from './exceptions.ts';
import * as reconfirm from './reconfirm.ts';
import * as samples from './sample-preparation.ts';

export const preparationModules = [
  readinessOwners,
  checklist,
  doorDrill,
  reconfirm,
  briefs,
  exceptions,
  samples,
] as const;
