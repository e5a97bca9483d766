/** For tests: a member page without a page around it, and a server that says what the test tells it. */
import { vi } from 'vitest';
import { apiError, messageOf } from '../site/kit/answers.ts';
import { deferredPage } from '../site/kit/deferred.ts';
import { sendForm } from '../site/kit/forms/form-sender.ts';
import { keepTyping, watchTyping } from '../site/kit/forms/typing.ts';
import { fill, type Markup } from '../site/kit/markup.ts';
import type { OpenRoom, ScreenHelpers, Screens, State } from '../site/kit/room.ts';
import type { Session } from '../site/records/session-records.ts';

type Answer = unknown | ((body: unknown) => unknown);

interface Sent {
  call: string;
  // biome-ignore lint/suspicious/noExplicitAny: tests look into bodies of every kind
  body: any;
}

interface Row {
  on: string;
  hook: string;
  run(element: HTMLElement, event: Event): unknown;
}

export const refusal = (status: number, message: string) => () => {
  throw apiError(message, status);
};

/** `answers` are given by method and path, as in "PUT /entry/preparation"; GET needs no method. */
export const madeUpShell = (answers: Record<string, Answer>, session: Session = {}) => {
  const sent: Sent[] = [];
  const main = document.createElement('main');
  const dialog = document.createElement('dialog');
  document.body.replaceChildren(main, dialog);
  watchTyping();

  const state = {
    s: session,
    saved: new Set(),
    following: new Set(),
    followers: new Set(),
    requested: new Set(),
  } as unknown as State;
  const screens = new Map<string, ReturnType<typeof deferredPage>>();
  let draw: () => Promise<Markup> | Markup;

  const shell = {
    state,
    dialog,
    async api(route: string, method = 'GET', body?: unknown) {
      const call = method === 'GET' ? route : `${method} ${route}`;
      if (!(call in answers)) throw apiError(`Nobody answers ${call}.`, 404);
      sent.push({ call, body: structuredClone(body) });
      const answer = answers[call];
      return structuredClone(typeof answer === 'function' ? await answer(body) : answer);
    },
    render: vi.fn(async () => {
      const typing = keepTyping(main);
      fill(main, await draw());
      typing.restore(main);
      return true;
    }),
    refresh: vi.fn(async ({ session }: { session?: Session } = {}) => {
      state.s = session ?? (answers['/session'] as Session | undefined) ?? state.s;
    }),
    loadCatalog: async () => {},
    toast: vi.fn(),
    auth: vi.fn(),
    go: vi.fn(),
    modal: vi.fn((markup: Markup) => {
      fill(dialog, markup);
      if (!dialog.open) dialog.showModal();
    }),
    signOut: vi.fn(async () => true),
    admitted: () => Boolean(state.s.user) && state.s.admission?.approved !== false,
    userId: () => state.s.user?.id ?? '',
    screen: (name: keyof Screens) => screens.get(name),
  };

  return {
    shell: shell as unknown as ScreenHelpers & typeof shell,
    sent,
    answers,
    main,
    calls: () => sent.map(({ call }) => call),
    /** The bodies of the writes, in order. */
    writes: () => sent.filter(({ call }) => !call.startsWith('/')).map(({ body }) => body),
    /** Draws a page, and draws it again whenever the screen asks for it. */
    async page(page: () => Promise<Markup> | Markup): Promise<void> {
      draw = page;
      await shell.render();
    },
    /** Lays a room's screens out; its rows serve the page and the dialog from then on. */
    open(open: OpenRoom) {
      const room = open(shell as unknown as ScreenHelpers);
      for (const [name, load] of Object.entries(room.screens ?? {}))
        screens.set(name, deferredPage(load as () => Promise<unknown>));
      const send = (event: Event) => {
        event.preventDefault();
        const form = event.target as HTMLFormElement;
        const row = room.forms?.find((candidate) => form.matches(candidate.form));
        if (row) void sendForm(form, row, shell, (event as SubmitEvent).submitter);
      };
      const act = (element: HTMLElement, event: Event) =>
        room.actions?.[element.dataset.action ?? '']?.(element, event as MouseEvent);
      const rows = [...(room.listeners ?? []), { on: 'click', hook: '[data-action]', run: act }] as Row[];
      for (const root of [main, dialog]) {
        for (const { on, hook, run } of rows)
          root.addEventListener(on, async (event) => {
            const element = (event.target as Element).closest<HTMLElement>(hook);
            try {
              if (element) await run(element, event);
            } catch (failure) {
              shell.toast(messageOf(failure));
            }
          });
        root.addEventListener('submit', send);
      }
      return room;
    },
  };
};
