/** Show recipes: reusable lists of task steps, which are applied to a show exactly as they were previewed. */
import { box, input, required } from '../../kit/forms/form-controls.ts';
import { type Control, isBox } from '../../kit/forms/form-values.ts';
import { built, html, type Markup } from '../../kit/markup.ts';
import {
  actions,
  button,
  dotted,
  fieldset,
  formGrid,
  note,
  panel,
  reviewPanel,
  section,
  table,
} from '../../kit/parts.ts';
import type { RecipePreview, RecipeStep, Recipes, ShowRecipe, Titled } from '../../records/flow-records.ts';
import { mostSteps, stepKinds } from '../shared/flow-words.ts';
import { card, choice, dateLabel, factRows, form, list, muted, outlet, showChoices, words } from './flow-forms.ts';
import type { FlowTool } from './tools.ts';

const versioned = ({ name, version }: RecipePreview['recipe']): string => `${name} · v${version}`;

/**
 * Draws a stored step when given one and the blank row for the editor's template when not, which
 * is why every property of `step` is optional: a missing offset becomes 0 and missing instructions
 * an empty text. The names of the controls matter beyond this function, because `stepOf` later
 * turns each name and value in the row into a property of the saved step.
 */
const recipeRow = (phases: Titled[], step: Partial<RecipeStep> = {}): Markup =>
  fieldset(
    'Recipe step',
    [
      formGrid(
        [
          input(
            'key',
            'Step key',
            step.key,
            'text',
            html`required maxlength="32" pattern="[a-z0-9\\-]+" title="Lower-case letters, digits and hyphens"`,
          ),
          input('title', 'Task title', step.title, 'text', html`required maxlength="180"`),
          choice(
            'phase',
            'Phase',
            phases.map(({ id, title }) => [id, title]),
            step.phase,
          ),
          choice('kind', 'Task type', stepKinds, step.kind),
          input(
            'offset',
            'Days before (−) or after (+) the show',
            step.offset ?? 0,
            'number',
            html`required min="-180" max="60"`,
          ),
          choice('owner', 'Default owner', { unassigned: 'Unassigned', lead: 'Show lead' }, step.owner),
        ],
        { columns: 3 },
      ),
      box('approval', 'This phase requires the completed review', '1', Boolean(step.approval)),
      words('instructions', 'Instructions', { value: step.instructions ?? '', longest: 2500, optional: true }),
      actions(button('Remove step', { small: true, attributes: html`data-recipe="remove"` })),
    ],
    { attributes: html`data-recipe-row data-key="${step.key}"` },
  );

/**
 * A truthy `revision` marks a recipe that can be saved over: its id and revision go with the form,
 * and the name stays. Otherwise the form carries neither, the name gets " copy" added, and the
 * button offers an editable copy. The blank row sits in a `<template>`, whose content is a
 * separate fragment, so it is neither counted as a step nor sent with the form.
 */
const editor = (recipe: ShowRecipe, phases: Titled[]): Markup => {
  const { id, name, revision, rows } = recipe;
  return card(
    versioned(recipe),
    form(
      'recipes',
      [
        input('name', 'Recipe name', revision ? name : `${name} copy`, 'text', required),
        html`<div class="stack" data-recipe-rows="${id}">${rows.map((step) => recipeRow(phases, step))}</div>
          <template>${recipeRow(phases)}</template>`,
        actions(button('Add step', { attributes: html`data-recipe="add"` })),
      ],
      revision ? 'Save new version' : 'Save editable copy',
      { data: revision ? { id, revision } : {}, mode: 'recipe-save', key: id },
    ),
    { key: id },
  );
};

/**
 * The show, recipe version and proof in the apply form all come from the preview's own answer, not
 * from the picker, so a later change in the picker cannot alter what is applied.
 */
const recipePreview = ({ recipe, eventId, rows, removed, proof }: RecipePreview, shows: Recipes['shows']): Markup =>
  reviewPanel({
    title: `Review ${versioned(recipe)}`,
    body: [
      // Another show may have been chosen above since.
      factRows({ Show: shows.find(({ id }) => id === eventId)?.title ?? '' }),
      table({
        label: 'Planned tasks',
        rows,
        empty: 'This recipe has no steps.',
        columns: [
          { label: 'Task', cell: ({ title, approval }) => dotted(title, approval && 'phase approval required') },
          { label: 'Due', cell: ({ due, overdue }) => dotted(dateLabel(due), overdue && 'adjusted to today') },
          { label: 'Owner', cell: ({ ownerName }) => ownerName || 'Unassigned' },
          {
            label: 'Action',
            // An existing task is kept even if its recipe step has changed; the change is only
            // mentioned. `changed` has no effect on a task that is to be created.
            cell: ({ existing, changed }) =>
              existing ? dotted('Keep existing', changed && 'recipe step changed') : 'Create',
          },
        ],
      }),
      removed.length > 0 &&
        muted(`Retained from the previous version: ${removed.map(({ title }) => title).join(', ')}`),
      form('recipes/apply', '', 'Apply reviewed recipe', {
        data: { eventId, recipeId: recipe.id, version: recipe.version, proof },
      }),
    ],
  });

/**
 * Accepts a missing element and then gives an empty list, so callers need no check of their own
 * when there is no earlier surface or the button has no form.
 */
const stepLists = (within?: Element): HTMLElement[] => [
  ...(within?.querySelectorAll<HTMLElement>('[data-recipe-rows]') ?? []),
];

/**
 * Handles both step buttons of an editor. It works on the page alone; nothing is sent until the
 * form is saved.
 */
const editSteps = (pressed: HTMLButtonElement): void => {
  const sent = pressed.form;
  const [steps] = stepLists(pressed.form ?? undefined);
  if (!sent || !steps) return;
  // The mark counts by being present, not by its value: `carrySteps` looks for the key `edited` in
  // the dataset, so an empty text is enough.
  steps.dataset.edited = '';
  if (pressed.dataset.recipe === 'remove') {
    pressed.closest('[data-recipe-row]')?.remove();
    // The pressed button has just gone with its row and would leave the keyboard focus nowhere, so
    // focus moves to "Add step". `preventScroll` keeps the page where the reader was.
    sent.querySelector<HTMLElement>('[data-recipe=add]')?.focus({ preventScroll: true });
    return;
  }
  // At `mostSteps` rows nothing more is added. The template's content is cloned deeply, since
  // appending the fragment itself would empty the template and leave nothing for the next press.
  if (steps.querySelectorAll('[data-recipe-row]').length < mostSteps)
    steps.append(sent.querySelector('template')?.content.cloneNode(true) ?? '');
  // After an addition this is the new row's first field. At the limit it is the first field of the
  // row that was already last.
  steps.lastElementChild?.querySelector('input')?.focus();
};

/**
 * The `data-recipe-newer` attribute is how `carrySteps` finds this note again to replace it. The
 * note is not a `data-recipe-row`, so it is left out of the step count and the saved rows.
 */
const newerVersion = (recipe: ShowRecipe): Markup =>
  note(
    'warning',
    [
      'Saving replaces its steps with yours:',
      list(recipe.rows.map(({ key, title, offset }) => dotted(title, key, `${offset} days`))),
    ],
    { title: `${versioned(recipe)} was saved in the meantime`, attributes: html`data-recipe-newer` },
  );

/**
 * Keeps added and removed steps after a redraw. They stay based on the revision from which they began, until a conflict
 * has reported a newer one; then the newer steps are listed above them.
 */
const carrySteps = (before: HTMLElement | undefined, surface: HTMLElement, library: ShowRecipe[]): void => {
  // Only lists marked as edited are carried over; untouched ones are left as the new drawing has
  // them.
  for (const steps of stepLists(before).filter(({ dataset }) => 'edited' in dataset)) {
    // `data-recipe-rows` holds the recipe's id, which pairs the old list with the one just drawn
    // for the same recipe.
    const drawn = stepLists(surface).find(({ dataset }) => dataset.recipeRows === steps.dataset.recipeRows);
    // Both revision fields must be looked up before the lists are swapped below, because
    // `closest('form')` depends on where each list stands at that moment. An editor for a copy
    // sends no revision, so there is nothing to find.
    const [old, next] = [steps, drawn].map((list) =>
      list?.closest('form')?.querySelector<HTMLInputElement>('[name=revision]'),
    );
    const newest = library.find(({ id }) => id === steps.dataset.recipeRows);
    const isOutdated = old?.form?.hasAttribute('data-flow-conflict');
    // Say the edits began at revision 3 and the redraw brings 4. Without a reported conflict the
    // new form is set back to 3, so that saving still names the version the edits were based on.
    // After a conflict the 4 stays, and the next save is based on the newer recipe.
    if (old && next && !isOutdated) next.value = old.value;
    // The carried list may still hold the note from an earlier redraw, so that one is removed
    // first and there is one note at most.
    if (newest && isOutdated) {
      steps.querySelector('[data-recipe-newer]')?.remove();
      steps.prepend(built(newerVersion(newest)));
    }
    // Moves the old elements themselves instead of copying them, so typed values and the `edited`
    // mark survive and the next redraw finds the list again. If the recipe is no longer drawn, its
    // edits are dropped with the old surface.
    drawn?.replaceWith(steps);
  }
};

/**
 * Reads one row as a plain object. Unticked boxes are left out, as in an ordinary form submission,
 * so `approval` is either '1' or absent. All values are texts: an offset of -2 becomes `{ offset:
 * '-2' }`.
 */
const stepOf = (row: Element) =>
  Object.fromEntries(
    [...row.querySelectorAll<Control>('[name]')]
      .filter((field) => !isBox(field) || field.checked)
      .map(({ name, value }) => [name, value]),
  );

/**
 * The tool's forms are told apart in two ways: the mode `recipe-save` gets its step rows added to
 * the body, and the address `recipes/apply` gets a message and a filter once saved.
 */
export const recipes: FlowTool<Recipes, RecipePreview> = {
  draw({ shows, eventId, recipes: library, prior, admin, phases }) {
    const fields = [
      choice('eventId', 'Show', showChoices(shows), eventId),
      choice(
        'recipeId',
        'Recipe',
        library.map((recipe) => [recipe.id, versioned(recipe)]),
        prior?.recipeId,
      ),
    ];
    return [
      panel('Use a recipe on a show', [
        prior &&
          note('info', `${prior.name} v${prior.version} is pinned to this show.`, {
            attributes: html`data-recipe-pin`,
          }),
        shows.length
          ? form('recipes/preview', fields, 'Preview tasks', { mode: 'recipe-preview', inline: true })
          : muted('Show assignment access is needed to apply a recipe.'),
      ]),
      outlet(),
      admin &&
        section(
          'Recipe library',
          library.map((recipe) => editor(recipe, phases)),
        ),
    ];
  },
  // Edits are carried over before the listeners are added. The listeners sit on the surface, not
  // on single buttons, so they also serve rows added later, and `signal` removes them all.
  mount({ surface, view, signal, before }) {
    carrySteps(before, surface, view.recipes);
    const on = (name: string, run: (target: Element) => unknown) =>
      surface.addEventListener(name, ({ target }) => run(target as Element), { signal });
    on('click', (target) => target.matches('[data-recipe]') && editSteps(target as HTMLButtonElement));
    // Once saved, the steps are no longer local edits. Without this the next redraw would put the
    // old rows back over the saved recipe.
    on('kx-form-saved', (target) => stepLists(target)[0]?.removeAttribute('data-edited'));
    // The note is only about the show for which the page was loaded.
    on('change', (target) => {
      // The note is hidden while another show is chosen and returns when the choice goes back to
      // `view.eventId`.
      if (target instanceof HTMLSelectElement && target.name === 'eventId')
        surface.querySelector('[data-recipe-pin]')?.toggleAttribute('hidden', target.value !== view.eventId);
    });
  },
  // The step controls repeat the same names in each row, so they are gathered row by row, in page
  // order. Other forms add nothing.
  body: (sent) =>
    sent.dataset.flowMode === 'recipe-save'
      ? { rows: [...sent.querySelectorAll('[data-recipe-row]')].map(stepOf) }
      : {},
  preview: (answer, _show, _sent, { shows }) => recipePreview(answer, shows),
  // Gives `false` for any form other than `recipes/apply`. The show is read from the apply form's
  // own field, which holds the previewed show and not the picker's current choice.
  saved: ({ created, kept }, { dataset, elements }) =>
    dataset.flowForm === 'recipes/apply' && {
      message: `${created} tasks added. ${kept} existing tasks kept.`,
      filters: { show: (elements.namedItem('eventId') as HTMLInputElement).value },
    },
};
