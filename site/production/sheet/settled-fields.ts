/** For a form whose facts may be settled while somebody types: it then stands without their fields. */
import { drawLatest, type Redrawing } from '../../kit/forms/after-write.ts';
import { presentForm } from '../../kit/forms/form-values.ts';
import { offerTexts } from '../../kit/forms/unplaced-typing.ts';
import { noteWritten } from '../../kit/forms/written-fields.ts';

/**
 * A form's `onConflict`, as `drawLatest`. What was written in a field that is gone is there to be copied; it fails
 * then, so that the form does not say that all is kept.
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
