/**
 * Enter in a field, and "Go" on a phone's keyboard, press the first button of the form. This comes too early if the
 * fields below are not written yet. So in a form with several fields, Enter leads from one field to write in to the next,
 * and then to the button. `sentByEnter` and `sentByButton` (`form-controls.ts`) are for forms that need it otherwise.
 */
import { focusTarget } from './field-messages.ts';
import { isFilter } from './form-values.ts';

/** Without lists and checkboxes: whoever types on after Enter would change them. */
const stops =
  ':enabled:is(input:not([type=hidden], [type=checkbox], [type=radio], [type=file]), textarea, button:not([type=button])), [data-rich-editor]';

/** By button, the field from which Enter has led to it. */
const leftFields = new WeakMap<EventTarget, HTMLElement>();

const leadsOnIn = (form: HTMLFormElement): boolean => {
  const { sentBy } = form.closest<HTMLElement>('[data-sent-by]')?.dataset ?? {};
  if (sentBy) return sentBy === 'button';
  const fields = [...form.elements].filter((one) => one.matches('input:not([type=hidden]), select, textarea'));
  return fields.length > 1 && !isFilter(form) && !fields.some((one) => one.matches('[type=password]'));
};

// On the window, so that a field's own use of Enter comes first.
addEventListener('keydown', (event) => {
  const field = event.target as HTMLInputElement;
  // Whoever types on has not noticed the button. The next blank would press it.
  if (/^\S$/u.test(event.key) && !event.ctrlKey && !event.metaKey) leftFields.get(field)?.focus();
  if (event.key !== 'Enter' || event.defaultPrevented || event.isComposing) return;
  const leadsOn = field.form && field.matches('input:not([type=file], [type=submit])') && leadsOnIn(field.form);
  // While Enter is held down, a form that stays filled would be sent again after each answer.
  const isHeld = event.repeat && field.matches('form :is(input, [type=submit])');
  if (leadsOn || isHeld) event.preventDefault();
  // Enter in a search field belongs to its list.
  if (!leadsOn || isHeld || field.type === 'search') return;
  const controls = [...(field.form?.elements ?? [])] as HTMLElement[];
  const next = controls
    .slice(controls.indexOf(field) + 1)
    // The text area of a formatted text is hidden behind its box.
    .map((control) => (control.localName === 'textarea' ? focusTarget(control) : control))
    .find((control) => control.matches(stops) && control.checkVisibility());
  if (next?.localName === 'button') leftFields.set(next, field);
  next?.focus();
});
