/** Who handles which benefits, and reservations as their holder and the staff see them. */
import type { BenefitReservation } from '../../../site/records/benefit-records.ts';
import { type Account, cardOf } from '../../account/people.ts';
import { holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { termsOf } from './offers.ts';
import { isReady, placesOf, type Reservation } from './reservations.ts';

/** Whether somebody handles a reservation: at the door of its show, or as the person who hands the benefit over. */
export const handlesReservation = (town: Town, account: Account, { show, reward, accepted }: Reservation): boolean =>
  holds(account, 'checkin', show) ||
  [accepted, town.benefits.get(reward)?.definition].some((one) => one?.benefit.fulfillmentOwnerId === account.id);

export const isBenefitsStaff = (town: Town, account: Account): boolean =>
  account.permissions.some(({ capability }) => capability === 'admin' || capability === 'checkin') ||
  [...town.benefits.values()].some(({ definition }) => definition.benefit.fulfillmentOwnerId === account.id) ||
  [...town.reservations.values()].some((held) => handlesReservation(town, account, held));

/** Whether staff must act: it is stuck, or it has ended while its places still count. */
const needsHelp = ({ state, allocated }: Reservation): boolean =>
  state === 'needs_help' || (allocated && (state === 'expired' || state === 'cancelled'));

/** `staff` is true on the staff desk, for a reader who handles the reservation. */
export const reservationView = (town: Town, held: Reservation, staff: boolean): BenefitReservation => {
  const { id, state, guests, reason, access, revision, accepted } = held;
  const card = (account: string) => {
    const found = town.accounts.get(account);
    return found && cardOf(town, found);
  };
  const holder = card(held.account);
  const show = town.shows.get(held.show ?? '');
  const named = (actor: string) => (actor ? (card(actor)?.display_name ?? 'A former member') : 'Automatic');
  return {
    id,
    name: accepted.name,
    state,
    ...(holder && { holder: { display_name: holder.display_name, username: holder.username } }),
    ...(show && { event: { title: show.title, date: show.date, timeZone: show.timeZone } }),
    quantity: placesOf(held),
    type: accepted.type,
    guests,
    holdUntil: state === 'reserved' ? new Date(held.holdUntil).toISOString() : '',
    reason,
    ...(access && { access }),
    terms: termsOf(town, accepted.benefit),
    restrictions: accepted.terms,
    ready: isReady(town, held),
    needsHelp: needsHelp(held),
    revision,
    history: staff ? held.history.map((step) => ({ ...step, actor: named(step.actor) })) : [],
    canManage: staff,
  };
};
