/** The records of the operations desk in the lists of the production desk: Today, Reviews and a show's overview. */
import type { DeskItem, DeskShowView, ShowAsset } from '../../site/records/desk-records.ts';
import type { Account } from '../account/people.ts';
import { campaignStatus, promoItemsOn } from '../booking/promo-items.ts';
import { itemHref } from '../booking/promotion/items.ts';
import type { DeskSource, WorkItem } from '../crew/desk-work.ts';
import type { ShowAtWork } from '../production/productions.ts';
import { rowsOn, type ShowRow } from '../server/desk-records.ts';
import { isAdministrator, showRights } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { withoutUndefined } from '../server/without-undefined.ts';
import { isOff } from '../staffing/shifts/shifts.ts';
import { changeHref, changeNoticesFor } from './changes/changes.ts';
import { isShowDay } from './day/progress.ts';
import { assignmentHref, deskHref } from './desk-news.ts';
import { isEngaged, type Partner, partnerState } from './partners.ts';

/** Those who run the show see every offer, anybody else their own. */
const partnersFor = ({ town, account, show, rights }: ShowAtWork): Partner[] =>
  rowsOn(town.partners, show.id).filter(({ owner }) => rights.manage || owner === account.id);

/**
 * Ownership comes first: a member who runs the show and also owns the offer gets the page for
 * answering it, not the desk's tab.
 */
const partnerHref = ({ account }: ShowAtWork, { id, owner, show }: Partner): string =>
  owner === account.id ? assignmentHref(id) : deskHref(show, `partners/offer-${id}`);

/** The offers that are open or accepted. */
export const partnerLines = (work: ShowAtWork): DeskShowView['partners'] =>
  partnersFor(work)
    .map((one) => ({ href: partnerHref(work, one), title: one.title, status: partnerState(work.town, one) }))
    .filter((line) => line.status === 'offered' || isEngaged(line));

const mine = (town: Town, account: Account): WorkItem[] => {
  // Goes through a whole store, across all shows, and keeps the member's own rows. `nextOf`
  // returns false to leave a row out, or the fields that complete its line.
  const own = <Row extends ShowRow & { owner: string; title: string; due: string }>(
    store: Map<string, Row>,
    nextOf: (row: Row) => Partial<DeskItem> | false,
  ): WorkItem[] =>
    [...store.values()].flatMap((row) => {
      const { id, show, title, owner, due } = row;
      // The owner is checked first, so `nextOf` never runs on somebody else's row.
      const next = owner === account.id && nextOf(row);
      // An empty `due` becomes undefined and is dropped from the line. What `nextOf` returned is
      // spread last and can replace the title, link or date.
      return next ? withoutUndefined({ show, title, href: assignmentHref(id), due: due || undefined, ...next }) : [];
    });
  return [
    ...own(town.partners, (partner) => {
      const { show, expires, due, delivery } = partner;
      if (isOff(town, show)) return false;
      // An open offer is due when it expires: with work due on the 20th and an expiry on the 12th,
      // the line shows the 12th. Without an expiry it keeps the date of the work.
      if (partnerState(town, partner) === 'offered')
        return { status: 'offered', next: 'Accept or decline', ...(expires && { due: expires }) };
      // An accepted assignment stays listed through its due day, until something is delivered. An
      // empty `due` sorts before any day, so such an assignment is not listed.
      return isEngaged(partner) && due >= town.clock.day() && !delivery && { next: 'Partner assignment' };
    }),
    ...own(town.promoItems, (item) => {
      // Copy for a show that is off is left out, as partner work is. The follow-ups below have no
      // such check, so they stay listed while open.
      const isReady = campaignStatus(item) === 'approved' && !isOff(town, item.show);
      return isReady && { next: 'Publish the approved copy' };
    }),
    ...own(town.followups, ({ status }) => status === 'open' && { next: 'Closeout follow-up' }),
  ];
};

const review = (town: Town, account: Account): WorkItem[] => {
  // Rights are asked per show, since the stores hold the rows of every show. A show that is off
  // gives nobody these two kinds of work.
  const may = (right: 'review' | 'assign', show: string) =>
    !isOff(town, show) && showRights(town, account, show)[right];
  const item = (show: string, tab: string, type: string, title: string) => ({
    show,
    type,
    title,
    href: deskHref(show, tab),
  });
  // Offers and promotion copy depend on the member's rights on the show. Spending and show changes
  // are for administrators, and are listed even if the show is off.
  return [
    ...[...town.partners.values()]
      .filter(({ status, show }) => status === 'accepted' && may('assign', show))
      .map(({ id, show, title }) => item(show, `partners/offer-${id}`, 'Accepted offer', `Confirm ${title}`)),
    ...[...town.promoItems.values()]
      .filter((one) => campaignStatus(one) === 'needs_review' && may('review', one.show))
      .map((one) => ({ show: one.show, type: 'Promotion copy', title: one.title, href: itemHref(one), due: one.due })),
    ...[...town.payLines.values()]
      .filter(({ status }) => status === 'approval_requested' && isAdministrator(account))
      .map(({ id, show, terms }) => item(show, `budget/cost-${id}`, 'Spending', `Expense for ${terms.payee}`)),
    ...[...town.showChanges.values()]
      .filter(({ status }) => status === 'proposed' && isAdministrator(account))
      .map(({ show, reason }) => item(show, 'changes', 'Show change', reason)),
  ];
};

/** Changes to today's shows that the member has not acknowledged. */
const urgent = (town: Town, account: Account): WorkItem[] =>
  changeNoticesFor(town, account.id).flatMap(({ id, seen, superseded }) => {
    // A notice shares its id with the show change. If the change or its show is gone, the lookup
    // ends in undefined and the notice is skipped.
    const show = town.shows.get(town.showChanges.get(id)?.show ?? '');
    // The date test covers a show that isShowDay rejects, such as one called off today. isShowDay
    // adds the morning after: at 02:00 on the 15th, a show of the 14th still counts.
    const isToday = show && (show.date === town.clock.day(0, show.timeZone) || isShowDay(town, show));
    return isToday && !seen && !superseded
      ? { show: show.id, title: 'Acknowledge the change', href: changeHref({ id }) }
      : [];
  });

const assets = (work: ShowAtWork): ShowAsset[] => {
  const { town, show, rights } = work;
  // partnersFor already narrows this to the member's own offers unless they may manage the show.
  const handedIn = partnersFor(work)
    .filter(isEngaged)
    .flatMap((partner) => {
      const { title, status, delivery, stagePlot, plotFile, attachment } = partner;
      const href = partnerHref(work, partner);
      // One partner can give up to three lines. A plot file and a written stage plot share one
      // line, and only the delivery line links straight to what was delivered.
      return [
        ...(plotFile || stagePlot ? [{ type: 'Stage plot', title, status, href }] : []),
        ...(delivery ? [{ type: 'Delivery link', title, status, href: delivery }] : []),
        ...(attachment ? [{ type: 'Attachment', title: attachment.name, status, href }] : []),
      ];
    });
  // Captions are for those who manage the show. campaignStatus decides which are listed, while the
  // line shows the item's `state`.
  const captions = (rights.manage ? promoItemsOn(town, show.id) : [])
    .filter((item) => item.copy && ['approved', 'published'].includes(campaignStatus(item)))
    .map((item) => ({
      type: 'Caption',
      title: item.title,
      status: item.state,
      href: itemHref(item),
    }));
  return [...handedIn, ...captions];
};

/**
 * The first three gather work across shows for an account; `assets` answers for one show.
 */
export const operationsWork: DeskSource = { mine, review, urgent, assets };
