/** Where a phase stands and who must act: what is next, its checklist, and what a review may ask to be corrected. */
import { box } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { nextStep } from '../../kit/parts/steps.ts';
import { actions, asTyped, button, fieldset, fold, note } from '../../kit/parts.ts';
import type { FieldName, GuidePhase, Progress, Requirement } from '../../records/production-records.ts';
import { correctionLabels } from '../shared/phase-rules.ts';

export const readyLine = ({ done, total }: Progress): string => `${done} / ${total} requirements ready`;

export const focusButton = ({ field, label }: FieldName): Markup =>
  button(label, {
    kind: 'text',
    attributes: html`data-guide-focus="${/^(rule|task):/.test(field) ? 'requirements' : field}"`,
  });

export const instead = (replacement: string): Value => replacement && asTyped(`Instead: ${replacement}`);

const requirement = ({ key, label, done, exception }: Requirement): Markup => {
  const [sign, name] = exception
    ? ['Exception approved', 'Approved exception']
    : done
      ? ['✓', 'Ready']
      : ['○', 'Missing'];
  return html`<li class="check" data-key="${key}" data-a45-requirement="${key}" data-tone="${exception ? 'waiting' : done ? 'good' : 'quiet'}">
    <span class="${exception ? 'stamp' : 'requirement-mark'}" role="img" aria-label="${name}">${sign}</span>
    ${focusButton({ field: key, label })}
    ${exception && html`<div class="requirement-reason">${asTyped(exception.reason)}${instead(exception.replacement)}</div>`}
  </li>`;
};

/** What is to be done now. The list of what is missing folds out of it, but for a proposal that is only being begun. */
export const nextMarkup = (phase: GuidePhase, isShort: boolean, isEditor: boolean, line: Value): Markup => {
  const { id, nextActor, nextAction, progress, gates, requirements, canSubmit } = phase;
  const others = gates.filter(({ label }) => label !== nextAction);
  const ready = `${progress.done} / ${progress.total} ready`;
  return nextStep({
    eyebrow: `Next · ${nextActor}`,
    title: nextAction,
    level: 3,
    body: [
      isEditor &&
        canSubmit &&
        !isShort &&
        actions(button('Go to submit', { kind: 'primary', attributes: html`data-guide-focus="submit"` })),
      others.length > 0 && html`<ul class="guide-lines">${others.map(({ label }) => html`<li>${label}</li>`)}</ul>`,
      isShort
        ? html`<p>${ready}</p>`
        : fold('Requirements', html`${line}<ul class="checklist">${requirements.map(requirement)}</ul>`, {
            due: ready,
            className: 'phase-requirements',
          }),
    ],
    attributes: html`data-phase-guide-live="${id}"`,
  });
};

/** Why a phase that had passed is to be sent again. */
export const changesMarkup = ({ changes }: GuidePhase): Markup =>
  note(
    'warning',
    html`Changed since review: ${changes.length ? changes.map(focusButton) : 'saved work or evidence.'}`,
    { className: 'guide-feedback' },
  );

export const correctionsMarkup = ({ definition }: GuidePhase): Markup =>
  fieldset(
    'Fields needing correction / select for a returned phase',
    html`<div class="guide-ticks">${[...correctionLabels(definition)].map(([field, label]) => box('correctionFields', label, field))}</div>`,
  );
