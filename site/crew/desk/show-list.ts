/** Every show that the member can open, filtered on the page. */
import { options } from '../../kit/forms/choices.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  button,
  countBadge,
  deskHead,
  fold,
  formGrid,
  linkButton,
  recordList,
  recordRow,
  segmented,
  stamp,
  statusLine,
} from '../../kit/parts.ts';
import { queryOf } from '../../kit/return-links.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { localToday, nightInZone } from '../../kit/time/scene-clock.ts';
import { sought } from '../../kit/words.ts';
import type { DeskHomeView, DeskShowSummary, ShowLink } from '../../records/desk-records.ts';
import { card, chip, pretty, workspaceHref } from '../shared/desk-markup.ts';
import { contentStageLabel } from '../shared/workspace-calendar.ts';

/**
 * Key, label and the text for an empty list without search or filters. The keys are those that
 * `kindOf` returns.
 */
const kinds = [
  ['upcoming', 'Upcoming', 'No upcoming shows.'],
  ['draft', 'Drafts', 'No show drafts.'],
  ['archive', 'Archive', 'No archived shows.'],
] as const;

/**
 * Cancelled or past comes before draft, so a private draft with a past date goes to the archive.
 * Dates are compared as text, which needs the year first: if today is 2027-03-06, a show of
 * 2027-03-05 is in the archive and one of 2027-03-06 is not. A show without a date does not count
 * as past.
 */
const kindOf = ({ status, date, privateDraft, stage }: DeskShowSummary): string => {
  // A show lasts into the night, unless it has ended already.
  const today = stage === 'archived' ? localToday() : nightInZone();
  return status === 'cancelled' || (date && date < today) ? 'archive' : privateDraft ? 'draft' : 'upcoming';
};

/**
 * Writes what the filters need into data attributes, since `mountShowList` works on the drawn rows
 * and not on the records. It puts the names together from those of the selects, so `venue` needs
 * `data-show-venue`.
 */
const showRow = (show: DeskShowSummary): Markup => {
  const { id, title, href, date = '', venue, lead, phaseNumber, stage, rights } = show;
  const kind = kindOf(show);
  // Holds the date both as stored and as `pretty` writes it, so either can be found. The typed
  // text goes through `sought` as well, so that both sides have the same form.
  const key = sought([title, venue, lead, date, pretty(date)].filter(Boolean).join(' '));
  // The archive covers several years, so its dates include the year.
  const day = dayLabel(date, { empty: 'Date TBD', ...(kind !== 'archive' && { as: 'Mar 5' }) });
  return recordRow({
    title,
    href,
    line: [day, venue, lead],
    stamp: [stamp(stage || 'concept', contentStageLabel(stage)), phaseNumber && chip(`Phase ${phaseNumber}`)],
    actions: rights.manage && linkButton(workspaceHref(id, 'sheet'), 'Show Sheet', { small: true }),
    attributes: html`data-show-list-item data-show-kind="${kind}" data-show-venue="${venue}" data-show-lead="${lead}" data-show-phase="${phaseNumber}" data-show-query="${key}"`,
  });
};

const choice = (name: string, label: string, all: string, values: readonly (string | undefined)[]): Markup => {
  // Each value once, without the empty ones, in order: 'Hall', undefined, 'Hall', 'Attic' gives
  // 'Attic' and 'Hall'.
  const known = [...new Set(values)].filter((value): value is string => Boolean(value)).sort();
  return html`<label>${label}<select name="${name}">${options([['', all], ...known.map((value) => [value, value] as const)], '')}</select></label>`;
};

const shortcuts = (title: string, shows: readonly ShowLink[]): Value =>
  shows.length > 0 &&
  card(title, recordList(shows.map(({ href, title, date }) => recordRow({ href, title, line: pretty(date) }))));

const showList = ({ shows, pins, recent, canStart }: DeskHomeView): Value => {
  // Shows without a date sort as '9999' and so come last. `toSorted` makes a new list and leaves
  // the one in the view as it was.
  const byDate = shows.toSorted((one, other) => (one.date || '9999').localeCompare(other.date || '9999'));
  // The counts cover all shows of a kind and do not change with the filters. 'upcoming' is pressed
  // because `mountShowList` begins with it.
  const segments = kinds.map(([kind, label]) =>
    button(html`${label} <span class="head-count">${shows.filter((show) => kindOf(show) === kind).length}</span>`, {
      pressed: kind === 'upcoming',
      attributes: html`data-show-kind-filter="${kind}"`,
    }),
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
      html`<div class="desk-grid">${shortcuts('Pinned', pins)}${shortcuts('Recent', recent)}</div>`,
    html`<section class="panel desk-panel stack">
      ${segmented('Kind of show', segments)}
      <form class="stack tight" data-show-list-filters>
        <label>Find a show<input type="search" name="q" placeholder="Show, venue, date, or lead" autocomplete="off"></label>
        ${fold(html`Filters ${countBadge(0, { attributes: html`data-show-filter-count` })}`, refinements)}
      </form>
      ${recordList(byDate.map(showRow))}
      ${statusLine('', { className: 'work-empty', attributes: html`data-show-empty hidden` })}
      ${canStart && html`<a href="#/work/staff/show-plans">Reusable show plans <span aria-hidden="true">↗</span></a>`}
    </section>`,
  ];
};

export const showsPage = (view: DeskHomeView): Value => [
  deskHead({
    title: 'Shows',
    ways: linkButton('#/work/todays-shows', 'Today’s show'),
    actions: view.canStart && linkButton('#/work/new-show', 'Request a show', { kind: 'primary' }),
  }),
  showList(view),
];

/**
 * Filters by hiding rows that are already on the page, without a request. The listeners end with
 * the signal. If the form, badge or empty line is absent, nothing is mounted and the rows stay as
 * drawn.
 */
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
    const text = sought(String(data.get('q')).trim());
    // Counts only the selects with a value: a venue and a phase make the badge 2, whatever is
    // typed in the search.
    const active = ['venue', 'lead', 'phase'].filter((name) => data.get(name));
    // A row stays only if its kind, the search text and every chosen select match. An empty text
    // is contained in any key, so it excludes nothing.
    for (const row of rows)
      row.hidden =
        row.dataset.showKind !== kind ||
        !row.dataset.showQuery?.includes(text) ||
        active.some((name) => row.getAttribute(`data-show-${name}`) !== data.get(name));
    badge.hidden = !active.length;
    badge.textContent = String(active.length);
    // Comes after the loop, because it depends on the rows just hidden.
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
  const asked = queryOf(location.hash).get('kind');
  const opened = segments.find(({ dataset }) => dataset.showKindFilter === asked);
  // Either way the filter runs once, since the rows are drawn with all kinds together. An unknown
  // or missing `kind` in the address leaves 'upcoming'.
  if (opened) choose(opened);
  else filter();
};
