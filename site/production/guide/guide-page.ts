/*
 * Builds the markup of the whole guide around one chosen phase: notices, progress, phase switcher,
 * tools fold, step rail and the phase itself. `guideMarkup` is the entry; it asks the phase rules
 * whether the phase is a record, and that answer selects the notice and either the read-only
 * record or the editable content. Nothing is stored here, and the result depends on the view, the
 * phase and the late parts passed in. The chosen phase must be the same object as the one in the
 * view's steps, since it is found by identity. The data attributes are the hooks by which other
 * code updates the page.
 */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { button, errorLine, fold, hint, iconButton, note, toneOf } from '../../kit/parts.ts';
import type { GuidedView, GuidePhase, ShowGuide } from '../../records/production-records.ts';
import { phaseArchiveView, phaseHistoryLocked, phaseShowLabels } from '../shared/phase-rules.ts';
import { actionButton, type LateParts, mayEdit, statusName } from './guide-parts.ts';
import { phaseContent } from './phase-content.ts';
import { recordedPhase } from './phase-record.ts';
import './guide.css';

/**
 * Shared with the live repaint, so the drawn and the updated line read the same, for example `3 of
 * 9 phases passed`.
 */
export const passedLine = ({ passed, steps }: ShowGuide): string => `${passed} of ${steps.length} phases passed`;

/**
 * Show states without a label get no notice, as the empty title ends the last expression early.
 */
const stateNotice = (view: GuidedView, isRecord: boolean): Value => {
  const { showState } = view.guide;
  const title = phaseShowLabels[showState];
  const isPast = showState === 'past';
  const onRecord = `Phase records and decisions are available here.${phaseHistoryLocked(view.guide) ? ' This history is read-only.' : ''}`;
  const afterShow = isRecord ? 'Past phase reports and decisions are read-only.' : 'Post-show work for this event.';
  // Offered only to editors who look at a recorded phase of a past show. It leads to `postshow`,
  // where the remaining work is.
  const closeout =
    isPast &&
    isRecord &&
    mayEdit(view) &&
    actionButton('phase', 'Open closeout', { attributes: html`data-phase="postshow"` });
  return title && note('info', isPast ? afterShow : onRecord, { title, actions: closeout });
};

/**
 * Drawn hidden and with an empty options container, so a script has to reveal and fill it.
 */
const phaseSwitcher = (steps: GuidePhase[], at: number): Markup => {
  // Beyond either end `to` is undefined, which disables the arrow and leaves out its action. At
  // index 0 of 9 the left arrow is disabled, the picker says Phase 1 of 9, and the right arrow
  // leads to `steps[1]`.
  const arrow = (sign: string, direction: string, to: GuidePhase | undefined) =>
    iconButton(sign, to ? `${direction} phase, ${to.title}` : `${direction} phase`, {
      disabled: !to,
      attributes: to && html`data-guide-action="phase" data-phase="${to.id}"`,
    });
  return html`<div class="phase-switcher" data-phase-switcher hidden>
    ${arrow('←', 'Previous', steps[at - 1])}
    <button type="button" class="phase-picker-open" data-phase-picker-open aria-haspopup="dialog" aria-expanded="false">
      <small>Phase ${at + 1} of ${steps.length}</small> <strong>${steps[at]?.title}</strong>
    </button>
    ${arrow('→', 'Next', steps[at + 1])}
    <dialog class="guide-dialog" aria-label="Choose a phase">
      <header><h2>Choose a phase</h2>${button('Close', { small: true, attributes: html`data-phase-picker-close` })}</header>
      <div data-phase-picker-options></div>
      ${errorLine('', { attributes: html`data-phase-picker-error hidden` })}
    </dialog>
  </div>`;
};

/**
 * A passed step shows a tick in place of its number. The class `guide-step-passed` and the
 * `step-mark` inside it are also what `sendGuideForm` looks for after an approval, so they need to
 * change together.
 */
const rail = (steps: GuidePhase[], chosen: GuidePhase): Markup =>
  html`<nav class="steps guide-steps" aria-label="Show-building phases"><ol>${steps.map((step, at) => {
    const { id, title, status, overdue } = step;
    const isPassed = status === 'passed';
    const own = html`class="step ${step === chosen && 'active'} ${isPassed && 'guide-step-passed'}" data-tone="${toneOf(status)}"`;
    return html`<li><button type="button" ${own} data-guide-action="phase" data-phase="${id}" ${step === chosen && html`aria-current="step"`}>
      <span class="step-mark" aria-hidden="true">${isPassed ? '✓' : at + 1}</span>
      <span class="step-label">${title}</span>
      <small data-guide-nav-status>${statusName(status)}${overdue && ' · overdue'}</small>
    </button></li>`;
  })}</ol></nav>`;

export const guideMarkup = (view: GuidedView, phase: GuidePhase, late: LateParts): Markup => {
  const { guide, cityScope, event } = view;
  const { steps, passed } = guide;
  // `indexOf` compares identity. An equal copy of the phase would give -1, and the heading would
  // read Guide 0.
  const at = steps.indexOf(phase);
  // One answer for the shell attribute, the notice and the choice of content, so that these three
  // agree.
  const isRecord = phaseArchiveView(guide, phase.id);
  return html`<section class="show-guide stack" data-guide-shell ${isRecord && html`data-phase-history-view`}>
    ${cityScope && hint(`Working in ${cityScope.name}`, { attributes: html`data-measure-scene="${cityScope.id}" data-measure-show="${event.id}"` })}
    ${stateNotice(view, isRecord)}
    <div class="guide-top">
      <div class="guide-progress" role="group" aria-label="Optional guide progress">
        <strong>Guide ${at + 1} / ${steps.length}</strong>
        <progress class="thin" data-kx-phase-count aria-label="Passed phases" value="${passed}" max="${steps.length}"></progress>
        <span data-live-passed>${passedLine(guide)}</span>
      </div>
      ${hint('Optional guide for planning, promotion and review.')}
    </div>
    ${phaseSwitcher(steps, at)}
    ${fold('Show tools & decisions', late.tools(view, phase), { boxed: true })}
    <div class="guide-layout">
      ${rail(steps, phase)}
      <section class="guide-phase stack" data-guide-phase="${phase.id}" tabindex="-1" aria-label="Selected phase">${isRecord ? recordedPhase(view, phase) : phaseContent(view, phase, late)}</section>
    </div>
  </section>`;
};
