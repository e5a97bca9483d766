/** The pages of promotion, with the data that each loads, and whether it polls. */
import { type Api, apiError, path } from '../../kit/answers.ts';
import type { Markup, Value } from '../../kit/markup.ts';
import { daysOfMonth } from '../../kit/parts/month-grid.ts';
import { type WayBack, withQuery } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { localToday } from '../../kit/time/scene-clock.ts';
import { type DeskPage, granted } from '../../operations/shared/live-desk.ts';
import type * as Records from '../../records/promotion-records.ts';
import { backToArtists, backToWork } from '../shared/ways-back.ts';
import { backToKits, backToPromotion, backToStories } from './marketing-markup.ts';

/**
 * Pairs each promotion address with a server path and a page description that says how to load,
 * draw and poll it. Each exported place function goes through `placeAt`, which adds the root, the
 * query and the way back. Most get their loading from `reading`, which joins the server's answer
 * with the page's code, imported on demand. `load` has to finish before `draw`, because `draw`
 * uses the module that `load` stored.
 */
const root = '/workspace/marketing';

/** Loads the page's code and data in parallel. */
const reading = <View, Code>(
  api: Api,
  route: string,
  code: Promise<Code>,
  draw: (code: Code, view: View) => Value,
): DeskPage<View> => {
  // `draw` is synchronous and cannot wait for the import, so `load` leaves the module here for it.
  let loaded: Code;
  return {
    async load() {
      // The import has already begun when `reading` is called. Later loads wait for the same
      // promise, so polling repeats only the request. If either part fails, the load fails.
      const [view, module] = await Promise.all([api<View>(route), code]);
      loaded = module;
      return view;
    },
    draw: (view) => draw(loaded, view),
  };
};

const overview = (api: Api, { query }: Visit): DeskPage<Records.PromoIndexView> => {
  const asked = new URLSearchParams(query);
  // Without a `view` the calendar is meant, with the month of the address or today's: 2024-05-17
  // gives 2024-05. Any other view leaves `month` undefined, and its query goes to the server as it
  // is.
  const month =
    (query.get('view') ?? 'calendar') === 'calendar' ? (query.get('month') ?? localToday().slice(0, 7)) : undefined;
  if (month !== undefined) {
    // A month such as 2024-13 stops here, before `daysOfMonth` sees it. The error is a rejected
    // load, not a throw, so it arrives the way a failed request does.
    if (!/^\d{4}-(?:0[1-9]|1[0-2])$/.test(month))
      return { load: () => Promise.reject(apiError('Choose a valid calendar month.', 400)), draw: () => '' };
    // For 2024-02 the start is 2024-02-01, and the end is the last entry of `daysOfMonth`. The
    // values go into the copy `asked`, so the `query` that the page is drawn with stays as it is
    // in the address.
    for (const [name, value] of Object.entries({
      view: 'calendar',
      start: `${month}-01`,
      end: daysOfMonth(month).at(-1),
    }))
      asked.set(name, value ?? '');
  }
  return reading(api, `${root}?${asked}`, import('./overview-page.ts'), (code, view) =>
    code.overviewPage(view, query, month),
  );
};

/**
 * What marketing.ts needs to show a page and to send its forms.
 */
export interface Place {
  /** The server path of the page, without its query. */
  route: string;
  page: DeskPage<unknown>;
}

interface PlaceOptions {
  /** Polls while the page is open. */
  live?: boolean;
  /** The link back if the page cannot be loaded. */
  back?: WayBack;
}

/**
 * A live page is read without the address's query; the others pass it on, which their paging and
 * filters need. `route` never has a query, because the forms append parts such as `/changes` to
 * it. `every` and `back` are spread after the page and override its own.
 */
const placeAt = <View>(
  visit: Visit,
  route: string,
  page: (route: string) => DeskPage<View>,
  { live, back = backToPromotion }: PlaceOptions = {},
): Place => ({
  route: root + route,
  page: {
    ...page(live ? root + route : withQuery(root + route, visit.query)),
    ...(live && { every: 4000 }),
    back: () => back,
  } as DeskPage<unknown>,
});

/**
 * Ignores the path that `placeAt` offers, because `overview` builds its own query with the
 * calendar's range.
 */
export const overviewPlace = ({ api }: ScreenHelpers, visit: Visit): Place =>
  placeAt(visit, '', () => overview(api, visit), { back: backToWork });

export const showPlace = (shell: ScreenHelpers, visit: Visit<{ show: string }>): Place => {
  // Shared by `beside`, which fills it, and `draw`, which reads it. It is undefined until then.
  let release: Markup | undefined;
  const page = (route: string): DeskPage<Records.PromoShowView> => ({
    ...reading(shell.api, route, import('./show-page.ts'), (code, view: Records.PromoShowView) =>
      code.showPage(view, visit.params.show, shell.userId(), release),
    ),
    rights: granted,
    // Set on each call, so the release panel goes away again when the right to edit is lost.
    async beside({ rights }) {
      release = rights.edit
        ? await shell.screen('operationsDesk').call('inlineWork', visit.params.show, 'release')
        : undefined;
    },
  });
  return placeAt(visit, path`/show/${visit.params.show}`, page, { live: true });
};

export const itemPlace = (shell: ScreenHelpers, visit: Visit<{ show: string; item?: string }>): Place => {
  // Without an item the path ends in `/item/new`, the ending by which `finish` recognises a new
  // record.
  const { show, item = 'new' } = visit.params;
  const member = { id: shell.userId(), name: shell.state.session.profile?.display_name || 'Your account' };
  const page = (route: string): DeskPage<Records.PromoItemView> => ({
    ...reading(shell.api, route, import('./item-page.ts'), (code, view: Records.PromoItemView) =>
      code.itemPage(view, show, member),
    ),
    // A new item has no record to take rights from, so the list is empty.
    rights: ({ item }) => (item ? granted(item) : []),
  });
  return placeAt(visit, path`/show/${show}/item/${item}`, page, { live: true });
};

/**
 * Not live: the report is not polled, and the address's query goes along with the request.
 */
export const attributionPlace = ({ api }: ScreenHelpers, visit: Visit<{ show: string }>): Place => {
  const { show } = visit.params;
  return placeAt(visit, path`/show/${show}/attribution`, (route) =>
    reading(api, route, import('./show-page.ts'), (code, view: Records.ReferralReport) => code.reportPage(view, show)),
  );
};

/**
 * Not live, so the query of the address, with its page number, reaches the server.
 */
export const bandPlace = ({ api }: ScreenHelpers, visit: Visit<{ band: string }>): Place =>
  placeAt(
    visit,
    path`/artist/${visit.params.band}`,
    (route) =>
      reading(api, route, import('./kit-pages.ts'), (code, view: Records.ArtistKits) =>
        code.kitList(view, visit.params.band, visit.hash),
      ),
    { back: backToArtists },
  );

/**
 * The band goes to `kitPage` and to the way back, so a kit that cannot be loaded still leads to
 * the band's list.
 */
export const packPlace = ({ api }: ScreenHelpers, visit: Visit<{ band: string; pack: string }>): Place => {
  const { band, pack } = visit.params;
  const page = (route: string) =>
    reading(api, route, import('./kit-pages.ts'), (code, view: Records.ArtistKit) => code.kitPage(view, band));
  return placeAt(visit, path`/artist/${band}/pack/${pack}`, page, { live: true, back: backToKits(band) });
};

export const storiesPlace = ({ api }: ScreenHelpers, visit: Visit): Place =>
  placeAt(visit, '/editorial', (route) =>
    reading(api, route, import('./story-pages.ts'), (code, view: Records.StoryList) =>
      code.storyList(view, visit.hash),
    ),
  );

/**
 * Polled like the other pages for a single record, while the list of stories is not.
 */
export const storyPlace = ({ api }: ScreenHelpers, visit: Visit<{ story: string }>): Place => {
  const page = (route: string) =>
    reading(api, route, import('./story-pages.ts'), (code, view: Records.StoryDraft) => code.storyEditor(view));
  return placeAt(visit, path`/editorial/${visit.params.story}`, page, { live: true, back: backToStories });
};
