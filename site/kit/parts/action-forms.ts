/** Forms on a desk that each perform a single action. */
import { html, type Markup, type Value } from '../markup.ts';
import { actionBar } from './bars.ts';
import { button, submitButton } from './buttons.ts';
import { formFrame } from './form-grid.ts';

export interface ActionOptions {
  /** Hidden fields by name. */
  hidden?: Record<string, Value>;
  /**
   * Distinguishes it from forms with the same action and hidden fields, so that typing for one record never reaches
   * another.
   */
  about?: string | number;
  /** A button before its own one. Enter leads to it. */
  before?: Value;
  /** For a form that is not the main one on the page. */
  quiet?: boolean | undefined;
  /** For a long form on a page of its own: its button stays visible. */
  long?: boolean;
  attributes?: Markup;
}

/**
 * After `const actionForm = actionForms('vol')`, a desk recognizes the form `actionForm('cancel', fields, 'Request
 * release')` by its `data-vol-action`.
 */
export const actionForms =
  (desk: string) =>
  (action: string, body: Value, label: Value, options: ActionOptions = {}): Markup => {
    const { hidden = {}, about = '', before, quiet, long, attributes } = options;
    const key = [action, about, ...Object.values(hidden)].join(' ');
    const buttons = [before, quiet ? button(label, { submit: true }) : submitButton(label)];
    return formFrame({
      attributes: html`data-${desk}-action="${action}" data-key="${key}" ${attributes}`,
      body: [
        Object.entries(hidden).map(([name, value]) => html`<input type="hidden" name="${name}" value="${value}">`),
        body,
      ],
      ...(long ? { bar: actionBar(buttons) } : { actions: buttons }),
    });
  };
