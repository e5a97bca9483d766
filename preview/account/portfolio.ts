/** Photos that photographers show on their pages. Picture, credits and permission are those of the file in `media`. */

import { Hono } from 'hono';
import type { PhotoCredit, PortfolioPost } from '../../site/records/media-records.ts';
import type { Made } from '../../site/records/plain-answers.ts';
import type { PortfolioPhoto } from '../../site/records/profile-records.ts';
import { changeMedia, creditsFrom, ownMedia, permits, type StoredMedia } from '../posts/media.ts';
import { checkPublishable, permissionsFrom } from '../posts/media-rules.ts';
import { asPhoto } from '../posts/photo-view.ts';
import { body, type Env, member, ownedBy, refuse, text } from '../server/http.ts';
import { opensPage, seesSection } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import type { Account } from './people.ts';

export const stores = () => ({
  /** By the id of the file. */
  portfolio: new Map<string, { id: string; account: string; at: number }>(),
});

export const isPhotographer = (town: Town, account: Account): boolean =>
  town.profiles.get(account.id)?.types.includes('photographer') ?? false;

/** Puts a file into its owner's portfolio. One that is already there keeps its place. */
export const publish = (town: Town, id: string, at?: number): void => {
  const media = town.media.get(id);
  if (!media) return;
  media.visibility = 'public';
  if (!town.portfolio.has(id)) town.portfolio.set(id, { id, account: media.account, at: at ?? media.at });
};

/** Ends portfolio and gallery publication, and with it every feature and repost. The file stays in the library. */
export const withdraw = (town: Town, media: StoredMedia): void => {
  media.visibility = 'private';
  town.portfolio.delete(media.id);
  for (const [key, { photo }] of town.reposts) if (photo === media.id) town.reposts.delete(key);
};

export const isInPortfolio = (town: Town, media: StoredMedia): boolean =>
  town.portfolio.has(media.id) && permits(media, 'portfolio');

/** Others see a portfolio once staff have approved the photographer, and as far as the page's audiences allow. */
export const seesPortfolio = (town: Town, viewer: Account | undefined, owner: Account): boolean =>
  viewer?.id === owner.id ||
  (Boolean(
    town.profiles.get(owner.id)?.reviews.some(({ type, status }) => type === 'photographer' && status === 'approved'),
  ) &&
    opensPage(town, viewer, owner) &&
    seesSection(town, viewer, owner, 'media'));

export const portfolioOf = (town: Town, account: string): PortfolioPhoto[] =>
  ownedBy(town.portfolio, account).flatMap(({ id }) => {
    const media = town.media.get(id);
    if (!media || !isInPortfolio(town, media)) return [];
    const { photographerId, noBand } = media.credits;
    // Portfolio photos have their address in `url`, not in `src`.
    const { src, ...photo } = asPhoto(town, town.accounts.get(account), media);
    return { ...photo, url: media.url, photographerId, noBand, revision: media.revision };
  });

type SentPhoto = PhotoCredit & { caption: string };

/** The page editor sends the credits of every portfolio photo again; only a real change is a new revision. */
export const recredit = (town: Town, account: Account, sent: SentPhoto & { id: string }): void => {
  const media = town.media.get(sent.id);
  if (media?.account !== account.id || !town.portfolio.has(media.id)) return;
  const next = { credits: creditsFrom(town, sent), caption: text(sent.caption, 600) };
  if (JSON.stringify(next) !== JSON.stringify({ credits: creditsFrom(town, media.credits), caption: media.caption }))
    changeMedia(town, media, next);
};

export const routes = new Hono<Env>()
  .post('/portfolio', async (call) => {
    const { town } = call.var;
    const account = member(call);
    if (!isPhotographer(town, account)) return refuse(403, 'Portfolio posting is available to photographers.');
    const sent = await body<PortfolioPost>(call);
    const media = ownMedia(town, account, sent.mediaId);
    const credits = creditsFrom(town, sent);
    const next = { credits, creatorName: credits.credit, caption: text(sent.caption, 600), ...permissionsFrom(sent) };
    checkPublishable({ ...media, ...next });
    changeMedia(town, media, { ...next, legacy: false });
    publish(town, media.id, town.clock.now());
    return call.json({ id: media.id } satisfies Made);
  })
  .delete('/portfolio/:id', (call) => {
    const { town } = call.var;
    const id = call.req.param('id');
    const media = town.media.get(id);
    if (!media || town.portfolio.get(id)?.account !== member(call).id)
      return refuse(404, 'This photo is not in your portfolio.');
    changeMedia(town, media, {});
    withdraw(town, media);
    return call.json({});
  });
