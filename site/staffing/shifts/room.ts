/** Shifts: the list, one agreement, the offer editor and replacement requests. */
import { messageOf } from '../../kit/answers.ts';
import { deferredForm } from '../../kit/deferred.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { CrewShiftsUI } from './crew-shifts.ts';

/**
 * Connects the shift pages, forms and listeners to the shell, with the screen code itself behind a
 * dynamic import. Routes, forms and the click listener all reach that code through
 * `shell.screen('shifts')`, which the `Screens` entry declared here ties to its type. Pages are
 * drawn by calling a screen method by name, and `failed` supplies the page for an error.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    shifts: CrewShiftsUI;
  }
}

const failed = (failure: unknown): Markup => html`<section class="work-space" data-shift-tools>
  <header><h1 class="page-heading">Shift tools</h1><p class="muted">Your agreement and account access stay unchanged.</p></header>
  <div class="panel stack">
    <h2>Could not open this tool</h2>
    <p role="alert">${messageOf(failure)}</p>
    <div class="actions"><button type="button" class="pill primary" data-action="page-retry">Try again</button><a class="pill" href="#/work/home">My work</a></div>
  </div>
</section>`;

export const openRoom: OpenRoom = (shell) => {
  // A function, so that the screen is looked up at each use and not while the room is being
  // opened.
  const shifts = () => shell.screen('shifts');
  const page = { catalogue: 'none', screen: 'shifts', failed } as const;
  // The handler is picked once the screen is ready. `name` is typed by the forms of the screen, so
  // a misspelt one does not compile.
  const form = (hook: string, name: keyof CrewShiftsUI['forms']) =>
    deferredForm(hook, async () => (await shifts().ready()).forms[name]);
  // The addresses ending in `new` and `swaps` also have the shape of `work/shifts/:shift`; they
  // are listed ahead of it.
  return {
    name: 'shifts',
    screens: { shifts: async () => (await import('./crew-shifts.ts')).createCrewShiftsUI(shell) },
    routes: [
      { ...page, path: 'work/shifts', draw: (visit) => shifts().call('list', visit) },
      { ...page, path: 'work/shifts/new', draw: (visit) => shifts().call('editor', visit) },
      { ...page, path: 'work/shifts/swaps', draw: (visit) => shifts().call('swaps', visit) },
      route({ ...page, path: 'work/shifts/:shift', draw: (visit) => shifts().call('shift', visit) }),
      route({
        ...page,
        path: 'work/shifts/:shift/edit',
        // The id makes the editor propose terms for that shift; the `new` route passes none and
        // gets a fresh offer.
        draw: (visit) => shifts().call('editor', visit, visit.params.shift),
      }),
    ],
    forms: [
      form('[data-shift-filters]', 'filters'),
      form('[data-shift-action]', 'action'),
      form('[data-shift-editor]', 'editor'),
      form('[data-shift-swap]', 'swap'),
    ],
    guarded: ['[data-shift-editor]', '[data-shift-action]', '[data-shift-swap]'],
    listeners: [
      { on: 'click', hook: '[data-find-replacements]', run: (button) => shifts().call('findReplacements', button) },
    ],
  };
};
