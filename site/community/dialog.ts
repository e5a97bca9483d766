/** The dialog of the member page. Only one can be open. */

import { keepTyping } from '../kit/forms/typing.ts';
import { fill, type Markup, nothing } from '../kit/markup.ts';
import {
  capturePagePosition,
  controlInUse,
  restorePagePosition,
  trackPageControls,
  wayBackTo,
} from '../kit/page/page-position.ts';

interface DialogOptions {
  dialog: HTMLDialogElement;
  filled(dialog: HTMLDialogElement): void;
  closed(dialog: HTMLDialogElement): void;
}

export const createDialog = ({ dialog, filled, closed }: DialogOptions) => {
  const body = dialog.querySelector('#dialog-body') as HTMLElement;
  let goBack: (() => void) | undefined;
  const heading = () => body.querySelector<HTMLElement>('h1, h2');
  // The button that opens the dialog is often disabled while the content loads, and so has lost the focus.
  trackPageControls(document.body);
  // A room may have a dialog of its own that contains parts of other rooms. It sends this event, so that they work
  // there too.
  document.addEventListener('kx-dialog-drawn', ({ detail }) => filled(detail));
  document.addEventListener('kx-dialog-closed', ({ detail }) => closed(detail));

  dialog.querySelector('.dialog-close')?.addEventListener('click', () => dialog.close());
  dialog.addEventListener('click', (event) => {
    if (event.target !== dialog || dialog.querySelector('form')) return;
    const { left, right, top, bottom } = dialog.getBoundingClientRect();
    const inside = event.clientX >= left && event.clientX <= right && event.clientY >= top && event.clientY <= bottom;
    if (!inside) dialog.close();
  });
  dialog.addEventListener('click', ({ target, defaultPrevented }) => {
    const leadsAway = !defaultPrevented && (target as Element).closest('a[href^="#/"]:not([target])');
    if (leadsAway) dialog.close();
  });
  dialog.addEventListener('close', () => {
    const focused = document.activeElement;
    if (!focused || focused === document.body || dialog.contains(focused)) goBack?.();
    goBack = undefined;
    closed(dialog);
    // Empties the dialog, so that its ids can be used on the page again. If a form is still being sent, it stays, and
    // the dialog opens again if that fails.
    if (!dialog.open && !body.querySelector('form [aria-busy=true]')) fill(body, nothing);
  });

  return (markup: Markup, preview = false): void => {
    const title = dialog.open ? heading()?.textContent : undefined;
    const position = title ? capturePagePosition(dialog, { anchor: false }) : undefined;
    const typing = title ? keepTyping(body) : undefined;
    if (!dialog.open) {
      const control = controlInUse(document.body) as HTMLElement | undefined;
      goBack = control && wayBackTo(control, control.closest('main') ?? document.body);
    }
    delete dialog.dataset.kxOverlay;
    dialog.classList.toggle('preview-dialog', preview);
    fill(body, markup);
    const drawn = heading();
    drawn?.setAttribute('id', 'community-dialog-title');
    if (drawn) dialog.setAttribute('aria-labelledby', 'community-dialog-title');
    else dialog.removeAttribute('aria-labelledby');
    const same = title !== undefined && drawn?.textContent === title;
    if (same) typing?.restore(body);
    if (!dialog.open) dialog.showModal();
    filled(dialog);
    // If the same dialog is drawn again, the reader keeps their place in it.
    if (same && position) restorePagePosition(dialog, position);
    if (drawn && document.activeElement === document.body) {
      drawn.tabIndex = -1;
      // Browsers only focus a first field when a dialog opens, not when its content changes.
      (body.querySelector<HTMLElement>('[autofocus]') ?? drawn).focus({ preventScroll: true });
    }
  };
};
