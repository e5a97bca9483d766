/** The promotion overview, a show's promotion page and its items. */
import { Hono } from 'hono';
import { needsAttention } from '../../../site/booking/shared/promo-states.ts';
import { path } from '../../../site/kit/answers.ts';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import { channelName } from '../../../site/money/shared/promo-links.ts';
import type {
  PromoIndexView,
  PromoItem,
  PromoItemView,
  PromoShowView,
  ReferralReport,
} from '../../../site/records/promotion-records.ts';
import { fold } from '../../../site/shows/shared/fold-text.ts';
import { detailsOf } from '../../pages/kits.ts';
import { publicCredits } from '../../pages/organizations/organizer-credits.ts';
import { comingFirst, type ShowAtWork, showAtWork, showsWith, workOn } from '../../production/productions.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { body, type Call, type Env, member, once, refuse } from '../../server/http.ts';
import { holds } from '../../server/rights.ts';
import { twoSteps } from '../../server/two-steps.ts';
import { isListed, publicListing } from '../../shows/listings.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { promoItemsOn } from '../promo-items.ts';
import {
  namedPeople,
  paged,
  possibleOwners,
  promoFacts,
  promoShow,
  promotes,
  promotionOn,
  promotionRights,
} from './access.ts';
import { exportOf, promoAssets } from './assets.ts';
import { captionFrom } from './captions.ts';
import { factChanges, plannedCorrections } from './corrections.ts';
import { plannedDecision, saveDraft, shownItem } from './items.ts';
import { confirmedArtists, kitsOf, packageOf, packOn, plannedSharing, withdrawKit } from './kits.ts';
import { purchaseReportOf, trackedLinks } from './ticket-links.ts';

/** People who do not promote the show see only their own items. */
const itemsFor = (work: ShowAtWork): PromoItem[] => {
  const { town, account, show } = work;
  const items = promoItemsOn(town, show.id).filter(({ owner }) => promotes(work) || owner === account.id);
  // The exports are gathered once for the show and shared by its items. The overview runs this for
  // many shows, so one without items skips the work.
  const assets = items.length ? promoAssets(town, show.id) : [];
  return items.map((item) => shownItem(work, item, assets));
};

/**
 * Gathers the items of every show the member works with, then filters. Shows and people are taken
 * from before the filters, so the choices on the page do not shrink as somebody narrows the list.
 */
const overview = (call: Call): PromoIndexView => {
  const { town } = call.var;
  const account = member(call);
  const { q = '', show = '', owner = '', start = '', end = '', view } = call.req.query();
  const works = showsWith(town, account).map(({ id }) => showAtWork(town, account, id));
  const all = works.flatMap(itemsFor);
  // An empty search splits into one empty word, which is part of any text, so it filters nothing.
  // Otherwise each word has to occur, in any field: 'canal draft' finds a draft whose title has
  // 'canal' in it.
  const words = fold(q).split(/\s+/);
  // Dates are compared as strings, and both ends count as inside. An empty `start` sorts before
  // any date and needs no check of its own; an empty `end` would shut every dated item out, so it
  // does.
  const found = all
    .filter((item) => (!show || item.eventId === show) && (!owner || item.owner?.id === owner))
    .filter(({ calendarDate }) => calendarDate >= start && (!end || calendarDate <= end))
    .filter(({ event, title, channel, label, state }) => {
      const said = fold([event.title, title, channel, label, state].join(' '));
      return words.every((word) => said.includes(word));
    })
    .sort((one, other) => one.calendarDate.localeCompare(other.calendarDate));
  // Cancelled items stay in the rows but not in the counts. An approved item that needs attention
  // counts under attention and not under ready, so the two do not overlap, and their sum can be
  // less than the total.
  const planned = found.filter(({ state }) => state !== 'cancelled');
  const shows = works.filter(promotes).map(({ show: { id, title, date } }) => ({ id, title, date }));
  const owners = all.map((item) => item.owner?.id ?? '');
  return {
    q,
    show,
    owner,
    start,
    end,
    shows: comingFirst(town, shows),
    people: namedPeople(town, owners),
    counts: {
      total: planned.length,
      ready: planned.filter((item) => item.state === 'approved' && !needsAttention(item)).length,
      attention: planned.filter((item) => needsAttention(item)).length,
    },
    rows: paged(call, found, view === 'calendar' ? 120 : 30),
    canEditorial: holds(account, 'content'),
  };
};

/**
 * Picks one step by urgency: corrections first, then an item that needs attention, then the first
 * open item. When nothing is open it gives a sentence without a link.
 */
const nextAction = (work: ShowAtWork, view: Omit<PromoShowView, 'next'>): Pick<PromoShowView, 'next' | 'nextHref'> => {
  const here = path`#/work/marketing/show/${work.show.id}`;
  const open = view.items.filter(({ state }) => !['confirmed_published', 'cancelled'].includes(state));
  // An item that needs attention goes ahead of one that stands earlier in the list and does not.
  const item = open.find((one) => needsAttention(one)) ?? open[0];
  // The alert 'Prepared already' silences this step. Without that check the page would go on
  // asking for corrections that exist.
  if (view.changes.changes.length && !view.changes.savedAlerts.includes('Prepared already'))
    return {
      next: 'Show facts changed after promotion went out. Prepare the corrections.',
      nextHref: `${here}?focus=changes`,
    };
  if (item) return { next: `${item.title}: ${item.next}`, nextHref: here + path`/item/${item.id}` };
  return {
    next: view.items.length ? 'Every planned item is finished.' : 'Prepare the first promo item for this show.',
  };
};

/**
 * Reads the public listing and not the show's own record, so the team sees what visitors see. A
 * show that is not listed has no surfaces.
 */
const surfacesOf = ({ town, show }: ShowAtWork): PromoShowView['publishedSurfaces'] => {
  if (!isListed(show)) return undefined;
  const { title, date, venue, flyer, homepageFeature, description } = publicListing(show);
  const mode = homepageFeature?.mode ?? 'off';
  // A show without its own description is shared with its day and venue, joined by a dot; an empty
  // one of the two is filtered out, so that no dot is left hanging.
  return {
    href: path`#/event/${show.id}`,
    date,
    homepage: mode === 'off' ? 'Regular listing' : mode,
    credit: publicCredits(town, show)
      .map(({ name }) => name)
      .join(', '),
    share: {
      title,
      imageAlt: flyer?.alt ?? '',
      imagePath: flyer?.src ?? '',
      description: description || [dayLabel(date), venue].filter(Boolean).join(' · '),
    },
  };
};

const showView = (work: ShowAtWork): PromoShowView => {
  const { town, show } = work;
  const artists = confirmedArtists(town, show);
  // Being listed is not enough: a show that is called off may keep its listing, and nothing more
  // should be announced for it. Such a show reads 'Cancelled', because 'Not announced yet' is left
  // for shows that are neither listed nor off.
  const allowed = isListed(show) && !isOff(town, show.id);
  const { date, timeZone } = promoShow(show);
  const state = allowed ? 'Publicly announced' : isOff(town, show.id) ? 'Cancelled' : 'Not announced yet';
  const view = {
    facts: promoFacts(town, show),
    event: { date, timeZone },
    rights: promotionRights(work),
    artists,
    announcement: { state, allowed },
    items: itemsFor(work),
    assets: promoAssets(town, show.id),
    publishedSurfaces: surfacesOf(work),
    promoPackage: packageOf(town, show),
    packs: kitsOf(town, show),
    people: possibleOwners(work),
    changes: factChanges(work),
    bands: artists.map(({ id, name }) => ({
      name,
      instagram: detailsOf(town, id).instagramUrl.replace(/^.*\.com\/([^/]+)\/?$/, '@$1'),
    })),
  };
  return { ...view, ...nextAction(work, view) };
};

/** The item of a call. Refuses everybody but those who promote its show and its owner. A new one is undefined. */
const itemOn = (call: Call) => {
  const id = call.req.param('item') ?? '';
  // Has to come before the lookup, as no item is stored under this word. Making an item needs the
  // right to assign, which owning another item does not give.
  if (id === 'new') return { work: promotionOn(call, 'assign') };
  const work = workOn(call, 'view');
  const item = work.town.promoItems.get(id);
  // An item of another show gets the same answer as one that does not exist.
  if (item?.show !== work.show.id) return refuse(404, 'This promo item is no longer on this show.');
  // An owner goes on with the plain right to view. For anybody else promotionOn decides, and
  // refuses those who do not promote.
  return { work: item.owner === work.account.id ? work : promotionOn(call), item };
};

/** Somebody with an item to write can read the facts and the exports too. */
const writerOn = (call: Call): ShowAtWork => {
  // itemsFor already leaves other people's items out for those who do not promote, so what remains
  // is their own. Cancelled ones do not count: with nothing left to write, promotionOn decides.
  const work = workOn(call, 'view');
  return itemsFor(work).some(({ state }) => state !== 'cancelled') ? work : promotionOn(call);
};

export const routes = new Hono<Env>()
  .basePath('/workspace/marketing')
  .get('/', (call) => call.json(overview(call)))
  .get('/show/:id', (call) => call.json(showView(promotionOn(call))))
  .get('/show/:id/caption', (call) => {
    const { town, show } = writerOn(call);
    const { purpose = '', channel = '' } = call.req.query();
    return call.json({ copy: captionFrom(promoFacts(town, show), purpose, channel) });
  })
  .get('/show/:id/asset/:asset', async (call) => {
    const { town, show } = writerOn(call);
    const assets = promoAssets(town, show.id);
    return call.json(await exportOf(town, assets, call.req.param('asset'), call.req.query('version')));
  })
  .get('/show/:id/attribution', (call) => {
    const { town, show } = promotionOn(call, 'edit', 'coordinate');
    const report = purchaseReportOf(town, show.id);
    // Attendance is left out before the day of the show or without a date, where a 0 would read as
    // an empty room. Orders work likewise: null is left out, while a real 0 is kept.
    return call.json({
      notice:
        'A click is not an order, and an order is not attendance. They are counted separately and never added together.',
      verifiedShowAttendance:
        show.date && show.date <= town.clock.day() ? rowsOn(town.attendance, show.id).length : undefined,
      report: report && { source: report.source, start: report.start, end: report.end },
      links: trackedLinks(town, show).map(({ label, channel, clicks, attributedPurchases }) => ({
        label: `${label} / ${channelName(channel)}`,
        clicks,
        attributableOrders: attributedPurchases ?? undefined,
      })),
    } satisfies ReferralReport);
  })
  .get('/show/:id/item/:item', (call) => {
    const { work, item } = itemOn(call);
    const { town, show } = work;
    const facts = promoFacts(town, show);
    const assets = promoAssets(town, show.id);
    const { title, date, timeZone } = promoShow(show);
    // An item brings its history, which the lists leave out. A new one brings a suggested caption
    // instead. The people are sent to those who can assign, since nobody else can change the
    // owner.
    return call.json({
      event: { title, date, timeZone },
      facts,
      assets,
      people: promotionRights(work).assign ? possibleOwners(work) : [],
      ...(item
        ? { item: { ...shownItem(work, item, assets), history: item.history } }
        : { caption: { copy: captionFrom(facts, 'announcement', 'Instagram feed') } }),
    } satisfies PromoItemView);
  })
  .post('/show/:id/item/:item', async (call) => {
    const sent = await body(call);
    // Settles who may act before the action is looked at, so saving and deciding share one check.
    // A new item is undefined here: saveDraft takes that as it is, and a decision is refused, as
    // there is nothing to decide on yet.
    const { work, item } = itemOn(call);
    if (sent.action === 'save')
      return call.json(
        await once(work.town, work.account, sent.requestId, () => ({ id: saveDraft(work, item, sent).id })),
      );
    // The plan is made from what twoSteps hands over and not from `sent`.
    return call.json(
      await twoSteps(call, (signed) => plannedDecision(work, item ?? refuse(400, 'Save this item first.'), signed)),
    );
  })
  .post('/show/:id/changes', async (call) => {
    // Corrections make items and give them an owner, so they need the right to assign. Sharing a
    // pack below needs the right to edit.
    const work = promotionOn(call, 'assign');
    return call.json(await twoSteps(call, (sent) => plannedCorrections(work, sent)));
  })
  .post('/show/:id/pack/:pack', async (call) => {
    const sent = await body(call);
    const work = promotionOn(call, 'edit');
    const id = call.req.param('pack');
    // packOn is called inside the plan, so the pack is looked up and checked whenever a plan is
    // made and not just once for the request.
    if (sent.action !== 'withdraw')
      return call.json(await twoSteps(call, (signed) => plannedSharing(work, packOn(work, id, signed), signed)));
    // Withdrawing has no preview; withdrawKit asks for `confirm` instead. The pack's check is
    // inside the callback, so it runs when `once` does the work and not ahead of it.
    await once(work.town, work.account, sent.requestId, () => withdrawKit(work, packOn(work, id, sent), sent));
    return call.json({ id });
  });
