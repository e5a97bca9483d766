/** Finds a tool of a show in the menu of its tabs. */
import { narrow } from '../../kit/forms/narrow.ts';

/** Shows what is called so, also in closed groups; without words the menu is as before. */
export const findTool = (field: HTMLInputElement): void => {
  const menu = field.closest('.comfort-more-menu') as HTMLElement;
  narrow(menu.querySelectorAll<HTMLElement>('[data-work-more-links] > a'), field.value);
  for (const group of menu.querySelectorAll('details')) {
    const isAny = narrow(group.querySelectorAll('li'), field.value);
    group.hidden = !isAny;
    group.open = isAny && (field.value.trim() !== '' || group.querySelector('[aria-current]') !== null);
  }
};
