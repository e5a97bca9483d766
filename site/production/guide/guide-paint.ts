/** Updates a drawn guide for newer phases. Only differences are changed, so nobody loses their place. */

import { setDisabled } from '../../kit/forms/disabling.ts';
import { hasTyping } from '../../kit/forms/typing.ts';
import { built, type Markup } from '../../kit/markup.ts';
import { setText } from '../../kit/page/set-text.ts';
import { redraw, redrawAs } from '../../kit/redraw.ts';
import type { GuidedView } from '../../records/production-records.ts';
import { readyLine } from './guidance.ts';
import { passedLine } from './guide-page.ts';
import { datesMarkup, isShortFirst, reviewMarkup, standingMarkup } from './phase-content.ts';
import { dateForm } from './staff-decisions.ts';

/**
 * The markup last painted into each element. The weak keys let elements that have left the page be
 * collected.
 */
const painted = new WeakMap<Element, string>();

/**
 * Compares markup with markup, not with the page. An element that was never painted here is
 * therefore redrawn on the first call, even if it already looks the same.
 */
const repaint = (element: Element | null, markup: Markup, draw = redraw): void => {
  if (!element || painted.get(element) === String(markup)) return;
  painted.set(element, String(markup));
  draw(element, markup);
};

/**
 * Safe to call with any part of the guide missing from the root: absent regions and buttons are
 * skipped. The markup comes from the functions that drew the page first.
 */
export const paintGuidance = (root: Element, view: GuidedView): void => {
  const { guide, project } = view;
  for (const phase of guide.steps) {
    const region = root.querySelector(`[data-guide-phase="${phase.id}"]`);
    if (region) {
      repaint(region.querySelector('[data-phase-dates]'), datesMarkup(phase));
      repaint(region.querySelector('[data-phase-standing]'), standingMarkup(view, phase));
      const review = region.querySelector('[data-phase-review]');
      // A review that is skipped is not recorded as painted either, so a later call can still
      // bring it up to date.
      if (review && !hasTyping(review)) repaint(review, reviewMarkup(view, phase));
    }
    // Searched from the root and not from the region, so a phase form is found even where no guide
    // region surrounds it.
    const intent = (value: string) =>
      root.querySelector<HTMLButtonElement>(
        `[data-guide-form="phase"][data-phase="${phase.id}"] [name="intent"][value="${value}"]`,
      );
    const submit = intent('submit');
    if (!submit) continue;
    setDisabled(submit, !phase.canSubmit);
    submit.title = phase.canSubmit ? 'Submit this saved version' : phase.nextAction;
    // Exactly one of the two sending buttons shows. While the date request is still needed, the
    // full submission hides and `request-dates` appears.
    submit.hidden = isShortFirst(view, phase);
    intent('request-dates')?.toggleAttribute('hidden', !submit.hidden);
  }
  // `dateForm` returns the form element itself, so the element is redrawn as its new version and
  // not filled with a second form.
  repaint(root.querySelector('[data-guide-form="date"]'), dateForm(guide), (form, markup) =>
    redrawAs(form, built(markup).firstElementChild as Element),
  );
  setText(root.querySelector('[data-a45-total]'), readyLine(guide.progress));
  setText(root.querySelector('[data-live-passed]'), passedLine(guide));
  root.querySelector('[data-kx-phase-count]')?.setAttribute('value', String(guide.passed));
  // Gives the priority choices the current revision, so they do not keep the one they were drawn
  // with.
  for (const choice of root.querySelectorAll<HTMLElement>('[data-work-priority]'))
    choice.dataset.revision = String(project.revision);
};
