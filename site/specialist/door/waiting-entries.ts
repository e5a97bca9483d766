/**
 * Entries that found neither a connection nor an open device copy. They wait in this tab's memory, since nothing of the
 * door is written to the device in the clear, and go by themselves once the line is back.
 */
import { isRecorded } from '../../door-offline/queue.ts';
import { apiError } from '../../kit/answers.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { button, dotted, fold, note, recordList, recordRow, stack } from '../../kit/parts.ts';
import { type Queued, writeQueue } from '../../kit/sync/write-queue.ts';
import { localTime } from '../../kit/time/clock-display.ts';
import type { DoorAdmission, DoorVerdict } from '../../records/door-records.ts';
import { admissionName } from '../shared/door-forms.ts';

interface WaitingEntry {
  actorId: string;
  label: string;
  body: DoorAdmission;
}

interface Around {
  userId(): string;
  send(body: DoorAdmission): Promise<DoorVerdict>;
  changed(): void;
}

/** The server may be out of reach although the browser knows of a connection. */
const pause = 15_000;

export const waitingEntries = ({ userId, send, changed }: Around) => {
  const queue = writeQueue<WaitingEntry>({
    keyOf: ({ body }) => body.operationId,
    limit: Number.POSITIVE_INFINITY,
    full: '',
    refused: 'marked',
    changed,
  });
  /** Why the last run stopped short. */
  let trouble = '';
  let next: ReturnType<typeof setTimeout> | undefined;
  const isOwn = ({ actorId }: WaitingEntry): boolean => actorId === userId();

  const forget = (entries = queue.items()): void => {
    for (const { body } of entries) queue.remove(body.operationId);
  };

  const sendAll = async (): Promise<void> => {
    clearTimeout(next);
    trouble = '';
    await queue.flush({
      goesOn: () => navigator.onLine && queue.items().every(isOwn),
      async send({ body }) {
        const answer = await send(body);
        if (!isRecorded(answer)) throw apiError(answer.message, 409);
      },
      waits(message) {
        trouble = message;
        next = setTimeout(sendAll, pause);
      },
    });
  };

  return {
    items: () => queue.items().filter(isOwn),
    trouble: () => (navigator.onLine ? trouble : ''),
    forget: () => forget(),
    dismiss: queue.remove,
    sendAll,
    add(body: DoorAdmission, label: string): void {
      forget(queue.items().filter((entry) => !isOwn(entry)));
      queue.add({ actorId: userId(), label, body });
      clearTimeout(next);
      next = setTimeout(sendAll, pause);
    },
  };
};

const rowOf = ({ label, body, error }: Queued<WaitingEntry>): Markup =>
  recordRow({
    title: label,
    line: error ?? dotted(admissionName(body.admission), body.amount && `$${body.amount}`, localTime(body.at)),
    actions: error && button('Dismiss', { value: body.operationId, attributes: html`data-door-dismiss` }),
    attributes: html`data-key="${body.operationId}"`,
  });

export const waitingNotes = ({ items, trouble }: ReturnType<typeof waitingEntries>): Markup => {
  const entries = items();
  const refused = entries.filter(({ error }) => error);
  const waiting = entries.filter(({ error }) => !error);
  if (!entries.length) return nothing;
  const count = waiting.length;
  return stack([
    count > 0 &&
      note('warning', ['Keep this page open: they are sent by themselves once there is a connection. ', trouble()], {
        title: `${count} ${count === 1 ? 'entry waits' : 'entries wait'} on this page.`,
      }),
    count > 0 && fold('Review waiting entries', recordList(waiting.map(rowOf))),
    refused.length > 0 && note('warning', recordList(refused.map(rowOf)), { title: 'Not recorded, and needs review:' }),
  ]);
};
