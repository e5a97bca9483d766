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
  document.addEventListener('input', ({ target }) => isControl(target) && changed.add(target), true);
  document.addEventListener(
    'change',
    ({ target }) => {
      // It may tell of many boxes at once, or once more of a field that was saved while it had the focus.
      for (const control of isControl(target) ? [target] : controlsOf(target as Element))
        if (presentValue(control) !== recordedValue(control)) changed.add(control);
    },
    true,
  );
  document.addEventListener('reset', (event) => forgetTyping(event.target as Element), true);
  document.addEventListener(
    'kx-form-saved',
    (event) => {
      const form = event.target as Element;
      const said = (event as CustomEvent<Said | null>).detail ?? saidBy(form);
      for (const [key, control] of keyed(form)) {
        const saved = said.get(key) ?? presentValue(control);
        if (presentValue(control) === saved) changed.delete(control);
        // What was saved is the record now: later typing is compared with it.
        if (isCarried(control)) recordValue(control, saved);
      }
    },
    true,
  );
};

/** The form was saved, or its edits were given up. */
export const forgetTyping = (form: Element): void => {
  for (const control of controlsOf(form)) changed.delete(control);
};

/** What a form says at one moment. */
type Said = ReadonlyMap<string, string>;

export const saidBy = (form: Element): Said =>
  new Map([...keyed(form)].map(([key, control]) => [key, presentValue(control)]));

/** Says that a form was saved; everybody who keeps an eye on it hears it. What was typed since it was `said` is still to be saved. */
export const formSaved = (form: Element, said?: Said): void =>
  void form.dispatchEvent(new CustomEvent('kx-form-saved', { bubbles: true, detail: said }));

export const hasTyping = (form: Element): boolean => controlsOf(form).some((control) => changed.has(control));

/** Asks before forms lose what was typed in them; whoever keeps it is taken to the first of them. */
export const mayDropTyping = (forms: readonly Element[], question: string): boolean => {
  const [first] = forms;
  if (!first || confirm(question)) return true;
  for (let fold = first.closest('details'); fold; fold = fold.parentElement?.closest('details') ?? null)
    fold.open = true;
  if (!first.contains(document.activeElement))
    controlsOf(first)
      .find((control) => changed.has(control))
      ?.focus();
  return false;
};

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

/** What a form is known by after it was drawn again: its id or markers, with the record that they or a hidden `id` name. */
const formKey = (form: HTMLFormElement): string =>
  [...form.attributes]
    .filter(({ name }) => name === 'id' || (name.startsWith('data-') && !volatile.test(name)))
    .map(({ name, value }) => `${name}=${value}`)
    .sort()
    .concat(form.querySelector<HTMLInputElement>('[type=hidden][name=id]')?.value ?? [])
    .join('&');

/** Things by their names, those of one name told apart by their order. */
const numbered = <Thing>(things: Iterable<Thing>, nameOf: (thing: Thing) => string): Map<string, Thing> => {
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

const formsIn = (root: ParentNode): Map<string, HTMLFormElement> =>
  numbered(root instanceof HTMLFormElement ? [root] : root.querySelectorAll('form'), formKey);

/** The form itself, or the copy that took its place when the page was drawn again. */
export const presentForm = (form: HTMLFormElement): HTMLFormElement => {
  const key = formKey(form);
  const copy = !form.isConnected && key && [...document.forms].find((other) => formKey(other) === key);
  return copy || form;
};

/** Each control of a form under a key that the next copy of the form gives it as well. */
const keyed = (form: Element): Map<string, Control> =>
  numbered(controlsOf(form), (control) => `${control.name}|${control.type}|${isBox(control) ? control.value : ''}`);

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

/** The recorded value as people read it. */
const recordedWords = (control: Control): string =>
  control instanceof HTMLSelectElement
    ? [...control.options]
        .filter(({ defaultSelected, value }) => defaultSelected && value)
        .map(({ label }) => label)
        .join(', ')
    : control.defaultValue;

/** Changes the recorded value of a control and leaves what it shows. */
const recordValue = (control: Control, value: string): void => {
  const shown = presentValue(control);
  if (isBox(control)) control.defaultChecked = value === 'true';
  else if (control instanceof HTMLSelectElement) {
    const chosen = JSON.parse(value) as string[];
    for (const option of control.options) option.defaultSelected = chosen.includes(option.value);
  } else control.defaultValue = value;
  if (presentValue(control) !== shown) setValue(control, shown);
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
    // A choice that is gone leaves the record's own.
    if (chosen.length && ![...control.options].some((option) => chosen.includes(option.value))) return;
    for (const option of control.options) option.selected = chosen.includes(option.value);
    if (!chosen.length) control.selectedIndex = -1;
  } else control.value = value;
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

/** Takes what was typed under `root` and not yet saved. */
export const keepTyping = (root: Element): KeptTyping => {
  const kept = new Map<string, Map<string, Typed>>();
  for (const [name, form] of formsIn(root)) {
    const typed = [...keyed(form)].filter(([, control]) => changed.has(control) && isCarried(control));
    if (typed.length)
      kept.set(
        name,
        new Map(
          typed.map(([key, control]) => [key, { value: presentValue(control), recorded: recordedValue(control) }]),
        ),
      );
  }
  return {
    restore(next) {
      if (!kept.size) return;
      for (const [name, form] of formsIn(next)) {
        const typed = kept.get(name);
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
            control.after(built(changedNote(recordedWords(control).slice(0, 200))));
        }
      }
    },
  };
};

/** Draws a form's fields from the newest record, as after a conflict; what was typed and chosen in them stays. */
export const renewFields = (form: HTMLFormElement, fields: Markup): void => {
  const typing = keepTyping(form);
  const old = keyed(form);
  fill(form, fields);
  typing.restore(form);
  for (const [key, control] of keyed(form)) {
    const chosen = (old.get(key) as Partial<HTMLInputElement> | undefined)?.files;
    if (!chosen?.length) continue;
    (control as HTMLInputElement).files = chosen;
    changed.add(control);
  }
  form.dispatchEvent(new CustomEvent('kx-fields-drawn', { bubbles: true }));
};
