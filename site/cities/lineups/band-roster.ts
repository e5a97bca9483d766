/** The roster for one show, searched and sorted on the page, and short gaps that need a decision. */
import { compareRoster, gapLabel, gapTone, rosterSorts } from '../../booking/shared/roster-sort.ts';
import { path } from '../../kit/answers.ts';
import { decisionField } from '../../kit/forms/decisions.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { joinedBy } from '../../kit/parts/extras.ts';
import {
  dotted,
  emptyLine,
  filterBar,
  foldList,
  linkButton,
  panel,
  recordList,
  recordRow,
  stamp,
} from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { ShowRosterView } from '../../records/show-queue-records.ts';
import { filterList } from '../shared/list-filter.ts';
import { recordFold } from '../shared/record-folds.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../shared/staff-tool.ts';

/**
 * Draws a show's roster with a form for each pending gap, then searches and sorts the drawn rows
 * without another request. `sortedArtists` gives the order both for the first drawing and for
 * later sorting; its `map` makes a new array, so the view keeps its own order. It also renames two
 * fields: `local` becomes the flag from `localBand`, and the listener figure moves to `listeners`.
 * Rows are found again by their `data-id`, so `mount` needs the rows that `draw` made.
 */
const sortedArtists = ({ artists }: ShowRosterView, sort?: string) =>
  artists
    .map(({ localBand, local, ...artist }) => ({ ...artist, local: localBand, listeners: local }))
    .sort((one, other) => compareRoster(one, other, sort));

/**
 * The test is for null or undefined, so a real zero is kept: 0 with " pull" reads "0 pull", while
 * an unknown figure is left out.
 */
const known = (figure: number | undefined, words: string) => figure != null && `${figure}${words}`;

/**
 * `data-id` lets the sorting find this row again, and `data-match` holds the text that the search
 * looks through. The figures are not part of that text.
 */
const artistRow = (artist: ReturnType<typeof sortedArtists>[number]): Markup => {
  const { id, name, href, hometown, genres, inactive, nearest } = artist;
  const figures = dotted(
    `${artist.pastCount} K.X shows`,
    known(artist.pull, ' pull'),
    known(artist.reliability, '% reliability'),
    known(artist.listeners, ' Morvane listeners'),
  );
  return recordRow({
    title: name,
    href,
    line: joinedBy(html`<br>`, [dotted(hometown, ...genres), figures]),
    stamp: html`${inactive && stamp('inactive', 'Inactive')} <span data-gap-tone="${gapTone(nearest?.days)}">${gapLabel(nearest)}</span>`,
    attributes: html`data-id="${id}" data-match="${[name, hometown, ...genres].join(' ')}"`,
  });
};

/**
 * The artist, `basis` and `revision` are sent with the decision, so it refers to the gap as it was
 * drawn. The reason is required.
 */
const gapFold = ({ id, name, gap }: ShowRosterView['pending'][number], { show }: StaffPlace): Markup =>
  recordFold(
    id,
    [name, gapLabel(gap)],
    kit.form(
      path`/agency/show/${show}/booking-gap`,
      [
        decisionField('status', 'K.X decision', { approved: 'Approved', declined: 'Declined' }),
        kit.input('reason', 'Decision reason', '', 'text', true),
      ],
      'Save decision',
      { artistId: id, basis: gap.basis, revision: gap.revision },
    ),
  );

export const bandRoster: StaffTool<ShowRosterView> = {
  draw(view, place) {
    const { show } = place;
    const hooks = html`placeholder="Name, genre, or hometown" data-list-filter`;
    return [
      kit.showTop(
        'Band roster',
        dotted(view.title, dayLabel(view.date)),
        linkButton(path`#/work/show/${show}/sheet/lineup`, 'Show lineup'),
      ),
      view.pending.length > 0 &&
        panel('Short gaps to review', foldList(view.pending.map((one) => gapFold(one, place)))),
      panel('Roster artists', [
        filterBar({
          search: input('find', 'Search roster', '', 'search', hooks),
          filters: kit.select('rosterSort', 'Sort artists', rosterSorts, 'local-pull'),
        }),
        recordList(sortedArtists(view).map(artistRow), { className: 'show-roster' }),
        emptyLine('No matching artists.', { attributes: html`data-no-match hidden` }),
      ]),
    ];
  },
  mount(section, view, _place, signal) {
    // Each word must occur somewhere in the row's text, in any order, so a genre and a town can be
    // combined. An empty query splits into one empty word, which matches every row.
    filterList(section, signal, (text, query) => query.split(/\s+/).every((term) => text.includes(term)));
    const choice = section.querySelector('[name=rosterSort]');
    const list = section.querySelector('.show-roster');
    // Without the select or the list there is nothing to sort, but the search above is already
    // connected.
    if (!(choice instanceof HTMLSelectElement && list)) return;
    // The existing rows are kept by artist ID, so that sorting needs no redraw.
    const rows = new Map([...list.children].map((row) => [row.getAttribute('data-id'), row]));
    // Appending an element that is already in the list moves it. The rows thus keep their state,
    // including whether the search has hidden them, and an ID without a row is skipped.
    const sort = () => list.append(...sortedArtists(view, choice.value).flatMap(({ id }) => rows.get(id) ?? []));
    choice.addEventListener('change', sort, { signal });
    // The rows were drawn without a named sort, and the select was drawn at `local-pull`. If it
    // already has another value by now, the list must be put in that order, as no change event
    // will follow.
    if (choice.value !== 'local-pull') sort();
  },
  // This decision is sent to the operations desk's own path.
  rules: () => [{ when: '*/booking-gap', to: (post) => `/workspace${post.path}` }],
};
