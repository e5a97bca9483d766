/** The Lead Desk's screen: loads its data, sends its forms, and keeps its clock. */

import { path } from '../../kit/answers.ts';
import { ignoreDoublePresses } from '../../kit/forms/double-press.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { pathOf, withQuery } from '../../kit/return-links.ts';
import type { Visit } from '../../kit/room.ts';
import { reviewPage } from '../../kit/sync/review-page.ts';
import { instantOf } from '../../kit/time/local-date-time.ts';
import type { LeadDeskOverview, LeadHandoffPreview, LeadShowView } from '../../records/lead-records.ts';
import { type DeskShell, liveDesk } from '../shared/live-desk.ts';
import { handoffReview } from './command-panels.ts';
import { clockOf, mayArrive } from './day-panels.ts';
import { showPage } from './show-frame.ts';
import './lead-desk.css';
import type { LeadShow } from './lead-markup.ts';

/**
 * Keyed by the action as `actionOf` returns it, hence `handoff` without its suffix. Actions not
 * listed, such as `reopen`, get the general text in `saved`.
 */
const successes: Record<string, string> = {
  delegate: 'Follow-up offered in the existing task system. It still needs acceptance.',
  acknowledge: 'Acknowledged. The source is still unresolved.',
  dismiss: 'Hidden from your view until the reminder time. The source stays unresolved.',
  confirm_shift: 'Accepted coverage confirmed in the original shift record.',
  handoff: 'Show-day handoff scheduled. Production ownership and permissions stay separate.',
};

/**
 * `handoff-preview` becomes `handoff`, and other names pass unchanged. A form without the
 * attribute gives an empty string.
 */
const actionOf = (form: HTMLFormElement): string => (form.dataset.leadAction ?? '').replace(/-preview$/, '');

/** Checkboxes are sent as true or false, and dates and times of the device as instants. */
const bodyOf = (form: HTMLFormElement, data: FormData): Record<string, unknown> => {
  // The form's elements are searched, not `data`, because an unticked checkbox is absent from
  // `FormData`. In `Object.fromEntries` a later pair replaces an earlier one, so a ticked box's
  // "on" becomes true and the typed local time becomes an instant; these lines must follow
  // `...data`.
  const held = (...names: string[]) => names.filter((name) => form.elements.namedItem(name));
  return Object.fromEntries([
    ...data,
    ...held('confirm', 'urgent').map((name) => [name, data.has(name)]),
    ...held('until', 'effectiveAt').map((name) => [name, instantOf(data, name)]),
    ['action', actionOf(form)],
  ]);
};

/**
 * The methods share one live desk, one handoff review and one clock timer, so `stop` has to end
 * all three.
 */
export const createLeadDeskUI = (shell: DeskShell) => {
  const { api } = shell;
  const desk = liveDesk(shell, {
    title: 'Lead Desk',
    back: { href: '#/work/lead', label: 'Back to Lead Desk' },
    root: 'data-lead-desk',
    hooks: { root: html`data-lead-desk`, live: html`data-lead-live`, retry: html`data-lead-retry` },
    texts: {
      newer: 'Updates are ready. Your input is retained.',
      down: (message) => `Live updates unavailable. Your input stays here. ${message}`,
      ended: 'This show view is no longer available to your account.',
    },
  });
  let ticking: ReturnType<typeof setInterval> | undefined;

  // Read anew at each call, so the clock and the handoff review use the view that is on the page
  // at that moment.
  const shown = () => desk.view<LeadShow>();
  /** A form is sent to the show that it was drawn for. */
  const routeOf = (form: HTMLFormElement) => path`/workspace/lead/${form.dataset.leadShow ?? ''}`;
  const saved = (action: string) => desk.saved(successes[action] ?? 'Saved. Current source records are shown.');

  // A handoff takes two requests: `input` captures the route and body, `preview` posts them,
  // `panel` shows the answer, and `apply` sends the same body once more after confirmation.
  const handoff = reviewPage<{ route: string; body: object }, LeadHandoffPreview>(shell, {
    input: (form, data) => ({ route: routeOf(form), body: bodyOf(form, data) }),
    preview: ({ route, body }) => api(`${route}/preview`, 'POST', body),
    // The signature ties the confirmation to the preview that was read. `confirm` comes after the
    // spread, so it is true whatever the body held.
    apply: ({ route, body }, { signature }, requestId) =>
      api(route, 'POST', { ...body, preview: signature, confirm: true, requestId }),
    panel: (preview) => handoffReview(shown(), preview),
    texts: { refused: '', failed: '' },
    hooks: { panel: html`data-lead-preview`, confirm: html`data-lead-confirm` },
    done: () => saved('handoff'),
  });

  return {
    // The overview's module is imported when the page is visited, and its data is asked for every
    // 10 seconds, against every second for a single show.
    async overview(visit: Visit): Promise<Markup> {
      const { overviewPage } = await visit.fresh(import('./overview.ts'));
      return desk.page(visit, {
        every: 10_000,
        load: () => api<LeadDeskOverview>(withQuery('/workspace/lead', visit.query)),
        draw: (view) => overviewPage(view, visit.hash),
      });
    },

    show: (visit: Visit<{ show: string }>): Promise<Markup> =>
      desk.page(visit, {
        every: 1000,
        // `show` comes after the spread, so the id from the address wins. Forms and links are
        // built from it, and they would otherwise lack the show they belong to.
        load: async (): Promise<LeadShow> => ({
          ...(await api<LeadShowView>(withQuery(path`/workspace/lead/${visit.params.show}`, visit.query))),
          show: visit.params.show,
        }),
        draw: (view) => showPage(view, visit.hash),
        // The arrival form appears at a set time, even if no record has changed.
        compare: (view) => [view.basis ?? view, view.staffing.map((row) => mayArrive(view, row))],
        // Flattens the rights to a list of names: full rights without command, in a department
        // `audio`, give `['full', 'audio']`.
        rights: ({ rights }) => [
          ...(['full', 'canCommand'] as const).filter((right) => rights[right]),
          ...rights.departments,
        ],
      }),

    mount(container: HTMLElement): void {
      const section = desk.mount(container);
      if (!section) return;
      ignoreDoublePresses(section, '.lead-press button');
      // The overview and panels without a clock end here, so no timer runs for them.
      if (!section.querySelector('[data-lead-clock]')) return;
      // The element is looked up on each tick because a redraw may replace or remove it. Once it
      // is gone, the timer clears itself.
      const tick = () => {
        const clock = section.querySelector('[data-lead-clock]');
        if (clock) clock.textContent = clockOf(shown());
        else clearInterval(ticking);
      };
      // The timer is assigned before the first `tick`, which may need to clear it. Calling `tick`
      // directly fills the clock at once instead of leaving it blank for a second.
      ticking = setInterval(tick, 1000);
      tick();
    },

    stop(): void {
      desk.stop();
      handoff.stop();
      clearInterval(ticking);
    },

    forms: {
      filter: sending({
        staysUnsaved: true,
        // Just the search for issues carries the open panel along, so that its results appear in
        // the same panel. Other filter forms start from an empty query.
        send(form) {
          const query = new URLSearchParams(actionOf(form) === 'filter-issues' ? { panel: shown().panel } : {});
          desk.search(form, pathOf(location.hash), query);
        },
      }),
      handoff: handoff.form,
      write: sending({
        onConflict: 'kept',
        // The route comes from the form's own `data-lead-show`, and `requestId` is added after the
        // fields so that no field can replace it.
        send: (form, data, requestId) => api(routeOf(form), 'POST', { ...bodyOf(form, data), requestId }),
        saved: (_, form) => saved(actionOf(form)),
      }),
    },
  };
};

export type LeadDeskUI = ReturnType<typeof createLeadDeskUI>;
