/**
 * The head of a show's pages. The header above names the show, so the page is headed by its tool, with the show's day
 * and place below. The page leaves room for both (`show` of `deskHead`), which a redraw keeps.
 */
import { fill } from '../../kit/markup.ts';
import { dotted } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { crewPageStyle } from '../crew-page-style.ts';
import type { CrewChromeOptions } from './header.ts';

/** What the lit tab says, or the menu that holds it. */
const toolIn = (sticky: HTMLElement): string => {
  const inMenu = sticky.querySelector<HTMLElement>('.comfort-more [data-here]')?.dataset.here;
  return inMenu || sticky.querySelector('.show-workspace-tabs > [aria-current]')?.textContent || '';
};

/** The menu of work tools leads to the lists of all shows: a way back there would stand in the way of the show's own tabs. */
const leaveListsToMenu = (page: HTMLElement, sticky: HTMLElement): void => {
  for (const back of page.querySelectorAll('.kx-back:not([data-way-out] *)'))
    if (sticky.querySelector(`.kx-work-tools-menu a[href="${back.getAttribute('href')}"]`)) back.remove();
};

/** Where no link of the menu is called as the page is, the menu takes the name from the page's heading. */
const nameInMenu = (page: HTMLElement, sticky: HTMLElement, show: string): void => {
  const menu = sticky.querySelector<HTMLElement>('.comfort-more[data-current-section] > summary:not([data-here])');
  const heading = page.querySelector('h1:not(.kx-route-notice > *)')?.textContent?.replace(`${show} · `, '').trim();
  if (menu && heading && heading !== show) menu.dataset.here = heading;
};

export const headShowPage = (page: HTMLElement, sticky: HTMLElement, { show, ...place }: CrewChromeOptions): void => {
  if (!show?.title) return;
  leaveListsToMenu(page, sticky);
  nameInMenu(page, sticky, show.title);
  const facts = page.querySelector('[data-show-facts]');
  if (facts) fill(facts, dotted(dayLabel(show.date, { empty: 'No date', as: 'Mar 5' }), show.venue));
  const name = page.querySelector('.tool-name');
  const tool = toolIn(sticky);
  if (!name || !tool || page.querySelector('h1')?.textContent?.trim() !== show.title) return;
  name.textContent = tool;
  crewPageStyle.mark(name, crewPageStyle.tone(place));
};
