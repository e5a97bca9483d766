/** Every show that the member can open, filtered on the page. */
import { options } from '../../kit/forms/choices.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  button,
  countBadge,
  deskHead,
  dotted,
  fold,
  formGrid,
  linkButton,
  segmented,
  stamp,
  statusLine,
} from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { DeskHomeView, DeskShowSummary } from '../../records/desk-records.ts';
import { arrow, card, chip, foldingCard, pretty, showPath } from '../shared/desk-markup.ts';
import { contentStageLabel } from '../shared/workspace-calendar.ts';
import { showLinks } from './desk-pages.ts';

const kinds = [
  ['upcoming', 'Upcoming', 'No upcoming shows.'],
  ['draft', 'Drafts', 'No show drafts.'],
  ['archive', 'Archive', 'No archived shows.'],
] as const;

const kindOf = ({ status, date, privateDraft }: DeskShowSummary, today: string): string =>
  status === 'cancelled' || (date && date < today) ? 'archive' : privateDraft ? 'draft' : 'upcoming';

const showRow = (show: DeskShowSummary, today: string): Markup => {
  const { id, title, href, date, venue, lead, phaseNumber, stage, rights } = show;
  const kind = kindOf(show, today);
  const day = kind === 'archive' ? dayLabel(date) : pretty(date);
  const key = [title, venue, lead, date, pretty(date)].filter(Boolean).join(' ').toLowerCase();
  return html`<li data-show-list-item data-show-kind="${kind}" data-show-venue="${venue}" data-show-lead="${lead}" data-show-phase="${phaseNumber}" data-show-query="${key}">
    <a class="desk-link" href="${href}">
      <strong>${title}</strong> <small>${dotted(date ? day : 'Date TBD', venue)}${lead && html`<span class="desk-show-lead"> · ${lead}</span>`}</small>
      <span>${stamp(stage || 'concept', contentStageLabel(stage))} ${phaseNumber ? chip(`Phase ${phaseNumber}`) : ''} ${arrow}</span>
    </a>
    ${rights.manage && linkButton(showPath(id, 'sheet'), 'Show Sheet', { kind: 'text', small: true })}
  </li>`;
};

const choice = (name: string, label: string, all: string, values: readonly (string | undefined)[]): Markup => {
  const known = [...new Set(values)].filter((value): value is string => Boolean(value)).sort();
  return html`<label>${label}<select name="${name}">${options([['', all], ...known.map((value) => [value, value] as const)], '')}</select></label>`;
};

const showList = ({ shows, today, pins, recent, canStart }: DeskHomeView): Value => {
  const byDate = shows.toSorted((one, other) => (one.date || '9999').localeCompare(other.date || '9999'));
  // What is ahead begins with the next show, the archive of many years with the last.
  const isArchived = (show: DeskShowSummary) => kindOf(show, today) === 'archive';
  const listed = [...byDate.filter((show) => !isArchived(show)), ...byDate.filter(isArchived).reverse()];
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
    (pins.length > 0 || recent.length > 0) &&
      html`<div class="desk-shortcuts">${pins.length > 0 && foldingCard('Pinned', showLinks(pins, pretty), pins.length)}${recent.length > 0 && foldingCard('Recent', showLinks(recent, pretty), recent.length)}</div>`,
    card('', [
      segmented('Kind of show', segments),
      html`<form class="stack tight" data-show-list-filters>
        <label>Find a show<input type="search" name="q" placeholder="Show, venue, date, or lead" autocomplete="off"></label>
        ${fold(html`Filters ${countBadge(0, { attributes: html`data-show-filter-count` })}`, refinements)}
      </form>
      <ul class="desk-rows desk-shows">${listed.map((show) => showRow(show, today))}</ul>`,
      statusLine('', { className: 'work-empty', attributes: html`data-show-empty hidden` }),
      canStart && html`<a href="#/work/staff/show-plans">Reusable show plans <span aria-hidden="true">↗</span></a>`,
    ]),
  ];
};

export const showsPage = (view: DeskHomeView): Value => [
  deskHead({
    title: 'Shows',
    actions: [
      view.canStart && linkButton('#/work/new-show', 'Request a show', { kind: 'primary' }),
      linkButton('#/work/todays-shows', 'Today’s show', { className: 'desk-today' }),
    ],
  }),
  showList(view),
];

export const mountShowList = (root: HTMLElement, signal: AbortSignal): void => {
  const form = root.querySelector<HTMLFormElement>('[data-show-list-filters]');
  const badge = root.querySelector<HTMLElement>('[data-show-filter-count]');
  const empty = root.querySelector<HTMLElement>('[data-show-empty]');
  if (!form || !badge || !empty) return;
  const rows = [...root.querySelectorAll<HTMLElement>('[data-show-list-item]')];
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
