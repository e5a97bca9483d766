/** The frame of Security & care, its list of shows, and the layout of its forms. */
import { path } from '../../kit/answers.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import { searchBar } from '../../kit/parts/search-bar.ts';
import { tryAgain } from '../../kit/parts/try-again.ts';
import { deskHead, dotted, formFrame, linkButton, recordList, recordRow, tabs, workSpace } from '../../kit/parts.ts';
import { pathOf } from '../../kit/return-links.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { SafetyShowList } from '../../records/safety-records.ts';
import { timeLabel } from '../shared/desk-words.ts';

/** `sheetOf` is the show whose sheet a manager can open from here. */
export const safetySpace = (body: Value, sheetOf = ''): Markup => {
  // The path without its query is compared, so the tab stays current during a search. On a show's
  // page, such as `#/work/safety/show/other`, the path is longer and the tab is a way back to the
  // list. An empty `sheetOf` leaves out the third tab.
  const ways = [
    { href: '#/work/home', label: 'My work' },
    { href: '#/work/safety', label: 'Security shifts', current: pathOf(location.hash) === '#/work/safety' },
    ...(sheetOf ? [{ href: path`#/work/show/${sheetOf}/sheet`, label: 'Show Sheet' }] : []),
  ];
  // The screen looks for `data-safety` around its live part when it is mounted. Without this
  // attribute it would neither follow the typing nor poll for updates.
  return workSpace([tabs('Security work', ways, { level: 2, attributes: html`data-specialist-nav` }), body], {
    attributes: html`data-safety`,
  });
};

/**
 * Serves the list and a show's page alike. The tabs stay in place, so there is a way on from a
 * failure, but without the sheet, as no show is passed.
 */
export const failedPage = (failure: unknown): Markup =>
  safetySpace([deskHead({ title: 'Security & care' }), tryAgain(failure, html`data-safety-retry`)]);

/**
 * `q` fills the search field again, so the words that led to these results stay visible. Each
 * shift adds its call, end and place to the line of its show; a show without shifts has just its
 * date and venue. The attribute `data-safety-filter` is the hook by which the room handles the
 * search.
 */
export const showList = ({ q, items, page, hasMore }: SafetyShowList, hash: string): Markup =>
  safetySpace([
    deskHead({
      title: 'Security & care',
      line: 'Confirmed security shifts and shows u lead. A qualification alone does not grant show access.',
    }),
    searchBar({
      attributes: html`data-safety-filter`,
      search: input('q', 'Search assigned shows', q, 'search'),
      apply: 'Search',
    }),
    recordList(
      items.map(({ title, date, venue, href, shifts }) =>
        recordRow({
          title,
          line: [
            dayLabel(date),
            venue,
            ...shifts.map(({ call, out, location }) => dotted(`Call ${timeLabel(call)} – ${timeLabel(out)}`, location)),
          ],
          actions: linkButton(href, 'Open brief & handoff', { small: true }),
        }),
      ),
      { empty: 'No matching assigned shows. Clear search or ask staffing to confirm your assignment.' },
    ),
    pager({ hash, page, more: hasMore }),
  ]);

/** `key` distinguishes the form from others of its show; `attributes` identify its record. */
export const safetyForm = (
  action: string,
  key: string,
  body: Value,
  buttons: Value,
  attributes?: Markup,
  below?: Value,
): Markup =>
  formFrame({
    body,
    actions: buttons,
    below,
    attributes: html`data-safety-action="${action}" data-key="${key}" ${attributes}`,
  });
