/** The gate between a visitor and the community: what it shows, and what its buttons do. */

import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { sendForm, unrefreshedMessage } from '../../kit/forms/form-sender.ts';
import { formSaved, hasTyping } from '../../kit/forms/typing.ts';
import type { Markup } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { isAdmitted } from '../../kit/session.ts';
import { type Poller, poll } from '../../kit/sync/poller.ts';
import type { Decision, DecisionList, EntryShow, EntryShows, EntryStatus } from '../../records/account-records.ts';
import type { Told } from '../../records/plain-answers.ts';
import type { Session } from '../../records/session-records.ts';
import { preparationForm } from './entry-forms.ts';
import { entryDestination, rememberEntry } from './entry-intent.ts';
import { entryKind, gatePage, onboardingForm, recoveryPage, resendLabel } from './entry-pages.ts';
import { retryConfirmation } from './mail-links.ts';

/** Counts down the seconds on the buttons that send another confirmation e-mail. */
const countDown = (): void => {
  for (const button of document.querySelectorAll<HTMLButtonElement>('[data-entry-cooldown]')) {
    const left = Number(button.dataset.entryCooldown) - 1;
    if (left < 0) continue;
    button.dataset.entryCooldown = String(left);
    button.textContent = resendLabel(left);
    button.disabled = left > 0;
  }
};

export const createEntryUI = (shell: ScreenHelpers) => {
  const { api, state } = shell;
  let shows: EntryShow[] | undefined;
  /** When another confirmation e-mail can be requested, by the clock of the page. */
  const readyAt = new WeakMap<EntryStatus, number>();
  let waiting: Poller | undefined;

  setInterval(countDown, 1000);

  const secondsLeft = (entry?: EntryStatus): number => {
    if (!entry) return 0;
    const ready = readyAt.get(entry) ?? performance.now() + (entry.retryAfter ?? 0) * 1000;
    readyAt.set(entry, ready);
    return Math.max(0, Math.ceil((ready - performance.now()) / 1000));
  };

  const loadShows = async (): Promise<readonly EntryShow[] | undefined> => {
    try {
      shows ??= (await api<EntryShows>('/entry/shows')).shows;
    } catch {
      // The gate is shown without the shows, and loads them again the next time.
    }
    return shows;
  };

  const loadDecision = async (): Promise<Decision | 'failed' | undefined> => {
    if (!state.session.user || entryKind(state.session) !== 'restricted') return undefined;
    try {
      return (await api<DecisionList>('/entry/moderation')).items[0];
    } catch {
      return 'failed';
    }
  };

  const enter = async (session?: Session): Promise<void> => {
    const destination = entryDestination(session ?? state.session);
    // If something fails to load here, the page that needs it reports that.
    if (session) await shell.refresh({ session, initialRoute: destination }).catch(() => {});
    for (const form of document.querySelectorAll('[data-entry-form]')) formSaved(form);
    shell.go(destination);
  };

  /** Asks for the state of the account. Members who have been admitted go to the page they wanted. */
  const lookAgain = async (draw: () => Promise<unknown> = shell.render): Promise<void> => {
    delete state.failedLink;
    await shell.refresh();
    if (shell.admitted()) await enter();
    else await draw();
  };

  /**
   * Call it after an accepted request. If the page cannot be drawn again, a toast says that the request itself was
   * saved.
   */
  const done = async (message?: string): Promise<void> => {
    if (message) shell.toast(message);
    await lookAgain(() => drawAfterWrite(shell)).catch(() => shell.toast(unrefreshedMessage));
  };

  const actions: Record<string, () => Promise<unknown>> = {
    'retry-link': () => retryConfirmation(shell),
    status: () => lookAgain(),
    async continue() {
      delete state.failedLink;
      await enter();
    },
    async resend() {
      await done((await api<Told>('/verification', 'POST', {})).message);
    },
    async resubmit() {
      const form = document.querySelector<HTMLFormElement>('[data-entry-form="preparation"]');
      if (form && hasTyping(form) && !(await sendForm(form, preparationForm(shell), shell))) return;
      await api('/entry/resubmit', 'POST', {});
      await done();
    },
    async skip() {
      await api('/entry/onboarding', 'POST', {});
      await done();
    },
  };

  const takeNews = async (session: Session): Promise<void> => {
    if (session === state.session) return;
    if (isAdmitted(session)) {
      await enter(session);
      return shell.toast('Your account has been accepted. Welcome in.');
    }
    const changed = entryKind(session) !== entryKind(state.session);
    await shell.refresh({ session });
    if (changed) await shell.render();
  };

  return {
    async gate(): Promise<Markup> {
      rememberEntry();
      const [listed, decision] = await Promise.all([loadShows(), loadDecision()]);
      const { session, failedLink, emailConfirmed = false } = state;
      return gatePage({
        session,
        confirmed: emailConfirmed && !session.user,
        link: failedLink && { retry: Boolean(failedLink.token) },
        wait: secondsLeft(session.entry),
        shows: listed,
        decision,
      });
    },

    recovery: (kind: string): Markup =>
      recoveryPage(kind, {
        message: state.recoveryMessage,
        reset: Boolean(state.resetToken),
      }),

    onboarding: (): Markup => onboardingForm(state.session.entry),

    /** Does what a button of the gate is for. */
    act: (button: HTMLButtonElement): Promise<unknown> =>
      whileDisabled([button], async () => actions[button.dataset.entryAction ?? '']?.()),

    /** Asks every 20 seconds whether a waiting member has been admitted. */
    awaitAdmission(awaits: boolean): void {
      if (!awaits) {
        waiting?.stop();
        waiting = undefined;
        return;
      }
      waiting ??= poll<Session>({
        every: 20_000,
        async load() {
          const asked = state.session;
          const session = await api<Session>('/session');
          // Somebody has signed in or out meanwhile, so this answer is about another session.
          return state.session === asked ? session : state.session;
        },
        busy: () => shell.dialog.open,
        // Polling continues after any error, so that a waiting member is never forgotten.
        ends: () => false,
        apply: takeNews,
      });
    },
  };
};

export type EntryUI = ReturnType<typeof createEntryUI>;
