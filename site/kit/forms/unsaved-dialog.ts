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
  const wouldLose = () => form.isConnected && isUnsent(form);
  const keep = (event: Event) => {
    if (!wouldLose() || confirm(question)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  dialog.addEventListener('cancel', keep, { signal });
  // Pressed again and again, Escape closes a dialog without a "cancel" before it.
  dialog.addEventListener(
    'keydown',
    (event) => {
      if (event.key !== 'Escape' || event.defaultPrevented || !wouldLose()) return;
      event.preventDefault();
      if (confirm(question)) dialog.close();
    },
    { signal },
  );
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
