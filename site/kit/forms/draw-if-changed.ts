import { drawLatest, type Redrawing } from './after-write.ts';
import { presentForm } from './form-values.ts';

/**
 * A form's `latest` where not every conflict is a change of its record (a clash with another shift is none): the page
 * is drawn again, and the person hears of a newer version only when the form's revision has moved.
 */
export const drawIfChanged = async (
  shell: Redrawing,
  form: HTMLFormElement,
  revisionOf: (form: HTMLFormElement) => unknown = ({ dataset }) => dataset.revision,
): Promise<void> => {
  await drawLatest(shell);
  const present = presentForm(form);
  if (present.isConnected && JSON.stringify(revisionOf(present)) === JSON.stringify(revisionOf(form)))
    throw new Error('The record is as it was.');
};
