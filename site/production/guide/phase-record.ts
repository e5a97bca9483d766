/** A phase that can no longer be edited. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { asTyped, facts, panel } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { GuidedView, GuidePhase, PhaseField } from '../../records/production-records.ts';
import { proofLink, rowCells } from '../shared/phase-rows.ts';
import { guidanceMarkup } from './guidance.ts';
import { statusBadge } from './guide-parts.ts';

/**
 * Booleans come first, so that `false` becomes "No" and is not lost as empty. A table row becomes
 * its cells joined by " / ". A choice shows its label, or the stored text if no option matches:
 * with the option ['a', 'Alpha'], `a` gives "Alpha" and `b` stays `b`.
 */
const valueText = ({ type, options }: PhaseField, value: unknown): string => {
  if (typeof value === 'boolean') return value ? 'Yes' : 'No';
  if (value && typeof value === 'object') return rowCells(value).join(' / ');
  const text = String(value ?? '');
  if (type === 'date') return dayLabel(text);
  return type === 'time' ? clockText(text) : (options?.find(([option]) => option === text)?.[1] ?? text);
};

const headed = (title: string, body: Value): Markup => html`<div class="stack tight"><h4>${title}</h4>${body}</div>`;

/**
 * An empty list gives `false` instead of a heading with nothing below it.
 */
const listed = (title: string, items: Markup[]): Value =>
  items.length > 0 && headed(title, html`<ul class="guide-lines">${items.map((item) => html`<li>${item}</li>`)}</ul>`);

export const phaseRecord = ({ tasks }: GuidedView, phase: GuidePhase): Markup => {
  const values = phase.definition.map((field) => {
    // `flat` lets single values and lists take the same path: 'x' gives one line, ['x', 'y'] gives
    // two. A missing text value becomes '' and is filtered out, which leads to "Not recorded".
    const lines = [phase.fields[field.id]]
      .flat()
      .map((value) => valueText(field, value))
      .filter(Boolean);
    return [field.label, lines.length ? lines.map(asTyped) : html`<span class="muted">Not recorded</span>`] as const;
  });
  // The keys are the headings, shown in this order. A text that is empty or missing is left out
  // together with its heading.
  const texts = { 'Phase report': phase.summary, Blocker: phase.blocker, 'Review feedback': phase.report?.note };
  // Goes through the tasks of the view, so an evidence id without a task there is not listed.
  const supporting = tasks.filter(({ id }) => phase.evidenceTaskIds?.includes(id));
  return panel(
    'Recorded phase details',
    [
      facts(values),
      Object.entries(texts).map(([title, text]) => text && headed(title, asTyped(text))),
      listed('Proof links on record', (phase.links ?? []).map(proofLink)),
      listed(
        'Supporting assignments',
        supporting.map(({ id, title }) => html`<a href="${path`#/assignment/${id}`}">${title}</a>`),
      ),
    ],
    { level: 3 },
  );
};

export const recordedPhase = (view: GuidedView, phase: GuidePhase): Markup =>
  html`<header class="phase-head">
      <p class="eyebrow">Phase ${phase.number} / ${view.guide.steps.length}</p>
      <h2>${phase.title}</h2> ${statusBadge(phase)}
    </header>
    ${phaseRecord(view, phase)}
    ${guidanceMarkup(view, phase, { readOnly: true })}`;
