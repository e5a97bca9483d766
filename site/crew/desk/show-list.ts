/** Every show that the member can open, filtered on the page. */
import { options } from '../../kit/forms/choices.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { type DatedRow, followRows, showsByMonth } from '../../kit/parts/dated-shows.ts';
import { isPhone } from '../../kit/parts/folding-panel.ts';
import {
  button,
  cardLinks,
  countBadge,
  deskHead,
  fold,
  formGrid,
  linkButton,
  segmented,
  stamp,
  statusLine,
} from '../../kit/parts.ts';
import type { DeskHomeView, DeskShowSummary, ShowLink } from '../../records/desk-records.ts';
import { chip, pretty, showPath } from '../shared/desk-markup.ts';
import { contentStageLabel } from '../shared/workspace-calendar.ts';

const kinds = [
  ['upcoming', 'Upcoming', 'No upcoming shows.'],
  ['draft', 'Drafts', 'No show drafts.'],
  ['archive', 'Archive', 'No archived shows.'],
] as const;

const kindOf = ({ status, date, privateDraft }: DeskShowSummary, today: string): string =>
  status === 'cancelled' || (date && date < today) ? 'archive' : privateDraft ? 'draft' : 'upcoming';

/** A show is posted, and archived once it is over: only the others say where they stand. */
const usualStages = ['posted', 'archived'];

const showRow = (show: DeskShowSummary, today: string): DatedRow => {
  const { id, title, href, date = '', venue, lead, phaseNumber, stage, rights } = show;
  const key = [title, venue, lead, date, pretty(date)].filter(Boolean).join(' ').toLowerCase();
  return {
    title,
    href,
    date,
    line: venue,
    open: lead && html`<span class="desk-show-lead">${lead}</span>`,
    stamp: [
      phaseNumber && chip(`Phase ${phaseNumber}`),
      !usualStages.includes(stage ?? '') && stamp(stage || 'concept', contentStageLabel(stage)),
    ],
    aside: rights.manage && linkButton(showPath(id, 'sheet'), 'Show Sheet', { kind: 'text', small: true }),
    attributes: html`data-show-list-item data-show-kind="${kindOf(show, today)}" data-show-venue="${venue}" data-show-lead="${lead}" data-show-phase="${phaseNumber}" data-show-query="${key}"`,
  };
};

/** So many shows stand open; the others are folded below them. */
const openShows = 12;

const listOf = (kind: string, shows: readonly DeskShowSummary[], today: string): Markup => {
  const byDate = shows
    .filter((show) => kindOf(show, today) === kind)
    .sort((one, other) => (one.date || '9999').localeCompare(other.date || '9999'));
  // What is ahead begins with the next show, the archive of many years with the last.
  const rows = (kind === 'archive' ? byDate.reverse() : byDate).map((show) => showRow(show, today));
  const later = rows.slice(openShows);
  return html`<div class="stack" data-show-list="${kind}">
    ${showsByMonth(rows.slice(0, openShows))}
    ${later.length > 0 && fold(kind === 'archive' ? 'Earlier shows' : 'Later shows', showsByMonth(later), { due: later.length })}
  </div>`;
};

const choice = (name: string, label: string, all: string, values: readonly (string | undefined)[]): Markup => {
  const known = [...new Set(values)].filter((value): value is string => Boolean(value)).sort();
  return html`<label>${label}<select name="${name}">${options([['', all], ...known.map((value) => [value, value] as const)], '')}</select></label>`;
};

const shortcuts = (title: string, shows: readonly ShowLink[]): Value =>
  shows.length > 0 &&
  html`<section><h2>${title}</h2>${shows.map(
    (show) => html`<span><a href="${show.href}">${show.title}</a> <small>${pretty(show.date)}</small></span>`,
  )}</section>`;

/** On a phone they would be cut at its edge. */
const waysBack = ({ pins, recent }: DeskHomeView): Value => {
  const ways = [shortcuts('Pinned', pins), shortcuts('Recent', recent)];
  const count = pins.length + recent.length;
  return isPhone() && count > 0 ? fold('Pinned and recent', ways, { due: count }) : ways;
};

const showList = (view: DeskHomeView): Value => {
  const { shows, today, canStart } = view;
  const segments = kinds.map(([kind, label]) =>
    button(
      html`${label} <span class="head-count">${shows.filter((show) => kindOf(show, today) === kind).length}</span>`,
      {
        pressed: kind === 'upcoming',
        attributes: html`data-show-kind-filter="${kind}"`,
      },
    ),
  );
  const refinements = formGrid(
    [
      choice(
        'venue',
        'Venue',
        'All venues',
        shows.map(({ venue }) => venue),
      ),
      choice(
        'lead',
        'Lead',
        'All leads',
        shows.map(({ lead }) => lead),
      ),
      choice('phase', 'Phase', 'All phases', [...'123456789']),
    ],
    { columns: 3 },
  );
  return [
    html`<div class="desk-shortcuts">
      ${linkButton('#/work/todays-shows', 'Today’s show', { kind: 'text', className: 'desk-today' })}
      ${waysBack(view)}
    </div>`,
    html`<div class="desk-show-filters">
      ${segmented('Kind of show', segments)}
      <form class="line-folds" data-show-list-filters>
        <label><span class="sr-only">Find a show</span><input type="search" name="q" placeholder="Show, venue, date, or lead" autocomplete="off"></label>
        ${fold(html`Filters ${countBadge(0, { attributes: html`data-show-filter-count` })}`, refinements)}
      </form>
    </div>`,
    html`<div>
      ${kinds.map(([kind]) => listOf(kind, shows, today))}
      ${statusLine('', { className: 'work-empty', attributes: html`data-show-empty hidden` })}
    </div>`,
    canStart &&
      cardLinks(linkButton('#/work/staff/show-plans', html`Reusable show plans <span aria-hidden="true">↗</span>`)),
  ];
};

export const showsPage = (view: DeskHomeView): Value => [
  deskHead({
    title: 'Shows',
    actions: view.canStart && linkButton('#/work/new-show', 'Request a show', { kind: 'primary' }),
  }),
  showList(view),
];

export const mountShowList = (root: HTMLElement, signal: AbortSignal): void => {
  const form = root.querySelector<HTMLFormElement>('[data-show-list-filters]');
  const badge = root.querySelector<HTMLElement>('[data-show-filter-count]');
  const empty = root.querySelector<HTMLElement>('[data-show-empty]');
  if (!form || !badge || !empty) return;
  const rows = [...root.querySelectorAll<HTMLElement>('[data-show-list-item]')];
  const lists = [...root.querySelectorAll<HTMLElement>('[data-show-list]')];
  const segments = [...root.querySelectorAll<HTMLElement>('[data-show-kind-filter]')];
  let kind = 'upcoming';

  const filter = (): void => {
    const data = new FormData(form);
    const text = String(data.get('q')).trim().toLowerCase();
    const active = ['venue', 'lead', 'phase'].filter((name) => data.get(name));
    for (const row of rows)
      row.hidden =
        row.dataset.showKind !== kind ||
        !row.dataset.showQuery?.includes(text) ||
        active.some((name) => row.getAttribute(`data-show-${name}`) !== data.get(name));
    for (const list of lists) {
      list.hidden = list.dataset.showList !== kind;
      followRows(list, Boolean(text || active.length));
    }
    badge.hidden = !active.length;
    badge.textContent = String(active.length);
    empty.hidden = rows.some(({ hidden }) => !hidden);
    empty.textContent =
      text || active.length
        ? 'No shows match your search or filters.'
        : (kinds.find(([key]) => key === kind)?.[2] ?? '');
  };

  const choose = (chosen: HTMLElement): void => {
    kind = chosen.dataset.showKindFilter ?? kind;
    for (const segment of segments) segment.setAttribute('aria-pressed', String(segment === chosen));
    filter();
  };

  for (const segment of segments) segment.addEventListener('click', () => choose(segment), { signal });
  form.addEventListener('input', filter, { signal });
  filter();
};
