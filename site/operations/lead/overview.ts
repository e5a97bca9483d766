/** The shows that a member follows. */

import { path } from '../../kit/answers.ts';
import { input, select } from '../../kit/forms/form-controls.ts';
import { html, type Value } from '../../kit/markup.ts';
import { type DatedRow, datedShows } from '../../kit/parts/dated-shows.ts';
import { showStamp } from '../../kit/parts/meanings.ts';
import { searchBar } from '../../kit/parts/search-bar.ts';
import { deskHead, hint, stamp } from '../../kit/parts.ts';
import { capitalised, counted } from '../../kit/words.ts';
import type { LeadDeskOverview, LeadShowCard } from '../../records/lead-records.ts';
import { leadPager, panelHref } from './lead-markup.ts';

const lists = ['upcoming', 'today', 'needs_attention', 'all', 'past'].map((key) => [key, capitalised(key)] as const);

const wayIn = ({ id, rights }: LeadShowCard): NonNullable<DatedRow['way']> =>
  rights.staffing && !rights.canCommand && !rights.oversight
    ? [panelHref(id, 'staffing'), 'Open staffing']
    : [path`#/work/lead/${id}`, 'Open show operations'];

const linked = ({ label, href }: LeadShowCard['needs'][number]): Value =>
  href ? html`<a href="${href}">${label}</a>` : label;

/** Who is still to be found: "Needs Stage, Photographer and a lead". Where nobody is there at all, that says it. */
const needsLine = ({ needs, unverified, coverage }: LeadShowCard): Value => {
  const [first, second] = needs;
  const isAlone = first && second && !coverage.confirmed;
  return [
    isAlone && html`<p class="lead-needs">${linked({ ...first, label: 'No crew yet' })}</p>`,
    first &&
      !isAlone &&
      html`<p class="lead-needs">Needs ${linked(first)}${second && html` and ${linked(second)}`}</p>`,
    unverified && html`<p class="lead-needs">${linked(unverified)}</p>`,
  ];
};

const rowOf = (show: LeadShowCard): DatedRow => {
  const { id, date, venue, title, status, lead, urgent, coverage } = show;
  const isOff = status === 'cancelled';
  return {
    attributes: html`data-id="${id}"`,
    className: 'stamps-below',
    title,
    date,
    line: venue || 'Venue not recorded',
    open: [
      needsLine(show),
      // What is as it should be is left to those who listen.
      html`<span class="sr-only">${coverage.confirmed} / ${coverage.total} confirmed staffing records</span>`,
    ],
    stamp: [
      urgent > 0 ? stamp('urgent', counted(urgent, 'urgent item')) : html`<span class="sr-only">0 urgent items</span>`,
      isOff && showStamp(status, 'Cancelled'),
      !isOff && (lead ? stamp('quiet', `On duty: ${lead.name}`) : html`<span class="sr-only">Lead not named</span>`),
    ],
    ...(id ? { way: wayIn(show) } : { actions: hint('Show operations unavailable.') }),
  };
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
  datedShows(view.shows.map(rowOf), {
    unfolded: Boolean(view.q) || view.view !== 'upcoming',
    empty: 'No shows match this view. Change the filters to see your other assigned shows.',
    pager: leadPager(hash, view),
  }),
];
