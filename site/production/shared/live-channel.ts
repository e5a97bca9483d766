/**
 * The live channel of a show: polls its saved state, reports which field the member is in, and shows who else is there.
 */

import { type Api, isRefusal, path, statusOf } from '../../kit/answers.ts';
import { built } from '../../kit/markup.ts';
import { setText } from '../../kit/page/set-text.ts';
import { actionBar, button } from '../../kit/parts.ts';
import { poll } from '../../kit/sync/poller.ts';
import { whileAwaited } from '../../kit/sync/writes.ts';
import type { LiveField, LiveSchedule, PresenceReport, ShowLiveUpdate } from '../../records/live-records.ts';

export interface ShowLiveOptions<State> {
  root: Element;
  api: Api;
  /** Identifies the show and the member. */
  id: string;
  user: string;
  signal: AbortSignal;
  /**
   * Gets every answer. The saved state is only sent once: keep it if it cannot be shown now, or call `forget` later.
   */
  update(answer: ShowLiveUpdate<State>): void;
  /** Runs when the connection works again. */
  retry?(): void;
  accessChanged?(): void;
  /** Opens the forms that `accessChanged` has locked, once the member has signed in again. */
  unlock?(): void;
  scope?: '' | 'schedule';
  visible?(): boolean;
}

export interface ShowLiveChannel {
  /** Reports that the member's focus moved. Both are empty when it left all fields. */
  announce(phase: string, field: string): void;
  refresh(): void;
  /** Polls now, for the whole state. */
  forget(): void;
}

const heartbeat = 8500;
const settling = 120;
const typingPause = 2000;
const accessChanged = 'Show access changed';

export const connectShowSheet = <State = LiveSchedule>(options: ShowLiveOptions<State>): ShowLiveChannel => {
  const { root, api, id, user, signal, scope = '' } = options;
  const address = path`/workspace/shows/${id}/live`;
  const hook = scope === 'schedule' ? 'data-ros' : 'data-live';
  const tab = crypto.randomUUID();
  let token = '';
  let forgettings = 0;
  let isDown = false;
  let isStopped = false;

  const isAway = () => !navigator.onLine || options.visible?.() === false;

  const paintPeople = (text: string, hasCompany = false): void => {
    const line = root.querySelector(`[${hook}-people]`);
    line?.toggleAttribute('data-company', hasCompany);
    setText(line, text);
  };
  const paint = (state: 'live' | 'offline', text: string): void => {
    const status = root.querySelector<HTMLElement>(scope === 'schedule' ? '[data-ros-live]' : '[data-live-status]');
    if (status && status.dataset.state !== state) status.dataset.state = state;
    setText(status, text);
  };

  const goDown = (): void => {
    if (isStopped) return;
    isDown = true;
    paint('offline', 'Reconnecting · drafts kept in this tab');
  };

  const askToSignIn = () => void whileAwaited(() => document.dispatchEvent(new Event('kx-sign-in-needed')));
  const signIn = built(actionBar(button('Sign in'), { status: accessChanged })).firstElementChild as HTMLElement;
  signIn.querySelector('button')?.addEventListener('click', askToSignIn);

  let typedAt = 0;
  /** A lost session locks the page only once the member stops typing, or the rest of their sentence would be lost. */
  const endsAccess = (failure: unknown): boolean =>
    isRefusal(failure) && (statusOf(failure) !== 401 || Date.now() - typedAt > typingPause);

  const loseAccess = (failure: unknown): void => {
    if (isStopped || signal.aborted) return;
    isStopped = true;
    poller.stop();
    paint('offline', accessChanged);
    paintPeople('');
    options.accessChanged?.();
    if (statusOf(failure) !== 401 || !options.unlock) return;
    // Nobody can press anything in locked forms, so the sign-in opens by itself, and again with a button of its own.
    root.append(signIn);
    askToSignIn();
  };

  /* ---- Presence ---- */

  let focus: LiveField = { phase: '', field: '' };
  let reported: { focus: LiveField; at: number } | undefined;
  let isReporting = false;
  let settled: ReturnType<typeof setTimeout> | undefined;

  const send = (report: PresenceReport) => api(address, 'POST', report, undefined, 'leave' in report);
  const leave = () => void send({ tab, leave: true }).catch(() => {});

  const report = async (force: boolean, join = false): Promise<void> => {
    if (signal.aborted || isStopped || isReporting || document.hidden || isAway()) return;
    if (!force && reported?.focus === focus && Date.now() - reported.at < heartbeat) return;
    const sent = focus;
    isReporting = true;
    try {
      await send({ tab, ...sent, ...(join && { join }) });
      reported = { focus: sent, at: Date.now() };
    } catch (failure) {
      if (endsAccess(failure)) loseAccess(failure);
    }
    isReporting = false;
    if (signal.aborted) leave();
    else if (reported && focus !== sent) void report(true);
  };

  /* ---- Polling ---- */

  let answers = 0;
  const listen = () =>
    poll({
      every: 1000,
      longest: 7500,
      paused: isAway,
      load: async () => ({
        since: forgettings,
        answer: await api<ShowLiveUpdate<State>>(
          `${address}?${new URLSearchParams({ token, ...(scope && { scope }) })}`,
        ),
      }),
      // Makes every answer count as new: thanks to the token they are small, and the page needs each of them.
      compare: () => answers++,
      apply({ since, answer }) {
        const others = new Map(answer.presence.filter(({ id }) => id !== user).map(({ id, name }) => [id, name]));
        const hasCompany = others.size > 0;
        paintPeople(hasCompany ? `${[...others.values()].join(', ')} here` : 'Only you here', hasCompany);
        options.update(answer);
        if (since === forgettings) token = answer.token;
        paint('live', 'Live');
        const wasDown = isDown;
        isDown = false;
        if (wasDown) options.retry?.();
        void report(false);
      },
      failed: goDown,
      ends: endsAccess,
      ended: loseAccess,
    });
  let poller = listen();

  const reopen = (): void => {
    if (!isStopped) return;
    isStopped = false;
    token = '';
    signIn.remove();
    poller = listen();
    options.unlock?.();
    void poller.now();
  };

  // Somebody who types elsewhere on the page is not interrupted either. Only typing in the sign-in itself does not
  // count.
  document.addEventListener(
    'input',
    ({ target }) => {
      if (!(target as Element).closest('#auth-form')) typedAt = Date.now();
    },
    { signal },
  );
  addEventListener('offline', goDown, { signal });
  document.addEventListener('kx-signed-in', reopen, { signal });
  document.addEventListener('visibilitychange', () => void report(true), { signal });
  signal.addEventListener('abort', () => {
    poller.stop();
    clearTimeout(settled);
    if (reported && !isReporting && !isStopped) leave();
  });

  if (signal.aborted) poller.stop();
  else if (!navigator.onLine) goDown();
  void report(true, true);
  void poller.now();

  return {
    announce(phase, field) {
      if (phase === focus.phase && field === focus.field) return;
      focus = { phase, field };
      clearTimeout(settled);
      settled = setTimeout(() => void report(true), settling);
    },
    refresh: () => void poller.now(),
    forget() {
      token = '';
      forgettings++;
      void poller.now();
    },
  };
};
