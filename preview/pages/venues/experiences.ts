/** What visitors say about a venue. Scores count at once; texts and the venue's replies wait for an administrator. */

import { Hono } from 'hono';
import { validDay } from '../../../site/kit/time/show-days.ts';
import { scoreCategories } from '../../../site/pages/shared/venue-facts.ts';
import type { Venue, VenueRecord } from '../../../site/records/page-records.ts';
import type { Told } from '../../../site/records/plain-answers.ts';
import type {
  ExperienceEdit,
  FeedbackStatus,
  ScoreCategory,
  Scores,
  VenueExperiences,
  VenueReviewQueue,
} from '../../../site/records/venue-records.ts';
import type { Account } from '../../account/people.ts';
import { tell } from '../../posts/notices.ts';
import type { Sent } from '../../server/desk-records.ts';
import { body, checkRevision, type Env, keyOf, member, once, oneOf, refuse, text } from '../../server/http.ts';
import { administrator, pageRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { isListed } from '../../shows/listings.ts';
import { audit } from '../../staff/audit.ts';
import { changeCase, openCase } from '../../staff/cases.ts';
import { paged } from '../access/listing.ts';
import { venueOf, zoneOfVenue } from './venues.ts';

/**
 * Keeps visitors' scores and written experiences of venues, along with the venues' replies. Scores
 * go straight into `venueRatings`; a text goes through `propose`, which opens a staff case, and
 * becomes public when `decide` copies it into `published`. A `Feedback` therefore holds two
 * versions, the latest request and the public text, and each has its own revision. `close` ends a
 * request and its case together, whether it was decided, replaced, taken back or withdrawn.
 * Replies are stored in the same map as experiences and differ by `answers`.
 */
interface Rating {
  account: string;
  venue: string;
  values: Scores;
  /**
   * The id of the show visited, or empty if the member named none. Together with the account it
   * decides whether the rating is verified.
   */
  show: string;
  /** The day of the rating; missing on older ones. */
  day?: string;
}

/** A text that somebody wants to publish. */
interface Writing {
  body: string;
  eventId: string;
  visitDate: string;
}

/** A member's experience of a venue, or the venue's reply to one: the latest request, and what is public of it. */
export interface Feedback extends Writing {
  id: string;
  account: string;
  venue: string;
  /** The experience that a reply answers. */
  answers?: string;
  /**
   * `new` and `reviewing` wait for a decision, `resolved` follows an approval, and `closed` covers
   * rejected, replaced, taken back and withdrawn texts.
   */
  status: FeedbackStatus;
  response: string;
  /**
   * Counts changes to the request, by `propose` and by `close`; it is not the revision of the
   * public text.
   */
  revision: number;
  /** The private case of the latest request. */
  caseId: string;
  /**
   * A copy made at approval, so a later draft or rejection leaves the public text alone. Missing
   * until the first approval and after a withdrawal.
   */
  published?: Writing & { at: string; revision: number; values: Scores };
}

export const stores = () => ({
  /** By member and venue. */
  venueRatings: new Map<string, Rating>(),
  venueFeedback: new Map<string, Feedback>(),
});

const isWaiting = ({ status }: Feedback): boolean => status === 'new' || status === 'reviewing';

const feedbackWhere = (town: Town, takes: (one: Feedback) => unknown): Feedback[] =>
  [...town.venueFeedback.values()].filter(takes);

/**
 * Takes the first match, which relies on one experience per member and venue; `propose` keeps to
 * that by reusing the held id.
 */
const ownExperience = (town: Town, account: string, venue: string): Feedback | undefined =>
  feedbackWhere(town, (one) => one.account === account && one.venue === venue && !one.answers)[0];

const replyTo = (town: Town, id: string): Feedback | undefined => feedbackWhere(town, (one) => one.answers === id)[0];

const speaksFor = (town: Town, account: Account, venue: string): boolean =>
  pageRights(town, account, `venue:${venue}`).publish;

/* ---- What is shown ---- */

const ratingsOf = (town: Town, venue: string): Rating[] =>
  [...town.venueRatings.values()].filter((rating) => rating.venue === venue);

export const ratingCounts = (town: Town, venue: string): Venue['ratings'] => {
  const ratings = ratingsOf(town, venue);
  // A rating without a show finds no attendance under its key, so it counts in the total but not
  // as verified.
  const verified = ratings.filter(({ account, show }) => town.attendance.has(keyOf(account, show)));
  return { count: ratings.length, verifiedCount: verified.length };
};

const summaryOf = (town: Town, venue: string): VenueExperiences['summary'] => {
  const ratings = ratingsOf(town, venue);
  // Sorted as text so that the last one is the latest day. Ratings without a day drop out here and
  // are counted as `unrecordedDates`.
  const days = ratings.flatMap(({ day }) => day ?? []).sort();
  const aggregate: Scores = {};
  const categoryCounts = {} as Record<ScoreCategory, number>;
  for (const category of scoreCategories) {
    const scores = ratings.flatMap(({ values }) => values[category] ?? []);
    categoryCounts[category] = scores.length;
    // `reduce` has no starting value and would throw on an empty list, so an unscored category
    // gets a count of 0 and no average. Averages keep one decimal: 4, 5 and 5 give 14 / 3 = 4.667,
    // times ten rounds to 47, so 4.7.
    if (scores.length)
      aggregate[category] = Math.round((scores.reduce((sum, score) => sum + score) / scores.length) * 10) / 10;
  }
  const lastRecordedDate = days.at(-1);
  return {
    ...ratingCounts(town, venue),
    aggregate,
    categoryCounts,
    ...(lastRecordedDate && { lastRecordedDate }),
    unrecordedDates: ratings.length - days.length,
  };
};

export const experiencesOf = (town: Town, viewer: Account, venue: string, asked?: string): VenueExperiences => {
  // The published copy is spread last, so text, show, day and revision are those of the public
  // version even while a rewrite waits.
  const published = feedbackWhere(town, (one) => one.venue === venue && !one.answers)
    .flatMap(({ id, account, published }) => (published ? { id, account, ...published } : []))
    .sort((one, other) => other.at.localeCompare(one.at));
  const { items, ...paging } = paged(published, asked, 6);
  // The viewer's own latest request, whatever its status, so the form can show a waiting or
  // rejected text to its writer.
  const own = ownExperience(town, viewer.id, venue);
  const rating = town.venueRatings.get(keyOf(viewer.id, venue));
  return {
    summary: summaryOf(town, venue),
    mine: (own ? [own] : []).map(({ status, response, revision, eventId, visitDate, body }) => ({
      status,
      revision,
      eventId,
      visitDate,
      body,
      ...(response && { response }),
    })),
    items: items.map(({ id, account, revision, at, visitDate, eventId, values, body }) => {
      const show = town.shows.get(eventId);
      // Just the approved reply: one that still waits stays out of sight, and an older approved
      // one remains while its rewrite waits.
      const reply = replyTo(town, id)?.published?.body;
      return {
        id,
        revision,
        created: at,
        values,
        text: body,
        ...(visitDate && { visitDate }),
        ...(show && isListed(show) && { event: { id: show.id, title: show.title } }),
        ...(reply && { reply }),
        canReply: speaksFor(town, viewer, venue),
        canWithdraw: account === viewer.id,
      };
    }),
    ...paging,
    ...(rating && { rating: { values_json: JSON.stringify(rating.values), event_id: rating.show } }),
  };
};

/* ---- Asking for publication, and deciding ---- */

type Request = Pick<Feedback, 'account' | 'body' | 'answers'> & Partial<Writing>;

/** Closes a request, and also the case through which its writer follows it. */
const close = (
  town: Town,
  feedback: Feedback,
  status: 'resolved' | 'closed',
  response: string,
  actor = feedback.account,
): void => {
  // Looked up before the status changes, since `isWaiting` reads the status that the next line
  // overwrites.
  const receipt = isWaiting(feedback) && town.cases.get(feedback.caseId);
  Object.assign(feedback, { status, response, revision: feedback.revision + 1 });
  // A request that was already decided has had its case closed, so withdrawing a published text
  // adds no second outcome to it.
  if (!receipt) return;
  const at = town.clock.stamp();
  receipt.state = status;
  changeCase(town, receipt, { action: status, actor, outcome: response });
  receipt.messages.push({ side: 'staff', at, body: response });
};

/**
 * Asks for a text to be published. This replaces an open request; a published text stays until the new one is approved.
 */
export const propose = (town: Town, venue: VenueRecord, request: Request): Feedback => {
  const { account, body, answers } = request;
  // A reply is looked up by the experience and not by its writer, so a colleague's new reply
  // replaces the venue's earlier one.
  const held = answers ? replyTo(town, answers) : ownExperience(town, account, venue.id);
  // This raises the revision once and the new request raises it again: a waiting text at revision
  // 3 is closed at 4 and asked anew at 5.
  if (held && isWaiting(held)) close(town, held, 'closed', 'A newer text took the place of this one.');
  const receipt = openCase(town, {
    account,
    category: answers ? 'venue_reply' : 'venue_review',
    subject: `Venue ${answers ? 'reply' : 'experience'} for review: ${venue.name}`,
    body,
    routing: [{ href: `#/venue/${venue.id}`, label: venue.name }],
    publicationHref: '#/admin/venue-feedback',
  });
  // The order of the spreads matters. `held` replaces the fresh id and brings along `published`;
  // the empty show and day then clear the old ones, unless `request` sets them. The result is a
  // new object, so references to `held` are stale from here on.
  const feedback: Feedback = {
    id: crypto.randomUUID(),
    ...held,
    eventId: '',
    visitDate: '',
    ...request,
    venue: venue.id,
    status: 'new',
    response: '',
    revision: (held?.revision ?? 0) + 1,
    caseId: receipt.id,
  };
  town.venueFeedback.set(feedback.id, feedback);
  return feedback;
};

const dropReply = (town: Town, experience: string, why: string): void => {
  const reply = replyTo(town, experience);
  if (!reply) return;
  // Closing comes before deletion, so that a reply still waiting gets an outcome in its case and
  // its writer learns why it went.
  close(town, reply, 'closed', why);
  town.venueFeedback.delete(reply.id);
};

export const decide = (
  town: Town,
  feedback: Feedback,
  isApproved: boolean,
  reason: string,
  { actor = '', at = town.clock.stamp() } = {},
) => {
  // Comes first because it raises the revision, and the public copy below has to carry the raised
  // number.
  close(town, feedback, isApproved ? 'resolved' : 'closed', reason, actor);
  // A rejection ends here, so a text approved earlier stays public.
  if (!isApproved) return;
  const { id, account, venue, body, eventId, visitDate, revision } = feedback;
  // The reply answered the earlier wording, so it does not carry over to the new one. On a first
  // approval there is none to drop.
  dropReply(town, id, 'The experience that this answered was rewritten.');
  // Takes the writer's scores as they are at approval. Scores saved later count in the venue's
  // summary, but this text keeps showing the old ones until it is approved again.
  const values = town.venueRatings.get(keyOf(account, venue))?.values ?? {};
  feedback.published = { body, eventId, visitDate, at, revision, values };
};

const scoresFrom = (sent: Record<string, unknown>): Scores =>
  Object.fromEntries(
    scoreCategories.flatMap((category) => {
      // A category left empty is skipped, not scored 0. A sent 0 becomes the text `0`, which is
      // not empty and so meets the check for 1 to 5.
      const score = String(sent[category] ?? '');
      return score ? [[category, Number(oneOf([...'12345'], score, 'Scores go from 1 to 5.'))]] : [];
    }),
  );

const saveExperience = (town: Town, { id: account }: Account, venue: VenueRecord, sent: Sent<ExperienceEdit>) => {
  const held = ownExperience(town, account, venue.id);
  // A first text has revision 0 to match, so a form opened before a text existed fails if one was
  // written meanwhile.
  checkRevision(sent.revision, held?.revision ?? 0, 'Your written experience changed since you opened it.');
  const writing = { body: text(sent.text, 2500), eventId: text(sent.eventId), visitDate: text(sent.visitDate) };
  const { body, eventId, visitDate } = writing;
  const today = town.clock.day(0, zoneOfVenue(town, venue));
  const show = town.shows.get(eventId);
  // The show's day is judged in the show's own time zone, and the visit below in the venue's. A
  // show dated today is accepted.
  if (eventId && !(show?.venueId === venue.id && isListed(show) && show.date <= town.clock.day(0, show.timeZone)))
    refuse(400, 'Choose a show that has taken place at this venue.');
  if (visitDate && !(validDay(visitDate) && visitDate <= today)) refuse(400, 'The visit must be today or earlier.');

  const values = scoresFrom(sent);
  const key = keyOf(account, venue.id);
  const hasScores = Object.keys(values).length > 0;
  const isSame = held && body === held.body && eventId === held.eventId && visitDate === held.visitDate;
  // Saving scores beside an unchanged text asks for no new review. The exception is a text that
  // was closed: sending it again with consent puts it back in the queue.
  const isAsked = body !== '' && (!isSame || (held.status === 'closed' && sent.publicConsent === true));
  // An empty text takes back a waiting request. If the request was already approved, the public
  // text stays, and removing it needs the withdraw route.
  const isTakenBack = !body && held && isWaiting(held);
  if (isAsked && sent.publicConsent !== true)
    refuse(400, 'Tick the box to submit your text for public review, or clear the text to save only your scores.');
  // The last refusal before anything is written, so a refused form changes neither scores nor
  // text. An empty form passes if it clears an existing rating or takes back a waiting text.
  if (!body && !hasScores && !isTakenBack && !town.venueRatings.has(key))
    refuse(400, 'Give at least one score, or write about your visit.');

  // The whole rating is replaced, so a category left out this time loses its earlier score, and
  // the day moves to today.
  if (hasScores) town.venueRatings.set(key, { account, venue: venue.id, values, show: eventId, day: today });
  else town.venueRatings.delete(key);
  if (isAsked) propose(town, venue, { account, ...writing });
  // The empty text is stored as well, so the form does not bring the old words back. The status is
  // untouched until `close` reads it.
  if (isTakenBack) close(town, Object.assign(held, writing), 'closed', 'The text was taken back before its review.');
  const scores = hasScores ? 'Scores saved.' : 'No scores are on record.';
  return { message: isAsked ? `${scores} Your written experience is waiting for admin review.` : scores };
};

const publishedExperience = (town: Town, id: string, revision: unknown): Feedback => {
  const feedback = town.venueFeedback.get(id);
  if (!feedback?.published || feedback.answers) return refuse(404, 'This experience is no longer published.');
  // Compares with the public revision, so a rewrite waiting for review does not stop others from
  // answering the text they can read.
  checkRevision(revision, feedback.published.revision, 'This experience was rewritten. Read it again first.');
  return feedback;
};

export const routes = new Hono<Env>()
  .post('/venues/:id/experience', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const sent = await body(call);
    const save = (): Told => saveExperience(town, account, venueOf(call), sent);
    return call.json(await once(town, account, sent.requestId, save));
  })
  .post('/venues/:id/reply/:experience', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const venue = venueOf(call);
    const sent = await body(call);
    const notTheirs = 'Only those who publish for this venue can respond.';
    if (!speaksFor(town, account, venue.id)) refuse(403, notTheirs);
    const experience = publishedExperience(town, call.req.param('experience'), sent.revision);
    // The right checked above is for the venue in the address; this ties the experience to it, or
    // a venue could reply to another one's visitors.
    if (experience.venue !== venue.id) refuse(403, notTheirs);
    const reply = text(sent.text, 1500) || refuse(400, 'Write the response first.');
    await once(town, account, sent.requestId, () =>
      propose(town, venue, { account: account.id, body: reply, answers: experience.id }),
    );
    return call.json({ message: 'Response submitted for admin review.' } satisfies Told);
  })
  .post('/venue-guides/reviews/:id/withdraw', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const sent = await body(call);
    const experience = publishedExperience(town, call.req.param('id'), sent.revision);
    if (experience.account !== account.id) refuse(403, 'Only its author can withdraw an experience.');
    dropReply(town, experience.id, 'The experience that this answered was withdrawn.');
    // If a rewrite is waiting, this closes it and its case too. The record itself stays without
    // its public copy, so its id and revision carry on when the member writes again.
    close(town, experience, 'closed', 'Withdrawn by its author.');
    delete experience.published;
    return call.json({});
  })
  .get('/venue-guides/review-queue', (call) => {
    administrator(call);
    const { town } = call.var;
    // Lists waiting requests in the order of the map, where a rewrite keeps the place of its first
    // version. The current public text goes along for comparison.
    const { items, ...paging } = paged(feedbackWhere(town, isWaiting), call.req.query('page'), 20);
    return call.json({
      items: items.map(({ id, answers, venue, body, published, revision }) => ({
        id,
        kind: answers ? 'venue_reply' : 'venue_review',
        venue: town.venues.get(venue)?.name ?? venue,
        body,
        data: { venueId: venue, revision, ...(published && { publicText: published.body }) },
      })),
      ...paging,
    } satisfies VenueReviewQueue);
  })
  .post('/venue-guides/reviews/:id/moderate', async (call) => {
    const { town } = call.var;
    const actor = administrator(call);
    const sent = await body(call);
    const feedback = town.venueFeedback.get(call.req.param('id'));
    // Also catches a second decision: once one administrator has decided, the request no longer
    // waits.
    if (!feedback || !isWaiting(feedback)) return refuse(409, 'This no longer waits for a review.');
    checkRevision(sent.revision, feedback.revision, 'The proposed text changed since you read it.');
    const action = oneOf(['approve', 'reject'], sent.action, 'Approve or reject the text.');
    // The reason reaches the writer as well, both as the outcome of their case and as the note of
    // the notice below.
    const reason = text(sent.reason, 1000) || refuse(400, 'Write the private decision.');
    decide(town, feedback, action === 'approve', reason, { actor: actor.id });
    const did = action === 'approve' ? 'approved' : 'rejected';
    const object = {
      id: feedback.id,
      name: town.venues.get(feedback.venue)?.name ?? '',
      href: `#/venue/${feedback.venue}`,
    };
    // Shared by the audit entry and the notice: an approved reply reads "approved a venue response
    // at" and the venue's name.
    const what = `${feedback.answers ? 'venue response' : 'written experience'} at ${object.name}`;
    audit(town, { actor, action: `moderation.venue_${action}`, did: `${did} a ${what}`, object, reason });
    const news = `Your ${what} was ${action === 'approve' ? 'published' : 'not published'}.`;
    tell(town, {
      account: feedback.account,
      kind: 'notification',
      category: 'support',
      text: news,
      note: reason,
      href: object.href,
      actor: actor.id,
    });
    return call.json({ message: `Publication ${did}.` } satisfies Told);
  });
