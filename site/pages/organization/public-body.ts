/** The public part of an organization's page: its shows, its mission and how to reach it. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { httpsAddress, outsideLink } from '../../kit/outside-link.ts';
import { pager } from '../../kit/parts/pager.ts';
import { dotted, panel, section } from '../../kit/parts.ts';
import { chips } from '../../kit/small-markup.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { postSection } from '../../posts/shared/community-posts-ui.ts';
import type { OrganizationPageView, OrganizationShow, PublicOrganization } from '../../records/organization-records.ts';
import { isUpcoming } from '../shared/coming-shows.ts';
import { pageShows, soonestFirst } from '../shared/page-shows.ts';

/**
 * The base of the links to this organization. The pagers use it as it is, and the credits tab adds
 * `/manage/credits`. Its form has to match the routes in room.ts.
 */
export const addressOf = ({ kind, id }: PublicOrganization): string => path`#/organization/${kind}/${id}`;

/** Attributes that tell which organization a form writes to. */
export const formHooks = (form: string, { kind, id }: PublicOrganization): Markup =>
  html`data-org-form="${form}" data-key="${form} ${kind}:${id}" data-kind="${kind}" data-id="${id}"`;

/** Without a date it is unknown whether the show is upcoming. */
const stateOf = (show: OrganizationShow): string | false => {
  // The order decides: a cancelled show says so even if it is also completed, and the date is
  // looked at only when neither applies.
  if (show.status === 'cancelled') return 'Cancelled';
  if (show.completed) return 'Completed';
  // False for a show without a date, so such a show gets no state at all instead of a wrong "Date
  // passed".
  return Boolean(show.date) && (isUpcoming(show) ? 'Upcoming' : 'Date passed');
};

/**
 * `key` picks the page numbers of this list and also names it to the pager, so upcoming and past
 * shows are paged separately though they share one address. The pager is there even when the list
 * is empty.
 */
const showList = (
  { page, pagination }: OrganizationPageView,
  key: 'upcoming' | 'past',
  shows: OrganizationShow[],
): Value => [
  pageShows(
    shows,
    (show) =>
      html`<p>${dotted(dayLabel(show.date, { empty: 'Date not provided' }), clockText(show.time) || 'Time not provided')}</p>
        <small>${dotted(show.venue || 'Venue not provided', stateOf(show))}</small>`,
    'No accepted public show credits here yet.',
  ),
  pager({
    hash: addressOf(page),
    key,
    page: pagination[key].page,
    more: pagination[key].hasMore,
    previous: `Previous ${key} shows`,
    next: `More ${key} shows`,
    label: `Pages of ${key} shows`,
  }),
];

/**
 * Drops missing addresses and those `httpsAddress` does not accept, so a bad one leaves no dead
 * link behind.
 */
const links = (list: [address: string | undefined, words: string][]): Markup[] =>
  list.filter(([address]) => httpsAddress(address)).map(([address, words]) => outsideLink(address, words, 'org-link'));

/**
 * The extra links are numbered before `links` drops any. If the first of two is dropped, the other
 * is still called "Official link 2".
 */
const about = ({ bio, genres = [], website, links: others = [] }: PublicOrganization): Markup =>
  panel('About', [
    html`<p class="org-words">${bio || 'Mission not provided yet.'}</p>`,
    genres.length > 0 && chips(genres),
    html`<div>${links([[website, 'Official website'], ...others.map((link, at): [string, string] => [link, `Official link ${at + 1}`])])}</div>`,
  ]);

/**
 * Gathers the support and contact addresses first and the team's people after them. They are shown
 * together or, for a ticket provider that is not verified, not at all.
 */
const contact = (page: PublicOrganization): Markup => {
  const isSeller = page.partnerType === 'ticket_provider';
  const ways = [
    ...links([
      [page.supportUrl, 'Support'],
      [page.contactUrl, 'Contact organization'],
    ]),
    ...page.contacts.map(({ purpose, name, username, href }) => {
      const words = `${purpose} · ${name} / @${username}`;
      // A person whose address does not lead into the app is still named, but as plain text.
      return href.startsWith('#/') ? html`<a class="org-link" href="${href}">${words}</a>` : html`<p>${words}</p>`;
    }),
  ];
  // The notice for an unverified ticket provider comes before the check for an empty list, so it
  // appears even when no contact was given. Team contacts are held back along with the support
  // links.
  const body =
    isSeller && !page.verification.verified
      ? html`<p class="muted">Support links stay hidden until K.X separately confirms the team’s authority to represent this provider. No official partnership is implied.</p>`
      : html`<div>${ways.length ? ways : html`<p class="muted">No public contact destination provided.</p>`}</div>`;
  return panel(isSeller ? 'Contact & support' : 'Contact', body);
};

/**
 * Both lists are cut from the same `view.shows`, and each show lands in exactly one of them
 * because the two filters are opposites.
 */
export const publicBody = (view: OrganizationPageView): Markup => {
  // `filter` gives a new array, so sorting it in place leaves the order in the view as it was.
  const upcoming = view.shows.filter((show) => isUpcoming(show)).sort(soonestFirst);
  // The arguments are swapped to turn the order round: the most recent past show comes first.
  const past = view.shows.filter((show) => !isUpcoming(show)).sort((one, other) => soonestFirst(other, one));
  return html`<div class="org-body">
    ${section('Upcoming shows', showList(view, 'upcoming', upcoming))}
    ${about(view.page)}
    ${section('Past shows', showList(view, 'past', past), { className: 'org-past' })}
    ${contact(view.page)}
    ${postSection(view.posts)}
  </div>`;
};
