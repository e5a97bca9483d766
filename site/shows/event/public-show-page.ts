/** The pages that visitors read: a show, a page of the scene, and the scene packs, which members read too. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { returnFrom, withReturn } from '../../kit/return-links.ts';
import { date, longestWord } from '../../kit/small-markup.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { type DateShape, dayLabel } from '../../kit/time/labels.ts';
import { now } from '../../kit/time/scene-clock.ts';
import { richText } from '../../kit/widgets/rich-text.ts';
import type {
  ArrivalFact,
  GuestSceneView,
  GuestShowView,
  PageKind,
  ScenePack,
  ScenePackList,
} from '../../records/show-answers.ts';
import type { AdmissionSummary, Day, PublicShow } from '../../records/show-records.ts';
import { communityAdmission, otherZoneLabel, priceAndNote, publicLink } from '../shared/event-admission.ts';
import { guestShowActions } from '../shared/guest-show-actions.ts';
import { landingShowReturn } from '../shared/landing-return.ts';
import { publicShowChanges, publicVenue } from '../shared/public-facts.ts';
import { isStillAhead, publicShowStatusMarkup } from '../shared/public-show-status.ts';
import { dateSheet, type Fact, factList, flyerBy, hoursInHand, outsideLink, saidInHand } from '../shared/show-parts.ts';
import { ticketBar } from '../shared/ticket-bar.ts';
import { guestCorrectionMarkup } from './show-corrections.ts';
import './guest-pages.css';

const timeOf = (day: Day, as?: DateShape): Markup =>
  html`<time datetime="${day}">${dayLabel(day, as && { as })}</time>`;

const wayBack = (href: string, place: string): Markup =>
  html`<a class="guest-back" href="${href}"><span>←</span> ${place}</a>`;

const toAllShows = wayBack('/#shows', 'All public shows');

/* ---- A show ---- */

interface Reader {
  /** Someone who is signed in already and waits to be let in is not asked to sign in. */
  canSignIn?: boolean;
  time?: number;
}

export const publicShowPage = (view: GuestShowView, { canSignIn = true, time = now() }: Reader = {}): Markup => {
  const { event, lineup } = view;
  const { id, title, teaser } = event;
  const badge = publicShowStatusMarkup(event, time);
  const when = html`<span>${dayLabel(event.date, { as: 'Friday' })}</span> ${timeOf(event.date)}`;
  const back = wayBack(landingShowReturn(id), 'All public shows');
  if (teaser)
    return html`${back}
      <article class="ev-page" data-show-state="teaser">
        ${dateSheet(event.date)}
        <header class="ev-head"><p class="ev-when">${when} ${badge}</p><h1>${title}</h1></header>
      </article>`;
  const admission = communityAdmission(event, time);
  const venue = publicVenue(event);
  const changes = publicShowChanges(event, date);
  const ticketLink = publicLink(admission.href);
  const before = isOver(admission) ? 'When and where' : 'Before u go';
  return html`${back}
    <article class="ev-page" data-show-state="${admission.state}">
      ${flyer(event)}
      <header class="ev-head"><p class="ev-when">${when}${venue && html` <span>${view.venueId ? html`<a href="${venuePage(view)}">${venue}</a>` : venue}</span>`} ${hoursInHand(event)} ${badge}</p><h1>${title}</h1>${lineup.length > 0 && bill(view)}</header>
      <div class="ev-story">
        ${changes.length > 0 && html`<section class="ev-changed" aria-label="Show changes"><h2>Show updates</h2>${changes.map((note) => html`<p>${clockText(note)}</p>`)}</section>`}
        <div class="ev-ticket"><section aria-label="${before}"><h2>${before}</h2>${factList(facts(event, admission), 'ev-visit')}</section>${admissionSection(admission)}</div>
        ${guestShowActions(event, admission.past, wayToSave(canSignIn))}
        ${!isOver(admission) && firstTime}
        ${arrival(view, admission.past)}
        ${guestCorrectionMarkup(id, { title, date: date(event.date) })}
      </div>
    </article>
    ${ticketLink !== '' && ticketBar(outsideLink(ticketLink, admission.label, 'pill primary'), admission)}`;
};

const wayToSave = (canSignIn: boolean): Markup =>
  canSignIn
    ? html`<section aria-label="Community actions"><button type="button" class="pill" data-action="signin">Sign in to save or mark Going</button></section>`
    : html`<a class="pill" href="#/me">View your membership status</a>`;

/** Nobody goes there any more. */
const isOver = ({ cancelled, past }: AdmissionSummary): boolean => cancelled || past;

const venuePage = ({ event, venueId }: Pick<GuestShowView, 'event' | 'venueId'>): string =>
  withReturn(path`#/venue/${venueId}`, path`#/event/${event.id}`);

/** It stands over the title, and here it is only read out. */
const saidAbove = html`data-said-above`;

const facts = (event: PublicShow, admission: AdmissionSummary): Fact[] => {
  const { age, doorsTime, doors, showTime, time } = event;
  const day = date(event.date);
  const doorsOpen = clockText(doorsTime || doors);
  const begins = clockText(showTime || time);
  const inHand = isOver(admission) ? nothing : saidInHand;
  const when: Fact[] =
    admission.state === 'postponed'
      ? [
          ['Original date', day],
          ['New date', 'Unconfirmed'],
        ]
      : [
          ['Date', day, saidAbove],
          ['Doors', doorsOpen || 'Unconfirmed', doorsOpen ? inHand : nothing],
          [
            showTime ? 'Music starts' : 'Listed time',
            begins || 'Unconfirmed',
            begins && (showTime || !doorsOpen) ? inHand : nothing,
          ],
          ['Local time', otherZoneLabel(event)],
        ];
  const all: Fact[] = [
    ...when,
    ['Venue', publicVenue(event), saidAbove],
    ['Ages', age || 'Age policy unconfirmed'],
    ['Listed price', admission.price.label],
  ];
  if (!isOver(admission)) return all.filter(([, value]) => value);
  return all.filter(([label, value]) => value && value !== 'Unconfirmed' && label !== 'Listed price');
};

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

const firstTime = html`<details class="ev-more">
  <summary>First time at a show?</summary>
  <p>Doors are when entry opens. Check the listed music time and age rule before you head out.</p>
  <p>See admission for advance tickets, a waitlist or door entry. For access and arrival questions, use the venue guide or the organizer’s listed contact when available.</p>
  <div class="actions">
    <button type="button" class="pill" data-guest-jump="event-admission">Admission</button>
    <button type="button" class="pill" data-guest-jump="event-arrival">Arrival and access</button>
  </div>
</details>`;

const confirmations: Record<ArrivalFact['scope'], string> = {
  show: 'Confirmed for this show',
  venue: 'Verified venue guide',
  other: 'Confirmed',
};

const confirmation = ({ confirmed, scope }: ArrivalFact): string =>
  confirmed ? `${confirmations[scope] ?? confirmations.other} · ${date(confirmed)}` : 'Not confirmed yet';

const hasMap = ({ map = '' }: ArrivalFact): boolean => publicLink(map) !== '';

/** The short last word never begins a line. */
const onTheMap = ({ value, map = '' }: ArrivalFact): Markup => html`${value}\u00a0·\u00a0${outsideLink(map, 'Map')}`;

/** Who confirmed the facts is said once above them; those that differ say it themselves. */
const arrivalFacts = (facts: readonly ArrivalFact[]): Markup => {
  const byNote = Map.groupBy(
    facts.filter((fact) => !hasMap(fact)),
    confirmation,
  );
  const [[usual, alike] = ['', []]] = [...byNote].sort(([, one], [, other]) => other.length - one.length);
  const isShared = alike.length > 1;
  const rows = facts.map((fact): Fact => {
    const { label, value } = fact;
    if (hasMap(fact)) return [label, onTheMap(fact)];
    const note = confirmation(fact);
    return [label, html`${value}${!(isShared && note === usual) && html`<small>${note}</small>`}`];
  });
  return html`${isShared && html`<p class="muted">${usual}</p>`}${factList(rows)}`;
};

const arrival = ({ event, arrival, arrivalContact, venueId }: GuestShowView, isPast: boolean): Markup => {
  const contact = publicLink(arrivalContact);
  return html`<section class="ev-section" id="event-arrival">
    <h2>${isPast ? 'The venue' : 'Plan your visit'}</h2>
    ${
      arrival.length
        ? arrivalFacts(arrival)
        : html`<p>Check the organizer’s listing or ticket confirmation for current arrival instructions.</p>`
    }
    <div class="actions">
      ${contact && outsideLink(contact, 'Ticket and arrival questions')}
      ${venueId && html`<a href="${venuePage({ event, venueId })}">Venue guide</a>`}
    </div>
  </section>`;
};

const bill = ({ event, lineup }: GuestShowView): Markup =>
  html`<section class="ev-bill"><h2>On the bill</h2><ul>${lineup.map(
    ({ id, name }) =>
      html`<li>${id ? html`<a href="${withReturn(path`#/band/${id}`, path`#/event/${event.id}`)}">${name}</a>` : name}</li>`,
  )}</ul></section>`;

const shownFlyer = /^\/(?:assets\/flyer-[a-z\d-]+|event-media\/[a-f\d]{40})\.(?:jpg|png|webp)$/i;

const flyer = ({ title, date, flyer, flyerCredit }: PublicShow): Markup => {
  if (!flyer || !shownFlyer.test(flyer.src)) return dateSheet(date);
  const { src, alt, width, height, credit = '' } = flyer;
  const by = flyerBy({ ...flyerCredit, name: flyerCredit?.name || credit });
  return html`<figure class="ev-flyer"><img src="${src}" alt="${alt || `Flyer for ${title}`}" width="${width}" height="${height}">${by !== nothing && html`<figcaption>${by}</figcaption>`}</figure>`;
};

/* ---- Lists of shows ---- */

/** What decides whether somebody comes. */
const nextNight = (show: PublicShow): Markup => {
  const { age, doorsTime, doors, showTime, time, teaser } = show;
  const admission = communityAdmission(show, now());
  if (teaser || isOver(admission) || admission.postponed) return nothing;
  const link = publicLink(admission.href);
  const doorsOpen = clockText(doorsTime || doors);
  const begin = clockText(showTime || time);
  const facts = [doorsOpen && `Doors ${doorsOpen}`, begin && `Show ${begin}`, age].filter(Boolean);
  const [price, note] = priceAndNote(admission);
  return html`<div class="guest-next">
    <p class="dotted-facts">${facts.map((fact) => html`<span>${fact}</span> `)}</p>
    ${price && html`<p><b>${price}</b></p>`}
    ${note && html`<p>${note}</p>`}
    ${link && outsideLink(link, admission.label, 'pill primary')}
  </div>`;
};

/** On the page of a venue nobody needs to read `here` once more. */
const hungShow = (show: PublicShow, more: Markup = nothing, here = ''): Markup => {
  const { id, title, date, flyer } = show;
  const venue = publicVenue(show);
  const picture = flyer && shownFlyer.test(flyer.src) && html`<img src="${flyer.src}" alt="" loading="lazy">`;
  return html`<li ${longestWord(title)}>
    <span class="guest-flyer" data-title="${title}">${picture}</span>
    ${timeOf(date, 'Fri, Mar 5, 2027')}
    <a href="${path`/community/show/${id}`}">${title}</a>
    ${venue && venue !== here && html`<small>${venue}</small>`}
    ${publicShowStatusMarkup(show)}
    ${more}
  </li>`;
};

const showWall = (rows: readonly Markup[], none: string, className = ''): Markup =>
  rows.length ? html`<ul class="guest-wall ${className}">${rows}</ul>` : html`<p class="muted">${none}</p>`;

/* ---- A page of the scene ---- */

const kindNames: Record<PageKind, string> = { artist: 'Band', venue: 'Venue', promoter: 'Promoter' };

export const guestScenePage = (
  { name, kind, bio, shows, music, arrival = [] }: GuestSceneView,
  hash = location.hash,
): Markup => {
  const back = returnFrom(hash);
  const isShow = /^#\/event\/[^/?#]+$/.test(back);
  const ahead = shows.filter(isStillAhead);
  // One or two flyers make no wall: they become lines that tell as much as the ticket above them.
  const areFew = ahead.length <= 3;
  const links = music.filter(({ url }) => publicLink(url));
  const address = arrival.find(hasMap);
  const visit = arrival.filter((fact) => fact !== address);
  return html`${isShow ? wayBack(back, 'Back to show') : toAllShows}
    <header class="guest-head">
      <p class="eyebrow">${kindNames[kind]}</p>
      <h1>${name}</h1>
      ${address && html`<p class="guest-address">${onTheMap(address)}</p>`}
      ${
        links.length > 0 &&
        html`<section class="ev-bill">
          <h2>Music and merch</h2>
          <ul>${links.map(({ url, label }) => html`<li>${outsideLink(url, label)}</li>`)}</ul>
        </section>`
      }
      ${bio && html`<section class="formatted-copy guest-about" aria-label="About ${name}">${richText(bio)}</section>`}
    </header>
    <section class="ev-section guest-dates">
      <h2>Upcoming shows</h2>
      ${showWall(
        ahead.map((show, place) => hungShow(show, areFew || place === 0 ? nextNight(show) : nothing, name)),
        'No upcoming public shows listed.',
        areFew ? 'guest-few' : '',
      )}
      ${kind === 'venue' && html`<a href="${path`/#shows?q=${name}`}">Browse this venue’s public shows</a>`}
    </section>
    ${visit.length > 0 && html`<section class="ev-section guest-plan"><h2>Plan your visit</h2>${arrivalFacts(visit)}</section>`}`;
};

/* ---- Scene packs ---- */

interface Follower {
  follow(kind: PageKind, id: string): Markup;
  /** An admitted member reads it. */
  actor: boolean;
}

export const scenePackPage = (view: ScenePack | ScenePackList, follower: Follower): Markup =>
  'items' in view ? packList(view, follower.actor) : onePack(view, follower);

const curatorLine = ({ curator, validThrough }: { curator?: string; validThrough?: Day }): Markup =>
  html`${curator && `Curated by ${curator}`}${curator && validThrough && ' · '}${validThrough && html`Through ${timeOf(validThrough)}`}`;

const packList = ({ items }: ScenePackList, isMember: boolean): Markup =>
  html`${!isMember && toAllShows}<h1>Scene packs</h1>${
    items.length
      ? html`<ul class="pack-shelf">${items.map((pack) => html`<li class="pack-tape"><div><a href="${path`#/scene-packs/${pack.id}`}">${pack.title}</a><p>${curatorLine(pack)}</p></div></li>`)}</ul>`
      : html`<p class="empty">No current scene packs published.</p>`
  }`;

const entryGroups: [kind: PageKind, title: string, page: string][] = [
  ['artist', 'Bands', '#/band/'],
  ['venue', 'Venues', '#/venue/'],
  ['promoter', 'Promoters', '#/organization/promoter/'],
];

const onePack = (pack: ScenePack, { follow, actor }: Follower): Markup => {
  const { title, current, criteria, body, entries, events } = pack;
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
    <section class="ev-section"><h2>Show picks</h2>${showWall(
      events.map((show) => hungShow(show)),
      'No public shows in this selection.',
    )}</section>`;
};
