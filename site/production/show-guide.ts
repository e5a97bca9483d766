/** The guide of a show's production. So far it holds what promoters need to ask for a place on the home page. */
import { path } from '../kit/answers.ts';
import { html, type Markup } from '../kit/markup.ts';
import { deskHead, linkButton, section, stamp, workSpace } from '../kit/parts.ts';
import type { ScreenHelpers } from '../kit/room.ts';
import type { GuidedView, GuidePhase, ShowGuide } from '../records/production-records.ts';
import { featureRequestMarkup, mountFeatureRequest } from './homepage-feature-request.ts';

export type GuideUI = ReturnType<typeof createGuideUI>;

/**
 * "active" has no entry, because guideMarkup puts a stamp only on the other states.
 */
const showStates: Partial<Record<ShowGuide['showState'], string>> = {
  past: 'Past show',
  cancelled: 'Cancelled show',
  postponed: 'Postponed show',
  removed: 'Show removed',
};

/** What there is to do in each phase. */
const phaseContents: Readonly<Record<string, (view: GuidedView) => Markup>> = {
  promo: featureRequestMarkup,
};

/**
 * Steps without contents are dropped first, then the asked phase wins, then the next one, then the
 * first left. With the steps "proposal" and "promo", "proposal" next and "access" asked, it gives
 * "promo". If no step has contents it gives undefined, and the guide is drawn without a phase.
 */
const phaseOf = ({ steps, next }: ShowGuide, asked?: string): GuidePhase | undefined => {
  const phases = steps.filter(({ id }) => phaseContents[id]);
  return phases.find(({ id }) => id === asked) ?? phases.find(({ id }) => id === next) ?? phases[0];
};

/**
 * A show without a public event gets no link to a public page.
 */
const guideMarkup = (view: GuidedView, asked?: string): Markup => {
  const { event, guide } = view;
  const { showState, publicEventId } = guide;
  const phase = phaseOf(guide, asked);
  return workSpace(
    [
      deskHead({
        title: event.title,
        actions: [
          showState !== 'active' && stamp(showState, showStates[showState]),
          publicEventId && linkButton(path`#/event/${publicEventId}`, 'Public show page'),
        ],
      }),
      phase &&
        section(phase.title, phaseContents[phase.id]?.(view), {
          attributes: html`data-guide-phase tabindex="-1" aria-label="Selected phase"`,
        }),
    ],
    { width: 'form', attributes: html`data-guide-shell` },
  );
};

/**
 * `page` only returns markup, so `mount` has to be called with the root once that markup is in it.
 * The shell is narrowed to the three members that are needed, so a caller can pass a smaller one.
 */
export const createGuideUI = (shell: Pick<ScreenHelpers, 'api' | 'render' | 'toast'>) => ({
  page: async (show: string, phase?: string): Promise<Markup> =>
    guideMarkup(await shell.api<GuidedView>(path`/workspace/shows/${show}`), phase),

  mount: (root: HTMLElement): void => mountFeatureRequest(root, shell),
});
