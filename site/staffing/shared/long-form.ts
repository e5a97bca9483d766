/** A long form says what is still missing. */
import { goToField, labelOf } from '../../kit/forms/field-messages.ts';
import { type Control, controlsOf } from '../../kit/forms/form-values.ts';
import { fill, html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { button, fold, formGrid, hint } from '../../kit/parts.ts';

/** Which of two equal clocks is meant, in the night that has an hour twice. */
export const clockOptions = (title: string, words: string, fields: Value): Markup =>
  fold(title, [hint(words), formGrid(fields, { columns: 3 })], { attributes: html`data-clock-options` });

/** The choice that a refusal asks for, where it says which clock time comes twice. */
export const foldAskedFor = (message: string, deadlineFold: string): string | undefined => {
  if (!message.includes('occurs twice')) return undefined;
  if (/deadline/i.test(message)) return deadlineFold;
  if (/\bend\b/i.test(message)) return 'endFold';
  return /\b(call|start)\b/i.test(message) ? 'startFold' : undefined;
};

/** Where the fields are named that a form still lacks. */
export const missingLine = html`<span data-still-missing></span>`;

/** The next ones take the place of those that are filled. */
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

/** Says again what is missing. `more` are fields that only this form knows to be wanted. */
export const sayWhatIsMissing = (form: HTMLFormElement, more: readonly Control[] = []): void => {
  const line = form.querySelector<HTMLElement>('[data-still-missing]');
  if (!line) return;
  const empty = (controlsOf(form) as Control[]).filter(({ validity }) => validity.valueMissing);
  const wanted = new Set([...empty, ...wantedByPay(form), ...more]);
  const missing = (controlsOf(form) as Control[]).filter((field) => wanted.has(field));
  const names = missing.map(labelOf);
  // It is read aloud when it changes, and only then.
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
