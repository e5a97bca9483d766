/** Shows in a list, with what changed about them since the member last looked. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { State } from '../../kit/room.ts';
import { empty } from '../../kit/small-markup.ts';
import { clockText, showTimeLabels } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { savedDescription } from '../../kit/widgets/community-display.ts';
import { plainText } from '../../kit/widgets/rich-text.ts';
import type { CommunityEvent, ShowUpdate } from '../../records/show-records.ts';
import { publicShowStatusMarkup } from './public-show-status.ts';
import { saveButton } from './save-button.ts';
import './show-rows.css';

type Following = Pick<State, 'catalogue' | 'following'>;

/** The followed bands on a show's bill. */
export const followedBill = (
  { catalogue, following }: Following,
  { lineup = [], artistIds = [] }: Pick<CommunityEvent, 'lineup' | 'artistIds'>,
): Markup => {
  const isKnown = lineup.length > 0 && lineup.every(({ id }) => id);
  const roster = isKnown ? lineup : (catalogue?.artists ?? []).filter(({ id }) => artistIds.includes(id));
  const bands = roster.filter(({ id }) => following.has(`artist:${id}`));
  if (!bands.length) return nothing;
  return html`<p class="followed-bill"><span class="followed-bill-label">u follow</span> ${bands.map(
    ({ id = '', name }, at) => html`${at > 0 && ', '}<a href="${path`#/band/${id}`}">${name}</a>`,
  )}</p>`;
};

const changeLine = ({ key, label, before, after }: ShowUpdate): Markup => {
  const shown = (value: string) => (key === 'time' || key === 'doors' ? clockText(value) : value);
  return html`${label} · ${before ? `${shown(before)} → ` : 'Updated · '}${after ? shown(after) : 'Removed'}`;
};

/** What changed about a saved show. */
export const savedUpdateMarkup = ({
  unreadUpdate,
  updateDetails = [],
}: Pick<CommunityEvent, 'unreadUpdate' | 'updateDetails'>): Markup =>
  unreadUpdate && updateDetails.length
    ? html`<p class="saved-update-detail">${updateDetails.slice(0, 3).map((change, at) => html`${at > 0 && html`<br>`}${changeLine(change)}`)}</p>`
    : nothing;

export const savedUpdateDot: Markup = html`<i class="saved-update-dot" role="img" aria-label="Show updated since your last view"></i>`;

const excerpt = (description: string): Markup => {
  const text = plainText(description);
  return text
    ? html`<p class="event-description-excerpt">${text.length > 180 ? `${text.slice(0, 180)}…` : text}</p>`
    : nothing;
};

export const dateBlock = (date: string): Markup =>
  html`<time class="event-date" datetime="${date}">${dayLabel(date, { as: 'Fri' })} <strong>${Number(date.slice(8))}</strong> ${dayLabel(date, { as: 'Mar' })} ${date.slice(0, 4)}</time>`;

interface Rows {
  /** The form of saved shows, with the news of each. */
  compact?: boolean;
}

export const showRows = (
  state: Following & Pick<State, 'saved'>,
  shows: readonly CommunityEvent[],
  { compact = false }: Rows = {},
): Markup => {
  if (!shows.length) return empty('No Shows Listed', 'Check another genre or come back when the next dates are up.');
  return html`${shows.map((show) => {
    const { id, title, date, flyer, description = '' } = show;
    const page = path`#/event/${id}`;
    const facts = [show.venue, ...showTimeLabels(show), show.age, ...(show.genres ?? [])].filter(Boolean);
    return html`<article class="event-card show-row" data-has-flyer="${String(Boolean(flyer?.src))}" ${compact && html`data-saved-event="${id}"`}>
      ${dateBlock(date)}
      ${flyer?.src && html`<a class="event-thumb" href="${page}" tabindex="-1" aria-hidden="true"><img src="${flyer.src}" alt="" loading="lazy"></a>`}
      <div class="event-bill">
        <h3><a href="${page}">${title}</a>${compact && show.unreadUpdate && savedUpdateDot}</h3>
        ${followedBill(state, show)}
        <p class="muted">${facts.join('\u00A0· ')}</p>
        ${compact ? html`${savedUpdateMarkup(show)}${savedDescription(plainText(description))}` : excerpt(description)}
        ${publicShowStatusMarkup(show)}
      </div>
      <div class="event-actions"><a class="pill" href="${page}"><span>info</span></a>${saveButton(state, id)}</div>
    </article>`;
  })}`;
};

/** The next of them stand on the page, the others unfold. */
const shownAtOnce = 3;

/** The coming shows of a page. */
export const associatedShows = (
  state: Following & Pick<State, 'saved'>,
  { associatedEvents }: { associatedEvents?: CommunityEvent[] },
): Markup => {
  if (!associatedEvents) return nothing;
  const later = associatedEvents.slice(shownAtOnce);
  return html`<section class="detail-block">
    <h2>associated upcoming events</h2>
    ${showRows(state, associatedEvents.slice(0, shownAtOnce))}
    ${later.length > 0 && html`<details><summary>All ${associatedEvents.length}</summary>${showRows(state, later)}</details>`}
  </section>`;
};
