/** Which page an address of promotion stands for, what it reads, and whether it is read again. */
import { type Api, apiError, path } from '../../kit/answers.ts';
import type { Markup, Value } from '../../kit/markup.ts';
import { daysOfMonth } from '../../kit/parts/month-grid.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { localToday } from '../../kit/time/scene-clock.ts';
import { type DeskPage, granted, withQueryOf } from '../../operations/shared/live-desk.ts';
import type * as Records from '../../records/promotion-records.ts';

const root = '/workspace/marketing';

/** The page's code is fetched beside its answer. */
const reading = <View, Code>(
  api: Api,
  route: string,
  code: Promise<Code>,
  draw: (code: Code, view: View) => Value,
): DeskPage<View> => {
  let loaded: Code;
  return {
    async load() {
      const [view, module] = await Promise.all([api<View>(route), code]);
      loaded = module;
      return view;
    },
    draw: (view) => draw(loaded, view),
  };
};

const overview = (api: Api, { query }: Visit): DeskPage<Records.PromoIndexView> => {
  const asked = new URLSearchParams(query);
  const month =
    (query.get('view') ?? 'calendar') === 'calendar' ? (query.get('month') ?? localToday().slice(0, 7)) : undefined;
  if (month !== undefined) {
    if (!/^\d{4}-(?:0[1-9]|1[0-2])$/.test(month))
      return { load: () => Promise.reject(apiError('Choose a valid calendar month.', 400)), draw: () => '' };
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

export interface Place {
  /** The server path of the page, without its query. */
  route: string;
  page: DeskPage<unknown>;
}

export const placeOf = (shell: ScreenHelpers, visit: Visit): Place => {
  const { api } = shell;
  const [, , kind, id = '', part, partId] = visit.segments;
  const { hash } = visit;
  const at = <View>(route: string, page: (route: string) => DeskPage<View>, live = false): Place => ({
    route: root + route,
    page: {
      ...page(live ? root + route : withQueryOf(visit, root + route)),
      ...(live && { every: 4000 }),
    } as DeskPage<unknown>,
  });

  if (kind === 'show' && id && part === 'item') {
    const member = { id: shell.userId(), name: shell.state.session.profile?.display_name || 'Your account' };
    const page = (route: string): DeskPage<Records.PromoItemView> => ({
      ...reading(api, route, import('./item-page.ts'), (code, view: Records.PromoItemView) =>
        code.itemPage(view, member),
      ),
      rights: ({ item }) => (item ? granted(item) : []),
    });
    return at(path`/show/${id}/item/${partId || 'new'}`, page, true);
  }
  if (kind === 'show' && id && part === 'attribution')
    return at(path`/show/${id}/attribution`, (route) =>
      reading(api, route, import('./show-page.ts'), (code, view: Records.ReferralReport) => code.reportPage(view, id)),
    );
  if (kind === 'show' && id) {
    let release: Markup | undefined;
    const page = (route: string): DeskPage<Records.PromoShowView> => ({
      ...reading(api, route, import('./show-page.ts'), (code, view: Records.PromoShowView) =>
        code.showPage(view, shell.userId(), release),
      ),
      rights: granted,
      async beside({ rights, event }) {
        release = rights.edit
          ? await shell.screen('operationsDesk').call('inlineWork', event.id, 'release')
          : undefined;
      },
    });
    return at(path`/show/${id}`, page, true);
  }
  if (kind === 'artist' && id && part === 'pack' && partId)
    return at(
      path`/artist/${id}/pack/${partId}`,
      (route) =>
        reading(api, route, import('./kit-pages.ts'), (code, view: Records.ArtistKit) => code.kitPage(view, id)),
      true,
    );
  if (kind === 'artist' && id)
    return at(path`/artist/${id}`, (route) =>
      reading(api, route, import('./kit-pages.ts'), (code, view: Records.ArtistKits) => code.kitList(view, hash)),
    );
  if (kind === 'editorial' && id)
    return at(
      path`/editorial/${id}`,
      (route) =>
        reading(api, route, import('./story-pages.ts'), (code, view: Records.StoryDraft) => code.storyEditor(view)),
      true,
    );
  if (kind === 'editorial')
    return at('/editorial', (route) =>
      reading(api, route, import('./story-pages.ts'), (code, view: Records.StoryList) => code.storyList(view, hash)),
    );
  return at('', () => overview(api, visit));
};
