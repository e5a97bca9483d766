/** One phase: its guidance, its form, its review, and the assignments for it. */
import { path } from '../../kit/answers.ts';
import { area, box } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  actions,
  asTyped,
  button,
  errorLine,
  fieldset,
  fileLine,
  fold,
  formGrid,
  hint,
  hinted,
  linkButton,
  note,
  section,
  submitButton,
  toned,
  toneOf,
} from '../../kit/parts.ts';
import { withReturn } from '../../kit/return-links.ts';
import { pictures } from '../../kit/small-markup.ts';
import type { GuidedView, GuidePhase, PhaseField } from '../../records/production-records.ts';
import { featureRequestMarkup } from '../homepage-feature-request.ts';
import { needsDateRequest } from '../shared/phase-rules.ts';
import { fieldHTML, primaryBands, shownFields } from './fields.ts';
import { correctionsMarkup, exceptionsMarkup, guidanceMarkup, requirementMarkup } from './guidance.ts';
import { chooser, guideForm, type LateParts, listOf, mayEdit, range, statusBadge } from './guide-parts.ts';
import { homepageTicket } from './public-listing.ts';

/**
 * The proposal fields that are asked first. `phaseFields` uses the list only to sort fields into
 * two groups; their order on the page is that of the phase's definition.
 */
const shortProposalFields = ['name', 'date', 'showType', 'genres', 'angle', 'venueVision'];

/**
 * Replaces label and help of the `angle` field in the short proposal, where a sentence or two is
 * enough.
 */
const shortConcept = {
  label: 'Short show concept',
  help: 'In a sentence or two, describe the bill you’re proposing and what makes it distinct.',
};

const dateRequestStatuses: Record<string, string> = {
  draft: 'Draft · not sent',
  requested: 'Waiting for K.X',
  approved: 'Approved',
  declined: 'Declined · revise and resend',
};

/** For a draft without an approved date, the proposal starts with the date request. */
const isDateIntake = ({ guide }: GuidedView, { id }: GuidePhase): boolean =>
  id === 'proposal' && guide.dateRequestMode === 'phase-one';

/** Until that request is sent, the rest of the proposal is folded. */
export const isShortFirst = (view: GuidedView, phase: GuidePhase): boolean =>
  isDateIntake(view, phase) && needsDateRequest(view.guide);

/* ---- Above the form; the live channel redraws this ---- */

const dateRequestLine = ({ guide: { dateApproval } }: GuidedView): Markup => {
  // A status that is missing or has no text here is shown as `requested`, so the line never ends
  // up without a status.
  const status = dateApproval?.status in dateRequestStatuses ? dateApproval.status : 'requested';
  // The span is drawn even without a note, so its hook exists either way.
  const said = html`<span data-date-decision-note>${dateApproval?.note && ` · ${dateApproval.note}`}</span>`;
  return html`<p class="note" data-tone="${toneOf(status)}" data-phase-date-request>
    <span>Date request <strong>${dateRequestStatuses[status]}</strong>${said}</span>
  </p>`;
};

/**
 * The guidance above the form. It has no inputs of its own to lose, and `paintGuidance` calls it
 * again with a newer view, so it must depend on its arguments alone.
 */
export const standingMarkup = (view: GuidedView, phase: GuidePhase): Markup => {
  const { id, status, report, stop, fields } = phase;
  const { guide } = view;
  const isShort = isShortFirst(view, phase);
  const checklist = requirementMarkup(phase);
  // For a date intake the checklist is wrapped and merely hidden while the short proposal comes
  // first, so it stays in the page. Other phases show it without a wrapper.
  return html`${guidanceMarkup(view, phase)}
    ${isDateIntake(view, phase) ? html`<div data-full-proposal-checks ${isShort && html`hidden`}>${checklist}</div>` : checklist}
    ${!isShort && stop && fold('SOP checkpoint', asTyped(stop))}
    ${id === 'assets' && hint(`${listOf(fields.confirmedBands).length} / ${primaryBands(guide).length} bands confirmed · ${guide.rules.lineupPercent}% required`)}
    ${id === 'proposal' && dateRequestLine(view)}
    ${
      report?.note &&
      note(status === 'passed' ? 'info' : 'warning', asTyped(report.note), {
        title: report.proofRequired ? 'K.X requested proof' : 'K.X feedback',
        className: 'guide-feedback',
      })
    }
    ${status === 'changed' && note('warning', 'Saved work or evidence changed after the last submission. Review it and resubmit.')}`;
};

/* ---- The form ---- */

export const fieldGrid = (view: GuidedView, phase: GuidePhase, fields: PhaseField[], prefix?: string): Markup =>
  formGrid(fields.map((field) => fieldHTML(field, phase.fields[field.id], view, prefix)));

/**
 * Chooses between one grid for an ordinary phase and two groups for a date intake. The second
 * group is folded until the date request is sent, but its fields remain part of the same form.
 */
const phaseFields = (view: GuidedView, phase: GuidePhase): Value => {
  if (!isDateIntake(view, phase)) return fieldGrid(view, phase, shownFields(phase.definition, view.guide));
  const isShort = ({ id }: PhaseField) => shortProposalFields.includes(id);
  // Spreads the field into a copy, so the phase's shared definition keeps its own wording.
  const short = phase.definition
    .filter(isShort)
    .map((field) => (field.id === 'angle' ? { ...field, ...shortConcept } : field));
  return [
    section('Short show proposal', fieldGrid(view, phase, short), {
      level: 3,
      attributes: html`aria-label="Short show proposal"`,
    }),
    fold(
      'Lineup and full proposal details',
      fieldGrid(
        view,
        phase,
        phase.definition.filter((field) => !isShort(field)),
      ),
      {
        open: !isShortFirst(view, phase),
        attributes: html`data-proposal-details`,
      },
    ),
  ];
};

const reportFields = ({ tasks }: GuidedView, phase: GuidePhase): Markup => {
  // A phase without a report yet lacks these values; the defaults let the same fields be drawn
  // empty.
  const { summary = '', links = [], blocker = '', evidenceTaskIds = [] } = phase;
  const field = (control: Markup) => html`<div class="guide-field">${control}</div>`;
  // Each tick submits a task id under the shared name `evidence`, and the saved ids are ticked
  // again.
  const evidence = tasks.map(({ id, title }) => box('evidence', title, id, evidenceTaskIds.includes(id)));
  return html`<div class="stack">
    ${field(area('summary', 'Show your work (optional)', summary, html`maxlength="6000"`))}
    ${field(area('links', 'Proof links (optional) / one HTTPS link per line', links.join('\n'), html`maxlength="40000"`))}
    ${fileLine('proof', 'Attach proof (optional) / JPEG, PNG or WebP, up to 4 MB each', { accept: pictures, attributes: html`multiple` })}
    ${
      tasks.length > 0 &&
      fieldset('Supporting assignments', html`<div class="guide-ticks">${evidence}</div>`, { className: 'guide-field' })
    }
    ${hinted(area('blocker', 'Stuck? Record the blocker here', blocker, html`maxlength="3000"`), 'Saving this blocker notifies K.X.')}
  </div>`;
};

/** The frame of an autosaving form. Its error line, conflict and bar stay visible together. */
export const phaseFormFrame = (
  view: GuidedView,
  phase: GuidePhase,
  body: Value,
  bar: { state: string; buttons: Value },
  hook?: Markup,
): Markup =>
  html`<form class="agency-form phase-form" data-guide-form="phase" data-phase="${phase.id}" novalidate ${hook}>
    <fieldset class="phase-body" ${!mayEdit(view) && html`disabled`}>
      <legend hidden>${phase.title}</legend>
      ${!mayEdit(view) && hint('You can read this phase. The show’s lead and its editors change it.')}
      ${body}
      <div class="phase-foot">
        ${errorLine()}
        <div class="action-bar" data-primary-actions>
          <p class="guide-draft-state" aria-live="polite">${bar.state}</p>
          <div class="actions">${bar.buttons}</div>
        </div>
      </div>
    </fieldset>
  </form>`;

/**
 * Puts together the fields, the artwork links, the report and the buttons. A reader without
 * editing rights gets the same form, which `phaseFormFrame` disables as a whole.
 */
const phaseForm = (view: GuidedView, phase: GuidePhase): Markup => {
  const isIntake = isDateIntake(view, phase);
  const isShort = isShortFirst(view, phase);
  // The current address is added to the link, so the flyer page can lead back to this phase.
  const flyers = (place: string, label: string) =>
    linkButton(withReturn(path`#/operations/${view.event.id}/flyers/${place}`, location.hash), label, { small: true });
  const report = reportFields(view, phase);
  const body = [
    phaseFields(view, phase),
    phase.id === 'assets' &&
      view.rights.assign &&
      actions([flyers('new-flyer', 'Commission artwork'), flyers('new-upload', 'Upload an existing flyer')]),
    isShort ? fold('Your phase report and optional proof', report) : section('Your phase report', report, { level: 3 }),
  ];
  // For a date intake both sending buttons are drawn and one of them is hidden. `paintGuidance`
  // later only switches that attribute, so a button left out here could not appear without a
  // redraw.
  const buttons = [
    button('Save draft', { submit: true, name: 'intent', value: 'save' }),
    isIntake &&
      submitButton('Submit Phase 1 date request', {
        name: 'intent',
        value: 'request-dates',
        attributes: html`${!isShort && html`hidden`}`,
      }),
    submitButton(isIntake ? 'Submit full Phase 1 for approval' : 'Submit phase to K.X', {
      name: 'intent',
      value: 'submit',
      disabled: !phase.canSubmit,
      attributes: html`title="${phase.nextAction}" ${isShort && html`hidden`}`,
    }),
  ];
  return phaseFormFrame(view, phase, body, { state: 'Saved draft', buttons });
};

/**
 * The keys are the values sent as `status`. `sendGuideForm` recognises an approval by `passed`, so
 * that key has to stay the same in both places.
 */
const decisions = {
  passed: 'Pass',
  revision: 'Needs revision',
  proof_required: 'Send back and require proof',
  failed: 'Fail / leadership decision',
};

/** The live channel redraws this too, unless somebody is typing in it. */
export const reviewMarkup = (view: GuidedView, phase: GuidePhase): Markup => {
  const fields = [
    html`<h3>K.X phase review</h3>`,
    chooser('status', 'Decision', Object.entries(decisions), '', html`required`),
    correctionsMarkup(phase),
    area('note', 'Review notes / name the changes needed', '', html`maxlength="4000"`),
  ];
  // Needs a right to review and a submitted report. Once a decision is recorded and the status
  // changes, the next repaint removes the form.
  const isAsked = (view.rights.admin || view.rights.phaseReview) && phase.report?.status === 'submitted';
  // Exceptions stand outside the condition and are drawn whether or not a review is due.
  return html`${isAsked && guideForm('review', fields, submitButton('Record review'), { phase: phase.id, boxed: true })}${exceptionsMarkup(view, phase)}`;
};

/**
 * Separate from the header so that the live repaint can replace the dates and the overdue warning
 * without touching the title.
 */
export const datesMarkup = (phase: GuidePhase): Markup =>
  html`${range(phase)} ${phase.overdue && toned('stopped', 'Past deadline · leadership review needed')}`;

/**
 * Lays out an open phase from top to bottom. The dates, the standing and the review sit in
 * elements with their own hooks, which `paintGuidance` refills through the same functions. The
 * form between them is left out of that, so typed text survives a live change.
 */
export const phaseContent = (view: GuidedView, phase: GuidePhase, late: LateParts): Markup =>
  html`<header class="phase-head">
      <h2>${phase.title}</h2> ${statusBadge(phase)}
      <p class="head-line" data-phase-dates>${datesMarkup(phase)}</p>
      ${phase.intro && html`<p class="phase-intro">${phase.intro}</p>`}
    </header>
    <div class="phase-standing" data-phase-standing>${standingMarkup(view, phase)}</div>
    ${phase.id === 'promo' && [homepageTicket(view), featureRequestMarkup(view)]}
    ${phaseForm(view, phase)}
    <div class="stack" data-phase-review>${reviewMarkup(view, phase)}</div>
    ${late.support(view, phase)}`;
