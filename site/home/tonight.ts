/** The sheet at the top of the wall: what is on tonight, or what comes next when nothing is. */
import './tonight.css';
import { html, type Markup } from '../kit/markup.ts';
import { localToday } from '../kit/time/scene-clock.ts';
import type { PublicShow } from '../records/show-records.ts';
import { communityAdmission } from '../shows/shared/event-admission.ts';
import { publicVenue } from '../shows/shared/public-facts.ts';
import { publicShowStatusMarkup } from '../shows/shared/public-show-status.ts';
import { showDisrupted, showMinutes } from '../shows/shared/show-order.ts';
import { formatDate } from '../shows/shared/show-utils.ts';
import { comingUp, part, redraw } from './landing.ts';
import { flyerImage, listedTimes, wayIn } from './show-row.ts';

/** More than these would hide the rest of the page; the list has them all. */
const mostEntries = 4;

/**
 * Fills the sheet from two lists: tonight's shows, or, when there are none, the shows that share
 * the date of the first upcoming one. With nothing ahead either, `day` stays undefined, so the
 * title remains "Tonight" and the day line says only that nothing is on.
 */
export const renderTonight = (): void => {
  const tonight = comingUp({ when: 'tonight' });
  const ahead = comingUp();
  const isQuiet = !tonight.length;
  const day = isQuiet ? ahead[0]?.date : localToday();
  const shows = isQuiet ? ahead.filter(({ date }) => date === day) : tonight;
  part('tonight-title').textContent = isQuiet && day ? 'Next up' : 'To\u00adnight';
  part('tonight-day').textContent = [
    isQuiet && 'Nothing on tonight.',
    day && formatDate(day, { weekday: 'long', month: 'long', day: 'numeric' }),
  ]
    .filter(Boolean)
    .join(' ');
  // Sorting comes before the cut, and disrupted shows sort last. Of five shows with one disrupted,
  // that one is dropped from the sheet.
  redraw(part('tonight-shows'), html`${inOrder(shows).slice(0, mostEntries).map(entry)}`);
  const weekend = comingUp({ when: 'weekend' });
  // Both comparisons are strict, so a link appears only if it leads to more. Six shows tonight and
  // nine this weekend give both links; three and three give neither.
  redraw(
    part('tonight-more'),
    html`${tonight.length > mostEntries && html`<a class="pill" href="#shows?when=tonight">All ${tonight.length} shows tonight</a>`}${weekend.length > tonight.length && html`<a class="pill" href="#shows?when=weekend">${weekend.length} shows this weekend</a>`}`,
  );
};

/** After midnight, what is still on from the evening before comes first. */
const inOrder = (shows: PublicShow[]): PublicShow[] =>
  shows.sort(
    (one, other) =>
      Number(showDisrupted(one)) - Number(showDisrupted(other)) ||
      one.date.localeCompare(other.date) ||
      showMinutes(one) - showMinutes(other),
  );

/**
 * Draws one show. A teaser returns early with its sheet, name and status, so no times, venue,
 * price or way in are shown for it.
 */
const entry = (show: PublicShow): Markup => {
  const { id, title, subtitle, age, flyer, teaser } = show;
  // Hidden from screen readers, because the name button beside it carries the same title and show
  // id. Without a flyer, the title stands in for the picture.
  const sheet = html`<span class="flyer" data-show="${id}" aria-hidden="true">${flyer ? flyerImage(flyer, 'eager') : html`<b>${title}</b>`}</span>`;
  const name = html`<button type="button" class="tonight-name" data-show="${id}">${title}</button>`;
  const badge = publicShowStatusMarkup(show);
  if (teaser) return html`<li>${sheet}<div>${name}<p>${badge}</p></div></li>`;
  const admission = communityAdmission(show);
  const { price, label } = admission;
  const where = [publicVenue(show), age].filter(Boolean).join(', ');
  // The price is written only if the admission label does not already begin with it. A label "$10
  // at the door" with the price "$10" would otherwise have the amount beside it twice.
  return html`<li>${sheet}<div><p class="tonight-time">${listedTimes(show).join(', ')}</p>${name}${subtitle && html`<p>${subtitle}</p>`}<p>${where}</p><p>${!label.startsWith(price.label) && html`<b>${price.label}</b> `}${badge}</p>${wayIn(show, admission, 'hero')}</div></li>`;
};
