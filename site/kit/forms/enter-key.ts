/**
 * Enter in a field, and "Go" on a phone's keyboard, press the first button of the form. If this reaches other people or
 * cannot be taken back, it comes too early: the fields below are not written yet. In such a form, Enter leads from field
 * to field, and then to the button.
 */
import { html, type Markup } from '../markup.ts';

/** For such a form, or an element around its fields. */
export const sentByButton: Markup = html`data-sent-by-button`;

const stops = ':enabled:is(input:not([type=hidden]), select, textarea, [type=submit])';

// On the window, so that a field's own use of Enter comes first.
addEventListener('keydown', (event) => {
  const field = event.target as HTMLInputElement;
  if (event.key !== 'Enter' || event.defaultPrevented || event.isComposing) return;
  const leadsOn = field.matches('[data-sent-by-button] input:not([type=file])');
  // While Enter is held down, a form that stays filled would be sent again after each answer.
  const isHeld = event.repeat && field.matches('form :is(input, [type=submit])');
  if (leadsOn || isHeld) event.preventDefault();
  // Enter in a search field belongs to its list.
  if (!leadsOn || isHeld || field.type === 'search') return;
  const controls = [...(field.form?.elements ?? [])] as HTMLElement[];
  const below = controls.slice(controls.indexOf(field) + 1);
  below.find((control) => control.matches(stops) && control.checkVisibility())?.focus();
});
