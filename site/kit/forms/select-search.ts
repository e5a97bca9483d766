/** The search box beside a plain choice list. */
import { sought } from '../words.ts';

const drawnOptions = new WeakMap<HTMLSelectElement, HTMLOptionElement[]>();
const alwaysOffered = ['', '__new__', '__text__'];

/** Filters the choice list that belongs to a search field. The chosen option and the special ones always stay. */
export const filterNativeSelect = (box: HTMLInputElement): void => {
  const { selectSearchId, selectSearchTarget } = box.dataset;
  const list = selectSearchId
    ? document.getElementById(selectSearchId)
    : box.form?.elements.namedItem(selectSearchTarget ?? '');
  if (!(list instanceof HTMLSelectElement)) return;
  const all = drawnOptions.get(list) ?? [...list.options];
  drawnOptions.set(list, all);
  const query = sought(box.value.trim());
  const { value } = list;
  list.replaceChildren(
    ...all.filter(
      (option) => alwaysOffered.includes(option.value) || option.value === value || sought(option.text).includes(query),
    ),
  );
  list.value = value;
};
