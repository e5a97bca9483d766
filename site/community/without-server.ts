/** Help when the server cannot be reached: a button to try again, and a link to the door copy on this device. */
import { leadToCopies } from '../door-offline/way-there.ts';
import { built, html } from '../kit/markup.ts';

let wasPressed = false;

const tryAgain = (button: HTMLButtonElement): void => {
  wasPressed = true;
  button.disabled = true;
  button.textContent = 'Trying…';
  // Moving to another page tries the server again. This event does the same for the current page.
  dispatchEvent(new HashChangeEvent('hashchange', { oldURL: location.href, newURL: location.href }));
};

export const helpWithoutServer = async (ways: Element | null): Promise<void> => {
  if (!ways) return;
  ways.querySelector('.primary')?.classList.remove('primary');
  ways.prepend(built(html`<button type="button" class="pill primary">Try again</button>`));
  const button = ways.querySelector('button');
  button?.addEventListener('click', () => tryAgain(button));
  if (wasPressed) button?.focus();
  wasPressed = false;
  await leadToCopies(ways);
};
