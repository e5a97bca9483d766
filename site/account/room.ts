/** The account room: the way into the community, and everything that belongs to one person in it. */
import { messageOf } from '../kit/answers.ts';
import { deferredForm } from '../kit/form-sender.ts';
import { html } from '../kit/markup.ts';
import type { Gate, OpenRoom, ScreenHelpers, Step } from '../kit/room.ts';
import { isAdmitted } from '../kit/session.ts';
import { empty, guest } from '../kit/small-markup.ts';
import type { SignupInviteState } from './account-records.ts';
import type { EntryUI } from './entry-gate.ts';
import { rememberEntry } from './entry-intent.ts';

declare module '../kit/room.ts' {
  interface Screens {
    entry: EntryUI;
  }
  interface State {
    /** A confirmation link that was not accepted; with its token while it may work later. */
    failedLink?: { token?: string };
    /** From the link of a password reset. */
    resetToken?: string;
    /** What the server last said about getting an account back. */
    recoveryMessage?: string | undefined;
    signupInvite?: string;
    signupInviteState?: SignupInviteState;
  }
}

const entryGate = ({ state, screen }: ScreenHelpers): Gate => ({
  place: 10,
  page: 'entry',
  ask: ({ page }) =>
    isAdmitted(state.s) && !state.failedLink && page !== 'account' ? undefined : screen('entry').call('gate'),
  failed: (failure) =>
    empty(
      'Community Unavailable',
      messageOf(failure),
      html`<button type="button" class="pill" data-action="page-retry">Try again</button>`,
    ),
});

const entrySteps = (shell: ScreenHelpers): Step[] => [
  {
    at: 'opened',
    place: 10,
    name: 'mail links',
    run: async ({ query }) => {
      if (query.has('verify') || query.has('reset'))
        await (await import('./mail-links.ts')).openMailLinks(shell, query);
    },
  },
  {
    at: 'session',
    place: 10,
    name: 'admission',
    run({ session }) {
      const entry = shell.screen('entry');
      if (session.user && !isAdmitted(session)) void entry.call('awaitAdmission', true);
      else entry.current()?.awaitAdmission(false);
    },
  },
  {
    at: 'signIn',
    place: 10,
    name: 'sign in',
    async run(mode) {
      rememberEntry();
      if (mode === 'forgot') {
        shell.dialog.close();
        return shell.go('#/forgot-password');
      }
      shell.modal((await import('./auth-dialog.ts')).authDialog(mode));
    },
  },
  {
    at: 'drawn',
    place: 10,
    name: 'sign in',
    run({ visit: { page, actor } }) {
      const mode = { join: 'signup', login: 'signin' }[page] as 'signup' | 'signin' | undefined;
      if (mode && !shell.dialog.open && (!actor || shell.admitted())) shell.auth(mode);
    },
  },
];

export const openAccountRoom: OpenRoom = (shell) => {
  const { screen } = shell;
  return {
    name: 'account',
    screens: {
      entry: async () => (await import('./entry-gate.ts')).createEntryUI(shell),
    },
    gates: [entryGate(shell)],
    routes: [
      ...['forgot-password', 'reset-password', 'account-help'].map((page) => ({
        path: page,
        for: 'everyone' as const,
        quiet: true,
        draw: () => screen('entry').call('recovery', page),
      })),
      { path: 'join', catalogue: 'none', draw: () => guest() },
      { path: 'login', draw: ({ redirect }) => redirect('#/shows') },
    ],
    forms: [
      deferredForm('#auth-form', async () => (await import('./auth-forms.ts')).authForm(shell)),
      deferredForm('#reset-form', async () => (await import('./auth-forms.ts')).resetForm(shell)),
      deferredForm('#admin-setup-form', async () => (await import('./auth-forms.ts')).adminSetupForm(shell)),
      deferredForm('[data-entry-form="email"]', async () => (await import('./entry-forms.ts')).emailForm(shell)),
      deferredForm('[data-entry-form="preparation"]', async () =>
        (await import('./entry-forms.ts')).preparationForm(shell),
      ),
      deferredForm('[data-entry-form="onboarding"]', async () =>
        (await import('./entry-forms.ts')).onboardingChoices(shell),
      ),
    ],
    listeners: [
      {
        on: 'click',
        place: 10,
        hook: '[data-entry-action]',
        stops: true,
        run: (button) => screen('entry').call('act', button as HTMLButtonElement),
      },
    ],
    steps: entrySteps(shell),
    guarded: ['[data-entry-form="preparation"]'],
  };
};
