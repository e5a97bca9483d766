/** When a visitor comes back from a show's page, the list scrolls to the show they had opened. */
import { decoded } from '../kit/answers.ts';
import { landingOrigin, rememberLandingShow } from '../shows/shared/landing-return.ts';
import { landing, part } from './landing.ts';
import { rememberShowFilters } from './show-controls.ts';

/** Remembers the place in the list before a show's page opens. */
export const noteDeparture = (id: string, { agenda = false } = {}): void => {
  rememberShowFilters(false);
  rememberLandingShow(id, location.hash, scrollY, { agenda });
};

/** The same for a link to a show's page. */
export const noteLink = (link: HTMLElement): void => {
  const page = link.getAttribute('href') ?? '';
  noteDeparture(decoded(page.slice('/community/show/'.length)), { agenda: 'landingShow' in link.dataset });
};

/** Returns whether there was a place to go back to. */
export const restoreLandingOrigin = (): boolean => {
  const origin = landingOrigin();
  if (!origin || origin.hash !== location.hash) return false;
  const hook = origin.agenda ? 'data-landing-show' : 'data-show';
  const openers = part('shows').querySelectorAll<HTMLElement>(`[${hook}="${CSS.escape(origin.id)}"]`);
  const opener = [...openers].find((element) => !element.closest('[hidden]'));
  const fallback = part(landing.view === 'calendar' ? 'calendar-month' : 'result-count');
  opener?.closest('details')?.setAttribute('open', '');
  if (opener && !opener.offsetHeight) part<HTMLInputElement>('more-shows').checked = true;
  (opener ?? fallback).focus({ preventScroll: true });
  scrollTo({ top: origin.top, behavior: 'instant' });
  // In a long list, the rows above have no exact height yet, so the show may have moved.
  if (opener?.closest('.is-long')) opener.scrollIntoView({ block: 'nearest' });
  return true;
};
