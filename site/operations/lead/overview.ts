/** The shows that a member follows. */

import { path } from '../../kit/answers.ts';
import { input, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { showStamp } from '../../kit/parts/meanings.ts';
import { searchBar } from '../../kit/parts/search-bar.ts';
import { deskHead, hint, linkButton, recordList, recordRow, stamp, toned } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import type { LeadDeskOverview, LeadShowCard } from '../../records/lead-records.ts';
import { leadPager, panelHref } from './lead-markup.ts';

const lists = ['upcoming', 'today', 'needs_attention', 'all', 'past'].map((key) => [key, capitalised(key)] as const);

const wayIn = ({ id, rights }: LeadShowCard): Markup => {
  if (!id) return hint('Show operations unavailable.');
  return rights.staffing && !rights.canCommand && !rights.oversight
    ? linkButton(panelHref(id, 'staffing'), 'Open staffing', { small: true })
    : linkButton(path`#/work/lead/${id}`, 'Open show operations', { small: true });
};

const linked = ({ label, href }: LeadShowCard['needs'][number]): Value =>
  href ? html`<a href="${href}">${label}</a>` : label;

/** Who is still to be found: "Needs Stage, Photographer and a lead". */
const needsLine = ({ needs, unverified }: LeadShowCard): Value => {
  const [first, second] = needs;
  return [
    first && html`<p class="lead-needs">Needs ${linked(first)}${second && html` and ${linked(second)}`}</p>`,
    unverified && html`<p class="lead-needs">${linked(unverified)}</p>`,
  ];
};

/** A figure that is as it should be is left to those who listen. */
const figure = (value: Value, words: string, isSeen = false): Markup =>
  html`<span class="${isSeen ? 'lead-figure' : 'sr-only'}"><strong>${value}</strong> <span>${words}</span></span>`;

const row = (show: LeadShowCard): Markup => {
  const { id, date, venue, title, status, lead, urgent, coverage } = show;
  return recordRow({
    attributes: html`data-id="${id}"`,
    title: html`<h2>${title}</h2>`,
    line: `${dayLabel(date, { empty: 'Date not set' })} / ${venue || 'Venue not recorded'}`,
    due: html`<span class="lead-figures">
      ${figure(urgent ? toned('stopped', urgent) : 0, 'urgent items', urgent > 0)}
      ${figure(`${coverage.confirmed} / ${coverage.total}`, 'confirmed staffing records')}
      ${!lead && status !== 'cancelled' && html`<span class="sr-only">Lead not named</span>`}
    </span>`,
    stamp: status === 'cancelled' ? showStamp(status, 'Cancelled') : lead && stamp('quiet', `On duty: ${lead.name}`),
    actions: wayIn(show),
    body: needsLine(show),
  });
};

export const overviewPage = (view: LeadDeskOverview, hash: string): Value => [
  deskHead({ title: 'Lead Desk' }),
  searchBar({
    attributes: html`data-lead-action="filter-overview"`,
    search: input('q', 'Find a show or venue', view.q, 'search', html`maxlength="200"`),
    filters: select('view', 'Show', lists, view.view),
    apply: 'Filter shows',
    count: `${view.total} matching ${view.total === 1 ? 'show' : 'shows'}`,
  }),
  recordList(view.shows.map(row), {
    className: 'wordy lead-shows whole-rows in-columns',
    empty: 'No shows match this view. Change the filters to see your other assigned shows.',
  }),
  leadPager(hash, view),
];
