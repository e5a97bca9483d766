/** The door's companion page. It opens without a connection, and saves provisional entries in a copy on the device. */
import '../kit/older-browsers.ts';
import { messageOf } from '../kit/answers.ts';
import '../kit/forms/enter-key.ts';
import { sendForm } from '../kit/forms/form-sender.ts';
import { textsOf } from '../kit/forms/form-values.ts';
import '../kit/forms/pasting.ts';
import { watchTyping } from '../kit/forms/typing.ts';
import { steadily } from '../kit/page/steady.ts';
import { mountLowLight } from '../kit/parts/night.ts';
import { redraw } from '../kit/redraw.ts';
import type { DoorLookupKind } from '../records/door-records.ts';
import { admissionFrom, bringIntoView, checkForDevice } from '../specialist/shared/door-forms.ts';
import { type Arriving, type CompanionView, entryOf, lockedPage, openPage } from './companion-page.ts';
import { alertOf, copyPresses, followDevice, passphrasesIn, sendWaiting, servePresses } from './copy-controls.ts';
import { createDoorVault, type DoorPayload } from './queue.ts';

const main = document.querySelector('main') as HTMLElement;
const vault = createDoorVault();
let payload: DoorPayload | undefined;
let view: CompanionView = { query: '', turn: 0 };

const showLocked = async (): Promise<void> => {
  payload = undefined;
  view = { query: '', turn: 0 };
  main.replaceChildren();
  redraw(main, await vault.files().then(lockedPage, (failure) => lockedPage([], messageOf(failure))));
};

const paint = (): void => {
  if (payload) vault.opened ? redraw(main, openPage(payload, vault.state(), view)) : void showLocked();
};

const life = new AbortController().signal;
const hold = steadily(main, '[data-door-admit], .record-row', life);
/** For changes that happen by themselves: what people are about to press does not move. */
const paintInPlace = (): void => hold(paint);

const sendPending = (): Promise<void> => sendWaiting(vault, payload?.actorId ?? '', paintInPlace);

/** Goes to another step, with empty fields. */
const turnTo = (next: Partial<CompanionView>, focus: string): void => {
  view = { query: '', turn: view.turn + 1, ...next };
  paint();
  bringIntoView(main.querySelector(focus));
};

const begin = (who: Omit<Arriving, 'operationId'>): void =>
  turnTo({ arriving: { ...who, operationId: crypto.randomUUID() } }, '.door-result h2');

const walkUp = (name = ''): void => begin({ kind: 'walkup', value: name, label: name || 'Walk-up' });

const forms: Record<string, (form: HTMLFormElement, data: FormData) => Promise<void> | void> = {
  async '[data-door-unlock]'(form, data) {
    const { fileId } = textsOf(data, 'fileId');
    const owner = (await vault.files()).find(({ id }) => id === fileId)?.actorId ?? '';
    payload = await vault.unlock(fileId, passphrasesIn(form)[0] ?? '', owner);
    turnTo({}, 'main h2');
    void sendPending();
  },
  '[data-door-other]'(_, data) {
    const kind = data.get('kind') as DoorLookupKind;
    const value = textsOf(data, 'value').value.trim().replace(/^@/, '');
    if (kind === 'walkup') return walkUp(value);
    if (!value) throw new Error('Enter the exact identifier.');
    const who = { kind, value, label: kind === 'member' ? `@${value}` : value };
    const earlier = entryOf(vault.state(), who, []);
    if (earlier && earlier.state !== 'needs_review')
      throw new Error('This device already holds their entry. Do not admit again.');
    begin(who);
  },
  async '[data-door-admit]'(_, data) {
    if (!view.arriving || !payload) return;
    const { kind, value, operationId, label, entitlement } = view.arriving;
    const body = admissionFrom({ kind, value, operationId, contextToken: payload.contextToken }, data);
    checkForDevice(body, entitlement);
    await vault.add(body, label).finally(() => vault.opened || paint());
    turnTo({ saved: label }, '[data-door-saved]');
  },
};

main.addEventListener('submit', (event) => {
  event.preventDefault();
  const form = event.target as HTMLFormElement;
  const send = Object.entries(forms).find(([hook]) => form.matches(hook))?.[1];
  if (send) void sendForm(form, { send, staysUnsaved: true }, { toast: alertOf });
});

main.addEventListener('input', ({ target }) => {
  if (!(target instanceof HTMLInputElement && target.matches('[data-door-find]'))) return;
  view.query = target.value;
  paint();
});

servePresses(main, {
  ...copyPresses(vault, () => payload?.actorId ?? '', paint),
  '[data-door-back]': () => turnTo({}, 'main h2'),
  '[data-door-walkup]': () => walkUp(),
  '[data-door-pick]'(pressed) {
    const entry = payload?.roster.entries.find(({ value }) => value === pressed.value);
    if (entry) begin(entry);
  },
});

addEventListener('pagehide', () => {
  vault.lock();
  paint();
});
/** Without a connection, the station would only lead back to this page. */
const offerStation = (): void => {
  document.querySelector('.topbar a')?.toggleAttribute('hidden', !navigator.onLine);
};
for (const turn of ['online', 'offline']) addEventListener(turn, offerStation);
offerStation();

watchTyping();
followDevice(vault, paintInPlace);
addEventListener('online', sendPending);
mountLowLight(main, life);
void showLocked();
