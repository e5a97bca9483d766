import type { Account } from '../account/people.ts';
import { type ShowAtWork, showAtWork } from '../production/productions.ts';
import { sampleId } from '../sample/sample-people.ts';
import type { Town } from '../server/town.ts';

/** A sample person at work on a show. */
export const sampleOn = (town: Town, username: string, show: string): ShowAtWork =>
  showAtWork(town, town.accounts.get(sampleId(username)) as Account, show);
