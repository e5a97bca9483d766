/** Calendars of shows: single files, private subscriptions, and the public feed with its page for other sites. */

import { randomBytes } from 'node:crypto';
import { type Context, Hono } from 'hono';
import { html } from '../../site/kit/markup.ts';
import { dayLabel } from '../../site/kit/time/labels.ts';
import type {
  CalendarFile,
  CalendarOptions,
  CalendarSubscription,
  NewSubscription,
  SubscriptionWish,
} from '../../site/records/show-answers.ts';
import { calendarRange } from '../../site/shows/shared/calendar-range.ts';
import { publicVenue } from '../../site/shows/shared/public-facts.ts';
import { isNightOver } from '../../site/shows/shared/show-hours.ts';
import { isInPublicScene } from '../cities/scenes.ts';
import { creditedPromoters } from '../pages/organizations/organizer-credits.ts';
import { establishedScenes } from '../sample/places.ts';
import { genres } from '../sample/roster.ts';
import { body, type Call, type Env, member, ownedBy, refuse, text } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { withAliases } from '../staff/records/genre-aliases.ts';
import { calendarOf, disruptionOf } from './ical.ts';
import { isListed, isOpen, soonestFirst } from './listings.ts';
import { savedShows } from './plans.ts';
import { memberShow } from './show-page.ts';
import type { ShowRecord } from './shows.ts';

/**
 * Adds to the shape that clients see what stays on the server: the owning account, the id of the
 * form and the key. The options answer must never spread a record of this type, or the key would
 * go out with it.
 */
interface StoredSubscription extends CalendarSubscription {
  account: string;
  /**
   * The id that the form sent along. A second post with the same id from the same account adds no
   * subscription.
   */
  requestId: string;
  /** The secret end of the private address. */
  key: string;
}

/**
 * Keyed by the subscription's id, which the delete route uses. The private feed knows only the
 * key, so it has to search the values.
 */
export const stores = () => ({ subscriptions: new Map<string, StoredSubscription>() });

/**
 * Keeps the scheme, host and port of the current request and drops its path and query, so the
 * links in an answer lead back to the host that the caller used.
 */
export const originOf = (call: Call): string => new URL(call.req.url).origin;

/**
 * Copies just the id and the name, so that the other fields of a venue or an organizer stay out of
 * the answer. It takes any iterable, so the values of a map can be passed as they are.
 */
const named = (items: Iterable<{ id: string; name: string }>) => [...items].map(({ id, name }) => ({ id, name }));

/** What the public calendar can be narrowed to. */
export const calendarChoices = (town: Town) => ({
  scenes: named(establishedScenes),
  genres,
  venues: named([...town.venues.values()].filter(({ addressPrivate }) => !addressPrivate).filter(isInPublicScene)),
  promoters: named(town.organizers.values()),
});

/**
 * Picks the fields by name, which keeps the key and the request id out of the answer. It does not
 * filter by state, so a revoked link can still be listed as revoked.
 */
const subscriptionsOf = (town: Town, account: string): CalendarSubscription[] =>
  ownedBy(town.subscriptions, account).map(({ id, label, state, created }) => ({ id, label, state, created }));

/**
 * The handlers here take the account from member(call) and read or change subscriptions of that
 * account alone.
 */
export const routes = new Hono<Env>()
  .get('/calendar', (call) => {
    const account = member(call);
    const { town } = call.var;
    const id = call.req.query('eventId');
    // With an eventId the file holds that one show, looked up with the member's own access.
    // Without one, or with an empty one, it holds the shows that the member saved.
    const shows = id ? [memberShow(town, account, id)] : savedShows(town, account);
    const calendar = calendarOf('My shows', shows, originOf(call), town.clock.now());
    return call.json({ calendar, count: shows.length } satisfies CalendarFile);
  })
  .get('/calendar/options', (call) => {
    const { town } = call.var;
    const { id } = member(call);
    // The feed and embed addresses carry no filter yet. The choices beside them are the values
    // that publicShows understands as query parameters.
    return call.json({
      subscriptions: subscriptionsOf(town, id),
      public: {
        ...calendarChoices(town),
        feed: `${originOf(call)}/calendars/public.ics`,
        embed: `${originOf(call)}/calendars/embed`,
      },
    } satisfies CalendarOptions);
  })
  .post('/calendar/subscriptions', async (call) => {
    const account = member(call);
    const { town } = call.var;
    const sent = await body<SubscriptionWish>(call);
    // The order of the checks matters. The request id comes first because the search for a repeat
    // needs it, and the repeat is answered before consent and label are checked, so that it ends
    // quietly and stores nothing.
    const requestId = text(sent.requestId, 100) || refuse(400, 'Open this form again.');
    const mine = ownedBy(town.subscriptions, account.id);
    // The address is shown only once. A repeat does not get it again, and needs a new link.
    if (mine.some((subscription) => subscription.requestId === requestId)) return call.json({});
    // Only the boolean true counts as consent; the text 'true' or the number 1 is refused.
    if (sent.privacyConfirmed !== true) return refuse(400, 'Confirm that you want a private calendar link.');
    const label = text(sent.label, 80) || refuse(400, 'Name this link.');
    const id = crypto.randomUUID();
    // 24 random bytes become 48 hexadecimal characters. The private feed finds the subscription by
    // this key alone, so it has to be impossible to guess, unlike a counter or a name.
    const key = randomBytes(24).toString('hex');
    const created = town.clock.stamp();
    // The key is kept in the record but leaves the server just once, inside the address of the
    // answer below.
    town.subscriptions.set(id, { id, account: account.id, requestId, key, label, state: 'active', created });
    return call.json({ url: `${originOf(call)}/calendars/private/${key}.ics` } satisfies NewSubscription);
  })
  .delete('/calendar/subscriptions/:id', (call) => {
    const account = member(call);
    const subscription = call.var.town.subscriptions.get(call.req.param('id'));
    // An unknown id gives undefined here, which never equals an account id. So a missing link and
    // somebody else's link get the same answer.
    if (subscription?.account !== account.id) return refuse(404, 'This link is not yours, or it is gone.');
    // The record stays in the map, and only its state changes. The private feed asks for an active
    // one, so the address stops working at the next fetch. Revoking twice does no harm.
    subscription.state = 'revoked';
    return call.json({});
  });

/* ---- Addresses that calendar apps and other sites read ---- */

const file = (call: Context<Env>, name: string, shows: ShowRecord[]) =>
  call.body(calendarOf(name, shows, originOf(call), call.var.town.clock.now()), 200, {
    'Content-Type': 'text/calendar; charset=utf-8',
    'Content-Disposition': 'attachment; filename="kx-shows.ics"',
    'Cache-Control': 'no-cache',
  });

/**
 * The listed shows of the usual range, filtered by the query. A query that names a show gets that one whatever else it
 * says, even if it is unlisted: the caller already knows its address.
 */
export const publicShows = (town: Town, query: Record<string, string>): ShowRecord[] => {
  // A parameter that is absent or empty switches its filter off. Those that are given must all
  // match.
  const { event, scene, genre, venue, promoter, from, to } = query;
  const one = town.shows.get(event ?? '');
  // This returns before the range and the other filters. An unknown or closed show gives an empty
  // list, not the whole feed. Asking for isOpen instead of isListed is what lets an unlisted show
  // through, while teasers stay out.
  if (event) return one && isOpen(one) && isInPublicScene(one) && !one.teaser ? [one] : [];
  // Both ends of the range are included. The query's from and to are applied on top of it, so they
  // can narrow the range but never widen it.
  const first = town.clock.day(-calendarRange.back.days);
  const last = town.clock.day(calendarRange.ahead.days);
  // A show with a private address never matches a venue filter, since a match would give away
  // where it takes place. Genres are compared after their aliases are added. The sort works on a
  // new array and leaves the town's map as it is.
  return [...town.shows.values()]
    .filter(isListed)
    .filter(isInPublicScene)
    .filter((show) => !show.teaser && show.date >= first && show.date <= last)
    .filter(({ date }) => (!from || date >= from) && (!to || date <= to))
    .filter((show) => !scene || show.sceneId === scene)
    .filter((show) => !genre || withAliases(town, show.genres).includes(genre))
    .filter((show) => !venue || (show.venueId === venue && !show.addressPrivate))
    .filter((show) => !promoter || creditedPromoters(town, show).some(({ id }) => id === promoter))
    .sort(soonestFirst);
};

/**
 * These handlers do not call member. The private one is decided by the key in its address, the
 * other two show public listings.
 */
export const publicCalendars = new Hono<Env>()
  .get('/public.ics', (call) => file(call, 'Shows in Morvane', publicShows(call.var.town, call.req.query())))
  .get('/private/:key', (call) => {
    const { town } = call.var;
    // Removes one .ics at the very end, so the key is found with or without it.
    const key = call.req.param('key').replace(/\.ics$/, '');
    const subscription = [...town.subscriptions.values()].find((held) => held.key === key && held.state === 'active');
    const account = town.accounts.get(subscription?.account ?? '');
    // A wrong key, a revoked link, a missing account and a disabled account all get the same
    // answer. The account is looked up at each fetch, so disabling it stops its links without
    // touching the subscriptions.
    if (!subscription || !account || account.disabled) return call.text('This calendar link was revoked.', 404);
    return file(call, subscription.label, savedShows(town, account));
  })
  .get('/embed', (call) => {
    const now = call.var.town.clock.now();
    // Nights that are over are left out here, though the feed keeps them. A query with event or
    // from asks for certain shows or dates, so it gets past ones too.
    const rows = publicShows(call.var.town, call.req.query())
      .filter((show) => !isNightOver(show, now) || call.req.query('event') || call.req.query('from'))
      .map((show) => {
        const { id, title, date } = show;
        const disruption = disruptionOf(show);
        // The link opens in a new tab, because this page is meant to sit inside another site's
        // page.
        return html`<li>
          <time datetime="${date}">${dayLabel(date, { as: 'Fri, Mar 5' })}</time>
          <a href="${`/community/show/${encodeURIComponent(id)}`}" target="_blank" rel="noopener">${title}</a>
          ${publicVenue(show)} ${disruption && html`<strong>${disruption}</strong>`}</li>`;
      });
    // The style is written into the page, so it needs no other file from this server.
    const page = html`<!doctype html><html lang="en"><meta charset="utf-8"><title>Shows in Morvane</title>
      <style>body{font:1rem/1.5 system-ui,sans-serif;margin:1rem}ul{padding:0;list-style:none}li{padding:.4rem 0;border-bottom:1px solid #ccc}a{font-weight:700}strong{color:#a4161a}</style>
      <h1>Shows in Morvane</h1><ul>${rows}</ul></html>`;
    return call.html(page.toString());
  });
