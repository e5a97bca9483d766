import type { Account } from '../account/people.ts';
import { type ShowAtWork, showAtWork } from '../production/productions.ts';
import { sampleId } from '../sample/sample-people.ts';
import { hour } from '../server/clock.ts';
import type { Town } from '../server/town.ts';
import { earlier } from '../staffing/shifts/sample-shifts.ts';

/** A sample person at work on a show. */
export const sampleOn = (town: Town, username: string, show: string): ShowAtWork =>
  showAtWork(town, town.accounts.get(sampleId(username)) as Account, show);

/** Does something as a sample person, the day before yesterday; nobody is told of it now. */
export const quietly = <Result>(town: Town, username: string, write: (account: Account) => Result): Result =>
  earlier(town, town.clock.now() - 48 * hour, () => write(town.accounts.get(sampleId(username)) as Account));
