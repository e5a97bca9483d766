/** One phase's fields on another page, for example beside an assignment for that phase. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { button, fold, linkButton, section } from '../../kit/parts.ts';
import type { GuidedView, GuidePhase, PhaseId } from '../../records/production-records.ts';
import { fieldHistoryPanel } from '../shared/field-history-panel.ts';
import { phaseArchiveView } from '../shared/phase-rules.ts';
import { shownFields } from './fields.ts';
import { liveHeader, mayEdit, range, statusBadge } from './guide-parts.ts';
import { fieldGrid, phaseFormFrame } from './phase-content.ts';
import { phaseRecord } from './phase-record.ts';

/**
 * The record type demands a heading for each phase id, so a new phase does not compile until it
 * has one here.
 */
const sheetHeadings: Record<PhaseId, string> = {
  proposal: 'Show concept & requests',
  assets: 'Artwork & ticket copy',
  promo: 'Release & participant access',
  structure: 'Schedule & promotion plan',
  public: 'Campaign activity',
  content: 'Production requirements',
  final: 'Crew & band handoffs',
  showweek: 'Show-day notes & guestlist',
  postshow: 'Delivery & recap',
};

/**
 * Draws one phase as a fold. An archived phase shows its read-only record under its own title and
 * gets no form. Any other gets the form that the guide itself uses, with a shorter set of buttons.
 */
export const sheetPhase = (view: GuidedView, phase: GuidePhase, open = false): Markup => {
  const { id, title, definition } = phase;
  if (phaseArchiveView(view.guide, id)) return fold(title, phaseRecord(view, phase), { open });
  // Submitting is not possible here, only saving; the link leads to the full report for that.
  const buttons = [
    linkButton(path`#/production/${view.event.id}/${id}`, 'Open phase report', { kind: 'text' }),
    button('Save now', { submit: true, name: 'intent', value: 'save' }),
  ];
  // The prefix sets these fields apart from the same phase's fields drawn elsewhere, for example
  // `sheet-promo`.
  const fields = fieldGrid(view, phase, shownFields(definition, view.guide), `sheet-${id}`);
  return fold(
    sheetHeadings[id],
    [
      phaseFormFrame(view, phase, fields, { state: `Saved to ${view.event.title}`, buttons }, html`data-guide-sheet`),
      fieldHistoryPanel('Field history', html`data-phase-field-history="${id}"`),
    ],
    { open, line: range(phase), stamp: statusBadge(phase), attributes: html`data-sheet-phase="${id}"` },
  );
};

/**
 * Gives nothing for an id that is not among the steps, or for somebody who may not edit the show.
 * Callers can therefore insert the result without a check.
 */
export const inlinePhase = (view: GuidedView, id: string): Markup => {
  const phase = view.guide.steps.find((step) => step.id === id);
  if (!phase || !mayEdit(view)) return nothing;
  return section('Linked Show Sheet fields', [liveHeader, sheetPhase(view, phase)], {
    attributes: html`data-guide-shell`,
  });
};
