/** The type of a page on this screen, and the form that most of them have. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { type ButtonOptions, button, errorLine, statusLine } from '../../kit/parts.ts';

export interface InteropPage {
  markup: Markup;
  /** The path to preview and apply the form, and its request body, based on the loaded record. */
  write?: {
    route: string;
    body(data: FormData): Record<string, unknown>;
  };
  /** The message after the record was read again because of a conflict. */
  renewed?: string;
}

export const interopForm = (kind: string, fields: Value, buttons: Value): Markup =>
  html`<form class="agency-form panel" data-interop-form="${kind}">
    ${fields}
    ${errorLine('', { attributes: html`data-interop-error` })}${statusLine('', { attributes: html`data-interop-said` })}
    <div class="actions agency-actions">
      ${buttons}
      ${button('Review current source / keep my fields', { attributes: html`data-interop-action="latest" hidden` })}
    </div>
  </form>`;

export const intentButton = (intent: string, label: string, kind?: ButtonOptions['kind']): Markup =>
  button(label, { submit: true, name: 'intent', value: intent, kind });
