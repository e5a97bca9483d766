/** Making shifts and changing their terms: offers, open roles, proposals, and another worker for a place. */
import { crewRoleName } from '../../../site/staffing/shared/crew-roles.ts';
import { offerHours } from '../../../site/staffing/shared/shift-rules.ts';
import { type Account, isHere } from '../../account/people.ts';
import { personName, qualifiesOf } from '../../crew/crew-members.ts';
import { checkStillOn } from '../../operations/show-facts.ts';
import { hour } from '../../server/clock.ts';
import { ownedBy, refuse } from '../../server/http.ts';
import { holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { missingSkills } from '../skills.ts';
import { changeShift, isHeld, isLive, isSettled, openProposal, type Shift, tellOfShift } from './shifts.ts';
import type { StoredTerms } from './stored-terms.ts';
import { completeTerms, differencesOf, type Wanted } from './terms.ts';

/** The data for a new shift. The caller must check that `by` may staff the show. */
export interface Offer extends Partial<Pick<Shift, 'id' | 'backups' | 'openToCrew' | 'opening' | 'title'>> {
  show: string;
  /** The worker; without one the place is `needed`. */
  account?: string | undefined;
  terms: Wanted;
  /** The worker applied for this work, so they need no recognition for the role. */
  applied?: boolean;
  /** For work that is done already: it is recorded, and nobody has to answer an offer. */
  worked?: boolean;
}

/** Whether somebody may be asked for a role: by recognition, by door access, or as the show's own lead. */
export const fitsRole = (town: Town, account: Account, show: string, role: string): boolean =>
  role === 'other' ||
  qualifiesOf(town, account).includes(role) ||
  (role === 'door' &&
    account.permissions.some((held) => held.capability === 'checkin') &&
    holds(account, 'checkin', show)) ||
  (role === 'show_lead' && town.productions.get(show)?.lead === account.id);

/** The reason why somebody cannot accept these terms, or empty. */
export const unfitFor = (town: Town, id: string, show: string, terms: StoredTerms, applied = false): string => {
  const account = town.accounts.get(id);
  if (!account || !isHere(account)) return 'Choose a member who can be given work.';
  const name = personName(town, id);
  if (!applied && !fitsRole(town, account, show, terms.role))
    return `${name} is not verified for the role ${crewRoleName(terms.role)}.`;
  const missing = missingSkills(town, id, terms.requirements, terms.date);
  return missing.length ? `${name} has no current verification for: ${missing.join(', ')}.` : '';
};

/** Offers with the same key are duplicates. */
export const offerKey = ({ account, show, terms }: Pick<Shift, 'account' | 'show' | 'terms'>): string =>
  [account, show, terms.role, terms.date, terms.call].join('|');

/** The default deadline for an answer. It ends at the call, or with the work if that has begun. */
export const usualDeadline = (town: Town, { startsAt, endsAt }: StoredTerms): string => {
  const now = town.clock.stamp();
  const latest = town.clock.stamp(offerHours * hour);
  return startsAt <= now ? endsAt : startsAt < latest ? startsAt : latest;
};

/** Checks that these terms can be offered to the worker now, and adds the deadline. */
const askable = (
  town: Town,
  { id, show, applied, worked }: Offer,
  account: string,
  terms: StoredTerms,
): StoredTerms => {
  const now = town.clock.stamp();
  const responseUntil = terms.responseUntil || usualDeadline(town, terms);
  const unfit = unfitFor(town, account, show, terms, applied);
  if (unfit) refuse(400, unfit);
  if (!worked && terms.endsAt <= now) refuse(400, 'This shift would already be over. Check its date and times.');
  if (!worked && responseUntil <= now) refuse(400, 'The response deadline has passed. Choose a later one.');
  if (responseUntil > terms.endsAt) refuse(400, 'The response deadline cannot be after the end of the shift.');
  const key = offerKey({ account, show, terms });
  if (ownedBy(town.shifts, account).some((other) => other.id !== id && isLive(other) && offerKey(other) === key))
    refuse(409, `${personName(town, account)} already has this ${crewRoleName(terms.role)} shift or an offer for it.`);
  return { ...terms, responseUntil };
};

/** A checked shift that is not stored yet, so that a batch can be checked whole before `sendShift` stores any. */
export const draftShift = (town: Town, by: string, offer: Offer): Shift => {
  const { id = `shift-${crypto.randomUUID()}`, show, account, terms: wanted, applied, worked, ...more } = offer;
  checkStillOn(town, show);
  const whole = completeTerms(town, show, wanted);
  const terms = account ? askable(town, offer, account, whole) : { ...whole, responseUntil: '' };
  const [status, at] = [account ? 'offered' : 'needed', town.clock.stamp()] as const;
  return {
    id,
    show,
    account: account || undefined,
    status,
    terms,
    by,
    created: at,
    updated: at,
    revision: 1,
    version: 1,
    lastVersion: 1,
    acceptedVersions: [],
    backups: [],
    ...more,
    history: [{ to: status, at, reason: `${account ? 'Offered' : 'Opened'} by ${personName(town, by)}` }],
  };
};

export const sendShift = (town: Town, shift: Shift): Shift => {
  town.shifts.set(shift.id, shift);
  tellOfShift(town, shift, [shift.account], shift.by, 'New shift offer');
  return shift;
};

/** Offers a shift, opens a place, or keeps a shift that was worked without an offer. */
export const offerShift = (town: Town, by: string, offer: Offer): Shift => {
  const shift = draftShift(town, by, offer);
  if (!offer.worked) return sendShift(town, shift);
  town.shifts.set(shift.id, shift);
  return shift;
};

/** Terms to ask for again: without their deadline, and without a contact who has left since. */
export const termsAnew = (town: Town, { responseUntil, contactId, ...terms }: StoredTerms): Wanted => ({
  ...terms,
  ...(town.accounts.has(contactId) && { contactId }),
});

/** Gives the place of a shift to a new one, with a clean history: what one worker wrote is not for the next. */
export const passOn = (
  town: Town,
  by: string,
  shift: Shift,
  account: string | undefined,
  wanted: Wanted = {},
): Shift => {
  const { show, backups, openToCrew = false, opening, title } = shift;
  const terms = { ...termsAnew(town, shift.terms), ...wanted };
  const others = backups.filter((backup) => backup !== account);
  const origin = { ...(opening && { opening }), ...(title && { title }) };
  const next = draftShift(town, by, { show, account, terms, backups: others, openToCrew, ...origin });
  shift.next = next.id;
  return next;
};

/** Whether the worker already has an open proposal with the same terms. */
const isRepeated = (town: Town, shift: Shift, whole: StoredTerms, { responseUntil }: Wanted): boolean => {
  const waiting = openProposal(town, shift)?.terms;
  if (!waiting) return false;
  return !differencesOf(waiting, { ...whole, responseUntil: responseUntil || waiting.responseUntil }).length;
};

/** The worker's present deadline. Empty, so that there will be a new one, if the work now starts earlier. */
const keptDeadline = (town: Town, shift: Shift, { startsAt }: StoredTerms): string => {
  const { responseUntil = '' } = (shift.status === 'offered' ? shift : openProposal(town, shift))?.terms ?? {};
  return responseUntil <= startsAt ? responseUntil : '';
};

/**
 * Changes the terms of a shift, its worker, or both. Open places and unanswered offers are changed at once, an ended
 * offer is sent again, and accepted work waits for the worker's answer. Returns the shift that now fills the place.
 */
export const reviseShift = (town: Town, by: string, shift: Shift, wanted: Wanted, account = shift.account): Shift => {
  const { id, show, status } = shift;
  if (isSettled(shift)) refuse(409, `This shift is ${status}, so its terms can no longer change.`);
  if (shift.next) refuse(409, 'This place was opened again. Change the shift that took its place.');
  checkStillOn(town, show);
  if (shift.account && account !== shift.account) return readdress(town, by, shift, wanted, account);
  const whole = completeTerms(town, show, wanted, shift.terms);
  if (!account) return changeShift(town, shift, { terms: { ...whole, responseUntil: '' } });
  if (isLive(shift) && !differencesOf(shift.terms, whole).length) return shift;
  if (isRepeated(town, shift, whole, wanted)) return shift;
  const offer = { id, show, terms: wanted, applied: account === shift.account && whole.role === shift.terms.role };
  const responseUntil = wanted.responseUntil ?? keptDeadline(town, shift, whole);
  const terms = askable(town, offer, account, { ...whole, responseUntil });
  const version = status === 'needed' ? shift.version : ++shift.lastVersion;
  if (isHeld(shift)) changeShift(town, shift, { pending: { version, terms } });
  else
    changeShift(town, shift, { status: 'offered', account, terms, version, by }, `Offered by ${personName(town, by)}`);
  const news = status === 'offered' ? 'Shift offer updated' : 'New shift offer';
  tellOfShift(town, shift, [account], by, shift.pending ? 'New terms to review' : news);
  return shift;
};

const readdress = (town: Town, by: string, shift: Shift, wanted: Wanted, account: string | undefined): Shift => {
  if (isHeld(shift))
    refuse(
      409,
      `${personName(town, shift.account)} has accepted this shift. Cancel it or approve a replacement first.`,
    );
  const next = passOn(town, by, shift, account || undefined, wanted);
  const cancelReason = 'The offer was withdrawn.';
  if (shift.status !== 'offered') changeShift(town, shift);
  else {
    changeShift(town, shift, { status: 'cancelled', cancelReason, pending: undefined }, cancelReason);
    tellOfShift(town, shift, [shift.account], by, 'Shift offer withdrawn');
  }
  return sendShift(town, next);
};
