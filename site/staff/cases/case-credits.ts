/** Deciding about the credits of a photo, in the case that asks for it. */
import { selectField } from '../../kit/forms/form-controls.ts';
import { photoCreditFields, readPhotoCredits, syncPhotoCredits } from '../../kit/forms/photo-credit-fields.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { fold } from '../../kit/parts.ts';
import type { State } from '../../kit/room.ts';
import type { StaffCase } from '../../records/case-records.ts';
import type { PhotoCredit } from '../../records/media-records.ts';
import { requiredText } from '../shared/desk-fields.ts';
import { actionForm, namedFacts, plainSubmit } from './case-parts.ts';

/**
 * Builds the credit decision of a photo case and keeps its pickers in step with the chosen
 * decision. creditFold draws the current credits, the submitted ones and a form with the intent
 * 'credit'. Once that form is in the page, syncCredits marks whether the pickers are required, and
 * readCredits takes their values from the sent data.
 */
const credited = (title: string, { band, venue, credit }: PhotoCredit): Markup =>
  html`<div><h4>${title}</h4>${namedFacts({ band, venue, photographer: credit })}</div>`;

export const creditFold = (state: State, held: StaffCase): Markup => {
  if (!held.context) return nothing;
  // Without a creditRequest, proposed is undefined. That drops the approve choice and the
  // submitted facts, and the pickers start from the photo's own credits.
  const { photo, creditRequest: { proposed } = {} } = held.context;
  const decisions = {
    '': 'Choose a credit decision',
    ...(proposed && { approve: 'Approve submitted selection' }),
    change: 'Use the corrected selection below',
    reject: 'Reject this credit request',
  };
  const fields = [
    selectField('decision', 'Credit decision', Object.entries(decisions)),
    photoCreditFields(state, proposed ?? photo),
    requiredText('memberMessage', 'Member-visible credit decision', 1000),
  ];
  return fold('Review exact photo credits', [
    html`<button type="button" class="ci-photo" data-ci="photo">
      <img src="${photo.src}" alt="Photo submitted for a private credit correction" loading="lazy">
      <span class="hint">Open the photo to inspect it before choosing credits.</span>
    </button>`,
    credited('Current credits', photo),
    proposed && credited('Submitted selection', proposed),
    actionForm(held, 'credit', fields, plainSubmit('Preview current vs corrected credits')),
  ]);
};

/** The pickers are required only if their values will be recorded. */
export const syncCredits = (root: HTMLElement | undefined): void => {
  // Pages without a credit form have no such block, so the call is harmless there.
  const block = root?.querySelector<HTMLElement>('[data-photo-credit-fields]');
  if (!block) return;
  // The flag is 'true' for 'change' only; approving, rejecting and the empty first choice all give
  // 'false'. It is written first, so that syncPhotoCredits runs with the present decision.
  block.dataset.required = String(
    block.closest('form')?.querySelector<HTMLSelectElement>('[name=decision]')?.value === 'change',
  );
  syncPhotoCredits(root);
};

export const readCredits = (data: FormData) => readPhotoCredits(data);
