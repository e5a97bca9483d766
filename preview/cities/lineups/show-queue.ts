/** The roster as one show sees it, and the coming shows that still lack a decision. Nothing is stored here. */
import { Hono } from 'hono';
import { gapLabel } from '../../../site/booking/shared/roster-sort.ts';
import { path } from '../../../site/kit/answers.ts';
import type { QueuedShow, ShowQueueView, ShowRosterView } from '../../../site/records/show-queue-records.ts';
import { gapOf } from '../../booking/gaps.ts';
import { confirmedLineup, isOpenOffer, offerName } from '../../booking/offers.ts';
import { rosterOf } from '../../booking/roster.ts';
import { isStarted } from '../../crew/calendar/projects.ts';
import { suspectedPairs } from '../../money/duplicates/show-pairs.ts';
import { showStateOf } from '../../production/guide/guides.ts';
import { type ShowAtWork, workOn } from '../../production/productions.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { type Call, type Env, member, refuse } from '../../server/http.ts';
import { holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { soonestFirst } from '../../shows/listings.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { toolRoutes } from '../tool-routes.ts';

/**
 * Gives one entry for each open offer whose gap still waits for a decision. The roster and the
 * queue both use it, so a gap that is decided disappears from both.
 */
const pendingGaps = (town: Town, show: ShowRecord): ShowRosterView['pending'] =>
  rowsOn(town.offers, show.id).flatMap((offer) => {
    const gap = isOpenOffer(town, offer) ? gapOf(town, show, offer.artistId) : undefined;
    return gap?.status === 'pending' ? { id: offer.artistId ?? '', name: offerName(town, offer), gap } : [];
  });

const rosterView = (work: ShowAtWork): ShowRosterView => {
  const { town, show, rights } = work;
  // Without the `dateReview` right the list is empty, which looks the same as a show without
  // pending gaps.
  const gaps = rights.dateReview ? pendingGaps(town, show) : [];
  // The names shift here: `local` of a roster row becomes `localBand`, and `local` in the view
  // holds the listeners instead.
  return {
    title: show.title,
    date: show.date,
    pending: gaps,
    artists: rosterOf(town, show).map(({ local, listeners, ...artist }) => ({
      ...artist,
      localBand: local,
      local: listeners,
      href: path`#/band/${artist.id}`,
    })),
  };
};

const queued = ({ id, title, date, venue = '' }: ShowRecord): QueuedShow => ({
  title,
  date,
  venue,
  href: path`#/work/show/${id}`,
});

/**
 * Only these states of a date request are an issue. Any other status finds no label and raises
 * none.
 */
const dateLabels: Record<string, string> = {
  draft: 'Date not requested',
  requested: 'Date waits for approval',
  declined: 'Date declined',
};

const issuesOn = (town: Town, show: ShowRecord): ShowQueueView['issues'] => {
  const { id } = show;
  // A show without a production counts as a draft unless it is published. A published one looks up
  // the empty string, finds no label and is queued only if its date is missing.
  const dateLabel = dateLabels[town.productions.get(id)?.dateRequest.status ?? (show.published ? '' : 'draft')];
  const issue = (kind: ShowQueueView['issues'][number]['kind'], label: string, href: string) => [
    { ...queued(show), kind, label, href },
  ];
  const proposal = path`#/production/${id}/proposal`;
  // One show can raise several issues, but only one about its date: an undated draft reads 'Date
  // not requested' and not 'No date chosen' as well. Each part is a list, possibly empty, and
  // `flat` joins them.
  return [
    dateLabel || !show.date ? issue('date', dateLabel ?? 'No date chosen', proposal) : [],
    confirmedLineup(town, show).length ? [] : issue('lineup', 'No act confirmed', path`#/operations/${id}/booking`),
    ...pendingGaps(town, show).map(({ name, gap }) =>
      issue('booking gap', `${name}: ${gapLabel(gap)}`, path`#/staff-show/${id}/roster`),
    ),
    show.venue ? [] : issue('venue', 'No venue confirmed', proposal),
  ].flat();
};

const queueView = (town: Town): ShowQueueView => {
  const coming = [...town.shows.values()]
    .filter((show) => !show.mergedInto && showStateOf(town, show) === 'active')
    // Past shows need no decision, except drafts, which need a new date.
    .filter(
      ({ id, date, published }) =>
        !date || date >= town.clock.day() || (!published && isStarted(town.productions.get(id))),
    )
    .sort(soonestFirst);
  // Shows that look alike come as pairs. Overlapping pairs become one group.
  const groups: Set<string>[] = [];
  // For three lookalikes with the pairs 2–3, 1–3 and 1–2 in this order, the first pair opens a
  // group, the second adds show 1, and the third changes nothing because a Set ignores repeats.
  for (const [a, b] of suspectedPairs(town, coming).reverse()) {
    const group = groups.find((ids) => ids.has(a.id) || ids.has(b.id));
    if (group) group.add(a.id).add(b.id);
    else groups.push(new Set([a.id, b.id]));
  }
  // The groups are read back out of `coming`, so the shows in each one stand soonest first,
  // whatever the order of the pairs.
  return {
    issues: coming.flatMap((show) => issuesOn(town, show)),
    duplicates: groups.map((ids) => coming.filter(({ id }) => ids.has(id)).map(queued)),
  };
};

/**
 * Returns the town itself, since the queue spans all shows and `queueView` needs no single show at
 * work.
 */
const forOperations = (call: Call): Town =>
  holds(member(call), 'operations_lead') ? call.var.town : refuse(403, 'The show queue is for operations leads.');

/**
 * Neither tool passes a `write`, as both only read. A gap is decided through another route.
 */
export const routes = new Hono<Env>()
  .route('/', toolRoutes('/show/:id/roster', { open: (call) => workOn(call, 'roster'), read: rosterView }))
  .route('/', toolRoutes('/show-queue', { open: forOperations, read: queueView }));
