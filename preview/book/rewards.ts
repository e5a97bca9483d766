/** Rewards for confirmed nights out, and those that members have put aside or picked up. */

import { Hono } from 'hono';
import type { Wallet } from '../../site/records/sticker-records.ts';
import { type Env, keyOf, member, ownedBy } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { attendanceOf } from './attendance.ts';

/**
 * There is one entry for each member and reward. The wallet sends `reward` and `state`, and leaves
 * `account` out.
 */
export interface Reservation {
  account: string;
  reward: string;
  state: 'reserved' | 'redeemed';
}

export const stores = () => ({ reservations: new Map<string, Reservation>() });

/** What there is, and how many confirmed shows it takes. */
const rewards: { id: string; name: string; shows: number }[] = [
  { id: 'patch', name: 'K.X patch', shows: 3 },
  { id: 'coat-check', name: 'One night of free coat check', shows: 5 },
  { id: 'tote', name: 'Tote bag, slightly crooked print', shows: 10 },
];

/**
 * Member and reward form the key, so a second call for the same pair replaces the entry:
 * `redeemed` takes the place of `reserved`.
 */
export const reserve = (town: Town, reservation: Reservation): void =>
  void town.reservations.set(keyOf(reservation.account, reservation.reward), reservation);

export const routes = new Hono<Env>().get('/wallet', (call) => {
  const { town } = call.var;
  const { id: account } = member(call);
  const shows = attendanceOf(town, account).length;
  const history = ownedBy(town.reservations, account);
  const taken = history.map(({ reward }) => reward);
  // Rewards do not use shows up, and both states count as taken. With 5 shows and a reserved
  // patch, the coat check is eligible, the patch is not, and the tote still needs 10.
  return call.json({
    rewards: rewards.map((reward) => ({ ...reward, eligible: shows >= reward.shows && !taken.includes(reward.id) })),
    history: history.map(({ reward, state }) => ({ reward, state })),
  } satisfies Wallet);
});
