/** What the home page's analytics may report, and which parts of an address are removed first. */
import { ticketSellers } from '../kit/deployment.ts';
import type { PublicShow } from '../records/show-records.ts';

export type Fields = Record<string, unknown>;

const placements = ['hero', 'show_list', 'show_details', 'show_update', 'ticket_shop', 'homepage_feature'];
const campaign = ['utm_source', 'utm_medium', 'utm_campaign', 'utm_content', 'utm_term'];

/** Ticket sellers whose sites may recognise a visit that began here. */
export const sellerDomains = Object.fromEntries(
  Object.entries(ticketSellers).filter(([host]) => !host.startsWith('www.')),
);

/** The fields about the page itself. Of its address, only the campaign that led here is kept. */
export const analyticsPage = (address: string, referrer: string): Fields => {
  const { origin, searchParams } = new URL(address);
  // A missing name becomes an empty value, which the pattern refuses like a value with an @ or
  // with 101 characters. With nothing kept, the reported address is just the origin and a slash.
  const kept = campaign.flatMap((name) => {
    const value = searchParams.get(name) ?? '';
    return /^[\w~. -]{1,100}$/.test(value) && !value.includes('..') ? [[name, value]] : [];
  });
  const query = new URLSearchParams(kept).toString();
  const from = URL.canParse(referrer) ? new URL(referrer) : undefined;
  const isPage = from && /^https?:$/.test(from.protocol) && !from.username && !from.password;
  return {
    page_location: `${origin}/${query && `?${query}`}`,
    page_referrer: isPage ? `${from.origin}/` : '',
    page_title: 'Morvane.Nightfold / shows + tickets',
    site_area: 'landing',
  };
};

/**
 * A space is refused too, so a show with the id "Night Bus" would get no ticket fields.
 */
export const isId = (id: unknown): id is string => typeof id === 'string' && /^[\w-]{1,120}$/.test(id);

const sellerOf = (address: string | undefined): string | undefined => {
  if (!address || !URL.canParse(address)) return undefined;
  const { protocol, username, password, port, hostname } = new URL(address);
  if (protocol !== 'https:' || username || password || port) return undefined;
  return Object.entries(sellerDomains).find(
    ([host]) => hostname === host || (host !== 'buytickets.at' && hostname.endsWith(`.${host}`)),
  )?.[1];
};

/**
 * Gives either a full set of fields or undefined, so a caller must expect nothing for an unknown
 * placement or seller. A date in another form only drops show_date, as spreading false adds no
 * field.
 */
export const ticketAnalytics = (show: PublicShow, placement: string): Fields | undefined => {
  const provider = sellerOf(show.url);
  if (!isId(show.id) || !placements.includes(placement) || !provider) return undefined;
  return {
    show_id: show.id,
    show_name: typeof show.title === 'string' ? show.title.slice(0, 150) : '',
    ticket_provider: provider,
    ticket_placement: placement,
    ...(/^\d{4}-\d{2}-\d{2}$/.test(show.date) && { show_date: show.date }),
  };
};
