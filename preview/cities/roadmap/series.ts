/** Show series: named groups of public dates. */

import { Hono } from 'hono';
import type {
  SeriesList,
  SeriesOfShow,
  SeriesShow,
  SeriesView,
  ShowSeries,
} from '../../../site/records/roadmap-records.ts';
import type { Account } from '../../account/people.ts';
import { checkRow, type Sent } from '../../server/desk-records.ts';
import { type Call, type Env, member, oneOf, refuse, texts } from '../../server/http.ts';
import { holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { listedShows, publicListing } from '../../shows/listings.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { upTo, writing } from '../../specialist/media-fields.ts';
import { listedAmong, readerOf } from '../scene/readers.ts';
import { isInPublicScene } from '../scenes.ts';

/**
 * Keeps named groups of shows in a map and serves them as a list, a page and a save. Readers get
 * only the shows that `listedAmong` returns for them, while managers who ask for the managing page
 * get the stored record and the shows to choose from. `saveSeries` accepts only ids that
 * `optionsFor` offers, so the page and the save agree. It replaces the whole record and raises its
 * revision. The id `new` stands for a shared blank record outside the map.
 */
export const stores = () => ({ showSeries: new Map<string, ShowSeries>() });

const manages = (account: Account | undefined): boolean =>
  holds(account, 'content') || holds(account, 'operations_lead');

/**
 * `saveSeries` calls this itself, so the PUT route relies on it for the right to manage.
 */
const checkManages = (account: Account): void => {
  if (!manages(account)) refuse(403, 'Show series are managed by content editors and operations leads.');
};

/** Whether the page for managing series is requested. Refuses members who may not manage them. */
const isManaging = (call: Call): boolean => {
  // Without `manage=1` even a manager gets the readers' version of the list.
  const isAsked = call.req.query('manage') === '1';
  if (isAsked) checkManages(member(call));
  return isAsked;
};

/**
 * Recognised by identity (`series === blank`), so it must be neither copied nor changed.
 */
const blank: ShowSeries = { id: 'new', title: '', description: '', state: 'draft', eventIds: [], revision: 0 };

const gone = (): never => refuse(404, 'This series is not available.');

const heldOrNew = (town: Town, id: string): ShowSeries => (id === 'new' ? blank : (town.showSeries.get(id) ?? gone()));

/** A postponed show has no date until its new one is known. */
const dateOf = (show: ShowRecord): SeriesShow => {
  const { id, title, date, venue, age, status, previousDate, occurrence } = publicListing(show);
  // A cancellation in `status` wins over the state of the occurrence.
  const state = status === 'cancelled' ? status : occurrence?.state;
  const now = state === 'postponed' ? '' : date;
  // A postponed show dated May 1 gets an empty date and May 1 as its previous date. A show with a
  // current date keeps the previous date it already had, if that differs.
  const before = now ? previousDate : date;
  return {
    id,
    title,
    date: now,
    ...(venue && { venue }),
    ...(age && { age }),
    ...(state === 'cancelled' ? { status: state } : status && { status }),
    ...(before && before !== now && { previousDate: before }),
  };
};

/** Shows to choose from. Those in the series come first, also unlisted ones: saving would remove them otherwise. */
const optionsFor = (town: Town, { eventIds }: ShowSeries): ShowRecord[] => {
  const today = town.clock.day();
  const others = listedShows(town)
    .filter(isInPublicScene)
    .filter(({ id }) => !eventIds.includes(id))
    .sort((one, other) => one.date.localeCompare(other.date));
  // Upcoming shows run forwards and past ones backwards. If today is the 10th, the 8th, 9th, 10th
  // and 12th come out as 10, 12, 9, 8.
  return [
    ...eventIds.flatMap((id) => town.shows.get(id) ?? []),
    ...others.filter(({ date }) => date >= today),
    ...others.filter(({ date }) => date < today).reverse(),
  ];
};

export const saveSeries = (town: Town, account: Account, sent: Sent, id: string): { id: string } => {
  checkManages(account);
  const held = heldOrNew(town, id);
  checkRow(held, sent);
  // Built from the stored series, not the sent one: an unlisted show can stay, but once a save has
  // removed it, it cannot be chosen again.
  const offered = new Set(optionsFor(town, held).map(({ id }) => id));
  const series: ShowSeries = {
    id: id === 'new' ? crypto.randomUUID() : id,
    title: upTo(110, 'Give the series a name.')(sent.title),
    description: upTo(600)(sent.description),
    state: oneOf(['draft', 'published', 'archived'], sent.state, 'Choose who can see this series.'),
    eventIds: [...new Set(texts(sent.eventIds))],
    revision: held.revision + 1,
  };
  // One unknown id refuses the whole save, before anything is stored.
  if (series.eventIds.some((show) => !offered.has(show))) refuse(400, 'A chosen show is no longer public.');
  town.showSeries.set(series.id, series);
  return { id: series.id };
};

export const routes = new Hono<Env>()
  .basePath('/entry/show-series')
  .get('/', (call) => {
    const { town } = call.var;
    const reader = readerOf(call);
    const all = isManaging(call);
    const show = call.req.query('event');
    const [listed] = listedAmong(town, reader, [show ?? '']);
    // A show that is unlisted or only a teaser for this reader yields no series, so the answer
    // does not reveal that it belongs to one.
    const found = [...town.showSeries.values()]
      .filter(({ state }) => all || state === 'published')
      .filter(({ eventIds }) => show === undefined || (listed && !listed.teaser && eventIds.includes(show)))
      .sort((one, other) => one.title.localeCompare(other.title));
    if (show !== undefined)
      return call.json({ items: found.map(({ id, title }) => ({ id, title })) } satisfies SeriesOfShow);
    const items = found.map(({ id, title, state, description }) => ({ id, title, state, description }));
    return call.json({ items, canManage: manages(reader) } satisfies SeriesList);
  })
  .get('/:id', (call) => {
    const { town } = call.var;
    const reader = readerOf(call);
    const editing = isManaging(call);
    const series = heldOrNew(town, call.req.param('id'));
    const canManage = manages(reader);
    // A draft or archived series looks missing to readers who cannot manage it. The blank one
    // opens only for editing.
    if (!editing && (series === blank || (series.state !== 'published' && !canManage))) gone();
    const events = listedAmong(town, reader, series.eventIds).map(dateOf);
    // Readers get only the ids of shows they can see. The editor needs all stored ids, because a
    // save replaces the list.
    const record = editing ? series : { ...series, eventIds: events.map(({ id }) => id) };
    return call.json({
      ...(series !== blank && { record }),
      events,
      canManage,
      ...(editing && { options: optionsFor(town, series).map(dateOf) }),
    } satisfies SeriesView);
  })
  .put('/:id', writing(saveSeries));
