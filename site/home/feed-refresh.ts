/**
 * Keeps the shows on the page up to date. A feed is used completely or not at all, and never while the visitor is busy
 * with the shows.
 */
import { localToday, nightInZone, observeServerTime } from '../kit/time/scene-clock.ts';
import type { ShowFeed } from '../records/show-records.ts';
import { feedShows } from '../shows/shared/show-feed.ts';
import { filterShows, listedDay, monthName } from '../shows/shared/show-utils.ts';
import { renderHomepageFeature } from './feature-slider.ts';
import { calendarRange, isLive, landing, part } from './landing.ts';
import { choose } from './show-controls.ts';
import { drawUpdates, render } from './show-list.ts';

const handled = [
  ...['shows-list', 'updates-list', 'calendar-grid', 'calendar-selection', 'empty-state'],
  ...['homepage-feature', 'month-filter'],
].map((id) => `#${id}`);

/** Whether the visitor is busy with the shows, or has the page in the background. */
const showInteractionActive = (): boolean =>
  document.hidden ||
  Boolean(document.querySelector('dialog[open], #landing-show-filters[open]')) ||
  Boolean(document.activeElement?.closest(handled.join()));

let pending = false;

export const refreshShows = async (initial = false): Promise<void> => {
  if (pending || (!initial && showInteractionActive())) return;
  pending = true;
  try {
    const feed = await readFeed();
    if (!initial && showInteractionActive()) return;
    // Both dates are compared, so an unchanged feed is drawn again after midnight, and again when the night is over.
    const signature = JSON.stringify([localToday(), nightInZone(), feed.updatedAt, feed.shows]);
    if (signature === landing.applied) return;
    await apply(feed);
    landing.applied = signature;
  } catch (failure) {
    if (!landing.applied) showFailure(failure);
  } finally {
    pending = false;
  }
};

const readFeed = async (): Promise<ShowFeed> => {
  const answer = await fetch('/data/shows.json', { cache: 'no-cache' });
  observeServerTime(answer.headers.get('Date'));
  if (!answer.ok) throw new Error('Show data unavailable.');
  return answer.json();
};

/** Draws a new feed. If any part of it cannot be drawn, everything is put back as it was. */
const apply = async (feed: ShowFeed): Promise<void> => {
  const { updatedAt } = feed;
  const shows = feedShows(feed);
  const updated =
    /^\d{4}-\d{2}-\d{2}$/.test(updatedAt) && `UPDATED ${listedDay(updatedAt, 'Mar 5, 2027').toUpperCase()}`;
  const before = { ...landing };
  const chosenMonth = landing.applied ? part<HTMLSelectElement>('month-filter').value : monthOfAddress();
  const months = calendarRange(shows);
  const month = months.includes(landing.month) ? landing.month : (months[0] as string);
  try {
    Object.assign(landing, { shows, months, month });
    fillMonths(chosenMonth);
    await holdingThePlace(drawShows);
  } catch (failure) {
    Object.assign(landing, before);
    fillMonths(chosenMonth);
    await drawShows();
    throw failure;
  }
  if (updated) part('feed-updated').textContent = updated;
  part('load-error').hidden = true;
  showControls(true);
};

const drawShows = (): Promise<void> => {
  renderHomepageFeature();
  drawUpdates();
  return render();
};

/** Somebody may be reading further down: what they see stays in place, whatever changes above. */
const holdingThePlace = async (draw: () => Promise<void>): Promise<void> => {
  const list = part('shows-list');
  const isReading = list.getBoundingClientRect().top < 0;
  const row = isReading && [...list.children].find((child) => child.getBoundingClientRect().bottom > 0);
  const top = row ? row.getBoundingClientRect().top : 0;
  await draw();
  const same = row && document.getElementById(row.getAttribute('aria-labelledby') as string)?.closest('.show-row');
  if (same) scrollBy({ top: same.getBoundingClientRect().top - top, behavior: 'instant' });
};

const monthOfAddress = (): string => {
  const [section, query] = location.hash.split('?');
  return (section === '#shows' && new URLSearchParams(query).get('month')) || '';
};

const fillMonths = (chosen: string): void => {
  const select = part<HTMLSelectElement>('month-filter');
  const upcoming = filterShows(landing.shows, { status: '', isLive });
  const months = [...new Set(upcoming.map(({ date }) => date.slice(0, 7)))].sort();
  select.replaceChildren(new Option('All dates', ''), ...months.map((month) => new Option(monthName(month), month)));
  choose(select, chosen);
};

const showControls = (shown: boolean): void => {
  for (const controls of document.querySelectorAll<HTMLElement>('.show-controls')) controls.hidden = !shown;
};

const showFailure = (failure: unknown): void => {
  part('result-count').textContent = 'Show list unavailable';
  part('load-error').hidden = false;
  part('empty-state').hidden = true;
  showControls(false);
  console.error('Unable to display verified show data.', failure instanceof Error ? failure.message : failure);
};
