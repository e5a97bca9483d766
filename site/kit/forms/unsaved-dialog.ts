import { hasTyping } from './typing.ts';

/** Asks before the dialog is closed over a form that was not sent, or over whatever holds one that is drawn anew. */
export const askBeforeClosing = <Form extends Element>(
  dialog: HTMLDialogElement,
  form: Form,
  question: string,
  isUnsent: (form: Form) => boolean = hasTyping,
): void => {
  const closed = new AbortController();
  const { signal } = closed;
  const wouldLose = () => form.isConnected && isUnsent(form);
  const keep = (event: Event) => {
    if (!wouldLose() || confirm(question)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  // The "cancel" of a closed file chooser bubbles up from its field.
  dialog.addEventListener('cancel', (event) => event.target === dialog && keep(event), { signal });
  // Pressed again and again, Escape closes a dialog without a "cancel" before it. A list that it closes comes first,
  // and may be served by the whole page.
  addEventListener(
    'keydown',
    (event) => {
      const isOwn = event.key === 'Escape' && dialog.contains(event.target as Node);
      if (!isOwn || event.defaultPrevented || !wouldLose()) return;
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
