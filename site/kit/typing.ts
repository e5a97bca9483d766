/**
 * Typing is never lost. The page is redrawn often; what a person has typed and not yet saved moves
 * into the new copy of its form. Only the controls they changed are carried over, so everything else
 * shows the newest record; where that record changed under their hands, they are told.
 *
 * A control of its own making (a time field, a formatted text) keeps its value in a plain control,
 * sends `input` from it, and draws itself again from it on `kx-typing-restored`.
 */
import { built, fill, html, type Markup } from './markup.ts';

type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

const changed = new WeakSet<Element>();
let watched = false;

const isControl = (target: EventTarget | null): target is Control =>
  target instanceof HTMLInputElement || target instanceof HTMLSelectElement || target instanceof HTMLTextAreaElement;

const controlsOf = (form: Element): Control[] =>
  form instanceof HTMLFormElement
    ? ([...form.elements].filter(isControl) as Control[])
    : [...form.querySelectorAll<Control>('input, select, textarea')];

/** Notes every control that people change. Called once for the page. */
export const watchTyping = (): void => {
  if (watched) return;
  watched = true;
  const note = (event: Event) => {
    if (isControl(event.target)) changed.add(event.target);
  };
  document.addEventListener('input', note, true);
  document.addEventListener('change', note, true);
  document.addEventListener('reset', (event) => forgetTyping(event.target as Element), true);
  document.addEventListener(
    'kx-form-saved',
    (event) => {
      forgetTyping(event.target as Element);
      // What was saved is the record now: later typing is compared with it.
      for (const control of controlsOf(event.target as Element)) if (isCarried(control)) settle(control);
    },
    true,
  );
};

/** The form was saved, or its edits were given up. */
export const forgetTyping = (form: Element): void => {
  for (const control of controlsOf(form)) changed.delete(control);
};

/** Says that a form's content was saved; everybody who keeps an eye on it hears it. */
export const formSaved = (form: Element): void =>
  void form.dispatchEvent(new CustomEvent('kx-form-saved', { bubbles: true }));

export const hasTyping = (form: Element): boolean => controlsOf(form).some((control) => changed.has(control));

/** Whether someone is writing under `root`, or has left something there unsaved. */
export const isBeingEdited = (root: Element): boolean => {
  const focused = document.activeElement;
  const writing =
    focused instanceof HTMLElement &&
    root.contains(focused) &&
    (focused.isContentEditable ||
      focused.matches('textarea, select, input:not([type=checkbox], [type=radio], [type=button], [type=submit])'));
  return writing || [...root.querySelectorAll('form')].some(hasTyping);
};

/* ---- Carrying typing over a redraw ---- */

const volatile = /revision|request|previous|dirty|upload|media|fingerprint|created|error|busy|-tab$/;

/** What a form is known by after it was drawn again: its id or markers, with the record they name. */
const formKey = (form: Element): string =>
  [...form.attributes]
    .filter(({ name }) => name === 'id' || (name.startsWith('data-') && !volatile.test(name)))
    .map(({ name, value }) => `${name}=${value}`)
    .sort()
    .join('&');

const isConsent = (control: Control): boolean =>
  control.type === 'checkbox' &&
  ('consent' in control.dataset || /^(confirm|consent|accept|agree|acknowledge)/i.test(control.name));

const isCarried = (control: Control): boolean =>
  !['hidden', 'password', 'file', 'submit', 'button'].includes(control.type) && !isConsent(control);

const isBox = (control: Control): control is HTMLInputElement =>
  control.type === 'checkbox' || control.type === 'radio';

const presentValue = (control: Control): string => {
  if (isBox(control)) return String(control.checked);
  if (control instanceof HTMLSelectElement)
    return JSON.stringify([...control.selectedOptions].map(({ value }) => value));
  return control.value;
};

const recordedValue = (control: Control): string => {
  if (isBox(control)) return String(control.defaultChecked);
  if (control instanceof HTMLSelectElement) {
    const chosen = [...control.options].filter(({ defaultSelected }) => defaultSelected);
    const first = control.multiple ? [] : [...control.options].slice(0, 1);
    return JSON.stringify((chosen.length ? chosen : first).map(({ value }) => value));
  }
  return control.defaultValue;
};

/** Makes what a control shows its recorded value. */
const settle = (control: Control): void => {
  if (isBox(control)) control.defaultChecked = control.checked;
  else if (control instanceof HTMLSelectElement)
    for (const option of control.options) option.defaultSelected = option.selected;
  else control.defaultValue = control.value;
};

/** Whether a form says anything else than its record, or holds a chosen file. */
export const differsFromRecord = (form: Element): boolean =>
  controlsOf(form).some((control) =>
    control instanceof HTMLInputElement && control.type === 'file'
      ? Boolean(control.files?.length)
      : isCarried(control) && presentValue(control) !== recordedValue(control),
  );

const setValue = (control: Control, value: string): void => {
  if (isBox(control)) control.checked = value === 'true';
  else if (control instanceof HTMLSelectElement) {
    const chosen = JSON.parse(value) as string[];
    for (const option of control.options) option.selected = chosen.includes(option.value);
    if (!chosen.length) control.selectedIndex = -1;
  } else control.value = value;
};

/** Each control of a form under a key that the next copy of the form gives it as well. */
const keyed = (form: Element): Map<string, Control> => {
  const seen = new Map<string, number>();
  const found = new Map<string, Control>();
  for (const control of controlsOf(form)) {
    const name = `${control.name}|${control.type}|${isBox(control) ? control.value : ''}`;
    const turn = seen.get(name) ?? 0;
    seen.set(name, turn + 1);
    found.set(`${name}|${turn}`, control);
  }
  return found;
};

interface Typed {
  value: string;
  recorded: string;
}

export interface KeptTyping {
  /** Puts the typing back. Called again after the page's behaviour is bound, it serves fields that were made only then. */
  restore(root: Element): void;
}

const changedNote = (newest: string) =>
  html`<small class="kx-field-note" role="status">This was changed elsewhere while you were typing. Your version is kept here; check it before you save.${newest ? html` Saved now: “${newest}”` : ''}</small>`;

const formsIn = (root: Element): Iterable<HTMLFormElement> =>
  root instanceof HTMLFormElement ? [root] : root.querySelectorAll('form');

/** Takes what was typed under `root` and not yet saved. */
export const keepTyping = (root: Element): KeptTyping => {
  const kept = new Map<string, Map<string, Typed>>();
  for (const form of formsIn(root)) {
    const typed = [...keyed(form)].filter(([, control]) => changed.has(control) && isCarried(control));
    if (typed.length)
      kept.set(
        formKey(form),
        new Map(
          typed.map(([key, control]) => [key, { value: presentValue(control), recorded: recordedValue(control) }]),
        ),
      );
  }
  return {
    restore(next) {
      if (!kept.size) return;
      for (const form of formsIn(next)) {
        const typed = kept.get(formKey(form));
        if (!typed) continue;
        const controls = keyed(form);
        for (const [key, { value, recorded }] of typed) {
          const control = controls.get(key);
          if (!control) continue;
          typed.delete(key);
          const newest = recordedValue(control);
          if (newest === value) continue;
          setValue(control, value);
          changed.add(control);
          control.dispatchEvent(new CustomEvent('kx-typing-restored', { bubbles: true }));
          if (newest !== recorded && !isBox(control))
            control.after(built(changedNote(control instanceof HTMLSelectElement ? '' : newest.slice(0, 200))));
        }
      }
    },
  };
};

/** Draws a form's fields from the newest record, as after a conflict; what was typed in them stays. */
export const renewFields = (form: HTMLFormElement, fields: Markup): void => {
  const typing = keepTyping(form);
  fill(form, fields);
  typing.restore(form);
  form.dispatchEvent(new CustomEvent('kx-fields-drawn', { bubbles: true }));
};
