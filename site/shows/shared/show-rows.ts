/** Rows for shows in a list, with the changes since the member last looked. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { State } from '../../kit/room.ts';
import { empty, handbill, date as longDate } from '../../kit/small-markup.ts';
import { clockText, eventLocalTimeLabel, showTimeLabels } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { savedDescription } from '../../kit/widgets/community-display.ts';
import { plainText } from '../../kit/widgets/rich-text.ts';
import type { CommunityEvent, DiscoveryShow, ShowUpdate } from '../../records/show-records.ts';
import { publicShowStatusMarkup } from './public-show-status.ts';
import { saveButton } from './save-button.ts';
import { admissionPrice } from './show-price.ts';
import './show-rows.css';

/**
 * The least a caller must hand over to have followed bands marked; the rows add the saved shows to
 * it.
 */
type Following = Pick<State, 'catalogue' | 'following'>;

/** The followed bands on a show's bill. */
export const followedBill = (
  { catalogue, following }: Following,
  { lineup = [], artistIds = [] }: Pick<CommunityEvent, 'lineup' | 'artistIds'>,
): Markup => {
  // The lineup counts only if each entry has an id, since ids are what following is checked
  // against. The length is tested too, because `every` is true for an empty list and would keep
  // the catalogue from being asked.
  const isKnown = lineup.length > 0 && lineup.every(({ id }) => id);
  // The fallback keeps the order of the catalogue, not that of `artistIds`, and a band the
  // catalogue lacks is left out. Without a catalogue there are no bands, so nothing is rendered.
  const roster = isKnown ? lineup : (catalogue?.artists ?? []).filter(({ id }) => artistIds.includes(id));
  // Followed things are kept as text with their kind in front, so band b1 is looked up as
  // "artist:b1"; a bare id would never match.
  const bands = roster.filter(({ id }) => following.has(`artist:${id}`));
  if (!bands.length) return nothing;
  return html`<p class="followed-bill"><span class="followed-bill-label">u follow</span> ${bands.map(
    ({ id = '', name }, at) => html`${at > 0 && ', '}<a href="${path`#/band/${id}`}">${name}</a>`,
  )}</p>`;
};

/**
 * An empty side of the change picks the wording. Start from 19:00 to 20:00 reads "Start · 7:00 PM
 * → 8:00 PM", a venue with nothing before reads "Venue · Updated · Anvil", and an age with nothing
 * after reads "Age · 18+ → Removed".
 */
const changeLine = ({ key, label, before, after }: ShowUpdate): Markup => {
  // Only the two clock fields are reformatted; other values, such as "18+" or "$5", are shown as
  // they came.
  const shown = (value: string) => (key === 'time' || key === 'doors' ? clockText(value) : value);
  return html`${label} · ${before ? `${shown(before)} → ` : 'Updated · '}${after ? shown(after) : 'Removed'}`;
};

/** What changed about a saved show. */
export const savedUpdateMarkup = ({
  unreadUpdate,
  updateDetails,
}: Pick<CommunityEvent, 'unreadUpdate' | 'updateDetails'>): Markup =>
  unreadUpdate && updateDetails?.length
    ? html`<p class="saved-update-detail">${updateDetails.slice(0, 3).map((change, at) => html`${at > 0 && html`<br>`}${changeLine(change)}`)}</p>`
    : nothing;

/**
 * The element holds no text, so its role and label are what tell a screen reader about the update.
 */
export const savedUpdateDot: Markup = html`<i class="saved-update-dot" role="img" aria-label="Show updated since your last view"></i>`;

/**
 * Expects "YYYY-MM-DD", because day and year are cut out by position. Going through `Number` drops
 * a leading zero: "2026-05-08" gives 8.
 */
export const dateBlock = (date: string): Markup =>
  html`<time class="event-date" datetime="${date}">${dayLabel(date, { as: 'Fri' })} <strong>${Number(date.slice(8))}</strong> ${dayLabel(date, { as: 'Mar' })} ${date.slice(0, 4)}</time>`;

/**
 * Leaves out the weekday and keeps the day as two digits, so "2026-05-08" gives 08 here, where
 * `dateBlock` gives 8.
 */
const shortDateBlock = (date: string): Markup =>
  html`<time class="event-date" datetime="${date}">${dayLabel(date, { as: 'Mar' }).toUpperCase()} <strong>${date.slice(8)}</strong> ${date.slice(0, 4)}</time>`;

/* ---- The lines below a row's title ---- */

type ListedShow = CommunityEvent &
  Partial<Pick<DiscoveryShow, 'priceInfo' | 'organizers' | 'boroughs' | 'neighborhood' | 'municipality'>>;

/**
 * A missing list gives an empty string, which lets `showLines` fall back to "Lineup unconfirmed"
 * and `origins` drop the part without a stray separator.
 */
const names = (list: readonly { name: string }[] = []): string => list.map(({ name }) => name).join(' / ');

/**
 * The first area that is not empty wins, from borough down to the municipality of the location,
 * and of several boroughs just the first is named. No venue with boroughs Queens and Brooklyn
 * gives "Venue unconfirmed · Queens".
 */
const place = ({ venue, boroughs = [], neighborhood, municipality, location }: ListedShow): string => {
  const area = boroughs[0] || neighborhood || municipality || location?.neighborhood || location?.municipality;
  return [venue || 'Venue unconfirmed', area].filter(Boolean).join(' · ');
};

/**
 * A postponed show names its old date as the original one and skips the times, which belonged to
 * that date. Otherwise an empty list of times joins to an empty string and so becomes "Times
 * unconfirmed".
 */
const schedule = (show: ListedShow): Markup =>
  show.occurrence?.state === 'postponed'
    ? html`Original date: ${longDate(show.date)} · New date unconfirmed`
    : html`<span class="show-times">${showTimeLabels(show).join(' · ') || 'Times unconfirmed'}</span> <small>${eventLocalTimeLabel(show.timeZone)}</small>`;

/** The genres of a show, and its organizers. */
const origins = ({ genres = [], organizers }: ListedShow): Markup => {
  // Empty parts are filtered out before joining, so a show with genres alone gets no trailing dot,
  // and one with neither gets no paragraph.
  const words = [genres.join(' / '), names(organizers)].filter(Boolean).join(' · ');
  return words ? html`<p class="show-origins">${words}</p>` : nothing;
};

/**
 * A previous date equal to the present one is no move. A true result also means that
 * `previousDate` is filled, which `showLines` relies on when it casts it to a string.
 */
export const hasMoved = ({ previousDate, date }: Pick<CommunityEvent, 'previousDate' | 'date'>): boolean =>
  Boolean(previousDate) && previousDate !== date;

/** `time` is the instant for which the show's state is computed. */
export const showLines = (following: Following, show: ListedShow, time?: number): Markup => html`
  <p class="muted">${names(show.lineup) || 'Lineup unconfirmed'}</p>
  <div class="show-facts"><p>${place(show)}</p><p>${schedule(show)}</p></div>
  <p class="show-door"><span>${show.age || 'Age policy unconfirmed'} · ${(show.priceInfo ?? admissionPrice(show)).label}</span> ${publicShowStatusMarkup(show, time)}</p>
  ${hasMoved(show) && html`<p>Moved from ${longDate(show.previousDate as string)}</p>`}
  ${followedBill(following, show)}
  ${origins(show)}`;

/* ---- Rows ---- */

/** Venue, times, age and genres; unknown facts are left out. */
const factsOf = (show: CommunityEvent): string[] =>
  [show.venue, ...showTimeLabels(show), show.age, ...(show.genres ?? [])].filter((fact): fact is string =>
    Boolean(fact),
  );

/**
 * Markup is removed and blanks are collapsed before measuring, so the limit counts characters that
 * are read. A text of exactly 180 stays whole; one of 181 is cut to 180 and gets an ellipsis, even
 * in the middle of a word.
 */
const excerpt = (description: string): Markup => {
  const text = plainText(description).replace(/\s+/g, ' ');
  return text
    ? html`<p class="event-description-excerpt">${text.length > 180 ? `${text.slice(0, 180)}…` : text}</p>`
    : nothing;
};

interface Rows {
  /** The layout of the saved shows, with the changes of each. */
  compact?: boolean;
}

/**
 * Both layouts share the date, title, followed bands, facts, status and save button. The compact
 * one marks the article with the id of the show, adds the update dot and the list of changes, and
 * shortens the description through `savedDescription`. The other shows the flyer, or a handbill
 * made from the title if there is none, and an excerpt.
 */
export const showRows = (
  state: Following & Pick<State, 'saved'>,
  shows: readonly CommunityEvent[],
  { compact = false }: Rows = {},
): Markup => {
  // An empty list ends here with a notice, which `associatedShows` therefore also puts under its
  // heading.
  if (!shows.length) return empty('No Shows Listed', 'Check another genre or come back when the next dates are up.');
  return html`${shows.map((show) => {
    const { id, title, date, flyer, description = '' } = show;
    const page = path`#/event/${id}`;
    return html`<article class="event-card show-row" data-has-flyer="${String(Boolean(flyer?.src))}" ${compact ? html`data-saved-event="${id}"` : !flyer?.src && handbill(title)}>
      ${shortDateBlock(date)}
      ${!compact && flyer?.src && html`<a class="event-thumb" href="${page}" tabindex="-1" aria-hidden="true"><img src="${flyer.src}" alt="" loading="lazy"></a>`}
      <div class="event-bill">
        <h3><a href="${page}">${title}</a>${compact && show.unreadUpdate && savedUpdateDot}</h3>
        ${followedBill(state, show)}
        <p class="muted">${factsOf(show).join(' · ')}</p>
        ${compact ? html`${savedUpdateMarkup(show)}${savedDescription(plainText(description))}` : excerpt(description)}
        ${publicShowStatusMarkup(show)}
      </div>
      <div class="event-actions"><a class="pill" href="${page}" aria-label="info: ${title}"><span>info</span></a>${saveButton(state, show)}</div>
    </article>`;
  })}`;
};

/** Upcoming shows of a member's own pages. */
export const associatedShows = (
  state: Following & Pick<State, 'saved'>,
  heading: string,
  shows: readonly CommunityEvent[],
): Markup => html`<section class="detail-block"><h2>${heading}</h2>${showRows(state, shows)}</section>`;
