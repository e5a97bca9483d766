/** What the fields of every form do, wherever they are drawn. */
import type { Listener, OpenRoom, Step } from '../room.ts';

const behaviour = () => import('./field-behaviour.ts');

const pickerOf = (element: Element): HTMLDetailsElement => element.closest('[data-picker]') as HTMLDetailsElement;

/** Fields with a behaviour of their own. */
const ownFields =
  '[data-crew-picker], [data-picker], [data-clock-input], [data-money], .password-input, [data-photo-credit-fields]';

/** Forms whose fields get their messages from here; elsewhere the browser speaks. It cannot point at a formatted text. */
const spokenFor =
  '#community-dialog form, .show-filter form, #auth-form, #reset-form, #settings-form, #self-delete-form, #profile-form, form:has(.formatted-field)';

const formOf = (field: Element): HTMLFormElement | null => (field as HTMLInputElement).form;

const listeners: Listener[] = [
  {
    on: 'keydown',
    place: 120,
    hook: '[data-choice-search]',
    takes: (_, { key, isComposing }) => !isComposing && (key === 'Enter' || key === 'Escape'),
    stops: true,
    async run(search, { key }) {
      const picker = pickerOf(search);
      if (key === 'Enter') (await behaviour()).flipFirstChoice(picker);
      else {
        picker.open = false;
        picker.querySelector('summary')?.focus();
      }
    },
  },
  {
    on: 'input',
    place: 120,
    hook: '[data-choice-search]',
    run: async (search) => (await behaviour()).refreshChoicePicker(pickerOf(search)),
  },
  {
    on: 'input',
    place: 121,
    hook: '[data-select-search-target], [data-select-search-id]',
    run: async (search) => (await behaviour()).filterNativeSelect(search as HTMLInputElement),
  },
  {
    on: 'input',
    place: 122,
    hook: '[aria-invalid], [data-validation-error]',
    run: async (field) => (await behaviour()).clearInvalid(field),
  },
  {
    on: 'change',
    place: 120,
    hook: '[data-picker]',
    run: async (picker) => (await behaviour()).refreshChoicePicker(picker),
  },
  {
    on: 'change',
    place: 121,
    hook: '[data-credit-select], [name^="noBand"]',
    run: async (field) => (await behaviour()).syncCredits(field.closest('form') ?? document),
  },
  {
    on: 'invalid',
    place: 120,
    hook: 'input, select, textarea',
    takes: (field) => Boolean(formOf(field)?.matches(spokenFor)),
    stops: true,
    run: async (field) => (await behaviour()).reportInvalid(formOf(field) as HTMLFormElement),
  },
];

const mount = async (root: ParentNode): Promise<void> => {
  if (root.querySelector(ownFields)) (await behaviour()).mountFields(root);
};

const steps: Step[] = [
  {
    at: 'start',
    place: 20,
    name: 'fields',
    run: () => document.addEventListener('kx-fields-drawn', ({ target }) => mount(target as Element)),
  },
  { at: 'drawn', place: 50, name: 'fields', run: ({ root }) => mount(root) },
  { at: 'dialog', place: 50, name: 'fields', run: mount },
];

export const openFields: OpenRoom = () => ({
  name: 'fields',
  listeners,
  steps,
  actions: {
    'select-all': async (button) => (await behaviour()).checkVisible(pickerOf(button), true),
    'clear-selection': async (button) => (await behaviour()).checkVisible(pickerOf(button), false),
  },
});
