/** Members' reactions to shows, posts, people and everything else in the scene. */

import { Hono } from 'hono';
import type {
  ReactedType,
  ReactionCounts,
  ReactionKind,
  ReactionSummary,
} from '../../site/records/reaction-records.ts';
import type { Account } from '../account/people.ts';
import { seesAward } from '../book/book-pages.ts';
import { photoFor } from '../posts/album.ts';
import { isLive, readsPost } from '../posts/posts.ts';
import { body, type Call, type Env, keyOf, member, refuse } from '../server/http.ts';
import { mayMeet, opensShow } from '../server/rights.ts';
import type { Town } from '../server/town.ts';

/**
 * A member has at most one reaction to a thing, because the store's key is made of these two.
 * Another kind replaces the first.
 */
export interface Reaction {
  account: string;
  /** The kind and the id of the thing, joined by a colon. */
  item: string;
  kind: ReactionKind;
  /**
   * When the present kind was chosen, by the town's clock. Changing the kind sets it anew.
   */
  at: number;
}

export const stores = () => ({
  /** By member and thing. */
  reactions: new Map<string, Reaction>(),
});

/**
 * The post route refuses any other kind. Null is not listed, as it means taking a reaction back.
 */
export const reactionKinds: ReactionKind[] = [
  'love',
  'broken_heart',
  'surprised',
  'happy',
  'astonished',
  'dead',
  'tired',
];

/**
 * Does no checks of its own: the route makes sure that the thing is there and the kind is known.
 * Null deletes, and deleting a reaction that was never made does nothing.
 */
export const react = (town: Town, account: string, item: string, kind: ReactionKind | null): void => {
  const key = keyOf(account, item);
  if (kind) town.reactions.set(key, { account, item, kind, at: town.clock.now() });
  else town.reactions.delete(key);
};

/** How many reactions each thing has had, in all or between two instants. */
export const reactionTotals = (town: Town, from = 0, to = Number.POSITIVE_INFINITY): Map<string, number> => {
  const totals = new Map<string, number>();
  // Both ends count: from 1000 to 2000 takes in reactions at 1000 and at 2000. Two periods that
  // share an instant would both count a reaction made then.
  for (const { item, at } of town.reactions.values())
    if (at >= from && at <= to) totals.set(item, (totals.get(item) ?? 0) + 1);
  return totals;
};

/** Whether the thing is there for a viewer to react to. */
const isThere = (town: Town, viewer: Account | undefined, type: string, id: string): boolean => {
  // The type is not looked at yet, so the id is tried in all three stores. Only the result that
  // belongs to the asked type is used below.
  const show = town.shows.get(id);
  const post = town.posts.get(id);
  const person = town.accounts.get(id);
  return Boolean(
    new Map(
      Object.entries({
        // Each check is a function, so only the one for the asked type runs. The Map holds just
        // these names: an unknown type, even one like "toString", finds nothing and counts as not
        // there.
        photo: () => photoFor(town, viewer, id),
        event: () => show && opensShow(town, viewer, show),
        artist: () => town.bands.has(id),
        venue: () => town.venues.has(id),
        profile: () => person && mayMeet(town, viewer, person),
        post: () => post && isLive(town, post) && readsPost(town, viewer, post),
        achievement: () => seesAward(town, viewer, id),
        editorial: () => town.stories.has(id),
      } satisfies Record<ReactedType, unknown>),
    ).get(type)?.(),
  );
};

type Asked = Pick<ReactionSummary, 'type' | 'id'>;

const summaries = (town: Town, viewer: Account | undefined, asked: Asked[]): ReactionSummary[] => {
  // Starts an empty count for each asked thing, so that a single pass over all reactions can fill
  // them. A thing asked for twice shares one count and gets the same answer twice.
  const wanted = new Map(asked.map(({ type, id }) => [`${type}:${id}`, new Map<ReactionKind, number>()]));
  for (const { item, kind } of town.reactions.values()) {
    const counts = wanted.get(item);
    counts?.set(kind, (counts.get(kind) ?? 0) + 1);
  }
  return asked.map(({ type, id }) => {
    const item = `${type}:${id}`;
    // A thing that the viewer may not see gives away no counts, only that it is unavailable.
    if (!isThere(town, viewer, type, id)) return { type, id, counts: [], mine: null, unavailable: true };
    // Only kinds that somebody chose are listed. Two "love" and one "dead" give two entries, and
    // the other kinds are absent rather than 0.
    return {
      type,
      id,
      counts: [...(wanted.get(item) ?? [])].map(([kind, count]) => ({ kind, count })),
      mine: town.reactions.get(keyOf(viewer?.id, item))?.kind ?? null,
    };
  });
};

/**
 * Items after the first 25 are dropped without an error, so a page with more has to ask several
 * times.
 */
const most = 25;

const askedFor = (call: Call): Asked[] => {
  try {
    // Without `items` the list is empty. Text that is not JSON, and values that have no `slice`,
    // such as 5 or null, throw here and end in the 400 below.
    return JSON.parse(call.req.query('items') ?? '[]').slice(0, most);
  } catch {
    return refuse(400, 'These items cannot be read.');
  }
};

export const routes = new Hono<Env>()
  .get('/reaction-counts', (call) =>
    call.json({ items: summaries(call.var.town, call.var.account, askedFor(call)) } satisfies ReactionCounts),
  )
  .post('/react', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const { type = '', id = '', kind } = await body<{ type: ReactedType; id: string; kind: ReactionKind | null }>(call);
    if (!type || !isThere(town, account, type, id)) return refuse(404, 'This is no longer here.');
    if (kind && !reactionKinds.includes(kind)) return refuse(400, 'Choose one of the reactions.');
    // A kind that was left out counts as null too, so it takes the reaction back.
    react(town, account.id, `${type}:${id}`, kind ?? null);
    // Counted again after the change, so the caller gets the new totals and its own reaction at
    // once.
    return call.json(summaries(town, account, [{ type, id }])[0]);
  });
