/** What the fields of every form do, wherever they are drawn. */
import { bindClockControls } from './clock-fields.ts';
import { clearInvalid, reportInvalid } from './field-messages.ts';
import { checkVisible, filterNativeSelect, flipFirstChoice, refreshChoicePicker } from './form-controls.ts';
import { bindMoneyControls } from './money.ts';
import { mountPasswordControls } from './password-field.ts';
import type { Action, Listener, OpenRoom, Step } from './room.ts';
import { mountCrewPickers } from './searchable-pickers.ts';

/**
 * The element must be inside a picker: the cast hides the null that `closest` gives elsewhere.
 */
const pickerOf = (element: Element): HTMLDetailsElement => element.closest('[data-picker]') as HTMLDetailsElement;

/** Forms whose fields get their messages from here; elsewhere the browser speaks. It cannot point at a formatted text. */
const spokenFor =
  '#community-dialog form, .show-filter form, #auth-form, #reset-form, #settings-form, #self-delete-form, #profile-form, form:has(.formatted-field)';

const formOf = (field: Element): HTMLFormElement | null => (field as HTMLInputElement).form;

/** Photo credits come with the few forms that ask for them. */
const syncCredits = async (root: ParentNode): Promise<void> => {
  // Looks only below `root`, and loads the code for credits only when such fields are found there.
  if (root.querySelector('[data-photo-credit-fields]')) (await import('./photo-credits.ts')).syncPhotoCredits(root);
};

const listeners: Listener[] = [
  {
    on: 'keydown',
    place: 120,
    hook: '[data-choice-search]',
    // While an input method is composing, Enter and Escape belong to it and must not flip a choice
    // or close the picker.
    takes: (_, { key, isComposing }) => !isComposing && (key === 'Enter' || key === 'Escape'),
    stops: true,
    run(search, { key }) {
      const picker = pickerOf(search);
      if (key === 'Enter') flipFirstChoice(picker);
      else {
        // The search field disappears with the closed picker, so the focus moves to the summary,
        // which stays visible.
        picker.open = false;
        picker.querySelector('summary')?.focus();
      }
    },
  },
  { on: 'input', place: 120, hook: '[data-choice-search]', run: (search) => refreshChoicePicker(pickerOf(search)) },
  {
    on: 'input',
    place: 121,
    hook: '[data-select-search-target], [data-select-search-id]',
    run: (search) => filterNativeSelect(search as HTMLInputElement),
  },
  { on: 'input', place: 122, hook: 'input, select, textarea, [data-rich-editor]', run: clearInvalid },
  { on: 'change', place: 120, hook: '[data-picker]', run: refreshChoicePicker },
  {
    on: 'change',
    place: 121,
    hook: '[data-credit-select], [name^="noBand"]',
    // Only the credits of the field's own form are brought up to date; a field outside a form
    // falls back to the whole document.
    run: (field) => syncCredits(field.closest('form') ?? document),
  },
  {
    on: 'invalid',
    place: 120,
    hook: 'input, select, textarea',
    // A field without a form, or in a form that is not listed, is not taken, so the browser shows
    // its own message.
    takes: (field) => Boolean(formOf(field)?.matches(spokenFor)),
    stops: true,
    // The cast holds because `takes` has already found a form. The browser fires this event for
    // each invalid field, while the whole form is handed over.
    run: (field) => reportInvalid(formOf(field) as HTMLFormElement),
  },
];

const actions: Record<string, Action> = {
  'select-all': (button) => checkVisible(pickerOf(button), true),
  'clear-selection': (button) => checkVisible(pickerOf(button), false),
};

/**
 * Refreshes pickers below `root`, not `root` itself. The credits are not awaited, so the pickers
 * do not wait for their code to load.
 */
const mountPickers = (root: ParentNode): void => {
  mountCrewPickers(root);
  root.querySelectorAll('[data-picker]').forEach(refreshChoicePicker);
  void syncCredits(root);
};

/**
 * A drawn page hands over an object that holds its root, a dialog the root itself; both end in the
 * same mounting.
 */
const steps: Step[] = [
  {
    at: 'start',
    place: 20,
    name: 'fields',
    run() {
      bindClockControls();
      bindMoneyControls();
      mountPasswordControls();
      // Fields that are drawn later announce themselves with this event. It must bubble to reach
      // the document, and its target becomes the root to mount.
      document.addEventListener('kx-fields-drawn', ({ target }) => mountPickers(target as Element));
    },
  },
  { at: 'drawn', place: 50, name: 'pickers', run: ({ root }) => mountPickers(root) },
  { at: 'dialog', place: 50, name: 'pickers', run: mountPickers },
];

export const openFields: OpenRoom = () => ({ name: 'fields', listeners, actions, steps });
