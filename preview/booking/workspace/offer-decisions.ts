/** Production's side of an exact offer: its draft, and the way from there to a version that the band can answer. */

import type { BookingPreview, OfferTerms } from '../../../site/records/booking-records.ts';
import { holdersOf, tellPeople } from '../../operations/desk-news.ts';
import { checkStillOn } from '../../operations/show-facts.ts';
import { noteActivity, producersOf, type ShowAtWork } from '../../production/productions.ts';
import { changeRow, read, type Sent } from '../../server/desk-records.ts';
import { digest, refuse } from '../../server/http.ts';
import type { Plan } from '../../server/two-steps.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { instantOf } from '../../staffing/local-time.ts';
import { gapOf } from '../gaps.ts';
import { answersHere, offerHref, tellAsked, tellDelegates } from '../offer-answers.ts';
import { checkPay, guaranteeOf, isFinancial, payOf, termsFrom } from '../offer-terms.ts';
import {
  addVersion,
  agreedTermsOf,
  moveOffer,
  type Offer,
  offerName,
  ownTermsOf,
  pendingOf,
  standingTermsOf,
} from '../offers.ts';
import { checksOf } from '../show-checks.ts';

/**
 * The fingerprint that an approval is tied to. It covers the whole terms and not just the pay, so
 * moving the response deadline by a day gives another digest, as does another venue.
 */
const commitmentOf = ({ date, venueId }: ShowRecord, terms: OfferTerms): string => digest([terms, date, venueId]);

/** The draft's approval. It ends when a term, the date or the venue changes. */
export const approvalOf = (show: ShowRecord, { draft }: Offer) =>
  draft?.approval?.of === commitmentOf(show, draft?.terms as OfferTerms) ? draft.approval : undefined;

const financeRefusal = 'Financial terms take this show’s finance access: its lead or an administrator.';

export const saveDraft = ({ town, show, rights }: ShowAtWork, offer: Offer, sent: Sent): void => {
  checkStillOn(town, show.id);
  // What the new terms are compared with: the saved draft if there is one, then the offer's own
  // terms, and last the agreed ones.
  const before = offer.draft?.terms ?? ownTermsOf(offer) ?? agreedTermsOf(show, offer);
  const terms = termsFrom(show, sent.terms, before);
  const changesPay = digest(payOf(terms)) !== digest(payOf(before));
  // Looks at the pay before and after the change. If only the new terms counted, somebody without
  // financial rights could remove a fee by saving terms that have none. Changes to other terms
  // pass, and so does pay that is not financial on either side.
  if (changesPay && !rights.financial && [payOf(terms), payOf(before)].some(isFinancial)) refuse(403, financeRefusal);
  if (!terms.responseDate || !terms.responseTime) refuse(400, 'Enter the date and time of the response deadline.');
  // Saving the same terms again keeps the draft as it is, with its approval and review request.
  // Any change stores the bare terms, which drops both: an approved draft with a new deadline has
  // to be approved again.
  changeRow(offer, { draft: offer.draft && digest(terms) === digest(before) ? offer.draft : { terms } });
};

/** The saved draft. Refuses one that cannot be sent as it is. */
const readyDraft = ({ town, show }: ShowAtWork, offer: Offer) => {
  // These checks run when a decision is planned, so a draft that was fine when saved can be
  // refused later, for example because its deadline has passed meanwhile.
  const draft = offer.draft ?? refuse(400, 'Save the proposed terms first.');
  const { responseDate, responseTime, timeZone } = draft.terms;
  checkStillOn(town, show.id);
  checkPay(draft.terms);
  if (!offer.artistId) refuse(400, 'Link this entry to a band on the roster first.');
  // Must come before the comparison below, which needs a date to compare with.
  if (!show.date) refuse(400, 'The show needs a date before it makes an exact offer.');
  // A deadline on the day of the show itself is allowed; only a later day is refused.
  if (responseDate > show.date) refuse(400, 'The response deadline cannot be after the show.');
  const respondBy = instantOf('response deadline', responseDate, responseTime, timeZone, 'later');
  // A deadline at exactly the present moment counts as passed.
  if (respondBy <= town.clock.stamp()) refuse(400, 'The response deadline has passed. Save a later one.');
  return { draft, terms: draft.terms, respondBy };
};

/**
 * These go into the preview and stop nothing. Tests that do not hold leave false or undefined in
 * the list, and the filter keeps only the sentences.
 */
const warningsOf = ({ town, show }: ShowAtWork, offer: Offer, { basis }: OfferTerms): string[] => {
  const gap = gapOf(town, show, offer.artistId);
  return [
    !answersHere(town, offer) &&
      'Nobody on this artist’s team may answer offers in the app yet. Record their answer with the roster tools.',
    checksOf(town, show).venue !== 'confirmed' && 'The venue is not confirmed.',
    gap &&
      gap.status !== 'approved' &&
      `This artist has another show on ${gap.date}; that booking gap is ${gap.status}.`,
    basis === 'to_be_agreed' && 'Pay is not agreed in these terms.',
  ].filter((warning) => typeof warning === 'string');
};

/**
 * Calling a decision checks it and builds the preview; the changes to the offer and the messages
 * belong in the plan's `apply`.
 */
type Decision = (work: ShowAtWork, offer: Offer, note: string) => Plan<Omit<BookingPreview, 'signature'>, void>;

const requestReview: Decision = (work, offer, note) => {
  const { draft, terms } = readyDraft(work, offer);
  const { town } = work;
  return {
    preview: {
      effect:
        'The administrators are asked to review this saved draft. Nothing is approved, and nothing goes to the artist.',
      terms,
      warnings: warningsOf(work, offer, terms),
    },
    apply() {
      // Adds the note to the draft and keeps its terms and any approval. The note is what
      // `warningOf` later shows as the review request.
      changeRow(offer, { draft: { ...draft, review: note } });
      const news = `the offer to ${offerName(town, offer)} waits for a commitment review`;
      tellPeople(work, holdersOf(town, 'admin'), news, offerHref(offer), { note });
    },
  };
};

const approve: Decision = (work, offer, note) => {
  const { town, account, show, rights } = work;
  if (!rights.admin) refuse(403, 'Only an administrator approves a commitment.');
  const { terms } = readyDraft(work, offer);
  const name = offerName(town, offer);
  const news = `the commitment to ${name} is approved`;
  return {
    preview: {
      effect:
        'Exactly these terms are approved for this date and venue; a change ends the approval. Nothing goes to the artist yet.',
      terms,
      warnings: warningsOf(work, offer, terms),
    },
    apply() {
      // Writes a new draft without the review note, so the request for a review ends with the
      // approval. The digest ties the approval to these terms and to the show's date and venue.
      changeRow(offer, {
        draft: { terms, approval: { of: commitmentOf(show, terms), by: account.id, at: town.clock.stamp() } },
      });
      // The reason is about pay, which co-promoters do not see.
      for (const id of producersOf(town, show.id))
        tellPeople(
          work,
          [id],
          `${news}, and not sent yet: send them the offer`,
          offerHref(offer),
          id === work.production.lead ? { note } : {},
        );
    },
    audit: {
      action: 'booking.approve',
      did: `recorded a decision on ${show.title}: ${news}`,
      reason: note || news,
      scene: show.sceneId,
      object: { id: show.id, name: show.title, href: offerHref(offer) },
    },
  };
};

const send: Decision = (work, offer) => {
  const { town, show, rights } = work;
  const { terms, respondBy } = readyDraft(work, offer);
  // Removing the pay is a financial decision too, so the present terms count as well.
  if (!rights.financial && [terms, standingTermsOf(show, offer)].some(isFinancial)) refuse(403, financeRefusal);
  // The approval is worked out again here, so one given before a change of date or venue no longer
  // counts. Terms without financial pay go out without any approval.
  if (isFinancial(terms) && !approvalOf(show, offer))
    refuse(400, 'These financial terms need an administrator’s exact approval before they are sent.');
  const amends = offer.status === 'confirmed';
  const name = offerName(town, offer);
  // The number that the new version will have: with two versions stored, the preview speaks of
  // version 3.
  const number = (offer.versions?.length ?? 0) + 1;
  const effect = [
    `Version ${number} goes to the booking delegates of ${name} in the app.`,
    pendingOf(town, offer) && 'It replaces the version that waits for them.',
    amends ? 'What was agreed stands until they accept it.' : 'It confirms nothing until they accept it.',
    'Nothing is announced and no money moves.',
  ];
  return {
    preview: { effect: effect.filter(Boolean).join(' '), terms, warnings: warningsOf(work, offer, terms) },
    apply() {
      addVersion(town, offer, amends ? 'production_amendment' : 'production_offer', terms);
      // For an amendment this is false, and spreading false adds nothing. A confirmed offer
      // therefore keeps its status and guarantee while the new version waits for an answer.
      const offered = !amends && ({ status: 'offered', guarantee: guaranteeOf(terms) } as const);
      // Clearing the draft removes its approval too, so the next version starts from a newly saved
      // draft. The new version is added before this step, and the people asked are told after it.
      moveOffer(
        work,
        offer,
        { ...offered, respondBy, expires: terms.responseDate, draft: undefined },
        `version ${number} sent`,
      );
      tellAsked(work, offer);
    },
  };
};

const reply: Decision = (work, offer, note) => {
  const { town, account, show } = work;
  const { answers = [] } = offer;
  // Any earlier answer opens the way for a reply, not only a question.
  if (!answers.length) refuse(400, 'The artist has not asked anything yet.');
  if (!note) refuse(400, 'Write your reply.');
  return {
    preview: { effect: `The artist’s booking delegates read this reply. No term changes.\n\n${note}` },
    apply() {
      // Replies go into the same list as the band's answers. The action "reply" is what lets the
      // offer's page label them as production's and leave them out when it looks for the band's
      // response.
      offer.answers = [...answers, { action: 'reply', note, by: account.id, at: town.clock.stamp() }];
      noteActivity(town, show.id, account.id, `Replied to ${offerName(town, offer)}`);
      tellDelegates(work, offer, 'production replied about the offer', { note });
    },
  };
};

/**
 * The keys are the intents that a request may name. With a map, a word such as "constructor" finds
 * nothing, which a lookup on a plain object would not ensure.
 */
const decisions = new Map(Object.entries({ request_review: requestReview, approve, send, reply }));

/** Checks a decision and changes nothing; `apply` makes it. Undefined for an intent that is not production's. */
export const plannedDecision = (work: ShowAtWork, offer: Offer, sent: Sent) => {
  const decision = decisions.get(String(sent.intent));
  // The right to edit is asked only for production's intents. A delegate's answer passes through
  // here as well and must come out as undefined, not as a refusal.
  if (decision && !work.rights.edit) refuse(403, 'You cannot edit this production.');
  return decision?.(work, offer, read.passage(sent.note));
};
