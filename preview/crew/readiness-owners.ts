/**
 * The owners and deadlines that somebody has set for readiness items. All others belong to the lead, with the usual
 * deadline.
 */
import { keyOf } from '../server/http.ts';
import type { Town } from '../server/town.ts';

export interface ReadinessOwner {
  show: string;
  /** An account, or empty. */
  owner: string;
  due: string;
  revision: number;
}

/** By show and item. */
export const stores = () => ({ readinessOwners: new Map<string, ReadinessOwner>() });

export const readinessOwnerOf = (town: Town, show: string, key: string): ReadinessOwner | undefined =>
  town.readinessOwners.get(keyOf(show, key));
