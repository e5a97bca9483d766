/**
 * Entries that found neither a connection nor an open device copy. They go by themselves once the line is back, also
 * after a reload. Only a code is never written to the device: whoever showed one waits in this tab's memory.
 */
import { isRecorded } from '../../door-offline/queue.ts';
import { apiError } from '../../kit/answers.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { button, dotted, fold, note, recordList, recordRow, stack } from '../../kit/parts.ts';
import { type Queued, type QueueStore, writeQueue } from '../../kit/sync/write-queue.ts';
import { localTime } from '../../kit/time/clock-display.ts';
import type { DoorAdmission, DoorVerdict } from '../../records/door-records.ts';
import { admissionName } from '../shared/door-forms.ts';
import { keptEntries, type WaitingEntry } from '../shared/kept-entries.ts';

interface Around {
  /**
   * Asked anew at each read and write, so the queue follows a change of member.
   */
  userId(): string;
  send(body: DoorAdmission): Promise<DoorVerdict>;
  changed(): void;
  /** So many have been recorded since they waited. */
  arrived(count: number): void;
}

/** The server may be out of reach although the browser knows of a connection. */
const pause = 15_000;

const entriesOf = (user: string): QueueStore<WaitingEntry> => keptEntries.storeOf(user, 'door');

/**
 * A benefit counts as a code here and stays off the device too.
 */
const isByCode = ({ body }: WaitingEntry): boolean => ['code', 'benefit'].includes(body.kind);

export const waitingEntries = ({ userId, send, changed, arrived }: Around) => {
  /** By member. */
  const byCode = new Map<string, Queued<WaitingEntry>[]>();
  // Joins what is on the device with what is in memory into one list. Sorting by time lets both
  // kinds leave in the order in which people came.
  const store: QueueStore<WaitingEntry> = {
    read: () =>
      [...entriesOf(userId()).read(), ...(byCode.get(userId()) ?? [])].sort((one, other) =>
        one.body.at.localeCompare(other.body.at),
      ),
    write(items) {
      // Both halves are written each time, also when one is empty, or a sent entry would come back
      // at the next read.
      entriesOf(userId()).write(items.filter((item) => !isByCode(item)));
      byCode.set(userId(), items.filter(isByCode));
    },
  };
  // There is no limit, so no entry is turned away for lack of room and the text for a full queue
  // stays empty. A refused entry stays in the list with its error until it is dismissed.
  const queue = writeQueue<WaitingEntry>({
    store,
    keyOf: ({ body }) => body.operationId,
    limit: Number.POSITIVE_INFINITY,
    full: '',
    refused: 'marked',
    changed,
  });
  /** Why the last run stopped short. */
  let trouble = '';
  let next: ReturnType<typeof setTimeout> | undefined;

  // Drops the planned run and the old message first, since this run replaces both.
  const sendAll = async (): Promise<void> => {
    clearTimeout(next);
    trouble = '';
    let recorded = 0;
    await queue.flush({
      goesOn: () => navigator.onLine,
      async send({ body }) {
        const answer = await send(body);
        // An answer that recorded nothing is thrown like a refusal. The entry is then marked and
        // not counted as accepted.
        if (!isRecorded(answer)) throw apiError(answer.message, 409);
      },
      accepted() {
        recorded++;
      },
      // Keeps the reason for the notes and plans another run in 15 seconds.
      waits(message) {
        trouble = message;
        next = setTimeout(sendAll, pause);
      },
    });
    if (recorded) arrived(recorded);
  };

  return {
    items: queue.items,
    /** Whether a reload would lose some of them. */
    isBoundToTab: (): boolean => queue.items().some(isByCode),
    // Without a connection, the message of the last run is held back.
    trouble: () => (navigator.onLine ? trouble : ''),
    // Drops the codes of all members from memory. What is on the device stays.
    forget: (): void => byCode.clear(),
    dismiss: queue.remove,
    sendAll,
    // Does not send at once. Each new entry moves the planned run, so three entries added within
    // five seconds leave together 15 seconds after the third.
    add(body: DoorAdmission, label: string): void {
      queue.add({ label, body });
      clearTimeout(next);
      next = setTimeout(sendAll, pause);
    },
  };
};

/**
 * An error takes the place of the details and brings the button to dismiss the entry, which
 * carries its operationId.
 */
const rowOf = ({ label, body, error }: Queued<WaitingEntry>): Markup =>
  recordRow({
    title: label,
    line: error ?? dotted(admissionName(body.admission), body.amount && `$${body.amount}`, localTime(body.at)),
    actions: error && button('Dismiss', { value: body.operationId, attributes: html`data-door-dismiss` }),
    attributes: html`data-key="${body.operationId}"`,
  });

export const waitingNotes = ({ items, isBoundToTab, trouble }: ReturnType<typeof waitingEntries>): Markup => {
  const entries = items();
  const refused = entries.filter(({ error }) => error);
  const waiting = entries.filter(({ error }) => !error);
  if (!entries.length) return nothing;
  const count = waiting.length;
  // One code among the entries is enough to ask that the page be kept open, because a reload would
  // lose that one.
  const promise = isBoundToTab()
    ? 'Keep this page open. What waits is sent by itself once there is a connection. '
    : 'What waits is kept on this device, and sent by itself once there is a connection. ';
  // Three entries of which one was refused give '2 entries wait to be sent.' and a separate note
  // with the third. Refused ones are not part of the count.
  return stack([
    count > 0 &&
      note('warning', [promise, trouble()], {
        title: `${count} ${count === 1 ? 'entry waits' : 'entries wait'} to be sent.`,
      }),
    count > 0 && fold('Review waiting entries', recordList(waiting.map(rowOf))),
    refused.length > 0 && note('warning', recordList(refused.map(rowOf)), { title: 'Not recorded, and needs review:' }),
  ]);
};
