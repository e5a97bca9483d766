/** The bar that can undo a save, for ten seconds after it. */

import { messageOf } from '../kit/answers.ts';
import { drawAfterWrite } from '../kit/forms/after-write.ts';
import { whileDisabled } from '../kit/forms/disabling.ts';
import { built, html } from '../kit/markup.ts';
import { clearOfBars } from '../kit/page/clear-of-bars.ts';
import type { ScreenHelpers } from '../kit/room.ts';
import './undo-save.css';

type Shell = Pick<ScreenHelpers, 'api' | 'render' | 'state' | 'toast' | 'userId'>;

let leaving: ReturnType<typeof setTimeout> | undefined;

/** `previous` is whether the show was saved before. */
export const undoSave = ({ api, render, state, toast, userId }: Shell, show: string, previous: boolean): void => {
  const actor = userId();
  clearTimeout(leaving);
  document.querySelector('.plans-undo')?.remove();
  // An older toast would cover the bar.
  document.getElementById('toast')?.hidePopover();
  const said = previous ? 'Removed from private saves. Your ticket is unchanged.' : 'Show saved privately.';
  document.body.append(
    built(
      html`<div class="undo-bar plans-undo" role="status"><span>${said}</span><button type="button" class="text-button">Undo</button></div>`,
    ),
  );
  const bar = document.body.lastElementChild as HTMLElement;
  clearOfBars(bar);
  const button = bar.querySelector('button') as HTMLButtonElement;
  leaving = setTimeout(() => bar.remove(), 10_000);
  button.addEventListener('click', async () => {
    if (userId() !== actor) return bar.remove();
    try {
      await whileDisabled([button], () => api('/save', 'POST', { eventId: show, saved: previous }));
      if (userId() !== actor) return bar.remove();
      if (previous) state.saved.add(show);
      else state.saved.delete(show);
      bar.remove();
      await drawAfterWrite({ render, toast }, { message: 'Save choice restored.' });
    } catch (failure) {
      // The ten seconds may be over, or the bar may be about another save by now.
      if (!bar.isConnected) return toast(messageOf(failure));
      (bar.firstElementChild as HTMLElement).textContent = messageOf(failure);
    }
  });
};
