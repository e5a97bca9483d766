/** Moves the member to one part of a phase: from the checklist, from a review's corrections, or by a link. */
import { unfold } from '../../kit/page/folds.ts';
import { pathOf } from '../../kit/return-links.ts';

const inPhase = (selector: string): string => `[data-guide-form="phase"] :is(${selector})`;

const places: Record<string, string> = {
  requirements: '.phase-requirements',
  review: '[data-guide-form="review"]',
  feedback: '[data-guide-phase] .guide-feedback',
  submit: inPhase('[name="intent"][value="submit"]'),
  summary: inPhase('[name="summary"]'),
  evidence: inPhase('[name="links"]'),
  blocker: inPhase('[name="blocker"]'),
  venueVision: inPhase('[data-request-venues], [data-guide-field="venueVision"]'),
  ticketUrl: '[data-guide-field="ticketUrl"], [data-guide-form="homepage-ticket"] [name="url"]',
};

const fieldPlace = (key: string): string =>
  inPhase(
    ['guide-field', 'guide-table', 'lineup-summary', 'schedule-summary']
      .map((hook) => `[data-${hook}="${CSS.escape(key)}"]`)
      .join(),
  );

const controls = 'input:not([type="hidden"], [hidden]), select, textarea, summary, button, a';

const goTo = (found: HTMLElement | null): void => {
  // A picker has its value in a hidden control, so use the visible element around it.
  const target = found?.hidden && found.matches('input') ? found.parentElement : found;
  if (!target) return;
  unfold(target);
  (target.closest('label') ?? target).scrollIntoView({ block: 'center', behavior: 'instant' });
  const control = target.matches(controls) ? target : target.querySelector<HTMLElement>(controls);
  if (!control) target.tabIndex = -1;
  (control ?? target).focus({ preventScroll: true });
};

export const focusPart = (root: Element, key: string): void => goTo(root.querySelector(places[key] ?? fieldPlace(key)));

/**
 * Moves to the part that an address names: a staff form (`…/date`, `…/proposal/focus-date`) or a part of the phase
 * (`…/focus-<key>`).
 */
export const followDeepLink = (root: Element, hash: string): void => {
  const [, section, key] = /^#\/production\/[^/]+\/([^/]+)(?:\/focus-([A-Za-z\d-]+))?$/.exec(pathOf(hash)) ?? [];
  const kind = ['date', 'guestlist-time', 'link'].find((one) => one === (key ?? section));
  const form = kind && root.querySelector<HTMLElement>(`[data-guide-form="${kind}"]:not([hidden])`);
  if (form) goTo(form);
  else if (key) focusPart(root, key);
};
