/** The universal search, and the suggestions that come while a member types. */

import { Hono } from 'hono';
import { sought } from '../../../site/kit/words.ts';
import type { SearchPage, SearchResult } from '../../../site/records/search-records.ts';
import { browsedScene } from '../../account/identity.ts';
import { cityOf } from '../../cities/scenes.ts';
import { reactionTotals } from '../../community/reactions.ts';
import { isArchived } from '../../pages/teams.ts';
import { genres } from '../../sample/roster.ts';
import { type Env, member, refuse, text } from '../../server/http.ts';
import { isAdministrator } from '../../server/rights.ts';
import { withAliases } from '../../staff/records/genre-aliases.ts';
import { pageOf } from '../listed.ts';
import { type Findable, finders } from './findable.ts';

const pageSize = 24;

/** Case, accents, apostrophes and an @ make no difference. */
const folded = (words = ''): string => sought(words.normalize('NFD').replace(/\p{M}/gu, ''));

/**
 * A Findable that has matched. The rank serves the sorting alone and is gone before the answer is
 * sent.
 */
interface Match extends Findable {
  /** The lower, the better. */
  rank: number;
}

/** Every word must be found somewhere. Titles that begin with the query come first, then other titles. */
const match = (found: Findable, query: string): Match[] => {
  // The query arrives already folded. An empty one splits into a single empty word, which every
  // title contains, so all candidates match with rank 0 and a search without words lists
  // everything of its kind.
  const wanted = query.split(/\s+/);
  const title = folded(found.hit.title);
  const missing = wanted.filter((word) => !title.includes(word));
  // For "moon", Moonlight ranks 0, Second Hand Moon 1 and Honeymoon 2. Words that all stand in the
  // title but not side by side also rank 2.
  if (!missing.length) return [{ ...found, rank: title.startsWith(query) ? 0 : title.includes(` ${query}`) ? 1 : 2 }];
  const others = Object.entries(found.words);
  // Each word missing from the title may be found in a different field, and the first field that
  // holds it counts.
  const places = missing.map((word) => others.find(([, words]) => folded(words).includes(word)));
  const [label, words = ''] = places[0] ?? [];
  if (places.includes(undefined)) return [];
  // The reason tells only where the first missing word was found. A field longer than 70
  // characters is not quoted whole; the folded word stands in for it.
  const matchReason = words.length > 70 ? `${label}: “${missing[0]}”` : `${label}: ${words}`;
  return [{ ...found, hit: { ...found.hit, matchReason }, rank: 3 }];
};

type Order = (one: Match, other: Match) => number;

const newest: Order = (one, other) => other.at - one.at;
/**
 * A find without a next date gets "9", which sorts behind years that begin with 1 or 2.
 */
const soonest: Order = (one, other) => (one.next ?? '9').localeCompare(other.next ?? '9');
/**
 * Each comparison that ties gives 0 and hands over to the next one.
 */
const relevant: Order = (one, other) => one.rank - other.rank || soonest(one, other) || newest(one, other);

const orders = new Map<string | undefined, Order>([
  ['soon', soonest],
  ['date', soonest],
  ['new', newest],
  ['popular', ({ hit: one }, { hit: other }) => (other.reactionTotal ?? 0) - (one.reactionTotal ?? 0)],
]);

/** Suggestions look at every kind once; photographers and vendors are among the people. */
const suggested = [...finders.keys()].filter((kind) => kind !== 'photographer' && kind !== 'vendor');

export const routes = new Hono<Env>().get('/search', (call) => {
  const { town } = call.var;
  const viewer = member(call);
  const {
    q,
    kind = '',
    tag,
    sort,
    scope,
    location,
    suggest,
    offset,
    includeGhost,
    photoVenue,
    photographer,
  } = call.req.query();
  if (includeGhost && !isAdministrator(viewer)) refuse(403, 'Only administrators can include Ghost identities.');
  const query = folded(text(q, 120));
  const scene = browsedScene(town, viewer);
  // An explicit scope wins over location, even when it is empty, because only a missing scope
  // falls through.
  const isWide = (scope ?? location) === 'all';
  const totals = reactionTotals(town);
  // The venue and photographer filters bind photos alone; hits of other types pass them untouched.
  const passes = ({ type, tags, venueId, photographerUsername }: SearchResult): boolean =>
    (!tag || withAliases(town, tags).includes(tag)) &&
    (type !== 'photo' ||
      ((!photoVenue || venueId === photoVenue) && (!photographer || photographerUsername === photographer)));

  // Matching runs after the filters, so words are compared only for hits that this search may
  // show. A find without a scene belongs to every scene, and an unknown kind finds nothing.
  const hits = (suggest ? suggested : [kind])
    .flatMap((asked) => finders.get(asked)?.(town, viewer, Boolean(includeGhost)) ?? [])
    .filter(({ sceneId, hit }) => (isWide || !sceneId || sceneId === scene) && passes(hit))
    .filter(({ hit }) => !isArchived(town, `${hit.type}:${hit.id}`))
    .flatMap((found) => match(found, query))
    .map(({ hit, ...found }) => {
      // Totals are added before the sort because the popular order reads them. An inaccessible
      // profile counts as 0, so neither its card nor its place in that order tells the real
      // number.
      const reactionTotal = hit.profileAccessible === false ? 0 : (totals.get(`${hit.type}:${hit.id}`) ?? 0);
      return { ...found, hit: { ...hit, reactionTotal } };
    })
    .sort((one, other) => orders.get(sort)?.(one, other) || relevant(one, other))
    .map(({ hit }) => hit);

  // Suggestions follow the order of the kinds, three of each at most, and hits keep their sorted
  // order within a kind. People carry the type profile in their hits. The total still counts
  // everything: ten matching shows give three items and add ten.
  const fewOfEach = () =>
    suggested.flatMap((kind) => hits.filter(({ type }) => type === (kind === 'people' ? 'profile' : kind)).slice(0, 3));
  return call.json({
    ...(suggest ? { items: fewOfEach(), nextOffset: null } : pageOf(hits, offset, pageSize)),
    total: hits.length,
    scopeLabel: isWide ? 'Searching all scenes.' : `Searching the ${cityOf(town, scene)} scene.`,
    genres,
  } satisfies SearchPage);
});
