/** The sheet at the top of the wall: what is on tonight, or what comes next when nothing is. */
import { html, type Markup } from '../kit/markup.ts';
import { localToday } from '../kit/scene-clock.ts';
import { communityAdmission } from '../shows/event-admission.ts';
import { publicVenue } from '../shows/public-facts.ts';
import { publicShowStatus, publicShowStatusMarkup } from '../shows/public-show-status.ts';
import { showDisrupted, showMinutes } from '../shows/show-order.ts';
import type { PublicShow } from '../shows/show-records.ts';
import { filterShows, formatDate } from '../shows/show-utils.ts';
import { isLive, landing, part, redraw } from './landing.ts';
import { flyerImage, listedTimes, wayIn } from './show-row.ts';

/** More than these would hide the rest of the page; the list has them all. */
const mostEntries = 4;

export const renderTonight = (): void => {
  const ahead = filterShows(landing.shows, { status: '', isLive }).filter(
    (show) => publicShowStatus(show).state !== 'past',
  );
  const today = localToday();
  const tonight = ahead.filter(({ date }) => date <= today);
  const next = ahead.filter(({ date }) => date === ahead[0]?.date);
  const shows = inOrder(tonight.length ? tonight : next);
  const day = formatDate(tonight.length ? today : (next[0]?.date ?? today), {
    weekday: 'long',
    month: 'long',
    day: 'numeric',
  });
  part('tonight-title').textContent = tonight.length || !next.length ? 'Tonight' : 'Next up';
  part('tonight-day').textContent = tonight.length ? day : `Nothing on tonight.${next.length ? ` ${day}:` : ''}`;
  redraw(
    part('tonight-shows'),
    html`${shows.slice(0, mostEntries).map(entry)}${tonight.length > mostEntries && html`<li class="tonight-rest"><a href="#shows?when=tonight">All ${tonight.length} shows tonight</a></li>`}`,
  );
};

const inOrder = (shows: PublicShow[]): PublicShow[] =>
  shows.sort(
    (one, other) => Number(showDisrupted(one)) - Number(showDisrupted(other)) || showMinutes(one) - showMinutes(other),
  );

const entry = (show: PublicShow): Markup => {
  const { id, title, subtitle, age, flyer, teaser } = show;
  const name = html`<button type="button" class="tonight-name" data-show="${id}">${title}</button>`;
  const badge = publicShowStatusMarkup(show);
  if (teaser) return html`<li><div>${name} ${badge}</div></li>`;
  const admission = communityAdmission(show);
  const { price, label } = admission;
  const where = [publicVenue(show), age].filter(Boolean).join(', ');
  return html`<li>${flyer && html`<span class="tonight-flyer" aria-hidden="true">${flyerImage(flyer)}</span>`}<div><p class="tonight-time">${listedTimes(show).join(', ')}</p>${name}${subtitle && html`<p>${subtitle}</p>`}<p>${where} ${badge}</p><p class="tonight-door">${!label.startsWith(price.label) && html`<b>${price.label}</b> `}${wayIn(show, admission, 'hero')}</p></div></li>`;
};
