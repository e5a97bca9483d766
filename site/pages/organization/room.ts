/** The pages of promoters and partners, and the organizer credits on a show's overview in Crew HQ. */
import { deferredForm } from '../../kit/deferred.ts';
import { readAddress } from '../../kit/places.ts';
import type { OpenRoom, Visit } from '../../kit/room.ts';
import type { OrganizationExperience } from './community-organization.ts';
import type { CreditsPanel } from './organizer-credits.ts';

/**
 * Adds these two names to the shell's list of screens, so that `shell.screen('organizerCredits')`
 * knows its methods. A new screen of this room has to be added both here and under `screens`.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    organization: OrganizationExperience;
    organizerCredits: CreditsPanel;
  }
}

/**
 * Registers the room without loading its pages: the imports above are types only, and the real
 * code comes through `import()` when a screen or form is first needed.
 */
export const openRoom: OpenRoom = (shell) => {
  const pages = () => shell.screen('organization');
  const credits = () => shell.screen('organizerCredits');
  // Both routes share this entry and differ only in their path. `as const` keeps the screen's name
  // a literal, not just any text.
  const page = { screen: 'organization', draw: (visit: Visit) => pages().call('page', visit) } as const;
  return {
    name: 'organizations',
    screens: {
      organization: async () => (await import('./community-organization.ts')).createOrganizationExperience(shell),
      organizerCredits: async () => (await import('./organizer-credits.ts')).createCreditsPanel(shell),
    },
    routes: [
      { ...page, path: 'organization/promoter/:promoter' },
      { ...page, path: 'organization/partner/:partner' },
    ],
    guarded: ['[data-org-form]'],
    forms: [
      deferredForm('[data-org-form]', async () => (await import('./organization-forms.ts')).organizationForm(shell)),
    ],
    listeners: [{ on: 'click', hook: '[data-org-follow]', run: (button) => pages().call('follow', button) }],
    steps: [
      { at: 'leaving', name: 'organizer credits', run: () => credits().current()?.leave() },
      {
        at: 'drawn',
        name: 'organizer credits',
        async run({ root, visit: { segments, hash } }) {
          // An address that is not a show's gives no places, so `show` is undefined and the step
          // ends. `work/show/exit-sign` has no tab and counts as the overview.
          const { show, tab = 'overview', part } = readAddress('work/show/:show/:tab?/:part?', segments)?.places ?? {};
          const slot = root.querySelector<HTMLElement>('[data-credits-slot]');
          if (!show || !slot || tab !== 'overview' || part) return;
          // The panel is for those who run the show or edit its listing.
          const editsListing = shell.state.session.user?.permissions.some(
            ({ capability, event_id }) => capability === 'content' && [show, '*'].includes(event_id),
          );
          // A slot marked `manage` is enough by itself. Otherwise the person needs the `content`
          // capability for this show or for `*`; someone signed out has neither.
          if (slot.dataset.creditsSlot !== 'manage' && !editsListing) return;
          const panel = await credits().ready();
          // Loading the panel takes time. If the person has moved to another address meanwhile,
          // the credits must not be put into a page that is no longer shown.
          if (location.hash === hash) await panel.mountShow(root, show, slot);
        },
      },
    ],
  };
};
