/** What a page of this screen is, and the form that most of them hold. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { type ButtonOptions, button, errorLine, statusLine } from '../../kit/parts.ts';

export interface InteropPage {
  markup: Markup;
  /** Where its form is previewed and applied, and what it sends against the record as it was read. */
  write?: {
    route: string;
    body(data: FormData): Record<string, unknown>;
  };
  /** Said once the record was read again after a conflict. */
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
