/** A modal dialog beside the page's one: it outlives a redraw of the page, and goes with the page's address. */
import { whileDisabled } from '../forms/disabling.ts';
import { built, fill, html, type Markup } from '../markup.ts';

interface OwnDialog {
  /** Its class. Of one name only one is open. */
  name: string;
  title: string;
  /** A `dialogFrame`. Any button in it that is marked `data-own-close` closes the dialog. */
  body: Markup;
  /** The name of its "×"; `false` for none. */
  close?: string | false;
  /** `stays`: the page is still the one it was opened on. */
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
  // A second Escape would close it whatever its `cancel` is told.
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
    /** It cannot be dismissed while this runs. */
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
