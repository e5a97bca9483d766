import { hasTyping } from './typing.ts';

/**
 * Asks before the dialog is closed with an unsent form. Pass an element around the form if the form itself may be
 * redrawn.
 */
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
  // Pressing Escape repeatedly closes a dialog without a "cancel" event. If an open list handles the key, that comes
  // first; its listener may be on the whole page.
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
  // In the capture phase, so that it runs before the close button's own listener.
  dialog.addEventListener(
    'click',
    (event) => {
      if ((event.target as Element).closest('.dialog-close')) keep(event);
    },
    { signal, capture: true },
  );
  dialog.addEventListener('close', () => closed.abort(), { once: true });
};
