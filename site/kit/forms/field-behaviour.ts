/** The code behind the fields of the house. It loads with the first page that holds one of them. */
import { bindClockControls } from './clock-fields.ts';
import { refreshChoicePicker } from './form-controls.ts';
import { bindMoneyControls } from './money.ts';
import { mountPasswordControls } from './password-field.ts';
import { mountCrewPickers } from './searchable-pickers.ts';

export { clearInvalid, reportInvalid } from './field-messages.ts';
export { checkVisible, filterNativeSelect, flipFirstChoice, refreshChoicePicker } from './form-controls.ts';

bindClockControls();
bindMoneyControls();
mountPasswordControls();

/** Photo credits come with the few forms that ask for them. */
export const syncCredits = async (root: ParentNode): Promise<void> => {
  if (root.querySelector('[data-photo-credit-fields]'))
    (await import('./photo-credit-fields.ts')).syncPhotoCredits(root);
};

export const mountFields = (root: ParentNode): void => {
  mountCrewPickers(root);
  root.querySelectorAll('[data-picker]').forEach(refreshChoicePicker);
  void syncCredits(root);
};
