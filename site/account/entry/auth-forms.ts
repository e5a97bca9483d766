/** Sends the forms for signing in, signing up and changing passwords. */

import { apiError, mayBeDone, messageOf, statusOf } from '../../kit/answers.ts';
import { type Sending, sending } from '../../kit/forms/form-sender.ts';
import { hasTyping } from '../../kit/forms/typing.ts';
import { fromHere } from '../../kit/page/from-here.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { isAdmitted } from '../../kit/session.ts';
import type { Told } from '../../records/plain-answers.ts';
import type { SignInAnswer } from '../../records/session-records.ts';
import { entryDestination } from './entry-intent.ts';

const paths = { signin: '/login', signup: '/register', forgot: '/forgot' } as const;

interface Sent {
  mode: keyof typeof paths;
  answer: SignInAnswer;
  /** Somebody who signs in from their invite stays on its page and reads what comes next. */
  stays: boolean;
}

/** The field that an error message of the server is about. */
export const accountField = (message: string, form: HTMLFormElement): string | undefined => {
  const has = (name: string) => Boolean(form.elements.namedItem(name));
  const rules: [speaks: RegExp, field: string][] = [
    [/passwords must match/i, 'confirmPassword'],
    [/current password/i, 'currentPassword'],
    ...(has('username') ? [[/username/i, 'username'] as [RegExp, string]] : []),
    [/email cannot|valid email|for this email/i, 'email'],
    [/at least 12|12 characters/i, has('newPassword') ? 'newPassword' : 'password'],
  ];
  const field = rules.find(([speaks]) => speaks.test(message))?.[1];
  return field && has(field) ? field : undefined;
};

/**
 * Sends new passwords. If an answer is lost, the password may have changed anyway. The next attempt is then refused
 * because of the old password or a used link, and the message says what may have happened.
 */
export const passwordSender = () => {
  let mayCount = false;
  return async <Answer>(send: () => Promise<Answer>): Promise<Answer> => {
    try {
      const answer = await send();
      mayCount = false;
      return answer;
    } catch (failure) {
      if (mayBeDone(failure)) mayCount = true;
      else if (mayCount)
        throw apiError(
          `${messageOf(failure)} Your last try may have gone through. If so, your new password already works.`,
          statusOf(failure),
        );
      throw failure;
    }
  };
};

export const authForm = (shell: ScreenHelpers): Sending<unknown> => {
  const { api, state, refresh, render, toast } = shell;
  return sending({
    fieldOf: accountField,
    onConflict: 'kept',
    async send(form, data): Promise<Sent> {
      const mode = form.dataset.mode as Sent['mode'];
      const onInvite = location.hash === '#/signup-invite' && Boolean(state.signupInvite);
      // A copied username often has a blank beside it.
      for (const name of ['username', 'identifier']) if (data.has(name)) data.set(name, String(data.get(name)).trim());
      const invited = onInvite && mode === 'signup' && state.signupInviteState === 'ready';
      const answer = await api<SignInAnswer>(paths[mode], 'POST', {
        ...Object.fromEntries(data),
        returnTo: invited ? '#/account' : location.hash,
        ...(invited && { signupInvite: state.signupInvite }),
      });
      return { mode, answer, stays: onInvite && (mode === 'signin' || invited) };
    },
    async saved({ mode, answer, stays }: Sent, form) {
      if (mode === 'forgot') {
        state.recoveryMessage = answer.message;
        return render();
      }
      if (answer.requiresSignIn) {
        shell.auth('signin');
        return toast(answer.message ?? '');
      }
      form.closest('dialog')?.close();
      // A closed dialog keeps a form that is being sent. The next sign-in would take it for one that is still open.
      form.remove();
      // Signing in was the advice for an expired link, so its message can go. A link that may still work is kept.
      if (!state.failedLink?.token) delete state.failedLink;
      delete state.emailConfirmed;
      // Members who still have to wait see the state of their account. The page they wanted is remembered until they
      // are admitted.
      const onwards = isAdmitted(answer) ? entryDestination(answer) : '#/me';
      const isAgain = answer.user?.id === shell.userId() && !/^#\/(?:join|login)\b/.test(location.hash);
      const destination = stays || isAgain ? location.hash : onwards;
      try {
        await refresh({ session: answer, initialRoute: destination });
      } catch {
        toast('Signed in. Some Community data could not load. Reload the page to try again.');
      }
      if (isAgain) {
        // What was refused because the session had run out can now be sent.
        for (const line of document.querySelectorAll('form .form-error')) line.textContent = '';
        document.dispatchEvent(new Event('kx-signed-in'));
      }
      // If they are typing somewhere, the page stays as it is.
      if (!isAgain || ![...document.forms].some(hasTyping)) shell.go(destination);
    },
  });
};

export const resetForm = ({ api, state, refresh, go, toast }: ScreenHelpers): Sending<unknown> => {
  const sendPassword = passwordSender();
  return sending({
    fieldOf: accountField,
    onConflict: 'kept',
    async send(_, data) {
      const isHere = fromHere();
      return {
        isHere,
        ...(await sendPassword(() =>
          api<Told>('/reset', 'POST', { ...Object.fromEntries(data), token: state.resetToken }),
        )),
      };
    },
    async saved({ isHere, message }) {
      delete state.resetToken;
      state.recoveryMessage = message;
      toast(message);
      try {
        await refresh();
      } finally {
        if (isHere()) go('#/forgot-password');
      }
    },
  });
};

export const adminSetupForm = ({ api, dialog, refresh, go, toast }: ScreenHelpers): Sending<unknown> => ({
  send: (_, data) => api('/admin-setup', 'POST', Object.fromEntries(data)),
  onConflict: 'kept',
  async saved(_, form) {
    form.reset();
    dialog.close();
    toast('Administrator access activated.');
    await refresh();
    go('#/admin');
  },
});
