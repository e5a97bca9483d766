/** Finds a tool of a show in the menu of its tabs. */
import { narrow } from '../../kit/forms/narrow.ts';
import { isPhone } from '../../kit/parts/folding-panel.ts';

/** What people look for when they mean a tool that has another name. */
const otherNames: Record<string, string> = {
  'Run of Show': 'running order, set times, schedule, timeline',
  'Crew coverage': 'staff, shifts, volunteers',
  'Lineup & venue offers': 'bands, artists, booking, holds',
  'Flyer desk': 'poster, artwork',
  'Partner assignments': 'guest list, guestlist',
};

const wordsOf = ({ textContent }: HTMLElement): string =>
  [
    textContent,
    ...Object.entries(otherNames).flatMap(([name, others]) => (textContent.includes(name) ? others : [])),
  ].join(' ');

/** Stands below the field while nothing is called so. */
const noTool = (field: HTMLInputElement): HTMLElement => {
  const label = field.closest('label') as HTMLElement;
  const next = label.nextElementSibling;
  if (next instanceof HTMLElement && next.matches('[role=status]')) return next;
  const line = document.createElement('small');
  line.role = 'status';
  // Stands under what is typed, with the field's own space around it.
  line.className = 'tool-finder';
  label.after(line);
  return line;
};

/** Shows what is called so, also in closed groups; without words the menu is as before. */
export const findTool = (field: HTMLInputElement): void => {
  const menu = field.closest('.comfort-more-menu') as HTMLElement;
  let isFound = narrow(menu.querySelectorAll<HTMLElement>('[data-work-more-links] > a'), field.value, wordsOf);
  for (const group of menu.querySelectorAll('details')) {
    const isAny = narrow(group.querySelectorAll('li'), field.value, wordsOf);
    isFound ||= isAny;
    group.hidden = !isAny;
    group.open = isAny && (!isPhone() || field.value.trim() !== '' || group.querySelector('[aria-current]') !== null);
  }
  noTool(field).textContent = isFound ? '' : 'No tool of this show is called that.';
};
