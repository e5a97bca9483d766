/**
 * Binds a drawn guide: its autosave, the live channel, and every form and button. This code is larger than the guide's
 * markup and loads after the first drawing, so `show-guide.ts` imports only types from it.
 */
import { path } from '../../kit/answers.ts';
import { fieldMounts } from '../../kit/forms/field-mounts.ts';
import { setPickerOptions } from '../../kit/forms/searchable-pickers.ts';
import { holdUnsavedWork } from '../../kit/forms/unsaved-work.ts';
import { built } from '../../kit/markup.ts';
import type { GuidedView, GuidePhase, GuideState } from '../../records/production-records.ts';
import { mountFeatureRequest } from '../homepage-feature-forms.ts';
import { mountFieldHistory } from '../shared/field-history.ts';
import { connectShowSheet, type ShowLiveChannel } from '../shared/live-channel.ts';
import { liveField, showPresence, updatePhaseMarkers } from '../shared/live-marks.ts';
import { mountRequestOptions } from '../shared/request-fields.ts';
import { mountPriority } from '../shared/show-priority.ts';
import { dropPlan, suggestShortNotice } from './deadline-form.ts';
import { actOnGuide } from './guide-actions.ts';
import { focusPart, followDeepLink } from './guide-focus.ts';
import { isGuideWrite, sendGuideForm, sendPhase } from './guide-forms.ts';
import { paintGuidance } from './guide-paint.ts';
import type { LateParts } from './guide-parts.ts';
import { toolsMarkup } from './guide-tools.ts';
import { mountPhaseForm, type PhaseForm } from './phase-form.ts';
import { peopleFor, supportMarkup } from './phase-support.ts';
import type { GuideOptions } from './show-guide.ts';

/**
 * One drawing of the guide. The view object is shared and changed in place by live updates, so
 * read from it when a value is needed instead of keeping copies.
 */
export interface DrawnGuide {
  root: HTMLElement;
  view: GuidedView;
  /** The phase that is shown. */
  phase: GuidePhase;
  /** Identifies the member and the show. */
  key: string;
  /**
   * Ends the listeners and the live channel of this drawing, so a redraw needs a new signal.
   */
  signal: AbortSignal;
}

/**
 * The keys are the values that data-guide-awaits may have in the markup.
 */
const parts: LateParts = { tools: toolsMarkup, support: supportMarkup };

const drawAwaited = ({ root, view, phase }: DrawnGuide): void => {
  for (const place of root.querySelectorAll<HTMLElement>('[data-guide-awaits]')) {
    // Read before the replacement, because a detached element has no parent. The mounts then run
    // on this parent, as the placeholder itself is gone.
    const around = place.parentElement as Element;
    place.replaceWith(built(parts[place.dataset.guideAwaits as keyof LateParts](view, phase)));
    for (const mount of fieldMounts) mount(around);
  }
};

/**
 * Keep one binding for as long as redraws should preserve forms: the last mount lives in this
 * closure, and a new binding starts without it.
 */
export const createGuideBinding = (options: GuideOptions) => {
  const { api, toast, getUser = () => '' } = options;
  /** The last mount. Its forms with unsaved work survive a redraw. */
  let last: { key: string; hash: string; forms: PhaseForm[] } | undefined;

  // Pairs each drawn form with an earlier one of the same phase. A form that is ahead of the new
  // view replaces the fresh markup, so unsaved typing survives; the others are mounted anew.
  const mountForms = (root: HTMLElement, view: GuidedView, earlier: PhaseForm[]): PhaseForm[] =>
    [...root.querySelectorAll<HTMLFormElement>('[data-guide-form="phase"]')].map((form) => {
      const kept = earlier.find(({ id, isAheadOf }) => id === form.dataset.phase && isAheadOf(view));
      if (!kept) return mountPhaseForm(form, view, api, toast);
      if (kept.form !== form) form.replaceWith(kept.form);
      // Comes after the swap, so the form is already in its new place when it takes up the new
      // view.
      kept.resume(view);
      return kept;
    });

  const connect = (root: HTMLElement, view: GuidedView, forms: PhaseForm[], signal: AbortSignal): ShowLiveChannel => {
    // The last drawn presence as JSON. The empty start differs from any JSON text, so the first
    // update draws it.
    let present = '';
    const channel = connectShowSheet<GuideState>({
      root,
      api,
      signal,
      id: view.event.id,
      user: getUser(),
      // The token is named here just to keep it out of state, which is copied into the guide
      // below.
      update({ token, presence, revision, canEdit, ...state }) {
        // Older states are skipped and equal ones accepted: with the view at revision 7, a message
        // with 6 is ignored, while 7 and 8 are applied. Presence is handled outside this check.
        if (state.steps && revision >= view.project.revision) {
          // The shared view must change first, since the forms are told to follow without being
          // given the new state.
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
      unlock: () => forms.forEach(({ unlock }) => void unlock()),
    });
    const announce = () => {
      // Focus outside the guide, or on something that is no live field, announces empty names and
      // so clears the member's earlier place.
      const place = root.contains(document.activeElement) ? liveField(document.activeElement) : undefined;
      // A run of show on the page has a live channel of its own.
      const { phase = '', field = '' } = place?.field.startsWith('schedule') ? {} : (place ?? {});
      // The delayed call from focusout can still run after the drawing has ended.
      if (!signal.aborted) channel.announce(phase, field);
    };
    root.addEventListener('focusin', announce, { signal });
    // During focusout the next element does not have focus yet. The timeout lets it arrive before
    // activeElement is read.
    root.addEventListener('focusout', () => setTimeout(announce), { signal });
    return channel;
  };

  const bind = ({ root, view, phase, signal }: DrawnGuide, forms: PhaseForm[]): void => {
    const address = path`/workspace/shows/${view.event.id}/guide`;
    // A function, because live updates raise the number; a copy would go stale.
    const revision = () => view.project.revision;
    const save = async () => {
      // Forms are saved one after another, and a failure stops the loop before the next.
      for (const form of forms) if (form.dirty()) await form.save({ files: true });
    };
    const dirty = () => forms.some((form) => form.dirty());
    holdUnsavedWork(
      root,
      { dirty, save, revision, toast, canSave: () => !forms.some((form) => form.isLocked()) },
      signal,
    );

    // A page without phase forms opens no live channel, hence the optional call in the history
    // panels.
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

    // Listens on the root and finds the target with closest, so markup that is replaced later
    // works without new listeners.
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
      void actOnGuide(pressed, { root, view, api, toast, phase });
    });
    on('click', '[data-guide-focus]', ({ dataset }) => focusPart(root, dataset.guideFocus ?? ''));
    on<HTMLButtonElement>('click', '[data-suggest-short-notice]', (pressed) =>
      suggestShortNotice(pressed, { api, address, revision }),
    );
    on<HTMLButtonElement>('click', '[data-homepage-suggested]', ({ form, dataset }) => {
      const field = form?.elements.namedItem('url') as HTMLInputElement;
      field.value = dataset.homepageSuggested ?? '';
      // Setting a value by script fires no event. This one bubbles, so listeners higher up treat
      // the suggestion like typing.
      field.dispatchEvent(new Event('input', { bubbles: true }));
      field.focus();
    });
    on<HTMLSelectElement>('change', '[data-guide-form="assignment"] [name="kind"]', ({ form, value }) => {
      const person = form?.elements.namedItem('assignee') as HTMLSelectElement;
      setPickerOptions(person, peopleFor(view, value), person.value);
    });
    on<HTMLFormElement>('input', '[data-guide-form="schedule"]', (form, { target }) => {
      // Those two controls leave the plan standing; input anywhere else in the schedule form drops
      // it.
      if (!(target as Element).matches('[name="confirmDeadlines"], [name="selectedTasks"]')) dropPlan(form);
    });
    root.addEventListener(
      'submit',
      (event) => {
        const form = event.target as HTMLFormElement;
        // Compared by identity, which also works for a form kept from an earlier drawing.
        const own = forms.find((one) => one.form === form);
        // Forms that are not the guide's own pass untouched, so other listeners can handle them.
        if (!own && !isGuideWrite(form.dataset.guideForm)) return;
        event.preventDefault();
        event.stopPropagation();
        // Without a submitter, or when its value is empty, the phase is saved as a draft intent,
        // 'save'.
        if (own) void sendPhase(options, own, (event.submitter as HTMLButtonElement | null)?.value || 'save');
        else void sendGuideForm(options, view, form, event.submitter);
      },
      { signal },
    );
    mountRequestOptions(root, signal);
    mountFeatureRequest(root, options);
    const settings = root.querySelector<HTMLElement>('.guide-settings');
    if (settings) mountPriority(settings, view, options, signal);
  };

  return {
    parts,

    // The order matters: placeholders are filled before forms and listeners are bound, and last is
    // read before it is overwritten.
    bind(drawn: DrawnGuide): void {
      const { root, view, key, signal } = drawn;
      const { hash } = location;
      // The same key at the same address counts as a redraw. A different hash, such as another
      // phase, starts with fresh forms.
      const isRedraw = last?.key === key && last.hash === hash;
      drawAwaited(drawn);
      const forms = mountForms(root, view, (isRedraw && last?.forms) || []);
      last = { key, hash, forms };
      // Forms are stopped when the drawing ends, yet remain in last, so a redraw can resume them.
      signal.addEventListener('abort', () => forms.forEach(({ stop }) => void stop()));
      bind(drawn, forms);
      // A redraw does not follow the link again, which would move the member's focus. The first
      // drawing waits a frame and checks that the root is still on the page.
      if (isRedraw) paintGuidance(root, view);
      else requestAnimationFrame(() => root.isConnected && followDeepLink(root, hash));
    },

    /** Call it when another page is shown. */
    forget(): void {
      last = undefined;
    },
  };
};
