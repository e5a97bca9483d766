/**
 * A record that other people may change while it is on the page. It is polled, except during writes, and its state is
 * reported. This file knows nothing of pages: `live-page.ts` connects the two.
 */
import { isRefusal } from '../answers.ts';
import { poll } from './poller.ts';
import { isWriting } from './writes.ts';

export type Standing =
  /** The page shows the newest record. `taken` means that the person asked for it. */
  | { at: 'current' | 'taken' }
  /** There is a newer record. `outdated` means that a write was refused because of it. */
  | { at: 'newer' | 'outdated' }
  | { at: 'down' | 'ended'; failure: unknown };

export interface Living<Record> {
  every: number;
  shown: Record;
  load(): Promise<Record>;
  /**
   * A version or token that changes with the record. Without it, whole answers are compared, except for the ages in
   * them.
   */
  compare?(record: Record): unknown;
  /** Puts a newer record on the page. Returns `false` when that failed. */
  draw(record: Record): unknown;
  /**
   * `offered`: people are always asked before a newer record is shown. `drawn`: it is shown at once, unless somebody is
   * typing.
   */
  news?: 'offered' | 'drawn';
  /**
   * What the reader may do with a record. When they lose one of these rights, the page is drawn again without asking.
   */
  rights?(record: Record): readonly string[];
  /** Whether a failure ends the polling. By default, the answers 401, 403 and 404 do. */
  ends?(failure: unknown): boolean;
}

interface LiveRecordOptions {
  isEdited(): boolean;
  /** Whether the reader has left the page. */
  isGone(): boolean;
  /** Called before the page shows a record that takes a right away. */
  rightLost(): void;
  show(standing: Standing): void;
}

const ageless = (record: unknown): string =>
  JSON.stringify(record, (key, value) => (key === 'ageSeconds' ? undefined : value));

export const liveRecord = <Record>(living: Living<Record>, options: LiveRecordOptions) => {
  const { compare = ageless, rights = () => [], ends = isRefusal } = living;
  let held = living.shown;
  let waiting: Standing | undefined;
  let rest: Standing = { at: 'current' };
  let stopped = false;

  const show = (standing: Standing) => !stopped && options.show(standing);
  const settle = () => show(waiting ?? rest);
  const losesRight = (next: Record) => rights(held).some((right) => !rights(next).includes(right));

  const stop = (): void => {
    stopped = true;
    poller.stop();
  };
  const fail = (failure: unknown): void => {
    if (!ends(failure)) return void show({ at: 'down', failure });
    show({ at: 'ended', failure });
    stop();
  };

  const poller = poll<Record>({
    every: living.every,
    shown: held,
    load: living.load,
    compare: (record) => [compare(record), rights(record)],
    paused() {
      if (options.isGone()) stop();
      return stopped || isWriting();
    },
    busy: (record) => !losesRight(record) && (living.news !== 'drawn' || options.isEdited()),
    async apply(record) {
      if (options.isGone()) return stop();
      if (losesRight(record)) options.rightLost();
      // Writes carry the version of the record that is visible, so the new record only counts once it is drawn.
      if ((await living.draw(record)) === false) throw new Error('The page could not be drawn again.');
      held = record;
      waiting = undefined;
      rest = { at: 'current' };
      settle();
    },
    offer() {
      waiting ??= { at: 'newer' };
      settle();
    },
    unchanged() {
      if (waiting?.at === 'newer') waiting = undefined;
      settle();
    },
    recovered: settle,
    ends,
    failed: fail,
    ended: fail,
  });

  return {
    /** The record that the page shows. Writes carry its version. */
    get record(): Record {
      return held;
    },
    /** Polls at once. */
    check: poller.now,
    /** Shows the newest record, even when somebody is typing. */
    async take(): Promise<void> {
      try {
        await poller.renew();
        rest = { at: 'taken' };
        settle();
      } catch (failure) {
        fail(failure);
      }
    },
    /**
     * Called after a write met a conflict: offers the newest record, even if its version is the same. Returns `false`
     * when the record has not changed at all, as the conflict was then about something else.
     */
    async outdated(): Promise<boolean> {
      const isSame = await living.load().then(
        (record) => ageless(record) === ageless(held),
        () => false,
      );
      if (isSame) return false;
      waiting = { at: 'outdated' };
      settle();
      return true;
    },
    /** For a press after a conflict: loads the record, and offers it if it differs from the one on the page. */
    async recheck(): Promise<void> {
      waiting = { at: 'newer' };
      settle();
      await poller.now();
    },
    /** Called when the screen has drawn a record itself, as from the answer to a write. */
    shown(record: Record): void {
      held = record;
      waiting = undefined;
      poller.shown(record);
      settle();
    },
    stop,
  };
};
