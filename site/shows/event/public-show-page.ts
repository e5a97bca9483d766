/** The pages for visitors: a show, a page of the scene, and the scene packs, which members read too. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { returnFrom, withReturn } from '../../kit/return-links.ts';
import { date } from '../../kit/small-markup.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { now } from '../../kit/time/scene-clock.ts';
import type {
  ArrivalFact,
  GuestSceneView,
  GuestShowView,
  PageKind,
  ScenePack,
  ScenePackList,
} from '../../records/show-answers.ts';
import type { AdmissionSummary, Day, PublicShow } from '../../records/show-records.ts';
import { communityAdmission, otherZoneLabel, publicLink } from '../shared/event-admission.ts';
import { guestShowActions } from '../shared/guest-show-actions.ts';
import { landingShowReturn } from '../shared/landing-return.ts';
import { publicShowChanges, publicVenue } from '../shared/public-facts.ts';
import { publicShowStatusMarkup } from '../shared/public-show-status.ts';
import { dateSheet, type Fact, factList, flyerBy, outsideLink } from '../shared/show-parts.ts';
import { guestCorrectionMarkup } from './show-corrections.ts';
import './guest-pages.css';

/**
 * The attribute keeps the plain day, such as `2027-01-02`, while the reader sees `Jan 2, 2027`.
 */
const timeOf = (day: Day): Markup => html`<time datetime="${day}">${date(day)}</time>`;

const wayBack = (href: string, place: string): Markup => html`<a class="guest-back" href="${href}">← ${place}</a>`;

/* ---- A show ---- */

interface Reader {
  /** False for members who are signed in but not admitted yet. */
  canSignIn?: boolean;
  /**
   * The moment against which status and admission are judged. Left out, it is the scene clock's
   * present.
   */
  time?: number;
}

/**
 * Both the badge and the admission are worked out from the same `time`, so they cannot disagree
 * because the clock moved between them. The `facts` and `admissionSection` parts then share one
 * admission summary.
 */
export const publicShowPage = (view: GuestShowView, { canSignIn = true, time = now() }: Reader = {}): Markup => {
  const { event, lineup } = view;
  const { id, title, teaser } = event;
  const when = html`<span>${dayLabel(event.date, { as: 'Friday' })}</span> ${timeOf(event.date)}`;
  const badge = publicShowStatusMarkup(event, time);
  // Leaves before admission and venue are computed. Anything added below this return stays off the
  // teaser; anything added above it has to suit a show that reveals only its name and day.
  if (teaser)
    return html`<article class="ev-page" data-show-state="teaser">
      <header class="ev-head"><h1>${title}</h1><p class="ev-when">${when} ${badge}</p></header>
      ${dateSheet(event.date)}
    </article>`;
  const admission = communityAdmission(event, time);
  // The venue goes through `publicVenue` wherever this page prints it, here and in `facts`.
  // Printing `event.venue` directly would reveal a place whose address is marked private.
  const venue = publicVenue(event);
  return html`${wayBack(landingShowReturn(id), 'All public shows')}
    <article class="ev-page" data-show-state="${admission.state}">
      <header class="ev-head"><h1>${title}</h1><p class="ev-when">${when}${venue && html` <span>${venue}</span>`} ${badge}</p></header>
      <div class="ev-facts-column">
        ${admissionSection(admission)}
        <section class="ev-section"><h2>Before u go</h2>${factList(facts(event, admission), 'ev-visit')}</section>
        ${firstTime}
        ${changeNotes(event)}
        ${arrival(view)}
        ${lineup.length > 0 && bill(view)}
      </div>
      ${flyer(event)}
      <div class="ev-story">
        ${guestCorrectionMarkup(id, { title, date: date(event.date) })}
        ${guestShowActions(event)}
        ${
          canSignIn
            ? html`<section aria-label="Community actions"><button type="button" class="pill" data-action="signin">Sign in to save or mark Going</button></section>`
            : html`<a class="text-button" href="#/me">View your membership status</a>`
        }
      </div>
    </article>`;
};

/**
 * Builds the rows in reading order and drops the empty ones at the end. A postponed show loses its
 * doors, music and local time rows, because those belonged to the original date.
 */
const facts = (event: PublicShow, admission: AdmissionSummary): Fact[] => {
  const { age, doorsTime, doors, showTime, time } = event;
  const day = date(event.date);
  // A `showTime` of `20:00` is labelled `Music starts`; with only `time`, such as `8 PM`, the row
  // says `Listed time`, as it is not known what begins then. `doorsTime` wins over `doors` in the
  // same way, and an unreadable or absent time becomes `Unconfirmed` if `clockText` returns an
  // empty value.
  const when: Fact[] =
    admission.state === 'postponed'
      ? [
          ['Original date', day],
          ['New date', 'Unconfirmed'],
        ]
      : [
          ['Date', day],
          ['Doors', clockText(doorsTime || doors) || 'Unconfirmed'],
          [showTime ? 'Music starts' : 'Listed time', clockText(showTime || time) || 'Unconfirmed'],
          ['Local time', otherZoneLabel(event)],
        ];
  const all: Fact[] = [
    ...when,
    ['Venue', publicVenue(event)],
    ['Ages', age || 'Age policy unconfirmed'],
    ['Listed price', admission.price.label],
  ];
  // Only rows without a fallback can go here, such as `Venue` and `Local time`. Ages, doors and
  // music time have their own words for a missing value, so the reader sees that it is open.
  return all.filter(([, value]) => value);
};

/**
 * The `date` formatter is handed on, so days inside the notes can read like those on the rest of
 * the page. Without notes the whole section, heading included, is left out.
 */
const changeNotes = (event: PublicShow): Markup => {
  const notes = publicShowChanges(event, date);
  return notes.length
    ? html`<section class="ev-changed" aria-label="Show changes"><h2>Show updates</h2>${notes.map((note) => html`<p>${clockText(note)}</p>`)}</section>`
    : nothing;
};

/**
 * The link is drawn from what `publicLink` returns, not from the raw `href`. If it returns
 * nothing, the label stays as bold text, so the reader still learns the state of admission. The
 * section's id is the target of the `Admission` button in `firstTime`.
 */
const admissionSection = ({ state, href, label, message, instructions }: AdmissionSummary): Markup => {
  const link = publicLink(href);
  return html`<section class="ev-admission" id="event-admission" data-admission-state="${state}">
    <h2>Admission</h2>
    <div class="ev-admission-action">
      ${link ? outsideLink(link, label, 'pill primary') : html`<strong>${label}</strong>`}
      <p>${message}</p>
    </div>
    ${instructions && html`<p class="ev-lines">${instructions}</p>`}
  </section>`;
};

/**
 * The same for every show, so it is built once when the module loads. The two `data-guest-jump`
 * values have to equal the ids of the sections drawn by `admissionSection` and `arrival`.
 */
const firstTime = html`<details class="ev-more">
  <summary>First time at a show?</summary>
  <p>Doors are when entry opens. Check the listed music time and age rule before you head out.</p>
  <p>See admission for advance tickets, a waitlist or door entry. For access and arrival questions, use the venue guide or the organizer’s listed contact when available.</p>
  <div class="actions">
    <button type="button" class="pill" data-guest-jump="event-admission">Admission</button>
    <button type="button" class="pill" data-guest-jump="event-arrival">Arrival and access</button>
  </div>
</details>`;

/**
 * Words for how far a confirmation reaches. `arrival` falls back to `other` for a scope that is
 * not listed here, since the value comes from an answer and is not checked at run time.
 */
const confirmations: Record<ArrivalFact['scope'], string> = {
  show: 'Confirmed for this show',
  venue: 'Verified venue guide',
  other: 'Confirmed',
};

/**
 * The section is drawn even without facts, with a general hint in their place, so the jump from
 * `firstTime` has somewhere to go. Inside, `arrival` means the list from the view and hides the
 * function's own name.
 */
const arrival = ({ event, arrival, arrivalContact, venueId }: GuestShowView): Markup => {
  const contact = publicLink(arrivalContact);
  // A fact with `confirmed` gets a small line after its value, for example `Verified venue guide ·
  // Jan 2, 2027` for the scope `venue`. Without that day the value stands alone.
  const told = arrival.map(
    ({ label, value, confirmed, scope }): Fact => [
      label,
      html`${value}${confirmed && html`<small>${confirmations[scope] ?? confirmations.other} · ${date(confirmed)}</small>`}`,
    ],
  );
  return html`<section class="ev-section" id="event-arrival">
    <h2>Plan your visit</h2>
    ${
      told.length
        ? factList(told)
        : html`<p>Check the organizer’s listing or ticket confirmation for current arrival instructions.</p>`
    }
    <div class="actions">
      ${contact && outsideLink(contact, 'Ticket and arrival questions')}
      ${venueId && html`<a href="${withReturn(path`#/venue/${venueId}`, path`#/event/${event.id}`)}">Venue guide</a>`}
    </div>
  </section>`;
};

/**
 * Acts without an id are printed as plain names, as there is no page to lead to. The links carry
 * the show's address along, which `guestScenePage` reads to offer the way back. The caller leaves
 * this section out for an empty lineup.
 */
const bill = ({ event, lineup }: GuestShowView): Markup =>
  html`<section class="ev-bill"><h2>On the bill</h2><ul>${lineup.map(
    ({ id, name }) =>
      html`<li>${id ? html`<a href="${withReturn(path`#/band/${id}`, path`#/event/${event.id}`)}">${name}</a>` : name}</li>`,
  )}</ul></section>`;

/**
 * Accepts two sorts of local picture and nothing before or after them. `/assets/flyer-Rust-1.JPG`
 * passes because case is ignored; a media name needs exactly 40 hexadecimal digits; an address
 * with a host fails at the opening slash or at the folder name. A `.jpeg` ending is not accepted.
 */
const shownFlyer = /^\/(?:assets\/flyer-[a-z\d-]+|event-media\/[a-f\d]{40})\.(?:jpg|png|webp)$/i;

/**
 * A missing or refused picture gives way to the date sheet, so the column is not left empty. The
 * parameter `date` is the show's day here and hides the imported formatter of that name.
 */
const flyer = ({ title, date, flyer, flyerCredit }: PublicShow): Markup => {
  if (!flyer || !shownFlyer.test(flyer.src)) return dateSheet(date);
  const { src, alt, width, height, credit = '' } = flyer;
  // The name is set after the spread so that it wins: the credit's own name first, then the
  // older-style `credit` text on the picture, then an empty string. Spreading an absent
  // `flyerCredit` adds nothing.
  const by = flyerBy({ ...flyerCredit, name: flyerCredit?.name || credit });
  return html`<figure class="ev-flyer"><img src="${src}" alt="${alt || `Flyer for ${title}`}" width="${width}" height="${height}">${by !== nothing && html`<figcaption>${by}</figcaption>`}</figure>`;
};

/* ---- Lists of shows ---- */

const showLine = (show: PublicShow): Markup => {
  // `date` is the plain day in this function, so `timeOf` does the formatting. No time is passed
  // to the status, which therefore relies on its own default and not on a caller's clock.
  const { id, title, date } = show;
  const venue = publicVenue(show);
  return html`<li>${timeOf(date)} <a href="${path`/community/show/${id}`}">${title}</a>${venue && html` <small>${venue}</small>`} ${publicShowStatusMarkup(show)}</li>`;
};

const showList = (shows: readonly PublicShow[], none: string): Markup =>
  shows.length ? html`<ul class="guest-shows">${shows.map(showLine)}</ul>` : html`<p class="muted">${none}</p>`;

/* ---- A page of the scene ---- */

export const guestScenePage = ({ name, kind, shows, music }: GuestSceneView, hash = location.hash): Markup => {
  const back = returnFrom(hash);
  // `#/event/s1` passes; `#/event/s1?return=x` does not, because no slash, question mark or hash
  // sign may follow the id. Everything refused leads to the public list instead.
  const isShow = /^#\/event\/[^/?#]+$/.test(back);
  // Filtering comes before the length check, so a page whose links are all refused shows no empty
  // `Music and merch` heading.
  const links = music.filter(({ url }) => publicLink(url));
  return html`${isShow ? wayBack(back, 'Back to show') : wayBack('/#shows', 'All public shows')}
    <h1>${name}</h1>
    <section class="ev-section">
      <h2>Upcoming shows</h2>
      ${showList(shows, 'No upcoming public shows listed.')}
      ${kind === 'venue' && html`<a href="${path`/#shows?q=${name}`}">Browse this venue’s public shows</a>`}
    </section>
    ${
      links.length > 0 &&
      html`<section class="ev-section">
        <h2>Music and merch</h2>
        <ul class="ev-links">${links.map(({ url, label }) => html`<li>${outsideLink(url, label)}</li>`)}</ul>
      </section>`
    }`;
};

/* ---- Scene packs ---- */

interface Follower {
  /**
   * Called once per entry, and only when `actor` is true, so it may rely on an admitted member.
   */
  follow(kind: PageKind, id: string): Markup;
  /** The reader is an admitted member. */
  actor: boolean;
}

/**
 * The two answers are told apart by `items`, which only the list has. A single pack must not gain
 * a field of that name, or it would be drawn as a list.
 */
export const scenePackPage = (view: ScenePack | ScenePackList, follower: Follower): Markup =>
  'items' in view ? packList(view) : onePack(view, follower);

/**
 * The dot appears only between two known parts. A curator alone gives `Curated by` and the name, a
 * day alone gives `Through` and the day, and neither gives an empty line.
 */
const curatorLine = ({ curator, validThrough }: { curator?: string; validThrough?: Day }): Markup =>
  html`${curator && `Curated by ${curator}`}${curator && validThrough && ' · '}${validThrough && html`Through ${timeOf(validThrough)}`}`;

const packList = ({ items }: ScenePackList): Markup =>
  html`<h1>Scene packs</h1>${
    items.length
      ? html`<ul class="pack-shelf">${items.map((pack) => html`<li class="pack-tape"><div><a href="${path`#/scene-packs/${pack.id}`}">${pack.title}</a><p>${curatorLine(pack)}</p></div></li>`)}</ul>`
      : html`<p class="empty">No current scene packs published.</p>`
  }`;

/**
 * The order here is the order on the page, whatever the order of the entries. The address parts
 * must agree with the room's guest routes; note that the kind `artist` lives under `#/band/`.
 */
const entryGroups: [kind: PageKind, title: string, page: string][] = [
  ['artist', 'Bands', '#/band/'],
  ['venue', 'Venues', '#/venue/'],
  ['promoter', 'Promoters', '#/organization/promoter/'],
];

const onePack = (pack: ScenePack, { follow, actor }: Follower): Markup => {
  const { title, current, criteria, body, entries, events } = pack;
  // Returning an empty array lets `flatMap` drop a group without entries, so `groups.length` also
  // tells whether there is anything to show. Within a group the pack's own order is kept. The id
  // is encoded by hand because the address part in front of it has to keep its slashes.
  const groups = entryGroups.flatMap(([kind, heading, page]) => {
    const inGroup = entries.filter((entry) => entry.kind === kind);
    return inGroup.length
      ? html`<div class="panel">
        <h3>${heading}</h3>
        <ul class="pack-entries">
          ${inGroup.map(({ id, name }) => html`<li><a href="${page}${encodeURIComponent(id)}">${name}</a>${actor && follow(kind, id)}</li>`)}
        </ul>
      </div>`
      : [];
  });
  // The sign-in button needs both a reader who is not admitted and at least one entry to follow.
  // The archive label depends on `current` alone, not on the day in `validThrough`.
  return html`${wayBack('#/scene-packs', 'Scene packs')}
    <header class="pack-head">
      <div class="pack-tape">
        <div><h1>${title}</h1><p>${curatorLine(pack)} ${!current && html`<strong>Archived selection</strong>`}</p></div>
      </div>
      <div class="ev-section">
        ${criteria && html`<p class="pack-criteria">${criteria}</p>`}
        <p class="ev-lines muted">${body}</p>
      </div>
    </header>
    <section class="ev-section">
      <h2>Bands, venues and promoters</h2>
      ${groups.length ? html`<div class="pack-groups">${groups}</div>` : html`<p class="muted">No pages in this selection.</p>`}
      ${!actor && entries.length > 0 && html`<button type="button" class="pill" data-action="signin">Sign in to follow individual pages</button>`}
    </section>
    <section class="ev-section"><h2>Show picks</h2>${showList(events, 'No public shows in this selection.')}</section>`;
};
