import { errorLine } from '../../kit/forms/form-values.ts';
import { unfold } from '../../kit/page/folds.ts';

/** Refuses to hand in a report while an image is chosen, but not added: afterwards, nobody could add it any more. */
export const checkImageAdded = (report: HTMLFormElement): void => {
  const fields = report.closest('section')?.querySelectorAll<HTMLInputElement>('[type=file]') ?? [];
  const chosen = [...fields].find(({ files }) => files?.length);
  if (!chosen) return;
  unfold(chosen);
  const clearRefusal = () => errorLine(report).replaceChildren();
  chosen.addEventListener('change', clearRefusal, { once: true });
  chosen.form?.addEventListener('kx-form-saved', clearRefusal, { once: true });
  const add = chosen.form?.querySelector('[type=submit]')?.textContent;
  throw new Error(`The chosen image is not added yet. Press “${add}” first, or remove the file.`);
};
