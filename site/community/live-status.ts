/** The presence poll: who is online, and the member's live counts. */
import { type Api, statusOf } from '../kit/answers.ts';
import type { Session } from '../records/session-records.ts';

/** Any part of it may be missing; whether a field is there matters as much as its value. */
export type PresenceResult = Record<string, unknown>;

const period = 30_000;

interface LiveStatusOptions {
  api: Api;
  getSession(): Session;
  onUpdate(result: PresenceResult): void;
}

export const createLiveStatus = ({ api, getSession, onUpdate }: LiveStatusOptions) => {
  let started = false;
  let running = false;
  let busy = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** Writes only hold a poll back: whoever works without a pause is present too. */
  let due = 0;
  /** Changes whenever an answer under way must no longer count. */
  let epoch = 0;
  /** Staff and Crew HQ writes under way. */
  let writes = 0;

  const schedule = (): void => {
    clearTimeout(timer);
    if (running && !writes && !document.hidden) timer = setTimeout(poll, Math.max(0, due - performance.now()));
  };

  const ask = async (): Promise<PresenceResult> => {
    if (!getSession().user) return api('/presence');
    try {
      return await api('/presence', 'POST', {});
    } catch (failure) {
      // The session ended on the server: ask as a visitor does.
      if (statusOf(failure) === 401) return api('/presence');
      throw failure;
    }
  };

  const poll = async (): Promise<void> => {
    if (!running || writes || document.hidden) return;
    if (busy) return schedule();
    busy = true;
    due = performance.now() + period;
    const mine = epoch;
    const result = await ask().catch(() => ({ online: null }));
    if (running && epoch === mine) onUpdate(result);
    busy = false;
    schedule();
  };

  const seen = (): void => {
    clearTimeout(timer);
    if (!document.hidden) void poll();
  };
  const left = (): void => {
    running = false;
    clearTimeout(timer);
  };
  const shown = (): void => {
    running = true;
    void poll();
  };

  return {
    start(): void {
      if (!started) {
        started = true;
        document.addEventListener('visibilitychange', seen);
        addEventListener('pagehide', left);
        addEventListener('pageshow', shown);
      }
      running = true;
      void poll();
    },
    stop(): void {
      epoch++;
      started = false;
      left();
      document.removeEventListener('visibilitychange', seen);
      removeEventListener('pagehide', left);
      removeEventListener('pageshow', shown);
    },
    /** A staff or Crew HQ write begins: no answer worked out before its end may overwrite what it brings. */
    beginUpdate(): () => void {
      epoch++;
      writes++;
      clearTimeout(timer);
      let open = true;
      return () => {
        if (!open) return;
        open = false;
        writes--;
        epoch++;
        schedule();
      };
    },
  };
};
