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

/**
 * Builds the list page from one view that is passed in: a filter bar, a row for each show in the
 * view, and a pager. Nothing is fetched or kept here. The search text and the chosen list arrive
 * in the view and go back into the controls, so the bar shows what the rows were filtered by. Each
 * row asks a helper which link its viewer gets, and the pager takes the hash and the same view.
 */
const lists = ['upcoming', 'today', 'needs_attention', 'all', 'past'].map((key) => [key, capitalised(key)] as const);

/**
 * A show without an id gets a hint, because both links are built from the id. Staffing rights
 * alone lead straight to the staffing panel. With canCommand or oversight added, or with no
 * staffing right, the link opens the whole show.
 */
const wayIn = ({ id, rights }: LeadShowCard): Markup => {
  if (!id) return hint('Show operations unavailable.');
  return rights.staffing && !rights.canCommand && !rights.oversight
    ? linkButton(panelHref(id, 'staffing'), 'Open staffing', { small: true })
    : linkButton(path`#/work/lead/${id}`, 'Open show operations', { small: true });
};

/**
 * An urgent count of 0 is printed plain and any other count is toned. A cancelled show's stamp
 * takes the place of the name of the lead on duty.
 */
const row = (show: LeadShowCard): Markup => {
  const { id, date, venue, title, status, lead, urgent, coverage } = show;
  return recordRow({
    attributes: html`data-id="${id}"`,
    title,
    line: [dayLabel(date, { empty: 'Date not set' }), venue || 'Venue not recorded'],
    due: [
      html`<strong>${urgent ? toned('stopped', urgent) : 0}</strong> urgent items · `,
      html`<strong>${coverage.confirmed} / ${coverage.total}</strong> confirmed staffing records`,
    ],
    stamp:
      status === 'cancelled'
        ? showStamp(status, 'Cancelled')
        : stamp('quiet', lead ? `On duty: ${lead.name}` : 'Lead not named'),
    actions: wayIn(show),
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
    empty: 'No shows match this view. Change the filters to see your other assigned shows.',
  }),
  leadPager(hash, view),
];
