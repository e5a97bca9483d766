/** The account room: everything that belongs to one person. */
import { deferredForm } from '../kit/deferred.ts';
import { route } from '../kit/places.ts';
import type { Listener, OpenRoom, ScreenHelpers } from '../kit/room.ts';
import type { SignupInvitesUI } from './entry/signup-invites.ts';
import type { ShowJournal } from './journal/show-journal.ts';
import type { ConnectionsUI } from './profile/connections.ts';
import type { MyPage } from './profile/my-page.ts';

/**
 * Gives `screen('journal')` and the others their types, by merging into the shared interface. Only
 * types are imported for it, so the code of these screens is not loaded with the room.
 */
declare module '../kit/room.ts' {
  interface Screens {
    connections: ConnectionsUI;
    signupInvites: SignupInvitesUI;
    journal: ShowJournal;
    myPage: MyPage;
  }
}

/**
 * Each listener asks for its screen when the event happens, not when the list is built. Opening
 * the room therefore doesn't call on the journal or the invitations.
 */
const listeners = ({ screen, dialog }: ScreenHelpers): Listener[] => [
  {
    on: 'change',
    hook: '#journal-filter select',
    run: (choice) => screen('journal').call('filter', choice as HTMLSelectElement),
  },
  {
    on: 'change',
    hook: '.journal [data-show-memory]',
    run: (form) => screen('journal').call('tellSharing', form as HTMLFormElement),
  },
  {
    on: 'click',
    hook: '[data-signup-invite]',
    stops: true,
    run: (opener) => screen('signupInvites').call('open', opener),
  },
  { on: 'click', hook: '[data-connection-link]', run: () => dialog.close() },
  { on: 'toggle', hook: '[data-approval-notice]', run: () => screen('myPage').call('approvalSeen') },
];

export const openRoom: OpenRoom = (shell) => {
  const { screen, state } = shell;
  // Two actions share this. Only the button is passed on, so the button itself has to tell
  // `decide` what was pressed and about whom.
  const decide = (button: HTMLElement) => screen('connections').call('decide', button as HTMLButtonElement);
  return {
    name: 'account',
    screens: {
      // The module is imported when the screen is first needed, and the shell is handed to its
      // factory. The three below follow the same pattern.
      connections: async () => (await import('./profile/connections.ts')).createConnectionsUI(shell),
      signupInvites: async () => (await import('./entry/signup-invites.ts')).createSignupInvitesUI(shell),
      journal: async () => (await import('./journal/show-journal.ts')).createShowJournal(shell),
      myPage: async () => (await import('./profile/my-page.ts')).createMyPage(shell),
    },
    routes: [
      {
        path: 'me',
        catalogue: 'none',
        screen: 'myPage',
        // The catalogue is passed on as a promise that is still running, so the page can draw
        // before it arrives. Start it before the first `await`, or the two loads would follow each
        // other.
        async draw() {
          // The catalogue loads at the same time as the code of the screen.
          const catalog = shell.loadCatalog();
          // An error is reported later, when the screen waits for the catalogue.
          catalog.catch(() => {});
          // A session without an entry counts as not done, so the onboarding is fetched then too.
          // Once it is done, the request is saved and the page gets no `setup` key at all.
          const setup = state.session.entry?.onboarding?.done
            ? {}
            : { setup: await screen('entry').call('onboarding') };
          return screen('myPage').call('myPage', { ...setup, catalog });
        },
      },
      { path: 'journal', screen: 'journal', draw: () => screen('journal').call('render') },
      route({
        path: 'work/signup-invites/:show?',
        catalogue: 'none',
        // The show is optional in the path. Without it the page is called with undefined.
        draw: ({ params }) => screen('signupInvites').call('page', params.show),
      }),
    ],
    forms: [
      deferredForm('[data-show-memory]', async () => (await import('./journal/memory-form.ts')).memoryWriter(shell)),
      {
        form: '#connections-search',
        staysUnsaved: true,
        send: (_, data) => screen('connections').call('show', undefined, String(data.get('q'))),
      },
    ],
    actions: {
      connections: (button) => screen('connections').call('open', button as HTMLButtonElement),
      'follow-request': decide,
      'remove-follower': decide,
    },
    listeners: listeners(shell),
    steps: [
      {
        at: 'answered',
        place: 10,
        name: 'follow counts',
        // Runs after answers from the server, but only one about following matters, and only while
        // a dialog is open to show the counts. If there is no current connections screen, nothing
        // is recounted. `void` lets the step end without waiting for the recount.
        run({ route }) {
          if (route === '/follow' && shell.dialog.open) void screen('connections').current()?.recount();
        },
      },
    ],
    guarded: ['[data-show-memory]'],
  };
};
