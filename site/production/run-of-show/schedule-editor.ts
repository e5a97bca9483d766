/** Binds one run-of-show panel: an editor with autosave, or a list that is kept up to date. */

import { type Api, path } from '../../kit/answers.ts';
import { clockInputFor } from '../../kit/forms/clock-fields.ts';
import { ignoreDoublePresses } from '../../kit/forms/double-press.ts';
import { clearInvalid, describeInvalid, goToField } from '../../kit/forms/field-messages.ts';
import { controlsOf } from '../../kit/forms/form-values.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import type { UnsavedWork } from '../../kit/forms/unsaved-work.ts';
import { built, fill, html, type Markup } from '../../kit/markup.ts';
import { setText } from '../../kit/page/set-text.ts';
import { actions, button } from '../../kit/parts.ts';
import type { ShowLiveUpdate } from '../../records/live-records.ts';
import type { RunOfShowRow, ScheduleOptions, ScheduleSaved } from '../../records/run-of-show-records.ts';
import { mountFieldHistory } from '../shared/field-history.ts';
import { connectShowSheet, type ShowLiveChannel } from '../shared/live-channel.ts';
import { liveField, showPresence } from '../shared/live-marks.ts';
import { mountLiveRows } from '../shared/live-rows.ts';
import { readOnlyLines, warningsMarkup } from '../shared/run-of-show-panel.ts';
import { activityLine } from '../shared/run-of-show-rows.ts';
import { activityElement, activityRows, cellOf, isActivity, readRow } from './activity-rows.ts';
import { createScheduleSaves, type SaveState, type ScheduleSaves } from './schedule-saves.ts';
import { createTemplateBuilder } from './schedule-templates.ts';

export { runOfShowPanel } from '../shared/run-of-show-panel.ts';

/**
 * Required makes these members mandatory, so whoever holds a controller can call them without a
 * check.
 */
export type RunOfShowController = Required<Pick<UnsavedWork, 'dirty' | 'save' | 'canSave' | 'revision'>>;

interface Binding {
  api: Api;
  user: string;
  signal: AbortSignal;
}

/**
 * The markup last painted into each slot, as text. The weak keys let an entry go together with its
 * element.
 */
const painted = new WeakMap<Element, string>();

const paint = (slot: Element | null, markup: Markup): void => {
  // Live answers often repeat the same content. Skipping it keeps the existing nodes in place. The
  // first paint of a slot goes through, since nothing is remembered for it yet.
  if (!slot || painted.get(slot) === String(markup)) return;
  painted.set(slot, String(markup));
  fill(slot, markup);
};

/** Updates the warnings. The missing staff stay as they were when the panel was drawn. */
const paintWarnings = (host: Element, conflicts: readonly string[]): void => {
  const slot = host.querySelector<HTMLElement>('[data-ros-conflicts]');
  paint(slot, warningsMarkup(conflicts, JSON.parse(slot?.dataset.gaps ?? '[]')));
};

/** A panel that cannot be edited has no controller. */
export const bindRunOfShow = (host: HTMLElement, binding: Binding): RunOfShowController | undefined => {
  const { api, user, signal } = binding;
  const id = host.dataset.rosId ?? '';
  const address = path`/workspace/agency/show/${id}/schedule`;
  // Whether this form exists decides the mode. Without it, saves stays undefined, and live answers
  // are painted into the read-only list instead.
  const form = host.querySelector<HTMLFormElement>('form[data-agency-form$="/schedule"]');
  const saves = form ? bindEditor(host, form, address, binding) : undefined;
  const lines = host.querySelector('[data-ros-readonly]');

  const channel: ShowLiveChannel = connectShowSheet({
    root: host,
    api,
    id,
    user,
    signal,
    scope: 'schedule',
    // A panel inside a closed details element, at any depth, counts as not visible. One outside
    // any details element counts as visible.
    visible: () => !host.closest('details:not([open])'),
    update(answer) {
      saves?.receive(answer);
      showPresence(host, answer.presence, user);
      // With an editor, receive() has already dealt with the rows and warnings, in step with any
      // running save. An answer without a schedule leaves the list as it is.
      if (saves || !answer.schedule) return;
      paint(lines, readOnlyLines(answer.schedule.map(({ value }) => value)));
      paintWarnings(host, answer.conflicts ?? []);
    },
    accessChanged() {
      // Locking disables the controls but does not empty them, so unsaved text remains readable.
      saves?.lock();
      showPresence(host, [], user);
      paint(lines, html`<li>Show access changed.</li>`);
    },
    ...(saves && { retry: saves.retry, unlock: saves.unlock }),
  });

  const announce = (): void => {
    // Focus outside the panel, or on something that is not a live field, is announced as two empty
    // strings.
    const place = host.contains(document.activeElement) ? liveField(document.activeElement) : undefined;
    channel.announce(place?.phase ?? '', place?.field ?? '');
  };
  host.addEventListener('focusin', announce, { signal });
  // During focusout the next element does not have the focus yet. The timeout lets it arrive, so
  // moving between two fields announces the new field and not an empty place.
  host.addEventListener('focusout', () => setTimeout(announce), { signal });

  mountFieldHistory(host.querySelector('[data-ros-history]'), {
    api,
    signal,
    path: `${address}-history`,
    // Unsaved rows are saved before the history acts. flush() rejects if some of them cannot be
    // saved.
    before: async () => saves?.flush(),
    save: (id, index) => api(address, 'POST', { restore: { id, index } }),
    after: channel.forget,
  });
  // The controller's save is flush, not the plain save: it rejects while work remains, where the
  // plain save would resolve even after a failure.
  return saves && { dirty: saves.dirty, save: saves.flush, canSave: saves.canSave, revision: saves.revision };
};

/** While there are two versions, the buttons to choose one replace the plain save button. */
const versionChoice = actions(
  [
    button('Apply my row edits', { submit: true, attributes: html`data-ros-mine` }),
    button('Use saved schedule', { attributes: html`data-ros-saved` }),
  ],
  { attributes: html`data-ros-resolution hidden` },
);

/** The cells that an activity needs to be saved. */
const neededCells: Record<string, string> = { time: 'Add a time.', activity: 'Name the activity or artist.' };

/** Marks each missing cell with a message, and moves to the first one. */
const reportUnfinished = (list: Element): void => {
  const fields = [...list.querySelectorAll<HTMLInputElement>('[data-clock-input], [name="activity"]')];
  const [first] = fields.flatMap((field) => {
    // Clock inputs are looked up by their data value, other fields by name. A field whose key is
    // not in neededCells may stay empty.
    const needed = !field.value.trim() && neededCells[field.dataset.clockInput ?? field.name];
    // The field's own validation message goes first, so a time that cannot be read gets that
    // message and a blank activity gets "Name the activity or artist."
    const message = field.validationMessage || needed;
    // The empty array drops a complete field. The others are all marked here, although only the
    // first receives the focus.
    return message ? describeInvalid(field, message) : [];
  });
  if (first) goToField(first);
};

const bindEditor = (host: HTMLElement, form: HTMLFormElement, address: string, { api, signal }: Binding) => {
  const part = (hook: string) => form.querySelector(hook) as HTMLElement;
  const list = part('[data-schedule-list]');
  const note = part('.action-bar > [role="status"]');
  const say = (state: SaveState, text: string): void => {
    note.dataset.saveState = state;
    // Both 'saving' and 'attention' count as unsaved.
    form.classList.toggle('unsaved', state !== 'saved');
    setText(note, text);
    if (state === 'saved')
      // In a filled text field, the message is about what a paste has left out, so it stays.
      for (const field of list.querySelectorAll<HTMLInputElement>('[aria-invalid]'))
        if (!field.value || 'clockInput' in field.dataset) clearInvalid(field);
  };
  say('saved', 'Schedule saved');
  const plainSave = part('.action-bar > .actions');
  plainSave.after(built(versionChoice));
  const resolution = part('[data-ros-resolution]');
  const mine = part('[data-ros-mine]');
  // Use the rows as they were drawn: the controls may contain edits made before this code loaded.
  const rows = mountLiveRows<RunOfShowRow>(list, JSON.parse(list.dataset.savedRows ?? '[]'), {
    ...activityRows(() => saves.editor()),
  });

  // The rows above need saves for the editor's name, and saves needs the rows. The arrow function
  // there delays the lookup, so it must not be called before this assignment has finished.
  const saves: ScheduleSaves = createScheduleSaves({
    rows,
    signal,
    send: (patch) => api<ScheduleSaved>(address, 'POST', { patch }),
    readSaved: () => api<ShowLiveUpdate>(path`/workspace/shows/${host.dataset.rosId ?? ''}/live?scope=schedule`),
    // Read from the elements themselves, so a row that was added but lacks what an activity needs
    // is still found.
    startedRows: () => [...list.children].map(readRow).filter((row) => !isActivity(row)),
    hasUnreadTime: () => list.querySelector('[data-clock-input]:invalid') !== null,
    note: say,
    warnings: (conflicts) => paintWarnings(host, conflicts),
    conflict(isOpen, saved) {
      // Hiding a focused button would lose the focus, so it moves to the add button before the
      // choice is hidden.
      if (!isOpen && resolution.contains(document.activeElement)) part('[data-schedule-add]').focus();
      resolution.hidden = !isOpen;
      // By now the choice is visible and can take the focus. The plain save button is hidden only
      // after that, for the same reason.
      if (isOpen && plainSave.contains(document.activeElement)) mine.focus();
      plainSave.hidden = isOpen;
      // Without saved rows, as when a conflict ends or the saved schedule could not be read, the
      // text is cleared.
      setText(part('[data-ros-error]'), saved ? `Saved · ${saved.map(activityLine).join(' / ')}` : '');
    },
    locked(isLocked) {
      for (const control of [...controlsOf(form), ...form.querySelectorAll('button')]) control.disabled = isLocked;
    },
  });

  const builder = createTemplateBuilder(form, {
    search: (window) => api<ScheduleOptions>(`${address}-options`, 'POST', window),
    hasRows: () => rows.read().length > 0,
    isHalted: saves.isHalted,
    // A template replaces the whole list and is saved at once, without the autosave pause.
    replace(template) {
      list.replaceChildren(...template.map((row) => activityElement(row)));
      void saves.save();
    },
  });

  // The keys are dataset names: a button with data-schedule-add runs scheduleAdd.
  const presses: Record<string, (pressed: HTMLButtonElement) => unknown> = {
    scheduleAdd() {
      clockInputFor(cellOf(list.appendChild(activityElement()), 'time'))?.focus();
      saves.edited();
    },
    scheduleRemove(pressed) {
      const row = pressed.closest('[data-schedule-row]') as Element;
      // Looked up before the removal, because a removed row has no siblings. The last row falls
      // back to the one before it.
      const neighbour = row.nextElementSibling ?? row.previousElementSibling;
      row.remove();
      const next = neighbour?.querySelector<HTMLElement>('[data-schedule-remove]');
      // When the list is now empty, the add button takes the focus.
      (next ?? part('[data-schedule-add]')).focus();
      saves.edited();
    },
    rosFill() {
      // Covers every row in the list, also unfinished ones. Setting a value from code fires no
      // event, so edited() has to be called afterwards.
      for (const row of list.children)
        cellOf(row, 'owner').value = (part('[name="bulkOwner"]') as HTMLSelectElement).value;
      saves.edited();
    },
    rosTemplates: builder.find,
    rosUse: ({ dataset }) => builder.use(dataset.rosUse),
    rosSaved: saves.useSaved,
  };

  // After a removal the next row can move up under the pointer, where the second click of a double
  // press would remove it too.
  ignoreDoublePresses(form, '[data-schedule-remove]', signal);
  const on = (type: string, run: (event: Event) => unknown) => form.addEventListener(type, run, { signal });
  on('click', (event) => {
    const pressed = (event.target as Element).closest('button');
    // The button "Apply my row edits" has no entry in presses, so its click passes through here
    // and reaches the submit listener below.
    const press = Object.keys(pressed?.dataset ?? {}).find((hook) => hook in presses);
    if (!pressed || !press) return;
    event.stopPropagation();
    presses[press]?.(pressed);
  });
  // Fields outside the list, such as the bulk owner, do not start a save.
  on('input', ({ target }) => list.contains(target as Node) && saves.edited());
  // A change event that leaves no unsaved difference does not restart the autosave pause.
  on('change', ({ target }) => list.contains(target as Node) && rows.patch() && saves.edited());
  // The editor tracks unsaved rows itself. The page's own memory of typing would restore old text.
  for (const type of ['input', 'change']) on(type, () => forgetTyping(form));
  on('focusout', ({ target }) => {
    // Leaving a time such as "1" completes it, depending on the start, so read the rows again.
    if (list.contains(target as Node) && rows.patch()) saves.edited();
    // Waits until the focus has settled on the next element before the rows are told.
    setTimeout(saves.blur);
  });
  // On the window, so that it runs before the code that sends other desk forms.
  addEventListener(
    'submit',
    (event) => {
      // The listener sits on the window and sees the submits of all forms, so the others must pass
      // untouched.
      if (event.target !== form) return;
      event.preventDefault();
      event.stopPropagation();
      // Nothing is saved before the member has chosen between the two versions. Enter in a row does not choose.
      if (resolution.hidden) {
        // If no save is running, this updates the status text before it returns. The missing cells
        // are marked after it, whether or not anything could be sent.
        void saves.save();
        reportUnfinished(list);
      } else if (list.contains(document.activeElement)) mine.focus();
      else void saves.applyMine();
    },
    { capture: true, signal },
  );

  forgetTyping(form);
  // Edits made before this code loaded differ from the saved rows, so they get an autosave like
  // any other edit.
  if (saves.dirty()) saves.edited();
  return saves;
};
