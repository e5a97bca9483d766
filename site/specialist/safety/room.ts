/*
 * Connects the addresses, forms and events of the security desk to the code that handles them. The
 * list of shows is drawn right here, so it does not need the larger module of a show's page, which
 * is imported on demand. Writes wait for that screen to be ready and then use its `action`, which
 * relies on the view that the screen has read last.
 */
import { deferredForm } from '../../kit/deferred.ts';
import { unfold } from '../../kit/page/folds.ts';
import { route } from '../../kit/places.ts';
import { pathOf } from '../../kit/return-links.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { SafetyShowList } from '../../records/safety-records.ts';
import type { SafetyUI } from './crew-safety.ts';
import { failedPage, showList } from './safety-frame.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    safety: SafetyUI;
  }
}

const jump = ({ dataset }: HTMLElement): void => {
  const section = document.getElementById(dataset.safetyJump ?? '');
  // A link to a new report opens its form.
  const report = section?.querySelector('[data-key="help"], [data-key="new"]');
  // Unfolded before the scroll, so that the section is open when the page moves to it.
  if (report) unfold(report);
  section?.scrollIntoView({ behavior: matchMedia('(prefers-reduced-motion: reduce)').matches ? 'instant' : 'smooth' });
  // Focus would otherwise make the browser jump and cut the smooth scroll short.
  section?.focus({ preventScroll: true });
};

/**
 * Only in forms that save a report. Typing sets how a time is read; the finished change may move
 * the day.
 */
const time = '[data-safety-action=save] [data-clock-input]';

export const openRoom: OpenRoom = (shell) => {
  const safety = () => shell.screen('safety');
  return {
    name: 'safety',
    screens: { safety: async () => (await import('./crew-safety.ts')).createSafetyUI(shell) },
    routes: [
      {
        path: 'work/safety',
        catalogue: 'none',
        draw: async ({ query, hash }) => showList(await shell.api<SafetyShowList>(`/workspace/safety?${query}`), hash),
        failed: failedPage,
      },
      route({
        path: 'work/safety/show/:show',
        catalogue: 'none',
        screen: 'safety',
        draw: (visit) => safety().call('page', visit),
        failed: failedPage,
      }),
    ],
    forms: [
      {
        form: '[data-safety-filter]',
        staysUnsaved: true,
        // The search is kept in the address, and its fields replace the old query.
        send: (_, data) => shell.go(`${pathOf(location.hash)}?${new URLSearchParams([...data] as string[][])}`),
      },
      deferredForm('[data-safety-action]', async () => (await safety().ready()).action),
    ],
    listeners: [
      { on: 'input', hook: time, run: (field) => safety().call('readNearNow', field) },
      { on: 'change', hook: time, run: (field) => safety().call('followTime', field) },
      { on: 'click', hook: '[data-safety-jump]', run: jump },
      { on: 'click', hook: '[data-safety-file]', run: (pressed) => safety().call('download', pressed) },
    ],
  };
};
