/** Admits somebody to a show. Every door uses this, so that one call writes everything that follows. */
import { showDisrupted } from '../../../site/shows/shared/show-order.ts';
import { refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { redeem } from '../benefits/reservations.ts';
import { codeAtDoor, type StoredCode } from './checkin-codes.ts';
import { addEvidence, type Evidence, entryTonight } from './ledger.ts';

export interface Admission {
  show: string;
  /** The member, unless a code or a reservation names them. With none of the three the entry is anonymous. */
  account?: string | undefined;
  /** The text of a check-in QR, or its seven digits; or a code that this door has already found valid. */
  code?: string | StoredCode;
  /** A benefit that pays for the entry, and how many guests came with its holder. */
  reservation?: { id: string; guests: number };
  /** `paid`, `cash`, `comp`, `free`, `voucher`… */
  admission: string;
  evidence?: string;
  /** The account that works the door. */
  by?: string | undefined;
  /** The instant at which they came in, when that is not now. */
  at?: number;
}

export interface Admitted {
  record: Evidence;
  /** A re-entry: the record is the earlier one, and nothing was added. */
  alreadyCheckedIn: boolean;
  /** Ids of the sealed stickers that it earned. */
  stickers: string[];
}

/** The caller has checked the right to work this door, and that this is not a repeat. A refusal writes nothing. */
export const admit = (
  town: Town,
  { show, reservation, admission, evidence = '', by, at, ...who }: Admission,
): Admitted => {
  if (showDisrupted(town.shows.get(show) ?? refuse(404, 'This show is no longer available.')))
    refuse(409, 'This show was called off. Nobody can be admitted.');
  const code = typeof who.code === 'string' ? codeAtDoor(town, who.code, show) : who.code;
  const held = reservation && (town.reservations.get(reservation.id) ?? refuse(404, 'This reservation was not found.'));
  const named = new Set([who.account, code?.account, held?.account].filter(Boolean));
  if (named.size > 1) refuse(409, 'This belongs to another member.');
  if (held?.show && held.show !== show) refuse(409, 'This reservation is for another show.');
  if (held) redeem(town, held, { guests: reservation.guests, by, reason: evidence || 'Admitted at the door.' });

  const [account] = named;
  const earlier = account && entryTonight(town, account, show);
  const alreadyCheckedIn = Boolean(earlier);
  if (code) code.used = { show, alreadyCheckedIn };
  const party = reservation?.guests ? { guests: reservation.guests } : {};
  if (earlier) return { record: Object.assign(earlier, party), alreadyCheckedIn, stickers: [] };
  const source = code
    ? 'Check-in code at the door'
    : held
      ? 'Benefit redeemed at the door'
      : 'Admission confirmed by staff';
  const entry = { type: 'verified_entry', status: 'accepted', account, show, source, admission, evidence, by } as const;
  const observed = at === undefined ? {} : { observedAt: new Date(at).toISOString() };
  return { ...addEvidence(town, { ...entry, ...party, ...observed }), alreadyCheckedIn };
};
