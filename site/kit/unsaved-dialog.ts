import { hasTyping } from './typing.ts';

/** Asks before the dialog is closed over a form that was not sent. */
export const askBeforeClosing = (
  dialog: HTMLDialogElement,
  form: HTMLFormElement,
  question: string,
  isUnsent: (form: HTMLFormElement) => boolean = hasTyping,
): void => {
  const closed = new AbortController();
  const { signal } = closed;
  const keep = (event: Event) => {
    if (!form.isConnected || !isUnsent(form) || confirm(question)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  dialog.addEventListener('cancel', keep, { signal });
  // On its way down, before the close button hears it.
  dialog.addEventListener(
    'click',
    (event) => {
      if ((event.target as Element).closest('.dialog-close')) keep(event);
    },
    { signal, capture: true },
  );
  dialog.addEventListener('close', () => closed.abort(), { once: true });
};
