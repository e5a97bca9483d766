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

/** By form: the approved date and lineup of a tick that was removed here. */
const removedFor = new WeakMap<Element, string>();

/**
 * Call it for every change in the form. Returns whether it removed the tick. The tick comes back with the old date and
 * lineup, as a date that is being corrected is another one for a moment.
 */
export const reviewApproval = (form: HTMLFormElement, changed: EventTarget | null): boolean => {
  const box = form.elements.namedItem('publishSetTimes') as HTMLInputElement;
  const bill = billOf(form, false);
  if (changed === box) {
    tickedFor.set(box, bill);
    removedFor.delete(form);
  }
  if (!box.checked) {
    if (removedFor.get(form) === bill) box.click();
    return false;
  }
  const approved = tickedFor.get(box) ?? billOf(form, true);
  if (bill === approved) return false;
  box.click();
  removedFor.set(form, approved);
  unfold(box);
  return true;
};
