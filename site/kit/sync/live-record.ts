/**
 * A record that others change while it is on the page. This is the course of it without a page around it: it is
 * polled, pauses for writes, and says how it stands. `live-page.ts` puts it on a page.
 */
import { isRefusal } from '../answers.ts';
import { poll } from './poller.ts';
import { isWriting } from './writes.ts';

export type Standing =
  /** The page shows the newest record; `taken` when it does because the person asked for it. */
  | { at: 'current' | 'taken' }
  /** A newer record waits to be taken; `outdated` when a write was refused over it. */
  | { at: 'newer' | 'outdated' }
  | { at: 'down' | 'ended'; failure: unknown };

export interface Living<Record> {
  every: number;
  shown: Record;
  load(): Promise<Record>;
  /** A version or a token. Otherwise the whole answer is compared, but for the ages in it. */
  compare?(record: Record): unknown;
  /** Puts a newer record on the page; `false` when that failed. */
  draw(record: Record): unknown;
  /** News is `offered` always, or `drawn` at once while nobody types. */
  news?: 'offered' | 'drawn';
  /** What the reader may do by a record. When one of these is lost, the page is drawn again without asking. */
  rights?(record: Record): readonly string[];
  /** Whether a failure ends it; by default a refusal (401, 403, 404) does. */
  ends?(failure: unknown): boolean;
}

interface LiveRecordOptions {
  isEdited(): boolean;
  /** The page has been left. */
  isGone(): boolean;
  /** Called before a record is drawn that has taken a right away. */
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
      // A write carries the revision of what is seen, so the record is held only once it is drawn.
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
    /** The record that the page shows: writes carry its revision. */
    get record(): Record {
      return held;
    },
    /** Asks now. */
    check: poller.now,
    /** Draws the newest record, whatever is being typed. */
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
     * A write met a conflict: the newest record is offered, whatever its version says. A conflict may be about something
     * else; then the record is as it was, and the answer `false`.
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
    /** Asks what is new after such a write; unless the answer is the record that is shown, it is offered as news. */
    async recheck(): Promise<void> {
      waiting = { at: 'newer' };
      settle();
      await poller.now();
    },
    /** The screen has drawn this record itself, as from the answer of a write. */
    shown(record: Record): void {
      held = record;
      waiting = undefined;
      poller.shown(record);
      settle();
    },
    stop,
  };
};
