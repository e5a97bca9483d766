/** What stands below a phase: its work, what was decided about it, and the tools of its show. */
import { area, checked, consent, reasonField, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, nothing, spaced } from '../../kit/markup.ts';
import { asTyped, button, cluster, emptyLine, facts, fold, foldList, hint } from '../../kit/parts.ts';
import { instantLabel } from '../../kit/time/labels.ts';
import type { GuidedView, GuidePhase } from '../../records/production-records.ts';
import { phaseArchiveView } from '../shared/phase-rules.ts';
import { focusButton, instead } from './guidance.ts';
import { guideForm, type PhaseFoot } from './guide-parts.ts';
import { toolsMarkup } from './guide-tools.ts';
import { historyMarkup } from './phase-content.ts';
import { supportMarkup } from './phase-support.ts';

/** Who is concerned, and what was decided. */
export const decisionsMarkup = ({ event, guide }: GuidedView, phase: GuidePhase): Markup => {
  // With an archive view, corrections come as plain text instead of focus buttons, and the
  // checkpoint is left out. The history stays readable either way.
  const readOnly = phaseArchiveView(guide, phase.id);
  const { contract, exceptions, history } = phase;
  const { owner, deadline } = contract;
  // The times of deadlines, exceptions and decisions are all read in the zone of the event, not of
  // the reader.
  const moment = (at?: string) => instantLabel(at, { zone: event.timeZone, empty: 'Not set' });
  const people = [
    facts([
      ['Show owner', `${owner?.name || 'Not assigned'}${owner?.username ? ` / @${owner.username}` : ''}`],
      ['Venue', guide.contacts.venue],
      ['Reviewer', contract.approver],
      ['Due rule', contract.dueRule],
      ['Evidence', contract.evidence],
      ['After approval', contract.effects],
    ]),
    deadline && asTyped(`Deadline decision: ${deadline.reason} / ${moment(deadline.at)}`),
  ];
  const waived = exceptions.map(({ label, reason, replacement, actorName, at, revoked, invalidatedAt }) => {
    // A changed fact outranks a revocation, so an exception with both marks asks for reapproval.
    // One with neither mark counts as approved.
    const state = invalidatedAt ? 'Facts changed / reapproval needed' : revoked ? 'Revoked' : 'Approved';
    return html`<li><strong>${label} / ${state}</strong>${asTyped(reason)}${hint(`${actorName} / ${moment(at)}`)}${instead(replacement)}</li>`;
  });
  const decisions = history.map(
    (entry) => html`<li>
      <strong>${spaced(entry.status)}</strong>
      ${hint(`Submitted by ${entry.submittedBy} / ${moment(entry.submittedAt)}`)}
      ${entry.reviewedAt && hint(`Reviewed by ${entry.reviewedBy} / ${moment(entry.reviewedAt)}`)}
      ${entry.note && asTyped(entry.note)}
      ${entry.corrections.length > 0 && cluster(entry.corrections.map((one) => (readOnly ? html`<span>${one.label}</span>` : focusButton(one))))}
    </li>`,
  );
  // An empty exception history is left out, while an empty decision history stays and says that
  // nothing was submitted.
  return html`${[
    fold('People & approval', people),
    waived.length > 0 &&
      fold(`Requirement exception history / ${waived.length}`, html`<ol class="guide-history">${waived}</ol>`),
    fold(
      `Decision history · ${decisions.length}`,
      decisions.length ? html`<ol class="guide-history">${decisions}</ol>` : emptyLine('No submissions yet.'),
    ),
    !readOnly && phase.stop && fold('SOP checkpoint', asTyped(phase.stop)),
  ]}`;
};

export const exceptionsMarkup = ({ rights }: GuidedView, { id, requirements }: GuidePhase): Markup => {
  if (!rights.admin) return nothing;
  // A requirement that is done stays in the list while it has an exception, because this form is
  // also where the exception is revoked.
  const open = requirements.filter(({ done, exception }) => !done || exception);
  // The blocker is recognised by its exact label, so another wording of that label would bring it
  // into the choices. The form sends the key; the suffix is for the reader.
  const choices = open
    .filter(({ label }) => label !== 'Resolve the recorded blocker')
    .map(({ key, label, exception }) => [key, exception ? `${label} / exception approved` : label] as const);
  // The first choice has an empty value, so with `required` the browser refuses the form until a
  // requirement is picked.
  const fields = [
    selectField('key', 'Requirement', [['', 'Choose a specific requirement'], ...choices], '', {
      attributes: html`required`,
    }),
    reasonField('Reason', 2000),
    area('replacement', 'Required alternative / optional', '', html`maxlength="2000"`),
    checked('revoke', 'Revoke the selected requirement’s exception'),
    consent('confirm', 'I approve this exact requirement decision.'),
  ];
  return fold('Admin / named requirement exceptions', [
    hint(
      'Date approval, phase order and recorded blockers cannot be waived. Changing the facts requires a new exception review.',
    ),
    open.length
      ? guideForm('exception', fields, button('Record requirement decision', { submit: true }), { phase: id })
      : emptyLine('No missing requirement needs an exception.'),
  ]);
};

/**
 * An archived phase keeps its decisions and tools, without support, history markup or exceptions.
 * `decisionsMarkup` asks for the archive state itself, so both places must go by the same rule.
 */
export const phaseFoot: PhaseFoot = (view, phase) => {
  const isRecord = phaseArchiveView(view.guide, phase.id);
  // Outside the archive, the exceptions wrapper is there even for a person without admin rights;
  // it is then empty.
  const decided = foldList([
    html`<div data-phase-decisions>${decisionsMarkup(view, phase)}</div>`,
    !isRecord && [historyMarkup(phase), html`<div data-phase-exceptions>${exceptionsMarkup(view, phase)}</div>`],
  ]);
  return foldList([
    !isRecord && supportMarkup(view, phase),
    fold('Approval & history', decided),
    fold('Show tools & decisions', toolsMarkup(view, phase)),
  ]);
};
