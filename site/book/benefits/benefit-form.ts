/** The shared parts of all benefit forms: their frame, their request id, and the status line. */
import type { Sending } from '../../kit/forms/form-sender.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { formFrame, statusLine, submitButton } from '../../kit/parts.ts';

export const saveStatus = statusLine('', { attributes: html`data-benefit-save-status` });

/**
 * For forms that act on a reservation, `kind` is also the action that is sent, as `act` reads it
 * back from `data-benefit-form`.
 */
export const formHooks = (kind: string): Markup =>
  html`data-benefit-form="${kind}" data-key="benefit-${kind}" ${kind === 'filters' && html`role="search"`}`;

export const benefitForm = (kind: string, body: Value, label: string, more?: Value): Markup =>
  formFrame({
    attributes: formHooks(kind),
    body,
    actions: [submitButton(label), more, saveStatus],
  });

const say = (form: HTMLFormElement, words: string): void =>
  form.querySelector('[data-benefit-save-status]')?.replaceChildren(words);

/**
 * Wraps the sending rules of a form so that its status line follows the request. The row is spread
 * first, so these handlers replace its own and then call them.
 */
export const benefitSending = <Answer>(row: Sending<Answer>): Sending<unknown> => ({
  ...row,
  inert: !row.staysUnsaved,
  send(form, data, requestId) {
    say(form, 'Saving…');
    return row.send(form, data, requestId);
  },
  saved(answer, form) {
    // Cleared before the row's own handler runs, as that may draw the page again or leave it.
    say(form, '');
    return row.saved?.(answer as Answer, form);
  },
  failed(message, form) {
    say(form, 'Not saved · your input is still here.');
    row.failed?.(message, form);
  },
});
