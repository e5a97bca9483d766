/** The updates feed: which updates a member is given, in which order, and why. */

import { Hono } from 'hono';
import type {
  FeedMode,
  FeedPage,
  FeedUpdate,
  FeedView,
  StarterSuggestion,
} from '../../../site/records/feed-records.ts';
import { follows } from '../../account/follow-graph.ts';
import { browsedScene } from '../../account/identity.ts';
import type { Account } from '../../account/people.ts';
import { cityOf } from '../../cities/scenes.ts';
import { reactionTotals } from '../../community/reactions.ts';
import { hour } from '../../server/clock.ts';
import { type Env, keyOf, member } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { comingShows } from '../../shows/listings.ts';
import { listedShow, memberTypes, pageOf, showDay } from '../listed.ts';
import { feedChoices, isOutOfScene, modeFrom, viewFrom } from './preferences.ts';
import { type Candidate, candidatesFor, sourceFor } from './updates.ts';

const pageSize = 12;
/**
 * The 0 of `all` stands for no limit, not for an empty period: `updatesFor` then starts at time 0.
 */
const days: Record<FeedView['period'], number> = { day: 1, week: 7, month: 31, year: 366, all: 0 };

/**
 * This key has the same form as the hidden items, the muted sources and the reaction totals, so
 * they can be compared directly. Changing it would break those matches.
 */
const keyFor = ({ card }: Candidate): string => `${card.type}:${card.id}`;

/** The filter "Source": a kind of update, or a kind of author. */
const comesFrom = (town: Town, type: FeedView['type'], { card, sources: [author = ''] }: Candidate): boolean => {
  if (type === 'all' || type === card.type) return true;
  // A show that nobody reposted matches only the type `event`, which the line above has already
  // let through.
  if (card.type === 'event' && !card.repostedBy) return false;
  const [kind, id = ''] = author.split(':');
  const profile = kind === 'profile' && town.profiles.get(id);
  if (!profile) return type === kind;
  // An update by `profile:7` passes for `people`, and for `photographer` only if that profile has
  // this member type. Without a known profile, the author's kind itself must match, as `venue:3`
  // does for `venue`.
  return type === 'people' || (['photographer', 'vendor'].includes(type) && memberTypes(profile).includes(type));
};

/** Why an update concerns this member: they saved the show, wrote the update or follow its source. */
const tieOf = (town: Town, { id }: Account, { sources, show }: Candidate): string | undefined => {
  // The first tie that holds gives the text. `updatesFor` and `startersFor` also use the result as
  // a yes or no, so the `following` mode includes saved shows and the member's own updates.
  if (show && town.saves.has(keyOf(id, show.id))) return 'U saved this show.';
  if (sources.includes(`profile:${id}`)) return 'This is your own update.';
  const followed = sources.find((source) => follows(town, id, source));
  return followed && `U follow ${sourceFor(town, followed)?.name}.`;
};

const reasons: Record<FeedView['sort'], string> = {
  recent: 'Newest updates come first.',
  popular: 'Updates with the most reactions in this period come first.',
  suggested: 'Recent updates with many reactions come first, and so do your favorite genres.',
};

interface Asked {
  mode: FeedMode;
  view: FeedView;
  /** Later updates are left out, so that every page of one visit comes from the same list. */
  until: number;
}

const updatesFor = (town: Town, viewer: Account, all: Candidate[], { mode, view, until }: Asked): FeedUpdate[] => {
  const { muted, hiddenItems, hiddenTypes } = feedChoices(town, viewer.id);
  const scene = browsedScene(town, viewer);
  const since = days[view.period] && until - days[view.period] * 24 * hour;
  const totals = reactionTotals(town, since, until);
  const liked = town.profiles.get(viewer.id)?.favorite_genres ?? [];
  // An update that is about something else counts the reactions to that, not to its own card. The
  // totals cover just the chosen period.
  const total = (update: Candidate) => totals.get(update.about ?? keyFor(update)) ?? 0;
  const weights: Record<FeedView['sort'], (update: Candidate) => number> = {
    recent: () => 0,
    popular: total,
    // Age in days divides the score. Three reactions after two days give (1 + 3) / √4 = 2, and so
    // does a show without reactions in a favorite genre after seven days: (1 + 5) / √9 = 2.
    suggested: (update) =>
      (1 + total(update) + (update.show?.genres.some((genre) => liked.includes(genre)) ? 5 : 0)) /
      Math.sqrt(2 + (until - (update.at ?? 0)) / (24 * hour)),
  };
  const weight = weights[view.sort];

  const told = (update: Candidate): FeedUpdate => {
    const { card, contentType, at, sceneId, show } = update;
    // Sources that can no longer be looked up are dropped, so the author named is the first one
    // left.
    const sources = update.sources.flatMap((key) => sourceFor(town, key) ?? []);
    const [author] = sources;
    const place = cityOf(town, sceneId);
    const tie = tieOf(town, viewer, update) ?? (sceneId === scene ? `It is from ${place}.` : 'U are exploring.');
    const bands = (show?.artistIds ?? []).flatMap((id) => sourceFor(town, `artist:${id}`) ?? []);
    return {
      ...card,
      contentType,
      sceneLabel: place || 'Location unconfirmed',
      authorIdentity: author?.href ? { name: author.name, href: author.href } : { name: 'K.X' },
      ...(at && { publishedAt: new Date(at).toISOString() }),
      relatedBands: bands.map(({ name, href = '' }) => ({ name, href })),
      why: `${tie} ${reasons[view.sort]}`,
      sources,
      reactionTotal: total(update),
    };
  };

  // An update without a time counts as time 0, so it passes only when the period is `all`. Equal
  // weights fall back to the newest first, which is the whole order for `recent`. Filtering makes
  // a new list, so sorting it leaves `all` as `startersFor` needs it.
  return all
    .filter(
      (update) =>
        (update.at ?? 0) >= since &&
        (update.at ?? 0) <= until &&
        (view.location !== 'local' || update.sceneId === scene) &&
        (mode !== 'following' || tieOf(town, viewer, update)) &&
        comesFrom(town, view.type, update) &&
        !hiddenTypes.includes(update.contentType) &&
        !hiddenItems.includes(keyFor(update)) &&
        !update.sources.some((source) => muted.includes(source)) &&
        !isOutOfScene(town, viewer.id, update.sources[0] ?? '', update.sceneId),
    )
    .sort((one, other) => weight(other) - weight(one) || (other.at ?? 0) - (one.at ?? 0))
    .map(told);
};

/** Two of each kind from the member's scene that they neither follow nor saved. */
const startersFor = (town: Town, viewer: Account, all: Candidate[]): StarterSuggestion[] => {
  const { muted, starterDismissed } = feedChoices(town, viewer.id);
  const scene = browsedScene(town, viewer);
  const open = all.filter(
    (update) =>
      update.sceneId === scene && !update.about && !muted.includes(keyFor(update)) && !tieOf(town, viewer, update),
  );
  if (starterDismissed) return [];
  // The first turn takes the first card of each kind and the second turn the next ones, so the
  // kinds alternate, up to eight in all. A kind that has run out, or a card without a link, leaves
  // its place unfilled.
  return [0, 1].flatMap((turn) =>
    (['artist', 'profile', 'venue', 'event'] as const).flatMap((kind) => {
      const card = open.filter(({ card }) => card.type === kind)[turn]?.card;
      if (!card || !('href' in card)) return [];
      const { id, title: name, href, image, subtitle = '' } = card;
      return [{ kind, id, name, href, attribution: subtitle, ...(image && { image }) }];
    }),
  );
};

export const routes = new Hono<Env>().get('/feed', (call) => {
  const { town } = call.var;
  const viewer = member(call);
  const query = call.req.query();
  const now = town.clock.now();
  const mode = modeFrom(query.mode);
  // A missing or unreadable `through` gives NaN and falls back to now; a future one is cut to now.
  // Sending back the `until` of the first page keeps newer updates from shifting the pages after
  // it.
  const until = Math.min(Date.parse(query.through ?? '') || now, now);
  const mark = new Date(until).toISOString();
  const scene = browsedScene(town, viewer);
  const all = candidatesFor(town, viewer, now);
  const page = pageOf(
    updatesFor(town, viewer, all, { mode, view: viewFrom(mode, query), until }),
    query.offset,
    pageSize,
  );
  // Coming shows of the scene are offered only when the page has no updates.
  const upcoming = page.items.length ? [] : comingShows(town).filter(({ sceneId }) => sceneId === scene);
  return call.json({
    ...page,
    mode,
    scene: { name: cityOf(town, scene) },
    until: mark,
    ...(mode === 'following' && { seenThrough: mark }),
    starter: startersFor(town, viewer, all),
    upcoming: upcoming.slice(0, 5).map((show) => {
      const { href, title } = listedShow(show);
      return { href, title, date: showDay(show.date) };
    }),
  } satisfies FeedPage);
});
