/** The scene's own pages. Everybody can read resources and opportunities; replying and editing are for members. */
import { path } from '../../kit/answers.ts';
import { deferredForm } from '../../kit/deferred.ts';
import { readAddress, route } from '../../kit/places.ts';
import type { OpenRoom, Route, Visit } from '../../kit/room.ts';
import type { SceneListingKind } from '../../records/scene-listing-records.ts';
import { roadmapRows } from '../roadmap/roadmap-rows.ts';
import { leadingBack } from '../shared/open-page.ts';
import type { SceneResources } from './scene-resources.ts';

/**
 * Tells the shell which addresses, forms and screen the scene has; the declaration gives
 * shell.screen the type of that screen. The routes turn an address into a call on the screen or
 * into a redirect, and the forms lead to the screen, to the reply sender or to the desk's filter
 * form. The code for the screen, the replies and the filters is imported inside functions, so it
 * loads when one of them runs and not with this room. The roadmap's rows are spread in beside the
 * scene's own.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    sceneResources: SceneResources;
  }
}

/** Visitors can only read the lists and their records. */
const forMembers = [
  'opportunities/manage',
  'opportunities/edit',
  ':kind/:record/respond',
  ':kind/:record/report',
  ':kind/:record/correction',
];

/** Resources are edited at the Admin Desk, so these addresses lead there. */
const moved: Route[] = [
  { path: 'resources/manage', for: 'everyone', draw: (visit) => visit.redirect('#/admin/resources') },
  route({
    path: 'resources/edit/:resource?',
    for: 'everyone',
    // An address without an id leads to the form for a new resource: resources/edit goes to
    // #/admin/resources/new, and resources/edit/r4 to #/admin/resources/r4.
    draw: (visit) => visit.redirect(path`#/admin/resources/${visit.params.resource ?? 'new'}`),
  }),
];

type ListingVisit = Visit<{ record?: string; part?: string }>;

export const openRoom: OpenRoom = (shell) => {
  // A function, because the shell learns of the screen from the object returned below. The screen
  // is asked for when a page is drawn or a form is needed, not while the room opens.
  const screen = () => shell.screen('sceneResources');
  const page = { catalogue: 'none', screen: 'sceneResources' } as const;
  // Passes the record and part on as they are. Both can be missing, and the screen's page method
  // decides whether that means the list, a record or a reply form.
  const listing = (kind: SceneListingKind) =>
    ({ ...page, draw: (visit: ListingVisit) => screen().call('page', kind, visit.params, visit) }) as const;
  // Makes the open twin of a listing row. Both twins have the same path and drawing, but this one
  // is for everyone and turns down the member addresses, which leaves those to the plain row.
  const openListing = (kind: SceneListingKind) =>
    ({
      ...listing(kind),
      for: 'everyone',
      // Compares the whole address with each member pattern. opportunities/x9/respond fits
      // ':kind/:record/respond', so this gives false; opportunities/x9 fits none of them and stays
      // open to everyone. A new member page under these paths needs its pattern in the list above.
      when: ({ segments }: Visit) => !forMembers.some((path) => readAddress(path, segments)),
      failed: leadingBack(`#/${kind}`, `Back to ${kind}`),
    }) as const;
  const roadmap = roadmapRows(shell);
  return {
    name: 'scene',
    screens: {
      ...roadmap.screens,
      sceneResources: async () => (await import('./scene-resources.ts')).createSceneResources(shell),
    },
    routes: [
      route({ ...openListing('resources'), path: 'resources/:record?/:part?' }),
      route({ ...listing('resources'), path: 'resources/:record?/:part?' }),
      route({ ...openListing('opportunities'), path: 'opportunities/:record?/:part?' }),
      route({ ...listing('opportunities'), path: 'opportunities/:record?/:part?' }),
      { ...page, path: 'opportunities/manage', draw: (visit) => screen().call('manage', 'opportunities', visit) },
      route({
        ...page,
        path: 'opportunities/edit/:opportunity?',
        // Without an id in the address the parameter is undefined, and the screen's edit method
        // then falls back to 'new'.
        draw: (visit) => screen().call('edit', 'opportunities', visit.params.opportunity, visit),
      }),
      ...moved,
      ...roadmap.routes,
    ],
    forms: [
      ...roadmap.forms,
      deferredForm('[data-sr-form="filters"]', async () =>
        (await import('../../staff/shared/desk-fields.ts')).filterForm(shell.go),
      ),
      deferredForm('[data-sr-form="resource"], [data-sr-form="opportunity"]', () => screen().call('saveForm')),
      deferredForm('[data-sr-form]', async () => (await import('./reply-page.ts')).replyForm(shell)),
    ],
    guarded: ['[data-sr-form]:not([data-sr-form="filters"])', ...roadmap.guarded],
    steps: roadmap.steps,
  };
};
