/** When the community cannot be reached and the device has a door copy, the page shows a link to it. */
import { built, html } from '../kit/markup.ts';
import { currentCopies } from './copy-store.ts';

export const leadToCopies = async (ways: Element | null): Promise<void> => {
  if (!ways || !(await currentCopies()).length) return;
  ways.querySelector('.primary')?.classList.remove('primary');
  ways.prepend(built(html`<a class="pill primary" href="/door-offline/">Work the door offline</a>`));
};
