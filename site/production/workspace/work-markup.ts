import { html, type Markup, type Value } from '../../kit/markup.ts';
import { type ButtonLooks, button, formFrame } from '../../kit/parts.ts';

interface FormLooks {
  /** Tells forms of one kind apart, so that each gets its own typing back. */
  key?: string;
  boxed?: boolean;
  /** Fields that stand below the buttons. */
  below?: Value;
  attributes?: Markup;
}

export const workForm = (
  kind: string,
  body: Value,
  actions: Value,
  { key, boxed, below, attributes }: FormLooks = {},
): Markup =>
  formFrame({
    body,
    actions,
    bar: below,
    boxed: Boolean(boxed),
    attributes: html`data-work-form="${kind}" ${key && html`data-key="${key}"`} ${attributes}`,
  });

export const verbButton = (verb: string, label: Value, looks: ButtonLooks = {}): Markup =>
  button(label, { ...looks, attributes: html`data-work-action="${verb}" ${looks.attributes}` });

export const longest = (characters: number): Markup => html`maxlength="${characters}"`;

/** Text as somebody typed it, with its line breaks. */
export const typed = (text: Value): Markup => html`<p class="work-text">${text}</p>`;
