/** The state of a phase and who must act: readiness, checklist, people, histories, and exceptions made by staff. */
import { area, box, checked, consent, reasonField, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, nothing, spaced, type Value } from '../../kit/markup.ts';
import { nextStep } from '../../kit/parts/steps.ts';
import { asTyped, button, cluster, emptyLine, facts, fieldset, fold, foldList, hint, note } from '../../kit/parts.ts';
import { instantLabel } from '../../kit/time/labels.ts';
import type { FieldName, GuidedView, GuidePhase, Progress, Requirement } from '../../records/production-records.ts';
import { correctionLabels } from '../shared/phase-rules.ts';
import { guideForm } from './guide-parts.ts';

export const readyLine = ({ done, total }: Progress): string => `${done} / ${total} requirements ready`;

/**
 * Keys that start with 'rule:' or 'task:' lead to the checklist as a whole, so 'task:x' becomes
 * 'requirements'. Other keys pass unchanged to focusPart, through the click listener in the
 * guide's binding.
 */
const focusButton = ({ field, label }: FieldName): Markup =>
  button(label, {
    kind: 'text',
    attributes: html`data-guide-focus="${/^(rule|task):/.test(field) ? 'requirements' : field}"`,
  });

/**
 * An empty replacement is returned as it is, so no 'Instead' line is made for it.
 */
const instead = (replacement: string): Value => replacement && asTyped(`Instead: ${replacement}`);

export const readinessMarkup = ({ id, nextActor, nextAction, progress, gates }: GuidePhase): Markup => {
  // The next action is already the title, so the gate with the same label is left out. With the
  // gates Date and Venue and the next action Date, the list shows Venue alone. The comparison is
  // by exact text.
  const others = gates.filter(({ label }) => label !== nextAction);
  return nextStep({
    eyebrow: `Next · ${nextActor}`,
    title: nextAction,
    level: 3,
    body: [
      html`<p>${progress.done} / ${progress.total} ready</p>`,
      others.length > 0 && html`<ul class="guide-lines">${others.map(({ label }) => html`<li>${label}</li>`)}</ul>`,
    ],
    attributes: html`data-phase-guide-live="${id}"`,
  });
};

/**
 * An exception outranks done in the sign, the spoken name and the tone, so an approved exception
 * does not look like an ordinary tick even if the requirement is also done.
 */
const requirement = ({ key, label, done, exception }: Requirement): Markup => {
  const [sign, name] = exception
    ? ['Exception approved', 'Approved exception']
    : done
      ? ['✓', 'Ready']
      : ['○', 'Missing'];
  // The mark is a symbol, so role and aria-label give it a spoken name. The label is a focus
  // button that leads to the field, or to the checklist for a rule or task.
  return html`<li class="check" data-key="${key}" data-a45-requirement="${key}" data-tone="${exception ? 'waiting' : done ? 'good' : 'quiet'}">
    <span class="${exception ? 'stamp' : 'requirement-mark'}" role="img" aria-label="${name}">${sign}</span>
    ${focusButton({ field: key, label })}
    ${exception && html`<div class="requirement-reason">${asTyped(exception.reason)}${instead(exception.replacement)}</div>`}
  </li>`;
};

/**
 * A progress element needs a max above zero. A phase without requirements therefore gets value 0
 * of max 1, an empty bar. The remaining count goes by done alone, so an exception lowers it only
 * when done is set as well.
 */
export const requirementMarkup = ({ progress, requirements }: GuidePhase): Markup =>
  html`<section class="phase-requirements">
    <header><h3>Checklist</h3> <span data-a45-completed>${readyLine(progress)}</span></header>
    <progress class="thin" data-a45-progress aria-label="Ready phase requirements" value="${progress.done}" max="${Math.max(1, progress.total)}"></progress>
    ${fold(`Requirements · ${requirements.filter(({ done }) => !done).length} remaining`, html`<ul class="checklist">${requirements.map(requirement)}</ul>`)}
  </section>`;

/**
 * With readOnly, the next step and the notice about changed facts are left out, and corrections
 * become plain labels instead of focus buttons. People and both histories stay.
 */
export const guidanceMarkup = ({ event, guide }: GuidedView, phase: GuidePhase, { readOnly = false } = {}): Markup => {
  const { changes, contract, exceptions, history } = phase;
  const { owner, deadline } = contract;
  // Times are given in the show's own time zone, not the reader's, and a missing time reads 'Not
  // set'.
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
  // Revoked and outdated exceptions stay in the list as history.
  const waived = exceptions.map(({ label, reason, replacement, actorName, at, revoked, invalidatedAt }) => {
    // Changed facts are tested first, so an exception that was both revoked and invalidated is
    // shown as needing reapproval.
    const state = invalidatedAt ? 'Facts changed / reapproval needed' : revoked ? 'Revoked' : 'Approved';
    return html`<li><strong>${label} / ${state}</strong>${asTyped(reason)}${hint(`${actorName} / ${moment(at)}`)}${instead(replacement)}</li>`;
  });
  // A submission that has not been reviewed yet has no reviewedAt, so its review line is left out.
  // Notes and corrections likewise appear just where the entry has them.
  const decisions = history.map(
    (entry) => html`<li>
      <strong>${spaced(entry.status)}</strong>
      ${hint(`Submitted by ${entry.submittedBy} / ${moment(entry.submittedAt)}`)}
      ${entry.reviewedAt && hint(`Reviewed by ${entry.reviewedBy} / ${moment(entry.reviewedAt)}`)}
      ${entry.note && asTyped(entry.note)}
      ${entry.corrections.length > 0 && cluster(entry.corrections.map((one) => (readOnly ? html`<span>${one.label}</span>` : focusButton(one))))}
    </li>`,
  );
  // Built on each call, but placed below only if there are changes and the view is not read-only.
  const changed = note(
    'warning',
    html`The earlier approval remains in history. These facts need review again. ${cluster(changes.map(focusButton))}`,
    { title: 'Changed since review' },
  );
  return html`<section class="phase-guidance" data-phase-guidance>
    ${!readOnly && readinessMarkup(phase)}
    ${!readOnly && changes.length > 0 && html`<aside class="guide-feedback">${changed}</aside>`}
    ${foldList([
      fold('People & approval', people),
      waived.length > 0 &&
        fold(`Requirement exception history / ${waived.length}`, html`<ol class="guide-history">${waived}</ol>`),
      fold(
        `Decision history · ${decisions.length}`,
        decisions.length ? html`<ol class="guide-history">${decisions}</ol>` : emptyLine('No submissions yet.'),
      ),
    ])}
  </section>`;
};

/**
 * The boxes share the name correctionFields and carry the field key as value, so the form sends
 * one entry for each ticked field.
 */
export const correctionsMarkup = ({ definition }: GuidePhase): Markup =>
  fieldset(
    'Fields needing correction / select for a returned phase',
    html`<div class="guide-ticks">${[...correctionLabels(definition)].map(([field, label]) => box('correctionFields', label, field))}</div>`,
  );

/**
 * For anyone without admin rights this returns nothing, so callers need no check of their own.
 */
export const exceptionsMarkup = ({ rights }: GuidedView, { id, requirements }: GuidePhase): Markup => {
  if (!rights.admin) return nothing;
  // Requirements with an exception stay selectable even when they count as done, because the same
  // form revokes an exception.
  const open = requirements.filter(({ done, exception }) => !done || exception);
  // A recorded blocker cannot be waived, so it is taken out of the choices. It is recognised by
  // its exact label; if that wording changes, this filter has to change with it.
  const choices = open
    .filter(({ label }) => label !== 'Resolve the recorded blocker')
    .map(({ key, label, exception }) => [key, exception ? `${label} / exception approved` : label] as const);
  // The first option has an empty value and the select is required, so the browser refuses to
  // submit until a requirement is chosen.
  const fields = [
    selectField('key', 'Requirement', [['', 'Choose a specific requirement'], ...choices], '', {
      attributes: html`required`,
    }),
    reasonField('Reason', 2000),
    area('replacement', 'Required alternative / optional', '', html`maxlength="2000"`),
    checked('revoke', 'Revoke the selected requirement’s exception'),
    consent('confirm', 'I approve this exact requirement decision.'),
  ];
  // The phase id travels with the form, because the requirement key alone does not say which phase
  // is meant.
  return fold(
    'Admin / named requirement exceptions',
    [
      hint(
        'Date approval, phase order and recorded blockers cannot be waived. Changing the facts requires a new exception review.',
      ),
      open.length
        ? guideForm('exception', fields, button('Record requirement decision', { submit: true }), { phase: id })
        : emptyLine('No missing requirement needs an exception.'),
    ],
    { boxed: true },
  );
};
