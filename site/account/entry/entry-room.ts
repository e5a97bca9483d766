/** The way into the community: the gate, signing up and in, links from e-mails, and invites. */
import { messageOf } from '../../kit/answers.ts';
import { deferredForm } from '../../kit/deferred.ts';
import { html } from '../../kit/markup.ts';
import { route } from '../../kit/places.ts';
import type { FormRow, Gate, OpenRoom, ScreenHelpers, Step } from '../../kit/room.ts';
import { isAdmitted } from '../../kit/session.ts';
import { empty, guest } from '../../kit/small-markup.ts';
import type { SignupInviteState } from '../../records/account-records.ts';
import type { EntryUI } from './entry-gate.ts';
import { ownEntry, rememberEntry } from './entry-intent.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    entry: EntryUI;
  }
  interface State {
    /** A confirmation link that did not work. Its token is kept if it may work later. */
    failedLink?: { token?: string };
    /** A confirmation link worked in a browser where nobody may be signed in. */
    emailConfirmed?: boolean;
    /** From a link to reset a password. */
    resetToken?: string;
    /** The server's last message about resetting a password. */
    recoveryMessage?: string | undefined;
    /** The token of the invite that was opened, and its state. */
    signupInvite?: string;
    signupInviteState?: SignupInviteState;
  }
}

const gate = ({ state, screen }: ScreenHelpers): Gate => ({
  place: 10,
  page: 'entry',
  ask({ page, redirect }) {
    // The message about a confirmation link is shown above the public shows, but not on the page of a show that is
    // opened from there.
    const stands = page === 'account' || (state.failedLink && page !== 'event');
    if (isAdmitted(state.session) && !stands) return undefined;
    // The address belonged to a member who has left, so the next one is not taken there.
    return history.state?.left ? redirect('#/me') : screen('entry').call('gate');
  },
  failed: (failure) =>
    empty(
      'Community Unavailable',
      messageOf(failure),
      html`<button type="button" class="pill" data-action="page-retry">Try again</button>`,
    ),
});

const forms = (shell: ScreenHelpers): FormRow[] => {
  const auth = () => import('./auth-forms.ts');
  const entry = () => import('./entry-forms.ts');
  return [
    deferredForm('#auth-form', async () => (await auth()).authForm(shell)),
    deferredForm('#reset-form', async () => (await auth()).resetForm(shell)),
    deferredForm('#admin-setup-form', async () => (await auth()).adminSetupForm(shell)),
    deferredForm('[data-entry-form="email"]', async () => (await entry()).emailForm(shell)),
    deferredForm('[data-entry-form="preparation"]', async () => (await entry()).preparationForm(shell)),
    deferredForm('[data-entry-form="onboarding"]', async () => (await entry()).onboardingChoices(shell)),
  ];
};

const steps = (shell: ScreenHelpers): Step[] => [
  {
    at: 'opened',
    name: 'mail links',
    run: async ({ query }) => {
      if (query.has('verify') || query.has('reset'))
        await (await import('./mail-links.ts')).openMailLinks(shell, query);
    },
  },
  {
    at: 'session',
    name: 'admission',
    run({ session }) {
      ownEntry(session);
      const entry = shell.screen('entry');
      if (session.user && !isAdmitted(session)) void entry.call('awaitAdmission', true);
      else entry.current()?.awaitAdmission(false);
    },
  },
  {
    at: 'signIn',
    name: 'sign in',
    async run(mode) {
      rememberEntry();
      if (mode === 'forgot') {
        shell.dialog.close();
        return shell.go('#/forgot-password');
      }
      (await import('./auth-dialog.ts')).openAuthDialog(shell, mode);
    },
  },
  {
    at: 'departing',
    name: 'sign in',
    run({ from, to }) {
      if (/^#\/(?:join|login)$/.test(to)) rememberEntry(from);
    },
  },
  {
    at: 'drawn',
    place: 10,
    name: 'sign in',
    run({ visit: { page, actor } }) {
      if (page !== 'signup-invite') delete shell.state.signupInvite;
      if (!/^(?:forgot|reset)-password$/.test(page)) delete shell.state.recoveryMessage;
      const mode = page === 'join' ? 'signup' : page === 'login' && 'signin';
      // Without a connection nobody can sign in. The page behind the dialog says so.
      if (mode && navigator.onLine && !shell.dialog.open && (!actor || shell.admitted())) shell.auth(mode);
    },
  },
];

export const openEntryRoom: OpenRoom = (shell) => {
  const { screen } = shell;
  const invite = () => import('./signup-invite-entry.ts');
  return {
    name: 'entry',
    screens: { entry: async () => (await import('./entry-gate.ts')).createEntryUI(shell) },
    gates: [gate(shell)],
    routes: [
      ...['forgot-password', 'reset-password', 'account-help'].map((page) => ({
        path: page,
        for: 'everyone' as const,
        quiet: true,
        draw: () => screen('entry').call('recovery', page),
      })),
      route({
        path: 'signup-invite/:token?',
        for: 'everyone',
        page: 'entry',
        draw: async (visit) => (await invite()).inviteEntry(shell, visit),
      }),
      { path: 'join', catalogue: 'none', draw: guest },
      { path: 'login', catalogue: 'none', draw: ({ redirect }) => redirect('#/shows') },
    ],
    forms: forms(shell),
    actions: {
      'admin-setup': async () => shell.modal((await import('./auth-dialog.ts')).adminSetupDialog),
      'signup-invite-associate': async (button) => (await invite()).associateInvite(shell, button),
      'signup-invite-signout': async (button) => (await invite()).switchAccount(shell, button),
    },
    listeners: [
      {
        on: 'click',
        hook: '[data-entry-action]',
        stops: true,
        run: (button) => screen('entry').call('act', button as HTMLButtonElement),
      },
    ],
    steps: steps(shell),
    guarded: ['[data-entry-form="preparation"]'],
  };
};
