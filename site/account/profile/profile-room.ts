/** Members' pages and their editor. They belong to the account room, but have rows of their own. */
import { deferredForm } from '../../kit/deferred.ts';
import { packedLayout } from '../../kit/page/packed-grid.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom, ScreenHelpers } from '../../kit/room.ts';
import type { ProfileEditor } from '../editor/profile-editor.ts';
import type { ProfileUI } from './profile-page.ts';

/**
 * Merged by TypeScript into the shared `Screens` interface, which gives `screen('profile')` and
 * `screen('profileEditor')` their types. The keys are the same as those under `screens` below, so
 * rename both together.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    profile: ProfileUI;
    profileEditor: ProfileEditor;
  }
}

/** Whether the editor should open at the card. */
let opensAtLook = false;

/**
 * Works on whichever root it is given: the steps at the end of the room pass it a drawn page or a
 * dialog. The profile screen is asked for only if a rail is there, so other pages don't need it.
 */
const arrange = async ({ screen }: ScreenHelpers, root: ParentNode) => {
  root.querySelectorAll<HTMLElement>('.profile-editor-panels, .edit-grid').forEach(packedLayout);
  if (root.querySelector('.portfolio-rail')) await screen('profile').call('setupPortfolioRails', root);
};

export const openRoom: OpenRoom = (shell) => ({
  name: 'profiles',
  screens: {
    // The code of a screen is fetched when this function runs. The imports of `ProfileUI` and
    // `ProfileEditor` above are types only and load nothing, so keep them that way.
    profile: async () => (await import('./profile-page.ts')).createProfileUI(shell),
    profileEditor: async () => (await import('../editor/profile-editor.ts')).createProfileEditor(shell),
  },
  routes: [
    route({ path: 'profile/:member', screen: 'profile', draw: (visit) => shell.screen('profile').call('page', visit) }),
    {
      path: 'edit',
      catalogue: 'none',
      screen: 'profileEditor',
      draw: (visit) => shell.screen('profileEditor').call('page', visit),
    },
  ],
  forms: [
    deferredForm('#profile-form', async () => (await shell.screen('profileEditor').ready()).form),
    deferredForm('#portfolio-form, #portfolio-post-form', async () =>
      (await import('../editor/portfolio-form.ts')).portfolioPosting(shell),
    ),
  ],
  guarded: ['#profile-form', '#portfolio-form', '#portfolio-post-form'],
  actions: {
    'onboarding-hide': () => shell.screen('myPage').call('showFirstSteps', false),
    'onboarding-show': () => shell.screen('myPage').call('showFirstSteps', true),
    'submit-profile-review': (button) =>
      shell.screen('profileEditor').call('submitForReview', button as HTMLButtonElement),
    'compose-portfolio': async () => (await import('../editor/portfolio-form.ts')).composePortfolio(shell),
    'remove-portfolio': async ({ dataset }) =>
      shell.modal((await import('../editor/portfolio-form.ts')).confirmRemoval(dataset.id ?? '')),
    'confirm-remove-portfolio': async (button) =>
      (await import('../editor/portfolio-form.ts')).removePhoto(shell, button),
    'portfolio-prev': (button) => shell.screen('profile').call('scrollPortfolio', button, -1),
    'portfolio-next': (button) => shell.screen('profile').call('scrollPortfolio', button, 1),
  },
  listeners: [
    {
      on: 'click',
      hook: '[data-open-profile-look]',
      // Only remembers the press. The step 'look first' below acts on it once the editor has been
      // drawn.
      run() {
        opensAtLook = true;
      },
    },
    {
      on: 'click',
      hook: '[data-profile-song]',
      run: (button) => shell.screen('profile').call('loadProfileSong', button),
    },
    {
      on: 'click',
      hook: '[data-unload-song]',
      run: () => shell.screen('profile').call('unloadProfileSongs'),
    },
  ],
  steps: [
    {
      at: 'drawn',
      place: 95,
      name: 'look first',
      run({ root, visit }) {
        // Drawing another page leaves the flag as it is, so the wish lasts until the edit page
        // comes up.
        if (!opensAtLook || visit.page !== 'edit') return;
        // Cleared before the scroll, so that one press moves the page once and later drawings of
        // the editor don't jump.
        opensAtLook = false;
        // Waits for the next frame before it scrolls. If the page has no part called look, nothing
        // happens.
        requestAnimationFrame(() => root.querySelector('[data-profile-part=look]')?.scrollIntoView());
      },
    },
    { at: 'drawn', place: 60, name: 'profile sections', run: ({ root }) => arrange(shell, root) },
    { at: 'dialog', place: 60, name: 'profile sections', run: (root) => arrange(shell, root) },
  ],
});
