/** The guide of a venue: its facts with their sources, its coming shows, and what visitors say. */
import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { httpsAddress, outsideLink } from '../../kit/outside-link.ts';
import { dotted } from '../../kit/parts.ts';
import { clockText, eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { VenueFactKey } from '../../records/page-records.ts';
import type { VenueGuideView, VenueShow } from '../../records/venue-records.ts';
import { isUpcoming } from '../shared/coming-shows.ts';
import { pageShows, soonestFirst } from '../shared/page-shows.ts';
import { factKeys, factValue, venueFactLabels } from '../shared/venue-facts.ts';
import { experienceSection } from './experiences.ts';
import { factList, factRow, locationOf } from './fact-rows.ts';

const headlineFacts: readonly VenueFactKey[] = ['age', 'entranceAccess', 'parkingTransit'];

/** The texts for unknown facts about the place. */
const unknown = {
  area: 'General area not provided',
  instructions:
    'Exact-location release instructions have not been provided. Contact the organizer for the selected show.',
  address: 'Public address not provided.',
};

const otherRooms = ({ rooms }: VenueGuideView) =>
  rooms.length > 0 &&
  html`<div class="venue-rooms">
    <h3>Other rooms at this site</h3>
    <p class="hint">Each room has its own policies.</p>
    <div class="actions">${rooms.map(({ id, room, name }) => html`<a class="pill" href="${path`#/venue/${id}`}">${room || name}</a>`)}</div>
  </div>`;

const beforeGoing = (view: VenueGuideView): Markup => {
  const { id, room, bio, guide, timeZone, descriptionCredit: credit, descriptionCreditUrl: creditUrl } = view.venue;
  const rows = (keys: readonly VenueFactKey[]) => keys.map((key) => factRow(venueFactLabels[key], guide?.[key]));
  return html`<section class="venue-guide">
    <header><h2>Before u go</h2>${room && html`<span class="chip">${room}</span>`}</header>
    ${locationOf(view.venue, view.mapUrl, unknown)}
    ${bio && html`<p class="hint">Description credit: ${httpsAddress(creditUrl) ? outsideLink(creditUrl, credit || 'Source') : credit || 'Not provided'}</p>`}
    <p class="hint">These facts apply to this venue${room && ' room'}. Each show may have different rules. Unknown means it still needs confirmation. Local time zone: ${timeZone ? eventLocalTimeLabel(timeZone) : 'Not provided'}.</p>
    <dl class="venue-headlines">${rows(headlineFacts)}</dl>
    <details>
      <summary>Access, facilities & full venue policies</summary>
      ${factList(rows(factKeys.filter((key) => !headlineFacts.includes(key))))}
    </details>
    ${otherRooms(view)}
    <div class="actions">
      <button type="button" class="pill" data-venue-correction="${id}">Correct a fact</button>
      <button type="button" class="pill primary" data-venue-review="${id}">Share a personal experience</button>
      <button type="button" class="pill" data-action="feedback" data-kind="safety" data-id="${id}">Private safety report</button>
    </div>
    <p class="hint">Corrections go to staff. Safety reports stay private to K.X admins.</p>
  </section>`;
};

const upcomingShows = ({ shows, venue }: VenueGuideView): Markup => {
  const lines = (show: VenueShow) =>
    html`<p>${dotted(
      dayLabel(show.date, { empty: 'Not provided' }),
      clockText(show.time) || 'Time not provided',
      show.timeZone ? eventLocalTimeLabel(show.timeZone) : 'Time zone not provided',
    )}</p>
      <p>Show age: <strong>${show.age || 'Not provided'}</strong></p>
      <small>Venue default: ${factValue(venue.guide?.age)} · show policy takes priority</small>`;
  const coming = shows.filter((show) => isUpcoming(show) && show.status !== 'cancelled').sort(soonestFirst);
  return html`<section class="venue-guide">
    <h2>Upcoming shows</h2>
    ${pageShows(coming, lines, 'No upcoming K.X shows linked to this venue.')}
  </section>`;
};

export const publicMarkup = (view: VenueGuideView): Markup =>
  html`${beforeGoing(view)}${upcomingShows(view)}${experienceSection(view)}`;
