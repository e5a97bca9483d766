/** The forms of a task's page. */
import { area } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { actionForms } from '../../kit/parts/action-forms.ts';

/**
 * Shared by the task page and the street route. `task.ts` reads the action's name back from
 * `data-vol-action`.
 */
export const actionForm = actionForms('vol');

/**
 * `longest` limits typing in the browser, in characters.
 */
export const text = (
  name: string,
  label: string,
  value: string | undefined,
  longest: number,
  isRequired = false,
): Markup => area(name, label, value, html`maxlength="${longest}" ${isRequired && html`required`}`);
