/** The pages of promoters and partners, and the organizer credits on a show's overview in Crew HQ. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom, Route } from '../../kit/room.ts';
import type { OrganizationExperience } from './community-organization.ts';
import type { CreditsPanel } from './organizer-credits.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    organization: OrganizationExperience;
    organizerCredits: CreditsPanel;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const pages = () => shell.screen('organization');
  const credits = () => shell.screen('organizerCredits');
  const route = (kind: string): Route => ({
    path: `organization/${kind}/:`,
    screen: 'organization',
    draw: (visit) => pages().call('page', visit),
  });
  return {
    name: 'organizations',
    screens: {
      organization: async () => (await import('./community-organization.ts')).createOrganizationExperience(shell),
      organizerCredits: async () => (await import('./organizer-credits.ts')).createCreditsPanel(shell),
    },
    routes: [route('promoter'), route('partner')],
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
        async run({ root, visit: { page, id, section: show, detail = 'overview', focus, hash } }) {
          const slot = root.querySelector<HTMLElement>('[data-credits-slot]');
          if (page !== 'work' || id !== 'show' || !show || !slot || detail !== 'overview' || focus) return;
          // The panel is for those who run the show or edit its listing.
          const editsListing = shell.state.session.user?.permissions.some(
            ({ capability, event_id }) => capability === 'content' && [show, '*'].includes(event_id),
          );
          if (slot.dataset.creditsSlot !== 'manage' && !editsListing) return;
          const panel = await credits().ready();
          if (location.hash === hash) await panel.mountShow(root, show, slot);
        },
      },
    ],
  };
};
