/** What each member chose to see in their updates. */

import { Hono } from 'hono';
import {
  contentKinds,
  feedLocations,
  feedModes,
  feedOrders,
  feedPeriods,
  feedSources,
  keysOf,
} from '../../../site/posts/shared/feed-vocabulary.ts';
import type { FeedMode, FeedPreferenceChange, FeedPreferences, FeedView } from '../../../site/records/feed-records.ts';
import { follows } from '../../account/follow-graph.ts';
import { browsedScene } from '../../account/identity.ts';
import type { Account } from '../../account/people.ts';
import { cityOf } from '../../cities/scenes.ts';
import { sharedPage } from '../../pages/teams.ts';
import { body, checkRevision, type Env, keyOf, member, oneOf, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { changeSettings, settingsOf } from '../notifications/alerts.ts';
import { type StoredPost, sourceOf } from '../posts.ts';

/**
 * Keeps one set of feed choices per account and serves it at /feed/preferences. A read joins the
 * stored choices with two things held elsewhere: the inbox's muted sources and the scene being
 * browsed. A write names an action; its entry in the table of changes returns only the fields it
 * alters, which are laid over the held choices under a revision one higher. The unread count reads
 * the same choices through isWanted, so a change here also changes that number.
 */
type Choices = Omit<FeedPreferences, 'notifications' | 'scene'>;

export const stores = () => ({
  /** By account; absent until they choose something. */
  feedPreferences: new Map<string, Choices>(),
  /** Followed pages of which a member wants only what happens in their selected scene, by account and page. */
  sceneOnlyFollows: new Set<string>(),
});

const firstChoices: Choices = {
  revision: 1,
  mode: 'scene',
  views: {
    scene: { period: 'week', type: 'all', sort: 'recent', location: 'local' },
    following: { period: 'month', type: 'all', sort: 'recent', location: 'followed_locations' },
    explore: { period: 'month', type: 'all', sort: 'suggested', location: 'all_locations' },
  },
  hiddenTypes: [],
  muted: [],
  hiddenItems: [],
  starterDismissed: false,
};

/**
 * Accounts without a record all share the one firstChoices object, so whatever is returned here
 * must be copied, never altered in place. Their first stored change becomes revision 2.
 */
export const feedChoices = (town: Town, account: string): Choices => town.feedPreferences.get(account) ?? firstChoices;

/** Whether an update comes from another scene than the one to which a member has limited its source. */
export const isOutOfScene = (town: Town, id: string, source: string, sceneId: string): boolean => {
  // The limit to one scene counts only while the member still follows the source; a key left in
  // the set after that has no effect.
  const account = town.sceneOnlyFollows.has(keyOf(id, source)) && follows(town, id, source) && town.accounts.get(id);
  if (!account) return false;
  const [kind = '', page = ''] = source.split(':');
  // The update's own scene decides. Only when that is empty does the scene of the page named in
  // the source stand in, so 'venue:7' looks up the venue 7.
  return (sceneId || sharedPage(town, kind, page)?.sceneId) !== browsedScene(town, account);
};

/** Whether a member has neither hidden a post, nor its kind, nor muted where it comes from. */
export const isWanted = (town: Town, account: string, post: StoredPost): boolean => {
  const { muted, hiddenItems, hiddenTypes } = feedChoices(town, account);
  return (
    !muted.includes(sourceOf(post)) &&
    !isOutOfScene(town, account, sourceOf(post), post.sceneId) &&
    !hiddenItems.includes(`post:${post.id}`) &&
    !hiddenTypes.includes(post.contentType)
  );
};

const unknown = 'Choose from the list.';

export const modeFrom = (sent: unknown): FeedMode => oneOf(keysOf(feedModes), sent, unknown);

/**
 * The permitted locations depend on the mode, so a location taken from one view may be refused in
 * another.
 */
export const viewFrom = (mode: FeedMode, sent: Partial<Record<keyof FeedView, unknown>>): FeedView => ({
  period: oneOf(keysOf(feedPeriods), sent.period, unknown),
  type: oneOf(keysOf(feedSources), sent.type, unknown),
  sort: oneOf(keysOf(feedOrders), sent.sort, unknown),
  location: oneOf(keysOf(feedLocations(mode)), sent.location, unknown),
});

/** A source's notifications are off while it is muted in the inbox: both places show the one choice. */
const preferencesOf = (town: Town, account: Account): FeedPreferences => ({
  ...feedChoices(town, account.id),
  notifications: Object.fromEntries(settingsOf(town, account.id).muted.map((source) => [source, false])),
  scene: { name: cityOf(town, browsedScene(town, account)) },
});

/**
 * Removes the key before adding it at the end, so muting twice leaves one entry and unmuting
 * something absent changes nothing: adding 'a:1' to ['a:1', 'b:2'] gives ['b:2', 'a:1']. The
 * result is a new array and the held one stays intact.
 */
const listing = (list: string[], sent: unknown, isListed: boolean): string[] => {
  const key = /^\w+:./.test(text(sent, 300)) ? text(sent) : refuse(400, unknown);
  return [...list.filter((other) => other !== key), ...(isListed ? [key] : [])];
};

type Change = (held: Choices, sent: Partial<FeedPreferenceChange>, town: Town, account: string) => Partial<Choices>;

const changes: Record<FeedPreferenceChange['action'], Change> = {
  view({ views }, sent) {
    // The mode sent is both the view to edit and the one that becomes current. Sent fields are
    // laid over that view's held ones before the check, so a partial view keeps the rest.
    const mode = modeFrom(sent.mode);
    // Filtering the known kinds by what was sent drops unknown and repeated names and keeps a
    // fixed order. An empty array shows every kind again, while leaving the field out changes
    // nothing.
    const { hiddenTypes } = sent;
    return {
      mode,
      views: { ...views, [mode]: viewFrom(mode, { ...views[mode], ...sent.view }) },
      ...(Array.isArray(hiddenTypes) && {
        hiddenTypes: keysOf(contentKinds).filter((kind) => hiddenTypes.includes(kind)),
      }),
    };
  },
  hide: ({ hiddenItems }, { item }) => ({ hiddenItems: listing(hiddenItems, item, true) }),
  unhide: ({ hiddenItems }, { item }) => ({ hiddenItems: listing(hiddenItems, item, false) }),
  mute: ({ muted }, { source }) => ({ muted: listing(muted, source, true) }),
  unmute: ({ muted }, { source }) => ({ muted: listing(muted, source, false) }),
  // Writes to the inbox settings, not to the feed choices, and so returns no fields; the route
  // still raises the feed revision.
  notifications(_, { source, enabled }, town, account) {
    changeSettings(town, account, { muted: listing(settingsOf(town, account).muted, source, !enabled) });
    return {};
  },
  starter: () => ({ starterDismissed: true }),
};

export const routes = new Hono<Env>()
  .get('/feed/preferences', (call) => call.json(preferencesOf(call.var.town, member(call))))
  .put('/feed/preferences', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const sent = await body<FeedPreferenceChange & { revision: number }>(call);
    // Read after the body has arrived. Nothing is awaited from here to the store's update, so no
    // other request can slip in between the revision check and the write.
    const held = feedChoices(town, account.id);
    checkRevision(sent.revision, held.revision, 'Your feed choices were changed elsewhere.');
    const change = changes[oneOf(keysOf(changes), sent.action, unknown)](held, sent, town, account.id);
    town.feedPreferences.set(account.id, { ...held, ...change, revision: held.revision + 1 });
    return call.json(preferencesOf(town, account));
  });
