/** The button that saves a show. On a flyer its text is short, and its accessible name is complete. */
import { html, type Markup } from '../../kit/markup.ts';
import { actionLabel, setActionLabel } from '../../kit/page/action-label.ts';
import type { State } from '../../kit/room.ts';
import './save-button.css';

type Saves = Pick<State, 'saved'>;

const wording = (isSaved: boolean, isShort: boolean): [label: string, check: boolean] => [
  isSaved ? 'Saved' : isShort ? 'Save' : 'Save show',
  isSaved && !isShort,
];
/** A list has one such button for every show, so the accessible name includes the title. */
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

/** Updates every copy of a save button. `played` is the one that shows the change with an animation. */
export const syncSaveButtons = ({ saved }: Saves, show: string, played?: Element): void => {
  const isSaved = saved.has(show);
  for (const button of saveButtons(show)) {
    const isShort = 'short' in button.dataset;
    setActionLabel(button, ...wording(isSaved, isShort), button === played);
    button.ariaPressed = String(isSaved);
    button.ariaLabel = nameOf(isSaved, isShort, button.dataset.title);
  }
};
