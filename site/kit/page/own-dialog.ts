/**
 * A modal dialog besides the page's main one. It stays open when the page is redrawn, and closes when the address
 * changes.
 */
import { whileDisabled } from '../forms/disabling.ts';
import { built, fill, html, type Markup } from '../markup.ts';

interface OwnDialog {
  /** Its class. Only one dialog of each name can be open. */
  name: string;
  title: string;
  /** Use `dialogFrame`. Any button in it marked `data-own-close` closes the dialog. */
  body: Markup;
  /** The accessible name of its "×" button; `false` for no such button. */
  close?: string | false;
  /** `stays`: the page on which the dialog was opened is still the current one. */
  closed?(stays: boolean): unknown;
}

export const openOwnDialog = ({ name, title, body, close = 'Close', closed }: OwnDialog) => {
  document.querySelector<HTMLDialogElement>(`dialog.${name}`)?.close();
  const dialog = built(html`<dialog class="page-dialog ${name}" aria-label="${title}">
    ${close && html`<button type="button" class="dialog-close" data-own-close aria-label="${close}">×</button>`}
    <div>${body}</div>
  </dialog>`).firstElementChild as HTMLDialogElement;
  const address = location.hash;
  const leave = () => dialog.close();
  let busy = 0;
  addEventListener('hashchange', leave);
  dialog.addEventListener('click', ({ target }) => {
    const pressed = (target as Element).closest('[data-own-close], a:not([target=_blank])');
    if (pressed?.matches('button') || pressed?.getAttribute('href') === address) leave();
  });
  // Stop the key itself: a second Escape closes a dialog even if its `cancel` event is prevented.
  const holdOpen = (event: Event) => {
    if (busy && (event.type === 'cancel' || (event as KeyboardEvent).key === 'Escape')) event.preventDefault();
  };
  dialog.addEventListener('cancel', holdOpen);
  addEventListener('keydown', holdOpen);
  dialog.addEventListener('close', () => {
    removeEventListener('hashchange', leave);
    removeEventListener('keydown', holdOpen);
    dialog.remove();
    closed?.(location.hash === address);
  });
  document.body.append(dialog);
  dialog.showModal();
  return {
    dialog,
    show: (next: Markup) => fill(dialog.lastElementChild as Element, next),
    /** Runs `work` with the dialog disabled, so that it cannot be closed. */
    async whileBusy<Result>(work: () => Promise<Result>): Promise<Result> {
      busy++;
      try {
        return await whileDisabled([...dialog.querySelectorAll<HTMLButtonElement>('[data-own-close]')], work);
      } finally {
        busy--;
      }
    },
  };
};
