/** The forms of a task's page. */
import { area } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { formFrame, submitButton } from '../../kit/parts.ts';

interface ActionLooks {
  /** The file or stop that it is about, where there are several of its kind. */
  about?: string;
  /** Stands first, so that Enter in a field presses it. */
  before?: Value;
  quiet?: boolean;
}

export const actionForm = (
  action: string,
  body: Value,
  label: string,
  { about = '', before, quiet }: ActionLooks = {},
): Markup =>
  formFrame({
    body,
    actions: [before, quiet ? html`<button type="submit" class="pill">${label}</button>` : submitButton(label)],
    attributes: html`data-vol-action="${action}" data-key="${action}:${about}"`,
  });

export const text = (name: string, label: string, longest: number, value = '', isRequired = false): Markup =>
  area(name, label, value, html`maxlength="${longest}" ${isRequired && html`required`}`);
