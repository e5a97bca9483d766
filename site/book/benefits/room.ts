/** Benefits: what members reserve, and the desk at which staff hand it over. */
import { deferredForm } from '../../kit/deferred.ts';
import type { Markup } from '../../kit/markup.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom, Visit } from '../../kit/room.ts';
import type { BenefitsUI } from './community-benefits.ts';
import type { BenefitsDesk } from './staff-desk.ts';

/**
 * Connects addresses, forms and clicks to the two benefit screens. The factories in `screens`
 * import each screen's code when it is asked for, so nothing here loads it up front. Routes and
 * listeners reach a screen by the name of its method, and forms wait for `ready()` before taking
 * their handler. The work and admin addresses share the same drawing functions, and the admin ones
 * put the result inside the staff frame.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    benefits: BenefitsUI;
    benefitsDesk: BenefitsDesk;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const benefits = () => shell.screen('benefits');
  const desk = () => shell.screen('benefitsDesk');
  // Builds one selector list, since `join()` puts commas between the names: `kinds('approve',
  // 'return')` gives `[data-benefit-form="approve"],[data-benefit-form="return"]`.
  const kinds = (...names: string[]) => names.map((name) => `[data-benefit-form="${name}"]`).join();
  const actions = kinds('confirm', 'cancel', 'approve', 'redeem', 'return');
  // The page is awaited before the frame is made, so a page that fails to load rejects here and
  // gets no frame.
  const framed = async (page: Promise<Markup>) => shell.staffFrame('redemptions', await page);
  const staffList = (visit: Visit) => desk().call('page', visit);
  // The benefit is optional in the address, so the editor's page must also accept `undefined`.
  const definition = ({ params }: Visit<{ benefit?: string }>) => desk().call('definition', params.benefit);
  // Staff and members share the `detail` page. The last argument is `true` on the staff routes and
  // `false` on the member's own route.
  const reservation = ({ params }: Visit<{ reservation: string }>) =>
    benefits().call('detail', params.reservation, true);
  const page = { catalogue: 'none' } as const;
  return {
    name: 'benefits',
    screens: {
      benefits: async () => (await import('./community-benefits.ts')).createBenefitsUI(shell),
      benefitsDesk: async () => (await import('./staff-desk.ts')).createBenefitsDesk(shell),
    },
    routes: [
      route({ ...page, path: 'benefit/offer/:offer', draw: ({ params }) => benefits().call('offer', params.offer) }),
      route({
        ...page,
        path: 'benefit/:reservation',
        draw: ({ params }) => benefits().call('detail', params.reservation, false),
      }),
      { ...page, path: 'work/benefits', draw: staffList },
      route({ ...page, path: 'work/benefits/config/:benefit?', draw: definition }),
      route({ ...page, path: 'work/benefits/reservation/:reservation', draw: reservation }),
      { ...page, path: 'admin/redemptions', draw: (visit) => framed(staffList(visit)) },
      route({ ...page, path: 'admin/redemptions/config/:benefit?', draw: (visit) => framed(definition(visit)) }),
      route({
        ...page,
        path: 'admin/redemptions/reservation/:reservation',
        draw: (visit) => framed(reservation(visit)),
      }),
    ],
    forms: [
      deferredForm(kinds('reserve'), async () => (await benefits().ready()).forms.reserve),
      deferredForm(actions, async () => (await benefits().ready()).forms.act),
      ...(['lookup', 'filters', 'config'] as const).map((kind) =>
        deferredForm(kinds(kind), async () => (await desk().ready()).forms[kind]),
      ),
    ],
    guarded: [`[data-benefit-form]:not(${kinds('filters', 'lookup')})`],
    listeners: [
      {
        on: 'click',
        hook: '[data-benefit-code-button]',
        run: (button) => benefits().call('showCode', button as HTMLButtonElement),
      },
      { on: 'click', hook: '[data-benefit-reload]', run: () => benefits().call('reload') },
      { on: 'click', hook: '[data-benefit-scan]', run: () => desk().call('scan') },
    ],
  };
};
