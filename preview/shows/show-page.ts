/** The members' page of a show: everything the town knows about it, for the one who asks. */

import { Hono } from 'hono';
import type { EventPage, FriendsGoing, Successor, TeaserPage } from '../../site/records/show-answers.ts';
import { communityAdmission } from '../../site/shows/shared/event-admission.ts';
import { followedBy } from '../account/follow-graph.ts';
import { type Account, cardOf } from '../account/people.ts';
import { isCheckinOpen } from '../book/participation/checkin-codes.ts';
import { entryTonight } from '../book/participation/ledger.ts';
import { archiveEntryOf } from '../money/closeout/archive.ts';
import { reviewedPerformers } from '../money/closeout/facts.ts';
import { musicOf } from '../pages/kits.ts';
import { publicCredits } from '../pages/organizations/organizer-credits.ts';
import { galleriesOfShow } from '../posts/album.ts';
import { storiesAbout } from '../posts/stories.ts';
import { body, type Call, type Env, keyOf, member, ownedBy, refuse, text } from '../server/http.ts';
import { canEditShow, opensPage, opensShow, seesSection } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { lineupOf, memberListing, previousDatesOf, publicFacts, savedUpdate } from './listings.ts';
import { seeShow } from './saves.ts';
import type { ShowRecord } from './shows.ts';

/** The show, if the member may open it. */
export const memberShow = (town: Town, account: Account, id: string): ShowRecord => {
  const show = town.shows.get(id);
  // An unknown id and a show that the member may not open get the same 404, so the answer does not
  // tell which of the two it was.
  return show && opensShow(town, account, show) ? publicFacts(show) : refuse(404, 'This show is no longer available.');
};

/** The show of a call with every fact of it, if the member may change them. */
export const editableShow = (call: Call): ShowRecord => {
  const account = member(call);
  // Only the id is kept. Passing through `memberShow` first means that a member who cannot open
  // the show gets its 404, and the 403 below is left for those who can open it but not edit it.
  const { id } = memberShow(call.var.town, account, call.req.param('id') ?? '');
  if (!canEditShow(call.var.town, account, id)) refuse(403, 'You need permission to edit this show.');
  // The stored record is read again because `memberShow` hands out the result of `publicFacts`,
  // which is not the record to build an edit on. The cast holds, since the same id was found a
  // moment ago and nothing is awaited in between.
  return call.var.town.shows.get(id) as ShowRecord;
};

/**
 * Makes no access check for the show itself, so callers pass one that `memberShow` has let
 * through. Optional parts are spread in conditionally, which leaves their keys out of the answer
 * instead of sending them empty.
 */
const showPage = (town: Town, show: ShowRecord, account: Account): EventPage | TeaserPage => {
  const event = memberListing(town, show, account);
  // A teaser ends here, before plans, lineup, set times or edit history are looked up. Anything
  // added below this line is therefore withheld from teasers, and anything added above it needs a
  // check of its own.
  if (show.teaser) return { event: { ...event, teaser: true } };
  const now = town.clock.now();
  const admission = communityAdmission(show, now);
  const update = savedUpdate(town, show, account);
  const venue = town.venues.get(show.venueId ?? '');
  const plan = town.plans.get(keyOf(account.id, show.id));
  // Without a memory of this show, the page gets an empty note and `featured: false`.
  const memory = ownedBy(town.memories, account.id).find((kept) => kept.show === show.id);
  // Items without `approvedAt` are sent as an empty list. `withBasics` drops the approval when the
  // date or the bill changes, so set times then disappear from the page until they are approved
  // again.
  const { approvedAt, items = [] } = show.publicSchedule ?? {};
  const performers = reviewedPerformers(town, show) ?? [];
  // The history skips edits without reported changes and those that `recordEdit` marked as early.
  // It copies only `at` and `changes`, because an edit may also hold a note meant for the staff
  // alone.
  return {
    event,
    admission,
    ...(update && { savedUpdate: update }),
    ...(venue && { venue: { id: venue.id, name: venue.name } }),
    ...(plan && { going: { going: plan.going, audience: plan.audience, revision: plan.revision } }),
    lineup: lineupOf(town, show).map((act) => ({
      ...act,
      ...musicOf(town, account, act.id),
      performed: performers.includes(act.id),
      genres: town.bands.get(act.id)?.genres ?? [],
    })),
    setTimes: approvedAt ? items : [],
    ...(approvedAt && { setTimesApprovedAt: approvedAt }),
    memory: {
      canWrite: admission.past && town.attendance.has(keyOf(account.id, show.id)),
      note: memory?.note ?? '',
      featured: memory?.featured ?? false,
    },
    attendance: { verified: Boolean(entryTonight(town, account.id, show.id)), checkinOpen: isCheckinOpen(town, show) },
    canEdit: canEditShow(town, account, show.id),
    archive: Boolean(archiveEntryOf(town, show)),
    history: {
      updates: show.edits
        .filter(({ changes, early }) => changes.length && !early)
        .map(({ at, changes }) => ({ at, changes })),
      previousDates: previousDatesOf(show),
    },
    organizers: publicCredits(town, show),
    editorial: storiesAbout(town, show.id),
    galleries: galleriesOfShow(town, account, show.id),
    source: {
      provider: show.provider ?? 'K.X show catalog',
      ...(show.descriptionSource && {
        descriptionProvider: show.descriptionSource.provider,
        descriptionAt: show.descriptionSource.fetchedAt,
      }),
    },
    flyerCredit: { ...show.flyerCredit, name: show.flyerCredit?.name || (show.flyer?.credit ?? '') },
    sharePath: `/community/show/${encodeURIComponent(show.id)}`,
  };
};

/** People the member follows who are going, as far as they let it be seen. */
const friendsGoing = (town: Town, viewer: Account, show: string): FriendsGoing => {
  // A followed target may carry a `profile:` prefix, which is cut off to get the account id.
  // Targets that match no account drop out.
  const friends = followedBy(town, viewer.id).flatMap((target) => {
    const friend = town.accounts.get(target.replace(/^profile:/, ''));
    if (!friend) return [];
    const plan = town.plans.get(keyOf(friend.id, show));
    if (!plan?.going || plan.audience === 'only_you') return [];
    // Going with a wider audience is not enough: the friend's page and its plans section must both
    // be open to this viewer.
    if (!opensPage(town, viewer, friend) || !seesSection(town, viewer, friend, 'plans')) return [];
    return [{ ...cardOf(town, friend), roles: town.profiles.get(friend.id)?.roles ?? [] }];
  });
  // The total counts only friends who passed every check. If three followed people are going and
  // one chose `only_you`, it is at most 2, so it does not hint at a hidden plan.
  return { total: friends.length, friends };
};

export const routes = new Hono<Env>()
  .get('/events/:id', (call) => {
    const account = member(call);
    const { town } = call.var;
    return call.json(showPage(town, memberShow(town, account, call.req.param('id')), account));
  })
  .get('/event-friends/:id', (call) => {
    const account = member(call);
    const { town } = call.var;
    // `memberShow` runs before the friends are gathered, so nobody learns who is going to a show
    // that they may not open.
    return call.json(friendsGoing(town, account, memberShow(town, account, call.req.param('id')).id));
  })
  .post('/show-seen', async (call) => {
    const account = member(call);
    const { eventId, revision } = await body(call);
    seeShow(call.var.town, account.id, text(eventId) || refuse(400, 'Choose a show.'), Number(revision));
    return call.json({});
  })
  .get('/workspace/duplicate-shows/destination', (call) => {
    member(call);
    const survivor = call.var.town.shows.get(call.req.query('show') ?? '')?.mergedInto;
    // A show that is unknown or was never merged gets an empty object, not a 404.
    return call.json((survivor ? { destination: `#/event/${encodeURIComponent(survivor)}` } : {}) satisfies Successor);
  });
