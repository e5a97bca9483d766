/** The shows that members keep for themselves, and what they mean to go to. */
import type { GoingPlan } from '../../site/records/show-answers.ts';
import { keyOf } from '../server/http.ts';
import type { Town } from '../server/town.ts';

export interface Save {
  account: string;
  show: string;
  /** The revision of the listing that the member has seen. */
  seen: number;
}

export interface Plan extends GoingPlan {
  account: string;
  show: string;
}

export const stores = () => ({
  /** Both by member and show. */
  saves: new Map<string, Save>(),
  plans: new Map<string, Plan>(),
});

/** Saves a show, or removes the save. Saving it again does not reset what the member has seen. */
export const setSave = (town: Town, account: string, show: string, saved: boolean): void => {
  const key = keyOf(account, show);
  if (!saved) town.saves.delete(key);
  else if (!town.saves.has(key)) town.saves.set(key, { account, show, seen: town.shows.get(show)?.viewRevision ?? 0 });
};

/** The member has read the listing up to a revision. */
export const seeShow = (town: Town, account: string, show: string, revision: number): void => {
  const save = town.saves.get(keyOf(account, show));
  if (save && revision > save.seen) save.seen = Math.min(revision, town.shows.get(show)?.viewRevision ?? revision);
};
