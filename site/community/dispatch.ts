/**
 * Listens to each kind of event once for the whole document. The rows of the rooms decide what happens, in their order.
 */

import { messageOf } from '../kit/answers.ts';
import { deferredPage } from '../kit/deferred.ts';
import type { Sender } from '../kit/forms/form-sender.ts';
import { errorLine } from '../kit/forms/form-values.ts';
import type { Listener } from '../kit/room.ts';
import { whileAwaited } from '../kit/sync/writes.ts';
import type { LateRooms } from './late-rooms.ts';
import { inPlace, type RoomRegistry, rowsOf } from './room-registry.ts';

/**
 * These events are listened to from the start, and are repeated for a room that was still loading. Others are only
 * listened to when a row needs them.
 */
const everyday: readonly string[] = ['click', 'change', 'input', 'keydown', 'toggle', 'invalid', 'submit'];

type Row = Omit<Listener, 'takes' | 'run'> & {
  takes?(element: Element, event: Event): boolean;
  run(element: Element, event: Event): unknown;
};

interface DispatchOptions {
  late?: Pick<LateRooms, 'forVerb' | 'forElement'>;
  /** Stops listening. */
  signal?: AbortSignal;
}

export const installDispatch = (
  registry: RoomRegistry,
  shell: Required<Sender>,
  { late, signal }: DispatchOptions = {},
): void => {
  const attempt = async (work: () => unknown): Promise<void> => {
    try {
      await whileAwaited(work);
    } catch (failure) {
      shell.toast(messageOf(failure));
    }
  };

  const sender = deferredPage(() => import('../kit/forms/form-sender.ts'));
  const rowOf = (form: Element) => registry.rows.forms.find(({ form: hook }) => form.matches(hook));
  /**
   * Loads the code that a form needs for saving, before anybody presses its button. If that fails, saving tries again.
   */
  const prepare = (form: Element): void => {
    const row = rowOf(form);
    if (row) void Promise.allSettled([sender.ready(), row.ready?.()]);
  };
  const prepareAll = (): void => document.querySelectorAll('form').forEach(prepare);

  /**
   * Waits for the code that saves a form. If it cannot be loaded, the form shows an error, as for any other failure.
   */
  const awaitCode = async (form: HTMLFormElement, room: Promise<unknown> | undefined): Promise<boolean> => {
    form.ariaBusy = 'true';
    try {
      await Promise.all([room, sender.ready()]);
      return true;
    } catch (failure) {
      if (!form.isConnected) throw failure;
      errorLine(form).textContent = messageOf(failure);
      return false;
    } finally {
      form.ariaBusy = null;
    }
  };

  /** A misspelt name is reported as an uncaught error, which makes every browser test that meets it fail. */
  const unknown = (what: string) => late && reportError(new Error(`No room knows ${what}`));

  /** Buttons whose action is still running. Pressing them again would do it twice. */
  const acting = new WeakSet<Element>();
  const hooked = (element: Element, kind = 'click') =>
    registry.rows.listeners.some(({ on, hook }) => on === kind && hook !== '*' && element.closest(hook));
  const own: Listener[] = [
    // For forms that were added after the page was drawn.
    { on: 'focusin', place: 'first', hook: 'form', run: prepare },
    {
      on: 'click',
      place: 190,
      hook: '[data-action]',
      takes: (element) => !acting.has(element),
      async run(element, event) {
        const verb = element.dataset.action ?? '';
        acting.add(element);
        try {
          // A room that is still loading may have a listener for it.
          if (!registry.actions.has(verb)) await Promise.all([late?.forVerb(verb), late?.forElement(element)]);
          const action = registry.actions.get(verb);
          if (action) await action(element, event);
          else if (!event.defaultPrevented && !hooked(element)) unknown(verb);
        } finally {
          acting.delete(element);
        }
      },
    },
    {
      on: 'submit',
      place: 190,
      hook: 'form:not([method=dialog])',
      async run(element, event) {
        const { submitter, defaultPrevented: isTaken } = event;
        // The browser itself never sends a form of this page.
        event.preventDefault();
        const form = element as HTMLFormElement;
        const opening = late?.forElement(form);
        if ((opening || (rowOf(form) && !sender.current())) && !(await awaitCode(form, opening))) return;
        const row = rowOf(form);
        if (row) await sender.current()?.sendForm(form, row, shell, submitter);
        else if (!isTaken && !hooked(form, 'submit')) unknown(form.outerHTML.slice(0, 200));
      },
    },
  ];

  /** Marks a button as busy while the code or data for its press is still loading. */
  const markBusy = (button: Element, work: Promise<void>): void => {
    const slow = setTimeout(() => {
      button.ariaBusy = 'true';
      void work.then(() => {
        button.ariaBusy = null;
      });
    }, 100);
    void work.then(() => clearTimeout(slow));
  };

  const tell = (rows: readonly Listener[], event: Event, target: Element): void => {
    for (const row of rows as readonly unknown[] as readonly Row[]) {
      const element = row.on === event.type && target.closest(row.hook);
      if (!element || !(row.takes?.(element, event) ?? true)) continue;
      if (row.stops) event.preventDefault();
      const work = attempt(() => row.run(element, event));
      if (event.type === 'click' && element.matches('button')) markBusy(element, work);
      if (row.stops) return;
    }
  };

  let laid = new Map<string, Listener[]>();
  const hear = (event: Event): void => {
    const { target, type } = event;
    if (!(target instanceof Element)) return;
    const opening = everyday.includes(type) ? late?.forElement(target) : undefined;
    tell(laid.get(type) ?? [], event, target);
    if (opening) void attempt(async () => tell(rowsOf(await opening).listeners, event, target));
  };
  // Events that do not bubble are handled in the capture phase.
  const onWayDown = (event: Event) => event.bubbles || hear(event);
  const onWayUp = (event: Event) => event.bubbles && hear(event);

  const lay = (): void => {
    laid = Map.groupBy(inPlace([...registry.rows.listeners, ...own]), (row) => row.on);
    const options = { passive: false, ...(signal && { signal }) };
    for (const on of [...everyday, ...laid.keys()]) {
      document.addEventListener(on, onWayDown, { ...options, capture: true });
      document.addEventListener(on, onWayUp, options);
    }
  };
  registry.watch(lay);
  registry.watch(prepareAll);
  registry.join({
    name: 'forms',
    steps: [
      { at: 'drawn', name: 'ready to save', run: prepareAll },
      { at: 'dialog', name: 'ready to save', run: prepareAll },
    ],
  });
};
