/** Shared pages and their teams: the hub, claims, the team screen and the simple organization pages. */
import { path } from '../../kit/answers.ts';
import { deferredForm } from '../../kit/deferred.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { route } from '../../kit/places.ts';
import type { Action, OpenRoom, Visit } from '../../kit/room.ts';
import type { PageTeams } from './community-page-teams.ts';

/**
 * Merges `pageTeams` into the kit's list of screens, which gives `shell.screen('pageTeams')` its
 * method names and argument types. `PageTeams` is imported as a type, so this leaves no import at
 * run time and the screen code still waits for the dynamic import below.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    pageTeams: PageTeams;
  }
}

/**
 * Each name has two uses: it is the end of the form's marker attribute and the key of its sender.
 * A form with `data-page-edit` is sent by `forms.edit`. `as const` keeps the exact names, from
 * which `PageWrite` is made.
 */
const writes = ['notice', 'invitation', 'positions', 'team', 'edit', 'claim', 'request', 'review'] as const;

export type PageWrite = (typeof writes)[number];

export const openRoom: OpenRoom = (shell) => {
  // A function, so the screen is looked up when a route or listener runs and not while the room is
  // being set up.
  const screen = () => shell.screen('pageTeams');
  // The common part of the routes. Keys written after the spread win, which is how `my-bands`
  // replaces the catalogue 'none' with 'new'.
  const page = { catalogue: 'none', screen: 'pageTeams' } as const;
  const claims = { ...page, draw: (visit: Visit) => screen().call('claims', visit) };
  const request = { ...page, draw: (visit: Visit) => screen().call('request', visit) };
  // The three organization routes have their kind written into the path, so it is fixed here and
  // only the id is read from the address. Unlike `page`, this base sets no catalogue.
  const organization = (kind: string) =>
    ({
      screen: 'pageTeams',
      draw: ({ params }: Visit<{ organization: string }>) => screen().call('organization', kind, params.organization),
    }) as const;

  // Serves two button names. Someone without a user id is sent to sign in and nothing else
  // happens; the others go to the request screen of a known page or to the search.
  const requestAccess: Action = (button) => {
    if (!shell.userId()) return shell.auth('signin');
    const { kind = 'artist', id, fromEditor } = button.dataset;
    // An empty `data-from-editor` still counts, because only a missing attribute gives undefined.
    const editor = fromEditor === undefined ? null : button.closest('form');
    // In an editor the choice is read from the field for that kind, for example
    // `sharedTarget_venue`; elsewhere the button's own `data-id` names the page.
    const chosen = editor ? String(new FormData(editor).get(`sharedTarget_${kind}`) ?? '') : id;
    // Choosing a page does not edit the profile, so leaving needs no question about unsaved changes.
    editor?.querySelectorAll('[data-shared-kinds], [data-shared-section]').forEach(forgetTyping);
    // An empty choice and '__new__' both lead to the search for that kind, since there is no
    // existing page to request.
    shell.go(
      chosen && chosen !== '__new__'
        ? path`#/claims/page?kind=${kind}&id=${chosen}`
        : path`#/claims/search?kind=${kind}`,
    );
  };

  // The deferred forms follow from `writes` by themselves, but `guarded` is a separate list that
  // leaves out 'notice' and 'invitation'. A new kind of form has to be added there by hand if it
  // needs guarding. The senders load with the screen, so a submit waits for `ready()`.
  return {
    name: 'page teams',
    screens: { pageTeams: async () => (await import('./community-page-teams.ts')).createPageTeams(shell) },
    routes: [
      { ...page, path: 'my-bands', catalogue: 'new', draw: (visit) => screen().call('hub', visit) },
      route({ ...page, path: 'team/:kind/:page', draw: (visit) => screen().call('team', visit) }),
      route({ ...organization('vendor'), path: 'organization/vendor/:organization' }),
      route({ ...organization('media_team'), path: 'organization/media_team/:organization' }),
      route({ ...organization('service'), path: 'organization/service/:organization' }),
      { ...claims, path: 'claims' },
      { ...claims, path: 'claims/search' },
      { ...request, path: 'claims/page' },
      { ...request, path: 'claims/new' },
      { ...page, path: 'claims/queue', draw: (visit) => screen().call('queue', visit) },
      route({ ...page, path: 'claims/:claim', draw: ({ params }) => screen().call('receipt', params.claim) }),
    ],
    actions: { 'request-shared': requestAccess, 'request-band': requestAccess },
    forms: writes.map((type) =>
      deferredForm(`form[data-page-${type}]`, async () => (await screen().ready()).forms[type]),
    ),
    guarded: ['claim', 'edit', 'team', 'positions', 'request', 'review'].map((type) => `form[data-page-${type}]`),
    listeners: [
      {
        on: 'submit',
        hook: '[data-page-search], [data-page-filter], [data-page-team-search]',
        stops: true,
        run: (form) => screen().call('search', form as HTMLFormElement),
      },
      { on: 'change', hook: '[data-page-claim]', run: (form) => screen().call('mount', form) },
    ],
  };
};
