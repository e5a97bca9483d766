/** Lists of decisions. Writing a note must not make a decision, nor send one that the member has not seen. */
import { built, html, type Markup } from '../markup.ts';
import { required, selectField } from './form-controls.ts';

/** Nothing is preselected: “Sorry, I am away” would otherwise be sent with an acceptance. */
export const decisionField = (name: string, label: string, choices: Record<string, string>): Markup =>
  selectField(name, label, Object.entries({ '': 'Choose…', ...choices }), '', { attributes: required });

/** For a list whose first choice is valid. It is named above the button as soon as somebody types in the form. */
export const preselected = html`data-preselected`;

const choiceText = ({ labels, selectedOptions }: HTMLSelectElement): string => {
  const label = labels[0]?.firstChild?.textContent ?? '';
  return `${label}${label.endsWith('?') ? '' : ':'} ${selectedOptions[0]?.text}`;
};

const sayChoice = ({ target }: Event): void => {
  const { form } = target as HTMLInputElement;
  const lists = [...(form?.querySelectorAll<HTMLSelectElement>('select[data-preselected]') ?? [])];
  if (!form || !lists.length) return;
  const words = lists
    .filter(({ value }) => value)
    .map(choiceText)
    .join(' · ');
  const line = form.querySelector('[data-said]');
  // Screen readers say it again each time it is written, even with the same words.
  if ((line?.textContent ?? '') === words) return;
  if (line) line.textContent = words;
  else form.querySelector('.form-error')?.before(built(html`<p role="status" data-said>${words}</p>`));
};

for (const type of ['input', 'change', 'kx-typing-restored']) document.addEventListener(type, sayChoice);
document.addEventListener('reset', ({ target }) => (target as Element).querySelector('[data-said]')?.remove());
