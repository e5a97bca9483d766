/**
 * Fields that only count beside a certain choice of their form, such as a rate beside "Paid". Filling in one makes this
 * choice, where the member can see it and change it back. Otherwise, what was typed would be dropped when it is sent.
 */
import { html, type Markup } from '../markup.ts';

/**
 * For such a field: the name of the list and the choice in it. If the field also counts beside others, `replaced` names
 * the choices that have to give way. Without a choice, the name is that of a checkbox, which is ticked.
 */
export const chooses = (name: string, choice = '', ...replaced: string[]): Markup =>
  html`data-chooses="${[name, choice, ...replaced].join(' ')}"`;

/** The `detail` of an `input` event if the page has filled in a whole record. Its choices are among its values. */
export const fromRecord = 'record';

const choose = ({ dataset, form, type, value, checked }: HTMLInputElement): void => {
  const isFilled = type === 'checkbox' ? checked : value.trim() && Number(value) !== 0;
  const [name = '', choice = '', ...replaced] = dataset.chooses?.split(' ') ?? [];
  const control = form?.elements.namedItem(name);
  if (!isFilled) return;
  if (control instanceof HTMLSelectElement) {
    if (control.value === choice || (replaced.length && !replaced.includes(control.value))) return;
    control.value = choice;
  } else if (control instanceof HTMLInputElement && !control.checked) control.checked = true;
  else return;
  // As if by hand, so that it also survives a redraw.
  for (const type of ['input', 'change']) control.dispatchEvent(new Event(type, { bubbles: true }));
};

/** The newest value of each field that has made its choice. */
const answered = new WeakMap<Element, string>();

// A password manager may fill in a field without an `input` event.
for (const type of ['input', 'change'])
  document.addEventListener(
    type,
    ({ target, detail }: Event & { detail?: unknown }) => {
      const field = target as HTMLInputElement;
      if (!field.dataset.chooses || detail === fromRecord) return;
      const value = `${field.value} ${field.checked}`;
      // On a phone, the tap that takes the choice back also leaves the field, which must not make it again.
      if (type === 'change' && answered.get(field) === value) return;
      answered.set(field, value);
      // Wait until the page has stored the typed text: the choice may redraw it.
      setTimeout(choose, 0, field);
    },
    true,
  );
