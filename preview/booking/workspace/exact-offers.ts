/** The page of one offer, for the show's people and for the delegates of the band that it was sent to. */
import { Hono } from 'hono';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import type { OfferView } from '../../../site/records/booking-records.ts';
import { productionOf, type ShowAtWork } from '../../production/productions.ts';
import { checkRow } from '../../server/desk-records.ts';
import { body, type Call, type Env, member, once, refuse } from '../../server/http.ts';
import { showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { twoSteps } from '../../server/two-steps.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { artistRights, plannedAnswer, sentOffersTo } from '../offer-answers.ts';
import {
  askedForDay,
  isStillBilled,
  isUnannounced,
  type Offer,
  offerName,
  offerState,
  openCounter,
  overtakenTerms,
  pendingOf,
  sentVersions,
} from '../offers.ts';
import { approvalOf, plannedDecision, saveDraft } from './offer-decisions.ts';
import { publicStateOf } from './running-order.ts';
import { bookingShow } from './show-facts.ts';

/**
 * An open counterproposal shows as "countered" only while the stored status is still "offered".
 * For other statuses, such as "confirmed", the word from `offerState` stands even when a counter
 * is open.
 */
export const shownState = (town: Town, offer: Offer): string =>
  offer.status === 'offered' && openCounter(town, offer) ? 'countered' : offerState(town, offer);

/**
 * Gives at most one warning: the first test that holds wins, so the order of the tests is their
 * priority. A show that is off hides all the others, and an empty string means there is nothing to
 * say. Tests that look at `rights.manage` are about production's own work, so a delegate without
 * that right gets only the cancelled show, the open counter, the moved date and the passed
 * deadline.
 */
export const warningOf = ({ town, show, rights }: ShowAtWork, offer: Offer): string => {
  // Without the right to manage, the review request stays undefined here, as if nobody had asked.
  const review = rights.manage ? offer.draft?.review : undefined;
  if (isOff(town, show.id)) return 'This show is cancelled or unavailable.';
  // Compared with undefined and not for truth, so a request with an empty note still shows its
  // first sentence. The note may speak of pay, so only those with financial rights read it; `trim`
  // removes the space left when it is absent.
  if (review !== undefined)
    return `${rights.admin ? 'U are' : 'An administrator is'} asked to approve the saved draft. ${rights.financial ? review : ''}`.trim();
  if (rights.manage && isStillBilled(town, show, offer))
    return 'This act has dropped out but is still on the public bill. Take it off under Changes.';
  if (openCounter(town, offer))
    return 'The artist proposed revised terms. They bind nobody until production sends a version and the artist accepts it.';
  if (rights.manage && isUnannounced(town, show, offer))
    return 'This act is confirmed, and not on the public bill yet. Save it as confirmed under Booking to announce it.';
  if (rights.manage && overtakenTerms(offer))
    return 'This act was confirmed before newer terms had reached it, so those do not count. Send them as an amendment to ask for them again.';
  const day = askedForDay(town, offer);
  if (day)
    return `This offer was sent for ${dayLabel(day)}. The show is on ${dayLabel(show.date)} now, and an answer counts for that day.`;
  // Only the newest version counts here, and the notice goes away once that version is approved or
  // declined.
  const last = offer.versions?.at(-1);
  if (rights.manage && last?.unsent && !last.approved && !last.declined)
    return 'Newer terms are recorded under Booking terms, where they wait for an administrator to approve them.';
  return offer.pendingVersionId && !pendingOf(town, offer)
    ? 'The response deadline has passed. Only a new version can be answered.'
    : '';
};

/** The offer of a call. For those who may not read it, it does not exist. */
const offerAt = (call: Call) => {
  const { town } = call.var;
  const account = member(call);
  // One refusal serves an unknown offer, an unknown show, an address under the wrong show and a
  // reader without rights, so the answer does not tell which of these it was.
  const missing = () => refuse(404, 'This offer is not available to your account.');
  const offer = town.offers.get(call.req.param('offer') ?? '') ?? missing();
  const show = town.shows.get(offer.show) ?? missing();
  const named = town.shows.get(call.req.param('id') ?? '');
  const rights = showRights(town, account, show.id);
  const band = artistRights(town, account, offer.artistId ?? '');
  const isDelegate = band.read && sentOffersTo(town, offer.artistId ?? '').includes(offer);
  // An address may still name a show that was merged into another. If show A has `mergedInto` B
  // and the offer belongs to B, the address under A works as well as the one under B.
  if ((named?.mergedInto ?? named?.id) !== show.id || !(rights.manage || isDelegate)) missing();
  // Every version contains the pay.
  if (!isDelegate && !rights.financial) refuse(403, 'Only the show’s lead and administrators read its exact offers.');
  const work = { town, account, show, rights, production: productionOf(town, show.id) };
  return { work, offer, isDelegate, responds: isDelegate && band.respond };
};

const viewOf = ({ work, offer, responds }: ReturnType<typeof offerAt>): OfferView => {
  const { town, show, rights } = work;
  const { id, revision, slot, draft, answers = [], acceptedVersionId } = offer;
  // Both rights are needed. Somebody who may edit but not read finances gets no draft in the view,
  // not even an empty one.
  const isProduction = rights.edit && rights.financial;
  const versions = sentVersions(offer);
  const name = offerName(town, offer);
  const isTalk = (action: string) => action === 'question' || action === 'reply';
  const approval = approvalOf(show, offer);
  // Talk is skipped when looking for the band's last response. With the answers counter, question,
  // reply, the response is still the counter.
  const response = answers.findLast(({ action }) => !isTalk(action));
  const states: Record<string, string> = { accept: 'accepted', decline: 'declined', counter: 'countered' };
  return {
    event: bookingShow(show),
    offer: {
      id,
      revision,
      name,
      slot,
      status: shownState(town, offer),
      publicState: publicStateOf(work, name),
      warning: warningOf(work, offer),
      pendingVersionId: pendingOf(town, offer)?.id,
      acceptedVersionId,
      draft: isProduction && draft ? { terms: draft.terms, approval: approval && { at: approval.at } } : undefined,
      versions: versions.map(({ id, number, direction, sentAt, at, terms }) => ({
        id,
        number,
        direction,
        sentAt,
        at,
        terms,
      })),
      rights: { production: isProduction, admin: rights.admin, respond: responds },
      questions: answers.flatMap(({ action, note, at }) =>
        isTalk(action) ? { note: action === 'reply' ? `Production’s reply: ${note}` : note, at } : [],
      ),
      response: response && { state: states[response.action] ?? '', note: response.note },
    },
  };
};

/**
 * Serves both sides of an offer: production's decisions and the band's answers go through the same
 * two steps.
 */
const decide = (call: Call) => {
  const { work, offer } = offerAt(call);
  const { town, account, show } = work;
  return twoSteps(call, (sent: Record<string, unknown>) => {
    checkRow(offer, sent);
    // Kept as a function so that the band's answer is planned only when the intent is not one of
    // production's.
    const answer = () => {
      const { warning, terms, apply } = plannedAnswer(town, account, offer, { ...sent, action: sent.intent });
      return { preview: { warning, terms }, apply };
    };
    const decision = plannedDecision(work, offer, sent);
    const plan = decision ?? answer();
    // The preview is part of the revision, next to the offer's revision, the date and the venue.
    // New warnings or terms therefore change it even if the offer's own number stays the same.
    return {
      ...plan,
      revision: [offer.revision, show.date, show.venueId, plan.preview],
      // This must follow the spread of `plan`, or the plan's own `apply` would replace it. It runs
      // that one and answers with a plain confirmation.
      async apply() {
        await plan.apply({});
        return { ok: true };
      },
    };
  });
};

export const routes = new Hono<Env>()
  .basePath('/workspace/booking/show/:id/offer/:offer')
  .get('/', (call) => call.json(viewOf(offerAt(call))))
  .post('/', async (call) => {
    const sent = await body(call);
    // Saving a draft is the only action without a preview step. Whatever else is posted goes to
    // `decide`.
    if (sent.action !== 'save_draft') return call.json(await decide(call));
    const { work, offer } = offerAt(call);
    if (!work.rights.edit) refuse(403, 'You cannot edit this production.');
    // The check and the save share one callback under the request's ID, with the check first, so a
    // refused row leaves the old draft in place.
    await once(work.town, work.account, sent.requestId, () => {
      checkRow(offer, sent);
      saveDraft(work, offer, sent);
    });
    return call.json({ ok: true });
  });
