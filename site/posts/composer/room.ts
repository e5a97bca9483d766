/** Posts: the page of one, and writing, editing and removing them from any page. */
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { PostWorkflow } from './community-composer.ts';

/**
 * Declaration merging adds this key to the kit's Screens interface. The same word is the key under
 * `screens` and the argument of `shell.screen`, so a rename has to change all three.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    composer: PostWorkflow;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const composer = () => shell.screen('composer');
  // Dynamic imports keep the page and the composer out of the first load. A module is evaluated
  // once, so the route and the two delete actions share one instance of the page module.
  const postPage = () => import('./post-page.ts');
  return {
    name: 'composer',
    screens: { composer: async () => (await import('./community-composer.ts')).createPostWorkflow(shell) },
    routes: [route({ path: 'post/:post', draw: async (visit) => (await postPage()).postPage(shell, visit) })],
    actions: {
      'new-post': ({ dataset }) => composer().call('begin', dataset.artistPublisher, location.hash),
      'compose-normal': () => composer().call('open'),
      'post-drafts': () => composer().call('drafts'),
      'edit-post': ({ dataset }) => composer().call('edit', dataset.id ?? ''),
      'delete-post': async ({ dataset }) => shell.modal((await postPage()).confirmRemoval(dataset.id ?? '')),
      'confirm-delete-post': async (button) => (await postPage()).removePost(shell, button as HTMLButtonElement),
    },
    listeners: [
      {
        on: 'click',
        hook: '[data-post-step], [data-resume-post], [data-discard-post]',
        stops: true,
        // Three kinds of button arrive here through one joined selector, and the handler gets only
        // the element, so `press` has to tell them apart by itself.
        run: (button) => composer().call('press', button as HTMLButtonElement),
      },
      { on: 'submit', hook: '#post-form', stops: true, run: (form) => composer().call('publish', form) },
      { on: 'input', hook: '#post-form', run: () => composer().current()?.edited() },
      { on: 'change', hook: '#post-form', run: () => composer().current()?.edited() },
    ],
    guarded: ['#post-form'],
  };
};
