/** Benefits: what members reserve, and the desk at which staff hand it over. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom, Route, Visit } from '../../kit/room.ts';
import type { BenefitsUI } from './community-benefits.ts';
import type { BenefitsDesk } from './staff-desk.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    benefits: BenefitsUI;
    benefitsDesk: BenefitsDesk;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const benefits = () => shell.screen('benefits');
  const desk = () => shell.screen('benefitsDesk');
  const kinds = (...names: string[]) => names.map((name) => `[data-benefit-form="${name}"]`).join();
  const actions = kinds('confirm', 'cancel', 'approve', 'redeem', 'return');
  const staffPage = (visit: Visit) =>
    visit.section === 'reservation' && visit.detail
      ? benefits().call('detail', visit.detail, true)
      : desk().call('page', visit);
  const route = (path: string, draw: Route['draw']): Route => ({ path, catalogue: 'none', draw });
  return {
    name: 'benefits',
    screens: {
      benefits: async () => (await import('./community-benefits.ts')).createBenefitsUI(shell),
      benefitsDesk: async () => (await import('./staff-desk.ts')).createBenefitsDesk(shell),
    },
    routes: [
      route('benefit/offer/:', ({ section = '' }) => benefits().call('offer', section)),
      route('benefit/:', ({ id = '' }) => benefits().call('detail', id, false)),
      route('work/benefits', staffPage),
      route('admin/redemptions', async (visit) => shell.staffFrame('redemptions', await staffPage(visit))),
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
