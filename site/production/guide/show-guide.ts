/**
 * The show guide as a screen: other screens get its markup, and let it bind the page that they drew. The first drawing
 * of a visit comes before the code that binds it; later ones are bound as soon as they are on the page.
 */
import { deferredPage } from '../../kit/deferred.ts';
import { type Markup, nothing } from '../../kit/markup.ts';
import { deviceStore } from '../../kit/sync/device-store.ts';
import type { GuidedView, GuidePhase, ProductionView } from '../../records/production-records.ts';
import { phaseArchiveView } from '../shared/phase-rules.ts';
import { holdEarlyUse } from './early-use.ts';
import type { GuideShell } from './guide-forms.ts';
import { guideMarkup } from './guide-page.ts';
import { awaitedParts } from './guide-parts.ts';
import { inlinePhase } from './linked-phase.ts';
import { mountPhaseSwitcher } from './phase-switcher.ts';

export interface GuideOptions extends GuideShell {
  /** The record from which the current page was drawn. */
  getView(): ProductionView | undefined;
  getUser?(): string;
}

export type GuideUI = ReturnType<typeof createGuideUI>;

const lastPhase = deviceStore('kx-last-phase', { plain: true });

const isGuided = (view: ProductionView | undefined): view is GuidedView => Boolean(view?.guide?.steps.length);

export const createGuideUI = (options: GuideOptions) => {
  const { toast, getView, getUser = () => '' } = options;
  const chosen = new Map<string, string>();
  const keyOf = ({ event }: ProductionView) => `${getUser()}|${event.id}`;

  const selected = (view: GuidedView): GuidePhase => {
    const { steps, next } = view.guide;
    const named = (id: string | undefined) => steps.find((step) => step.id === id);
    return named(chosen.get(keyOf(view)) ?? lastPhase.get(keyOf(view))) ?? named(next) ?? (steps[0] as GuidePhase);
  };

  const binding = deferredPage(async () => (await import('./guide-binding.ts')).createGuideBinding(options));
  let life = new AbortController();
  /** Binds a guide that was drawn before its code was loaded. */
  let catchUp: (() => Promise<void>) | undefined;

  const stop = (): void => life.abort();

  return {
    /** Await it before drawing a guide. Typing in an earlier drawing is then handled by its autosave. */
    async prepare(): Promise<void> {
      await catchUp?.();
    },

    markup: (view: ProductionView): Markup =>
      isGuided(view) ? guideMarkup(view, selected(view), binding.current()?.parts ?? awaitedParts) : nothing,
    inlinePhase: (view: ProductionView, phase: string): Markup => (isGuided(view) ? inlinePhase(view, phase) : nothing),
    isArchive: (view: ProductionView): boolean => isGuided(view) && phaseArchiveView(view.guide, selected(view).id),

    /** Remembers a phase as this member's choice for the show. */
    select(view: ProductionView, phase: string | undefined): void {
      if (!phase || !view.guide?.steps.some(({ id }) => id === phase)) return;
      chosen.set(keyOf(view), phase);
      lastPhase.set(keyOf(view), phase);
    },

    /** Ends the last mount, and binds the guide under `root` if there is one. */
    mount(root: HTMLElement): void {
      stop();
      const view = root.querySelector('[data-guide-shell]:not([data-visual-sheet])') ? getView() : undefined;
      if (!isGuided(view)) return void (root.isConnected && binding.current()?.forget());
      life = new AbortController();
      const drawn = { root, view, phase: selected(view), key: keyOf(view), signal: life.signal };
      // Keep showing this phase after a redraw, even if the guide's next phase has changed.
      if (root.querySelector('[data-guide-phase]')) chosen.set(drawn.key, drawn.phase.id);
      mountPhaseSwitcher(root, life.signal);
      const loaded = binding.current();
      if (loaded) loaded.bind(drawn);
      else catchUp = holdEarlyUse(drawn, binding.ready, ({ bind }) => bind(drawn), toast);
    },
    stop,
  };
};
