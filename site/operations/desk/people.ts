/** The people in the desk's pickers. */
import { personOptions, roleOptions } from '../../crew/shared/crew-people.ts';
import type { PickerItem } from '../../kit/forms/choices.ts';
import { setPickerOptions } from '../../kit/forms/searchable-pickers.ts';
import { type People, peopleOf } from './known-people.ts';

export const nameOf = ({ members }: People, id?: string): string | undefined =>
  members.find((person) => person.id === id)?.name;

/** The people who qualify for a role, and the present holder; without a role, everybody. */
export const qualified = ({ members, event }: People, role?: string, existing = ''): PickerItem[] =>
  role && role !== 'other'
    ? roleOptions(members, role, { existing, doorScopes: [event.id, '*'] })
    : personOptions(members);

/**
 * Changes the choices of a picker. The record's value stays the initial one, and the present choice stays if it is
 * still offered.
 */
export const refill = (select: HTMLSelectElement, items: readonly PickerItem[], empty: string): void => {
  const initial = [...select.options].find((option) => option.defaultSelected)?.value;
  setPickerOptions(select, items, select.value, empty);
  const chosen = select.value;
  for (const option of select.options) option.defaultSelected = option.value === initial;
  select.value = chosen;
};

/** Handles changes of one field in all of the desk's forms of a kind, also when a redraw has restored its typing. */
export const followField = (
  kind: string,
  name: string,
  follow: (form: HTMLFormElement, people: People, isRestored: boolean) => void,
): void => {
  for (const type of ['change', 'kx-typing-restored'])
    document.addEventListener(type, ({ target }) => {
      const field =
        target instanceof Element &&
        target.closest<HTMLInputElement>(`[data-agency-form$="/${kind}"] [name="${name}"]`);
      const form = field ? field.form : null;
      const people = form && peopleOf(form);
      if (people) follow(form, people, type !== 'change');
    });
};

export const fieldIn = <Field = HTMLSelectElement>(form: HTMLFormElement, name: string): Field | null =>
  form.elements.namedItem(name) as Field | null;
