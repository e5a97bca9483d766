/** Who sees to an item of a show's readiness and by when, where somebody said so. Otherwise it is the lead, by the usual day. */
import { keyOf } from '../server/http.ts';
import type { Town } from '../server/town.ts';

export interface ReadinessOwner {
  show: string;
  /** An account, or nobody. */
  owner: string;
  due: string;
  revision: number;
}

/** By show and item. */
export const stores = () => ({ readinessOwners: new Map<string, ReadinessOwner>() });

export const readinessOwnerOf = (town: Town, show: string, key: string): ReadinessOwner | undefined =>
  town.readinessOwners.get(keyOf(show, key));
