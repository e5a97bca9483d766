/** The screen of Integration Health: its stored state, its buttons and forms, and the polling of a running job. */
import { messageOf, path, statusOf, withoutNull } from '../../kit/answers.ts';
import { drawAfterWrite, sayIfOutOfSight } from '../../kit/forms/after-write.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import type { Sending } from '../../kit/forms/form-sender.ts';
import { hasTyping, mayDropTyping } from '../../kit/forms/typing.ts';
import type { Markup } from '../../kit/markup.ts';
import { redraw } from '../../kit/redraw.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { type Poller, poll } from '../../kit/sync/poller.ts';
import type { ImportPlan, IntegrationHealthView, ProviderKey, RunAnswer } from '../../records/integration-records.ts';
import { runRoute } from '../shared/watch-catalog.ts';
import { decisionOf } from './decisions.ts';
import { failedPage, healthPage, type Memory, statusRow } from './health-page.ts';
import { statusPanel } from './status-panel.ts';

/** A view, and the address it was loaded from. */
interface Read {
  /**
   * The load passes this view through `withoutNull` before storing it.
   */
  view: IntegrationHealthView;
  /**
   * Polling loads this same address again, so the status it reads belongs to the same provider,
   * list page and query as the page.
   */
  address: string;
}

/**
 * Looks the element up on every call, because a redraw can replace it. Gives null while the page
 * is closed.
 */
const part = (hook: string) => document.querySelector<HTMLElement>(`[data-integration-page] ${hook}`);
const status = () => part('[data-integration-status]');
/**
 * `which` is appended to the selector, so `[data-plan-id]` narrows the list to the preview's form
 * and `:not([data-plan-id])` to the others.
 */
const formsOn = (which = ''): HTMLFormElement[] => [
  ...document.querySelectorAll<HTMLFormElement>(`form[data-integration-form]${which}`),
];

/** While somebody is deciding, or may be, the lists must not change. */
const isUnderReview = (): boolean =>
  formsOn().some((form) => {
    const data = new FormData(form);
    // `get` gives null for a missing field and an empty string for an unset choice. Neither counts
    // as begun.
    const isBegun = ['reason', 'confirm', 'choice', 'target'].some((name) => data.get(name));
    // Focus alone counts, since a person may be about to type. So does a busy control, whose
    // answer is still on its way.
    return isBegun || form.contains(document.activeElement) || form.querySelector('[aria-busy=true]');
  });

const say = (section: Element | null, message: string): void => {
  // `:scope >` takes only the section's own error line, not one that belongs to a form nested
  // inside it.
  const line = section?.querySelector(':scope > .form-error');
  if (line) line.textContent = message;
};

const goTo = (hook: string): void => {
  // Focus moves first without scrolling, so the one scroll is the next line's, which puts the top
  // of the part at the top of the window.
  part(hook)?.focus({ preventScroll: true });
  part(hook)?.scrollIntoView({ block: 'start' });
};

/**
 * Each call makes a new object. `whileHere` relies on that: a different object means that the
 * person or the provider has changed.
 */
const anew = (actor: string, provider: string): Memory => ({ actor, provider, page: 0, planPage: 0, receipt: '' });

export const createIntegrations = (shell: ScreenHelpers) => {
  const { api } = shell;
  let memory = anew('', 'ticket');
  /** The newest view, and the one on the page, which the forms' indexes refer to. */
  let read: Read | undefined;
  let shown: Read | undefined;
  let watch: Poller<IntegrationHealthView> | undefined;

  /* ---- The status ---- */

  const stop = (): void => watch?.stop();

  // Receives each polled view. While the job runs, only the panel is redrawn. Once it has ended,
  // the whole page is read again, unless that would disturb a decision in progress.
  const showStatus = async (view: IntegrationHealthView): Promise<void> => {
    const row = statusRow(view);
    const panel = status();
    if (!row || !panel) return;
    // Stops before the redraw below, so a finished job is not polled again even when the lists
    // must stay as they are.
    if (!row.running) stop();
    if (!row.running && !isUnderReview()) return void (await shell.render({ again: 'read' }));
    // Must be read before the redraw, which can remove the focused button.
    const hadFocus = panel.contains(document.activeElement);
    // An ended job gets this far only while somebody is deciding, so `!row.running` is exactly the
    // case in which the lists are old.
    redraw(panel, statusPanel(row, !row.running));
    // `:enabled` also catches a button that kept its focus but is now disabled, such as the retry
    // button during a run. Keyboard users then land on the refresh button.
    if (hadFocus && !panel.querySelector(':focus:enabled'))
      panel.querySelector<HTMLElement>('[data-integration=refresh]')?.focus({ preventScroll: true });
  };

  const follow = ({ address }: Read): Poller<IntegrationHealthView> => {
    // Ends the previous poller first, so that two never write to the same panel.
    stop();
    watch = poll({
      every: 2000,
      load: () => api<IntegrationHealthView>(address),
      apply: showStatus,
      // Holds back while a button in the panel is waiting for its answer, since a redraw would
      // replace that button.
      paused: () => Boolean(status()?.querySelector('[aria-busy=true]')),
      ends: () => true,
      ended: (failure) => say(status(), messageOf(failure)),
    });
    return watch;
  };

  /* ---- Buttons ---- */

  const planNamed = (id: string) => api<ImportPlan>(path`/admin/import-plan?id=${id}`);

  /** Stores the answer only if the page that asked is still open. Returns `false` otherwise. */
  const whileHere = async (button: HTMLButtonElement, ask: () => Promise<Partial<Memory>>): Promise<boolean> => {
    // `memory` is replaced on a change of person or provider and edited in place otherwise, so
    // comparing the object finds the first and the hash finds a move to another address.
    const asking = memory;
    const hash = location.hash;
    const isHere = () => memory === asking && location.hash === hash;
    say(status(), '');
    try {
      // `learned` is held back until the check below. Storing it at once could put one provider's
      // preview into another's state.
      const learned = await whileDisabled([button], ask);
      if (!isHere()) return false;
      Object.assign(memory, learned);
      // Clear the errors: they were about the previous preview.
      for (const form of formsOn('[data-plan-id]')) say(form, '');
      return true;
    } catch (failure) {
      if (isHere()) say(status(), messageOf(failure));
      return false;
    }
  };

  const mayClose = (which: string) =>
    mayDropTyping(formsOn(which).filter(hasTyping), 'Continue and discard the unsaved decision?');

  /** Redraws the page with a changed state. If that fails, page and state stay as they were. */
  const turn = async (change: Partial<Memory>, hook: string): Promise<void> => {
    // Keeps the object itself, because `memory` may be replaced during the render. The rollback
    // then goes to the state that was changed, not to its successor.
    const turning = memory;
    const before = { ...memory };
    Object.assign(memory, change);
    if (await shell.render({ again: 'read' })) return goTo(hook);
    Object.assign(turning, before);
  };

  const verbs: Record<string, (button: HTMLButtonElement) => unknown> = {
    provider({ dataset }) {
      const hash = path`#/integrations/${dataset.provider ?? ''}`;
      if (location.hash !== hash) shell.go(hash);
    },
    page: ({ dataset }) =>
      mayClose(':not([data-plan-id])') && turn({ page: Number(dataset.page) }, '[data-source-lists]'),
    'plan-page': ({ dataset }) => turn({ planPage: Number(dataset.page) }, '[data-import-plan]'),
    'close-plan': () => mayClose('[data-plan-id]') && turn({ plan: undefined }, '[data-integration-status]'),
    // With no decision under way the whole page is read again. Otherwise a single poll updates the
    // panel and leaves the forms alone.
    refresh(button) {
      if (!shown || !status() || !isUnderReview()) return whileDisabled([button], () => shell.render());
      say(status(), '');
      return follow(shown).now();
    },
    async plan(button) {
      const ask = async () => ({ plan: await planNamed(button.dataset.id ?? ''), planPage: 0 });
      // `whileHere` has already stored the plan, so the change is empty. If the redraw fails, the
      // rollback therefore keeps the new plan.
      if (await whileHere(button, ask)) await turn({}, '[data-import-plan]');
    },
    async retry(button) {
      // Declared outside `run`, so that the code after the redraw can tell a plan that could not
      // be read from a run that made none.
      let planId: string | undefined;
      const run = async () => {
        const answer = await api<RunAnswer>(runRoute(memory.provider as ProviderKey), 'POST', {});
        planId = answer.planId;
        // The run was accepted, even if its plan cannot be read now. The status panel then offers it.
        const plan = planId ? await planNamed(planId).catch(() => undefined) : undefined;
        // A `plan` of undefined is still assigned, so a preview from an earlier run closes.
        return { receipt: answer.message, plan, planPage: 0 };
      };
      if (!(await whileHere(button, run)) || !(await drawAfterWrite(shell))) return;
      if (planId && !memory.plan) say(status(), 'The preview is ready, but could not be opened.');
      if (memory.plan) goTo('[data-import-plan]');
    },
  };

  /* ---- Forms ---- */

  const saved = async ({ message }: { message: string }, form: HTMLFormElement): Promise<void> => {
    // The form has left the page, so its receipt would not be seen beside it. A toast reports the
    // save, and the state of the present page is left alone.
    if (!form.isConnected) return shell.toast(message);
    memory.receipt = message;
    // The preview has been applied, so it must not be drawn again. Other decisions leave an open
    // preview as it is.
    if (form.dataset.planId) memory.plan = undefined;
    // A decision can change shows, so the catalogue is read again.
    if (await drawAfterWrite(shell, { session: true })) sayIfOutOfSight(shell, '[data-integration-receipt]');
  };

  const apply: Sending<{ message: string }> = {
    onConflict: 'kept',
    send(form, data) {
      const id = form.dataset.planId;
      // The form may have been drawn for an earlier preview than the one in memory. Sending it
      // would apply a plan that is no longer the open one.
      if (id !== memory.plan?.id) throw new Error('This preview changed. Open the latest preview to review it.');
      // An unticked checkbox is absent from the form data, so `has` turns it into a plain false.
      const body = { id, reason: data.get('reason'), confirm: data.has('confirm') };
      return api<{ message: string }>('/admin/import-plan', 'POST', body).catch(async (failure: unknown) => {
        // The status panel then offers the newest preview. The open one and its typed reason stay.
        if (statusOf(failure) === 409 && shown && form.isConnected) await follow(shown).now();
        // Thrown again after the status poll, so the form's sender still learns that the write
        // failed.
        throw failure;
      });
    },
    saved,
  };

  const decision: Sending<{ message: string }> = {
    send(form, data) {
      // Uses `shown` and not `read`: during a redraw `read` may already hold newer lists, in which
      // the form's index could point to another record.
      const [route, body] = decisionOf(shown?.view, form, data);
      return api(route, 'POST', body);
    },
    onConflict: 'drawn',
    saved,
  };

  return {
    async page({ actor, params: { provider }, query, fresh, options }: Visit<{ provider?: string }>): Promise<Markup> {
      // Stops the old poller before loading, so it cannot redraw the panel of a page that is being
      // replaced. `mount` starts a new one if needed.
      stop();
      // An address without a provider keeps the current one, with its page and preview. Only
      // another person or another named provider starts afresh.
      if (actor !== memory.actor || (provider && provider !== memory.provider))
        memory = anew(actor, provider ?? 'ticket');
      const asked = new URLSearchParams({ provider: memory.provider, page: String(memory.page) });
      // The two links into single reviews apply to the ticket provider only. For another provider
      // the list is empty and nothing is added.
      for (const name of memory.provider === 'ticket' ? ['proposal', 'identity'] : [])
        if (query.get(name)) asked.set(name, query.get(name) ?? '');
      const address = `/admin/integration-health?${asked}`;
      const answer = await fresh(
        api<IntegrationHealthView>(address).then(
          (view) => ({ view: withoutNull(view) }),
          (failure: unknown) => ({ failure }),
        ),
      );
      if ('failure' in answer) {
        // A redraw throws instead of returning the failure page, and leaves `read` as it was.
        // `turn` can then restore its state.
        if (options.again) throw answer.failure;
        read = undefined;
        return failedPage(answer.failure);
      }
      read = { view: answer.view, address };
      // The provider in the answer wins over the one asked for. Later loads and the retry route
      // use it.
      memory.provider = answer.view.provider;
      return healthPage(answer.view, memory, Boolean(query.get('identity')));
    },
    mount(): void {
      // Taken over only once the panel is in the document, so `shown` matches what the person
      // sees. After a failed load it becomes undefined.
      shown = status() ? read : undefined;
      if (shown && statusRow(shown.view)?.running) follow(shown);
    },
    stop,
    press: (button: HTMLButtonElement) => verbs[button.dataset.integration ?? '']?.(button),
    apply: apply as Sending<unknown>,
    decision: decision as Sending<unknown>,
  };
};

export type Integrations = ReturnType<typeof createIntegrations>;
