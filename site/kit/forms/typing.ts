/**
 * Typing is never lost. The page is redrawn often; what a person has typed and not yet saved moves
 * into the new copy of its form. Only the controls they changed are carried over, so everything else
 * shows the newest record; where that record changed under their hands, they are told.
 *
 * A control of its own making (a time field, a formatted text) keeps its value in a plain control,
 * sends `input` from it, and draws itself again from it on `kx-typing-restored`.
 */

import { built, fill, html, type Markup } from '../markup.ts';
import { unfold } from '../page/folds.ts';
import {
  type Control,
  controlsByKey,
  controlsOf,
  errorLine,
  type FormValues,
  formsByKey,
  isBox,
  isCarried,
  isConsent,
  isControl,
  presentValue,
  recordedValue,
  recordedWords,
  recordValue,
  revisionsIn,
  rowsAround,
  setValue,
  valuesIn,
} from './form-values.ts';

const changed = new WeakSet<Element>();
/** What controls said before their form was saved. The form for something new says it again afterwards. */
const before = new WeakMap<Element, string>();
let watched = false;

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
      const values = (event as CustomEvent<FormValues | null>).detail ?? valuesIn(form);
      for (const [key, control] of controlsByKey(form)) {
        const saved = values.get(key) ?? presentValue(control);
        if (presentValue(control) === saved) changed.delete(control);
        else before.set(control, recordedValue(control));
        // What was saved is the record now: later typing is compared with it, and no other version waits beside it.
        if (isCarried(control)) recordValue(control, saved);
        if (control.nextElementSibling?.hasAttribute('data-typed-from')) control.nextElementSibling.remove();
      }
    },
    true,
  );
};

/** The form was saved, or its edits were given up. */
export const forgetTyping = (form: Element): void => {
  for (const control of controlsOf(form)) changed.delete(control);
};

/** Says that a form was saved; everybody who keeps an eye on it hears it. What was typed since it was `said` is still to be saved. */
export const formSaved = (form: Element, values?: FormValues): void =>
  void form.dispatchEvent(new CustomEvent('kx-form-saved', { bubbles: true, detail: values }));

export const isChanged = (control: Element): boolean => changed.has(control);

/** A control marked `data-narrows` only filters a list: its choice outlives a redraw, but is nobody's unsaved work. */
export const hasTyping = (form: Element): boolean =>
  controlsOf(form).some((control) => changed.has(control) && !('narrows' in control.dataset));

/** Asks before forms lose what was typed in them; whoever keeps it is taken to the first of them. */
export const mayDropTyping = (forms: readonly Element[], question: string): boolean => {
  const [first] = forms;
  if (!first || confirm(question)) return true;
  unfold(first);
  if (!first.contains(document.activeElement))
    controlsOf(first)
      .find((control) => changed.has(control))
      ?.focus();
  return false;
};

/* ---- Carrying typing over a redraw ---- */

interface Typed {
  value: string;
  recorded: string;
  before?: string | undefined;
}

/** What was typed in one form, by control. */
export type TypedFields = Map<string, Typed>;

export interface KeptTyping {
  /** Puts the typing back. Called again after the page's behaviour is bound, it serves fields that were made only then. */
  restore(root: Element): void;
}

/** It remembers what the typing began from, and so stands through every later redraw until the form is saved. */
const changedNote = (newest: string, from: string) =>
  html`<small class="kx-field-note" role="status" data-typed-from="${from}">This was changed elsewhere while you were typing. Your version is kept here; check it before you save.
    ${newest && `Saved now: “${newest}”`}</small>`;

/** The newest text from where it departs from the one that the typing began from, with a few words before that. */
const newestWords = (control: Control, typedFrom: string): string => {
  // An emoji is one character here, and not two halves.
  const newest = [...recordedWords(control)];
  const from = [...typedFrom];
  let same = 0;
  while (same < newest.length && newest[same] === from[same]) same++;
  const start = Math.max(0, same - 40);
  return `${start ? '…' : ''}${newest.slice(start, start + 200).join('')}`;
};

/** Of a list of ids with commas between them, what was added and what was removed is laid over the newest list. */
const mergedIds = ({ value, recorded }: Typed, newest: string): string => {
  const [mine = [], before = [], theirs = []] = [value, recorded, newest].map((list) =>
    list.split(',').filter(Boolean),
  );
  const kept = mine.filter((id) => theirs.includes(id) || !before.includes(id));
  return [...new Set([...kept, ...theirs.filter((id) => !before.includes(id))])].join();
};

/** The file fields under `root` that ask for it with `data-carried`, by form, row and name. */
const carriedFiles = (root: Element): [string, HTMLInputElement][] =>
  [...formsByKey(root)].flatMap(([name, form]) =>
    [...form.querySelectorAll<HTMLInputElement>('[type=file][data-carried]')].map(
      (field): [string, HTMLInputElement] => [`${name} ${rowsAround(field, form)}${field.name}`, field],
    ),
  );

/** The controls of a form that were changed and may be carried to another copy of it. */
export const typedIn = (form: Element, withTicks = false): TypedFields =>
  new Map(
    [...controlsByKey(form)]
      .filter(([, control]) => changed.has(control) && (isCarried(control) || (withTicks && isConsent(control))))
      .map(([key, control]) => {
        const recorded = control.nextElementSibling?.getAttribute('data-typed-from') ?? recordedValue(control);
        return [key, { value: presentValue(control), recorded, before: before.get(control) }];
      }),
  );

/** Puts typing into a copy of its form, from the first control to the last. What finds no control stays in `typed`. */
export const putBack = (form: Element, typed: TypedFields, withTicks = false): void => {
  const controls = controlsByKey(form);
  for (const [key, entry] of typed) {
    const control = controls.get(key);
    if (!control) continue;
    typed.delete(key);
    before.delete(control);
    if (isConsent(control) && !withTicks) continue;
    const newest = recordedValue(control);
    const isList = 'idList' in control.dataset;
    const value = isList ? mergedIds(entry, newest) : entry.value;
    if (newest === value) {
      if (isList) setValue(control, value);
      changed.delete(control);
      continue;
    }
    setValue(control, value);
    changed.add(control);
    control.dispatchEvent(new CustomEvent('kx-typing-restored', { bubbles: true }));
    const isNoted = control.nextElementSibling?.hasAttribute('data-typed-from');
    const isNews = newest !== entry.recorded && newest !== entry.before;
    if (isNews && !isBox(control) && !isList && !isNoted)
      control.after(built(changedNote(newestWords(control, entry.recorded), entry.recorded)));
  }
};

/** What a tick confirms: the words around it, under the record's revision. Nothing where the form names none. */
const factsBeside = (form: HTMLFormElement): string | null => {
  const revisions = revisionsIn(form);
  return revisions && `${revisions}${form.closest('section, dialog')?.textContent}`;
};

/**
 * Takes what was typed under `root` and not yet saved. Confirming ticks go along where the page is to say the same
 * again; unless that is known, where the facts beside them do.
 */
export const keepTyping = (root: Element, isSame?: boolean): KeptTyping => {
  const kept = new Map<string, [TypedFields, facts: string | null]>();
  for (const [name, form] of formsByKey(root)) {
    const typed = typedIn(form, true);
    if (typed.size) kept.set(name, [typed, factsBeside(form)]);
  }
  const chosen = new Map(carriedFiles(root).filter(([, field]) => changed.has(field)));
  return {
    restore(next) {
      for (const [key, field] of chosen.size ? carriedFiles(next) : []) {
        const { files } = chosen.get(key) ?? {};
        if (!files?.length || field.files?.length) continue;
        field.files = files;
        changed.add(field);
      }
      if (!kept.size) return;
      for (const [name, form] of formsByKey(next)) {
        const [typed, facts] = kept.get(name) ?? [];
        if (typed) putBack(form, typed, isSame ?? (facts ? facts === factsBeside(form) : false));
      }
    },
  };
};

/** Takes the refusals under `root` that stand in forms with typing; the function it gives puts them under the new copies. */
export const keepRefusals = (root: Element): ((next: Element) => void) => {
  const refused = [...formsByKey(root)].flatMap(([name, form]) => {
    const words = hasTyping(form) && form.querySelector(':scope > .form-error')?.textContent;
    return words ? [[name, words] as const] : [];
  });
  return (next) => {
    const forms = refused.length ? formsByKey(next) : new Map<string, HTMLFormElement>();
    for (const [name, words] of refused) {
      const form = forms.get(name);
      if (form) errorLine(form).textContent ||= words;
    }
  };
};

/** Draws a form's fields from the newest record, as after a conflict; what was typed and chosen in them stays. */
export const renewFields = (form: HTMLFormElement, fields: Markup): void => {
  const typing = keepTyping(form, false);
  const old = controlsByKey(form);
  fill(form, fields);
  typing.restore(form);
  for (const [key, control] of controlsByKey(form)) {
    const chosen = (old.get(key) as Partial<HTMLInputElement> | undefined)?.files;
    if (!chosen?.length) continue;
    (control as HTMLInputElement).files = chosen;
    changed.add(control);
  }
  form.dispatchEvent(new CustomEvent('kx-fields-drawn', { bubbles: true }));
};
