/** Members' reservations of benefits. Each keeps the terms that it was made on, even when the benefit changes. */
import { randomBytes } from 'node:crypto';
import { path } from '../../../site/kit/answers.ts';
import { dayInZone } from '../../../site/kit/time/scene-clock.ts';
import type {
  BenefitDefinition,
  BenefitReservation,
  ReservationState,
  ReservationStep,
} from '../../../site/records/benefit-records.ts';
import { showDisrupted } from '../../../site/shows/shared/show-order.ts';
import { tell } from '../../posts/notices.ts';
import { refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { isCheckinOpen } from '../participation/checkin-codes.ts';
import { endOf } from './deadlines.ts';

export interface Reservation {
  id: string;
  account: string;
  /** The id of the benefit. */
  reward: string;
  accepted: Pick<BenefitDefinition, 'name' | 'type' | 'terms' | 'expires' | 'benefit'>;
  show?: string;
  /** The day that the show was on when this was reserved. */
  showDate?: string | undefined;
  guests: number;
  state: ReservationState;
  /** Whether its places still count against the allocation. */
  allocated: boolean;
  holdUntil: number;
  /** The reason for its present state, for the holder. */
  reason: string;
  access?: BenefitReservation['access'];
  revision: number;
  /** `actor` is an account, or empty for the clock. */
  history: ReservationStep[];
}

export const stores = () => ({ reservations: new Map<string, Reservation>() });

/** The states in which a reservation is still unused and can be cancelled. */
export const openStates: ReservationState[] = ['reserved', 'pending_approval', 'confirmed', 'needs_help'];

export const placesOf = ({ guests }: Reservation): number => 1 + guests;

export const reservationsOf = (town: Town, reward: string): Reservation[] =>
  [...town.reservations.values()].filter((reservation) => reservation.reward === reward);

export const placesTaken = (town: Town, reward: string): number =>
  reservationsOf(town, reward).reduce((sum, held) => sum + (held.allocated ? placesOf(held) : 0), 0);

/** The used reservations of a leaving member still count against the allocation, but without any personal data. */
export const disownUsedReservations = (town: Town, account: string): void => {
  for (const [id, { access, ...held }] of town.reservations)
    if (held.account === account && held.allocated && !openStates.includes(held.state))
      town.reservations.set(id, { ...held, account: '', reason: '', history: [] });
};

/** Starts a temporary hold. The caller has checked that the member may have it. */
export const hold = (
  town: Town,
  { account, reward, show, guests = 0, access }: Pick<Reservation, 'account' | 'reward'> & Partial<Reservation>,
): Reservation => {
  const { name, type, terms, expires, benefit } =
    town.benefits.get(reward)?.definition ?? refuse(404, 'This benefit is no longer offered.');
  const reservation: Reservation = {
    id: `benefit-${randomBytes(24).toString('hex')}`,
    account,
    reward,
    accepted: structuredClone({ name, type, terms, expires, benefit }),
    ...(show && { show, showDate: town.shows.get(show)?.date }),
    ...(access && { access }),
    guests,
    state: 'reserved',
    allocated: true,
    holdUntil: town.clock.now() + benefit.holdMinutes * 60_000,
    reason: '',
    revision: 1,
    history: [{ at: town.clock.stamp(), to: 'reserved', actor: account, reason: 'Temporary hold placed.' }],
  };
  town.reservations.set(reservation.id, reservation);
  return reservation;
};

export interface Move {
  /** The account that acts; without one it is the clock. */
  by?: string | undefined;
  /** For the staff's history. */
  reason: string;
  /** For the holder, who does not see the staff's `reason`. */
  told?: string;
}

const news: Partial<Record<ReservationState, string>> = {
  confirmed: 'is confirmed',
  redeemed: 'was redeemed',
  expired: 'has expired',
  cancelled: 'was cancelled',
  returned: 'was returned by staff',
  needs_help: 'needs to be checked by staff',
};

/** The one way in which a reservation changes its state. */
export const moveReservation = (town: Town, held: Reservation, to: ReservationState, move: Move): void => {
  const { by = '', reason, told = '' } = move;
  const { account, state: from, accepted } = held;
  // Unconfirmed places are freed at once. Confirmed ones wait for staff, unless the benefit frees them too.
  const goesBack =
    from === 'reserved' || from === 'pending_approval' || accepted.benefit.cancellationRule === 'auto_return';
  if (to === 'returned' || (goesBack && (to === 'expired' || to === 'cancelled'))) held.allocated = false;
  Object.assign(held, { state: to, reason: told, revision: held.revision + 1 });
  held.history.push({ at: town.clock.stamp(), from, to, actor: by, reason });
  const text = news[to] && `Your reservation for “${accepted.name}” ${news[to]}.`;
  if (text && by !== account) tell(town, { account, kind: 'notification', text, href: path`#/benefit/${held.id}` });
};

/** Whether it is confirmed, and can be used today. */
export const isReady = (town: Town, { state, show, accepted }: Reservation): boolean => {
  const night = town.shows.get(show ?? '');
  return (
    state === 'confirmed' && (night ? isCheckinOpen(town, night) : accepted.benefit.usableFrom <= town.clock.day())
  );
};

/** Marks the benefit as used: it was handed over, or its holder was let in. */
export const redeem = (town: Town, held: Reservation, { guests, ...move }: Move & { guests: number }): void => {
  if (held.state !== 'confirmed') refuse(409, 'Only a confirmed reservation can be redeemed.');
  if (!isReady(town, held)) refuse(409, 'This reservation is confirmed for a later date. It cannot be used early.');
  if (guests !== held.guests)
    refuse(
      400,
      `Verify the guest count: this reservation is for ${held.guests ? 'the holder and one guest' : 'the holder only'}.`,
    );
  moveReservation(town, held, 'redeemed', { ...move, told: 'Staff recorded the actual admission or handoff.' });
};

/** Whether it expired by itself after it had been confirmed. */
export const ranOut = ({ state, history }: Reservation): boolean =>
  state === 'expired' && history.at(-1)?.from === 'confirmed' && !history.at(-1)?.actor;

/** Redeems an expired reservation: its holder came in on time, but the entry was sent after the door had closed. */
export const redeemLate = (town: Town, held: Reservation, by: string): void => {
  held.allocated = true;
  const reason = 'Admitted at the door; sent after the door closed.';
  moveReservation(town, held, 'redeemed', { by, reason, told: 'Staff recorded the actual admission.' });
};

/** The new state of an unused reservation that has run out, or whose show has changed. */
const lapseOf = (town: Town, held: Reservation): [ReservationState, string] | undefined => {
  const now = town.clock.now();
  const { expires, benefit } = held.accepted;
  const show = town.shows.get(held.show ?? '');
  if (held.state === 'reserved' && held.holdUntil <= now)
    return ['expired', 'The hold ran out before it was confirmed.'];
  if (held.show && (!show || show.date !== held.showDate || showDisrupted(show))) {
    if (held.state === 'reserved')
      return ['cancelled', 'The show was moved or cancelled before this hold was confirmed.'];
    return ['needs_help', 'The show was moved or cancelled. It cannot be used as it stands.'];
  }
  const isOver = show
    ? show.date < dayInZone(now, show.timeZone) && !isCheckinOpen(town, show)
    : endOf(benefit.usableUntil) < now;
  // A benefit that expires at midnight can still be used for the rest of the night that it was reserved for.
  const hasExpired = endOf(expires) < now && !(show && isCheckinOpen(town, show));
  return isOver || hasExpired ? ['expired', 'It was not used in time.'] : undefined;
};

export const due = (town: Town): void => {
  for (const held of town.reservations.values()) {
    const before = held.history.at(-1)?.from;
    if (held.state === 'needs_help' && before && !lapseOf(town, held)) {
      const reason = 'The show is on again as it was reserved.';
      moveReservation(town, held, before, { reason, told: reason });
    }
    const [to, reason = ''] =
      (held.state !== 'needs_help' && openStates.includes(held.state) && lapseOf(town, held)) || [];
    if (to) moveReservation(town, held, to, { reason, told: reason });
  }
};
