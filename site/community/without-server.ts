/** For a page that the server never answered: another try, what waits on this device, and the door's own copy. */
import { leadToCopies } from '../door-offline/way-there.ts';
import { built, html } from '../kit/markup.ts';
import { countOfflineArrivals } from '../operations/day/kept-on-device.ts';
import { keptEntries } from '../specialist/shared/kept-entries.ts';

const waitingLine = (count: number) => html`<p>
  <b>${count} ${count === 1 ? 'entry waits' : 'entries wait'} on this device.</b>
  Nothing is lost: what waits is sent by itself once the community opens again.
</p>`;

let wasPressed = false;

const tryAgain = (button: HTMLButtonElement): void => {
  wasPressed = true;
  button.disabled = true;
  button.textContent = 'Trying…';
  // Every move to another page asks the server again, and so does one to this page.
  dispatchEvent(new HashChangeEvent('hashchange', { oldURL: location.href, newURL: location.href }));
};

export const helpWithoutServer = async (ways: Element | null): Promise<void> => {
  if (!ways) return;
  const count = keptEntries.count() + countOfflineArrivals();
  if (count) ways.before(built(waitingLine(count)));
  ways.querySelector('.primary')?.classList.remove('primary');
  ways.prepend(built(html`<button type="button" class="pill primary">Try again</button>`));
  const button = ways.querySelector('button');
  button?.addEventListener('click', () => tryAgain(button));
  if (wasPressed) button?.focus();
  wasPressed = false;
  await leadToCopies(ways);
};
