/** The latest searches of each member, for their eyes only. */
import { Hono } from 'hono';
import type { SearchHistory } from '../../../site/records/search-records.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { body, type Env, member, oneOf, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';

/**
 * The limit applies when the list is written, so an eleventh search pushes out the oldest.
 */
const most = 10;

export const stores = () => ({
  /** By account, the latest first. */
  searchHistory: new Map<string, string[]>(),
});

export const routes = new Hono<Env>()
  .get('/search-history', (call) => {
    const queries = call.var.town.searchHistory.get(member(call).id) ?? [];
    return call.json({ items: queries.map((q) => ({ q })) } satisfies SearchHistory);
  })
  .post('/search-history', async (call) => {
    const { searchHistory } = call.var.town;
    const { id } = member(call);
    const sent = await body(call);
    const action = oneOf(['remember', 'remove', 'clear'], sent.action, 'Choose what to do with the search.');
    const query = text(sent.q, 120);
    // The same words in another case count as one search. With Corner Cellar and ear plugs held,
    // remembering "corner cellar" gives corner cellar, ear plugs: the new spelling moves to the
    // front and the old one goes.
    const others = (searchHistory.get(id) ?? []).filter((held) => held.toLowerCase() !== query.toLowerCase());
    const kept = { remember: [query, ...others], remove: others, clear: [] }[action];
    // An empty query is dropped here, so remembering blank text adds nothing. Clear stores an
    // empty list and keeps the key.
    searchHistory.set(id, kept.filter(Boolean).slice(0, most));
    return call.json({});
  });

export const seed = (town: Town): void =>
  void town.searchHistory.set(sampleId('juno.park'), ['kite hospital', 'Corner Cellar', 'ear plugs']);
