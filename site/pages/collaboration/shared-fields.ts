/**
 * Converts between the controls of a page form and the fields of the shared draft. A control is shared when the draft
 * has a field of its name.
 */

import { caretIn, placeCaret } from '../../kit/forms/caret.ts';
import { firstWords } from '../../kit/forms/field-messages.ts';
import { refreshChoicePicker } from '../../kit/forms/form-controls.ts';
import { type Control, controlsOf } from '../../kit/forms/form-values.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { localDateTime } from '../../kit/time/local-date-time.ts';

interface FieldKind {
  fits(control: Control): boolean;
  read(control: HTMLInputElement, all: HTMLInputElement[]): unknown;
  write(value: unknown, control: HTMLInputElement, all: HTMLInputElement[]): void;
}

const isList = Array.isArray;

/** The hidden fields that contain JSON, each with a function that puts its value into a fixed shape. */
const shapes: Record<string, (value: unknown) => unknown> = {
  tourDates: (value) => (isList(value) ? value : []),
  pressPhotos: (value) => (isList(value) ? value : []),
  guide: (value) => (value && typeof value === 'object' && !isList(value) ? value : {}),
};

const writeText = (text: string, control: Control): void => {
  if (control.value === text || control.validity.badInput) return;
  const formatted = control.closest('.formatted-field');
  const box = formatted?.querySelector('[data-rich-editor]') ?? control;
  const caret = box === document.activeElement ? caretIn(box) : undefined;
  // Another editor may have chosen a value that this one is not offered: add it to the list.
  if (control instanceof HTMLSelectElement && text && ![...control.options].some(({ value }) => value === text))
    control.add(new Option(text, text));
  control.value = text;
  if (control.matches('textarea'))
    control.dispatchEvent(new CustomEvent('kx:set-formatted-value', { bubbles: true, detail: { value: text } }));
  if (control.matches('select')) control.dispatchEvent(new Event('crew-options'));
  // Text written by somebody else is not this member's unsaved typing.
  if (formatted) forgetTyping(formatted);
  if (caret) placeCaret(box, caret);
};

/** The draft's genres for which this form has no checkbox, by the first checkbox of its picker. */
const unoffered = new WeakMap<Control, unknown[]>();

const kinds: FieldKind[] = [
  {
    fits: ({ type, name }) => type === 'hidden' && Object.hasOwn(shapes, name),
    read: ({ name, value }) => shapes[name]?.(JSON.parse(value || 'null')),
    write(value, control) {
      const text = JSON.stringify(shapes[control.name]?.(value));
      if (control.value === text) return;
      control.value = text;
      control.dispatchEvent(new Event('kx:kit-sync', { bubbles: true }));
    },
  },
  {
    fits: ({ type }) => type === 'datetime-local',
    read: ({ value }) => new Date(value).toJSON() ?? '',
    write: (value, control) => writeText(localDateTime(value), control),
  },
  {
    fits: ({ type, name }) => type === 'checkbox' && name === 'genres',
    read: (first, boxes) => [
      ...boxes.filter(({ checked }) => checked).map(({ value }) => value),
      ...(unoffered.get(first) ?? []),
    ],
    write(value, first, boxes) {
      unoffered.set(first, isList(value) ? value.filter((genre) => !boxes.some((box) => box.value === genre)) : []);
      const wrong = boxes.filter((box) => box.checked !== (isList(value) && value.includes(box.value)));
      for (const box of wrong) box.checked = !box.checked;
      if (wrong.length) refreshChoicePicker(first.closest('[data-picker]'));
    },
  },
  {
    fits: ({ type }) => type === 'checkbox',
    read: ({ checked }) => checked,
    write(value, box) {
      box.checked = value === true;
    },
  },
  {
    fits: () => true,
    read: ({ type, value }) => (type === 'range' ? Number(value) : value),
    write: (value, control) => writeText(String(value ?? ''), control),
  },
];

const plainLabels: Record<string, string> = {
  guide: 'Practical guide',
  tourDates: 'External dates',
  pressPhotos: 'Press photos',
  bio: 'About',
  history: 'History',
  photo: 'Profile photo',
  banner: 'Banner',
};

export const sharedFields = (form: HTMLFormElement) => {
  const controls = (field: string) =>
    controlsOf(form).filter(({ name, type }) => name === field && type !== 'file') as HTMLInputElement[];
  const kindOf = (control: Control) => kinds.find(({ fits }) => fits(control)) as FieldKind;
  /** The element on the page that shows a field. */
  const placeOf = (field: string): HTMLElement | null | undefined => {
    const [control] = controls(field);
    return control?.closest('[data-picker], [data-crew-picker], .formatted-field') ?? control?.closest('label');
  };
  /** The row, or the fold of a fact, that is drawn from the hidden field. */
  const partOf = (field: string, name: string): HTMLElement | null | undefined =>
    name ? controls(field)[0]?.nextElementSibling?.querySelector(`[data-key="${CSS.escape(name)}"]`) : undefined;
  const shownIn = (control: Control | undefined, value: unknown): unknown => {
    if (control?.type === 'datetime-local') return localDateTime(value).replace('T', ' ');
    const options = control?.querySelectorAll('option') ?? [];
    return [...options].find((option) => option.value === value)?.text ?? value;
  };
  const partLabel = (part: Element): string => part.ariaLabel ?? firstWords(part.querySelector('summary > span'));
  /** Another version of a fact or row as text, with the labels of its controls here. */
  const partWords = (part: Element, version: object): string =>
    controlsOf(part)
      .flatMap((control) => {
        const { factValue, tourField, pressField = tourField ?? factValue ?? '' } = control.dataset;
        const value = shownIn(control, version[pressField as keyof typeof version]);
        if (typeof value === 'boolean') return [`${firstWords(control.closest('label'))}: ${value ? 'yes' : 'no'}`];
        return value ? [`${firstWords(control.closest('label'))}: ${value}`] : [];
      })
      .join('\n');

  return {
    /** The elements to mark while the field, or some of its facts or rows, are in conflict. */
    marksOf(field: string, clashes: readonly string[]): Element[] {
      const parts = clashes.map((name) => partOf(field, name) ?? placeOf(field));
      return parts.flatMap((part) => part?.closest('details.fold:not([open])') ?? part ?? []);
    },
    /** A value as its controls would show it: a choice by its label, an instant in local time. */
    shownAs(field: string, value: unknown, clashes: readonly string[]): unknown {
      const versionOf = (name: string): object | undefined =>
        isList(value) ? value.find(({ id }) => id === name) : (value as Record<string, object> | undefined)?.[name];
      const told = clashes.flatMap((name) => {
        const part = partOf(field, name);
        const version = versionOf(name);
        return part && version ? [[partLabel(part), partWords(part, version)]] : [];
      });
      if (!told.length) return shownIn(controls(field)[0], value);
      return told.map(([label, words]) => (told.length > 1 ? `${label}\n${words}` : words)).join('\n\n');
    },
    read(field: string): unknown {
      const all = controls(field);
      return all[0] && kindOf(all[0]).read(all[0], all);
    },
    write(field: string, value: unknown): void {
      const all = controls(field);
      if (all[0]) kindOf(all[0]).write(value, all[0], all);
    },
    labelOf(field: string, clashes: readonly string[] = ['']): string {
      const parts = clashes.flatMap((name) => partOf(field, name) ?? []);
      if (parts.length) return parts.map(partLabel).join(', ');
      const place = placeOf(field);
      const label = place?.matches('label') ? place : place?.querySelector('summary > span, :scope > label');
      return firstWords(label) || plainLabels[field] || field;
    },
  };
};
