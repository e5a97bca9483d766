/** Set times are published for one date and one lineup. When either changes in the editor, its box is unticked. */
import { unfold } from '../../kit/page/folds.ts';

/** What each box was ticked for by hand; until then it stands for the saved show. */
const tickedFor = new WeakMap<Element, string>();

const billOf = (form: HTMLFormElement, asSaved: boolean): string => {
  const date = form.elements.namedItem('date') as HTMLInputElement;
  const bands = [...form.querySelectorAll<HTMLInputElement>('[name=artistIds]')]
    .filter((band) => (asSaved ? band.defaultChecked : band.checked))
    .map(({ value }) => value);
  return [asSaved ? date.defaultValue : date.value, ...bands.sort()].join();
};

/** Called for every change in the form; says whether it took the tick away. */
export const reviewApproval = (form: HTMLFormElement, changed: EventTarget | null): boolean => {
  const box = form.elements.namedItem('publishSetTimes') as HTMLInputElement;
  if (changed === box) tickedFor.set(box, billOf(form, false));
  if (!box.checked || billOf(form, false) === (tickedFor.get(box) ?? billOf(form, true))) return false;
  box.click();
  unfold(box);
  return true;
};
