/** One listener of the document for each kind of event; the rows decide, in their stated order. */
import { messageOf } from '../kit/answers.ts';
import type { Listener } from '../kit/room.ts';
import type { House } from './house.ts';

const heard: Listener['on'][] = ['click', 'change', 'input', 'keydown', 'toggle', 'invalid', 'submit'];
/** Events that do not bubble are heard on their way down. */
const capturing = new Set(['toggle', 'invalid']);

type Row = Omit<Listener, 'takes' | 'run'> & {
  takes?(element: Element, event: Event): boolean;
  run(element: Element, event: Event): unknown;
};

export const installDispatch = (house: House, toast: (message: string) => void): void => {
  const say = (failure: unknown) => toast(messageOf(failure));
  const attempt = async (work: () => unknown): Promise<void> => {
    try {
      await work();
    } catch (failure) {
      say(failure);
    }
  };

  /** Buttons that are at work; pressed once more, they would do it twice. */
  const acting = new WeakSet<Element>();
  const own: Listener[] = [
    {
      on: 'click',
      place: 190,
      hook: '[data-action]',
      takes: (element) => !acting.has(element),
      async run(element, event) {
        acting.add(element);
        try {
          await house.actions.get(element.dataset.action ?? '')?.(element, event);
        } finally {
          acting.delete(element);
        }
      },
    },
    {
      on: 'submit',
      place: 190,
      hook: 'form:not([method=dialog])',
      // No form of this page is ever sent by the browser itself.
      stops: true,
      async run(element, { submitter }) {
        const form = element as HTMLFormElement;
        const row = house.rows.forms.find(({ form: hook }) => form.matches(hook));
        if (row) await (await import('../kit/forms/form-sender.ts')).sendForm(form, row, { toast }, submitter);
      },
    },
  ];

  /** The rows of one kind of event, laid anew when more rooms have opened. */
  let laid: { from: House['rows']; rows: Map<string, Row[]> } | undefined;
  const rowsOf = (on: string): readonly Row[] => {
    if (laid?.from !== house.rows) {
      const rows = [...house.rows.listeners, ...own].sort((a, b) => a.place - b.place) as unknown as Row[];
      laid = { from: house.rows, rows: Map.groupBy(rows, (row) => row.on) };
    }
    return laid.rows.get(on) ?? [];
  };

  for (const on of heard) {
    document.addEventListener(
      on,
      (event) => {
        const target = event.target instanceof Element ? event.target : undefined;
        for (const row of rowsOf(on)) {
          const element = target?.closest(row.hook);
          if (!element || !(row.takes?.(element, event) ?? true)) continue;
          if (row.stops) event.preventDefault();
          void attempt(() => row.run(element, event));
          if (row.stops) return;
        }
      },
      capturing.has(on),
    );
  }
};
