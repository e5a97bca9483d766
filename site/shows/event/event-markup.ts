/** The markup of a show's page for members. */
import { path } from '../../kit/answers.ts';
import { area, checked } from '../../kit/forms/form-controls.ts';
import { html, type Markup, nothing, spaced, type Value } from '../../kit/markup.ts';
import type { State } from '../../kit/room.ts';
import { date, reaction } from '../../kit/small-markup.ts';
import { clockRange, clockText, eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel, instantLabel } from '../../kit/time/labels.ts';
import { validDay } from '../../kit/time/show-days.ts';
import { smallPhotoAddress } from '../../kit/widgets/photo-address.ts';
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
import { dateSheet, type Fact, factList, flyerBy, outsideLink } from '../shared/show-parts.ts';
import { followedBill } from '../shared/show-rows.ts';

/**
 * What the full page needs besides the show's own answer. `photosFailed` keeps a failed load apart
 * from a show without photos, so that the page can offer a retry instead of leaving the section
 * out.
 */
export interface EventPageView extends EventPage {
  photos: CommunityPhoto[];
  photosFailed: boolean;
  videos: PageVideos;
}

/**
 * The parts of the member's state that the save button and the list of followed acts are given.
 */
type Looking = Pick<State, 'catalogue' | 'following' | 'saved'>;

/**
 * Only a literal true makes a teaser. A show without the flag is treated as a full page, and the
 * compiler then lets `eventMarkup` read the fields that a teaser lacks.
 */
export const isTeaser = (view: EventPageView | TeaserPage): view is TeaserPage => view.event.teaser === true;

/** `notice` is what changed since the member last looked. */
export const eventMarkup = (state: Looking, view: EventPageView | TeaserPage, notice?: SavedUpdate): Markup => {
  // Must come first: a teaser has only its heading and date sheet, with no actions, admission or
  // sections for other code to fill.
  if (isTeaser(view))
    return html`<article class="ev-page" data-show-state="teaser">${head(view.event)}${dateSheet(view.event.date)}</article>`;
  // The hidden marker depends on the view's `savedUpdate`, while the visible banner depends on
  // `notice`, so one can appear without the other. The marker carries the revision that was
  // rendered, which ties it to what the member was shown.
  const { event, archive, savedUpdate, admission } = view;
  return html`${savedUpdate?.unreadUpdate && html`<i hidden data-ack-show="${event.id}" data-revision="${event.viewRevision}"></i>`}
    ${archive && html`<a class="ev-archive" href="${path`#/archive/${event.id}`}">Reviewed show history</a>`}
    <article class="ev-page" data-event-id="${event.id}" data-show-state="${admission.state}">
      ${head(event)}
      <div class="ev-facts-column">
        ${changeNotice(notice)}
        ${visit(view)}
        ${details(view)}
        ${admissionSection(view)}
        ${utilities(state, view)}
        ${bill(state, view)}
      </div>
      ${flyer(view)}
      <div class="ev-story">
        ${recentUpdates(view)}
        ${hearTheBill(view)}
        ${setTimes(view)}
        <section class="ev-section" id="event-arrival" data-event-practical tabindex="-1">Loading current venue policies…</section>
        ${organizers(view)}
        ${
          event.description &&
          html`<section class="ev-section">
            <h2>About this show</h2>
            <div class="formatted-copy">${richText(event.description)}</div>
          </section>`
        }
        ${photos(view)}
        ${galleries(view)}
        ${reading(view)}
        ${videosMarkup(view.videos)}
        ${memoryForm(view)}
        <section class="ev-section" data-event-friends="${event.id}" tabindex="-1" aria-live="polite" hidden></section>
        ${source(view)}
        ${reaction('event', event.id)}
        <details class="ev-more">
          <summary>More show options</summary>
          <div class="actions">
            <button type="button" class="pill" data-action="show-repost-options" data-id="${event.id}">Repost to a band</button>
            <button type="button" class="pill" data-action="feedback" data-kind="attendance" data-id="${event.id}">Request attendance correction</button>
          </div>
        </details>
      </div>
    </article>
    ${quickBar(view)}`;
};

const unconfirmed = 'Unconfirmed';

/** An instant in the time zone of the show. */
const stamp = (instant: string | undefined, zone?: string): string => {
  // An absent instant is parsed as an empty string and gives NaN, just like a malformed one, so
  // both end as `Time not recorded` instead of an invalid date.
  const time = Date.parse(instant ?? '');
  return Number.isNaN(time) ? 'Time not recorded' : instantLabel(time, { zone });
};

/* ---- What it is, and who plays ---- */

const head = (event: CommunityEvent): Markup =>
  html`<header class="ev-head">
    <h1>${event.title}</h1>
    <p class="ev-when"><span>${dayLabel(event.date, { as: 'Friday' })}</span> <time datetime="${event.date}">${date(event.date)}</time> ${publicShowStatusMarkup(event)}</p>
  </header>`;

/**
 * The heading and the notes beside the acts change together once the show is past. An empty lineup
 * keeps the section and says so, unlike `hearTheBill`, which disappears.
 */
const bill = (state: Looking, { event, admission, lineup }: EventPageView): Markup => {
  // Before the date has passed this returns false, which leaves the act's name alone. Afterwards,
  // an act without a confirmed performance is still listed, but marked as unconfirmed.
  const played = ({ performed }: EventPageView['lineup'][number]) =>
    admission.past && html` <small>${performed ? 'Performance confirmed' : 'Listed · performance unconfirmed'}</small>`;
  return html`<section class="ev-bill">
    <h2>${admission.past ? 'Lineup from this date' : 'On the bill'}</h2>
    ${
      lineup.length
        ? html`<ul>${lineup.map((band) => html`<li><a href="${path`#/band/${band.id}`}">${band.name}</a>${played(band)}</li>`)}</ul>`
        : html`<p>Lineup unconfirmed.</p>`
    }
    ${event.subtitle && html`<p class="muted">${event.subtitle}</p>`}
    ${followedBill(state, event)}
  </section>`;
};

const hearTheBill = ({ lineup }: EventPageView): Markup =>
  lineup.length
    ? html`<section class="ev-section">
        <h2>Hear the bill</h2>
        <p class="muted">Choose an act. Music loads only when u ask.</p>
        <div class="kx-music-bill">${lineup.map(musicRow)}</div>
        <button type="button" class="pill" data-music-return>Tickets & save</button>
      </section>`
    : nothing;

/**
 * Uses `||`, so an empty description also falls back to the title.
 */
export const flyerAlt = ({ title, flyer }: CommunityEvent): string => flyer?.alt || `Flyer for ${title}`;

/**
 * Falls back to the date sheet when there is no image address, so the flyer's place in the page is
 * never empty. The stored width and height let the browser reserve the space before the lazy image
 * arrives.
 */
const flyer = ({ event, flyerCredit }: EventPageView): Markup => {
  if (!event.flyer?.src) return dateSheet(event.date);
  const { src, width, height } = event.flyer;
  return html`<figure class="ev-flyer">
    <button type="button" data-ev-action="flyer" aria-label="Open full flyer"><img src="${src}" alt="${flyerAlt(event)}" width="${width}" height="${height}" loading="lazy"><span>Open full flyer</span></button>
    <figcaption>${flyerCredit.name ? flyerBy(flyerCredit) : 'Flyer artist credit not added yet'}${flyerCredit.caption && html` · ${flyerCredit.caption}`}</figcaption>
  </figure>`;
};

/* ---- When, where and how to get in ---- */

const audiences: Record<GoingPlan['audience'], string> = {
  only_you: 'Only me',
  followers: 'Followers',
  everyone: 'Profile audience',
};

/**
 * True only while the show is neither past, cancelled nor postponed. It decides both the Going
 * button in `visit` and the bar in `quickBar`, so a change here affects the two together.
 */
const isAhead = ({ admission }: EventPageView): boolean =>
  !admission.past && !admission.cancelled && !admission.postponed;

/**
 * An update that is already read shows nothing. An unread one names the changed details, joined by
 * dots, and falls back to a general sentence when the list is empty, so the banner never lacks a
 * text.
 */
const changeNotice = (notice?: SavedUpdate): Markup => {
  if (!notice?.unreadUpdate) return nothing;
  const changes = notice.updateDetails.map(({ label }) => label).join(' · ');
  return html`<p class="ev-changed"><strong class="kx-show-changed">Updated since your last view</strong><span>${changes || 'Show details changed'}</span></p>`;
};

/**
 * `doorsTime` wins over `doors`. If neither gives a readable time, the empty result becomes
 * `Unconfirmed`.
 */
const doors = ({ doorsTime, doors }: CommunityEvent): string => clockText(doorsTime || doors) || unconfirmed;
const music = ({ showTime }: CommunityEvent): string => clockText(showTime) || unconfirmed;

/**
 * The general `time` counts only while both specific times are absent, and is labelled as listed
 * so that it isn't taken for the start of the music. With just `time` at 20:00 the row begins with
 * `Listed time:`. Once `doorsTime` is set too, it reads `Unconfirmed` until `showTime` is known.
 */
const listedStart = (event: CommunityEvent): string =>
  !event.showTime && !event.doorsTime && event.time ? `Listed time: ${clockText(event.time)}` : music(event);

/**
 * The venue's own record wins over the name and id kept on the show. Name and id fall back
 * separately, so a venue known only by name appears as plain text without a link.
 */
const venueName = ({ event, venue }: EventPageView): Value => {
  const name = venue?.name || event.venue || 'Venue unconfirmed';
  const id = venue?.id || event.venueId;
  return id ? html`<a href="${path`#/venue/${id}`}">${name}</a>` : name;
};

const visit = (view: EventPageView): Markup => {
  const { event, admission, going } = view;
  // A postponed show has no times to plan by, so a single row for the new date replaces doors and
  // music.
  const times: Fact[] =
    admission.state === 'postponed'
      ? [['New date', unconfirmed]]
      : [
          ['Doors', doors(event)],
          ['Music starts', music(event)],
        ];
  const facts: Fact[] = [
    ...times,
    ['Ages', event.age || unconfirmed, html`data-event-age`],
    ['Venue', venueName(view)],
  ];
  // An audience that isn't in the table reads `Private`, so an unfamiliar value is never presented
  // as a wider one. Without a plan, the button invites the member to make one.
  const plan = going?.going ? `Going · ${audiences[going.audience] ?? 'Private'}` : 'Mark Going';
  return html`<section class="ev-section" aria-label="Plan your visit">
    ${factList(facts, 'ev-visit')}
    <div class="actions">
      ${isAhead(view) && html`<button type="button" class="pill" data-plans-action="going" data-id="${event.id}" aria-pressed="${String(going?.going ?? false)}">${plan}</button>`}
      <a class="text-button" href="#event-admission" data-ev-action="jump-admission">Admission & tickets</a>
      <button type="button" class="text-button" data-ev-action="jump-arrival">Arrival info</button>
    </div>
  </section>`;
};

/** The ticket link; `undefined` if there is none, or if its address is unsafe. */
const ticketAction = ({ event, admission }: EventPageView): Markup | undefined => {
  // `admissionSection` relies on undefined here to show the state's label instead, and `quickBar`
  // to leave out its bar.
  const link = publicLink(admission.href);
  return link
    ? html`<a class="pill primary" href="${link}" target="_blank" rel="noopener noreferrer" data-measure-ticket="${event.id}">${admission.label}</a>`
    : undefined;
};

/**
 * Shows either the ticket link or the bare state, never both. The section's id is the target of
 * the link in `visit`, and the heading's `tabindex` lets a script focus it. The reschedule text
 * appears only beside previous dates, with a general warning if none was written. Comparing the
 * length with 0 gives the template a boolean rather than a number.
 */
const admissionSection = (view: EventPageView): Markup => {
  const { admission, history } = view;
  const { state, label, message, seller, platform, supportUrl, instructions } = admission;
  return html`<section class="ev-admission" id="event-admission">
    <h2 tabindex="-1">Admission</h2>
    <div class="ev-admission-action">
      ${ticketAction(view) ?? html`<strong data-admission-state="${state}">${label}</strong>`}
      <p>${message}</p>
    </div>
    <div class="ev-small-print">
      <p>${seller}${platform && html` · Ticketing platform: ${platform}`}</p>
      ${supportUrl && html`<p>${outsideLink(supportUrl, 'Seller order / refund support')}</p>`}
      <p>For an existing order or refund, use the seller contact in your confirmation email.</p>
    </div>
    ${instructions && html`<p class="ev-lines">${instructions}</p>`}
    ${
      history.previousDates.length > 0 &&
      html`<p>Previous dates: ${history.previousDates.map(date).join(' · ')}</p>
        <p class="ev-lines">${admission.rescheduleInstructions || 'Existing-ticket and refund instructions haven’t been confirmed here. Contact your ticket seller before making plans.'}</p>`
    }
  </section>`;
};

const details = (view: EventPageView): Markup => {
  const { event, admission } = view;
  // A show without a location gives two undefined names here, and the `Area` row then reads
  // `Unconfirmed`.
  const { neighborhood, municipality } = event.location ?? {};
  // For a postponed show the stored date is labelled as the original one, and doors and start are
  // left out because they belonged to that date.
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
  // Filtering before joining avoids a stray dot when only the neighborhood or only the
  // municipality is known. The age row carries `data-event-age` here and in `visit`, so code that
  // updates the age must reach both elements.
  const facts: Fact[] = [
    ...times,
    ['Local time', eventLocalTimeLabel(event.timeZone)],
    ['Venue', venueName(view)],
    ['Area', [neighborhood, municipality].filter(Boolean).join(' · ') || unconfirmed],
    ['Show ages', event.age || 'Age policy unconfirmed', html`data-event-age`],
    ['Listed price', admission.price.label],
  ];
  return html`<section class="ev-section"><h2>Show details</h2>${factList(facts)}</section>`;
};

/* ---- What the member can do ---- */

const utilities = (state: Looking, view: EventPageView): Markup => {
  const { event, admission, attendance, canEdit } = view;
  // Cancelled is tested first, so it decides the label if both flags are set. The button's action
  // is the same in all three cases; only its words change.
  const calendar = admission.cancelled
    ? 'Export cancellation'
    : admission.postponed
      ? 'Export postponement'
      : 'Add to calendar';
  // The door stays open while the sets last, also after the listed end.
  const isOff = admission.cancelled || admission.postponed;
  // Doesn't use `isAhead`, as that would hide the code once the show counts as past. A member
  // whose check-in is verified sees the confirmation instead of the button.
  const opensDoor = !isOff && attendance?.checkinOpen && !attendance.verified;
  return html`<div class="ev-doing">
    <div class="actions">
      ${saveButton(state, event)}
      <button type="button" class="pill" data-ev-action="share">Share show</button>
      <button type="button" class="pill" data-action="export-calendar" data-id="${event.id}">${calendar}</button>
      ${attendance?.verified && html`<span class="ev-verified">✓ Check-in verified</span>`}
      ${opensDoor && html`<button type="button" class="pill" data-action="member-code" data-id="${event.id}">Show my check-in code</button>`}
      ${canEdit && html`<a class="pill" href="${path`#/event-edit/${event.id}`}">Edit show</a>`}
    </div>
    ${opensDoor && html`<p class="muted">Show this to door staff to record attendance. Follow the admission instructions above for entry.</p>`}
  </div>`;
};

/** On a small screen, the ticket link stays visible at the bottom. */
const quickBar = (view: EventPageView): Markup => {
  // Gives false when the show isn't ahead and undefined when it has no usable link; both leave the
  // bar out. Otherwise the same link is on the page twice, here and in the admission section, so
  // `data-measure-ticket` is not unique.
  const action = isAhead(view) && ticketAction(view);
  return action ? html`<aside class="ev-phone-action" aria-label="Quick admission action">${action}</aside>` : nothing;
};

/* ---- More about it ---- */

const changeText = ({ key, label, before, after }: ShowUpdate): string => {
  // A changed lineup is reported without its values, unlike the other keys, which show the old and
  // the new one.
  if (key === 'artistIds') return `${label} changed`;
  const shown = (value: string): string => {
    // An empty or unreadable time becomes `Unconfirmed`, so adding a first door time reads as a
    // change from `Unconfirmed` to that time.
    if (['time', 'doors', 'doorsTime', 'showTime'].includes(key)) return clockText(value) || unconfirmed;
    // Only a valid day under the key `date` is formatted. A malformed date is shown as stored, and
    // an empty value of any key becomes `Unconfirmed`.
    return (key === 'date' && validDay(value) ? date(value) : value) || unconfirmed;
  };
  return `${label}: ${shown(before)} → ${shown(after)}`;
};

/**
 * Each update gets one line per change under its time, which is given in the show's zone and not
 * in the reader's.
 */
const recentUpdates = ({ event, history }: EventPageView): Markup =>
  history.updates.length
    ? html`<details class="ev-more"><summary>Recent show updates</summary><ul>${history.updates.map(
        ({ at, changes }) =>
          html`<li><small>${stamp(at, event.timeZone)} · ${eventLocalTimeLabel(event.timeZone)}</small>${changes.map((change) => html`<p>${changeText(change)}</p>`)}</li>`,
      )}</ul></details>`
    : nothing;

const setTimes = ({ event, admission, lineup, setTimes, setTimesApprovedAt }: EventPageView): Markup => {
  // Postponement hides the set times even if the answer still has some, as they were made for the
  // earlier date.
  if (admission.state === 'postponed' || !setTimes.length) return nothing;
  // A set whose act is no longer in the lineup is kept under the general name `Artist`, still
  // linked by its id. An offset of 0 adds no note about the next day.
  const nameOf = (id: string) => lineup.find((band) => band.id === id)?.name ?? 'Artist';
  return html`<section class="ev-section"><h2>Public set times</h2><p class="muted">${eventLocalTimeLabel(event.timeZone)} · Published ${stamp(setTimesApprovedAt, event.timeZone)}</p>
    <ul class="ev-sets">${setTimes.map(
      ({ artistId, time, end, dayOffset }) =>
        html`<li><span>${clockRange(time, end)}${dayOffset > 0 && ' · next day'}</span> <a href="${path`#/band/${artistId}`}">${nameOf(artistId)}</a></li>`,
    )}</ul></section>`;
};

/**
 * The whole section, including its note about ticket sellers, is left out when there are no
 * organizers.
 */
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

const photos = ({ photos, photosFailed }: EventPageView): Markup => {
  // Must be tested before the length: after a failure the list may be empty, and the section would
  // vanish without a way to retry.
  if (photosFailed)
    return html`<section class="ev-section">
      <h2>Show photos</h2>
      <p>Photos could not load. Show information is still available.</p>
      <button type="button" class="pill" data-action="page-retry">Retry photos</button>
    </section>`;
  // The image is described by its own `alt`, or by its label if that is empty. The button carries
  // the photo's id for the action that opens it.
  return photos.length
    ? html`<section class="ev-section">
      <h2>Photos from this show</h2>
      <div class="ev-photos media-show-gallery">
        ${photos.map(
          (photo) =>
            html`<figure>
              <button type="button" data-action="view-photo" data-id="${photo.id}"><img src="${smallPhotoAddress(photo)}" alt="${photo.alt || photo.label}" loading="lazy"></button>
              <figcaption>${photoCreditsMarkup(photo)}${photo.caption && html`<p>${photo.caption}</p>`}</figcaption>
            </figure>`,
        )}
      </div>
    </section>`
    : nothing;
};

/**
 * Leaves out the whole section, heading included, when there are no links. Empty `words` drop only
 * the paragraph, which is how `reading` uses it.
 */
const linkList = (title: string, words: string, links: readonly [href: string, name: string][]): Markup =>
  links.length
    ? html`<section class="ev-section">
      <h2>${title}</h2>
      ${words && html`<p>${words}</p>`}
      <ul class="ev-links">${links.map(([href, name]) => html`<li><a href="${href}">${name}</a></li>`)}</ul>
    </section>`
    : nothing;

/**
 * Turns each gallery into the pair of address and name that `linkList` expects, in that order.
 */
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

/** The field for a note starts small, unless a longer note is stored. */
const noteLength = 650;

/**
 * Needs both a past show and leave to write. A stored note of 900 characters raises the limit to
 * 900, so it fits but can't grow, while one of 200 gets the usual 650. The form carries the show's
 * id for the code that saves it.
 */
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

/**
 * The provider of the listing is named in any case, while the source of the description and its
 * import time are each added only if known. An import time that can't be parsed still shows, as
 * `Time not recorded`.
 */
const source = ({ event, source }: EventPageView): Markup => {
  const { provider, descriptionProvider, descriptionAt } = source;
  return html`<section class="ev-section">
    <h2>Source & corrections</h2>
    <p>Listing: ${provider}${descriptionProvider && ` · Description source: ${descriptionProvider}`}${descriptionAt && ` · Imported ${stamp(descriptionAt, event.timeZone)}`}</p>
    <p>Save this show to get material listing updates in Community, including a moved or cancelled date. Manage them in <a href="#/notifications/preferences">notification preferences</a>. Saving also keeps this show on your private list.</p>
    <div class="actions">
      <button type="button" class="pill" data-ev-action="correction">Suggest a correction</button>
      <a class="text-button" href="#/feedback">Your private submissions</a>
    </div>
  </section>`;
};
