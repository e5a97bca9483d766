/** Polls who is online, and the live counts of the member. */
import { type Api, statusOf } from '../kit/answers.ts';
import type { Session } from '../records/session-records.ts';

/** Any part may be missing, and a missing field does not mean the same as an empty one. */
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
  /**
   * When the next poll must happen at the latest. Writes postpone polls, but somebody who writes without a break is
   * online too.
   */
  let due = 0;
  /** Changes whenever the answer to a running request no longer counts. */
  let epoch = 0;
  /** How many writes of the staff or Crew HQ are running. */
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
      // The session has ended on the server, so this asks as a visitor.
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
    /**
     * Called when a write of the staff or Crew HQ begins. Answers from before its end are dropped, as they could
     * overwrite its result.
     */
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
