/**
 * The offline copy of one cue sheet: the server's last version, and the updates made since, shown as if they were
 * applied. Another tab may use the same copy, so it is read from the device before every step.
 */
import { path } from '../../kit/answers.ts';
import { writeQueue } from '../../kit/sync/write-queue.ts';
import { stampNow } from '../../kit/time/scene-clock.ts';
import type { CueInput, CueSheetView, CueUpdate } from '../../records/cue-records.ts';
import { withCurrentCues } from '../shared/current-cues.ts';
import { cueCopies, type OfflineCueCopy, sweepOfflineCues } from './cue-copies.ts';

const applied = (sheet: CueSheetView, { action, key, step, at }: CueUpdate): CueSheetView => ({
  ...sheet,
  checklist: sheet.checklist.map((check) =>
    check.key === key ? { ...check, done: action === 'done', revision: check.revision + 1 } : check,
  ),
  cues: sheet.cues.map((cue) => {
    if (key || cue.index !== Number(step)) return cue;
    return action === 'start' ? { ...cue, status: 'running', startedAt: at } : { ...cue, status: 'done' };
  }),
});

/** Names and live counts are not kept on a device. */
const trimmed = (sheet: CueSheetView): CueSheetView => ({
  ...sheet,
  delay: null,
  door: null,
  running: null,
  next: null,
  cues: sheet.cues.map(({ owner, ...cue }) => cue),
});

/** Returns the cue's present status. Throws if the sheet has changed so that the form no longer applies. */
const expectedBy = (sheet: CueSheetView, { action, key, step, revision }: CueInput): CueUpdate['expected'] => {
  if (key) {
    if (sheet.checklist.find((check) => check.key === key)?.revision === Number(revision)) return '';
    throw new Error('This check already changed. Use the current action.');
  }
  const cue = sheet.running ?? sheet.next;
  const isCurrent = action === (sheet.running ? 'finish' : 'start') && Number(revision) === sheet.revision;
  if (isCurrent && cue?.index === Number(step)) return cue.status;
  throw new Error('This cue already changed. Use the current action.');
};

/** Without a member, nothing is stored. */
const keeping = (user: string, showId: string) => {
  const key = path`${user}:${showId}`;
  let unstored: OfflineCueCopy | undefined;
  if (user) sweepOfflineCues();
  return {
    held: (): OfflineCueCopy | undefined => (user ? cueCopies.get(key) : unstored),
    keep(copy?: OfflineCueCopy): void {
      if (!user) unstored = copy;
      else if (copy) cueCopies.set(key, copy);
      else cueCopies.remove(key);
    },
  };
};

export const loadOfflineCue = (user: string, showId: string) => {
  const { held, keep } = keeping(user, showId);
  const queue = writeQueue<CueUpdate>({
    keyOf: ({ operationId }) => operationId,
    limit: 100,
    full: 'Reconnect before saving more offline updates.',
    refused: 'blocks',
    store: {
      read() {
        const { queue = [], blocked } = held() ?? {};
        return queue.map((update, place) => (blocked && !place ? { ...update, error: blocked } : update));
      },
      write(items) {
        const copy = held();
        if (copy) keep({ ...copy, queue: items.map(({ error, ...update }) => update), blocked: items[0]?.error ?? '' });
      },
    },
  });

  const pending = (): number => queue.items().length;
  const blocked = (): string => queue.items()[0]?.error ?? '';

  const view = (): CueSheetView | null => {
    const copy = held();
    return copy ? withCurrentCues(copy.queue.reduce(applied, copy.snapshot)) : null;
  };

  const refresh = (sheet: CueSheetView): void => {
    if (pending()) return;
    keep(sheet.live && sheet.cues ? { snapshot: trimmed(sheet), queue: [], at: Date.now(), blocked: '' } : undefined);
  };

  /** Moves the update from the queue to the snapshot in one write, unless another tab has already done that. */
  const accepted = (update: CueUpdate): void => {
    const copy = held();
    if (copy?.queue[0]?.operationId !== update.operationId) return;
    keep({ ...copy, snapshot: applied(copy.snapshot, update), queue: copy.queue.slice(1), blocked: '' });
  };

  return {
    pending,
    blocked,
    view,
    refresh,
    hasQueue: (): boolean => pending() > 0,
    discard: (): void => keep(),

    /** The name of the cue or check that the refused update was about. */
    conflict(): string {
      const { snapshot, queue: [update] = [] } = held() ?? {};
      if (!update || !blocked()) return '';
      if (update.key) return snapshot?.checklist.find(({ key }) => key === update.key)?.label ?? 'Role check';
      return snapshot?.cues.find(({ index }) => index === Number(update.step))?.activity ?? 'Cue update';
    },

    enqueue(input: CueInput): void {
      const sheet = view();
      if (!sheet || blocked()) throw new Error('Review the previous offline update first.');
      queue.add({
        ...input,
        expected: expectedBy(sheet, input),
        date: sheet.date,
        basis: sheet.revision,
        operationId: crypto.randomUUID(),
        at: stampNow(),
      });
    },

    async flush(post: (update: CueUpdate) => Promise<unknown>, get: () => Promise<CueSheetView>): Promise<void> {
      const hasRun = await queue.flush({ send: post, accepted });
      if (hasRun && held() && !pending()) await get().then(refresh, () => {});
    },

    skip(): void {
      const [first] = queue.items();
      if (first?.error) queue.remove(first.operationId);
    },
  };
};

export type OfflineCue = ReturnType<typeof loadOfflineCue>;
