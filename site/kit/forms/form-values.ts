/** The values of a form's fields and of its record, and how a form and its fields are found again after a redraw. */
import { pathOf } from '../return-links.ts';

export type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

export const isControl = (target: EventTarget | null): target is Control =>
  target instanceof HTMLInputElement || target instanceof HTMLSelectElement || target instanceof HTMLTextAreaElement;

export const controlsOf = (form: Element): Control[] =>
  form instanceof HTMLFormElement
    ? ([...form.elements].filter(isControl) as Control[])
    : [...form.querySelectorAll<Control>('input, select, textarea')];

/* ---- Finding forms and fields again ---- */

const rows = '[data-key], [data-row], [data-id], [data-show-id], li, tr, fieldset';
const hiddenId = (within: Element): string | undefined =>
  within.querySelector<HTMLInputElement>('[type=hidden][name=id]')?.value;

/** The id of the record in a row; empty if the row has none. */
export const rowId = (row: Element): string => {
  const { key, row: name, id, showId } = (row as HTMLElement).dataset;
  return key || id || showId || name || row.getAttribute('id') || '';
};

/** The ids of the rows around an element, from the inside out, up to `limit`. */
export const rowsAround = (element: Element, limit?: Element): string => {
  const row = element.parentElement?.closest(rows);
  if (!row || row.contains(limit ?? null)) return '';
  const id = rowId(row) || (row.matches('li, tr') && hiddenId(row));
  return (id ? `${id}<` : '') + rowsAround(row, limit);
};

/** Attributes that describe a form's state instead of identifying it. */
const volatile =
  /revision|version|request|previous|dirty|upload|media|fingerprint|created|error|busy|unsaved|-(tab|state|status)$/;
const neverAName = /^data-(revision|version|request|state|status)$/;

/**
 * Identifies a form after a redraw: by its `data-key`, or else by its id and attributes, the record in a hidden `id`
 * field, and the rows around it.
 */
export const formKey = (form: HTMLFormElement, limit?: Element): string => {
  if (form.dataset.key) return `key=${form.dataset.key}`;
  return [...form.attributes]
    .filter(({ name }) => name === 'id' || name.startsWith('data-'))
    .filter(({ name }, turn) => !(turn || form.hasAttribute('id') ? volatile : neverAName).test(name))
    .map(({ name, value }) => `${name}=${value}`)
    .sort()
    .concat(ownId(form) ?? [], rowsAround(form, limit) || [])
    .join('&');
};

/** A hidden `id` field has the id of the form's record, unless it belongs to a row inside the form. */
export const ownId = (form: HTMLFormElement): string | undefined =>
  [...form.querySelectorAll<HTMLInputElement>('[type=hidden][name=id]')].find((field) => !rowsAround(field, form))
    ?.value;

/** The revisions in a form's attributes and hidden fields; empty if there are none. */
export const revisionsIn = (form: HTMLFormElement): string =>
  (form.outerHTML.match(/(revision|version)"?( value)?="[^"]*/g) ?? []).join();

/** Puts things into a map by name. Things with the same name are numbered. */
export const numbered = <Thing>(things: Iterable<Thing>, nameOf: (thing: Thing) => string): Map<string, Thing> => {
  const turns = new Map<string, number>();
  const found = new Map<string, Thing>();
  for (const thing of things) {
    const name = nameOf(thing);
    const turn = turns.get(name) ?? 0;
    turns.set(name, turn + 1);
    found.set(`${name}|${turn}`, thing);
  }
  return found;
};

/** Each form by a key that its copy after a redraw has too. */
export const formsByKey = (root: ParentNode): Map<string, HTMLFormElement> =>
  numbered(root instanceof HTMLFormElement ? [root] : root.querySelectorAll('form'), (form) => formKey(form));

/** The pages from which forms were sent. Another page may have a form with the same key. */
const senders = new WeakMap<HTMLFormElement, string>();

/** Records the current page as the form's own, when the form is sent or the page gets another address. */
export const keepPage = (form: HTMLFormElement): void => void senders.set(form, pathOf(location.hash));

const isOnItsPage = (form: HTMLFormElement): boolean =>
  (senders.get(form) ?? pathOf(location.hash)) === pathOf(location.hash);

/** The form itself, or the copy that replaced it when the page was redrawn. */
export const presentForm = (form: HTMLFormElement): HTMLFormElement => {
  if (form.isConnected || !isOnItsPage(form)) return form;
  const key = formKey(form);
  const copy = key && [...document.forms].find((other) => formKey(other) === key);
  if (!copy) return form;
  keepPage(copy);
  return copy;
};

/** Whether the form is still on the person's page. While a new page loads, the old one still counts. */
export const isStillThere = (form: HTMLFormElement): boolean => isOnItsPage(form) && presentForm(form).isConnected;

/** The name of a control's field. The visible inputs of times and pickers have no name of their own. */
export const fieldNameOf = (control: Control): string =>
  control.name ||
  (control.dataset.clockInput ?? control.closest('[data-crew-picker]')?.querySelector('select')?.name ?? '');

/**
 * Each control of a form by a key made of its row and its name, so that a row added above changes nothing. If the name
 * contains the row's position, `data-known-as` has a name without it.
 */
export const controlsByKey = (form: Element): Map<string, Control> =>
  numbered(
    controlsOf(form),
    (control) =>
      `${rowsAround(control, form)}${control.dataset.knownAs ?? fieldNameOf(control)}|${control.type}|${isBox(control) ? control.value : ''}`,
  );

/* ---- Their values ---- */

export const isConsent = (control: Control): boolean =>
  control.type === 'checkbox' &&
  ('consent' in control.dataset || /^(confirm|consent|accept|agree|acknowledge)/i.test(control.name));

export const isCarried = (control: Control): boolean =>
  !['hidden', 'password', 'file', 'submit', 'button'].includes(control.type) && !isConsent(control);

/** A filter or a search. What is typed in it is not written for anybody. */
export const isFilter = (form: Element): boolean => form.matches('.filter-bar, [role=search]');

export const isBox = (control: Control): control is HTMLInputElement =>
  control.type === 'checkbox' || control.type === 'radio';

export const presentValue = (control: Control): string => {
  if (isBox(control)) return String(control.checked);
  if (control instanceof HTMLSelectElement)
    return JSON.stringify([...control.selectedOptions].map(({ value }) => value));
  return control.value;
};

export const recordedValue = (control: Control): string => {
  if (isBox(control)) return String(control.defaultChecked);
  if (control instanceof HTMLSelectElement) {
    const chosen = [...control.options].filter(({ defaultSelected }) => defaultSelected);
    const first = control.multiple ? [] : [...control.options].slice(0, 1);
    return JSON.stringify((chosen.length ? chosen : first).map(({ value }) => value));
  }
  return control.defaultValue;
};

/** The recorded value as readable text. */
export const recordedWords = (control: Control): string =>
  control instanceof HTMLSelectElement
    ? [...control.options]
        .filter(({ defaultSelected, value }) => defaultSelected && value)
        .map(({ label }) => label)
        .join(', ')
    : control.defaultValue;

/** Changes the recorded value of a control, but not the value that it shows. */
export const recordValue = (control: Control, value: string): void => {
  const shown = presentValue(control);
  if (isBox(control)) control.defaultChecked = value === 'true';
  else if (control instanceof HTMLSelectElement) {
    const chosen = JSON.parse(value) as string[];
    for (const option of control.options) option.defaultSelected = chosen.includes(option.value);
  } else control.defaultValue = value;
  if (presentValue(control) !== shown) setValue(control, shown);
};

export const setValue = (control: Control, value: string): void => {
  if (isBox(control)) control.checked = value === 'true';
  else if (control instanceof HTMLSelectElement) {
    const chosen = JSON.parse(value) as string[];
    // If the chosen option no longer exists, the record's own choice stays.
    if (chosen.length && ![...control.options].some((option) => chosen.includes(option.value))) return;
    for (const option of control.options) option.selected = chosen.includes(option.value);
    if (!chosen.length) control.selectedIndex = -1;
  } else control.value = value;
};

/** The named entries of a form's data as texts; missing ones are empty. */
export const textsOf = <Name extends string>(data: FormData, ...names: Name[]): Record<Name, string> =>
  Object.fromEntries(names.map((name) => [name, String(data.get(name) ?? '')])) as Record<Name, string>;

/** The values of a form at one moment. */
export type FormValues = ReadonlyMap<string, string>;

export const valuesIn = (form: Element): FormValues =>
  new Map([...controlsByKey(form)].map(([key, control]) => [key, presentValue(control)]));

/** The form's error line. It is created if the form has none. */
export const errorLine = (form: HTMLFormElement): HTMLElement => {
  const drawn = form.querySelector<HTMLElement>(':scope > .form-error');
  if (drawn) return drawn;
  const line = document.createElement('p');
  line.className = 'form-error';
  line.setAttribute('role', 'alert');
  form.append(line);
  return line;
};
