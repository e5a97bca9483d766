/** Reposting a show to a band's page, and opening what a band was tagged in. */
import type { OpenRoom } from '../../kit/room.ts';

const verbs = () => import('./show-reposts.ts');

export const openRoom: OpenRoom = (shell) => ({
  name: 'show reposts',
  actions: {
    'show-repost-options': async ({ dataset }) => (await verbs()).offerReposts(shell, dataset.id ?? ''),
    'toggle-show-repost': async (button) => (await verbs()).toggleRepost(shell, button),
    'remove-show-repost': async (button) => (await verbs()).removeRepost(shell, button),
  },
  listeners: [
    {
      on: 'click',
      hook: '[data-action="open-band-tag"]',
      stops: true,
      run: async (link) => (await verbs()).openTag(shell, link),
    },
  ],
});
