/** The button that saves a show for oneself. On a flyer it is short, and its name tells the rest. */
import { html, type Markup } from '../../kit/markup.ts';
import { actionLabel, setActionLabel } from '../../kit/page/action-label.ts';
import type { State } from '../../kit/room.ts';
import './save-button.css';

type Saves = Pick<State, 'saved'>;

const wording = (isSaved: boolean, isShort: boolean): [label: string, check: boolean] => [
  isSaved ? 'Saved' : isShort ? 'Save' : 'Save show',
  isSaved && !isShort,
];
/** A list has such a button for every show. */
const nameOf = (isSaved: boolean, isShort: boolean, title = ''): string =>
  `${isSaved ? (isShort ? 'Remove saved show' : 'Saved') : 'Save show'}: ${title}`;

export const saveButton = (
  { saved }: Saves,
  { id, title }: { id: string; title: string },
  { short = false } = {},
): Markup => {
  const isSaved = saved.has(id);
  const name = html`aria-label="${nameOf(isSaved, short, title)}" data-title="${title}"${short && html` data-short`}`;
  return html`<button type="button" class="pill" data-action="save" data-id="${id}" aria-pressed="${String(isSaved)}" ${name}>${actionLabel(...wording(isSaved, short))}</button>`;
};

export const saveButtons = (show: string): HTMLButtonElement[] => [
  ...document.querySelectorAll<HTMLButtonElement>(`[data-action="save"][data-id="${CSS.escape(show)}"]`),
];

/** Brings every copy of a save button in line with the state; `played` shows the change. */
export const syncSaveButtons = ({ saved }: Saves, show: string, played?: Element): void => {
  const isSaved = saved.has(show);
  for (const button of saveButtons(show)) {
    const isShort = 'short' in button.dataset;
    setActionLabel(button, ...wording(isSaved, isShort), button === played);
    button.ariaPressed = String(isSaved);
    button.ariaLabel = nameOf(isSaved, isShort, button.dataset.title);
  }
};
