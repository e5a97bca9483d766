/** How to get into a show: whether it takes place, whether tickets are on sale, and where. */

import { ticketSellers } from '../../kit/deployment.ts';
import { httpsAddress } from '../../kit/outside-link.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { instantLabel } from '../../kit/time/labels.ts';
import { now, sceneZone } from '../../kit/time/scene-clock.ts';
import type { AdmissionSummary, PriceInfo, PublicShow } from '../../records/show-records.ts';
import { isNightOver } from './show-hours.ts';
import { admissionPrice } from './show-price.ts';

/* ---- Outside links ---- */

/** The address, if it may be shown as a link; otherwise an empty text. */
export const publicLink = httpsAddress;

/**
 * Compares the whole host name, without its port, with the listed sellers, so a subdomain counts
 * only if it is listed itself. An address that publicLink refuses is empty here, and the check of
 * link then keeps the URL constructor from throwing on it.
 */
export const ticketPlatform = (value: string | undefined): string => {
  const link = publicLink(value);
  return Object.entries(ticketSellers).find(([host]) => link && new URL(link).hostname === host)?.[1] ?? '';
};

/**
 * Narrower than publicLink: a valid outside address that belongs to no listed seller gives an
 * empty text.
 */
export const ticketLink = (value: string | undefined): string => (ticketPlatform(value) ? publicLink(value) : '');

/* ---- Admission ---- */

type Way = Pick<AdmissionSummary, 'state' | 'label' | 'message'> & { href?: string };

/**
 * Shared by both admission functions, so a postponed show reads the same whether or not its first
 * date has passed.
 */
const postponedWay: Way = {
  state: 'postponed',
  label: 'Postponed · date pending',
  message: 'This show is postponed. Check the organizer’s update and seller’s instructions before making plans.',
};

/**
 * The completion must carry the show's current date. A show completed on May 1 and then moved to
 * June 6 is not completed.
 */
const isCompleted = ({ occurrence, date }: PublicShow): boolean =>
  occurrence?.state === 'completed' && occurrence.date === date;

/** Whether the show's night has passed, or the show was marked as completed on its date. */
export const hasEnded = (show: PublicShow, time: number = now()): boolean =>
  isCompleted(show) || isNightOver(show, time);

/**
 * Gathers the facts that hold in any state, then lets one way in supply the state, label, message
 * and perhaps a link. The time is a parameter so that all checks use the same moment.
 */
export const eventAdmission = (show: PublicShow, time: number = now()): AdmissionSummary => {
  const { occurrence, ticketing } = show;
  const facts = {
    platform: ticketPlatform(show.url),
    seller: ticketing?.sellerName || 'Seller / box office unconfirmed',
    supportUrl: publicLink(ticketing?.supportUrl),
    instructions: ticketing?.instructions ?? '',
    rescheduleInstructions: ticketing?.rescheduleInstructions ?? '',
    price: admissionPrice(show),
    cancelled: show.status === 'cancelled' || occurrence?.state === 'cancelled',
    postponed: occurrence?.state === 'postponed',
    past: hasEnded(show, time),
  };
  // The first match wins, so the order is the rule: cancelled beats past, past beats postponed,
  // and sales are looked at last. A cancelled show of June 1, read on June 6, is therefore
  // cancelled and not archived.
  const way = (): Way => {
    if (facts.cancelled)
      return {
        state: 'cancelled',
        label: 'Show cancelled',
        message:
          'This show is cancelled. For existing orders or refunds, contact the seller using your order confirmation.',
      };
    if (facts.past)
      return {
        state: 'archive',
        label: 'Show archive',
        message: isCompleted(show)
          ? 'Show completion confirmed. A ticket or save does not establish personal attendance.'
          : 'This date has passed. Show completion has not been confirmed.',
      };
    if (facts.postponed) return postponedWay;
    return salesWay(show, time) ?? ticketWay(show, facts);
  };
  // Later spreads win: a way's own link replaces the empty one. A way without a link leaves it
  // empty, so an archived show offers no tickets although its seller's address is known.
  return { href: '', ...facts, ...way() };
};

/** For pages about shows: a postponed show waits for its new date, and never counts as past. */
export const communityAdmission = (show: PublicShow, time: number = now()): AdmissionSummary => {
  const admission = eventAdmission(show, time);
  // Only an archived show is changed back; a cancelled one stays cancelled even if it was
  // postponed too. The archive has no link, so none is left over in the result.
  return admission.state === 'archive' && admission.postponed
    ? { ...admission, ...postponedWay, past: false }
    : admission;
};

/**
 * The dot stands for one character or none, so "sold out", "SOLD-OUT!" and "soldout" all match.
 */
const soldOutNote = /sold.?out/i;

/** The way in, if the ticket plan decides it: not on sale yet, a waitlist, or sold out. */
const salesWay = ({ ticketing, status, statusNote = '', timeZone }: PublicShow, time: number): Way | undefined => {
  const { state, onSaleAt, waitlistUrl } = ticketing ?? {};
  // Without a date the sale is still to come. Once the date has passed, the show goes on to its
  // ticket link. An unreadable date parses to NaN, which is never greater than the time, so it
  // goes on as well.
  if (state === 'on_sale_later' && (!onSaleAt || Date.parse(onSaleAt) > time))
    return {
      state,
      label: 'Tickets on sale later',
      message: onSaleAt
        ? `On sale ${saleOpening(onSaleAt, timeZone || sceneZone)}`
        : 'The on-sale date hasn’t been announced.',
    };
  // A waitlist that is not at a listed seller gives an empty text, and the show is then treated by
  // its ordinary ticket link.
  const waitlist = state === 'waitlist' && ticketLink(waitlistUrl);
  if (waitlist)
    return {
      state,
      label: `Join waitlist on ${ticketPlatform(waitlist)}`,
      message: 'A waitlist place is not a ticket or guaranteed entry.',
      href: waitlist,
    };
  // The status "unavailable" alone does not mean sold out; the note must say so. Otherwise
  // ticketWay offers the link as information.
  if (state === 'sold_out' || (status === 'unavailable' && soldOutNote.test(statusNote)))
    return {
      state: 'sold_out',
      label: 'Sold out',
      message: 'No tickets currently available. Check the seller for any official release or resale information.',
    };
  return undefined;
};

/**
 * Called only with a date that could be parsed, since an unreadable one fails the comparison in
 * salesWay. The narrow no-break space that time formatting can put before AM or PM becomes a plain
 * one.
 */
const saleOpening = (onSaleAt: string, zone: string): string =>
  `${instantLabel(Date.parse(onSaleAt), { zone }).replace(/\u202f/g, ' ')} · ${zone}`;

/**
 * The words may be plain texts or whole pairs of label and message. Any price type other than
 * these two, such as unknown, takes the last entry.
 */
const byPrice = <Words>({ type }: PriceInfo, words: { free: Words; pwyc?: Words; other: Words }): Words =>
  (type === 'free' && words.free) || (type === 'pwyc' && words.pwyc) || words.other;

/** The way in for all other shows, by their ticket link and their price. */
const ticketWay = (show: PublicShow, { price, platform }: { price: PriceInfo; platform: string }): Way => {
  // Comes before the link, so a show that needs no ticket speaks of the door even if it has a
  // seller's address.
  if (show.ticketing?.state === 'no_ticket')
    return {
      state: 'no_ticket',
      label: byPrice(price, {
        free: 'Free entry',
        pwyc: 'Pay what u can at the door',
        other: 'Admission at the door',
      }),
      message: `No advance ticket required. ${price.type === 'unknown' ? 'Door price is unconfirmed. ' : ''}Entry remains subject to the show’s age, capacity and admission rules.`,
    };
  // Set only if the address belongs to a listed seller, so platform, taken from the same address,
  // is never empty in the labels below.
  const href = ticketLink(show.url);
  if (href && show.status === 'available')
    return {
      state: 'available',
      label: `${price.type === 'free' ? 'Free tickets' : 'Tickets'} on ${platform}`,
      message:
        price.type === 'free'
          ? 'Free entry; reserve a ticket through the ticket page.'
          : `Checkout is handled on ${platform}. Check the seller’s final total and terms.`,
      href,
    };
  // A listed seller with any status other than available, or none, lands here: the link stays, but
  // the label promises no tickets.
  if (href)
    return {
      state: 'information',
      label: `Ticket info on ${platform}`,
      message: 'Availability is unconfirmed. Check the ticket page before making plans.',
      href,
    };
  // Also reached by a show whose address is valid but leads to no listed seller. The state is the
  // same for every price; only the words differ.
  return {
    state: 'link_unavailable',
    ...byPrice(price, {
      free: {
        label: 'Free entry listed',
        message: 'Free entry is listed; ticket requirements are unconfirmed.',
      },
      pwyc: {
        label: 'Pay what u can listed',
        message: 'Pay what u can is listed; admission instructions are unconfirmed.',
      },
      other: {
        label: 'Admission unconfirmed',
        message: 'Ticket or door-sale instructions haven’t been confirmed.',
      },
    }),
  };
};

/** A short note for a show without a ticket link, such as "Sold out". */
export const admissionNote = ({ href, state, label }: AdmissionSummary): string =>
  !href && ['sold_out', 'on_sale_later', 'no_ticket'].includes(state) ? label : '';

/** Names the time zone of a show, unless it is the scene's own. */
export const otherZoneLabel = ({ timeZone }: Pick<PublicShow, 'timeZone'>): string =>
  timeZone && timeZone !== sceneZone ? eventLocalTimeLabel(timeZone) : '';
