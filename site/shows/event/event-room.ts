/** The pages and forms of single shows, for members and visitors: a part of the shows room. */

import { path } from '../../kit/answers.ts';
import { deferredForm } from '../../kit/deferred.ts';
import { readAddress, route } from '../../kit/places.ts';
import type { OpenRoom, Route, ScreenHelpers, Step } from '../../kit/room.ts';
import type { PageIdentity } from '../../records/page-team-records.ts';
import type { Successor } from '../../records/show-answers.ts';
import type { EventUI } from './community-event.ts';
import type { EventEditor } from './community-event-editor.ts';
import type { GuestPages } from './guest-pages.ts';

/**
 * These keys are merged into the kit's `Screens` type, so `screen('event').call(...)` is checked
 * against the methods of the type given here. They have to match the keys of `screens` in
 * `openRoom`, which builds the objects; a screen added in one place needs its entry in the other.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    event: EventUI;
    eventEditor: EventEditor;
    guestPages: GuestPages;
  }
}

/**
 * Looks the screen up inside each `draw`, through `guests()`, so building the list of routes does
 * not touch it. The path `event/:show` also occurs in `openRoom`, where it draws the `event`
 * screen; here `for: 'guests'` sets the visitors' version apart.
 */
const guestRoutes = ({ loadCatalog, screen }: ScreenHelpers): Route[] => {
  const guests = () => screen('guestPages');
  // `as const` keeps the literal types: without it `'guests'` and `'none'` would widen to `string`
  // once spread into a route.
  const guestPage = {
    for: 'guests',
    catalogue: 'none',
    screen: 'guestPages',
  } as const;
  return [
    route({ ...guestPage, path: 'event/:show', draw: ({ params }) => guests().call('show', params.show) }),
    route({
      ...guestPage,
      path: 'band/:band',
      // The address says `band`, but the kind sent to the server is `artist`. The step for merged
      // bands and the scene packs make the same translation.
      draw: ({ params }) => guests().call('scenePage', 'artist', params.band),
    }),
    route({
      ...guestPage,
      path: 'venue/:venue',
      draw: ({ params }) => guests().call('scenePage', 'venue', params.venue),
    }),
    route({
      ...guestPage,
      path: 'organization/promoter/:promoter',
      draw: ({ params }) => guests().call('scenePage', 'promoter', params.promoter),
    }),
    route({
      path: 'scene-packs/:pack?',
      for: 'everyone',
      catalogue: 'none',
      // With no pack in the address `params.pack` is undefined, and `packs` then asks for the
      // whole list.
      async draw({ params, fresh }) {
        // The page shows whom the member follows, so it needs the catalogue.
        await fresh(loadCatalog());
        return guests().call('packs', params.pack);
      },
    }),
  ];
};

/** Matches the addresses of a band's or a venue's pages, up to its id. */
const bandOrVenue = /^(#\/(band|venue)(?:-edit|-workspace|-photos)?\/)([^/?]+)/;

/**
 * Each step returns undefined when it has nothing to offer. The two `missing` steps yield a new
 * address, the `placing` step yields true once it has put the focus.
 */
const steps = ({ api }: ScreenHelpers): Step[] => [
  {
    at: 'missing',
    name: 'merged shows',
    // Show pages carry the id in their path; for other pages the crew code works it out, and is
    // imported only then. Without an id or a signed-in actor no request is made, and a failed
    // request counts as no destination.
    async run(visit) {
      const isShow = visit.page === 'event' || visit.page === 'event-edit';
      const show = isShow
        ? readAddress(':page/:show', visit.segments)?.places.show
        : (await import('../../crew/shared/crew-pages.ts')).showRouteId(visit, visit.query);
      if (!show || !visit.actor) return undefined;
      const route = path`/workspace/duplicate-shows/destination?show=${show}`;
      const answer = await api<Successor>(route).catch(() => undefined);
      return answer?.destination;
    },
  },
  {
    at: 'missing',
    name: 'merged bands and venues',
    // For `#/band-edit/old?x=1` the pattern gives `#/band-edit/`, `band` and `old`. If the server
    // names `new` as the kept page, the result is `#/band-edit/new?x=1`: the sort of page and the
    // rest of the address survive.
    async run({ hash, actor }) {
      const [, before, kind, id] = bandOrVenue.exec(hash) ?? [];
      if (!id || !actor) return undefined;
      // The id comes straight from the hash and is still encoded, so it goes into a plain
      // template; the `path` tag would encode it a second time.
      const route = `/page-identity/${kind === 'venue' ? kind : 'artist'}/${id}`;
      const kept = (await api<PageIdentity>(route).catch(() => undefined))?.page.id;
      // Encoding makes the kept id comparable with the one in the hash, so a page that was not
      // merged is not sent to its own address. It also turns `$` into `%24`, which `replace` could
      // otherwise read as a pattern.
      const now = kept && encodeURIComponent(kept);
      return now && now !== id ? hash.replace(bandOrVenue, `${before}${now}`) : undefined;
    },
  },
  {
    // Other pages can link to a field that is still empty in a listing.
    at: 'placing',
    place: 30,
    name: 'show editor field',
    // `#/event-edit/s1/lineup` gives the part `lineup` and so the subtitle field. An address
    // without a part gives an empty string, which names no field, and the step leaves the page
    // alone.
    run({ root, to, scroll }) {
      const part = /^#\/event-edit\/[^/?]+\/([^/?]+)/.exec(to)?.[1] ?? '';
      const names: Record<string, string> = {
        lineup: '[name=subtitle]',
        // A long list of venues is hidden behind a search field, which then gets the focus.
        'date-venue': '.crew-picker:has([name=venueId]) [data-crew-query], [name=venueId]:not([hidden])',
      };
      const field = names[part] && root.querySelector<HTMLElement>(names[part]);
      if (!field) return undefined;
      // Focus comes last because the browser brings a focused field into view; a later scroll
      // could move the page away from it.
      scroll();
      field.focus();
      return true;
    },
  },
];

export const openRoom: OpenRoom = (shell) => {
  const { loadCatalog, screen } = shell;
  // Three hooks share this import. The module is fetched at the first call and reused by the later
  // ones.
  const corrections = () => import('./show-corrections.ts');
  return {
    name: 'one show',
    screens: {
      event: async () => (await import('./community-event.ts')).createEventPage(shell),
      eventEditor: async () => (await import('./community-event-editor.ts')).createEventEditor(shell),
      guestPages: async () => (await import('./guest-pages.ts')).createGuestPages(shell),
    },
    routes: [
      route({
        path: 'event/:show',
        catalogue: 'none',
        screen: 'event',
        // The show and the catalogue are requested side by side, but `markup` waits for both. If
        // either fails, nothing is drawn here and the error goes to the caller.
        async draw({ params, fresh }) {
          const [view] = await fresh(Promise.all([screen('event').call('page', params.show), loadCatalog()]));
          return screen('event').call('markup', view);
        },
      }),
      route({
        path: 'event-edit/:show',
        catalogue: 'new',
        screen: 'eventEditor',
        draw: ({ params }) => screen('eventEditor').call('page', params.show),
      }),
      ...guestRoutes(shell),
    ],
    forms: [
      deferredForm('#event-edit-form', async () => (await screen('eventEditor').ready()).form),
      deferredForm('[data-ev-correction]', async () => (await import('./event-correction.ts')).correctionForm(shell)),
      deferredForm('[data-show-correction]', async () => (await corrections()).guestCorrectionForm(shell)),
      deferredForm('[data-correction-review]', async () => (await corrections()).correctionReviewForm(shell)),
    ],
    guarded: ['#event-edit-form', '[data-ev-correction]', '[data-show-correction]'],
    listeners: [
      {
        on: 'click',
        hook: '.ev-page [data-ev-action]',
        stops: true,
        run: (element) => screen('event').call('act', element),
      },
      {
        on: 'click',
        hook: '[data-check-receipt]',
        run: async (button) => (await corrections()).checkReceipt(shell, button as HTMLButtonElement),
      },
      {
        on: 'change',
        hook: '#event-edit-form [name=flyerFile]',
        run: (input) => screen('eventEditor').call('previewFlyer', input as HTMLInputElement),
      },
      {
        on: 'change',
        place: 20,
        hook: '#event-edit-form',
        // The hook is the whole form, so `target` tells which field was changed. `current()` may
        // yield no editor, and the change is then ignored.
        run: (form, { target }) =>
          screen('eventEditor')
            .current()
            ?.changed(form as HTMLFormElement, target),
      },
    ],
    steps: steps(shell),
  };
};
