/** The private show-day sheet, to read or download. It contains guest names only on request. */

import { checked } from '../../kit/forms/form-controls.ts';
import { built, html } from '../../kit/markup.ts';
import { saveFile } from '../../kit/page/save-file.ts';
import { button, hint } from '../../kit/parts.ts';
import type { GuidedView } from '../../records/production-records.ts';
import { daySheet } from '../shared/day-sheet.ts';

/**
 * Each call builds a new dialog, fills it, and removes it from the page on closing, so the guest
 * choice starts afresh the next time.
 */
export const openDaySheet = (root: Element, view: GuidedView): void => {
  const dialog = built(html`<dialog class="guide-dialog phone-page day-sheet" aria-label="Private show-day sheet">
    <header><h2>Private show-day sheet</h2>${button('Close', { small: true, attributes: html`data-close` })}</header>
    ${hint('Built from saved information. Missing details stay clearly marked.')}
    ${checked('guests', 'Include private guest names')}
    <textarea readonly rows="16" aria-label="Show-day sheet"></textarea>
    ${button('Download text copy', { kind: 'primary', attributes: html`data-download` })}
  </dialog>`).firstElementChild as HTMLDialogElement;
  const box = dialog.querySelector('textarea') as HTMLTextAreaElement;
  // This takes the first input in the dialog, so the guest checkbox has to stay ahead of any
  // other.
  const guests = dialog.querySelector('input');
  const write = () => {
    box.value = daySheet(view, guests?.checked);
  };
  // The file gets the text in the box at that moment, so it has guest names only if the member
  // asked for them.
  const download = () =>
    saveFile(new Blob([box.value], { type: 'text/plain;charset=utf-8' }), 'kx-private-show-day.txt', { keptFor: 1000 });
  write();
  guests?.addEventListener('change', write);
  dialog.querySelector('[data-close]')?.addEventListener('click', () => dialog.close());
  dialog.querySelector('[data-download]')?.addEventListener('click', download);
  // Closing with the Escape key fires this event too, not just the button.
  dialog.addEventListener('close', () => dialog.remove());
  // A dialog must be in the document before showModal, which throws otherwise.
  root.appendChild(dialog).showModal();
};
