/**
 * Ambassador offers and the applications for them. The access that an application gives is a reservation of a benefit.
 */
import { path } from '../../../site/kit/answers.ts';
import { httpsAddress } from '../../../site/kit/outside-link.ts';
import { counted } from '../../../site/kit/words.ts';
import { typedCents } from '../../../site/money/shared/payout-terms.ts';
import type {
  AmbassadorApplication,
  AmbassadorOffer,
  AmbassadorSubmission,
  ShowFacts,
} from '../../../site/records/ambassador-records.ts';
import { showDisrupted } from '../../../site/shows/shared/show-order.ts';
import { type Account, isHere } from '../../account/people.ts';
import { endOf } from '../../book/benefits/deadlines.ts';
import type { StoredBenefit } from '../../book/benefits/definitions.ts';
import { isAhead, remainingOf } from '../../book/benefits/offers.ts';
import { tell } from '../../posts/notices.ts';
import { showAtWork } from '../../production/productions.ts';
import { oneOf, refuse, text, texts } from '../../server/http.ts';
import { runsShow } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';

type Terms = 'id' | 'title' | 'deadline' | 'expectations' | 'approvedDetails' | 'detailsApprovedAt' | 'arrival';
type Pay = 'compensation' | 'payout' | 'compensationTerms';

export interface Offer extends Pick<AmbassadorOffer, Terms | Pay | 'assets' | 'publicAdvocacy' | 'revision'> {
  show: string;
  /** The id of the benefit that pays for the access. */
  reward: string;
  /**
   * Counts people, not applications: a member with a guest uses two places.
   */
  capacity: number;
  plusOne: boolean;
  /**
   * Stays false when the offer has no guest place, whatever the form said.
   */
  guestNameRequired: boolean;
  reviewer: string;
  contact: string;
  /** Account ids. An empty list means all members. */
  invitees: string[];
  /**
   * An HTTPS address, or empty when there is none.
   */
  referral: string;
  /** A copy of the show's facts from when the details were approved, to notice later changes. */
  factsThen: ShowFacts;
}

export interface Submission extends Omit<AmbassadorSubmission, 'files' | 'reviewer'> {
  /** `unsent` until the submission is sent with the file. */
  files: { id: string; name: string; unsent?: boolean }[];
  /**
   * The account that gave the latest decision; missing until the first one.
   */
  reviewer?: string;
}

type Said = 'id' | 'state' | 'stateReason' | 'revision' | 'guests' | 'visibilityChoice' | 'identity' | 'history';

export interface Application extends Pick<AmbassadorApplication, Said> {
  offer: string;
  account: string;
  /**
   * Set on approval and kept after a cancellation, so the access can still be looked up.
   */
  reservation?: string;
  submission?: Submission;
  /** The participation record of accepted work. */
  credit?: string;
}

/**
 * Unchecked form values. Whatever is taken from here must first pass through a helper such as
 * `text` or a strict comparison.
 */
export type Sent = Record<string, unknown>;

/**
 * Creates new maps on each call, so two towns do not share their offers.
 */
export const stores = () => ({
  ambassadorOffers: new Map<string, Offer>(),
  ambassadorApplications: new Map<string, Application>(),
});

export const offerHref = ({ id }: Pick<Offer, 'id'>): string => path`#/work/ambassador/offer/${id}`;

/**
 * Includes denied and cancelled applications; callers that need active ones must filter.
 */
export const applicationsTo = (town: Town, offer: Offer): Application[] =>
  [...town.ambassadorApplications.values()].filter((application) => application.offer === offer.id);

/**
 * One result is enough, since `canRequest` refuses a second application by the same account.
 */
export const applicationOf = (town: Town, offer: Offer, account: string): Application | undefined =>
  applicationsTo(town, offer).find((application) => application.account === account);

export const isActive = ({ state }: Application): boolean => state !== 'denied' && state !== 'cancelled';

/**
 * The deadline itself already counts as expired, which matches `publishOffer` asking for one later
 * than now.
 */
export const isExpired = (town: Town, { deadline }: Offer): boolean => Date.parse(deadline) <= town.clock.now();

/** Whether a show is public, still to come and not called off. */
export const isOn = (town: Town, show: ShowRecord | undefined): boolean =>
  Boolean(show && isAhead(town, show) && !showDisrupted(show));

export const isOfferedTo = ({ invitees }: Offer, account: string): boolean =>
  !invitees.length || invitees.includes(account);

/**
 * A denied or cancelled application still counts as one, so a member cannot request the same offer
 * again.
 */
export const canRequest = (town: Town, offer: Offer, account: string): boolean =>
  isOfferedTo(offer, account) &&
  !isExpired(town, offer) &&
  isOn(town, town.shows.get(offer.show)) &&
  !applicationOf(town, offer, account);

/** An offer. Refuses members who may not see it, as if it did not exist. */
export const offerFor = (town: Town, account: Account, id: string): Offer => {
  const offer = town.ambassadorOffers.get(id);
  // Managers of the show can open an offer without an invitation, but `canRequest` still demands
  // one before they may apply.
  return offer && (isOfferedTo(offer, account.id) || runsShow(town, account, offer.show))
    ? offer
    : refuse(404, 'This offer is not available to your account.');
};

/**
 * A private address leaves the venue empty, so it reaches neither these facts nor the copy in
 * `factsThen`.
 */
export const factsOf = ({ title, date, venue = '', addressPrivate, description = '' }: ShowRecord): ShowFacts => ({
  title,
  date,
  venue: addressPrivate ? '' : venue,
  // Plain text has no bold.
  description: description.replaceAll('**', ''),
});

/** Whether a benefit can pay for admission: somebody is responsible for it, and it has not expired. */
export const fundsAdmission = (town: Town, { definition }: StoredBenefit): boolean =>
  definition.type === 'admission' &&
  Boolean(definition.benefit.fulfillmentOwnerId) &&
  endOf(definition.expires) > town.clock.now();

/**
 * An empty text is falsy and so leads to the refusal; otherwise the result is the text itself.
 */
export const requiredText = (value: unknown, what: string, longest: number): string =>
  text(value, longest) || refuse(400, `Enter ${what}.`);

const assetFrom = (sent: unknown): Offer['assets'][number] => {
  // `Object` turns null or a plain value into an object, so a malformed asset is refused below
  // instead of failing here.
  const { name, url } = Object(sent) as Sent;
  const address = text(url, 2000);
  // Besides HTTPS, accepts '#/work' and '/files/a.png'. It refuses '//host' and '/\host', which
  // browsers take for another site, and any space or backslash further on.
  const isFit = httpsAddress(address) || /^(?:#\/|\/(?![/\\]))[^\s\\]*$/.test(address);
  if (!isFit) refuse(400, 'Use an HTTPS or same-site link for each approved asset.');
  return { name: requiredText(name, 'a name for each approved asset', 200), url: address };
};

/**
 * Checks the form against the show and the benefit, then stores the offer and notifies those
 * invited. Even the fields inside the object literal can refuse, and since storing comes after it,
 * a refused form leaves nothing behind.
 */
export const publishOffer = (town: Town, by: Account, sent: Sent, id: string = crypto.randomUUID()): Offer => {
  const { show } = showAtWork(town, by, text(sent.eventId) || refuse(400, 'Choose a show.'), 'manage');
  if (!isOn(town, show)) refuse(400, 'Choose a published show that is still to come.');
  const reward = town.benefits.get(text(sent.rewardId));
  if (!reward || !fundsAdmission(town, reward) || !reward.definition.eventIds.includes(show.id))
    return refuse(400, 'Choose a funded benefit that covers this show.');
  // The form sends text: '2' becomes 2, an empty field 0 and other words NaN. The last two fail
  // the check for a whole place.
  const capacity = Number(sent.capacity);
  // A comparison only: no reservation is made here, which is why `approve` asks again what is
  // left.
  const left = remainingOf(town, reward);
  if (!Number.isInteger(capacity) || capacity < 1) refuse(400, 'Reserve at least one whole place.');
  if (capacity > left) refuse(400, `This benefit has only ${counted(left, 'unallocated place')}.`);
  const plusOne = sent.plusOne === true;
  if (plusOne && !reward.definition.benefit.plusOne) refuse(400, 'The selected benefit does not fund a guest.');
  const deadline = Date.parse(text(sent.deadline));
  // Written as a negated comparison because an unreadable date gives NaN. `deadline <= now` would
  // be false for it and let it pass.
  if (!(deadline > town.clock.now())) refuse(400, 'Choose a deadline in the future.');
  if (deadline > endOf(show.date)) refuse(400, 'The deadline cannot be after the day of the show.');
  const compensation = oneOf(['benefit', 'unpaid', 'paid'], sent.compensation, 'Choose the compensation.');
  // A rate of zero is refused like an unreadable one. For the other kinds of compensation the
  // payout is 0, whatever rate was sent.
  const payout =
    compensation === 'paid' ? typedCents(sent.rate) || refuse(400, 'Enter the flat pay like 1200 or 1200.50.') : 0;
  // Shared by the reviewer, the contact and the invitees: the account must exist and still be
  // here.
  const person = (value: unknown, refusal: string): Account => {
    const account = town.accounts.get(text(value));
    return account && isHere(account) ? account : refuse(400, refusal);
  };
  const reviewer = person(sent.reviewerId, 'Choose the reviewer.');
  // Matters later too: `reviewersOf` turns to the show's producers once this person no longer
  // manages the show.
  if (!runsShow(town, reviewer, show.id)) refuse(400, 'The reviewer must be somebody who manages this show.');
  const referral = text(sent.referral, 2000);
  if (referral && !httpsAddress(referral)) refuse(400, 'Use an HTTPS address for the tracking link.');
  if (sent.approvedFacts !== true) refuse(400, 'Confirm that u reviewed the show facts and the artwork.');

  const offer: Offer = {
    id,
    capacity,
    plusOne,
    compensation,
    payout,
    referral,
    revision: 1,
    show: show.id,
    reward: reward.id,
    reviewer: reviewer.id,
    title: requiredText(sent.title, 'the offer title', 150),
    guestNameRequired: plusOne && sent.guestNameRequired === true,
    deadline: new Date(deadline).toISOString(),
    expectations: requiredText(sent.expectations, 'the exact deliverables', 3000),
    approvedDetails: requiredText(sent.facts, 'the approved show details', 3000),
    detailsApprovedAt: town.clock.stamp(),
    factsThen: factsOf(show),
    arrival: requiredText(sent.arrival, 'the arrival instructions', 1800),
    assets: (Array.isArray(sent.assets) ? sent.assets : []).map(assetFrom),
    compensationTerms: requiredText(sent.compensationTerms, 'the exact benefit or pay terms', 1500),
    contact: person(sent.contactId, 'Choose the contact.').id,
    invitees: [...new Set(texts(sent.invitees))].map(
      (one) => person(one, 'One of the invited members is no longer here.').id,
    ),
    publicAdvocacy: sent.publicAdvocacy === true,
  };
  // Stored before the notices go out, so that their link leads to an existing offer.
  town.ambassadorOffers.set(id, offer);
  // An offer to all members has no invitees and therefore notifies nobody. Duplicates were removed
  // above, so nobody is told twice.
  for (const account of offer.invitees)
    tell(town, {
      account,
      actor: by.id,
      kind: 'work',
      text: `Ambassador invitation: ${offer.title}`,
      href: offerHref(offer),
    });
  return offer;
};
