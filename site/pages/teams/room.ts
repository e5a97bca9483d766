/** Shared pages and their teams: the hub, claims, the team screen and the simple organization pages. */
import { path } from '../../kit/answers.ts';
import { deferredForm } from '../../kit/deferred.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import type { Action, OpenRoom, Route } from '../../kit/room.ts';
import type { PageTeams } from './community-page-teams.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    pageTeams: PageTeams;
  }
}

const writes = ['notice', 'invitation', 'positions', 'team', 'edit', 'claim', 'request', 'review'] as const;

export type PageWrite = (typeof writes)[number];

export const openRoom: OpenRoom = (shell) => {
  const screen = () => shell.screen('pageTeams');
  const route = (at: string, page: keyof PageTeams['pages'], catalogue: Route['catalogue'] = 'none'): Route => ({
    path: at,
    catalogue,
    screen: 'pageTeams',
    draw: async (visit) => (await screen().ready()).pages[page](visit),
  });

  const requestAccess: Action = (button) => {
    if (!shell.userId()) return shell.auth('signin');
    const { kind = 'artist', id, fromEditor } = button.dataset;
    const editor = fromEditor === undefined ? null : button.closest('form');
    const chosen = editor ? String(new FormData(editor).get(`sharedTarget_${kind}`) ?? '') : id;
    // Choosing a page is no edit of the profile, and nobody is asked whether to discard it.
    editor?.querySelectorAll('[data-shared-kinds], [data-shared-section]').forEach(forgetTyping);
    shell.go(
      chosen && chosen !== '__new__'
        ? path`#/claims/page?kind=${kind}&id=${chosen}`
        : path`#/claims/search?kind=${kind}`,
    );
  };

  return {
    name: 'page teams',
    screens: { pageTeams: async () => (await import('./community-page-teams.ts')).createPageTeams(shell) },
    routes: [
      route('my-bands', 'hub', 'new'),
      route('team/:/:', 'team'),
      ...['vendor', 'media_team', 'service'].map((kind) => route(`organization/${kind}/:`, 'organization', 'held')),
      route('claims', 'search'),
      route('claims/search', 'search'),
      route('claims/page', 'request'),
      route('claims/new', 'request'),
      route('claims/queue', 'queue'),
      route('claims/:', 'receipt'),
    ],
    actions: { 'request-shared': requestAccess, 'request-band': requestAccess },
    forms: writes.map((type) =>
      deferredForm(`form[data-page-${type}]`, async () => (await screen().ready()).forms[type]),
    ),
    guarded: ['claim', 'edit', 'team', 'request', 'review'].map((type) => `form[data-page-${type}]`),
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
