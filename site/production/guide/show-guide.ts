/** The show guide as a screen: other screens ask it for markup, and let it bind the page that they drew. */
import { path } from '../../kit/answers.ts';
import { setPickerOptions } from '../../kit/forms/searchable-pickers.ts';
import { holdUnsavedWork } from '../../kit/forms/unsaved-work.ts';
import { type Markup, nothing } from '../../kit/markup.ts';
import { deviceStore } from '../../kit/sync/device-store.ts';
import type { GuidedView, GuidePhase, GuideState, ProductionView } from '../../records/production-records.ts';
import { mountFeatureRequest } from '../homepage-feature-request.ts';
import { mountFieldHistory } from '../shared/field-history.ts';
import { connectShowSheet, type ShowLiveChannel } from '../shared/live-channel.ts';
import { liveField, showPresence, updatePhaseMarkers } from '../shared/live-marks.ts';
import { phaseArchiveView } from '../shared/phase-rules.ts';
import { mountRequestOptions } from '../shared/request-fields.ts';
import { dropPlan, suggestShortNotice } from './deadline-form.ts';
import { actOnGuide } from './guide-actions.ts';
import { focusPart, followDeepLink } from './guide-focus.ts';
import { type GuideShell, isGuideWrite, sendGuideForm, sendPhase } from './guide-forms.ts';
import { guideMarkup } from './guide-page.ts';
import { paintGuidance } from './guide-paint.ts';
import { inlinePhase } from './linked-phase.ts';
import { mountPhaseForm, type PhaseForm } from './phase-form.ts';
import { peopleFor } from './phase-support.ts';

export interface GuideOptions extends GuideShell {
  /** The record that the page on show was drawn from. */
  getView(): ProductionView | undefined;
  getUser?(): string;
}

export type GuideUI = ReturnType<typeof createGuideUI>;

const lastPhase = deviceStore('kx-last-phase', { plain: true });

const isGuided = (view: ProductionView | undefined): view is GuidedView => Boolean(view?.guide?.steps.length);

export const createGuideUI = (options: GuideOptions) => {
  const { api, toast, getView, getUser = () => '' } = options;
  const chosen = new Map<string, string>();
  const keyOf = ({ event }: ProductionView) => `${getUser()}|${event.id}`;

  const selected = (view: GuidedView): GuidePhase => {
    const { steps, next } = view.guide;
    const named = (id: string | undefined) => steps.find((step) => step.id === id);
    return named(chosen.get(keyOf(view)) ?? lastPhase.get(keyOf(view))) ?? named(next) ?? (steps[0] as GuidePhase);
  };

  let life = new AbortController();
  /** What the last mount was of. A form of it that holds unsaved work outlives a redraw. */
  let last: { key: string; hash: string; forms: PhaseForm[] } | undefined;

  const mountForms = (root: HTMLElement, view: GuidedView, earlier: PhaseForm[]): PhaseForm[] =>
    [...root.querySelectorAll<HTMLFormElement>('[data-guide-form="phase"]')].map((form) => {
      const kept = earlier.find(({ id, isAheadOf }) => id === form.dataset.phase && isAheadOf(view));
      if (!kept) return mountPhaseForm(form, view, api, toast);
      if (kept.form !== form) form.replaceWith(kept.form);
      kept.resume(view);
      return kept;
    });

  const connect = (root: HTMLElement, view: GuidedView, forms: PhaseForm[], signal: AbortSignal): ShowLiveChannel => {
    let present = '';
    const channel = connectShowSheet<GuideState>({
      ...{ root, api, signal, id: view.event.id, user: getUser() },
      update({ token, presence, revision, canEdit, ...state }) {
        if (state.steps && revision >= view.project.revision) {
          Object.assign(view.guide, state);
          view.project.revision = revision;
          view.liveCanEdit = canEdit;
          for (const form of forms) form.follow();
          updatePhaseMarkers(root, state);
          paintGuidance(root, view);
        }
        if (present !== JSON.stringify(presence)) showPresence(root, presence, getUser());
        present = JSON.stringify(presence);
      },
      retry: () => forms.forEach(({ retry }) => void retry()),
      accessChanged: () => forms.forEach(({ lock }) => void lock()),
    });
    const announce = () => {
      const place = root.contains(document.activeElement) ? liveField(document.activeElement) : undefined;
      // A run of show on the page has a channel of its own.
      const { phase = '', field = '' } = place?.field.startsWith('schedule') ? {} : (place ?? {});
      if (!signal.aborted) channel.announce(phase, field);
    };
    root.addEventListener('focusin', announce, { signal });
    root.addEventListener('focusout', () => setTimeout(announce), { signal });
    return channel;
  };

  const bind = (root: HTMLElement, view: GuidedView, forms: PhaseForm[], signal: AbortSignal): void => {
    const address = path`/workspace/shows/${view.event.id}/guide`;
    const revision = () => view.project.revision;
    const save = async () => {
      for (const form of forms) if (form.dirty()) await form.save({ files: true });
    };
    const dirty = () => forms.some((form) => form.dirty());
    holdUnsavedWork(
      root,
      { dirty, save, revision, toast, canSave: () => !forms.some((form) => form.isLocked()) },
      signal,
    );

    const channel = forms.length ? connect(root, view, forms, signal) : undefined;
    for (const panel of root.querySelectorAll<HTMLElement>('[data-phase-field-history]')) {
      const history = `${address}/${panel.dataset.phaseFieldHistory}/history`;
      const restore = (id: string, index: number) => api(history, 'POST', { id, index });
      mountFieldHistory(panel, {
        api,
        signal,
        path: history,
        save: restore,
        before: save,
        after: () => channel?.forget(),
      });
    }

    const on = <Found extends HTMLElement>(type: string, hook: string, run: (found: Found, event: Event) => unknown) =>
      root.addEventListener(
        type,
        (event) => {
          const found = (event.target as Element).closest<Found>(hook);
          if (found) run(found, event);
        },
        { signal },
      );
    on<HTMLButtonElement>('click', '[data-guide-action]', (pressed, event) => {
      event.stopPropagation();
      void actOnGuide(pressed, { root, view, api, toast, phase: selected(view) });
    });
    on('click', '[data-guide-focus]', ({ dataset }) => focusPart(root, dataset.guideFocus ?? ''));
    on<HTMLButtonElement>('click', '[data-suggest-short-notice]', (pressed) =>
      suggestShortNotice(pressed, { api, address, revision }),
    );
    on<HTMLButtonElement>('click', '[data-homepage-suggested]', ({ form, dataset }) => {
      const field = form?.elements.namedItem('url') as HTMLInputElement;
      field.value = dataset.homepageSuggested ?? '';
      field.dispatchEvent(new Event('input', { bubbles: true }));
      field.focus();
    });
    on<HTMLSelectElement>('change', '[data-guide-form="assignment"] [name="kind"]', ({ form, value }) => {
      const person = form?.elements.namedItem('assignee') as HTMLSelectElement;
      setPickerOptions(person, peopleFor(view, value), person.value);
    });
    on<HTMLFormElement>('input', '[data-guide-form="schedule"]', (form, { target }) => {
      if (!(target as Element).matches('[name="confirmDeadlines"], [name="selectedTasks"]')) dropPlan(form);
    });
    root.addEventListener(
      'submit',
      (event) => {
        const form = event.target as HTMLFormElement;
        const phase = forms.find((one) => one.form === form);
        if (!phase && !isGuideWrite(form.dataset.guideForm)) return;
        event.preventDefault();
        event.stopPropagation();
        if (phase) void sendPhase(options, phase, (event.submitter as HTMLButtonElement | null)?.value || 'save');
        else void sendGuideForm(options, view, form, event.submitter);
      },
      { signal },
    );
    mountRequestOptions(root, signal);
    mountFeatureRequest(root, options);
  };

  const stop = (): void => {
    life.abort();
    for (const form of last?.forms ?? []) form.stop();
  };

  return {
    markup: (view: ProductionView): Markup => (isGuided(view) ? guideMarkup(view, selected(view)) : nothing),
    inlinePhase: (view: ProductionView, phase: string): Markup => (isGuided(view) ? inlinePhase(view, phase) : nothing),
    isArchive: (view: ProductionView): boolean => isGuided(view) && phaseArchiveView(view.guide, selected(view).id),

    /** Remembers a phase as this member's choice for the show. */
    select(view: ProductionView, phase: string | undefined): void {
      if (!phase || !view.guide?.steps.some(({ id }) => id === phase)) return;
      chosen.set(keyOf(view), phase);
      lastPhase.set(keyOf(view), phase);
    },

    /** Ends the last mount, and binds the guide under `root` when there is one. */
    mount(root: HTMLElement): void {
      stop();
      const before = last;
      if (root.isConnected) last = undefined;
      const view = root.querySelector('[data-guide-shell]:not([data-visual-sheet])') ? getView() : undefined;
      if (!isGuided(view)) return;
      life = new AbortController();
      const [key, { hash }] = [keyOf(view), location];
      const isRedraw = before?.key === key && before.hash === hash;
      // A redraw must not turn to another phase because the guide's next one has moved on.
      if (root.querySelector('[data-guide-phase]')) chosen.set(key, selected(view).id);
      last = { key, hash, forms: mountForms(root, view, isRedraw ? before.forms : []) };
      bind(root, view, last.forms, life.signal);
      if (isRedraw) paintGuidance(root, view);
      else requestAnimationFrame(() => root.isConnected && followDeepLink(root, hash));
    },
    stop,
  };
};
