/** Shared parts of the editors for resources and opportunities. */
import { choiceField, type PickerItem, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { button } from '../../kit/parts.ts';
import type { SceneChoice, SceneEditPreview } from '../../records/scene-listing-records.ts';
import type { FieldWords } from './refused-fields.ts';
import { itemsOf, type ScenePlace } from './words.ts';

/** The differences between the two editors. */
export interface Editor<Edit, Save extends { entry: unknown }> {
  refusals: FieldWords;
  /** `chosen` has the form's values before a redraw. */
  page(edit: Edit, place: ScenePlace, chosen?: FormData): Markup;
  body(edit: Edit, data: FormData): Save;
  /** The contents of the review, below its title. */
  review(preview: SceneEditPreview<Save['entry']>, edit: Edit): Value;
  /** Runs when a field was changed, or when a redraw has restored its typing. */
  changed?(field: HTMLSelectElement, edit: Edit): void;
}

export const chosenIn = (data: FormData | undefined, name: string): string[] => (data?.getAll(name) ?? []).map(String);

/** Keeps stored values that are no longer offered in the list, so that saving does not drop them. */
const offering = (items: PickerItem[], values: string[]): PickerItem[] => [
  ...items,
  ...[...new Set(values)]
    .filter((value) => value && !items.some(([offered]) => offered === value))
    .map((value): PickerItem => [value, `Unavailable selection / ${value}`]),
];

/** The choice lists of a form, with the values of its record. */
export const choiceLists = (chosen?: FormData) => ({
  one: (name: string, label: string, choices: readonly SceneChoice[], value = '', extra?: Markup): Markup =>
    select(name, label, offering(itemsOf(choices), [value, ...chosenIn(chosen, name)]), value, extra),

  many(name: string, label: string, choices: readonly SceneChoice[], held?: string[] | null): Markup {
    const values = held ?? [];
    const items = offering(itemsOf(choices), [...values, ...chosenIn(chosen, name)]);
    const offered = items.map(([value, label]) => ({ value, label }));
    return html`<div data-key="${name}">${choiceField(name, label, offered, { selected: values, open: true })}</div>`;
  },
});

export const intentButton = (value: string, label: string, kind?: 'primary' | 'danger'): Markup =>
  button(label, { submit: true, name: 'intent', value, ...(kind && { kind }) });
