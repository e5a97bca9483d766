/** The work for one act: its itinerary, offers, advance requests and visit instructions. */
import { Hono } from 'hono';
import type { ArtistResponsePreview, ArtistWorkView, SentOffer } from '../../../site/records/role-records.ts';
import {
  artistRights,
  awaitsAnswer,
  bookingGrants,
  briefOf,
  isAmending,
  offeredShow,
  plannedAnswer,
  sentOffersTo,
} from '../../booking/offer-answers.ts';
import type { Offer } from '../../booking/offers.ts';
import { isExpired, isStale, packetOf } from '../../booking/packets.ts';
import { shownState } from '../../booking/workspace/exact-offers.ts';
import { personName } from '../../crew/crew-members.ts';
import { answerAdvance, itemsFor } from '../../pages/advances.ts';
import { aboutBand } from '../../pages/band-team.ts';
import { assignmentsFor, confirmedShows, showFor } from '../../pages/band-workspace.ts';
import { showStateOf } from '../../production/guide/guides.ts';
import { body, type Call, type Env, once, refuse, text } from '../../server/http.ts';
import { twoPaths } from '../../server/two-steps.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { matches } from '../../staff/paging.ts';
import { isOff, titleOfShow } from '../../staffing/shifts/shifts.ts';
import { named } from '../lead/team.ts';
import { type Partner, partnerState } from '../partners.ts';
import { paged, recordAction } from './history.ts';

/** The act of a call. Refuses everybody outside its team: administrators manage every page, but work for no act. */
export const workFor = (call: Call) => {
  // Everything below works from this one result, so the team check comes before any offer, request
  // or visit is read.
  const { town, account, band, role } = aboutBand(call);
  const rights = artistRights(town, account, band.id);
  // Being a member only opens the page. The read and respond rights are separate and are checked
  // again further down, so a member may see the itinerary without seeing an offer. Callers unpack
  // the result at once and rely on refuse not returning.
  return rights.member
    ? { town, account, band, role, rights }
    : refuse(403, 'This work is private to the act’s approved team.');
};

/**
 * Taken from workFor itself, so a field added there reaches the helpers below without a second
 * declaration.
 */
type ArtistWork = ReturnType<typeof workFor>;

const sentOffer = ({ town, rights }: ArtistWork, offer: Offer): SentOffer => {
  // An offer that nobody has answered may carry no answers at all. The empty default then gives
  // empty questions and an empty history.
  const { id, expires, answers = [] } = offer;
  const event = offeredShow(town, offer);
  const waits = awaitsAnswer(town, offer);
  const amends = isAmending(town, offer);
  // An offer under amendment is listed as "offered", whatever shownState would say, and its title
  // says that it is an amendment. Both buttons need an offer that still waits for an answer, but
  // they need different rights: a member who can read and not respond gets canQuestion true and
  // canRespond false.
  return {
    id,
    event,
    expires,
    title: `${amends ? 'Amendment for' : 'Offer to play'} ${event.title}`,
    status: amends ? 'offered' : shownState(town, offer),
    brief: briefOf(town, offer),
    canRespond: waits && rights.respond,
    canQuestion: waits && rights.read,
    personallyAddressed: false,
    questions: answers.flatMap(({ action, by, note }) =>
      action === 'question' || action === 'reply' ? { by: personName(town, by), message: note } : [],
    ),
    history: answers.map(({ action, by, at }) => ({ actor: named(town, by), action, at })),
  };
};

/** An offer to the reader: listed with those of the act, but answered in the reader's own inbox. */
const ownOffer = ({ town, account }: ArtistWork, partner: Partner): SentOffer => {
  const { id, title, brief, expires, by, questions } = partner;
  // A question marked "partner" was written by the reader, so it gets the reader's own name. Any
  // other message is put under the person in the record's by field.
  return {
    id,
    title,
    brief,
    expires,
    event: offeredShow(town, partner),
    status: partnerState(town, partner),
    canRespond: false,
    canQuestion: false,
    personallyAddressed: true,
    history: [],
    questions: questions.map((one) => ({
      by: personName(town, one.by === 'partner' ? account.id : by),
      message: one.message,
    })),
  };
};

/**
 * A show contributes one visit or none. The caller passes the shows that already match the search,
 * so a search finds a visit by its show's title or venue, not by the words of the instructions.
 */
const visitsTo = ({ town, band }: ArtistWork, shows: ShowRecord[]): ArtistWorkView['visits'] =>
  shows.flatMap((show) => {
    const packet = packetOf(town, show.id, band.id);
    // Withdrawn and expired instructions count as none, while stale ones stay listed with a
    // warning.
    if (!packet || packet.withdrawn || isExpired(town, packet)) return [];
    const { reportTo, loadInNote, travelNotes, resources } = packet;
    const stale = isStale(town, packet);
    const changed = stale ? 'The show changed after these were shared. Check with production before u travel.' : '';
    const state = showStateOf(town, show);
    // The show's state outranks staleness. If it is neither active nor past, the warning names the
    // state, even when the packet is stale too. For an active or past show the warning is the
    // stale text, or empty when nothing changed.
    const warning = state === 'active' || state === 'past' ? changed : `This show is ${state}.`;
    const title = titleOfShow(town, show.id);
    return { show: { title }, reportTo, loadInNote, travelNotes, resources, stale, warning };
  });

/** The requests of shows that are still on, and for which the act is confirmed. */
const currentRequests = ({ town, band }: ArtistWork) =>
  itemsFor(
    town,
    band.id,
    confirmedShows(town, band.id).flatMap(({ id }) => (isOff(town, id) ? [] : id)),
  );

const viewOf = (work: ArtistWork, asked: Record<string, string>): ArtistWorkView => {
  const { town, account, band, role, rights } = work;
  const q = text(asked.q, 200);
  const shows = confirmedShows(town, band.id);
  const found = shows.filter(({ title, venue }) => matches(q, title, venue));
  // Offers to the act need the read right. Those addressed to the reader personally do not, so a
  // member without that right still finds their own here.
  const sent = [
    ...(rights.read ? sentOffersTo(town, band.id) : []).map((offer) => sentOffer(work, offer)),
    ...assignmentsFor(town, band.id, account).map((partner) => ownOffer(work, partner)),
  ];
  // Each of the four lists has its own page parameter, so turning the page of one leaves the
  // others where they are. The search runs before paging, which makes the totals count matches
  // only.
  const itinerary = paged(
    found.map((show) => showFor(town, band.id, show, account)),
    asked.itineraryPage,
  );
  const offers = paged(
    sent.filter(({ title, event }) => matches(q, title, event.title)),
    asked.offersPage,
  );
  // A request can also be found by the title of its show, which is looked up through the stored
  // advance.
  const requests = paged(
    currentRequests(work).filter(({ id, title, instructions }) =>
      matches(q, title, instructions, titleOfShow(town, town.advances.get(id)?.show ?? '')),
    ),
    asked.requestsPage,
  );
  const visits = paged(visitsTo(work, found), asked.visitsPage);
  return {
    q,
    rights,
    artist: { id: band.id, name: band.name, relationship: role },
    grants: bookingGrants(town, account, band.id).map((action) => ({ action })),
    paging: { itinerary: itinerary.paging, offers: offers.paging, requests: requests.paging, visits: visits.paging },
    itinerary: itinerary.items,
    offers: offers.items,
    requests: requests.items,
    visits: visits.items,
  };
};

/**
 * The keys are the actions that a planned answer can carry. A new action needs its wording here,
 * or the history has no text for it.
 */
const recorded = {
  accept: 'Offer accepted',
  decline: 'Offer declined',
  question: 'Question asked',
  counter: 'Terms proposed',
};

/**
 * Serves both /preview and /respond, so an answer is looked up and planned in the same way whether
 * it is being shown or sent.
 */
const respond = async (call: Call) => {
  const { town, account, band, rights } = workFor(call);
  const answer = await twoPaths(call, `offers of ${band.id}`, (sent) => {
    // The search covers just the offers sent to this act. An id of another act's offer, an unknown
    // id and a missing read right all end in the same 404.
    const offer =
      (rights.read && sentOffersTo(town, band.id).find(({ id }) => id === sent.partnerId)) ||
      refuse(404, 'This offer is not available to your account.');
    // Pulls apply and terms out so that they stay out of the preview, which takes the rest of the
    // planned answer.
    const { apply, terms, ...said } = plannedAnswer(town, account, offer, sent);
    const event = offeredShow(town, offer);
    const brief = briefOf(town, offer);
    // The revision includes the event and the brief beside the offer's own number, so a changed
    // show or changed wording alters it even when that number stays the same.
    return {
      revision: [offer.revision, event, brief],
      preview: {
        ...said,
        event,
        artist: { name: band.name },
        offer: { brief },
      } satisfies Partial<ArtistResponsePreview>,
      // The inner call reaches the planned apply from above, not this method. The history line is
      // written after it, so an answer that throws leaves no line.
      apply() {
        apply();
        recordAction(town, account, recorded[said.action], `${band.name} / ${event.title}`);
        return { ok: true };
      },
    };
  });
  return call.json(answer);
};

export const routes = new Hono<Env>()
  .basePath('/workspace/roles/artist/:id')
  .get('/', (call) => call.json(viewOf(workFor(call), call.req.query())))
  .post('/preview', respond)
  .post('/respond', respond)
  .post('/advance', async (call) => {
    const sent = await body(call);
    const work = workFor(call);
    const { town, account, band } = work;
    // The lookup, the answer and the history line share one callback under the request id, so they
    // belong together as one piece of work.
    await once(town, account, sent.requestId, () => {
      // Searched again at the time of sending. If the show was called off or the act is no longer
      // confirmed since the page was loaded, the request is gone from this list and the answer is
      // refused.
      const { id, title } =
        currentRequests(work).find(({ id }) => id === sent.id) ?? refuse(404, 'This request was withdrawn.');
      answerAdvance(town, account, id, sent);
      recordAction(town, account, 'Advance answered', `${band.name} / ${title}`);
    });
    return call.json({ ok: true });
  });
