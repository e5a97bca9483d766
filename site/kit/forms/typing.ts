/**
 * Typing is never lost. The page is redrawn often; text that a person has typed and not yet saved is moved to the new
 * copy of its form. Only changed controls are carried over, so everything else shows the newest record. If the record
 * has changed in such a control too, the person is told.
 *
 * A special control (a time field, a formatted text) has its value in a normal control, sends `input` from that, and
 * updates itself on `kx-typing-restored`.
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
/**
 * The recorded values of controls before their form was saved. A form for new records shows them again afterwards, and
 * that is not a change by somebody else.
 */
const before = new WeakMap<Element, string>();
let watched = false;

/** Records every control that people change. Called once for the page. */
export const watchTyping = (): void => {
  if (watched) return;
  watched = true;
  document.addEventListener('input', ({ target }) => isControl(target) && changed.add(target), true);
  document.addEventListener(
    'change',
    ({ target }) => {
      // One `change` may stand for many checkboxes, or come again for a field saved while it had the focus.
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
      const values = event.detail ?? valuesIn(form);
      for (const [key, control] of controlsByKey(form)) {
        const saved = values.get(key) ?? presentValue(control);
        if (presentValue(control) === saved) changed.delete(control);
        else before.set(control, recordedValue(control));
        // The saved value is the recorded one now, so remove the note about another version.
        if (isCarried(control)) recordValue(control, saved);
        if (control.nextElementSibling?.hasAttribute('data-typed-from')) control.nextElementSibling.remove();
      }
    },
    true,
  );
};

/** Call it when the form was saved, or its edits were discarded. */
export const forgetTyping = (form: Element): void => {
  for (const control of controlsOf(form)) changed.delete(control);
};

/**
 * Reports that a form was saved to everything that listens to it. Changes made after `values` was read stay unsaved.
 */
export const formSaved = (form: Element, values?: FormValues): void =>
  void form.dispatchEvent(new CustomEvent('kx-form-saved', { bubbles: true, detail: values }));

export const isChanged = (control: Element): boolean => changed.has(control);

/** Whether a form has unsaved typing. Controls marked `data-narrows` only filter a list, so they do not count. */
export const hasTyping = (form: Element): boolean =>
  controlsOf(form).some((control) => changed.has(control) && !('narrows' in control.dataset));

/** Asks before typing in these forms is lost. If the person keeps it, they are moved to the first of them. */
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

/* ---- Keeping typing over a redraw ---- */

interface Typed {
  value: string;
  recorded: string;
  before?: string | undefined;
}

/** The typing in one form, by control. */
export type TypedFields = Map<string, Typed>;

export interface KeptTyping {
  /** Restores the typing. Call it again after the page was bound, for fields that were created only then. */
  restore(root: Element): void;
}

/**
 * A note about another version stays through later redraws until the form is saved, as it knows the text that the
 * typing began from.
 */
const changedNote = (newest: string, from: string) =>
  html`<small class="kx-field-note" role="status" data-typed-from="${from}">This was changed elsewhere while you were typing. Your version is kept here; check it before you save.
    ${newest && `Saved now: “${newest}”`}</small>`;

/** The part of the newest text that differs from the one that the typing began from, with a few words before it. */
const newestWords = (control: Control, typedFrom: string): string => {
  // Count an emoji as one character.
  const newest = [...recordedWords(control)];
  const from = [...typedFrom];
  let same = 0;
  while (same < newest.length && newest[same] === from[same]) same++;
  const start = Math.max(0, same - 40);
  return `${start ? '…' : ''}${newest.slice(start, start + 200).join('')}`;
};

/** For a comma-separated list of ids: applies the person's additions and removals to the newest list. */
const mergedIds = ({ value, recorded }: Typed, newest: string): string => {
  const [mine = [], before = [], theirs = []] = [value, recorded, newest].map((list) =>
    list.split(',').filter(Boolean),
  );
  const kept = mine.filter((id) => theirs.includes(id) || !before.includes(id));
  return [...new Set([...kept, ...theirs.filter((id) => !before.includes(id))])].join();
};

/** File fields under `root` that are marked `data-carried`, by form, row and name. */
const carriedFiles = (root: Element): [string, HTMLInputElement][] =>
  [...formsByKey(root)].flatMap(([name, form]) =>
    [...form.querySelectorAll<HTMLInputElement>('[type=file][data-carried]')].map(
      (field): [string, HTMLInputElement] => [`${name} ${rowsAround(field, form)}${field.name}`, field],
    ),
  );

/** The changed controls of a form that may be carried to another copy of it. */
export const typedIn = (form: Element, withTicks = false): TypedFields =>
  new Map(
    [...controlsByKey(form)]
      .filter(([, control]) => changed.has(control) && (isCarried(control) || (withTicks && isConsent(control))))
      .map(([key, control]) => {
        const recorded = control.nextElementSibling?.getAttribute('data-typed-from') ?? recordedValue(control);
        return [key, { value: presentValue(control), recorded, before: before.get(control) }];
      }),
  );

/** Puts typing into a copy of its form, control by control. Typing without a matching control stays in `typed`. */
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

/** What a checkbox confirms: the text around it, and the record's revision. `null` if the form has no revision. */
const factsBeside = (form: HTMLFormElement): string | null => {
  const revisions = revisionsIn(form);
  return revisions && `${revisions}${form.closest('section, dialog')?.textContent}`;
};

/**
 * Collects unsaved typing under `root`. Confirming ticks are included if the page stays the same (`isSame`) or, if that
 * is unknown, if the facts beside them do.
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
        field.dispatchEvent(new CustomEvent('kx-typing-restored', { bubbles: true }));
      }
      if (!kept.size) return;
      for (const [name, form] of formsByKey(next)) {
        const [typed, facts] = kept.get(name) ?? [];
        if (typed) putBack(form, typed, isSame ?? (facts ? facts === factsBeside(form) : false));
      }
    },
  };
};

/**
 * Collects the error messages of forms with typing under `root`. Returns a function that shows them in the new copies.
 */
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

/** Redraws a form's fields from the newest record, for example after a conflict. Typed and chosen values stay. */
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
