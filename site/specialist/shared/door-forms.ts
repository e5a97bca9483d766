/** Shared by the door station and its offline companion: the admission form, and the design of a door. */
import { checked, consent, input, selectField } from '../../kit/forms/form-controls.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import { formatMoney } from '../../kit/forms/money.ts';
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
import './door.css';

export const lookupMethods: readonly (readonly [DoorLookupKind, string])[] = [
  ['code', 'QR / 7-digit backup'],
  ['member', 'Member handle'],
  ['ticket', 'Individual ticket / seat'],
  ['guest', 'Guest list name'],
  ['benefit', 'Benefit reservation'],
  ['walkup', 'No account · cash / comp / free'],
];

/**
 * The empty first entry works with `required` on the field: the browser does not submit until a
 * real type is chosen. `admissionForm` removes `exception` for workers who cannot correct entries.
 */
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

const entitlementNote = ({ guests, access }: NonNullable<DoorVerdict['entitlement']>): Markup =>
  note(
    'info',
    html`<p>${guests ? 'Holder + one guest' : 'Holder only'}${access?.guestName && ` · ${access.guestName}`}</p>
      ${access?.reservedOnSellout && html`<small>Confirmed reserved capacity; public sellout does not cancel this spot.</small>`}`,
    { title: 'Reserved entitlement' },
  );

interface AdmissionOptions {
  /**
   * Part of the form's `data-key`, so a new id makes it a different form and nothing kept under
   * the old key applies.
   */
  operationId: string;
  /**
   * Offers the manual exception among the admission types.
   */
  canCorrect: boolean;
  submit?: string;
}

/** Each lookup has a form of its own, so that nothing typed or ticked for one person is restored for the next. */
export const admissionForm = (
  { entitlement, admission }: Pick<DoorVerdict, 'entitlement' | 'admission'>,
  { operationId, canCorrect, submit = 'Record entry' }: AdmissionOptions,
): Markup =>
  formFrame({
    attributes: html`data-door-admit data-key="admit-${operationId}" data-keep aria-live="off"`,
    body: [
      entitlement && entitlementNote(entitlement),
      selectField(
        'admission',
        'Admission type',
        admissionTypes.filter(([type]) => canCorrect || type !== 'exception'),
        admission,
        { attributes: html`required` },
      ),
      input('evidence', 'How did u verify entry?', '', 'text', html`required maxlength="1000" autocomplete="off"`),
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
      html`<div class="door-cash">
        ${checked('moneyCollected', 'Record cash collected separately')}
        ${input('amount', 'Cash actually collected · USD', '', 'text', html`inputmode="decimal" placeholder="0.00" autocomplete="off" ${chooses('moneyCollected')}`)}
      </div>`,
      consent('verifiedIdentity', 'I verified this attendee / individual ticket'),
      consent('confirmedAdmission', 'This person is actually entering'),
    ],
    actions: submitButton(submit),
  });

/**
 * The order of the spreads matters: a typed field replaces a lookup field of the same name, and
 * the lines below replace both. An unticked checkbox is absent from form data and a ticked one is
 * text, so `has` turns the three boxes into real booleans. `at` is the moment of this call, not of
 * a later sending.
 */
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

/** An entry on the device may be sent hours later. If it is refused then, the guest can no longer be asked. */
export const checkForDevice = (
  { moneyCollected, amount, benefitGuests }: DoorAdmission,
  entitlement: DoorVerdict['entitlement'],
): void => {
  // Either sign of cash is enough to require a valid amount: the ticked box, or any text in the
  // field. An unticked box with only spaces passes.
  if ((moneyCollected || amount.trim()) && !formatMoney(amount))
    throw new Error('Enter the cash collected in dollars, with up to two decimals.');
  // Compares numbers only. With `guests` at 0, a choice of `1` is refused; with 1 it passes. The
  // guest field exists only for vouchers, and a missing value becomes `NaN`, for which the
  // comparison is false, so other entries are not stopped here.
  if (Number(benefitGuests) > Number(entitlement?.guests)) throw new Error('This reservation is for the holder only.');
};

/**
 * Reads the connection once, when the markup is built, so it has to be rendered again after a
 * change. `navigator.onLine` tells whether the device has a network, not whether the server
 * answers.
 */
export const connectionLine = (): Markup =>
  html`<span class="stamp" role="status" data-door-connection data-tone="${navigator.onLine ? 'good' : 'attention'}">${navigator.onLine ? 'Connected' : 'Offline · provisional only'}</span>`;

/** On a phone, scrolls the next step within reach of the thumb, and closes the keyboard. */
export const bringIntoView = (element: HTMLElement | null): void => {
  // A missing element is ignored, so callers can pass the result of a query directly.
  if (!element) return;
  // Elements such as a `div` take focus only with a tab index. The focus itself must not scroll,
  // because the last line scrolls to the whole surrounding result where there is one, and
  // `nearest` leaves the page still if that is already in view.
  element.tabIndex = -1;
  element.focus({ preventScroll: true });
  (element.closest('.door-result') ?? element).scrollIntoView({ block: 'nearest', behavior: 'instant' });
};
