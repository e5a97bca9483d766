/** For forms whose facts may be decided while somebody is typing, so that their fields disappear. */
import { drawLatest, type Redrawing } from '../../kit/forms/after-write.ts';
import { presentForm } from '../../kit/forms/form-values.ts';
import { offerTexts } from '../../kit/forms/unplaced-typing.ts';
import { noteWritten } from '../../kit/forms/written-fields.ts';

/**
 * Use it as a form's `onConflict`. Text from a field that has disappeared is offered for copying. Then it throws an
 * error, so that the form does not claim to have kept everything.
 */
export const drawLatestWithoutSettled = async (form: HTMLFormElement, shell: Redrawing): Promise<void> => {
  const unplaced = noteWritten(form);
  await drawLatest(shell);
  const settled = presentForm(form).isConnected ? unplaced() : [];
  if (!settled.length) return;
  const reason = `${settled.map(({ label }) => label).join(', ')} can no longer be changed here.`;
  offerTexts(settled, reason);
  throw new Error(reason);
};
