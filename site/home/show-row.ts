/** A show in the public list. */
import './show-row.css';
import { path } from '../kit/answers.ts';
import { html, type Markup, nothing } from '../kit/markup.ts';
import { clockText, showTimeLabels } from '../kit/time/clock-display.ts';
import type { AdmissionSummary, Day, Flyer, PublicShow } from '../records/show-records.ts';
import { admissionNote, communityAdmission, otherZoneLabel } from '../shows/shared/event-admission.ts';
import { publicVenue } from '../shows/shared/public-facts.ts';
import { publicShowStatusMarkup } from '../shows/shared/public-show-status.ts';
import { listedDay } from '../shows/shared/show-utils.ts';
import { deviceSaveButton } from './landing-plans.ts';

/**
 * `noteLink` cuts off this same prefix to get the id back, so the two must change together.
 */
export const showPage = (id: string): string => path`/community/show/${id}`;

/**
 * The general `time` counts only when there is no doors time and no show time. The zone label
 * joins only if some time is known, as it says nothing on its own.
 */
export const listedTimes = (show: PublicShow): string[] => {
  // A postponed show gets its labels alone, without a zone.
  if (show.occurrence?.state === 'postponed') return showTimeLabels(show);
  const times = show.doorsTime || show.doors || show.showTime ? showTimeLabels(show) : [clockText(show.time)];
  return [...times, times.some(Boolean) ? otherZoneLabel(show) : ''].filter(Boolean);
};

/**
 * An unknown price becomes empty, and `factLine` then leaves it out.
 */
export const listedPrice = ({ price }: AdmissionSummary): string => (price.type === 'unknown' ? '' : price.label);

/**
 * Short words for the button. A state without an entry here shows the full label of the admission.
 */
const ticketWords: Partial<Record<AdmissionSummary['state'], string>> = {
  available: 'tickets',
  waitlist: 'waitlist',
  information: 'ticket info',
};

/**
 * Without an address there is no link at all. The visible word is short and repeats from row to
 * row, so the spoken label adds the title and the new tab. The placement tells the analytics
 * whether the click came from the list or the dialog.
 */
export const admissionLink = (
  { id, title }: PublicShow,
  { href, state, label }: AdmissionSummary,
  placement: string,
  className: string,
): Markup =>
  href
    ? html`<a class="${className}" href="${href}" target="_blank" rel="noopener noreferrer" aria-label="${label} for ${title} (opens in a new tab)" data-analytics-show="${id}" data-analytics-placement="${placement}"><span>${ticketWords[state] ?? label}</span><span aria-hidden="true">↗</span></a>`
    : nothing;

/** The ticket link, or a note on why there is none. */
export const wayIn = (show: PublicShow, admission: AdmissionSummary, placement: string): Markup => {
  // A link wins over a note, and when the note is empty too, nothing is drawn.
  if (admission.href) return admissionLink(show, admission, placement, 'ticket-link pill primary');
  const note = admissionNote(admission);
  return note ? html`<span class="ticket-note">${note}</span>` : nothing;
};

/**
 * The empty `alt` suits a place that names the picture itself, as the flyer button in `bill` does
 * with its label.
 */
export const flyerImage = ({ src, width, height }: Flyer, loading = 'lazy'): Markup =>
  html`<img src="${src}" width="${width}" height="${height}" alt="" loading="${loading}" decoding="async">`;

/**
 * Must yield exactly one outer element, because the list takes only the first element of the built
 * markup. The list also compares this markup as text, and keeps the old row when nothing in it has
 * changed.
 */
export const row = (show: PublicShow): Markup => {
  const { id, date, teaser, featured } = show;
  // A teaser gets no film or picture, even if the show has one.
  const moving = teaser ? nothing : background(show);
  const admission = communityAdmission(show);
  // `background` returns the shared `nothing` itself when it has nothing to draw, so comparing by
  // identity is enough. A still picture alone also sets `has-show-video`.
  const classes = ['show-row', featured && 'featured-row', moving !== nothing && 'has-show-video'].filter(Boolean);
  return html`<article class="${classes.join(' ')}" aria-labelledby="title-${id}">${moving}${dateBlock(date)}${teaser ? teaserBill(show) : bill(show, admission)}${actions(show, admission)}</article>`;
};

/**
 * The day is cut from the date text and keeps its zero: '2027-03-05' gives '05'.
 */
const dateBlock = (date: Day): Markup =>
  html`<time class="show-date" datetime="${date}"><span>${listedDay(date, 'Mar').toUpperCase()}</span> <b>${date.slice(8)}</b> <span>${listedDay(date, 'Fri').toUpperCase()}</span></time>`;

/**
 * The id is what `aria-labelledby` on the article points to, so both must be built alike.
 */
const heading = ({ id, title, featured }: PublicShow): Markup =>
  html`<h2 id="title-${id}">${title}${featured && html` <span class="show-tag">featured</span>`}</h2>`;

/**
 * A teaser shows its title and status only, without place, time or price.
 */
const teaserBill = (show: PublicShow): Markup =>
  html`<div class="show-bill">${heading(show)}<p class="show-meta">${publicShowStatusMarkup(show)}</p></div>`;

/** The facts about place, time and audience have a line each. Lines only break between two facts. */
const factLine = (facts: (string | undefined)[]): Markup =>
  html`<span class="show-facts">${facts.filter(Boolean).map((fact) => html`<span>${fact}</span> `)}</span>`;

const bill = (show: PublicShow, admission: AdmissionSummary): Markup => {
  const { id, title, subtitle, age, date, previousDate, flyer } = show;
  // Place, times, then age with price. Empty facts drop out within their line.
  const lines = [[publicVenue(show)], listedTimes(show), [age, listedPrice(admission)]];
  // The note about a move appears only if the earlier date differs from the present one. The flyer
  // button carries `data-show` like the info button, and `restoreLandingOrigin` searches for that
  // attribute to find the way back.
  return html`<div class="show-bill">
    ${heading(show)}
    ${subtitle && html`<p class="show-support">${subtitle}</p>`}
    <p class="show-meta">${lines.map(factLine)}${publicShowStatusMarkup(show)}</p>
    ${previousDate && previousDate !== date && html`<p class="show-moved">Moved from ${listedDay(previousDate, 'Mar 5')}</p>`}
    ${flyer?.src && html`<button type="button" class="show-flyer flyer" data-show="${id}" aria-label="Flyer for ${title}">${flyerImage(flyer)}</button>`}
  </div>`;
};

const actions = (show: PublicShow, admission: AdmissionSummary): Markup => {
  const { id, title, teaser } = show;
  const info = html`<button type="button" class="details-button" data-show="${id}" aria-label="Details for ${title}">info</button>`;
  // A teaser has no save button, ticket link or film button, just the info.
  if (teaser) return html`<div class="show-actions">${info}</div>`;
  // The film button is drawn under the same condition as the film, so neither appears without the
  // other. It starts as "Play" because the film rests until the controller starts it; from then on
  // `relabel` keeps it up to date.
  return html`<div class="show-actions">
    ${filmOf(show) && html`<button type="button" class="details-button" data-background-toggle aria-label="Play ${title} background video">▶</button>`}
    ${info}
    ${deviceSaveButton(id, { title, compact: true })}
    ${wayIn(show, admission, 'show_list')}
  </div>`;
};

/** The film that may play behind the row. A show with a homepage feature only has one if the feature is for its row. */
const filmOf = ({ homepageFeature, video }: PublicShow): { src: string; poster: string } | undefined => {
  // Only the first video of a 'partial' feature plays behind the row.
  const film = homepageFeature?.mode === 'partial' ? homepageFeature.videos[0] : undefined;
  if (film) return { src: film.src, poster: homepageFeature?.background?.src ?? '' };
  // Any other feature, or a partial one without videos, leaves the row without a film, even if the
  // show has its own video. Without a feature, the background version of that video is used.
  return homepageFeature ? undefined : video && { src: video.background, poster: video.poster };
};

const background = (show: PublicShow): Markup => {
  const film = filmOf(show);
  // A partial feature may have a picture but no video. The row then still gets a background, only
  // without a film button.
  const still = show.homepageFeature?.mode === 'partial' && show.homepageFeature.background?.src;
  if (!film && !still) return nothing;
  // An empty poster adds no attribute. The space in front separates it from the attribute before.
  const poster = film?.poster && html` poster="${film.poster}"`;
  // The address goes into `data-src`, not `src`, so that `settle` decides when loading starts.
  return html`<div class="show-row-background">
    ${still && html`<img src="${still}" alt="" loading="lazy" decoding="async">`}
    ${film && html`<video class="show-row-video" muted loop playsinline preload="none" aria-hidden="true" tabindex="-1"${poster} data-src="${film.src}" data-title="${show.title}"></video>`}
  </div>`;
};
