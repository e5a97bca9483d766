/** What is done to several records at once: out of sight until one of the list's ticks is set, then at the window's foot. */
import { html, type Markup, type Value } from '../markup.ts';
import { type ButtonLooks, button } from './buttons.ts';
import './batch-bar.css';

interface Batch {
  /** How many are ticked, in words. */
  selected: Value;
  /** What its button "Clear selection" is known by. */
  clear: ButtonLooks;
  /** The words of what opens the form; `wide` where they are many. */
  action?: string;
  wide?: boolean;
  body: Value;
}

const clearWords = html`<span>Clear<span class="phone-sr-only"> selection</span></span>`;

/** Stands beside the list that holds the ticks, as its last neighbour. */
export const batchBar = ({ selected, clear, action = 'Change', wide = false, body }: Batch): Markup =>
  html`<div class="batch-bar" data-wide="${String(wide)}">
    <div class="batch-clear">${button(clearWords, { kind: 'text', small: true, ...clear })}</div>
    <details>
      <summary>
        <span>${selected}</span>
        <span class="pill small"><span class="batch-open">${action}</span><span class="batch-close">Close</span></span>
      </summary>
      <div class="batch-body stack">
        <p class="batch-names" data-keep="batch names"></p>
        ${body}
      </div>
    </details>
  </div>`;

/** The opened form hides the list, so it names what was ticked there. */
const nameTicked = (): void => {
  const bar = document.querySelector('.batch-bar:has(> [open])');
  const names = bar?.querySelector('.batch-names');
  if (!names) return;
  const ticked = bar?.parentElement?.querySelectorAll('.tick :checked') ?? [];
  names.textContent = [...ticked].map((tick) => tick.ariaLabel?.replace(/^Select /, '')).join(' · ');
};

document.addEventListener('toggle', nameTicked, true);
document.addEventListener('change', nameTicked);
