/** The archive's two pages: a wall of the flyers of past shows, and the history of one night. */
import { type Api, messageOf, path, statusOf } from '../../kit/answers.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import { pageBackLink, withQuery } from '../../kit/return-links.ts';
import type { Visit } from '../../kit/room.ts';
import { recordedLabel } from '../../kit/time/labels.ts';
import { sceneZone } from '../../kit/time/scene-clock.ts';
import { ledgerPager } from '../../money/shared/ledger-parts.ts';
import type { ArchivedShow, ShowArchive, ShowArchiveEntry } from '../../records/closeout-records.ts';
import { guestCorrectionMarkup } from '../event/show-corrections.ts';
import { publicLink } from '../shared/event-admission.ts';
import { dateSheet } from '../shared/show-parts.ts';
import './show-archive.css';

/**
 * Serves both addresses: with `show` it draws that night's history, without it the wall. The
 * heading and the content both come from the inner page, so the section around them is the same
 * for either, and for a failure.
 */
export const archivePage = async (
  api: Api,
  { params: { show }, query, fresh }: Visit<{ show?: string }>,
): Promise<Markup> => {
  // The query goes along to the server in both cases; on the wall this is how the search words in
  // `q` reach it.
  const route = withQuery(`/workspace/closeout/archive${show ? path`/${show}` : ''}`, query);
  const page = show ? api<ShowArchiveEntry>(route).then(entryPage) : api<ShowArchive>(route).then(indexPage);
  // The `catch` is attached before `fresh` gets the promise, so a failed request arrives there as
  // an ordinary page with a retry button. Only what `failedPage` throws again still rejects.
  return html`<section class="show-archive" data-closeout-workspace>${await fresh(page.catch(failedPage))}</section>`;
};

const pill = (href: string, words: string): Markup => html`<a class="pill" href="${href}">${words}</a>`;

/**
 * Stands in for either page. Its way back leads to the wall even when the wall itself failed, and
 * the server's message is put in an alert so that it is announced.
 */
const failedPage = (failure: unknown): Markup => {
  // The router handles an expired session.
  if (statusOf(failure) === 401) throw failure;
  return html`${pageBackLink('#/archive', 'Back to show archive')}
    <h1 class="page-heading">Closeout</h1>
    <p role="alert">${messageOf(failure)}</p>
    <div class="actions"><button type="button" class="pill" data-action="page-retry" data-co-retry>Retry</button></div>`;
};

/**
 * A show without a flyer gets a sheet with its date instead. The wall asks for lazy images because
 * it may hold many; the page of one night loads its single flyer at once.
 */
const flyerOf = ({ flyer, date, outcome }: ArchivedShow, loading: 'lazy' | 'eager'): Markup =>
  flyer
    ? html`<figure class="ev-flyer" data-outcome="${outcome}"><img src="${flyer.src}" alt="${flyer.alt}" loading="${loading}"></figure>`
    : dateSheet(date);

/**
 * Keyed by outcome. A history under review does not use these, because `verdictOf` gives it the
 * tone `attention` first.
 */
const tones = { completed: 'good', cancelled: 'stopped', not_verified: 'quiet' };

/**
 * The state outranks the outcome: a `completed` show in `needs_review` reads "History under
 * review" whatever `words` says, so no caller can present a doubted result as settled.
 * `data-state` still carries the outcome itself.
 */
const verdictOf = ({ state, outcome }: ArchivedShow, words: string): Markup =>
  html`<span class="archive-verdict" data-state="${outcome}" data-tone="${state === 'needs_review' ? 'attention' : tones[outcome]}">${state === 'needs_review' ? 'History under review' : words}</span>`;

/* ---- The wall ---- */

const card = (show: ArchivedShow): Markup =>
  html`<li class="archive-card">
    <div class="archive-pin">${flyerOf(show, 'lazy')}${verdictOf(show, spaced(show.outcome))}</div>
    <div>
      <h2>${show.title}</h2>
      <p>${[recordedLabel(show.date, show.timeZone), show.venue].filter(Boolean).join(' / ')}</p>
      <a href="${path`#/archive/${show.eventId}`}" aria-label="Open show history: ${show.title}">Open show history</a>
    </div>
  </li>`;

/**
 * The number of verified shows is the server's own figure and is not counted from `items`. The
 * search field is filled again from the answer's `q`, and the pager receives the same `q` along
 * with the archive.
 */
const indexPage = (archive: ShowArchive): Markup =>
  html`${pageBackLink('#/shows', 'Back to Shows')}
    <header class="archive-head">
      <div><h1 class="page-heading">Show archive</h1><p>${archive.notice}</p></div>
      <form role="search" data-co-action="archive_filters">
        <label>Find a past show, date or venue<input type="search" name="q" value="${archive.q}" maxlength="200"></label>
        <button class="pill primary">Search archive</button>
      </form>
    </header>
    <p class="archive-count"><b>${archive.verifiedCompleted}</b> explicitly verified completed shows in these results.</p>
    ${archive.items.length ? html`<ul class="archive-wall">${archive.items.map(card)}</ul>` : html`<div class="empty"><p>No approved archives match.</p></div>`}
    ${ledgerPager('#/archive', archive.q, archive, 'Pages')}`;

/* ---- One night ---- */

const verdicts = { completed: 'Verified finished show', cancelled: 'Cancelled show' } as Record<string, string>;

/**
 * The frame shared by the sections of a night. `body` may be one piece of markup or a list in
 * which optional pieces are switched with `&&`.
 */
const part = (title: string, body: Value, className = ''): Markup =>
  html`<section class="ev-section ${className}"><h2>${title}</h2>${body}</section>`;

const prose = (text: string): Markup => html`<p class="archive-prose">${text}</p>`;

/**
 * Tells where the show was and who was on the bill, without turning a plan into a fact: the
 * artists and the heading over them both hang on `lineupReviewed` and must change together.
 */
const night = (entry: ShowArchiveEntry): Markup => {
  const { venue, venueId, lineupReviewed, outcome } = entry;
  // Before a review only the scheduled bill is used. `entry.artists` is not consulted, even as a
  // fallback when the schedule is empty; the page then says "Not recorded".
  const artists = lineupReviewed ? entry.artists : entry.scheduledArtists;
  return part('Date, place & lineup', [
    html`<p class="archive-place"><strong>${venue}</strong> ${venueId && html`<a class="text-button small" href="${path`#/venue/${venueId}`}">Venue page</a>`}</p>
      <div class="ev-bill">
        <h3>${lineupReviewed ? 'Reviewed performing artists' : 'Scheduled bill / performance not verified'}</h3>
        ${
          artists.length
            ? html`<ul>${artists.map(({ id, name }) => html`<li><a href="${path`#/band/${id}`}">${name}</a></li>`)}</ul>`
            : html`<p class="muted">Not recorded</p>`
        }
      </div>`,
    outcome === 'cancelled' && html`<p class="muted">No completed performance is inferred for this cancellation.</p>`,
    prose(entry.summary),
  ]);
};

/**
 * The name of the flyer's creator is printed whether or not there is a usable link to go with it.
 */
const media = ({ flyerCredit: { name, url }, galleries, videos }: ShowArchiveEntry): Markup => {
  // The creator's address becomes a link only if `publicLink` accepts it. With
  // `javascript:alert(1)` the page still says "Flyer: Bea" but has no "Flyer creator" link.
  const links = [
    ...(publicLink(url) ? [outsideLink(url, 'Flyer creator', 'pill')] : []),
    ...galleries.map(({ id, title }) => pill(path`#/gallery/${id}`, title)),
    ...videos.map(({ id, title }) => pill(path`#/video/${id}`, title)),
  ];
  return part('Media & creator credits', [
    html`<p>Flyer: ${name || 'Credit not recorded'}</p>`,
    links.length > 0 && html`<div class="actions">${links}</div>`,
  ]);
};

/**
 * The figures are shown under the time they were recorded, since they describe the show as it
 * stood at the review and not today.
 */
const statistics = ({ statistics, statisticsAt, timeZone }: ShowArchiveEntry): Markup =>
  part(
    'Recorded statistics at archive review',
    html`<p>${recordedLabel(statisticsAt, timeZone)}</p>
      <ul>${statistics.map(({ value, label }) => html`<li><b>${value}</b> / ${label}</li>`)}</ul>`,
    'archive-stub',
  );

/**
 * The body of a history that is not under review. Recap and statistics appear only when there are
 * some, while the section for the reader's own memory is always there and carries the entry's
 * notice.
 */
const approved = (entry: ShowArchiveEntry): Value => [
  night(entry),
  media(entry),
  entry.recap && part('Reviewed recap', prose(entry.recap), 'archive-recap'),
  entry.statistics.length > 0 && statistics(entry),
  part(
    'Your memory',
    html`<p class="muted">${entry.notice}</p>
      <div class="actions">${pill(path`#/event/${entry.eventId}`, 'Write or edit your own show memory')}${pill('#/journal', 'Your private journal')}</div>`,
  ),
];

/**
 * Draws one night in one of two forms. Under review, the date sheet replaces the flyer and the
 * notice replaces the whole story, so summary, lineup, credits and figures are all held back.
 * Title, date and the form for corrections stay in both.
 */
const entryPage = (entry: ShowArchiveEntry): Markup => {
  const { eventId, title, date, timeZone, outcome } = entry;
  const isUnderReview = entry.state === 'needs_review';
  // `verdicts` has no words for `not_verified`, so that outcome falls through to "Completion not
  // verified". A new outcome without an entry would read the same way.
  return html`${pageBackLink('#/archive', 'Back to show archive')}
    <article class="ev-page archive-night">
      <header class="ev-head">
        <p class="ev-when">${verdictOf(entry, verdicts[outcome] ?? 'Completion not verified')}</p>
        <h1>${title}</h1>
        <p class="archive-day"><span>${recordedLabel(date, timeZone)} / ${timeZone || sceneZone}</span> <a class="text-button small" href="${path`#/event/${eventId}`}">Current canonical show</a></p>
      </header>
      ${isUnderReview ? dateSheet(date) : flyerOf(entry, 'eager')}
      <div class="ev-story">${isUnderReview ? prose(entry.notice) : approved(entry)}${guestCorrectionMarkup(eventId)}</div>
    </article>`;
};
