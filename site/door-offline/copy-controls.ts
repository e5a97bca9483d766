/** The parts of a door copy that both the station and the companion page show, and what their buttons do. */
import { messageOf } from '../kit/answers.ts';
import { whileDisabled } from '../kit/forms/disabling.ts';
import { selectField } from '../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../kit/markup.ts';
import { actions, button, fold, formFrame, note, recordList, recordRow, submitButton } from '../kit/parts.ts';
import { instantLabel } from '../kit/time/labels.ts';
import type { DoorFile } from './copy-store.ts';
import type { DoorDeviceEntry, DoorState, DoorVault } from './queue.ts';
import { syncAs } from './replay.ts';

/** The field has no name, so that no code which stores or compares the entries of a form ever gets the passphrase. */
export const passphraseField = (label: string, rules: Markup): Markup =>
  html`<label>${label}<input type="password" required data-passphrase ${rules}></label>`;

/** A blank that was pasted along is not seen in the field, and nobody would type it again to open the copy. */
export const passphrasesIn = (form: HTMLFormElement): string[] =>
  [...form.querySelectorAll<HTMLInputElement>('[data-passphrase]')].map(({ value }) => value.trim());

const notCounted = (entries: number): string =>
  `${entries === 1 ? '1 entry on this device does' : `${entries} entries on this device do`} not count yet.`;

export const countPending = (files: readonly DoorFile[]): number =>
  files.reduce((sum, { pending = 0 }) => sum + pending, 0);

/** People who locked a copy or closed its page may have forgotten that it has unsent entries. */
export const lockedNote = (files: readonly DoorFile[]): Value => {
  const pending = countPending(files);
  return pending > 0 && note('warning', notCounted(pending));
};

export const unlockForm = (files: readonly DoorFile[]): Markup =>
  formFrame({
    attributes: html`data-door-unlock`,
    body: [
      selectField(
        'fileId',
        'Saved device record',
        files.map(
          ({ id, updatedAt, expiresAt }) =>
            [id, `Saved ${instantLabel(updatedAt)} · expires ${instantLabel(expiresAt)}`] as const,
        ),
      ),
      passphraseField('Device passphrase', html`autocomplete="off"`),
    ],
    actions: submitButton('Unlock'),
  });

const entryRow = ({ label, state, result, body }: DoorDeviceEntry): Markup =>
  recordRow({
    title: `${label} · ${spaced(state)}`,
    line: result?.message ?? 'Provisional; not verified attendance',
    className: 'door-entry',
    attributes: html`data-key="${body.operationId}" data-state="${state}"`,
  });

const countOf = ({ operations }: DoorState, wanted: DoorDeviceEntry['state']): number =>
  operations.filter(({ state }) => state === wanted).length;

/** How many entries the copy had when they were last sent. After the next entry, that message is out of date. */
let sentEntries = 0;

/** While one door is offline, two doors may let in two people with the same ticket. */
const repeatedNote = ({ operations }: DoorState): Value => {
  const repeated = operations.filter(({ result }) => result?.status === 'already_admitted');
  return (
    repeated.length > 0 &&
    note('warning', 'If somebody else came in on the same ticket or name, tell your show lead.', {
      title: `Already in when it was sent: ${repeated.map(({ label }) => label).join(', ')}.`,
    })
  );
};

const sentNote = (copy: DoorState): Value => {
  const doubtful = countOf(copy, 'needs_review');
  return doubtful
    ? note('warning', `Sent. ${doubtful} need${doubtful === 1 ? 's' : ''} review: see “Review device entries”.`, {
        attributes: html`role="status"`,
      })
    : [note('saved', 'Every entry on this device was sent and recorded.'), repeatedNote(copy)];
};

/** People who have a connection again, and a queue in front of them, only look at the top of the page. */
export const waitingNote = (copy: DoorState): Value => {
  const pending = countOf(copy, 'pending');
  if (!pending) return sentEntries > 0 && sentEntries === copy.operations.length && sentNote(copy);
  if (!navigator.onLine) return;
  return note('warning', notCounted(pending), {
    actions: button('Sync now', { kind: 'primary', attributes: html`data-door-sync` }),
    attributes: html`data-key="waiting"`,
  });
};

export const openCopy = (copy: DoorState, more?: Value): Markup => {
  const { operations } = copy;
  const pending = countOf(copy, 'pending');
  const doubtful = countOf(copy, 'needs_review');
  return html`<p class="door-counts" role="status" data-state="${doubtful ? 'needs_review' : pending ? 'pending' : 'synced'}">${pending} pending · ${doubtful} need review</p>
    ${actions([
      button('Sync pending entries', { name: 'sync', attributes: html`data-door-sync` }),
      button('Lock device copy', { name: 'lock', attributes: html`data-door-lock` }),
      more,
    ])}
    ${fold('Review device entries', recordList(operations.map(entryRow), { empty: 'No entries on this device yet.' }))}
    ${button('Delete this device copy…', { kind: 'text', name: 'delete', attributes: html`data-door-delete` })}`;
};

/** What each button does, by its selector. */
export type Presses = Record<string, (pressed: HTMLButtonElement) => unknown>;

const sendCopy = async (vault: DoorVault, actorId: string): Promise<void> => {
  await syncAs(vault, actorId);
  sentEntries = vault.state().operations.length;
};

/** Sends the entries without being asked, as soon as a copy is open and there is a connection. */
export const sendWaiting = async (vault: DoorVault, actorId: string, paint: () => void): Promise<void> => {
  if (!navigator.onLine || !vault.opened) return;
  try {
    // Another tab may have added or sent entries.
    await vault.update();
    if (countOf(vault.state(), 'pending')) await sendCopy(vault, actorId);
  } catch {
    // The note that the entries do not count yet stays on the page.
  }
  paint();
};

export const copyPresses = (vault: DoorVault, actorId: () => string, paint: () => void): Presses => ({
  '[data-door-sync]': () => sendCopy(vault, actorId()).finally(paint),
  '[data-door-lock]'() {
    vault.lock();
    paint();
  },
  async '[data-door-delete]'() {
    if (!confirm('Delete this encrypted device copy and any unsynced entries? Server admissions stay recorded.'))
      return;
    await vault.remove();
    paint();
  },
});

/** A browser dialog, as people at a busy door would miss a toast. */
export const alertOf = (failure: unknown): void => alert(messageOf(failure));

export const servePresses = (root: Element, presses: Presses, signal?: AbortSignal): void =>
  root.addEventListener(
    'click',
    ({ target }) => {
      const pressed = (target as Element).closest('button');
      const run = Object.entries(presses).find(([hook]) => pressed?.matches(hook))?.[1];
      if (pressed && run) whileDisabled([pressed], async () => run(pressed)).catch(alertOf);
    },
    signal && { signal },
  );

/**
 * Draws the page again when the connection comes or goes, and when people return from another tab, which may have
 * changed the copy.
 */
export const followDevice = (vault: DoorVault, paint: () => void, signal?: AbortSignal): void => {
  const options = signal && { signal };
  const reread = () => vault.opened && !document.hidden && vault.update().then(paint, paint);
  addEventListener('online', paint, options);
  // The companion page may be open in another tab and have added entries.
  addEventListener('online', reread, options);
  addEventListener('offline', paint, options);
  addEventListener('focus', reread, options);
  document.addEventListener('visibilitychange', reread, options);
};
