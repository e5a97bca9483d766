/** The door panel of the control room: guests are admitted with one press, members by their code. */
import { guestlistLabel } from '../../crew/shared/workspace-guest.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import {
  button,
  cluster,
  foldList,
  formFrame,
  formGrid,
  hint,
  panel,
  recordList,
  recordRow,
  statusLine,
  submitButton,
} from '../../kit/parts.ts';
import { stampNow } from '../../kit/time/scene-clock.ts';
import type { DayGuest, DoorPanelAction } from '../../records/show-day-records.ts';
import { details, pill } from '../shared/desk-parts.ts';
import type { ShownDay } from './day-copy.ts';
import { type DoorQueue, doorKey } from './door-queue.ts';

/**
 * Pairs of submitted value and label, such as "voucher" and "Voucher". showVoucherFields compares
 * with the lower-case value, so another name here would keep its fields hidden.
 */
const admissions = ['Paid', 'Cash', 'Free', 'Voucher', 'Exception'].map((name) => [name.toLowerCase(), name] as const);

/**
 * The verb selects the handler in runControlRoom, which receives the id: a guest's id for "admit",
 * a doorKey for "remove" and "dismiss". Many rows share one label, so `whose` tells their buttons
 * apart for screen readers.
 */
const press = (verb: string, label: string, id = '', disabled = false, whose = ''): Markup =>
  button(label, {
    id,
    disabled,
    small: true,
    attributes: html`data-day="${verb}"${whose && html` aria-label="${label}: ${whose}"`}`,
  });

/**
 * The submit handler and fieldIn find this form by data-door-member, and queueCheckin reads its
 * fields by name. The code field's limit of 75 fits the longest value accepted there: the 11
 * characters of "kx:checkin:" and 64 hex digits.
 */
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
      html`maxlength="1000" placeholder="How u verified admission" required autocomplete="off"`,
    ),
  ],
  actions: submitButton('Record check-in'),
});

const nameOf = ({ first, last }: DayGuest): string => `${first} ${last}`.trim();

const guestRow = (door: DoorQueue, guest: DayGuest): Markup => {
  // A synced admission counts at once, even while the day on the page was read before it.
  const isIn = guest.admitted || door.isConfirmed(guest.id);
  // Refused entries are not pending, so the button of a refused guest works again, and a new press
  // replaces the refused entry.
  const waits = door.pending().some((action) => action.type === 'guest' && action.guest === guest.id);
  const name = nameOf(guest);
  return recordRow({
    title: name,
    line: guestlistLabel(guest.band),
    state: isIn && 'done',
    actions: press('admit', isIn ? 'Admitted' : waits ? 'Pending sync' : 'Admit guest', guest.id, isIn || waits, name),
    attributes: html`data-key="guest ${guest.id}"`,
  });
};

interface DoorSight {
  day: ShownDay;
  show: string;
  door: DoorQueue;
}

export const doorPanel = ({ door, day: { guests }, show }: DoorSight): Markup => {
  const pending = door.pending();
  const kindOf = ({ type }: DoorPanelAction) => (type === 'guest' ? 'Guest admission' : 'Member check-in');
  // A queued guest entry holds only the id, so the name comes from the day's list and is empty if
  // the guest is no longer on it. Of a member's code only the end is shown: 1234567 becomes
  // "…567".
  const whoOf = (action: DoorPanelAction) =>
    action.type === 'guest'
      ? guests.flatMap((guest) => (guest.id === action.guest ? nameOf(guest) : [])).join()
      : `Code …${action.code.slice(-3)} · ${action.admission} · ${action.evidence}`;
  const refused = door.refused().map((action) =>
    recordRow({
      title: `${kindOf(action)} needs review`,
      line: [whoOf(action), action.error],
      className: 'door-refused',
      actions: press('dismiss', 'Dismiss', doorKey(action), false, whoOf(action)),
    }),
  );
  // The number is the place in the queue, so it drops when an earlier entry leaves. Removing is
  // disabled during a sync, when door.remove would do nothing.
  const waiting = pending.map((action, at) =>
    recordRow({
      title: `${kindOf(action)} ${at + 1}`,
      line: whoOf(action),
      actions: press('remove', 'Remove', doorKey(action), door.isRunning(), whoOf(action)),
    }),
  );
  // Empty parts fall away. Offline with two entries and no message, the line reads "Connection
  // offline. 2 pending."
  const status = [
    door.message(),
    !navigator.onLine && 'Connection offline.',
    pending.length && `${pending.length} pending.`,
  ].filter(Boolean);
  const guestRows = guests.map((guest) => guestRow(door, guest));
  return panel(
    'Door check-in',
    [
      hint(
        'Keep this tab open if the connection drops. Guest admissions sync when it returns. Member codes still need to be valid when sent.',
      ),
      statusLine(status.join(' '), { className: 'door-status', attributes: html`data-key="door status"` }),
      recordList([...refused, ...waiting], { oneButton: true, attributes: html`data-key="pending"` }),
      cluster(press('sync', 'Sync pending activity')),
      foldList([
        details(
          `Guestlist · ${guests.length}`,
          recordList(guestRows, { oneButton: true, empty: 'No guest names on this show.' }),
          { open: true },
        ),
        details('Member check-in by code', memberForm),
      ]),
    ],
    { attributes: html`data-production-door="${show}"` },
  );
};

const fieldIn = (root: Element, name: string) =>
  root.querySelector<HTMLInputElement>(`[data-door-member] [name=${name}]`);

/** The voucher's fields are only shown and sent for a voucher. */
export const showVoucherFields = (root: Element): void => {
  const isVoucher = fieldIn(root, 'admission')?.value === 'voucher';
  const fields = root.querySelector('[data-door-voucher]');
  fields?.toggleAttribute('hidden', !isVoucher);
  // A disabled field is left out of both validation and FormData. The hidden fields therefore
  // cannot block the submit, and queueCheckin falls back to its defaults for them.
  for (const field of fields?.querySelectorAll('input') ?? [])
    Object.assign(field, { required: isVoucher, disabled: !isVoucher });
};

/**
 * Only fills in the code: nothing is queued until the form is submitted with its admission
 * details.
 */
export const takeScannedCode = (root: Element, door: DoorQueue, text: string): void => {
  const code = fieldIn(root, 'code');
  // The form may be gone by the time a code is read, for instance when the offline copy has
  // replaced the page.
  if (!code?.isConnected) return;
  code.value = text;
  // Setting a value from code fires no event, so listeners for typing would miss it.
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
  // Codes are often read out and typed in groups.
  const code = typed.replace(/\s/g, '');
  // "123 4567" passes as 1234567, while six or eight digits do not. A QR value is 64 lower-case
  // hex digits, with or without its prefix.
  if (!/^(?:\d{7}|(?:kx:checkin:)?[0-9a-f]{64})$/.test(code)) {
    door.say('Enter the seven-digit code or the full K.X QR value.');
    return;
  }
  // This is the entry's key in the queue, so each submit makes a separate entry, even for the same
  // code.
  const operationId = crypto.randomUUID();
  // If the queue is full, add has already shown the message, and the form keeps what was typed.
  if (
    !door.add({ type: 'member', code, admission, redemptionId, benefitGuests, evidence, operationId, at: stampNow() })
  )
    return;
  form.reset();
  // A reset fires no change event, so without this call the voucher fields would stay open after a
  // voucher.
  showVoucherFields(form.parentElement as Element);
  // Show the code field again for the next member.
  form.querySelector('[name=code]')?.scrollIntoView({ block: 'nearest', behavior: 'instant' });
};
