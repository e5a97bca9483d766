/** The door of the control room: guests with one press, members by their code. */
import { guestlistLabel } from '../../crew/shared/workspace-guest.ts';
import { path } from '../../kit/answers.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import {
  button,
  cluster,
  fold,
  foldList,
  formFrame,
  formGrid,
  hint,
  recordList,
  recordRow,
  statusLine,
  submitButton,
} from '../../kit/parts.ts';
import { stampNow } from '../../kit/time/scene-clock.ts';
import type { DayGuest, DoorPanelAction } from '../../records/show-day-records.ts';
import { proofs, seenProofs } from '../../specialist/shared/door-proofs.ts';
import { details, panel, pill } from '../shared/agency-markup.ts';
import type { ShownDay } from './day-copy.ts';
import { type DoorQueue, doorKey } from './door-queue.ts';

const admissions = ['Paid', 'Cash', 'Free', 'Voucher', 'Exception'].map((name) => [name.toLowerCase(), name] as const);

const press = (verb: string, label: string, id = '', disabled = false): Markup =>
  button(label, { id, disabled, small: true, attributes: html`data-day="${verb}"` });

const memberForm = formFrame({
  attributes: html`data-door-member data-key="door member"`,
  body: [
    input(
      'code',
      'Seven-digit code or QR value',
      '',
      'text',
      html`inputmode="numeric" maxlength="75" autocomplete="off" required`,
    ),
    cluster([press('scan', 'Scan member QR'), pill('#/work/benefits', 'Benefit lookup / staff redemptions')]),
    selectField('admission', 'Admission type', [['', 'Choose type'], ...admissions], '', {
      attributes: html`required`,
    }),
    html`<div data-door-voucher hidden>${formGrid([
      input('redemptionId', 'Voucher reservation ID', '', 'text', html`maxlength="100" autocomplete="off"`),
      input('benefitGuests', 'Included guests verified', '0', 'number', html`min="0" max="1" step="1"`),
    ])}</div>`,
    input(
      'evidence',
      'Admission verification',
      '',
      'text',
      html`maxlength="1000" placeholder="How u verified admission" required autocomplete="off" list="door-proofs"`,
    ),
    seenProofs(),
  ],
  actions: submitButton('Record check-in'),
});

const nameOf = ({ first, last }: DayGuest): string => `${first} ${last}`.trim();

const guestRow = (door: DoorQueue, guest: DayGuest): Markup => {
  const isIn = guest.admitted || door.isConfirmed(guest.id);
  const waits = door.pending().some((action) => action.type === 'guest' && action.guest === guest.id);
  return recordRow({
    title: nameOf(guest),
    line: guestlistLabel(guest.band),
    state: isIn && 'done',
    actions: press('admit', isIn ? 'Admitted' : waits ? 'Pending sync' : 'Admit guest', guest.id, isIn || waits),
    attributes: html`data-key="guest ${guest.id}"`,
  });
};

interface DoorSight {
  day: ShownDay;
  show: string;
  door: DoorQueue;
  /** Entries that wait at the door station. */
  atStation(): number;
  isCutOff: boolean;
}

export const doorPanel = ({ door, day: { guests, event }, show, atStation, isCutOff }: DoorSight): Markup => {
  const pending = door.pending();
  const kindOf = ({ type }: DoorPanelAction) => (type === 'guest' ? 'Guest admission' : 'Member check-in');
  const whoOf = (action: DoorPanelAction) =>
    action.type === 'guest'
      ? guests.flatMap((guest) => (guest.id === action.guest ? nameOf(guest) : [])).join()
      : `Code …${action.code.slice(-3)} · ${action.admission} · ${action.evidence}`;
  const refused = door.refused().map((action) =>
    recordRow({
      title: `${kindOf(action)} needs review`,
      line: [whoOf(action), action.error],
      className: 'door-refused',
      actions: press('dismiss', 'Dismiss', doorKey(action)),
    }),
  );
  const waiting = pending.map((action, at) =>
    recordRow({
      title: `${kindOf(action)} ${at + 1}`,
      line: whoOf(action),
      actions: press('remove', 'Remove', doorKey(action), door.isRunning()),
    }),
  );
  const status = [
    door.message(),
    !navigator.onLine && 'Connection offline.',
    pending.length && `${pending.length} pending.`,
    atStation() && `${atStation()} waiting at the door station.`,
  ].filter(Boolean);
  // It always says something, so that the names below it stay where they are when the line drops.
  const quiet = isCutOff ? 'No answer from the server.' : 'Connected.';
  const guestRows = guests.map((guest) => guestRow(door, guest));
  return panel(
    'Door check-in',
    [
      statusLine(status.join(' ') || quiet, {
        className: 'door-status',
        attributes: html`data-key="door status"`,
      }),
      recordList(refused, { className: 'one-button', attributes: html`data-key="refused"` }),
      // Folded, so that no “Remove” comes to lie under a finger that was aimed at something else.
      waiting.length > 0 &&
        fold(
          'Pending door activity',
          [recordList(waiting, { className: 'one-button' }), press('sync', 'Sync pending activity')],
          // What stands behind a refused entry waits for this press.
          { open: refused.length > 0, attributes: html`data-key="pending"` },
        ),
      foldList([
        details(
          `Guestlist · ${guests.length}`,
          recordList(guestRows, { className: 'one-button', empty: 'No guest names on this show.' }),
          { open: true },
        ),
        details('Member check-in by code', memberForm),
      ]),
      hint(
        'Keep this tab open if the connection drops. Guest admissions sync when it returns. Member codes still need to be valid when sent.',
      ),
      hint(
        html`Before u leave: <a href="${path`#/work/show-tools/door-drawer/${show}`}">count the cash drawer and hand it over</a>.`,
      ),
    ],
    {
      line:
        event.publicEventId &&
        html`For names on the guestlist and member codes. For cash, tickets and everybody else: <a href="${path`#/admin/door?show=${show}&open=now`}">Open door check-in</a>`,
      attributes: html`data-production-door="${show}"`,
    },
  );
};

const fieldIn = (root: Element, name: string) =>
  root.querySelector<HTMLInputElement>(`[data-door-member] [name=${name}]`);

/** Cash that was taken needs no words of its own. */
export const fillProof = (root: Element, { target }: Event): void => {
  const evidence = fieldIn(root, 'evidence');
  const { cash = '' } = proofs;
  if (!evidence || target !== fieldIn(root, 'admission')) return;
  if (evidence.value === '' || evidence.value === cash)
    evidence.value = (target as HTMLInputElement).value === 'cash' ? cash : '';
};

/** The voucher's fields stand, and count, only for a voucher. */
export const showVoucherFields = (root: Element): void => {
  const isVoucher = fieldIn(root, 'admission')?.value === 'voucher';
  const fields = root.querySelector('[data-door-voucher]');
  fields?.toggleAttribute('hidden', !isVoucher);
  for (const field of fields?.querySelectorAll('input') ?? [])
    Object.assign(field, { required: isVoucher, disabled: !isVoucher });
};

export const takeScannedCode = (root: Element, door: DoorQueue, text: string): void => {
  const code = fieldIn(root, 'code');
  if (!code?.isConnected) return;
  code.value = text;
  code.dispatchEvent(new Event('input', { bubbles: true }));
  door.say('QR captured. Confirm the admission details.');
  fieldIn(root, 'admission')?.focus();
};

export const queueCheckin = (form: HTMLFormElement, door: DoorQueue): void => {
  const {
    code: typed = '',
    admission = '',
    evidence = '',
    redemptionId = '',
    benefitGuests = '0',
  } = Object.fromEntries(new FormData(form)) as Record<string, string>;
  const code = typed.trim();
  if (!/^(?:\d{7}|(?:kx:checkin:)?[0-9a-f]{64})$/.test(code)) {
    door.say('Enter the seven-digit code or the full K.X QR value.');
    return;
  }
  const operationId = crypto.randomUUID();
  if (
    !door.add({ type: 'member', code, admission, redemptionId, benefitGuests, evidence, operationId, at: stampNow() })
  )
    return;
  form.reset();
  showVoucherFields(form.parentElement as Element);
  // The next member's code comes first again.
  form.querySelector('[name=code]')?.scrollIntoView({ block: 'nearest', behavior: 'instant' });
};
