/**
 * For tests: the real rows and event handling of the member page without a page around them, and a server whose answers
 * the test decides.
 */
import { vi } from 'vitest';
import { findRoute, takeApart } from '../site/community/addresses.ts';
import { installDispatch } from '../site/community/dispatch.ts';
import { createRoomRegistry } from '../site/community/room-registry.ts';
import { createState } from '../site/community/session-keeper.ts';
import { apiError, messageOf } from '../site/kit/answers.ts';
import { keepTyping, watchTyping } from '../site/kit/forms/typing.ts';
import { fill, html, type Markup } from '../site/kit/markup.ts';
import { readAddress } from '../site/kit/places.ts';
import type { OpenRoom, ScreenHelpers, Visit } from '../site/kit/room.ts';
import type { Session } from '../site/records/session-records.ts';

type Answer = unknown | ((body: unknown) => unknown);

interface Sent {
  call: string;
  // biome-ignore lint/suspicious/noExplicitAny: tests look into bodies of every kind
  body: any;
}

export const refusal = (status: number, message: string) => () => {
  throw apiError(message, status);
};

/** Only one fake page listens at a time. */
let listening: AbortController | undefined;

/** The key of an answer is its method and path, as in "PUT /entry/preparation". GET needs no method. */
export const madeUpShell = (answers: Record<string, Answer>, session: Session = {}) => {
  const sent: Sent[] = [];
  const main = document.createElement('main');
  const dialog = document.createElement('dialog');
  document.body.replaceChildren(main, dialog);
  watchTyping();

  const state = createState();
  state.session = session;
  const toast = vi.fn<ScreenHelpers['toast']>();
  const registry = createRoomRegistry([], { failed: (failure) => toast(messageOf(failure)) });
  listening?.abort();
  listening = new AbortController();
  installDispatch(registry, { render: () => shell.render(), toast }, { signal: listening.signal });
  let draw: () => Promise<Markup> | Markup;

  const api = async <Result>(route: string, method = 'GET', body?: unknown): Promise<Result> => {
    const call = method === 'GET' ? route : `${method} ${route}`;
    if (!(call in answers)) throw apiError(`Nobody answers ${call}.`, 404);
    sent.push({ call, body: structuredClone(body) });
    const answer = answers[call];
    return structuredClone(typeof answer === 'function' ? await answer(body) : answer);
  };

  const shell = {
    state,
    dialog,
    api,
    render: vi.fn(async () => {
      const typing = keepTyping(main);
      fill(main, await draw());
      typing.restore(main);
      return true;
    }),
    refresh: vi.fn(async ({ session }: { session?: Session } = {}) => {
      state.session = session ?? (answers['/session'] as Session | undefined) ?? state.session;
    }),
    loadCatalog: async () => {},
    discoveryRequest: api,
    toast,
    auth: vi.fn(),
    go: vi.fn(),
    modal: vi.fn((markup: Markup) => {
      fill(dialog, markup);
      if (!dialog.open) dialog.showModal();
    }),
    signOut: vi.fn(async () => {}),
    admitted: () => Boolean(state.session.user) && state.session.admission?.approved !== false,
    userId: () => state.session.user?.id ?? '',
    screen: registry.screen,
    readdress: vi.fn((hash: string) => history.replaceState(null, '', hash)),
    updateLiveStatus: vi.fn(),
    staffFrame: async (section: string, body: Markup) =>
      ((await registry.runSteps('staffPage', { section, body })[0]) as Markup | undefined) ?? body,
  } satisfies ScreenHelpers;

  const drawn = async (page: () => Promise<Markup> | Markup): Promise<void> => {
    draw = page;
    await shell.render();
  };

  return {
    shell: shell as ScreenHelpers & typeof shell,
    registry,
    sent,
    answers,
    main,
    calls: () => sent.map(({ call }) => call),
    /** The bodies of all writes, in order. */
    writes: () => sent.filter(({ call }) => !call.startsWith('/')).map(({ body }) => body),
    /** Draws a page, and draws it again whenever the screen asks for that. */
    page: drawn,
    /** Draws the page that the open rooms have for an address. */
    pageAt(hash: string): Promise<void> {
      const address = takeApart(hash);
      const route = findRoute(registry.rows.routes, address.segments, () => true);
      const visit = {
        ...address,
        params: readAddress(route?.path ?? '', address.segments)?.places,
        hash,
        actor: shell.userId(),
        options: {},
        fresh: async (work: unknown) => work,
      } as unknown as Visit;
      return drawn(() => route?.draw(visit) ?? html``);
    },
    /** Opens a room. From then on, its rows serve the page and the dialog. */
    open(open: OpenRoom) {
      const room = open(shell);
      registry.join(room);
      return room;
    },
  };
};
