/** The contents of the sample sources, and the imports that were made from them earlier. */
import { dayAfter } from '../../../site/kit/time/show-days.ts';
import { ticketReportOf } from '../../money/show-cycle/reconciliation.ts';
import { changeDetails } from '../../pages/kits.ts';
import { dayOf } from '../../sample/programme.ts';
import { hour } from '../../server/clock.ts';
import { rowsOn } from '../../server/desk-records.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { type SourceValues, sourceValuesOf } from '../../shows/source-fields.ts';
import { protectShowFields } from '../../staff/content/desk-files.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { applyPlan, type StoredPlan } from './plans.ts';
import { finishRun } from './runs.ts';
import { addLink, type Listing, type ShowProvider, sourceOf } from './sources.ts';

/**
 * The listing's id is a whole part of the path, which is how `sellsThrough` recognises the link
 * that a show sells through.
 */
const checkout = (id: string) => `https://buytickets.at/morvane/${id}`;

/**
 * Split at each comma with the space after it, which also removes the line breaks and the
 * indentation. A title therefore cannot contain a comma followed by a space.
 */
const notionLeftovers =
  `Basement birthday, Tape swap, Ferry deck set, Choir on the stairs, Zine fair afterparty, Drum circle (ask Ruth),
  Two pianos, Laundromat rave, Teen night, Brass picnic, Record store day, Power cut acoustic, Marrow hometown show, Ghost tour,
  Soup benefit II, Noise brunch, Roller matinee, Covers night, Greenhouse drone, Harbor choir, Spring tour kickoff, Sleepover set,
  Synth petting zoo, Karaoke with a real band, Last bus home, Gerald’s other idea`.split(/,\s+/);

/** The orders that the next run will find: past nights as they were reported, coming ones with a few more tickets. */
const seedOrders = (town: Town): void => {
  for (const { show, providerId, orders, totals } of town.sellerTotals.values()) {
    const counted = rowsOn(town.ticketCounts, show).at(-1);
    // Nights with reported totals are over and keep their numbers; the others gain six tickets, so
    // that the next run finds a change.
    const more = totals ? 0 : 6;
    // The latest count goes first, then the ticket report, then 0. A count of 80 tickets with 70
    // paid becomes 86 and 76 for a coming night.
    const paid = (counted?.paid ?? ticketReportOf(town, show)?.report.paidIssued ?? 0) + more;
    const issued = { total: counted ? counted.total + more : paid, paid, providerCap: counted?.providerCap ?? null };
    // The totals are copied, so that a change to the outside order does not reach the saved one. A
    // show with neither totals nor a count gets no order.
    if (totals) town.outsideOrders.set(providerId, { orders, totals: { ...totals }, issued });
    else if (counted)
      town.outsideOrders.set(providerId, {
        orders: Math.ceil(paid / 1.5),
        totals: { gross: paid * 1200, refunds: 0 },
        issued,
      });
  }
};

/**
 * Plays the past in order: listings that match the saved shows are linked and imported, then
 * doubtful cases are added and imported. What is listed after the last import of a source stays
 * open for its next run. Moving a listing across an `imported` call changes which run finds it.
 */
export const seed = (town: Town): void => {
  const showOf = (id: string) => town.shows.get(id) as ShowRecord;
  // Listings are kept by id, so listing an id again replaces the whole earlier listing. This is
  // how the source appears to change between imports. Ids that start with `ev_` belong to `ticket`
  // and get a ticket address; all others belong to `notion`.
  const list = (id: string, values: SourceValues, more: Partial<Listing> = {}): Listing => {
    const provider = id.startsWith('ev_') ? 'ticket' : 'notion';
    const url = provider === 'ticket' && { url: checkout(id) };
    const listing = { id, provider, values: { ...values, ...url }, ...more } satisfies Listing;
    town.outsideListings.set(id, listing);
    return listing;
  };
  /** A listing that equals a saved show except for `differences`. */
  const like = (id: string, show: string, differences: SourceValues = {}, more?: Partial<Listing>) => {
    // Reads the show as it is at the moment of the call, so edits from earlier imports are
    // included.
    const { title, date, time, venue } = sourceValuesOf(showOf(show));
    return list(id, { title, date, time, venue, ...differences }, more);
  };
  // The link is added by hand, so that the import already knows the show that the listing belongs
  // to.
  const linked = (id: string, show: string, differences?: SourceValues) =>
    addLink(town, like(id, show, differences), show);
  // Runs and applies within `earlier`, at a time set back by `hoursAgo`. `finishRun` has to come
  // first, because the plan is looked up through the source afterwards.
  const imported = (hoursAgo: number, provider: ShowProvider) =>
    earlier(town, town.clock.now() - hoursAgo * hour, () => {
      finishRun(town, provider);
      applyPlan(town, town.importPlans.get(sourceOf(town, provider).plan) as StoredPlan);
    });

  for (const { show, providerId } of town.sellerTotals.values()) linked(providerId, show);
  // The position gives the id, from `ev_sample_4110` for `exit-sign` to `ev_sample_4114` for the
  // last. Later calls use these ids to change the same listings.
  for (const [at, show] of [
    'exit-sign',
    'fridge-royalties',
    'bad-atlas-gets-lost',
    'kiln-song',
    'hymns-for-power-tools',
  ].entries())
    linked(`ev_sample_${4110 + at}`, show);
  linked('ev_sample_4115', 'rust-carnival');
  linked('page-soup', 'soup-for-the-shelf');
  imported(9 * 24, 'ticket');
  imported(9 * 24, 'notion');

  // Cases that an import cannot decide alone.
  protectShowFields(town, 'fridge-royalties', ['title'], true);
  like('ev_sample_4111', 'fridge-royalties', { title: 'FRIDGE ROYALTIES (21+) TIX' });
  like('ev_sample_4110', 'exit-sign', { time: '20:30' });
  linked('ev_sample_4120', 'laundry-day-no-112');
  // Two shows now claim one listing. While both stand, `showOfOccurrence` returns undefined for
  // it.
  addLink(town, town.outsideListings.get('ev_sample_4120') as Listing, 'laundry-day-no-113');
  linked('ev_sample_4121', 'witness-my-signature');
  showOf('witness-my-signature').url = checkout('ev_sample_4121');
  // The show keeps its link and its ticket address, but the listing behind them is gone. In its
  // place comes `ev_sample_4122`, which has no link and another time.
  town.outsideListings.delete('ev_sample_4121');
  like('ev_sample_4122', 'witness-my-signature', { time: '21:00' });
  imported(70, 'ticket');
  // Neither this listing nor the next has a link. This one resembles a saved show, while the gift
  // card has no date at all.
  like('ev_sample_4123', 'night-bus', { title: 'Night Bus: the late set', time: '22:30', status: 'available' });
  list('ev_sample_4124', { title: 'Gift card', venue: 'Online' });
  imported(2, 'ticket');

  protectShowFields(town, 'soup-for-the-shelf', ['venueId'], true);
  like('page-soup', 'soup-for-the-shelf', { venue: 'The food bank’s loading dock' });
  like('page-honey', 'honey-fast-fingers');
  for (const [at, title] of notionLeftovers.entries())
    list(`page-${101 + at}`, { title, date: ['', 'Spring?', 'TBD'][at % 3] as string });
  imported(3, 'notion');

  // Changes that the next import will find.
  const day = (cell: string) => dayOf(cell, town.clock);
  const description = 'Two bands, one wrong map and no encore that anybody can find. Compasses at the door.';
  // No import follows for `ticket`, so the new time and the description wait for the next run.
  like('ev_sample_4112', 'bad-atlas-gets-lost', { time: '20:45', description });
  like('ev_sample_4113', 'kiln-song', { venue: 'The Old Brickworks' });
  like('ev_sample_4114', 'hymns-for-power-tools', { status: 'unavailable' });
  list('ev_sample_4130', { title: 'Tuba Amnesty', date: day('wed +5'), time: '20:00', venue: 'Pier Nine Bait Shop' });
  // `syncDescriptions` skips a restricted listing.
  list('ev_sample_4131', { title: 'Staff Party', date: day('mon +4'), time: '19:00' }, { restricted: true });
  const { date, venue = '' } = showOf('laundry-day-no-113');
  // Week 1 is `ev_sample_4201`, No. 114, seven days after the show; week 23 is `ev_sample_4223`,
  // No. 136, 161 days after it. Together they fill more than one page of results.
  for (let week = 1; week <= 23; week++)
    list(`ev_sample_${4200 + week}`, {
      title: `Laundry Day No. ${113 + week}`,
      date: dayAfter(date, 7 * week),
      time: '19:00',
      venue,
    });
  // Each ticket run above also called `syncOrders`. Placed before them, these orders would have
  // been read already.
  seedOrders(town);
  list('page-140', { title: 'Midwinter Tape Swap', date: day('mon +7'), venue: 'Somebody’s garage' });

  for (const band of ['owl-tax', 'cousin-fog', 'plum-deacon']) {
    const instagramUrl = `https://www.instagram.com/kx.sample.${band.replace('-', '_')}/`;
    // The address must be on the band's page before the Instagram run below, since `linkedBands`
    // looks there.
    changeDetails(town, band, { instagramUrl });
    town.bands.get(band)?.links?.push(instagramUrl);
  }
  earlier(town, town.clock.now() - 30 * hour, () => finishRun(town, 'instagram'));
  // The state is written directly instead of through `finishRun`, because a real run could already
  // take over the description listed above.
  Object.assign(sourceOf(town, 'descriptions'), {
    lastAttempt: town.clock.stamp(-50 * hour),
    failures: 0,
    lastData: town.clock.stamp(-50 * hour),
    lastComplete: town.clock.stamp(-50 * hour),
  });
};
