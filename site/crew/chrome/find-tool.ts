/** Finds a tool of a show in the menu of its tabs. */
import { narrow } from '../../kit/forms/narrow.ts';

/** What people look for when they mean a tool that has another name. */
const otherNames: Record<string, string> = {
  'Run of Show': 'running order, set times, schedule, timeline',
  'Crew coverage': 'staff, shifts, volunteers',
  'Lineup & venue offers': 'bands, artists, booking, holds',
  'Flyer desk': 'poster, artwork',
};

const wordsOf = ({ textContent }: HTMLElement): string =>
  [
    textContent,
    ...Object.entries(otherNames).flatMap(([name, others]) => (textContent.includes(name) ? others : [])),
  ].join(' ');

/** Shows what is called so, also in closed groups; without words the menu is as before. */
export const findTool = (field: HTMLInputElement): void => {
  const menu = field.closest('.comfort-more-menu') as HTMLElement;
  narrow(menu.querySelectorAll<HTMLElement>('[data-work-more-links] > a'), field.value, wordsOf);
  for (const group of menu.querySelectorAll('details')) {
    const isAny = narrow(group.querySelectorAll('li'), field.value, wordsOf);
    group.hidden = !isAny;
    group.open = isAny && (field.value.trim() !== '' || group.querySelector('[aria-current]') !== null);
  }
};
