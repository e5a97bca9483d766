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
  /** The show date that it was recorded for, where one was named, and whether an administrator approved it since. */
  date?: string;
  approved?: boolean;
  /** The day of the show when these terms were put. */
  showDate?: Day;
  /** Written down while the band had other terms to answer: it reads them once they are approved. */
  unsent?: boolean;
  /** An amendment that the band said no to, or terms that were not sent before it agreed to others. */
  declined?: boolean;
}

export interface Offer extends ShowRow, Omit<OfferData, 'guarantee'> {
  guarantee: number | null;
  confirmation?: Attached | undefined;
  /** The oldest first. */
  history: { status: OfferStatus; guarantee: number | null; by: string; at: string }[];
  /** What the band's people said and production replied, the oldest first. */
  answers?: { action: OfferAnswer | 'reply'; note: string; by: string; at: string }[];
  /** Production's own, until it is sent. An approval is `of` the terms, the date and the venue. */
  draft?: { terms: OfferTerms; review?: string; approval?: { of: string; by: string; at: string } } | undefined;
  /** Every set of terms that either side put to the other, the oldest first. */
  versions?: StoredVersion[];
  pendingVersionId?: string | undefined;
  acceptedVersionId?: string | undefined;
  /** The instant at which exact terms lapse. */
  respondBy?: string | undefined;
  /** Its place in the running order, for as long as the public bill does not name it. */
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

/** The band's own counterproposal waits for production, and ends what it answers. */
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

/** The day that the band was asked for, where the show has moved since and it has yet to answer. */
export const askedForDay = (town: Town, offer: Offer): string => {
  const { showDate = '' } = pendingOf(town, offer) ?? {};
  return showDate === town.shows.get(offer.show)?.date ? '' : showDate;
};

/** What the band has been sent, or has sent itself. */
export const sentVersions = ({ versions = [] }: Offer): StoredVersion[] => versions.filter(({ unsent }) => !unsent);

/** The newest terms, where the band was confirmed before they had reached it. */
export const overtakenTerms = ({ versions = [] }: Offer): StoredVersion | undefined =>
  versions.slice(-1).find(({ unsent, declined }) => unsent && declined);

/** The terms that production sent last. */
export const ownTermsOf = (offer: Offer): OfferTerms | undefined =>
  sentVersions(offer).findLast(({ direction }) => direction !== 'artist_counter')?.terms;

/** The band's counterproposal, while production owes it an answer. */
export const openCounter = (town: Town, offer: Offer): StoredVersion | undefined => {
  const last = sentVersions(offer).at(-1);
  const isOpen = last?.id !== offer.acceptedVersionId && !pendingOf(town, offer);
  return isOpen && last?.direction === 'artist_counter' ? last : undefined;
};

/** What production stands by: the accepted version, else the last that it sent for the guarantee on the desk. */
export const standingTermsOf = (show: ShowRecord, offer: Offer): OfferTerms => {
  const { status, guarantee } = offer;
  const sent = sentVersions(offer).findLast(
    ({ direction, terms }) =>
      (direction === 'desk_offer' || direction === 'production_offer') && guaranteeOf(terms) === guarantee,
  );
  const accepted = status === 'confirmed' ? versionOf(offer, offer.acceptedVersionId) : undefined;
  return (accepted ?? sent)?.terms ?? deskTerms(show, offer);
};

/** What a confirmed band plays for, also where that was only recorded on the desk. */
export const agreedTermsOf = (show: ShowRecord, offer: Offer): OfferTerms | undefined => {
  const { status, acceptedVersionId, guarantee } = offer;
  return status === 'confirmed' && (acceptedVersionId || guarantee !== null) ? standingTermsOf(show, offer) : undefined;
};

/** An offer in a new state neither waits for an answer nor is agreed, unless that is said again. */
export const unanswered = { pendingVersionId: undefined, acceptedVersionId: undefined, respondBy: undefined };

/** Terms that were written out and approved wait for the band, or are agreed. */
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

/** The bill as booking has it, in the bill's order. A band that stood on it before any offer was made to it stays. */
export const confirmedLineup = (town: Town, show: ShowRecord): string[] => {
  const billed = lineupNames(town, show).filter((name) => {
    const offer = offerTo(town, show.id, name);
    // What the public was told stands until the band is out.
    return !offer || plays(offer) || (show.published && offer.status !== 'declined' && offer.status !== 'withdrawn');
  });
  const placeOf = ({ place = Number.MAX_SAFE_INTEGER }: Offer) => place;
  const unannounced = rowsOn(town.offers, show.id)
    .filter((offer) => plays(offer) && !billed.some((name) => sameName(name, offerName(town, offer))))
    .sort((one, other) => placeOf(one) - placeOf(other));
  for (const offer of unannounced) billed.splice(placeOf(offer), 0, offerName(town, offer));
  return billed;
};

/** An act that has no place on the show and is not asked for one. */
export const isOut = (town: Town, show: ShowRecord, name: string): boolean => {
  const offer = offerTo(town, show.id, name);
  return !(offer && isOpenOffer(town, offer)) && !confirmedLineup(town, show).some((act) => sameName(act, name));
};

/** The public bill still names an act that is out. */
export const isStillBilled = (town: Town, show: ShowRecord, offer: Offer): boolean =>
  show.published &&
  (offer.status === 'declined' || offer.status === 'withdrawn') &&
  lineupNames(town, show).some((name) => sameName(name, offerName(town, offer)));

/** The show is public, and its bill does not name an act that is confirmed. */
export const isUnannounced = (town: Town, show: ShowRecord, offer: Offer): boolean =>
  show.published && plays(offer) && !lineupNames(town, show).some((name) => sameName(name, offerName(town, offer)));

/** A band was asked to play and has yet to confirm. */
const isAnyAwaited = (town: Town, show: string): boolean =>
  rowsOn(town.offers, show).some(
    (offer) => offer.slot === 'primary' && offer.status !== 'confirmed' && isOpenOffer(town, offer),
  );

/** Once booking has begun, the bands that a draft's bill only wishes for have to confirm as well. */
export const waitsForBands = (town: Town, show: ShowRecord): boolean =>
  isAnyAwaited(town, show.id) ||
  (!show.published &&
    rowsOn(town.offers, show.id).length > 0 &&
    lineupNames(town, show).some((name) => !offerTo(town, show.id, name)));

/** The plan follows the offers. Of a published show, this leaves the bill alone: what the public reads is its own step. */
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

/** Whom a form means. A name that the roster knows is that band. */
const artistFrom = (town: Town, sent: Sent, before?: Offer): Pick<Offer, 'artistId' | 'name'> => {
  if (before?.artistId) return { artistId: before.artistId, name: offerName(town, before) };
  if (sent.newArtist) return { name: newBandFrom(town, sent.newArtist as NewRosterBand).name };
  const name = text(sent.name ?? before?.name, 120);
  const band = sent.artistId
    ? (town.bands.get(text(sent.artistId)) ?? refuse(400, 'This band is no longer on the roster.'))
    : [...town.bands.values()].find((one) => sameName(one.name, name));
  return band ? { artistId: band.id, name: band.name } : { name: name || refuse(400, 'Name the artist.') };
};

/** Checks an offer, and answers the function that stores it: a batch checks all before it stores any. */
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
    // A band that says yes outside the app says it to the exact terms that it was sent.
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
    // As a draft they can be put to the band again.
    if (isNewState && overtaken) offer.draft ??= { terms: overtaken.terms };
    if (isNewOffer) offer.respondBy = undefined;
    if (isNewOffer) addVersion(town, offer, 'desk_offer', terms);
    return offer;
  };
  return { ...artist, isNewState, bytes: file?.bytes.length ?? 0, store };
};

/** Every write to one offer. A field that was not sent keeps its value; a box that was not sent is unticked. */
export const saveOffer = (work: ShowAtWork, before: Offer | undefined, sent: Sent): Offer => {
  const { isNewState, store } = checkedOffer(work, before, sent);
  const offer = store();
  followOffers(work, isNewState ? `${offer.name}: ${offer.status}` : '');
  return offer;
};

/** The write of exact terms, which have been checked by then. */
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
