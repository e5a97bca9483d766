/** The behaviour of fields in all forms. */
import type { Listener, OpenRoom, Step } from '../room.ts';
import { fieldMounts } from './field-mounts.ts';

// These imports need no request: the modules were loaded with the fields, or with the form's sender.
const controls = () => import('./form-controls.ts');
const messages = () => import('./field-messages.ts');

/**
 * `closest` begins with the element itself, so a picker finds itself too. The cast hides a null:
 * callers must pass something inside a picker.
 */
const pickerOf = (element: Element): HTMLDetailsElement => element.closest('[data-picker]') as HTMLDetailsElement;

/** Fields with special behaviour. */
const ownFields =
  '[data-crew-picker], [data-picker], [data-clock-input], [data-money], [type=file], .password-input, [data-photo-credit-fields]';

/**
 * Unlike `closest('form')`, the property also finds a form that the field names in its `form`
 * attribute.
 */
const formOf = (field: Element): HTMLFormElement | null => (field as HTMLInputElement).form;

const listeners: Listener[] = [
  {
    on: 'keydown',
    place: 120,
    hook: '[data-choice-search]',
    // While a word is being composed, Enter confirms the word and must not flip a choice.
    takes: (_, { key, isComposing }) => !isComposing && key === 'Enter',
    stops: true,
    run: async (search) => (await controls()).flipFirstChoice(pickerOf(search)),
  },
  {
    // Escape closes the list before the dialog around it.
    on: 'keydown',
    place: 121,
    hook: '[data-picker][open]',
    takes: (_, { key, isComposing }) => !isComposing && key === 'Escape',
    stops: true,
    run(picker) {
      (picker as HTMLDetailsElement).open = false;
      picker.querySelector('summary')?.focus();
    },
  },
  {
    on: 'input',
    place: 120,
    hook: '[data-choice-search]',
    // The picker is refreshed first, because the test for a ticked choice looks at the labels that
    // the search leaves visible. With "punk" typed, a ticked Punk releases the form and an
    // unticked one holds it up. An emptied search releases it either way, as `awaitChoice` then
    // sets an empty message.
    async run(search) {
      const { awaitChoice, choiceMade } = await messages();
      (await controls()).refreshChoicePicker(pickerOf(search));
      const isTicked = pickerOf(search).querySelector('[data-choice-label]:not([hidden]) :checked');
      (isTicked ? choiceMade : awaitChoice)(search as HTMLInputElement);
    },
  },
  {
    on: 'input',
    place: 121,
    hook: '[data-select-search-target], [data-select-search-id]',
    run: async (search) => (await controls()).filterNativeSelect(search as HTMLInputElement),
  },
  {
    on: 'input',
    place: 122,
    hook: '[aria-invalid], [data-validation-error]',
    run: async (field) => (await messages()).clearInvalid(field),
  },
  {
    on: 'change',
    place: 120,
    hook: '[data-picker]',
    // The search box fires `change` as well when it is left. Without the comparison with `target`,
    // leaving it would release a form whose typed name was never ticked.
    async run(picker, { target }) {
      const search = picker.querySelector<HTMLInputElement>('[data-choice-search]');
      if (search && search !== target) (await messages()).choiceMade(search);
      (await controls()).refreshChoicePicker(picker);
    },
  },
  {
    on: 'change',
    place: 121,
    hook: '[data-credit-select], [name^="noBand"]',
    // A field outside a form looks through the whole document. The module is requested only where
    // credit fields exist.
    async run(field) {
      const root = field.closest('form') ?? document;
      if (root.querySelector('[data-photo-credit-fields]'))
        (await import('./photo-credit-fields.ts')).syncPhotoCredits(root);
    },
  },
  {
    on: 'change',
    hook: '[type=month]',
    // In browsers with a month field, the type is not "text".
    takes: (field) => (field as HTMLInputElement).type === 'text',
    run: async (field) => (await import('./month-typing.ts')).readTypedMonth(field as HTMLInputElement),
  },
  {
    on: 'invalid',
    place: 120,
    hook: 'input, select, textarea',
    takes: (field) => Boolean(formOf(field)),
    stops: true,
    // The browser fires this event once per invalid field. `reportInvalid` gathers them, so three
    // wrong fields still give one report.
    run: async (field) => (await messages()).reportInvalid(formOf(field) as HTMLFormElement),
  },
];

/**
 * Binds the fields below `root`. It runs for pages, dialogs and parts drawn later, so the
 * functions it calls must bear being called repeatedly.
 */
const mount = async (root: ParentNode): Promise<void> => {
  // This comes before the return below, because a plain text area is not among `ownFields` and
  // would never grow.
  if (!CSS.supports('field-sizing: content') && root.querySelector('textarea'))
    (await import('./growing-areas.ts')).growAreas(root);
  if (!root.querySelector(ownFields)) return;
  // Modules add their functions as they load, so this set can be larger at a later call.
  for (const mountFields of fieldMounts) mountFields(root);
  // `data-money` can be on any input, so its module may not be loaded yet.
  if (root.querySelector('[data-money]')) (await import('./money.ts')).bindMoneyControls();
};

/**
 * Three ways lead to `mount`: a drawn page, an opened dialog, and the `kx-fields-drawn` event for
 * parts that are drawn in between. An element that fires the event must let it bubble, since the
 * listener is on the document and takes the target as the root.
 */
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

/**
 * Ticks or clears the choices of the picker around the button. The scrolling waits for the change,
 * as the button moves only then.
 */
const checkVisible = async (button: HTMLElement, isChecked: boolean): Promise<void> => {
  (await controls()).checkVisible(pickerOf(button), isChecked);
  // The chosen items are above the button, and may have moved it out of the window.
  button.scrollIntoView({ block: 'nearest', behavior: 'instant' });
};

export const openFields: OpenRoom = () => ({
  name: 'fields',
  listeners,
  steps,
  actions: {
    'select-all': (button) => checkVisible(button, true),
    'clear-selection': (button) => checkVisible(button, false),
  },
});
