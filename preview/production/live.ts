/** The live state of a show: what is saved, a token that tells whether it changed, and who has it open. */

import { Hono } from 'hono';
import type { LiveField, Presence, ShowLiveUpdate } from '../../site/records/live-records.ts';
import { personName } from '../crew/crew-members.ts';
import { body, type Call, digest, type Env, keyOf, refuse, text } from '../server/http.ts';
import { showRights } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { guideState } from './guide/phases.ts';
import { type ShowAtWork, workOn } from './productions.ts';
import { liveSchedule } from './run-of-show/run-of-show.ts';

interface OpenTab extends LiveField {
  account: string;
  show: string;
  seen: number;
}

/**
 * Builds a new map on each call, so two towns do not share their open tabs.
 */
export const stores = () => ({ openTabs: new Map<string, OpenTab>() });

/** A tab that misses two heartbeats is gone. */
const presenceLasts = 20_000;

const presenceOn = (town: Town, show: string): Presence[] => {
  return [...town.openTabs.values()]
    .filter((tab) => {
      // Rights are checked on each read, so a member who loses access to the show disappears from
      // the list even while the tab keeps reporting. A tab seen exactly 20 seconds ago still
      // counts.
      const account = town.accounts.get(tab.account);
      const isOpen = town.clock.now() - tab.seen <= presenceLasts;
      return isOpen && tab.show === show && account && showRights(town, account, show).view;
    })
    .map(({ account, phase, field }) => ({ id: account, name: personName(town, account), phase, field }));
};

/** Records which field a member's tab is in. */
export const standIn = (town: Town, account: string, tab: string, show: string, place: LiveField): void => {
  // Clears out expired tabs of all shows, not just this one. Deleting from a Map while looping
  // over it is allowed.
  for (const [key, { seen }] of town.openTabs) if (town.clock.now() - seen > presenceLasts) town.openTabs.delete(key);
  // The key joins member and tab: two tabs of one member are two entries, and a tab that moves to
  // another show replaces its old entry.
  town.openTabs.set(keyOf(account, tab), { account, show, ...place, seen: town.clock.now() });
};

const answer = (call: Call, { town, show, production, rights }: ShowAtWork, state: object) => {
  const head = { revision: production.revision, canEdit: rights.edit };
  // The revision and the right to edit are part of the digest, so a change in either gives a new
  // token even if the state is the same. Presence is left out, or each heartbeat would make the
  // state look new.
  const token = digest([head, state]).slice(0, 24);
  // A caller that already has this state gets the head, token and presence without it.
  const news = call.req.query('token') === token ? {} : state;
  return call.json({ ...news, ...head, token, presence: presenceOn(town, show.id) } satisfies ShowLiveUpdate<object>);
};

export const routes = new Hono<Env>()
  .get('/workspace/shows/:id/live', (call) => {
    const isSchedule = call.req.query('scope') === 'schedule';
    // The schedule is open to anyone who may view the show. The guide needs the right to manage it
    // or to review phases, and either is enough.
    const work = workOn(call, isSchedule ? 'view' : 'manage', 'phaseReview');
    return answer(call, work, isSchedule ? liveSchedule(work.town, work.show.id) : guideState(work.town, work.show.id));
  })
  .post('/workspace/shows/:id/live', async (call) => {
    const { town, account, show } = workOn(call, 'view');
    const sent = await body(call);
    const tab = text(sent.tab, 80) || refuse(400, 'Name the tab that reports.');
    const place = { phase: text(sent.phase, 40), field: text(sent.field, 120) };
    // The key uses the caller's own account, so a member can close just their own tabs.
    if (sent.leave === true) town.openTabs.delete(keyOf(account.id, tab));
    else standIn(town, account.id, tab, show.id, place);
    return call.json({ ok: true });
  });
