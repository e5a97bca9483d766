/** Offers to artists: one for each band and show. The confirmed primary ones are the show's confirmed lineup. */
import { rosterNameKey } from '../../site/booking/shared/roster-names.ts';
import type { OfferTerms, OfferVersion } from '../../site/records/booking-records.ts';
import type { OfferData, OfferRecord, OfferStatus } from '../../site/records/operations-records.ts';
import type { OfferAnswer } from '../../site/records/role-records.ts';
import type { NewRosterBand } from '../../site/records/roster-records.ts';
import type { Day } from '../../site/records/show-records.ts';
import { askStaff } from '../operations/desk-news.ts';
import { checkStillOn } from '../operations/show-facts.ts';
import { lineupNames, setLineup } from '../production/guide/lineup.ts';
import { changeProduction, type ShowAtWork } from '../production/productions.ts';
import {
  type Attached,
  attach,
  changeRow,
  fieldsFrom,
  fileFrom,
  read,
  rowsOn,
  type Sent,
  type ShowRow,
  saveRow,
} from '../server/desk-records.ts';
import { refuse, text } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { recordEdit } from '../shows/show-edits.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { gapOf } from './gaps.ts';
import { deskTerms, guaranteeOf } from './offer-terms.ts';
import { createRosterBand, newBandFrom, rosterArtistOf } from './roster.ts';

export interface StoredVersion extends OfferVersion {
  /** The show date that the terms were recorded for, if any, and whether an administrator has approved them since. */
  date?: string;
  approved?: boolean;
  /** The show's date when these terms were added. */
  showDate?: Day;
  /** Recorded while the band had other terms to answer. It sees these once they are approved. */
  unsent?: boolean;
  /** An amendment that the band declined, or terms that were not sent before it agreed to others. */
  declined?: boolean;
}

export interface Offer extends ShowRow, Omit<OfferData, 'guarantee'> {
  guarantee: number | null;
  confirmation?: Attached | undefined;
  /** The oldest first. */
  history: { status: OfferStatus; guarantee: number | null; by: string; at: string }[];
  /** The answers of the band's people and production's replies, the oldest first. */
  answers?: { action: OfferAnswer | 'reply'; note: string; by: string; at: string }[];
  /** Production's draft, until it is sent. `approval.of` is a digest of the terms, the date and the venue. */
  draft?: { terms: OfferTerms; review?: string; approval?: { of: string; by: string; at: string } } | undefined;
  /** Every set of terms from either side, the oldest first. */
  versions?: StoredVersion[];
  pendingVersionId?: string | undefined;
  acceptedVersionId?: string | undefined;
  /** The instant at which exact terms lapse. */
  respondBy?: string | undefined;
  /** The act's place in the running order, for as long as the public bill does not name the act. */
  place?: number;
}

export const stores = () => ({ offers: new Map<string, Offer>() });

type Deadline = Pick<Offer, 'expires' | 'respondBy'>;

const hasLapsed = ({ clock }: Town, { expires, respondBy }: Deadline): boolean =>
  respondBy ? respondBy <= clock.stamp() : Boolean(expires) && expires < clock.day();

/** An offer that nobody answered lapses at its deadline, or after its last day. */
export const offerState = (town: Town, offer: Deadline & Pick<Offer, 'status'>) =>
  offer.status === 'offered' && hasLapsed(town, offer) ? 'expired' : offer.status;

export const versionOf = ({ versions = [] }: Offer, id: string | undefined): StoredVersion | undefined =>
  versions.find((version) => version.id === id);

/** The version that waits for the band: of the offer, or of an amendment once it is confirmed. */
export const pendingOf = (town: Town, offer: Offer): StoredVersion | undefined =>
  hasLapsed(town, offer) ? undefined : versionOf(offer, offer.pendingVersionId);

/** Adds a version that the band must answer. A counterproposal of the band waits for production instead. */
export const addVersion = (
  town: Town,
  offer: Offer,
  direction: OfferVersion['direction'],
  terms: OfferTerms,
  date = '',
): StoredVersion => {
  const id = crypto.randomUUID();
  const versions = offer.versions ?? [];
  const at = town.clock.stamp();
  const showDate = town.shows.get(offer.show)?.date ?? '';
  const version = { id, number: versions.length + 1, direction, at, terms, showDate, ...(date && { date }) };
  offer.versions = [...versions, version];
  offer.pendingVersionId = direction === 'artist_counter' ? undefined : id;
  return version;
};

/** The date for which the band was asked, if the show has moved before it answered. */
export const askedForDay = (town: Town, offer: Offer): string => {
  const { showDate = '' } = pendingOf(town, offer) ?? {};
  return showDate === town.shows.get(offer.show)?.date ? '' : showDate;
};

/** The versions that the band was sent, or has sent itself. */
export const sentVersions = ({ versions = [] }: Offer): StoredVersion[] => versions.filter(({ unsent }) => !unsent);

/** The newest terms, if the band was confirmed before it was sent them. */
export const overtakenTerms = ({ versions = [] }: Offer): StoredVersion | undefined =>
  versions.slice(-1).find(({ unsent, declined }) => unsent && declined);

/** The terms that production sent last. */
export const ownTermsOf = (offer: Offer): OfferTerms | undefined =>
  sentVersions(offer).findLast(({ direction }) => direction !== 'artist_counter')?.terms;

/** The band's counterproposal, while production owes it an answer. */
export const openCounter = (town: Town, offer: Offer): StoredVersion | undefined => {
  if (offer.status !== 'offered' && offer.status !== 'confirmed') return undefined;
  const last = sentVersions(offer).at(-1);
  const isOpen = last?.id !== offer.acceptedVersionId && !pendingOf(town, offer);
  return isOpen && last?.direction === 'artist_counter' ? last : undefined;
};

/** The terms that bind production: the accepted version, else the last one sent with the desk's guarantee. */
export const standingTermsOf = (show: ShowRecord, offer: Offer): OfferTerms => {
  const { status, guarantee } = offer;
  const sent = sentVersions(offer).findLast(
    ({ direction, terms }) =>
      (direction === 'desk_offer' || direction === 'production_offer') && guaranteeOf(terms) === guarantee,
  );
  const accepted = status === 'confirmed' ? versionOf(offer, offer.acceptedVersionId) : undefined;
  return (accepted ?? sent)?.terms ?? deskTerms(show, offer);
};

/** The agreed terms of a confirmed band, also if they were only recorded at the desk. */
export const agreedTermsOf = (show: ShowRecord, offer: Offer): OfferTerms | undefined => {
  const { status, acceptedVersionId, guarantee } = offer;
  return status === 'confirmed' && (acceptedVersionId || guarantee !== null) ? standingTermsOf(show, offer) : undefined;
};

/** Changes for an offer in a new state: no terms are pending or accepted any more. */
export const unanswered = { pendingVersionId: undefined, acceptedVersionId: undefined, respondBy: undefined };

/** Whether the band has exact, approved terms to answer, or has agreed to some. */
const hasExactTerms = (offer: Offer): boolean =>
  Boolean(
    offer.acceptedVersionId ||
      (offer.status === 'offered' && offer.versions?.some(({ direction }) => direction !== 'desk_offer')),
  );

export const isOpenOffer = (town: Town, offer: Offer): boolean =>
  !['declined', 'withdrawn', 'expired'].includes(offerState(town, offer));

/** A band that was renamed is called by its new name. */
export const offerName = (town: Town, { artistId = '', name }: Offer): string => town.bands.get(artistId)?.name ?? name;

export const sameName = (one: string, other: string): boolean => rosterNameKey(one) === rosterNameKey(other);

export const offerTo = (town: Town, show: string, name: string): Offer | undefined =>
  rowsOn(town.offers, show).find((offer) => sameName(offerName(town, offer), name));

/** The bands whose offer for a slot is open or confirmed. */
export const askedBands = (town: Town, show: string, slot: Offer['slot']): string[] =>
  rowsOn(town.offers, show)
    .filter((offer) => offer.slot === slot && isOpenOffer(town, offer))
    .map((offer) => offerName(town, offer));

export const plays = ({ status, slot }: Pick<Offer, 'status' | 'slot'>): boolean =>
  status === 'confirmed' && slot === 'primary';

/** The lineup according to the offers, in the bill's order. An act on the bill that never got an offer stays on it. */
export const confirmedLineup = (town: Town, show: ShowRecord): string[] => {
  const billed = lineupNames(town, show).filter((name) => {
    const offer = offerTo(town, show.id, name);
    // An act on a public bill stays until it has declined, or its offer was withdrawn.
    return !offer || plays(offer) || (show.published && offer.status !== 'declined' && offer.status !== 'withdrawn');
  });
  const placeOf = ({ place = Number.MAX_SAFE_INTEGER }: Offer) => place;
  const unannounced = rowsOn(town.offers, show.id)
    .filter((offer) => plays(offer) && !billed.some((name) => sameName(name, offerName(town, offer))))
    .sort((one, other) => placeOf(one) - placeOf(other));
  for (const offer of unannounced) billed.splice(placeOf(offer), 0, offerName(town, offer));
  return billed;
};

/** Whether an act is neither on the show nor asked to play there. */
export const isOut = (town: Town, show: ShowRecord, name: string): boolean => {
  const offer = offerTo(town, show.id, name);
  return !(offer && isOpenOffer(town, offer)) && !confirmedLineup(town, show).some((act) => sameName(act, name));
};

/** Whether the public bill still names an act that has declined or was withdrawn. */
export const isStillBilled = (town: Town, show: ShowRecord, offer: Offer): boolean =>
  show.published &&
  (offer.status === 'declined' || offer.status === 'withdrawn') &&
  lineupNames(town, show).some((name) => sameName(name, offerName(town, offer)));

/** Whether the show is public, but its bill does not name this confirmed act. */
export const isUnannounced = (town: Town, show: ShowRecord, offer: Offer): boolean =>
  show.published && plays(offer) && !lineupNames(town, show).some((name) => sameName(name, offerName(town, offer)));

/** Whether a band was asked to play and has yet to confirm. */
const isAnyAwaited = (town: Town, show: string): boolean =>
  rowsOn(town.offers, show).some(
    (offer) => offer.slot === 'primary' && offer.status !== 'confirmed' && isOpenOffer(town, offer),
  );

/** Whether the lineup waits for an answer. Once a draft has offers, the other bands on its bill must confirm too. */
export const waitsForBands = (town: Town, show: ShowRecord): boolean =>
  isAnyAwaited(town, show.id) ||
  (!show.published &&
    rowsOn(town.offers, show.id).length > 0 &&
    lineupNames(town, show).some((name) => !offerTo(town, show.id, name)));

/** Updates the plan after a change of the offers. A public bill stays as it is: announcing is a separate step. */
const followOffers = ({ town, account, show, production }: ShowAtWork, label: string): void => {
  const lineup = confirmedLineup(town, show);
  if (!show.published && lineup.join('\n') !== lineupNames(town, show).join('\n'))
    recordEdit(town, show, setLineup(town, show, lineup), account.id);
  const waits = waitsForBands(town, town.shows.get(show.id) ?? show);
  const checks = { ...production.checks, lineup: waits ? 'waiting' : lineup.length ? 'confirmed' : 'needed' } as const;
  changeProduction(town, show.id, account.id, label, { bookingManaged: true, checks });
};

const offerFields = {
  slot: read.choice(['primary', 'backup'], 'Choose a lineup slot.'),
  status: read.choice(['candidate', 'contacted', 'offered', 'confirmed', 'declined', 'withdrawn'], 'Choose a status.'),
  expires: read.day,
  followUp: read.day,
  guarantee: read.cents,
  proof: read.link,
  note: read.text,
};

/** The artist that a form names. A name from the roster means that band. */
const artistFrom = (town: Town, sent: Sent, before?: Offer): Pick<Offer, 'artistId' | 'name'> => {
  if (before?.artistId) return { artistId: before.artistId, name: offerName(town, before) };
  if (sent.newArtist) return { name: newBandFrom(town, sent.newArtist as NewRosterBand).name };
  const name = text(sent.name ?? before?.name, 120);
  const band = sent.artistId
    ? (town.bands.get(text(sent.artistId)) ?? refuse(400, 'This band is no longer on the roster.'))
    : [...town.bands.values()].find((one) => sameName(one.name, name));
  return band ? { artistId: band.id, name: band.name } : { name: name || refuse(400, 'Name the artist.') };
};

/** Checks an offer, and returns the function that stores it: a batch checks all before it stores any. */
export const checkedOffer = (work: ShowAtWork, before: Offer | undefined, sent: Sent) => {
  const { town, account, show, rights } = work;
  if (sent.guarantee && !rights.financial) refuse(403, 'Only the show’s lead and administrators set a guarantee.');
  const fields = fieldsFrom(rights.financial ? sent : { ...sent, guarantee: undefined }, offerFields, before);
  const artist = artistFrom(town, sent, before);
  const playsAlready = !before && confirmedLineup(town, show).some((act) => sameName(act, artist.name));
  const file = fileFrom(sent);
  const conflictChecked = sent.conflictChecked === true;
  const { status, guarantee } = fields;
  const { name } = artist;
  const isNewState = status !== before?.status;
  const isNewOffer =
    status === 'offered' && (isNewState || guarantee !== before?.guarantee || fields.expires !== before.expires);
  if (before && guarantee !== before.guarantee && hasExactTerms(before))
    refuse(400, `${name} has exact terms. Change their pay with a new version in Booking & advance.`);
  if (![undefined, before].includes(offerTo(town, show.id, name))) refuse(409, `${name} is already on this lineup.`);
  if (isNewState && status !== 'declined' && status !== 'withdrawn') checkStillOn(town, show.id);
  if (offerState(town, fields) === 'expired' && (isNewState || fields.expires !== before?.expires))
    refuse(400, `The offer to ${name} would already have expired. Choose a later date.`);
  const gap = gapOf(town, show, artist.artistId);
  if (isNewState && status === 'confirmed' && !playsAlready) {
    if (gap?.days === 0 && !conflictChecked)
      refuse(400, `${name} has another show that day. Confirm in their booking details that they can play both.`);
    if (gap?.status === 'declined') refuse(400, `K.X declined the booking gap of ${name}.`);
  }
  const store = (): Offer => {
    const artistId =
      sent.newArtist && !before ? createRosterBand(town, sent.newArtist as NewRosterBand).id : artist.artistId;
    const step = { status, guarantee, by: account.id, at: town.clock.stamp() };
    const history = [...(before?.history ?? []), ...(isNewState || guarantee !== before?.guarantee ? [step] : [])];
    const confirmation = file ? attach(town, file) : before?.confirmation;
    if (!before && gap?.status === 'pending')
      askStaff(work, `${name} has another show close by`, 'booking', 'operations_lead');
    const keepsPay = before && guarantee === before.guarantee;
    const terms = deskTerms(show, fields, keepsPay ? standingTermsOf(show, before) : undefined);
    // A band that agreed outside the app has accepted the exact terms that it was sent.
    const asked = before && status === 'confirmed' ? versionOf(before, before.pendingVersionId) : undefined;
    const acceptedVersionId = asked?.direction === 'production_offer' ? asked.id : undefined;
    const offer = saveRow(town.offers, show.id, before, {
      ...fields,
      artistId,
      name,
      conflictChecked,
      confirmation,
      history,
    });
    if (isNewState) Object.assign(offer, unanswered, { acceptedVersionId });
    if (isNewState && status === 'confirmed')
      for (const version of offer.versions ?? []) if (version.unsent) version.declined = true;
    const overtaken = overtakenTerms(offer);
    // These terms become a draft, so that they can be sent to the band again.
    if (isNewState && overtaken) offer.draft ??= { terms: overtaken.terms };
    if (isNewOffer) offer.respondBy = undefined;
    if (isNewOffer) addVersion(town, offer, 'desk_offer', terms);
    return offer;
  };
  return { ...artist, isNewState, bytes: file?.bytes.length ?? 0, store };
};

/** Every write to one offer. A field that was not sent keeps its value; a checkbox that was not sent is unchecked. */
export const saveOffer = (work: ShowAtWork, before: Offer | undefined, sent: Sent): Offer => {
  const { isNewState, store } = checkedOffer(work, before, sent);
  const offer = store();
  followOffers(work, isNewState ? `${offer.name}: ${offer.status}` : '');
  return offer;
};

/** Saves a change of exact terms. The caller has checked them. */
export const moveOffer = (work: ShowAtWork, offer: Offer, changes: Partial<Offer>, label: string): void => {
  const { status = offer.status, guarantee = offer.guarantee } = changes;
  if (status !== offer.status || guarantee !== offer.guarantee)
    offer.history.push({ status, guarantee, by: work.account.id, at: work.town.clock.stamp() });
  changeRow(offer, changes);
  followOffers(work, `${offerName(work.town, offer)}: ${label}`);
};

/** Adds all of these artists, or none. */
export const addOffers = (work: ShowAtWork, items: Sent[], localsOnly = false): Offer[] => {
  const { town } = work;
  if (!items.length || items.length > 20) refuse(400, 'Choose from 1 to 20 artists.');
  const checked = items.map((item) => checkedOffer(work, undefined, item));
  for (const [at, { name, artistId = '' }] of checked.entries()) {
    if (checked.slice(0, at).some((other) => sameName(other.name, name))) refuse(400, `${name} is selected twice.`);
    const band = town.bands.get(artistId);
    const isLocal = band ? rosterArtistOf(town, band).local : Object(items[at]?.newArtist).hometown === 'MV';
    if (localsOnly && !isLocal) refuse(400, `${name} is not local. Remove them, or turn off “select locals only”.`);
  }
  if (checked.reduce((sum, { bytes }) => sum + bytes, 0) > 4 * 1_048_576)
    refuse(413, 'Keep confirmation files to 4 MB total when adding artists together.');
  const offers = checked.map(({ store }) => store());
  followOffers(work, `Added to the lineup: ${offers.map(({ name }) => name).join(', ')}`);
  return offers;
};

export const offerRecord = (work: ShowAtWork, offer: Offer): OfferRecord => {
  const { town, show, rights } = work;
  const { id, revision, artistId, slot, status, expires, followUp, proof, conflictChecked, note, confirmation } = offer;
  const guarantee = rights.financial ? (offer.guarantee ?? undefined) : undefined;
  const name = offerName(town, offer);
  const gap = isOpenOffer(town, offer) ? gapOf(town, show, artistId) : undefined;
  return {
    id,
    revision,
    kind: 'offer',
    displayStatus: offerState(town, offer),
    rosterId: artistId,
    data: { artistId, name, slot, status, expires, followUp, guarantee, proof, conflictChecked, note },
    gap,
    confirmation: confirmation && { name: confirmation.name },
  };
};
