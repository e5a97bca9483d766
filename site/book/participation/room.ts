/** Participation: a member's private evidence, and its review by staff. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { ParticipationUI } from './community-participation.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    participation: ParticipationUI;
  }
}

/** Asked before these forms are sent. */
const questions: Record<string, string> = {
  review: 'Apply this reviewed decision and recalculate the affected credit?',
  apply: 'Import only the reviewed seat-level evidence? Unmatched admissions stay anonymous.',
};

const isDeclined = ({ dataset }: HTMLElement): boolean => {
  const question = questions[dataset.participationForm ?? ''];
  return question !== undefined && !confirm(question);
};

const importing = () => import('./import-page.ts');

export const openRoom: OpenRoom = (shell) => {
  const screen = () => shell.screen('participation');
  const form = (kind: string) => `[data-participation-form="${kind}"]`;
  return {
    name: 'participation',
    screens: { participation: async () => (await import('./community-participation.ts')).createParticipationUI(shell) },
    routes: ['participation', 'work/participation'].map((path) => ({
      path,
      catalogue: 'none',
      screen: 'participation',
      draw: (visit) => screen().call('page', visit),
    })),
    forms: [
      ...(['filter', 'report', 'entry', 'propose', 'review', 'seen'] as const).map((kind) =>
        deferredForm(form(kind), async () => (await screen().ready()).forms[kind]),
      ),
      ...(['import', 'apply'] as const).map((kind) =>
        deferredForm(form(kind), async () => (await importing()).importForms(shell)[kind]),
      ),
    ],
    guarded: ['[data-participation-form]'],
    listeners: [
      { on: 'submit', hook: '[data-participation-form]', takes: isDeclined, stops: true, run() {} },
      { on: 'change', hook: form('report'), run: (report) => screen().call('showMemory', report as HTMLFormElement) },
      {
        on: 'change',
        hook: `${form('import')} [name=file]`,
        run: async (chooser) => (await importing()).loadReport(chooser as HTMLInputElement),
      },
      {
        on: 'click',
        hook: '[data-participation-build-rows]',
        run: async (button) => (await importing()).reviewSeats(button.closest('form') as HTMLFormElement),
      },
    ],
  };
};
