/** The roster as one show sees it, searched and sorted on the page, and the short gaps that wait for a decision. */
import { compareRoster, gapLabel, gapTone, rosterSorts } from '../../booking/shared/roster-sort.ts';
import { path } from '../../kit/answers.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { longList } from '../../kit/parts/long-list.ts';
import {
  dotted,
  emptyLine,
  filterBar,
  foldList,
  isPhone,
  recordList,
  recordRow,
  stamp,
  table,
} from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { counted } from '../../kit/words.ts';
import type { ShowRosterView } from '../../records/show-queue-records.ts';
import { filterList } from '../shared/list-filter.ts';
import { recordFold } from '../shared/record-folds.ts';
import type { StaffPlace, StaffTool } from '../shared/staff-tool.ts';
import './band-roster.css';

const sortedArtists = ({ artists }: ShowRosterView, sort?: string) =>
  artists
    .map(({ localBand, local, ...artist }) => ({ ...artist, local: localBand, listeners: local }))
    .sort((one, other) => compareRoster(one, other, sort));

type Listed = ReturnType<typeof sortedArtists>[number];

const known = (figure: number | undefined, words: string) => figure != null && `${figure}${words}`;

const from = ({ hometown, genres }: Listed) => dotted(hometown === 'MV' ? 'Morvane' : hometown, ...genres);

const found = ({ id, name, hometown, genres }: Listed): Markup =>
  html`data-id="${id}" data-match="${[name, hometown, ...genres].join(' ').toLowerCase()}"`;

/** From here on months say enough. */
const longGap = 60;

/** "4 days later", seen from this show. */
const gapWords = ({ days, direction }: NonNullable<ShowRosterView['artists'][number]['nearest']>): string => {
  if (!days) return 'the same day';
  const gap = days < longGap ? counted(days, 'day') : counted(Math.round(days / 30), 'month');
  return `${gap} ${direction === 'after' ? 'later' : 'earlier'}`;
};

/** Only a show on the same day or the one beside it stands out. */
const gapStamp = ({ inactive, nearest }: Listed): Markup => {
  const words = nearest ? `Plays ${gapWords(nearest)}` : gapLabel(nearest);
  const isNear = nearest && nearest.days <= 1;
  return html`${inactive && stamp('inactive', 'Inactive')} ${isNear ? html`<span data-gap-tone="${gapTone(nearest.days)}">${words}</span>` : html`<span class="muted small">${words}</span>`}`;
};

const figures: [label: string, of: (artist: Listed) => Value][] = [
  ['K.X shows', ({ pastCount }) => pastCount],
  ['Pull', ({ pull }) => pull],
  ['Reliability', ({ reliability }) => known(reliability, '%')],
  ['Morvane listeners', ({ listeners }) => listeners],
];

const artistRow = (artist: Listed): Markup =>
  recordRow({
    title: artist.name,
    href: artist.href,
    line: [from(artist), gapStamp(artist)],
    stamp: html`<span class="roster-figures">${figures.map(
      ([label, of]) => html`<span>${of(artist) ?? '–'} <span class="sr-only">${label}</span></span>`,
    )}</span>`,
    attributes: found(artist),
  });

/** On a phone the columns are named once, and what is no figure goes below. */
const artistRows = (artists: readonly Listed[]): Markup =>
  html`<div class="roster-figures roster-heads" aria-hidden="true">${figures.map(([label]) => html`<span>${label}</span>`)}</div>
    ${recordList(artists.map(artistRow), { className: 'show-roster' })}`;

const artistTable = (artists: readonly Listed[]): Markup =>
  table({
    label: 'Roster artists',
    className: 'show-roster',
    rows: artists,
    row: (artist) => ({ attributes: found(artist) }),
    columns: [
      {
        label: 'Artist',
        cell: (artist) => html`<a href="${artist.href}">${artist.name}</a> <small>${from(artist)}</small>`,
      },
      ...figures.map(([label, cell]) => ({ label, kind: 'number' as const, cell })),
      { label: 'Nearest show', kind: 'stamp', cell: gapStamp },
    ],
  });

const gapFold = ({ id, name, gap }: ShowRosterView['pending'][number], { kit, show }: StaffPlace): Markup =>
  recordFold(
    id,
    [name, gapLabel(gap)],
    kit.form(
      path`/agency/show/${show}/booking-gap`,
      [
        kit.select('status', 'K.X decision', ['approved', 'declined']),
        kit.input('reason', 'Decision reason', '', 'text', true),
      ],
      'Save decision',
      { id, artistId: id, basis: gap.basis, revision: gap.revision },
    ),
  );

export const bandRoster: StaffTool<ShowRosterView> = {
  draw(view, place) {
    const { kit, show } = place;
    const hooks = html`placeholder="Name, genre, or hometown" data-list-filter`;
    return [
      kit.showTop(
        'Band roster',
        dotted(view.title, dayLabel(view.date)),
        kit.pill(path`#/work/show/${show}/sheet/lineup`, 'Show lineup'),
      ),
      view.pending.length > 0 &&
        kit.panel('Short gaps to review', foldList(view.pending.map((one) => gapFold(one, place)))),
      kit.panel('Roster artists', [
        filterBar({
          search: input('find', 'Search roster', '', 'search', hooks),
          filters: kit.select('rosterSort', 'Sort artists', rosterSorts, 'local-pull'),
        }),
        longList(
          isPhone() ? artistRows(sortedArtists(view)) : artistTable(sortedArtists(view)),
          view.artists.length,
          'Show all',
        ),
        emptyLine('No matching artists.', { attributes: html`data-no-match hidden` }),
      ]),
    ];
  },
  mount(section, view, _place, signal) {
    filterList(section, signal, (text, query) => query.split(/\s+/).every((term) => text.includes(term)));
    const choice = section.querySelector('[name=rosterSort]');
    const list = section.querySelector('ul.show-roster, .show-roster tbody');
    if (!(choice instanceof HTMLSelectElement && list)) return;
    const rows = new Map([...list.children].map((row) => [row.getAttribute('data-id'), row]));
    const sort = () => list.append(...sortedArtists(view, choice.value).flatMap(({ id }) => rows.get(id) ?? []));
    choice.addEventListener('change', sort, { signal });
    if (choice.value !== 'local-pull') sort();
  },
  // The decision is the operations desk's own.
  rules: () => [{ when: '*/booking-gap', to: (post) => `/workspace${post.path}` }],
};
