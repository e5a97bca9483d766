/** The shows that a member follows. */
import { path } from '../../kit/answers.ts';
import { input, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import {
  cards,
  deskHead,
  emptyLine,
  filterBar,
  hint,
  linkButton,
  stamp,
  submitButton,
  toned,
} from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { LeadDeskOverview, LeadShowCard } from '../../records/lead-records.ts';
import { leadPager, panelHref } from './lead-markup.ts';

const lists = ['upcoming', 'today', 'needs_attention', 'all', 'past'].map((key) => [key, spaced(key)] as const);

const wayIn = ({ id, rights }: LeadShowCard): Markup => {
  if (!id) return hint('Show operations unavailable.');
  return rights.staffing && !rights.canCommand && !rights.oversight
    ? linkButton(panelHref(id, 'staffing'), 'Open staffing')
    : linkButton(path`#/work/lead/${id}`, 'Open show operations');
};

const card = (show: LeadShowCard): Markup => {
  const { id, date, venue, title, status, lead, urgent, coverage } = show;
  return html`<article class="panel lead-card" data-id="${id}">
    <p class="eyebrow">${dayLabel(date, { empty: 'Date not set' })} / ${venue || 'Venue not recorded'}</p>
    <h2>${title}</h2>
    <p>${status === 'cancelled' ? stamp('urgent', 'Cancelled') : stamp('quiet', lead ? `On duty: ${lead.name}` : 'Lead not named')}</p>
    <div class="lead-figures">
      <p><strong>${urgent ? toned('stopped', urgent) : 0}</strong> urgent items</p>
      <p><strong>${coverage.confirmed} / ${coverage.total}</strong> confirmed staffing records</p>
    </div>
    ${wayIn(show)}
  </article>`;
};

export const overviewPage = (view: LeadDeskOverview, hash: string): Value => [
  deskHead({ title: 'Lead Desk' }),
  filterBar({
    attributes: html`data-lead-action="filter-overview"`,
    search: input('q', 'Find a show or venue', view.q, 'search', html`maxlength="200"`),
    filters: [select('view', 'Show', lists, view.view), submitButton('Filter shows')],
    count: `${view.total} matching ${view.total === 1 ? 'show' : 'shows'}`,
  }),
  view.shows.length
    ? cards(view.shows.map(card))
    : emptyLine('No shows match this view. Change the filters to see your other assigned shows.'),
  leadPager(hash, view),
];
