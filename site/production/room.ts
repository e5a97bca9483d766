/** My shows, and moving between the phases of a guide. The page around the guide belongs to the work pages. */
import { preservePhaseScroll } from '../crew/shared/crew-routes.ts';
import { withQuery } from '../kit/return-links.ts';
import type { Arrival, OpenRoom } from '../kit/room.ts';
import type { MyShowsView } from '../records/production-records.ts';

/** Keeps the scroll position between two phases. Links to a part of a phase are handled by the guide. */
const placeReader = ({ root, from, to, top }: Arrival): boolean => {
  const focus = root.dataset.returnPhaseFocus;
  delete root.dataset.returnPhaseFocus;
  if (/^#\/production\/[^/]+\/[^/]+\/focus-/.test(to)) return true;
  const tools = /^#\/production\/[^/]+\/access$/.test(to) && root.querySelector('[data-work-access]');
  if (tools) {
    tools.scrollIntoView({ block: 'start' });
    return true;
  }
  if (!preservePhaseScroll(from, to)) return false;
  scrollTo({ top, left: 0, behavior: 'instant' });
  const place = root.querySelector<HTMLElement>(
    focus === 'content'
      ? '[data-guide-phase]'
      : '[data-phase-switcher]:not([hidden]) [data-phase-picker-open], .guide-layout .guide-steps [aria-current="step"]',
  );
  if (focus === 'content') place?.scrollIntoView({ block: 'start' });
  if (focus) place?.focus({ preventScroll: true });
  return true;
};

export const openRoom: OpenRoom = (shell) => ({
  name: 'production',
  routes: [
    {
      path: 'work/promoter',
      catalogue: 'none',
      async draw({ query }) {
        const read = shell.api<MyShowsView>(withQuery('/workspace/promoter', query));
        const [{ dashboardMarkup }, shows] = await Promise.all([import('./guide/my-shows.ts'), read]);
        return dashboardMarkup(shows);
      },
    },
  ],
  forms: [
    {
      form: '[data-phase-dashboard]',
      staysUnsaved: true,
      send(_, data) {
        const search = { q: String(data.get('q')), attention: data.has('attention') ? '1' : '', page: '1' };
        shell.go(`#/work/promoter?${new URLSearchParams(search)}`);
      },
    },
  ],
  steps: [{ at: 'placing', name: 'guide phases', run: placeReader }],
  // A phase's own form has an autosave, and the Show Sheet asks its own question.
  guarded: [
    '[data-guide-form]:not([data-guide-form="phase"], [data-guide-form="show-sheet"])',
    '[data-feature-request-action="submit"]',
  ],
});
