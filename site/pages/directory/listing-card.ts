/** One listing of the directory, as a card on the wall. */
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { capitalised } from '../../kit/words.ts';
import type { DirectoryListing } from '../../records/directory-records.ts';
import { serviceRoles } from '../shared/directory-options.ts';
import { labelIn } from '../shared/page-vocabulary.ts';
import { paperPicture } from '../shared/paper-picture.ts';
import { availabilityLabel, listingAddress, proposedDay, roleLabel } from './directory-parts.ts';

/**
 * These labels are read only for admin-only cards, so a profile whose privacy is public is worded
 * as unlisted here.
 */
const hiddenAs = { ghost: 'Ghost account', private: 'Private profile', public: 'Unlisted profile' };

/**
 * Words for the paper picture of a listing without an image. A person who offers work gets 'Work
 * sample not provided', and a kind that is neither person, artist nor venue falls through to
 * 'Organization'.
 */
const withoutPicture = ({ kind, work }: DirectoryListing): string => {
  if (kind === 'person') return work ? 'Work sample not provided' : 'Community profile';
  return { artist: 'Band / artist', venue: 'Venue' }[kind as string] ?? 'Organization';
};

const picture = (listing: DirectoryListing): Markup => {
  const {
    name,
    samples: [sample],
  } = listing;
  // The first sample's image goes before the listing's own. Only a null or undefined image moves
  // on to the next choice; if the result is empty, the paper picture is drawn.
  const image = sample?.image ?? listing.image;
  if (image)
    return html`<img class="dir-picture" src="${image}" alt="${sample?.label || `${name} profile image`}" loading="lazy" decoding="async">`;
  return paperPicture(name, 'dir-picture', withoutPicture(listing));
};

/**
 * Roles that are not own keys of serviceRoles are dropped, and Object.hasOwn also keeps out
 * inherited names such as 'toString'. If no role is left, the join gives an empty string and the
 * kind is named instead.
 */
const eyebrow = ({ kind, roles }: DirectoryListing): string =>
  roles
    .filter((role) => Object.hasOwn(serviceRoles, role))
    .map(roleLabel)
    .join(' / ') || (kind === 'person' ? 'Fan / community member' : capitalised(spaced(kind)));

/**
 * An open inquiry channel wins over the contact preference, which is looked at only when
 * canInquire is false.
 */
const offer = ({ availability, canInquire, contactPreference }: DirectoryListing): Markup => {
  const otherwise = contactPreference === 'links_only' ? 'Use public work links' : 'Not accepting in-app requests';
  return html`<p class="dir-news" ${['unknown', 'unavailable'].includes(availability) && html`data-quiet`}>${availabilityLabel(availability)}</p>
    <p>${canInquire ? 'Private requests enabled' : otherwise}</p>
    <p class="dir-small-print">Skills are self-described.</p>`;
};

/**
 * Kinds without an entry here, which includes organizations other than artists and venues, show
 * their verification text.
 */
const quietLines: Partial<Record<string, string>> = {
  artist: 'Booking / availability not stated',
  venue: 'See venue details for contact and access facts',
  person: 'No public work listing',
};

const statusText = ({ kind, nextShow, verification }: DirectoryListing): Markup =>
  nextShow
    ? html`<p class="dir-news">Playing ${proposedDay(nextShow)}</p>`
    : html`<p>${quietLines[kind] ?? verification}</p>`;

/**
 * The frame shared by the admin-only and the ordinary card; the callers fill the slots for the
 * picture, the eyebrow and the lines below the name.
 */
const card = ({ name, username, href }: DirectoryListing, top: Value, above: string, below?: Value): Markup =>
  html`<article class="dir-card" data-id="${href}">
    ${top}
    <div class="dir-words">
      <p class="eyebrow">${above}</p>
      <h2>${name}</h2>
      ${username && html`<p>@${username}</p>`}
      ${below}
      <a href="${listingAddress(href)}" aria-label="View profile: ${name}"><span class="sr-only">View profile</span></a>
    </div>
  </article>`;

export const listingCard = (listing: DirectoryListing): Markup => {
  const {
    kind,
    location,
    scene,
    genres,
    claimed,
    source,
    samples: [sample],
  } = listing;
  // This return comes before any picture, role or offer is worked out, so an admin-only card shows
  // just the reason it is hidden, the name, the username and the link.
  if (listing.adminOnly) return card(listing, '', `Admin only / ${labelIn(hiddenAs, listing.privacy ?? '')}`);
  // Empty facts are filtered out before joining, so no separator is left dangling: location
  // 'Harbour', no scene and genres punk, noise and folk give 'Harbour · punk / noise'. A work
  // listing shows its offer in place of the next show.
  return card(listing, picture(listing), eyebrow(listing), [
    html`<p>${[location, scene, genres.slice(0, 2).join(' / ')].filter(Boolean).join(' · ')}</p>`,
    listing.work ? offer(listing) : statusText(listing),
    kind !== 'person' &&
      html`<p class="dir-small-print">${claimed ? 'Accepted owner on file' : source || 'Unclaimed public listing'}</p>`,
    sample && html`<p class="dir-small-print">Sample credit: ${sample.credit}</p>`,
  ]);
};
