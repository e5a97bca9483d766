/** The status badge of a show, and the timer that keeps all badges of a page up to date. */

import { fill, html, type Markup, nothing } from '../../kit/markup.ts';
import type { Tone } from '../../kit/parts/tones.ts';
import { dayInZone, nightInZone, now, sceneZone } from '../../kit/time/scene-clock.ts';
import { validDay } from '../../kit/time/show-days.ts';
import type { Day, PublicShow } from '../../records/show-records.ts';
import { publicLink, ticketLink } from './event-admission.ts';
import { hoursOf, type ShowHours } from './show-hours.ts';
import './public-show-status.css';

const showStatusLabels = {
  teaser: 'Sneak Peek',
  confirmed: 'Confirmed',
  going_live: 'Going Live',
  live: 'Live',
  past: 'Past',
  cancelled: 'Cancelled',
  rescheduled: 'Rescheduled',
  postponed: 'Postponed',
} as const;

type BadgeState = keyof typeof showStatusLabels;

/** The site's five tones. The kit's table of tones is too large for every page with a show on it. */
const tones: Record<BadgeState, Tone> = {
  teaser: 'waiting',
  confirmed: 'good',
  going_live: 'attention',
  live: 'good',
  past: 'quiet',
  cancelled: 'stopped',
  rescheduled: 'attention',
  postponed: 'attention',
};

export interface ShowStatusBadge {
  /** Empty for a show without a badge. */
  state: BadgeState | '';
  label: string;
  /** The address of the livestream, while the show is live. */
  href: string;
}

/** The data that a badge needs to update itself without its show. */
interface ShowStatusClock extends ShowHours {
  date: Day;
  timeZone: string;
  /** The state at times when the clock does not decide it. */
  fallback: BadgeState | '';
  href: string;
}

export const publicShowStatus = (show: PublicShow, time: number = now()): ShowStatusBadge =>
  badgeAt(statusOf(show), time);

export const publicShowStatusMarkup = (show: PublicShow, time: number = now()): Markup => {
  const given = show.showStatus;
  if (given && isBadgeState(given.state)) return badgeMarkup(badge(given.state, publicLink(given.href)));
  const status = statusOf(show);
  const drawn = badgeMarkup(badgeAt(status, time));
  return typeof status === 'string'
    ? drawn
    : html`<span class="kx-public-show-status" data-public-show-clock="${JSON.stringify(status)}">${drawn}</span>`;
};

/** Keeps every badge under `root` up to date, including those drawn later. Start it once for each page. */
export const mountPublicShowClock = (root: ParentNode = document, clock: () => number = now): void => {
  const update = () => {
    if (document.hidden) return;
    const time = clock();
    for (const wrapper of root.querySelectorAll<HTMLElement>('[data-public-show-clock]')) {
      const next = badgeAt(JSON.parse(wrapper.dataset.publicShowClock as string) as ShowStatusClock, time);
      const shown = wrapper.querySelector<HTMLElement>('[data-show-status]')?.dataset.showStatus ?? '';
      if (next.state !== shown && !wrapper.contains(document.activeElement)) fill(wrapper, badgeMarkup(next));
    }
  };
  setInterval(update, 30_000);
  document.addEventListener('visibilitychange', update);
};

const isBadgeState = (state: string): state is BadgeState => Object.hasOwn(showStatusLabels, state);

const badge = (state: BadgeState | '', href = ''): ShowStatusBadge => ({
  state,
  label: state && showStatusLabels[state],
  href: state === 'live' ? href : '',
});

const badgeMarkup = ({ state, label, href }: ShowStatusBadge): Markup => {
  if (!state) return nothing;
  const marks = html`class="kx-public-show-badge" data-show-status="${state}" data-tone="${tones[state]}"`;
  return href
    ? html`<a ${marks} href="${href}" target="_blank" rel="noopener noreferrer" aria-label="Live · Watch livestream">${label}</a>`
    : html`<span ${marks}>${label}</span>`;
};

/** A fixed state, or the times from which it is computed. */
type ShowStatus = BadgeState | '' | ShowStatusClock;

/** Caches the states: lists ask for the same shows again and again, and a changed listing is a new object. */
const worked = new WeakMap<PublicShow, ShowStatus>();

const statusOf = (show: PublicShow): ShowStatus => {
  const known = worked.get(show) ?? workOut(show);
  worked.set(show, known);
  return known;
};

const workOut = (show: PublicShow): ShowStatus => {
  const { occurrence, date } = show;
  const timeZone = show.timeZone || sceneZone;
  if (show.status === 'cancelled' || occurrence?.state === 'cancelled') return 'cancelled';
  if (show.teaser) return 'teaser';
  if (occurrence?.state === 'completed' && (!occurrence.date || occurrence.date === date)) return 'past';
  if (occurrence?.state === 'postponed') return 'postponed';
  const fallback = stateAtRest(show);
  if (!validDay(date)) return fallback;
  try {
    dayInZone(0, timeZone);
    return { ...hoursOf(show), date, timeZone, fallback, href: publicLink(show.livestreamUrl) };
  } catch {
    return fallback;
  }
};

const stateAtRest = (show: PublicShow): BadgeState | '' => {
  const moved = show.previousDate && show.previousDate !== show.date;
  if (show.occurrence?.state === 'rescheduled' || moved) return 'rescheduled';
  return (show.hasTicketLink ?? Boolean(ticketLink(show.url))) && show.flyer?.src ? 'confirmed' : '';
};

const hour = 60 * 60 * 1000;
const lead = 2 * hour;

const badgeAt = (status: ShowStatus, time: number): ShowStatusBadge => {
  if (typeof status === 'string') return badge(status);
  const { start, end, date, timeZone, fallback, href } = status;
  if (end !== null && time >= end) return badge('past');
  if (start !== null && end !== null && time >= start) return badge('live', href);
  if (start !== null && time >= start - lead && time < start) return badge('going_live');
  // Like `isNightOver`: only a show that begins at five in the afternoon or later lasts until four.
  const isDaytime = start !== null && dayInZone(start + 7 * hour, timeZone) === date;
  const today = isDaytime ? dayInZone(time, timeZone) : nightInZone(time, timeZone);
  return badge(today > date ? 'past' : fallback);
};
