/** What members keep for themselves: saved shows, and where they are going. */

import { Hono } from 'hono';
import type { GoingAnswer, GoingPlan, MergedSaves, PlanGroup, SavedShows } from '../../site/records/show-answers.ts';
import { eventAdmission } from '../../site/shows/shared/event-admission.ts';
import type { Account } from '../account/people.ts';
import { body, checkRevision, type Env, keyOf, member, oneOf, ownedBy, refuse, text, yesOrNo } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { isOpen, memberListing, publicFacts, soonestFirst } from './listings.ts';
import { setSave } from './saves.ts';
import { memberShow } from './show-page.ts';
import type { ShowRecord } from './shows.ts';

/**
 * Serves what a member keeps about shows: the saved ones sorted into groups, single saves, saves
 * merged from a device, and a plan to go. Both kinds of record live in the town's stores under a
 * key of account and show. Plans carry a revision that each write must match and then raises;
 * saves have no such check, and repeating one changes nothing.
 */
const groupOf = (town: Town, show: ShowRecord): PlanGroup => {
  const { past, cancelled, postponed } = eventAdmission(show, town.clock.now());
  const moved = Boolean(show.previousDate && show.previousDate !== show.date);
  // Postponed outranks past, so a postponed show whose date has gone by is still 'changed', while
  // a cancelled one moves to 'past'.
  if (past && !postponed) return 'past';
  return cancelled || postponed || moved ? 'changed' : 'upcoming';
};

/**
 * Merged and unpublished shows are skipped, but their saves stay in the store, which lets
 * savesView count them as unavailable.
 */
export const savedShows = (town: Town, account: Account): ShowRecord[] =>
  ownedBy(town.saves, account.id)
    .flatMap(({ show }) => {
      const held = town.shows.get(show);
      return held && isOpen(held) ? [publicFacts(held)] : [];
    })
    .sort(soonestFirst);

const savesView = (town: Town, account: Account): SavedShows => {
  const shown = savedShows(town, account);
  const events = shown.map((show) => ({ ...memberListing(town, show, account), planGroup: groupOf(town, show) }));
  const there = new Set(shown.map(({ id }) => id));
  // Only the id is given, as nothing else about such a show may be told.
  const unavailable = ownedBy(town.saves, account.id).flatMap(({ show }) => (there.has(show) ? [] : [{ id: show }]));
  const count = (group: PlanGroup) => events.filter(({ planGroup }) => planGroup === group).length;
  return {
    events,
    counts: { upcoming: count('upcoming'), past: count('past'), changed: count('changed') },
    unavailableCount: unavailable.length,
    unavailable,
  };
};

const audiences = ['only_you', 'followers', 'everyone'] as const;

export const routes = new Hono<Env>()
  .get('/saves', (call) => call.json(savesView(call.var.town, member(call))))
  .post('/save', async (call) => {
    const account = member(call);
    const { town } = call.var;
    const { eventId, saved } = await body(call);
    const id = text(eventId);
    // The lookup runs only when saving, so a member can still remove a save whose show has gone.
    if (yesOrNo(saved, 'Say whether to save the show.')) memberShow(town, account, id);
    setSave(town, account.id, id, Boolean(saved));
    return call.json({});
  })
  .post('/plans/merge', async (call) => {
    const account = member(call);
    const { town } = call.var;
    const { expectedUserId, ids } = await body(call);
    // Keeps saves from the device out of another account if the member switched in the meantime.
    if (expectedUserId !== account.id) return refuse(409, 'Your account changed. Review the device saves again.');
    if (!Array.isArray(ids) || ids.length > 200) return refuse(400, 'Add up to 200 shows at a time.');
    const merged = ids.flatMap((original: unknown) => {
      const named = town.shows.get(String(original));
      // A merged show is replaced by the one it went into, one step deep. If that one is not
      // found, the merged record stays and isOpen turns it away.
      const show = town.shows.get(named?.mergedInto ?? '') ?? named;
      if (!show || !isOpen(show)) return [];
      setSave(town, account.id, show.id, true);
      // The id goes back as it was sent, so the device can match it; ids that led nowhere are
      // missing from the answer.
      return [{ original: String(original) }];
    });
    return call.json({ merged } satisfies MergedSaves);
  })
  .get('/plans/:id/going', (call) => {
    const account = member(call);
    const { town } = call.var;
    const show = memberShow(town, account, call.req.param('id'));
    const plan = town.plans.get(keyOf(account.id, show.id));
    return call.json(
      (plan
        ? { plan: { going: plan.going, audience: plan.audience, revision: plan.revision } }
        : {}) satisfies GoingAnswer,
    );
  })
  .put('/plans/:id/going', async (call) => {
    const account = member(call);
    const { town } = call.var;
    const show = memberShow(town, account, call.req.param('id'));
    const key = keyOf(account.id, show.id);
    // With no plan yet the revision is 0 and the first write stores 1. A device that still sends 1
    // once another has stored 2 is refused.
    const revision = town.plans.get(key)?.revision ?? 0;
    const sent = await body<GoingPlan>(call);
    checkRevision(sent.revision, revision, 'Your plan changed on another device.');
    const audience = oneOf(audiences, sent.audience, 'Choose who can see this plan.');
    const { past, cancelled, postponed } = eventAdmission(show, town.clock.now());
    // Only going is refused; a member can still withdraw from a cancelled show.
    if (sent.going && (past || cancelled || postponed)) refuse(400, 'This show is not on as listed.');
    // Withdrawing stores going as false and does not delete the plan, so the revision keeps
    // counting.
    town.plans.set(key, {
      account: account.id,
      show: show.id,
      going: Boolean(sent.going),
      audience,
      revision: revision + 1,
    });
    return call.json({});
  });
