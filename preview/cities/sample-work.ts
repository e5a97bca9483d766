import type { Account } from '../account/people.ts';
import { type ShowAtWork, showAtWork } from '../production/productions.ts';
import { sampleId } from '../sample/sample-people.ts';
import { hour } from '../server/clock.ts';
import type { Town } from '../server/town.ts';
import { earlier } from '../staffing/shifts/sample-shifts.ts';

/** A sample person at work on a show. */
export const sampleOn = (town: Town, username: string, show: string): ShowAtWork =>
  showAtWork(town, town.accounts.get(sampleId(username)) as Account, show);

/** Runs a write as a sample person two days ago, so that nobody has a new notification about it. */
export const quietly = <Result>(town: Town, username: string, write: (account: Account) => Result): Result =>
  earlier(town, town.clock.now() - 48 * hour, () => write(town.accounts.get(sampleId(username)) as Account));
