/** Notes, status lines, and the preview of a write before it is confirmed. */
import { html, type Markup, type Value } from '../markup.ts';
import { type Extras, type HeadingLevel, heading, isGiven, optional, outer } from './extras.ts';
import type { Tone } from './tones.ts';

const noteKinds = {
  info: { tone: 'waiting', role: undefined },
  warning: { tone: 'attention', role: undefined },
  error: { tone: 'stopped', role: 'alert' },
  saved: { tone: 'good', role: 'status' },
  /** The data may be old, because the connection is down. */
  stale: { tone: 'quiet', role: 'status' },
  /** Somebody else has saved in the meantime; the action loads their version. */
  newer: { tone: 'attention', role: 'status' },
} as const satisfies Record<string, { tone: Tone; role: string | undefined }>;

export type NoteKind = keyof typeof noteKinds;

export const note = (
  kind: NoteKind,
  body: Value,
  options: Extras & { title?: Value; actions?: Value } = {},
): Markup => {
  const { title, actions } = options;
  const { tone, role } = noteKinds[kind];
  const words = html`${isGiven(title) && html`<strong>${title}</strong> `}${body}`;
  return html`<div ${outer('note', options)} data-tone="${tone}"${optional('role', role)}>${
    isGiven(words) && html`<div>${words}</div>`
  }${isGiven(actions) && html`<div class="actions">${actions}</div>`}</div>`;
};

/**
 * The line in which a screen shows the result of an action. While it is empty it takes no space; when it is filled,
 * screen readers read it aloud.
 */
export const statusLine = (text: Value = '', extras?: Extras): Markup =>
  html`<p ${outer('status-line', extras)} role="status">${text}</p>`;

/** If it is a child of the form itself, the form sender writes its messages here. */
export const errorLine = (text: Value = '', extras?: Extras): Markup =>
  html`<p ${outer('form-error work-error', extras)} role="alert">${text}</p>`;

/**
 * Takes the place of a list without entries. When a whole page has nothing to show, use `empty` of `small-markup.ts`.
 */
export const emptyLine = (text: Value, extras?: Extras): Markup =>
  html`<p ${outer('work-empty agency-empty', extras)}>${text}</p>`;

/** What somebody typed, with its line breaks. An empty text gives no paragraph. */
export const asTyped = (text: Value): Value => text && html`<p class="as-typed">${text}</p>`;

export type Change = readonly [label: Value, before: Value, after: Value];

/** Before and after, line by line. */
export const changeList = (changes: readonly Change[]): Markup =>
  html`<dl class="facts">${changes.map(
    ([label, before, after]) =>
      html`<div class="agency-line"><dt>${label}</dt> <dd class="change"><span>${isGiven(before) ? before : '—'}</span> <span>→ <strong>${isGiven(after) ? after : '—'}</strong></span></dd></div>`,
  )}</dl>`;

interface Review extends Extras {
  title: Value;
  level?: HeadingLevel;
  changes?: readonly Change[];
  body?: Value;
  warnings?: readonly Value[];
  /** The buttons, usually "Confirm" and "Keep editing". */
  actions?: Value;
  /** The write has been carried out, and the panel is now its receipt. */
  done?: boolean;
}

/** Shows what a write would do. The heading can receive the focus. */
export const reviewPanel = ({ title, level = 2, changes, body, warnings, actions, done, ...extras }: Review): Markup =>
  html`<section ${outer('panel stack review-panel', extras)}${optional('data-done', done && '')}>
    ${heading(level, title, html`tabindex="-1"`)}
    ${changes?.length ? changeList(changes) : ''}${body}
    ${warnings?.map((warning) => note('warning', warning))}
    ${isGiven(actions) && html`<div class="actions">${actions}</div>`}
  </section>`;
