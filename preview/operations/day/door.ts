/** The control room's door: guests by name, members by code. An entry that is sent twice counts once. */
import { promoterGuest } from '../../../site/crew/shared/workspace-guest.ts';
import type { DayGuest, DoorAnswer } from '../../../site/records/show-day-records.ts';
import { admit } from '../../book/participation/admit.ts';
import { isBrokenOff } from '../../book/participation/ledger.ts';
import { isOut } from '../../booking/offers.ts';
import { guestsOf } from '../../production/guide/guest-list.ts';
import { doneAt } from '../../server/clock.ts';
import { rowsOn, type Sent, type ShowRow, saveRow } from '../../server/desk-records.ts';
import { once, oneOf, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import type { Acting } from '../desk-news.ts';
import { isShowDay } from './progress.ts';

/** A row of the guest list that was used, and the entry that it made. */
interface GuestEntry extends ShowRow {
  guest: string;
  entry: string;
}

export const stores = () => ({ guestEntries: new Map<string, GuestEntry>() });

/** Whether staff have reversed this entry, or its night was broken off. */
export const isUndone = (town: Town, entry: string): boolean => {
  const record = town.participation.get(entry);
  return record !== undefined && (['reversed', 'rejected'].includes(record.status) || isBrokenOff(town, record));
};

/** The entry of a guest who is in. A reversed one does not count, so that its guest can still come. */
export const guestEntryOf = (town: Town, show: string, id: string): string | undefined =>
  rowsOn(town.guestEntries, show).find(({ guest, entry }) => guest === id && !isUndone(town, entry))?.entry;

export const markGuest = (town: Town, show: string, guest: string, entry: string): void =>
  void saveRow(town.guestEntries, show, undefined, { guest, entry });

/** The guests that the door lists. Those of an act that left the lineup are on it only if they are already in. */
export const guestsAtDoor = (town: Town, show: string): DayGuest[] => {
  const listing = town.shows.get(show);
  const isWithout = (band: string) => band && band !== promoterGuest && listing && isOut(town, listing, band);
  return guestsOf(town, show)
    .filter(({ value }) => value.first || value.last)
    .map(({ id, value: { first = '', last = '', band = '' } }) => ({
      id,
      first,
      last,
      band,
      admitted: guestEntryOf(town, show, id) !== undefined,
    }))
    .filter(({ band, admitted }) => admitted || !isWithout(band));
};

/** The time of an admission. It may be sent later by a tab that had no connection. */
const admittedAt = ({ town, show }: Acting, said: unknown): number => {
  const at = doneAt(town.clock, said);
  if (!isShowDay(town, show, at)) refuse(409, 'The door is open on the day of the show only.');
  return at;
};

const creditOf = (town: Town, entry: string): string =>
  town.participation.get(entry)?.status === 'reversed' ? 'reversed' : 'accepted';

/** The caller checks the right to work this door. */
export const admitGuest = (acting: Acting, guest: string, said?: unknown): DoorAnswer => {
  const { town, account, show } = acting;
  if (guestEntryOf(town, show.id, guest)) return { already: true, creditStatus: 'accepted' };
  const at = admittedAt(acting, said);
  if (!guestsAtDoor(town, show.id).some(({ id }) => id === guest))
    refuse(404, 'This name is no longer on the guestlist.');
  const { record } = admit(town, {
    show: show.id,
    admission: 'comp',
    evidence: 'On the guestlist.',
    by: account.id,
    at,
  });
  markGuest(town, show.id, guest, record.id);
  return { already: false, creditStatus: 'accepted' };
};

export const admitMember = async (acting: Acting, sent: Sent): Promise<DoorAnswer> => {
  const { town, account, show } = acting;
  const operation = text(sent.operationId, 100) || refuse(400, 'Reload the page and record this check-in again.');
  const { entry, alreadyCheckedIn } = await once(town, account, operation, () => {
    const at = admittedAt(acting, sent.at);
    const admission = oneOf(['paid', 'cash', 'free', 'voucher', 'exception'], sent.admission, 'Choose the admission.');
    const evidence = text(sent.evidence, 1000) || refuse(400, 'Say how the admission was verified.');
    const code = text(sent.code, 75).replace(/^[0-9a-f]{64}$/, 'kx:checkin:$&');
    const voucher = admission === 'voucher' && {
      reservation: { id: text(sent.redemptionId, 100), guests: Number(sent.benefitGuests) },
    };
    const admitted = admit(town, { show: show.id, code, admission, evidence, by: account.id, at, ...voucher });
    return { entry: admitted.record.id, alreadyCheckedIn: admitted.alreadyCheckedIn };
  });
  return { alreadyCheckedIn, creditStatus: creditOf(town, entry) };
};
