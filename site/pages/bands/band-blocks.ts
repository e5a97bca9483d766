/** The blocks of a band's page, below its head. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { httpsAddress, outsideLink } from '../../kit/outside-link.ts';
import { avatar, chips } from '../../kit/small-markup.ts';
import { richText } from '../../kit/widgets/rich-text.ts';
import { musicServices } from '../../posts/shared/music-context.ts';
import type { BandKit, BandPage, FeaturedLink } from '../../records/band-records.ts';
import { dateList, type sortDates } from './band-dates.ts';
import { availabilityLabels, type KitWithDefaults, lines, safeLink } from './band-words.ts';

/**
 * Derived from what `sortDates` returns, so renaming one of its lists shows up as a type error in
 * the blocks below.
 */
type Dates = ReturnType<typeof sortDates>;

const block = (title: string, body: Value): Markup =>
  html`<section class="band-block"><h2>${title}</h2>${body}</section>`;

/**
 * The body is part of the page from the start; the browser just keeps it folded until the summary
 * is opened.
 */
const disclosure = (title: string, body: Value): Markup =>
  html`<details class="band-fold"><summary>${title}</summary><div class="band-block">${body}</div></details>`;

const quiet = (text: string): Markup => html`<p class="hint">${text}</p>`;

export const pill = (href: string, label: string): Markup => html`<a class="pill" href="${href}">${label}</a>`;

/**
 * The result already has a query, and `fansBlock` appends `&type=correction` to it. Keep the `?`
 * part if the address changes.
 */
export const claimAddress = (band: string): string => path`#/claims/page?kind=artist&id=${band}`;

/**
 * A feature without a title shows its address as the link text. `preview` changes the line above
 * the link and nothing else.
 */
export const featureWords = (feature: FeaturedLink | undefined, preview = false): Markup =>
  feature
    ? html`<p class="eyebrow">${preview ? 'Feature draft preview' : 'Featured now'}</p>${safeLink(feature.url, feature.title || feature.url)}`
    : nothing;

/* ---- Dates ---- */

export const upcomingBlocks = ({ local, outside }: Dates, band: string, isOverview: boolean): Value => {
  const all = path`#/band/${band}/shows`;
  // The first local date has a section to itself, so the overview continues with the second to the
  // fourth. With six local dates it shows one, then three, then a pill for all 6; with four they
  // all fit and there is no pill. The full list starts at the first date again.
  const rows = isOverview ? local.slice(1, 4) : local;
  // Each block is left out when its list is empty. The overview stops after two outside dates, and
  // its pill appears from the third on.
  return [
    local.length > 0 &&
      html`<section class="band-next"><p class="eyebrow">Next local show</p>${dateList(local.slice(0, 1))}</section>`,
    rows.length > 0 &&
      block('Upcoming local shows', [
        dateList(rows),
        isOverview && local.length > 4 && pill(all, `All ${local.length} local dates`),
      ]),
    outside.length > 0 &&
      block('Tour dates / outside your local scene', [
        dateList(isOverview ? outside.slice(0, 2) : outside),
        isOverview && outside.length > 2 && pill(all, 'Full tour list'),
      ]),
  ];
};

/**
 * Five verified dates stay in view and the rest are folded: with eight, the fold says 3 more. This
 * block is drawn even for a band without a past, because `dateList` then writes its own line. The
 * `true` passed along makes the rows use the wording for past dates.
 */
export const historyBlock = ({ verified, listed, reported }: Dates): Markup =>
  block('Verified performed history', [
    dateList(verified.slice(0, 5), true),
    verified.length > 5 &&
      disclosure(`View ${verified.length - 5} more verified appearances`, dateList(verified.slice(5), true)),
    listed.length > 0 &&
      disclosure(`Past listed K.X bills / ${listed.length}`, [
        quiet('A past date alone does not verify that an artist performed.'),
        dateList(listed, true),
      ]),
    reported.length > 0 &&
      disclosure(`Artist-reported past performances / ${reported.length}`, dateList(reported, true)),
  ]);

/* ---- The band ---- */

export const aboutBlock = ({ band: { bio, genres } }: KitWithDefaults): Markup =>
  block('About the artist', [
    bio && html`<div class="formatted-copy band-bio">${richText(bio)}</div>`,
    genres.length > 0 && chips(genres),
    !bio && !genres.length && html`<p class="muted">Not provided.</p>`,
  ]);

/**
 * Joining an empty list of positions gives an empty text, and the member's role then takes its
 * place.
 */
const memberRow = (member: BandKit['members'][number]): Markup => {
  const words = html`<b>${member.display_name}</b> <small>${member.positions.join(' / ') || member.role}</small>`;
  return html`<li>
    <a href="${path`#/profile/${member.username}`}">${avatar(member)}<span>${words}</span></a>
  </li>`;
};

export const membersBlock = ({ members }: BandKit): Markup =>
  block(
    'Current members',
    members.length
      ? html`<ul class="band-members">${members.map(memberRow)}</ul>`
      : html`<p class="muted">No publicly listed members.</p>`,
  );

/**
 * The default list covers a kit without photos, and the block is then left out. A photo without a
 * `url` gets an address made from its `id`, which is why `id` is unpacked first. Any `usage` other
 * than `press_with_credit` gets the stricter wording.
 */
export const pressBlock = ({ band, kit: { pressPhotos = [] } }: BandKit): Value =>
  pressPhotos.length > 0 &&
  block(
    'Press photos',
    html`<div class="band-press">${pressPhotos.map(
      ({ id, url = path`/community/media/${id}`, credit, creditUrl, usage }) => {
        const terms =
          usage === 'press_with_credit'
            ? 'Band states: press use with credit permitted.'
            : 'Ask permission before reuse.';
        return html`<figure>
        <a href="${url}" target="_blank" rel="noopener"><img src="${url}" alt="Press photo of ${band.name || 'this band'} / ${credit}" loading="lazy" decoding="async"></a>
        <figcaption>Photo: ${outsideLink(creditUrl, credit)} <small>${terms}</small></figcaption>
      </figure>`;
      },
    )}</div>`,
  );

export const playedWithBlock = ({ playedWith }: BandKit): Value =>
  playedWith.length > 0 &&
  block('Played with', [
    html`<div>${quiet('Artists confirmed as performing at the same completed K.X show.')}${quiet('shared history is not an endorsement.')}</div>`,
    html`<div class="actions">${playedWith.map(({ id, name }) => pill(path`#/band/${id}`, name))}</div>`,
  ]);

/**
 * Past members are drawn inside this fold, so they appear only when the history is visible and has
 * text.
 */
export const storyBlock = ({ historyVisible, history, pastMembers }: BandPage): Value =>
  historyVisible &&
  history &&
  disclosure('Band history & past-member credits', [
    html`<div class="formatted-copy">${richText(history)}</div>`,
    lines(pastMembers),
  ]);

export const contactBlock = ({ band, kit, contacts }: KitWithDefaults, preview: boolean): Markup => {
  // The key in the kit is built from the service's name plus `Url`, so a service added to
  // `musicServices` is picked up here without further change.
  const typed = [...band.links, ...musicServices.map(([service]) => kit[`${service}Url`])];
  // Duplicates are removed after the conversion, so two entries that convert to the same address
  // give one link. Entries without a result are dropped here, which matters because `new URL`
  // below throws on text that is not a full address.
  const links = [...new Set(typed.map(httpsAddress).filter(Boolean))];
  const inboxes = contacts.filter(({ available }) => available);
  // A missing availability and one without a label both end up as `unknown`. A preview leaves out
  // the inboxes and the hint about messages, but keeps the links and the booking lines.
  return block('Links & contact', [
    links.length > 0 &&
      html`<ul class="band-links">${links.map((link) => html`<li>${outsideLink(link, new URL(link).hostname)}</li>`)}</ul>`,
    html`<p><b>Booking: </b>${availabilityLabels[kit.bookingAvailability ?? 'unknown'] ?? availabilityLabels.unknown}</p>`,
    lines(kit.bookingNotes),
    !preview && [
      inboxes.length > 0 &&
        html`<div class="actions">${inboxes.map(({ purpose }) => pill(path`#/band-inquiry/${band.id}/${purpose}`, `Contact ${purpose}`))}</div>`,
      quiet('Messages go to authorized band contacts inside K.X. Personal email is not displayed.'),
    ],
  ]);
};

/**
 * The list is numbered, so the order of `fans` reads as a ranking. Nothing is sorted here; the
 * fans must arrive in order.
 */
export const fansBlock = ({ band, fans }: BandKit): Markup =>
  block('Biggest fans', [
    fans.length
      ? html`<ol class="band-fans">${fans.map(
          ({ username, display_name, count }) =>
            html`<li><a href="${path`#/profile/${username}`}">${display_name} · ${count} verified shows</a></li>`,
        )}</ol>`
      : html`<p class="muted">No eligible public attendance yet.</p>`,
    html`<a class="text-button small" href="${claimAddress(band.id)}&type=correction">Suggest a correction</a>`,
  ]);
