/** The forms of a desk that do one thing each. */
import { html, type Markup, type Value } from '../markup.ts';
import { actionBar } from './bars.ts';
import { button, submitButton } from './buttons.ts';
import { formFrame } from './form-grid.ts';

export interface ActionOptions {
  /** Hidden fields by name. */
  hidden?: Record<string, Value>;
  /** Beside these, what tells it from other forms of its action: what was typed for one record never reaches another. */
  about?: string | number;
  /** Stands before its own button; Enter in a field presses it. */
  before?: Value;
  /** Not the main thing to do here. */
  quiet?: boolean | undefined;
  /** A long form on a page of its own: its button stays in reach. */
  long?: boolean;
  attributes?: Markup;
}

/**
 * After `const actionForm = actionForms('vol')`, the desk knows the form that
 * `actionForm('cancel', fields, 'Request release')` draws by its `data-vol-action`.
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
