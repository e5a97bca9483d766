/** Show series: their list, the page of one, and its editor. */

import { path } from '../../kit/answers.ts';
import { box, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import { factLine } from '../../kit/parts/fact-columns.ts';
import { showStamp } from '../../kit/parts/meanings.ts';
import { asTyped, deskHead, emptyLine, fieldset, linkButton, section, stamp } from '../../kit/parts.ts';
import { showTimeLabels } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { localToday } from '../../kit/time/scene-clock.ts';
import type { SeriesList, SeriesShow, SeriesView } from '../../records/roadmap-records.ts';
import type { PublicShow } from '../../records/show-records.ts';
import { communityAdmission, publicLink } from '../../shows/shared/event-admission.ts';
import { longField, roadmapForm, roadmapPage, textField } from './roadmap-form.ts';

const managing = '?manage=1';

type Facts = (string | false | undefined)[];

const factsOf = ({ date, venue, age }: SeriesShow): Facts => [dayLabel(date, { as: 'Fri, Mar 5, 2027' }), venue, age];

/** Where somebody finds the shows: members in their own part, visitors on the front page. */
const wayToShows = (isMember: boolean) =>
  isMember ? { href: '#/shows', label: 'Shows' } : { href: '/#shows', label: 'All public shows' };

export const seriesList = ({ items, canManage }: SeriesList, manage: boolean, isMember: boolean): Markup => {
  const rows = items.map(
    ({ id, title, state, description }) => html`<li ${state === 'published' && html`class="on-paper"`}>
      <h2><a href="${path`#/series/${id}`}${manage && managing}">${title}</a></h2>
      ${manage && stamp(state)}
      ${description && html`<p>${description}</p>`}
    </li>`,
  );
  const actions = manage
    ? [
        linkButton(`#/series/new${managing}`, 'New series', { kind: 'primary' }),
        linkButton('#/series', 'Public series'),
      ]
    : canManage && linkButton(`#/series${managing}`, 'Manage series');
  return roadmapPage([
    deskHead({ back: wayToShows(isMember), title: 'Show series', actions }),
    rows.length ? html`<ul class="series-list">${rows}</ul>` : emptyLine('No show series yet.', { className: 'empty' }),
  ]);
};

/** What the public feed tells of the shows that are still to come, by their ids. */
export type Feed = ReadonlyMap<string, PublicShow>;

/** A show without a flyer hangs its date. */
const hung = ({ date, previousDate }: SeriesShow, listing?: PublicShow): Markup => {
  if (listing?.flyer) return html`<img src="${listing.flyer.src}" alt="">`;
  const day = date || previousDate || '';
  return html`<span class="series-day" aria-hidden="true">${dayLabel(day, { as: 'Mar' })} <b>${day && Number(day.slice(8))}</b></span>`;
};

/** The hours, the price and the way to a ticket, while the show is on as planned. */
const wayIn = (listing?: PublicShow): { hours?: Facts; ticket?: Markup | false } => {
  if (!listing || listing.teaser) return {};
  const { price, href, label, cancelled, postponed, past } = communityAdmission(listing);
  if (cancelled || postponed || past) return {};
  const link = publicLink(href);
  const cost = [!label.startsWith(price.label) && price.label, !link && label];
  return {
    hours: [...showTimeLabels(listing), ...cost],
    ticket: link !== '' && outsideLink(link, label, 'pill primary'),
  };
};

const dateRow = (show: SeriesShow, feed: Feed): Markup => {
  const { id, title, date, status, previousDate } = show;
  const moved = date ? stamp('rescheduled', 'Rescheduled') : stamp('postponed', 'Postponed');
  const listing = feed.get(id);
  const { hours, ticket } = wayIn(listing);
  const mark = status === 'cancelled' ? showStamp(status, 'Cancelled') : previousDate && moved;
  return html`<li ${(date < localToday() || status === 'cancelled') && html`data-over`}>
    ${hung(show, listing)}
    <div><a href="${path`#/event/${id}`}"><strong>${title}</strong></a><p>${factLine(...factsOf(show))}</p>${hours?.some(Boolean) && html`<p>${factLine(...hours)}</p>`}${mark}</div>
    ${ticket}
  </li>`;
};

/** The next one stands first, and of the past ones the latest. */
const showDates = (shows: SeriesShow[], feed: Feed): Markup => {
  const today = localToday();
  const isPast = ({ date }: SeriesShow): boolean => date !== '' && date < today;
  const past = shows.filter(isPast).sort((one, other) => other.date.localeCompare(one.date));
  const list = (some: SeriesShow[]) =>
    some.length > 0 && html`<ol class="series-dates">${some.map((show) => dateRow(show, feed))}</ol>`;
  return html`${list(shows.filter((show) => !isPast(show)))}${past.length > 0 && html`<h3>Past</h3>`}${list(past)}`;
};

export const seriesPage = (
  { record: { id, title, description }, events, canManage }: SeriesView,
  feed: Feed = new Map(),
): Markup =>
  roadmapPage([
    deskHead({
      back: { href: '#/series', label: 'Show series' },
      title,
      actions: canManage && linkButton(path`#/series/${id}` + managing, 'Edit series'),
    }),
    description && html`<div class="scene-lead">${asTyped(description)}</div>`,
    section(
      'Show dates',
      events.length ? showDates(events, feed) : emptyLine('No public dates are listed.', { className: 'empty' }),
    ),
  ]);

const states = [
  ['draft', 'Draft'],
  ['published', 'Published'],
  ['archived', 'Archived'],
] as const;

export const seriesEditor = ({ record, options }: SeriesView, id: string): Markup => {
  const boxes = options.map((show) =>
    box(
      'eventIds',
      [show.title, ...factsOf(show)].filter(Boolean).join(' · '),
      show.id,
      record.eventIds.includes(show.id),
    ),
  );
  const fields = [
    textField('title', 'Series name', record.title, { longest: 110 }),
    longField('description', 'Description', record.description, { longest: 600, optional: true }),
    select('state', 'Visibility', states, record.state),
    fieldset('Show dates', [
      // It belongs to no form: searching is no edit, and Enter saves nothing.
      html`<label>Find dates<input type="search" form="" data-series-search placeholder="Show, date or venue"></label>`,
      boxes.length ? html`<div class="series-options">${boxes}</div>` : emptyLine('No public shows available.'),
    ]),
  ];
  return roadmapPage(
    [
      deskHead({
        title: id === 'new' ? 'New show series' : 'Edit show series',
        actions: linkButton(`#/series${managing}`, 'Manage series'),
      }),
      roadmapForm({
        action: 'series',
        to: path`/entry/show-series/${id}`,
        revision: record.revision,
        fields,
        submit: 'Save series',
      }),
    ],
    true,
  );
};
