/** Messages under fields: the browser's and the server's, in one place and one voice. */

let counter = 0;

/** What takes the focus for a field: a formatted text is written in its visible editor. */
export const focusTarget = (field: HTMLElement): HTMLElement =>
  field.closest('.formatted-field')?.querySelector<HTMLElement>('[data-rich-editor]') ?? field;

const freshId = (field: HTMLElement): string => {
  const form = (field as HTMLInputElement).form ?? field.closest('form');
  let id: string;
  do id = `${form?.getAttribute('id') || 'kx-dialog'}-error-${++counter}`;
  while (document.getElementById(id));
  return id;
};

const messageFor = (field: HTMLInputElement): string =>
  field.name === 'password' && field.validity?.tooShort
    ? 'Use a password with at least 12 characters.'
    : field.validationMessage;

/** Puts a message under a field and gives the element to focus. */
export const describeInvalid = (field: HTMLElement, serverMessage?: string): HTMLElement => {
  const target = focusTarget(field);
  const id = target.dataset.validationError ?? freshId(field);
  let message = document.getElementById(id);
  if (!message) {
    message = document.createElement('small');
    message.id = id;
    message.className = 'kx-field-error';
    (field.closest('.password-input') ?? target).after(message);
  }
  message.textContent = serverMessage ?? messageFor(field as HTMLInputElement);
  target.dataset.validationError = id;
  target.setAttribute('aria-invalid', 'true');
  const described = new Set((target.getAttribute('aria-describedby') ?? '').split(/\s+/).filter(Boolean));
  target.setAttribute('aria-describedby', [...described.add(id)].join(' '));
  return target;
};

/** The person is mending the field: its message goes. */
export const clearInvalid = (target: HTMLElement): void => {
  target.removeAttribute('aria-invalid');
  const id = target.dataset.validationError;
  if (!id) return;
  document.getElementById(id)?.remove();
  delete target.dataset.validationError;
  const rest = (target.getAttribute('aria-describedby') ?? '').split(/\s+/).filter((other) => other && other !== id);
  if (rest.length) target.setAttribute('aria-describedby', rest.join(' '));
  else target.removeAttribute('aria-describedby');
  const summary = target.closest('form')?.querySelector<HTMLElement>('[data-error-summary]');
  if (summary) summary.hidden = true;
};
