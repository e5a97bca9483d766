/** What the door station and its offline companion have in common: the admission form, and the look of a door. */
import { checked, consent, input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { formFrame, note, submitButton } from '../../kit/parts.ts';
import { stampNow } from '../../kit/time/scene-clock.ts';
import type {
  AdmissionTexts,
  AdmissionType,
  DoorAdmission,
  DoorLookup,
  DoorLookupKind,
  DoorVerdict,
} from '../../records/door-records.ts';
import { proofs, seenProofs } from './door-proofs.ts';
import './door.css';

export const lookupMethods: readonly (readonly [DoorLookupKind, string])[] = [
  ['code', 'QR / 7-digit backup'],
  ['member', 'Member handle'],
  ['ticket', 'Individual ticket / seat'],
  ['guest', 'Guest list name'],
  ['benefit', 'Benefit reservation'],
  ['walkup', 'No account · cash / comp / free'],
];

const admissionTypes: readonly (readonly [AdmissionType | '', string])[] = [
  ['', 'Choose the verified admission type'],
  ['paid', 'Paid online'],
  ['cash', 'Cash'],
  ['comp', 'Comp'],
  ['free', 'Free'],
  ['voucher', 'Voucher'],
  ['guest', 'Guest list'],
  ['exception', 'Manual exception'],
];

export const admissionName = (type: AdmissionType): string => new Map(admissionTypes).get(type) ?? type;

const entitlementNote = ({ guests, access }: NonNullable<DoorVerdict['entitlement']>): Markup =>
  note(
    'info',
    html`<p>${guests ? 'Holder + one guest' : 'Holder only'}${access?.guestName && ` · ${access.guestName}`}</p>
      ${access?.reservedOnSellout && html`<small>Confirmed reserved capacity; public sellout does not cancel this spot.</small>`}`,
    { title: 'Reserved entitlement' },
  );

interface AdmissionLooks {
  operationId: string;
  canCorrect: boolean;
  submit?: string;
}

interface AdmissionFields {
  admission: HTMLSelectElement;
  amount: HTMLInputElement;
  moneyCollected: HTMLInputElement;
  evidence: HTMLInputElement;
}

/** Each operation has a form of its own, so that nothing typed or ticked for one person is carried on to the next. */
export const admissionForm = (
  { entitlement, admission }: Pick<DoorVerdict, 'entitlement' | 'admission'>,
  { operationId, canCorrect, submit = 'Record entry' }: AdmissionLooks,
): Markup =>
  formFrame({
    attributes: html`data-door-admit data-key="admit-${operationId}" data-keep`,
    body: [
      entitlement && entitlementNote(entitlement),
      selectField(
        'admission',
        'Admission type',
        admissionTypes.filter(([type]) => canCorrect || type !== 'exception'),
        admission,
        { attributes: html`required` },
      ),
      html`<div class="door-cash">
        ${input('amount', 'Cash actually collected · USD', '', 'text', html`inputmode="decimal" placeholder="0.00" autocomplete="off"`)}
        ${checked('moneyCollected', 'Record cash collected separately')}
      </div>`,
      input(
        'evidence',
        'How did u verify entry?',
        proofs[admission ?? ''],
        'text',
        html`required maxlength="1000" autocomplete="off" list="door-proofs"`,
      ),
      seenProofs(),
      admission === 'voucher' &&
        selectField(
          'benefitGuests',
          'Guests included',
          [
            ['0', 'Holder only'],
            ['1', 'Holder + one guest, if allowed'],
          ],
          '0',
        ),
      consent('verifiedIdentity', 'I verified this attendee / individual ticket'),
      consent('confirmedAdmission', 'This person is actually entering'),
    ],
    actions: submitButton(submit),
  });

const write = (field: HTMLInputElement | HTMLSelectElement, value: string): void => {
  if (field.value === value) return;
  field.value = value;
  field.dispatchEvent(new Event('input', { bubbles: true }));
};

/**
 * Type, amount and proof of an admission follow each other, so that nothing is asked twice. Whoever types an amount has
 * said that it was collected, and in cash unless another type was chosen before. An amount that is taken back takes the
 * type along. Without its tick no amount stays behind, since one that is sent counts as collected.
 */
export const followAdmission = (written: EventTarget | null): void => {
  const form = (written as HTMLInputElement | null)?.form;
  if (!form?.matches('[data-door-admit]')) return;
  const { admission, amount, moneyCollected, evidence } = form.elements as unknown as AdmissionFields;
  if (written === admission) {
    const isShown = admission.value === 'cash' || admission.selectedOptions[0]?.defaultSelected;
    if (!evidence.value || Object.values(proofs).includes(evidence.value))
      write(evidence, (isShown && proofs[admission.value]) || '');
  }
  if (written === amount) {
    const isPaid = amount.value.trim() !== '';
    const wasPaid = moneyCollected.checked;
    if (wasPaid !== isPaid) moneyCollected.click();
    if (isPaid && admission.value === '') write(admission, 'cash');
    if (!isPaid && wasPaid && admission.value === 'cash') write(admission, '');
  }
  if (written === moneyCollected && !moneyCollected.checked) write(amount, '');
};

export const admissionFrom = (lookup: DoorLookup, data: FormData): DoorAdmission => {
  const typed = Object.fromEntries(data) as AdmissionTexts;
  return {
    ...lookup,
    ...typed,
    at: stampNow(),
    verifiedIdentity: data.has('verifiedIdentity'),
    confirmedAdmission: data.has('confirmedAdmission'),
    moneyCollected: data.has('moneyCollected'),
  };
};

export const connectionLine = (isConnected = navigator.onLine): Markup =>
  html`<span class="stamp" role="status" data-door-connection data-tone="${isConnected ? 'good' : 'attention'}">${isConnected ? 'Connected' : 'Offline · provisional only'}</span>`;

/** On a phone the next step is put under the thumb, and the keyboard of the last one goes. */
export const bringIntoView = (element: HTMLElement | null, block: ScrollLogicalPosition = 'nearest'): void => {
  if (!element) return;
  element.tabIndex = -1;
  element.focus({ preventScroll: true });
  (element.closest('.door-result') ?? element).scrollIntoView({ block, behavior: 'instant' });
};
