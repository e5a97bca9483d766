/** Lists the missing fields of a long form. */
import { goToField, labelOf } from '../../kit/forms/field-messages.ts';
import { type Control, controlsOf } from '../../kit/forms/form-values.ts';
import { fill, html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { button, fold, formGrid, hint } from '../../kit/parts.ts';

/** Fields to choose between two equal times, in the night when an hour is repeated. */
export const clockOptions = (title: string, words: string, fields: Value): Markup =>
  fold(title, [hint(words), formGrid(fields, { columns: 3 })], { attributes: html`data-clock-options` });

/** The field that a refusal is about, if it says which time is ambiguous. */
export const foldAskedFor = (message: string, deadlineFold: string): string | undefined => {
  if (!message.includes('occurs twice')) return undefined;
  if (/deadline/i.test(message)) return deadlineFold;
  if (/\bend\b/i.test(message)) return 'endFold';
  return /\b(call|start)\b/i.test(message) ? 'startFold' : undefined;
};

/** The place for the names of the missing fields. */
export const missingLine = html`<span data-still-missing></span>`;

/** The list names this many fields, and goes on to the next ones as they are filled. */
const mostNamed = 3;

export const wantedByPay = (form: HTMLFormElement): Control[] => {
  const { value: pay } = form.elements.namedItem('compensation') as HTMLSelectElement;
  const wanted = new Map([
    ['', 'compensation'],
    ['paid', 'rate'],
    ['benefit', 'benefits'],
  ]).get(pay);
  const field = wanted && (form.elements.namedItem(wanted) as Control);
  return field && !field.value.trim() ? [field] : [];
};

/** Updates the list of missing fields. `more` are fields that only this form knows to be required. */
export const sayWhatIsMissing = (form: HTMLFormElement, more: readonly Control[] = []): void => {
  const line = form.querySelector<HTMLElement>('[data-still-missing]');
  if (!line) return;
  const empty = (controlsOf(form) as Control[]).filter(({ validity }) => validity.valueMissing);
  const wanted = new Set([...empty, ...wantedByPay(form), ...more]);
  const missing = (controlsOf(form) as Control[]).filter((field) => wanted.has(field));
  const names = missing.map(labelOf);
  // Unchanged text is not written again, or a screen reader would repeat it.
  if (line.dataset.names === names.join()) return;
  line.dataset.names = names.join();
  const first = names.slice(0, mostNamed).map((name) => button(name, { kind: 'text', small: true }));
  const others = names.length - first.length;
  fill(
    line,
    names.length
      ? html`Still missing: ${first.map((name, at) => html`${at > 0 && ', '}${name}`)}${others > 0 && ` and ${others} more`}`
      : nothing,
  );
  for (const [at, pressed] of line.querySelectorAll('button').entries())
    pressed.addEventListener('click', () => goToField(missing[at] as Control));
};
