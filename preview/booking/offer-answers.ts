/** A band's side of an offer: who may read it, and its answers. Every screen's answer goes through `plannedAnswer`. */
import { notAgreed, notRecorded, termLines } from '../../site/booking/shared/offer-terms.ts';
import { path } from '../../site/kit/answers.ts';
import { dayLabel } from '../../site/kit/time/labels.ts';
import { sceneZone } from '../../site/kit/time/scene-clock.ts';
import type { ArtistRights, OfferAnswer, OfferedShow } from '../../site/records/role-records.ts';
import type { Account } from '../account/people.ts';
import { type Acting, tellPeople } from '../operations/desk-news.ts';
import { checkStillOn } from '../operations/show-facts.ts';
import { teamIds } from '../pages/advances.ts';
import { producersOf, productionOf } from '../production/productions.ts';
import type { Sent } from '../server/desk-records.ts';
import { keyOf, oneOf, refuse, text } from '../server/http.ts';
import { pageRights, showRights } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { isOff } from '../staffing/shifts/shifts.ts';
import { gapOf } from './gaps.ts';
import { checkPay, guaranteeOf, inWords, termsFrom } from './offer-terms.ts';
import {
  addVersion,
  checkedOffer,
  moveOffer,
  type Offer,
  offerName,
  offerState,
  openCounter,
  overtakenTerms,
  ownTermsOf,
  pendingOf,
  type StoredVersion,
  saveOffer,
  sentVersions,
  standingTermsOf,
} from './offers.ts';

/**
 * Decides who on a band's team may read or answer an offer, words its terms for them, and turns
 * their answer into a change of the offer. Rights derive from the account's booking grants for the
 * band, and notices of terms go to the delegates with the right to read. An answer takes two
 * steps: `plannedAnswer` makes the checks and returns the warning, then its `apply` writes and
 * tells the producers. Both rest on the version that `pendingOf` finds, so nothing can be answered
 * after the deadline or while a counterproposal is open. A pending version on a confirmed offer is
 * an amendment.
 */
export const offerHref = ({ show, id }: Offer): string => path`#/work/booking/${show}/offer/${id}`;

/**
 * Without the `booking` page right the list is empty, whatever the membership says. Actions
 * outside `organization.booking.` are dropped, because `artistRights` takes any entry here as
 * permission to read.
 */
export const bookingGrants = (town: Town, account: Account, band: string): string[] =>
  pageRights(town, account, `artist:${band}`).booking
    ? (town.memberships.get(keyOf(account.id, `artist:${band}`))?.actions ?? []).filter((action) =>
        action.startsWith('organization.booking.'),
      )
    : [];

/** Any booking grant reads the offers; only `respond` accepts or declines them. */
export const artistRights = (town: Town, account: Account, band: string): ArtistRights => {
  const grants = bookingGrants(town, account, band);
  return {
    read: grants.length > 0,
    member: pageRights(town, account, `artist:${band}`).member,
    advance: grants.includes('organization.booking.advance'),
    respond: grants.includes('organization.booking.respond'),
  };
};

/**
 * Rights are worked out anew at each call, so a withdrawn grant counts at once. A team id without
 * an account is left out.
 */
export const delegatesOf = (town: Town, { artistId = '' }: Offer, right: 'read' | 'respond'): string[] =>
  teamIds(town, artistId).filter((id) => {
    const account = town.accounts.get(id);
    return account && artistRights(town, account, artistId)[right];
  });

/** Whether somebody on the band's team may answer here. */
export const answersHere = (town: Town, offer: Offer): boolean => delegatesOf(town, offer, 'respond').length > 0;

/**
 * Readers are told too, not just those who can respond.
 */
export const tellDelegates = (acting: Acting, offer: Offer, news: string, more = {}): void =>
  tellPeople(acting, delegatesOf(acting.town, offer, 'read'), news, offerHref(offer), more);

/**
 * The offers that were sent to the band, the waiting ones first. One that is a candidate again is internal, so it is
 * left out.
 */
export const sentOffersTo = (town: Town, band: string): Offer[] =>
  [...town.offers.values()]
    .filter(
      ({ artistId, show, status }) =>
        artistId === band && town.shows.has(show) && !['candidate', 'contacted'].includes(status),
    )
    .filter((offer) => sentVersions(offer).length)
    .reverse()
    .sort((one, other) => Number(awaitsAnswer(town, other)) - Number(awaitsAnswer(town, one)));

/**
 * Also true for an amendment of a confirmed offer. It turns false once the deadline passes, even
 * though `pendingVersionId` is still set.
 */
export const awaitsAnswer = (town: Town, offer: Offer): boolean => Boolean(pendingOf(town, offer));

/**
 * These must equal the labels from `termLines`. A change in another term is not named in the news.
 */
const headlines = ['Guarantee', 'Split', 'Deposit', 'Set length'];

const isSaid = (value: string): boolean => value !== '' && value !== notAgreed && value !== notRecorded;

/** The pending terms that have changed since either side last sent any, in words. */
const newsIn = (offer: Offer, { id, terms }: StoredVersion): string => {
  // Skips unsent versions, because the band never saw those terms and cannot compare with them.
  const previous = sentVersions(offer).findLast((version) => version.id !== id);
  // Without an earlier version the map is empty, so each headline that has a value counts as new.
  const before = new Map(previous && termLines(previous.terms));
  // The deadline is ignored, so a reply that grants a counterproposal with a later deadline still
  // counts as the same terms.
  const isSame = ([label, value]: [string, string]) => before.get(label) === value || label === 'Response deadline';
  if (previous?.direction === 'artist_counter' && termLines(terms).every(isSame)) return 'with the terms u asked for';
  // If the guarantee line goes from “$300” to “$400”, this gives “Guarantee $300 → $400”. If it
  // was not agreed before, `isSaid` drops that half and leaves “Guarantee $400”.
  return termLines(terms)
    .filter((line) => headlines.includes(line[0]) && !isSame(line))
    .map(([label, value]) => [label, [before.get(label) ?? '', value].filter(isSaid).join(' → ')] as const)
    .filter(([, value]) => value)
    .map((line) => line.join(' '))
    .join(', ');
};

/** Notifies the band's people that terms wait for their answer, and what is new in them. */
export const tellAsked = (acting: Acting, offer: Offer): void => {
  const asked = pendingOf(acting.town, offer);
  if (!asked) return;
  const kind = offer.status === 'confirmed' ? 'an amendment' : 'an offer';
  const news = newsIn(offer, asked);
  const text = `${kind} for ${offerName(acting.town, offer)} waits for an answer${news && `: ${news}`}`;
  tellDelegates(acting, offer, text, { note: asked.terms.notes });
};

const showOf = (town: Town, offer: Pick<Offer, 'show'>): ShowRecord =>
  town.shows.get(offer.show) ?? refuse(404, 'This show is no longer available.');

export const offeredShow = (town: Town, offer: Pick<Offer, 'show'>): OfferedShow => {
  const { id, title, date, timeZone = sceneZone, status = 'confirmed' } = showOf(town, offer);
  // A removed production also counts as off, so it is told apart here: `removed` is set and the
  // show keeps its own status instead of reading as cancelled.
  const removed = town.productions.get(id)?.state === 'removed';
  return { title, date, timeZone, removed, status: isOff(town, id) && !removed ? 'cancelled' : status };
};

export const isAmending = (town: Town, offer: Offer): boolean =>
  offer.status === 'confirmed' && awaitsAnswer(town, offer);

/** The terms as the band reads them. The desk's own note stays with the desk. */
export const briefOf = (town: Town, offer: Offer): string => {
  const show = showOf(town, offer);
  const { date, venue } = show;
  // Used when nothing is pending: the agreed terms of a confirmed act, or else what production
  // sent last, never the band's own counterproposal.
  const last = offer.status === 'confirmed' ? standingTermsOf(show, offer) : ownTermsOf(offer);
  const terms = pendingOf(town, offer)?.terms ?? last;
  return [
    ...(isAmending(town, offer) ? ['Proposed, not agreed. What was agreed stands until u accept this.'] : []),
    `${dayLabel(date, { empty: 'Date not set' })} at ${venue || 'a venue that is not set yet'}`,
    `Slot: ${offer.slot}`,
    ...inWords(terms ? termLines(terms) : []),
  ].join('\n');
};

const answers: Record<OfferAnswer, { news: string; warning: string; ofAmendment?: string }> = {
  accept: {
    news: 'accepted the offer',
    warning:
      'Accepting confirms this act for the slot on exactly these terms. It announces nothing and moves no money.',
    ofAmendment: 'Accepting replaces the agreed terms with exactly these. It announces nothing and moves no money.',
  },
  decline: {
    news: 'declined the offer',
    warning: 'Declining ends this offer. Only production can send another.',
    ofAmendment: 'Declining ends this amendment. The act stays confirmed on the terms that were agreed.',
  },
  question: {
    news: 'asks about the offer',
    warning: 'A question accepts nothing. The offer and its deadline stay as they are.',
  },
  counter: {
    news: 'proposes revised terms',
    warning:
      'These terms go to production as a new version and accept nothing. The version u were sent can then no longer be accepted.',
  },
};

/** Checks an answer and changes nothing; `apply` records it. */
export const plannedAnswer = (town: Town, account: Account, offer: Offer, sent: Sent) => {
  const action = oneOf(Object.keys(answers) as OfferAnswer[], sent.action, 'Choose a response.');
  const note = text(sent.note, 3000);
  const show = showOf(town, offer);
  const rights = artistRights(town, account, offer.artistId ?? '');
  // A question needs only a grant to read, as it changes no terms.
  if (!(action === 'question' ? rights.read : rights.respond)) refuse(403, 'A current response grant is required.');
  const pending =
    pendingOf(town, offer) ??
    refuse(
      409,
      offerState(town, offer) === 'offered'
        ? openCounter(town, offer)
          ? 'Production has not answered the counterproposal yet, so u cannot answer this offer now.'
          : 'No terms wait for an answer here. Ask production about this offer.'
        : `This offer is ${offerState(town, offer)}, so it cannot be answered.`,
    );
  // An answer without a `versionId` is taken to mean the pending version.
  if ((sent.versionId ?? pending.id) !== pending.id) refuse(409, 'A newer version replaced the one u read.');
  if (action === 'question' && !note) refuse(400, 'Write your question.');
  // Fields that a counterproposal leaves out are filled from the pending terms, so a form may send
  // only what it changes.
  const terms = action === 'counter' ? termsFrom(show, sent.terms, pending.terms) : pending.terms;
  if (action === 'counter') {
    checkPay(terms);
    if (JSON.stringify(termLines(terms)) === JSON.stringify(termLines(pending.terms)))
      refuse(400, 'Change at least one of the counterproposal fields.');
  }
  // Declining and asking skip this check, so both remain possible when the show is no longer on.
  if (action === 'accept' || action === 'counter') checkStillOn(town, show.id);
  const work = {
    town,
    account,
    show,
    production: productionOf(town, show.id),
    rights: showRights(town, account, show.id),
  };
  const isAmendment = offer.status === 'confirmed';
  // Only accepting or declining a first offer gives a status. An amendment gives false and the
  // other two answers give an empty string, so the act stays confirmed, or the offer stays open.
  const status = !isAmendment && { accept: 'confirmed', decline: 'declined', question: '', counter: '' }[action];
  // `saveOffer` treats an unsent checkbox as unchecked, so an earlier confirmation has to be
  // carried over here.
  const change = { status, conflictChecked: offer.conflictChecked || sent.conflictChecked === true };
  // Undefined means that the screen has no such checkbox, so the refusal below says where to find
  // it. An unticked box sends false and is refused by `checkedOffer` instead.
  const hasNoBox = sent.conflictChecked === undefined && !offer.conflictChecked;
  if (status === 'confirmed' && hasNoBox && gapOf(town, show, offer.artistId)?.days === 0)
    refuse(
      400,
      'This act has another show that day. Accept under Bookings & advance, where u confirm that it can play both.',
    );
  // A trial run for its refusals: the returned `store` is not called, so nothing is written before
  // `apply`.
  if (status) checkedOffer(work, offer, change);
  const { warning, ofAmendment = warning } = answers[action];
  const news = isAmendment ? answers[action].news.replace('offer', 'amendment') : answers[action].news;
  return {
    action,
    note,
    terms,
    warning: isAmendment ? ofAmendment : warning,
    apply(): void {
      // `moveOffer` then clears the pending version and leaves `acceptedVersionId` alone, so the
      // agreed terms go on binding.
      if (action === 'decline' && isAmendment) pending.declined = true;
      if (action === 'counter') addVersion(town, offer, 'artist_counter', terms);
      const agreed = action === 'accept' && { acceptedVersionId: pending.id, guarantee: guaranteeOf(terms) };
      // The accepted version and guarantee are assigned after saving, because a new state resets
      // `acceptedVersionId` in `checkedOffer`.
      if (status) Object.assign(saveOffer(work, offer, change), agreed);
      else if (action !== 'question') moveOffer(work, offer, { pendingVersionId: undefined, ...agreed }, news);
      offer.answers = [...(offer.answers ?? []), { action, note, by: account.id, at: town.clock.stamp() }];
      // Must come after the save, which marks unsent versions as declined when the act is
      // confirmed; `overtakenTerms` looks for that mark.
      const isOvertaking = status === 'confirmed' && overtakenTerms(offer);
      const dropped = isOvertaking ? ' before the newer terms had reached it. Propose those again if they matter' : '';
      const told = `${offerName(town, offer)} ${news}${dropped}`;
      tellPeople(work, producersOf(town, show.id), told, offerHref(offer), { note });
    },
  };
};
