/** Shows that a page has reposted for its followers. */
import { Hono } from 'hono';
import type { RepostState } from '../../site/records/photo-records.ts';
import type { ShowRepostList, ShowRepostOptions } from '../../site/records/show-repost-records.ts';
import { hour } from '../server/clock.ts';
import { body, type Env, member, refuse, text, yesOrNo } from '../server/http.ts';
import { pageRights } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { comingShows, isListed, publicFacts } from '../shows/listings.ts';
import { memberShow } from '../shows/show-page.ts';
import { isArchived, pageCard, pagesOf } from './teams.ts';

/**
 * Lets bands put shows on their page for followers and take them down again. A repost stores just
 * the page, the show and the time; title, date, venue and flyer are looked up at each read, so a
 * changed show appears with its current facts. The POST route settles the sender's rights before
 * it touches the shared `showReposts` map. The duplicate check, the removal and the `reposted`
 * mark in the options find reposts by page and show, not by id.
 */
export interface StoredShowRepost {
  id: string;
  /** The page's kind and id, as in `artist:<id>`. */
  page: string;
  show: string;
  /**
   * Epoch milliseconds on the town's clock; the list sorts by it and sends it as an ISO string.
   */
  at: number;
}

export const stores = () => ({ showReposts: new Map<string, StoredShowRepost>() });

/**
 * Replaces just the first colon: page `artist:velvet-hinge` with show `s1` gives
 * `repost-artist-velvet-hinge-s1`.
 */
const repostId = (page: string, show: string): string => `repost-${page.replace(':', '-')}-${show}`;

/** Searches by page and show: after a merge, the id may still contain the old ones. */
const repostsOf = (town: Town, page: string, show: string): StoredShowRepost[] =>
  [...town.showReposts.values()].filter((repost) => repost.page === page && repost.show === show);

const repostShow = (town: Town, page: string, show: string, at = town.clock.now()): void => {
  const id = repostId(page, show);
  // Reposting the same show again changes nothing, so the first time and the place in the list
  // stay.
  if (!repostsOf(town, page, show).length) town.showReposts.set(id, { id, page, show, at });
};

const showRepostsOf = (town: Town, page: string): ShowRepostList => {
  const { id, href, name } = pageCard(town, page) ?? refuse(404, 'This band is not available.');
  const items = [...town.showReposts.values()]
    .filter((repost) => repost.page === page)
    .sort((one, other) => other.at - one.at)
    .flatMap((repost) => {
      const show = town.shows.get(repost.show);
      // The stored repost is kept, so it reappears if the show is listed again.
      if (!show || !isListed(show)) return [];
      const { title, date, venue = '', flyer } = publicFacts(show);
      const event = { id: show.id, title, date, venue, ...(flyer && { flyer }) };
      return { id: repost.id, created: new Date(repost.at).toISOString(), repostedBy: { id, href, name }, event };
    });
  return { items };
};

export const routes = new Hono<Env>()
  .get('/events/:id/repost-options', (call) => {
    const { town } = call.var;
    const account = member(call);
    const show = memberShow(town, account, call.req.param('id'));
    const pages = pagesOf(town, account.id, 'artist')
      .filter(({ id }) => !isArchived(town, `artist:${id}`))
      .map(({ id, name }) => ({ id, name, reposted: repostsOf(town, `artist:${id}`, show.id).length > 0 }));
    return call.json({ pages } satisfies ShowRepostOptions);
  })
  .get('/bands/:id/show-reposts', (call) => {
    member(call);
    return call.json(showRepostsOf(call.var.town, `artist:${call.req.param('id')}`));
  })
  .post('/bands/:id/show-reposts', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const page = `artist:${call.req.param('id')}`;
    const sent = await body(call);
    const show = text(sent.eventId);
    const reposted = yesOrNo(sent.reposted, 'Say whether to repost.');
    const rights = pageRights(town, account, page);
    // Administrators may take a repost down, but make none in a band's name.
    if (isArchived(town, page) || !(rights.member || (rights.edit && !reposted)))
      refuse(403, 'Only approved members of this band can repost shows to its page.');
    // Removal does not go through `memberShow` or `isListed`, so a repost can be taken down after
    // its show has stopped being listed. Finding none is no error.
    if (!reposted) for (const { id } of repostsOf(town, page, show)) town.showReposts.delete(id);
    else if (isListed(memberShow(town, account, show))) repostShow(town, page, show);
    else refuse(400, 'Only a published show can be reposted.');
    return call.json({ reposted } satisfies RepostState);
  });

export const seed = (town: Town): void => {
  // Stays empty if no coming show includes this band.
  const next = comingShows(town).find(({ artistIds }) => artistIds.includes('velvet-hinge'));
  if (next) repostShow(town, 'artist:velvet-hinge', next.id, town.clock.now() - 7 * hour);
};
