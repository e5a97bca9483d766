/** What the fields of a form say and what its record says, and how both are found again after the form was drawn anew. */
import { pathOf } from '../return-links.ts';

export type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

export const isControl = (target: EventTarget | null): target is Control =>
  target instanceof HTMLInputElement || target instanceof HTMLSelectElement || target instanceof HTMLTextAreaElement;

export const controlsOf = (form: Element): Control[] =>
  form instanceof HTMLFormElement
    ? ([...form.elements].filter(isControl) as Control[])
    : [...form.querySelectorAll<Control>('input, select, textarea')];

/* ---- Found again ---- */

const rows = '[data-key], [data-row], [data-id], [data-show-id], li, tr, fieldset';
const hiddenId = (within: Element): string | undefined =>
  within.querySelector<HTMLInputElement>('[type=hidden][name=id]')?.value;

/** The record that a row stands for; nothing for a row that names none. */
export const rowId = (row: Element): string => {
  const { key, row: name, id, showId } = (row as HTMLElement).dataset;
  return key || id || showId || name || row.getAttribute('id') || '';
};

/** The ids of the rows that an element stands in, from the inside out, up to `limit`. */
export const rowsAround = (element: Element, limit?: Element): string => {
  const row = element.parentElement?.closest(rows);
  if (!row || row.contains(limit ?? null)) return '';
  const id = rowId(row) || (row.matches('li, tr') && hiddenId(row));
  return (id ? `${id}<` : '') + rowsAround(row, limit);
};

/** Markers that tell how a form stands, not which one it is. */
const volatile =
  /revision|version|request|previous|dirty|upload|media|fingerprint|created|error|busy|-(tab|state|status)$/;
const neverAName = /^data-(revision|version|request|state|status)$/;

/**
 * What a form is known by after it was drawn again: its `data-key`. Without one it is guessed from its id and
 * markers, the record that a hidden `id` names, and the rows that it stands in.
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

/** A hidden `id` names the form's record, unless it is that of a row in the form. */
export const ownId = (form: HTMLFormElement): string | undefined =>
  [...form.querySelectorAll<HTMLInputElement>('[type=hidden][name=id]')].find((field) => !rowsAround(field, form))
    ?.value;

/** The revisions that a form names in its markers and hidden fields; empty where it names none. */
export const revisionsIn = (form: HTMLFormElement): string =>
  (form.outerHTML.match(/(revision|version)"?( value)?="[^"]*/g) ?? []).join();

/** Things by their names, those of one name told apart by their order. */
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

/** Each form under a key that its next copy has as well. */
export const formsByKey = (root: ParentNode): Map<string, HTMLFormElement> =>
  numbered(root instanceof HTMLFormElement ? [root] : root.querySelectorAll('form'), (form) => formKey(form));

/** The pages that forms were sent from. Another page may have a form that is known by the same key. */
const senders = new WeakMap<HTMLFormElement, string>();

/** The form is sent from the page that stands now, or that page has taken another address. */
export const keepPage = (form: HTMLFormElement): void => void senders.set(form, pathOf(location.hash));

const isOnItsPage = (form: HTMLFormElement): boolean =>
  (senders.get(form) ?? pathOf(location.hash)) === pathOf(location.hash);

/** The form itself, or the copy that took its place when the page was drawn again. */
export const presentForm = (form: HTMLFormElement): HTMLFormElement => {
  if (form.isConnected || !isOnItsPage(form)) return form;
  const key = formKey(form);
  const copy = key && [...document.forms].find((other) => formKey(other) === key);
  if (!copy) return form;
  keepPage(copy);
  return copy;
};

/** Whether the person still has the form before them. A page that is being left stands until the next one comes. */
export const isStillThere = (form: HTMLFormElement): boolean => isOnItsPage(form) && presentForm(form).isConnected;

/** The field that a control belongs to: what is typed of a time or looked for in a list has no name of its own. */
export const fieldNameOf = (control: Control): string =>
  control.name ||
  (control.dataset.clockInput ?? control.closest('[data-crew-picker]')?.querySelector('select')?.name ?? '');

/**
 * Each control of a form, likewise: by its row and its name, so that a row added above it changes nothing. One whose
 * name holds its row's position says in `data-known-as` what it is without that.
 */
export const controlsByKey = (form: Element): Map<string, Control> =>
  numbered(
    controlsOf(form),
    (control) =>
      `${rowsAround(control, form)}${control.dataset.knownAs ?? fieldNameOf(control)}|${control.type}|${isBox(control) ? control.value : ''}`,
  );

/* ---- What they say ---- */

export const isConsent = (control: Control): boolean =>
  control.type === 'checkbox' &&
  ('consent' in control.dataset || /^(confirm|consent|accept|agree|acknowledge)/i.test(control.name));

export const isCarried = (control: Control): boolean =>
  !['hidden', 'password', 'file', 'submit', 'button'].includes(control.type) && !isConsent(control);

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

/** The recorded value as people read it. */
export const recordedWords = (control: Control): string =>
  control instanceof HTMLSelectElement
    ? [...control.options]
        .filter(({ defaultSelected, value }) => defaultSelected && value)
        .map(({ label }) => label)
        .join(', ')
    : control.defaultValue;

/** Changes the recorded value of a control and leaves what it shows. */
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
    // A choice that is gone leaves the record's own.
    if (chosen.length && ![...control.options].some((option) => chosen.includes(option.value))) return;
    for (const option of control.options) option.selected = chosen.includes(option.value);
    if (!chosen.length) control.selectedIndex = -1;
  } else control.value = value;
};

/** The named entries of a sent form as texts; one that it lacks is empty. */
export const textsOf = <Name extends string>(data: FormData, ...names: Name[]): Record<Name, string> =>
  Object.fromEntries(names.map((name) => [name, String(data.get(name) ?? '')])) as Record<Name, string>;

/** What a form says at one moment. */
export type FormValues = ReadonlyMap<string, string>;

export const valuesIn = (form: Element): FormValues =>
  new Map([...controlsByKey(form)].map(([key, control]) => [key, presentValue(control)]));

/** The form's error line; made when the form was drawn without one. */
export const errorLine = (form: HTMLFormElement): HTMLElement => {
  const drawn = form.querySelector<HTMLElement>(':scope > .form-error');
  if (drawn) return drawn;
  const line = document.createElement('p');
  line.className = 'form-error';
  line.setAttribute('role', 'alert');
  form.append(line);
  return line;
};
