/** The cards of K.X TV. The video room plays them, once the visitor agrees, and loads more. */
import { type Api, path } from '../../kit/answers.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { instantLabel } from '../../kit/time/labels.ts';
import { now } from '../../kit/time/scene-clock.ts';
import type { VideoList, VideoRelease } from '../../records/music-records.ts';
import { playTime, serviceLink } from './player-parts.ts';
import './community-video.css';

/** The show or band whose videos are shown. */
interface VideoScope {
  /**
   * Both ids are optional. `loadVideos` sends whichever the scope holds as query parameters and
   * copies them into its result, so that the button for more videos can name the same show or
   * band.
   */
  eventId?: string;
  artistId?: string;
}

/**
 * Joins a page of videos with the scope it was asked for. `failed` is set only when the request is
 * rejected. It separates "could not load", which draws a retry button, from an empty list, which
 * draws nothing.
 */
export interface PageVideos extends VideoList, VideoScope {
  failed?: boolean;
}

/** The first videos of a show or a band. If they do not load, the page is still shown. */
export const loadVideos = (api: Api, scope: VideoScope): Promise<PageVideos> =>
  api<VideoList>(`/videos?${new URLSearchParams({ ...scope })}`).then(
    (list) => ({ ...list, ...scope }),
    () => ({ items: [], next: null, failed: true }),
  );

/** The result of `loadVideos` as cards, or a button to try again. */
export const videosMarkup = (videos: PageVideos): Markup =>
  videos.failed
    ? html`<div class="actions"><p>Videos could not load.</p><button type="button" class="pill" data-action="page-retry">Retry videos</button></div>`
    : videoSection(videos.items, videos);

/**
 * The button carries everything that the next request needs: where to continue and the scope. Both
 * id attributes are written each time, and an empty string means that the scope did not name that
 * id. The status line starts empty.
 */
const moreVideos = (next: number, eventId: string, artistId: string): Markup =>
  html`<div class="actions">
    <button type="button" class="pill" data-video-more="${next}" data-event-id="${eventId}" data-artist-id="${artistId}">More videos</button>
    <p data-video-more-state role="status"></p>
  </div>`;

/**
 * Without items the whole section is left out, heading included, even if `next` has a value.
 * `next` is compared with null instead of tested for truth, so a `next` of 0 still gives a button.
 * Leaving out the second argument means no further page and no scope.
 */
export const videoSection = (
  items: readonly VideoRelease[],
  { next = null, eventId = '', artistId = '' }: VideoScope & { next?: number | null } = {},
): Markup =>
  items.length
    ? html`<section class="kx-videos">
        <h2>K.X TV</h2>
        <div class="kx-video-grid">${videoCards(items)}</div>
        ${next !== null && moreVideos(next, eventId, artistId)}
      </section>`
    : nothing;

/** Each release, followed by its companion clip. */
export const videoCards = (items: readonly VideoRelease[]): Markup =>
  html`${items.map((release) => [videoCard(release), companionCard(release)])}`;

/**
 * Chapters are links that leave the page, each to the same video at another start time. They are
 * drawn only for a published release with at least one chapter.
 */
export const videoChapterMarkup = ({ chapters, state, url }: VideoRelease): Markup => {
  // The address is tested here because `new URL` below throws on one that cannot be parsed, which
  // would stop the drawing of all the cards.
  if (!chapters?.length || state !== 'published' || !URL.canParse(url)) return nothing;
  // Builds a fresh URL for each chapter, so one chapter's time never ends up in another's link.
  const at = (seconds: number): string => {
    const link = new URL(url);
    // `set` replaces a start time that the address already has, where `append` would leave two.
    // Other parameters stay as they are.
    link.searchParams.set('t', `${seconds}s`);
    return link.href;
  };
  // The same number appears in three forms: a chapter at 90 seconds links with `t=90s`, has the
  // datetime `PT90S` and reads 1:30.
  return html`<details class="kx-video-chapters"><summary>Video chapters</summary><ol>${chapters.map(
    ({ seconds, label }) =>
      html`<li>${serviceLink(at(seconds), html`<time datetime="PT${seconds}S">${playTime(seconds)}</time> <span>${label}</span> <span class="sr-only">(opens on YouTube)</span>`)}</li>`,
  )}</ol></details>`;
};

/**
 * Turns the clip stored inside a release into a release of its own, so that `videoCard` can draw
 * both. The show, artists and release time come from the parent.
 */
const companionCard = ({ id, companion, event, artists, releaseAt }: VideoRelease): Markup => {
  if (!companion) return nothing;
  // The spread comes first, so the fields after it win over fields of the same name in the
  // companion. The id gets a suffix: release `abc` gives `abc-clip`, which keeps the two cards
  // apart. The state `published` makes the clip playable even while its parent is still scheduled.
  const clip: VideoRelease = {
    ...companion,
    id: `${id}-clip`,
    state: 'published',
    credits: companion.credit,
    captionStatus: 'transcript',
    captionReviewed: true,
    companion: null,
    releaseAt,
    event,
    artists,
  };
  // Passes the parent's id, not the clip's, because the card links back to the full release with
  // it.
  return videoCard(clip, id);
};

/**
 * Draws a release or its companion clip. `companionOf` is given only for a clip and adds three
 * things: a class, the stamp and the link to the full release.
 */
const videoCard = (release: VideoRelease, companionOf?: string): Markup => {
  const { id, videoId, title, thumbnail, thumbnailCredit, participants, credits, event, artists } = release;
  // Only the state `scheduled` shows the premiere notice. A release in any other state gets the
  // playback controls.
  return html`<article class="kx-video-card${companionOf && ' kx-video-companion'}" data-video-id="${videoId}" data-video-project="${id}">
    ${thumbnail && html`<figure><img src="${thumbnail}" alt="${title} / video thumbnail" loading="lazy"><figcaption>Thumbnail: ${thumbnailCredit}</figcaption></figure>`}
    <div class="kx-video-words">
      <header>
        ${companionOf && html`<span class="stamp">Companion clip</span>`}
        <h3>${title}</h3>
        ${participants && html`<p>${participants}</p>`}
        ${credits && html`<p class="kx-video-credits">${credits}</p>`}
      </header>
      ${release.state === 'scheduled' ? premiere(release) : playback(release)}
      ${access(release)}
      ${videoChapterMarkup(release)}
      <div class="kx-video-links">
        ${companionOf && html`<a href="${path`#/video/${companionOf}`}">Open full release</a>`}
        ${event && html`<a href="${path`#/event/${event.id}`}">${event.title}</a>`}
        ${artists?.map((artist) => html`<a href="${path`#/band/${artist.id}`}">${artist.name}</a>`)}
      </div>
    </div>
  </article>`;
};

/**
 * A scheduled release has no load button, only the link to the service. The passing of the release
 * time does not change that: the card adds a notice until the state itself changes.
 */
const premiere = ({ releaseAt, url }: VideoRelease): Markup => {
  // A date that cannot be parsed gives NaN. It is falsy, so no time is shown, and `NaN <= now()`
  // is false, so the notice about the passed time stays away too.
  const time = Date.parse(releaseAt);
  const when = time && instantLabel(time, { zone: 'device' });
  return html`<div class="kx-video-premiere">
    <p><b>Premiere scheduled${when ? ` · ${when}` : ''}</b></p>
    ${time <= now() && html`<p>Scheduled time passed. Video availability is still unconfirmed.</p>`}
    ${serviceLink(url, 'Open on YouTube')}
  </div>`;
};

/**
 * This markup loads no player by itself: the frame is drawn empty, and the consent question and
 * the stop button start hidden. The data attributes are the hooks for the code that runs the
 * steps.
 */
const playback = ({ url }: VideoRelease): Markup =>
  html`<div class="kx-video-playback">
    <div class="actions"><button type="button" class="pill" data-video-load>Watch video</button>${serviceLink(url, 'Open on YouTube')}</div>
    <div class="kx-video-consent" hidden>
      <p>Load YouTube’s player? This shares your connection with YouTube. The external link works without loading a player here.</p>
      <div class="actions"><button type="button" class="pill primary" data-video-consent>Load YouTube player</button></div>
    </div>
    <div data-video-frame></div>
    <p data-video-state role="status"></p>
    <button type="button" class="pill" data-video-stop hidden>Stop & unload</button>
  </div>`;

/**
 * Statuses that have a line of their own. `access` shows any other status as unavailable, so a new
 * one needs an entry here.
 */
const captionLines: Record<string, string> = {
  provider_captions: 'Creator reports captions on YouTube',
  transcript: 'Transcript available below',
};

/**
 * The status line is always drawn. The note, the review line and the transcript are added only
 * when present, and the transcript stays folded until it is opened.
 */
const access = ({ captionStatus, captionNote, captionReviewed, transcript }: VideoRelease): Markup =>
  html`<div class="kx-video-access">
    <p>${captionLines[captionStatus] ?? 'Captions / transcript unavailable'}${captionNote && ` · ${captionNote}`}</p>
    ${captionReviewed && html`<p>Caption and transcript details reviewed for this version.</p>`}
    ${transcript && html`<details><summary>Read transcript</summary><p>${transcript}</p></details>`}
  </div>`;
