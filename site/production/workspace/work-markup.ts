import { html, type Markup, type Value } from '../../kit/markup.ts';
import { type ButtonOptions, button, formFrame } from '../../kit/parts.ts';

interface FormOptions {
  /** Distinguishes forms of one kind, so that a redraw restores each one's typing. */
  key?: string;
  boxed?: boolean;
  /** Fields below the buttons. */
  below?: Value;
  attributes?: Markup;
}

export const workForm = (
  kind: string,
  body: Value,
  actions: Value,
  { key, boxed, below, attributes }: FormOptions = {},
): Markup =>
  formFrame({
    body,
    actions,
    bar: below,
    boxed: Boolean(boxed),
    attributes: html`data-work-form="${kind}" ${key && html`data-key="${key}"`} ${attributes}`,
  });

export const verbButton = (verb: string, label: Value, options: ButtonOptions = {}): Markup =>
  button(label, { ...options, attributes: html`data-work-action="${verb}" ${options.attributes}` });

export const longest = (characters: number): Markup => html`maxlength="${characters}"`;

/** Typed text with its line breaks. */
export const typedText = (text: Value): Markup => html`<p class="work-text">${text}</p>`;
