/** How the members' page of a show is drawn. */
import { path } from '../../kit/answers.ts';
import { area, checked } from '../../kit/forms/form-controls.ts';
import { html, type Markup, nothing, spaced, type Value } from '../../kit/markup.ts';
import type { State } from '../../kit/room.ts';
import { date, reaction } from '../../kit/small-markup.ts';
import { clockRange, clockText, eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel, instantLabel } from '../../kit/time/labels.ts';
import { validDay } from '../../kit/time/show-days.ts';
import { photoCreditsMarkup } from '../../kit/widgets/photo-credits.ts';
import { richText } from '../../kit/widgets/rich-text.ts';
import { musicRow } from '../../posts/shared/community-music.ts';
import { type PageVideos, videosMarkup } from '../../posts/shared/community-video.ts';
import type { CommunityPhoto } from '../../records/photo-records.ts';
import type { EventPage, GoingPlan, SavedUpdate, TeaserPage } from '../../records/show-answers.ts';
import type { CommunityEvent, ShowUpdate } from '../../records/show-records.ts';
import { publicLink } from '../shared/event-admission.ts';
import { publicShowStatusMarkup } from '../shared/public-show-status.ts';
import { saveButton } from '../shared/save-button.ts';
import { dateSheet, type Fact, factList, flyerBy, hoursInHand, outsideLink, saidInHand } from '../shared/show-parts.ts';
import { followedBill } from '../shared/show-rows.ts';
import { priceBeside, ticketBar } from '../shared/ticket-bar.ts';

export interface EventPageView extends EventPage {
  photos: CommunityPhoto[];
  photosFailed: boolean;
  videos: PageVideos;
}

type Looking = Pick<State, 'catalogue' | 'following' | 'saved'>;

export const isTeaser = (view: EventPageView | TeaserPage): view is TeaserPage => view.event.teaser === true;

/** `notice` is what changed since the member last looked. */
export const eventMarkup = (state: Looking, view: EventPageView | TeaserPage, notice?: SavedUpdate): Markup => {
  if (isTeaser(view))
    return html`<article class="ev-page" data-show-state="teaser">${dateSheet(view.event.date)}${head(view.event)}</article>`;
  const { event, archive, savedUpdate, admission } = view;
  // Of a past night people want the pictures and their memory; how to get in comes last.
  const isOver = admission.state === 'archive';
  const ticket = html`<div class="ev-ticket">${visit(view)}${admissionSection(view)}</div>`;
  return html`${savedUpdate?.unreadUpdate && html`<i hidden data-ack-show="${event.id}" data-revision="${event.viewRevision}"></i>`}
    ${archive && html`<a class="ev-archive" href="${path`#/archive/${event.id}`}">Reviewed show history</a>`}
    <article class="ev-page ev-columns" data-event-id="${event.id}" data-show-state="${admission.state}">
      ${flyer(view)}
      ${head(event, bill(state, view), venueName(view))}
      <div class="ev-story">
        ${changeNotice(notice)}
        ${isOver ? html`<div class="ev-doing">${standing(view)}</div>${photos(view)}` : [ticket, whatUCanDo(state, view)]}
        ${
          event.description &&
          html`<section class="ev-section">
            <h2>About this show</h2>
            <div class="formatted-copy">${richText(event.description)}</div>
          </section>`
        }
        ${setTimes(view)}${!isOver && photos(view)}${memoryForm(view)}
      </div>
      <div class="ev-story ev-beside">
        ${hearTheBill(view)}${organizers(view)}${reading(view)}
      </div>
      <div class="ev-story">
        <section class="ev-section" data-event-friends="${event.id}" tabindex="-1" aria-live="polite" hidden></section>
        ${isOver && [ticket, html`<div class="ev-doing">${tools(state, view)}</div>`]}
        ${!admission.past && arrival}
        <div class="ev-folds">
          ${admission.past && html`<details class="ev-more"><summary>Venue guide & show policies</summary>${arrival}</details>`}
          ${details(view)}
          ${recentUpdates(view)}
          ${source(view)}
          <details class="ev-more">
            <summary>More show options</summary>
            <div class="actions">
              <button type="button" class="pill" data-action="show-repost-options" data-id="${event.id}">Repost to a band</button>
              <button type="button" class="pill" data-action="feedback" data-kind="attendance" data-id="${event.id}">Request attendance correction</button>
            </div>
          </details>
        </div>
      </div>
      ${videosMarkup(view.videos)}
    </article>
    ${quickBar(view)}`;
};

const arrival: Markup = html`<section class="ev-section" id="event-arrival" data-event-practical tabindex="-1">Loading current venue policies…</section>`;

const unconfirmed = 'Unconfirmed';

/** An instant as the clocks in the show's own city write it. */
const stamp = (instant: string | undefined, zone?: string): string => {
  const time = Date.parse(instant ?? '');
  return Number.isNaN(time) ? 'Time not recorded' : instantLabel(time, { zone });
};

/* ---- What it is, and who plays ---- */

const head = (event: CommunityEvent, lineup: Markup = nothing, place?: Value): Markup =>
  html`<header class="ev-head">
    <p class="ev-when"><span>${dayLabel(event.date, { as: 'Friday' })}</span> <time datetime="${event.date}">${date(event.date)}</time> ${!event.teaser && hoursInHand(event, place)} ${publicShowStatusMarkup(event)}</p>
    <h1>${event.title}</h1>
    ${lineup}
  </header>`;

/** Many listings only name the bill once more. */
const namesOnly = (subtitle: string, lineup: EventPageView['lineup']): boolean =>
  subtitle
    .replace(/^with /, '')
    .split(', ')
    .every((name) => lineup.some((band) => band.name === name));

const bill = (state: Looking, { event, admission, lineup }: EventPageView): Markup => {
  // It only tells something where others are known to have played.
  const isKnown = lineup.some(({ performed }) => performed);
  const played = ({ performed }: EventPageView['lineup'][number]) =>
    admission.past &&
    html` <small${!isKnown && html` hidden`}>${performed ? 'Performance confirmed' : 'Listed · performance unconfirmed'}</small>`;
  return html`<section class="ev-bill"><h2>${admission.past ? 'Lineup from this date' : 'On the bill'}</h2>${
    lineup.length
      ? html`<ul>${lineup.map((band) => html`<li><a href="${path`#/band/${band.id}`}">${band.name}</a>${played(band)}</li>`)}</ul>`
      : html`<p>Lineup unconfirmed.</p>`
  }${event.subtitle && !namesOnly(event.subtitle, lineup) && html`<p class="muted">${event.subtitle}</p>`}${followedBill(state, event)}</section>`;
};

const hearTheBill = ({ lineup, admission }: EventPageView): Markup =>
  lineup.length
    ? html`<section class="ev-section">
        <h2>Hear the bill</h2>
        <p class="muted">Choose an act. Music loads only when u ask.</p>
        <div class="kx-music-bill">${lineup.map(musicRow)}</div>
        ${!admission.past && html`<button type="button" class="pill ev-jump" data-music-return>Tickets & save</button>`}
      </section>`
    : nothing;

export const flyerAlt = ({ title, flyer }: CommunityEvent): string => flyer?.alt || `Flyer for ${title}`;

const flyer = ({ event, flyerCredit }: EventPageView): Markup => {
  if (!event.flyer?.src) return dateSheet(event.date);
  const { src, width, height } = event.flyer;
  return html`<figure class="ev-flyer">
    <button type="button" data-ev-action="flyer" aria-label="Open full flyer"><img src="${src}" alt="${flyerAlt(event)}" width="${width}" height="${height}" loading="lazy"><span>Open full flyer</span></button>
    <figcaption>${flyerCredit.name ? flyerBy(flyerCredit) : 'Flyer artist credit not added yet'}${flyerCredit.caption && html` · ${flyerCredit.caption}`}</figcaption>
  </figure>`;
};

/* ---- When, where and how to get in ---- */

const changeNotice = (notice?: SavedUpdate): Markup => {
  if (!notice?.unreadUpdate) return nothing;
  const changes = notice.updateDetails.map(({ label }) => label).join(' · ');
  return html`<p class="ev-changed"><strong class="kx-show-changed">Updated since your last view</strong><span>${changes || 'Show details changed'}</span></p>`;
};

const doors = ({ doorsTime, doors }: CommunityEvent): string => clockText(doorsTime || doors) || unconfirmed;
const music = ({ showTime }: CommunityEvent): string => clockText(showTime) || unconfirmed;

const listedStart = (event: CommunityEvent): string =>
  !event.showTime && !event.doorsTime && event.time ? `Listed time: ${clockText(event.time)}` : music(event);

const venueName = ({ event, venue }: EventPageView): Value => {
  const name = venue?.name || event.venue || 'Venue unconfirmed';
  const id = venue?.id || event.venueId;
  return id ? html`<a href="${path`#/venue/${id}`}">${name}</a>` : name;
};

const visit = (view: EventPageView): Markup => {
  const { event, admission } = view;
  const times: Fact[] =
    admission.state === 'postponed'
      ? [['New date', unconfirmed]]
      : [
          ['Doors', doors(event), doors(event) === unconfirmed ? nothing : saidInHand],
          ['Music starts', music(event), music(event) === unconfirmed ? nothing : saidInHand],
        ];
  const facts: Fact[] = [...times, ['Ages', event.age || unconfirmed], ['Venue', venueName(view), saidInHand]];
  // Nobody waits any more for what was never confirmed.
  const told = facts.filter(([, value]) => !admission.past || value !== unconfirmed);
  return html`<section aria-label="Plan your visit">${factList(told, 'ev-visit')}</section>`;
};

/** The way to a ticket; nothing when there is none, or none that may be drawn as a link. */
const ticketAction = ({ event, admission }: EventPageView): Markup | undefined => {
  const link = publicLink(admission.href);
  return link
    ? html`<a class="pill primary" href="${link}" target="_blank" rel="noopener noreferrer" data-measure-ticket="${event.id}">${admission.label}</a>`
    : undefined;
};

const admissionSection = (view: EventPageView): Markup => {
  const { admission, history } = view;
  const { state, label, message, seller, platform, supportUrl, instructions } = admission;
  // Nobody has an order for a night that is paid at the door.
  const isSold = state !== 'no_ticket' || platform || supportUrl || view.event.ticketing?.sellerName;
  return html`<section class="ev-admission" id="event-admission">
    <h2 tabindex="-1">Admission</h2>
    <div class="ev-admission-action">
      ${isAhead(view) && priceBeside(admission)}${ticketAction(view) ?? html`<strong data-admission-state="${state}">${label}</strong>`}
      <p>${message}</p>
    </div>
    ${instructions && html`<p class="ev-lines">${instructions}</p>`}
    <div class="ev-small-print">
      ${isSold && html`<p>${seller}${platform && html` · Ticketing platform: ${platform}`}</p>`}
      ${supportUrl && html`<p>${outsideLink(supportUrl, 'Seller order / refund support')}</p>`}
      ${isSold && html`<p>For an existing order or refund, use the seller contact in your confirmation email.</p>`}
      ${
        history.previousDates.length > 0 &&
        html`<p>Previous dates: ${history.previousDates.map(date).join(' · ')}</p>
          <p class="ev-lines">${admission.rescheduleInstructions || 'Existing-ticket and refund instructions haven’t been confirmed here. Contact your ticket seller before making plans.'}</p>`
      }
    </div>
  </section>`;
};

const details = (view: EventPageView): Markup => {
  const { event, admission } = view;
  const { neighborhood, municipality } = event.location ?? {};
  const times: Fact[] =
    admission.state === 'postponed'
      ? [
          ['Original date', date(event.date)],
          ['New date', unconfirmed],
        ]
      : [
          ['Date', date(event.date)],
          ['Doors', doors(event)],
          ['Show', listedStart(event)],
        ];
  // The ticket tells the same in short, but not a time that is neither the doors' nor the music's.
  return html`<details class="ev-more"${!event.showTime && !event.doorsTime && html` open`}><summary>Show details</summary>${factList(
    [
      ...times,
      ['Local time', eventLocalTimeLabel(event.timeZone)],
      ['Venue', venueName(view)],
      ['Area', [neighborhood, municipality].filter(Boolean).join(' · ') || unconfirmed],
      ['Show ages', event.age || 'Age policy unconfirmed', html`data-event-age`],
      ['Listed price', admission.price.label],
    ],
  )}</details>`;
};

/* ---- What the member can do ---- */

const audiences: Record<GoingPlan['audience'], string> = {
  only_you: 'Only me',
  followers: 'Followers',
  everyone: 'Profile audience',
};

const isAhead = ({ admission }: EventPageView): boolean =>
  !admission.past && !admission.cancelled && !admission.postponed;

/** On the night this is what somebody at the door looks for; the tickets stay the page's main button. */
const checkIn = (id: string): Markup => html`<div class="ev-check-in">
  <button type="button" class="pill" data-action="member-code" data-id="${id}">Show my check-in code</button>
  <p class="muted">Show this to door staff to record attendance. Follow the admission instructions above for entry.</p>
</div>`;

const tools = (state: Looking, view: EventPageView): Markup => {
  const { event, admission, going, canEdit } = view;
  const plan = going?.going ? `Going · ${audiences[going.audience] ?? 'Private'}` : 'Mark Going';
  const calendar = admission.cancelled
    ? 'Export cancellation'
    : admission.postponed
      ? 'Export postponement'
      : 'Add to calendar';
  return html`<div class="actions">
    ${isAhead(view) && html`<button type="button" class="pill" data-plans-action="going" data-id="${event.id}" aria-pressed="${String(going?.going ?? false)}">${plan}</button>`}
    ${saveButton(state, event.id)}
    <button type="button" class="pill" data-ev-action="share">Share show</button>
    <button type="button" class="pill" data-action="export-calendar" data-id="${event.id}">${calendar}</button>
    ${canEdit && html`<a class="pill" href="${path`#/event-edit/${event.id}`}">Edit show</a>`}
  </div>`;
};

const standing = ({ event, admission, attendance }: EventPageView): Markup => html`<div class="actions">
  ${attendance?.verified && html`<span class="ev-verified">✓ Check-in verified</span>`}
  ${reaction('event', event.id)}
  ${
    !admission.past &&
    html`<div class="actions ev-jump">
      <a class="text-button" href="#event-admission" data-ev-action="jump-admission">Admission & tickets</a>
      <button type="button" class="text-button" data-ev-action="jump-arrival">Arrival info</button>
    </div>`
  }
</div>`;

const whatUCanDo = (state: Looking, view: EventPageView): Markup => {
  const { event, attendance } = view;
  const opensDoor = isAhead(view) && attendance?.checkinOpen && !attendance.verified;
  return html`<div class="ev-doing">${tools(state, view)}${opensDoor && checkIn(event.id)}${standing(view)}</div>`;
};

/** On a small screen the way in stays at hand while the page is read, until its reader is inside. */
const quickBar = (view: EventPageView): Markup => {
  const action = isAhead(view) && !view.attendance?.verified && ticketAction(view);
  return action ? ticketBar(action, view.admission) : nothing;
};

/* ---- More about it ---- */

const changeText = ({ key, label, before, after }: ShowUpdate): string => {
  if (key === 'artistIds') return `${label} changed`;
  const shown = (value: string): string => {
    if (['time', 'doors', 'doorsTime', 'showTime'].includes(key)) return clockText(value) || unconfirmed;
    return (key === 'date' && validDay(value) ? date(value) : value) || unconfirmed;
  };
  return `${label}: ${shown(before)} → ${shown(after)}`;
};

const recentUpdates = ({ event, history }: EventPageView): Markup =>
  history.updates.length
    ? html`<details class="ev-more"><summary>Recent show updates</summary><ul>${history.updates.map(
        ({ at, changes }) =>
          html`<li><small>${stamp(at, event.timeZone)} · ${eventLocalTimeLabel(event.timeZone)}</small>${changes.map((change) => html`<p>${changeText(change)}</p>`)}</li>`,
      )}</ul></details>`
    : nothing;

const setTimes = ({ event, admission, lineup, setTimes, setTimesApprovedAt }: EventPageView): Markup => {
  if (admission.state === 'postponed' || !setTimes.length) return nothing;
  const nameOf = (id: string) => lineup.find((band) => band.id === id)?.name ?? 'Artist';
  return html`<section class="ev-section"><h2>Public set times</h2><p class="muted">${eventLocalTimeLabel(event.timeZone)} · Published ${stamp(setTimesApprovedAt, event.timeZone)}</p>
    <ul class="ev-sets">${setTimes.map(
      ({ artistId, time, end, dayOffset }) =>
        html`<li><span>${clockRange(time, end)}${dayOffset > 0 && ' · next day'}</span> <a href="${path`#/band/${artistId}`}">${nameOf(artistId)}</a></li>`,
    )}</ul></section>`;
};

const organizers = ({ organizers }: EventPageView): Markup =>
  organizers.length
    ? html`<section class="ev-section">
      <h2>Presented with</h2>
      <ul class="ev-links">
        ${organizers.map(({ href, name, role }) => html`<li><a href="${href}">${name} · ${spaced(role)}</a></li>`)}
      </ul>
      <p class="muted">Organizer credits are separate from the ticket seller.</p>
    </section>`
    : nothing;

/** Its galleries stand below the photos, as a part of them. */
/** The page has said where the show was. */
const takenThere = (photo: CommunityPhoto, { event }: EventPageView): CommunityPhoto =>
  photo.venueId && photo.venueId === event.venueId ? { ...photo, venue: '', venueId: '' } : photo;

const photos = (view: EventPageView): Markup => {
  const { photos, photosFailed } = view;
  if (photosFailed)
    return html`<section class="ev-section">
      <h2>Show photos</h2>
      <p>Photos could not load. Show information is still available.</p>
      <button type="button" class="pill" data-action="page-retry">Retry photos</button>
      ${galleries(view)}
    </section>`;
  return photos.length
    ? html`<section class="ev-section">
      <h2>Photos from this show</h2>
      <div class="ev-photos media-show-gallery">
        ${photos.map(
          (photo) =>
            html`<figure>
              <button type="button" data-action="view-photo" data-id="${photo.id}"><img src="${photo.preview || photo.src}" alt="${photo.alt || photo.label}" loading="lazy"></button>
              <figcaption>${photoCreditsMarkup(takenThere(photo, view))}${photo.caption && html`<p>${photo.caption}</p>`}</figcaption>
            </figure>`,
        )}
      </div>
      ${galleries(view)}
    </section>`
    : galleries(view);
};

const linkList = (title: string, words: string, links: readonly [href: string, name: string][]): Markup =>
  links.length
    ? html`<section class="ev-section">
      <h2>${title}</h2>
      ${words && html`<p>${words}</p>`}
      <ul class="ev-links">${links.map(([href, name]) => html`<li><a href="${href}">${name}</a></li>`)}</ul>
    </section>`
    : nothing;

const galleries = ({ galleries }: EventPageView): Markup =>
  linkList(
    'Photos from the night',
    'See the credited galleries from this show.',
    galleries.map(({ id, title }) => [path`#/gallery/${id}`, title]),
  );

const reading = ({ editorial }: EventPageView): Markup =>
  linkList(
    'Related reading',
    '',
    editorial.map(({ id, title }) => [path`#/editorial/${id}`, title]),
  );

/** A first note is short; one that is longer already keeps its room. */
const noteLength = 650;

const memoryForm = ({ event, admission, memory }: EventPageView): Markup =>
  admission.past && memory?.canWrite
    ? html`<section class="ev-section">
      <h2>Your memory</h2>
      <p class="muted">Private until you feature it on your profile.</p>
      <form class="sheet-form" data-show-memory="${event.id}">
        ${area('note', 'What do u remember?', memory.note, html`maxlength="${Math.max(noteLength, memory.note.length)}" rows="4"`)}
        ${checked('featured', 'Feature on my profile', memory.featured)}
        <p class="form-error" role="alert"></p>
        <div class="actions"><button class="pill primary">Save memory</button></div>
      </form>
    </section>`
    : nothing;

const source = ({ event, source }: EventPageView): Markup => {
  const { provider, descriptionProvider, descriptionAt } = source;
  return html`<details class="ev-more ev-source">
    <summary>Source & corrections</summary>
    <p>Listing: ${provider}${descriptionProvider && ` · Description source: ${descriptionProvider}`}${descriptionAt && ` · Imported ${stamp(descriptionAt, event.timeZone)}`}</p>
    <p>Save this show to get material listing updates in Community, including a moved or cancelled date. Manage them in <a href="#/notifications/preferences">notification preferences</a>. Saving also keeps this show on your private list.</p>
    <div class="actions">
      <button type="button" class="pill" data-ev-action="correction">Suggest a correction</button>
      <a class="text-button" href="#/feedback">Your private submissions</a>
    </div>
  </details>`;
};
