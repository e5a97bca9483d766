/** Set times are approved for one date and one lineup. If either changes in the editor, the approval is unticked. */
import { unfold } from '../../kit/page/folds.ts';

/** The date and lineup for which each checkbox was ticked by hand. Until then, those of the saved show count. */
const tickedFor = new WeakMap<Element, string>();

const billOf = (form: HTMLFormElement, asSaved: boolean): string => {
  const date = form.elements.namedItem('date') as HTMLInputElement;
  const bands = [...form.querySelectorAll<HTMLInputElement>('[name=artistIds]')]
    .filter((band) => (asSaved ? band.defaultChecked : band.checked))
    .map(({ value }) => value);
  return [asSaved ? date.defaultValue : date.value, ...bands.sort()].join();
};

/** Call it for every change in the form. Returns whether it removed the tick. */
export const reviewApproval = (form: HTMLFormElement, changed: EventTarget | null): boolean => {
  const box = form.elements.namedItem('publishSetTimes') as HTMLInputElement;
  if (changed === box) tickedFor.set(box, billOf(form, false));
  if (!box.checked || billOf(form, false) === (tickedFor.get(box) ?? billOf(form, true))) return false;
  box.click();
  unfold(box);
  return true;
};
