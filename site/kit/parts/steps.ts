/** How far some work has come: its steps in order, a checklist, and the card that says what to do next. */
import { html, type Markup, type Value } from '../markup.ts';
import { classes, type Extras, type HeadingLevel, heading, isGiven, optional, outer } from './extras.ts';
import type { Tone } from './tones.ts';

export interface StepItem {
  label: Value;
  /** The state in words, as screen readers do not convey the tone. */
  line?: Value;
  href?: string | undefined;
  /** A step with the tone `good` is done: it shows a tick in place of its number. */
  tone?: Tone | undefined;
  current?: boolean;
  attributes?: Markup | undefined;
}

const step = ({ label, line, href, tone = 'quiet', current, attributes }: StepItem, at: number): Markup => {
  const own = html`class="step" data-tone="${tone}"${optional('aria-current', current && 'step')} ${attributes}`;
  const words = html`<span class="step-mark" aria-hidden="true">${tone === 'good' ? '✓' : at + 1}</span>
    <span class="step-label">${label}</span> ${isGiven(line) && html`<small>${line}</small>`}`;
  return html`<li>${href ? html`<a href="${href}" ${own}>${words}</a>` : html`<span ${own}>${words}</span>`}</li>`;
};

/** Numbered steps, one below the other, or side by side with `across`. */
export const steps = (label: string, items: readonly StepItem[], options: Extras & { across?: boolean } = {}): Markup =>
  html`<nav ${outer(classes('steps', options.across && 'across'), options)} aria-label="${label}"><ol>${items.map(step)}</ol></nav>`;

const checks = {
  done: ['good', '✓', 'Done'],
  waiting: ['waiting', '…', 'Waiting'],
  attention: ['attention', '!', 'Needs attention'],
  open: ['quiet', '', 'Open'],
} as const satisfies Record<string, readonly [Tone, string, string]>;

export interface Check extends Extras {
  state: keyof typeof checks;
  /** The state as screen readers say it, when the usual word does not fit. */
  said?: string;
  label: Value;
  line?: Value;
  actions?: Value;
}

/** What must be done or true, with a mark for each item that is. */
export const checklist = (items: readonly Check[], extras?: Extras): Markup =>
  html`<ul ${outer('checklist', extras)}>${items.map(({ state, said, label, line, actions, ...item }) => {
    const [tone, sign, name] = checks[state];
    return html`<li ${outer('check', item)} data-tone="${tone}">
      <span class="step-mark" role="img" aria-label="${said ?? name}">${sign}</span>
      <div>${label} ${isGiven(line) && html`<small>${line}</small>`}</div>
      ${isGiven(actions) && html`<div class="actions">${actions}</div>`}
    </li>`;
  })}</ul>`;

interface Next extends Extras {
  eyebrow?: Value;
  title: Value;
  level?: HeadingLevel;
  body?: Value;
  actions?: Value;
}

/** A prominent card with the one thing to do next. */
export const nextStep = ({ eyebrow, title, level = 2, body, actions, ...extras }: Next): Markup =>
  html`<section ${outer('panel stack next-step', extras)}>
    <header>${isGiven(eyebrow) && html`<p>${eyebrow}</p>`}${heading(level, title)}</header>
    ${body}${isGiven(actions) && html`<div class="actions">${actions}</div>`}
  </section>`;
