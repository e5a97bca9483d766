/**
 * What the Lead Desk and the roles and booking workspaces do alike: one view read by the page's address, polled and drawn again in
 * place, with remembered typing and a line that keeps the last success.
 */
import { messageOf, statusOf } from '../../kit/answers.ts';
import { drawAfterWrite, sayIfOutOfSight } from '../../kit/forms/after-write.ts';
import { type Remembering, rememberedTyping } from '../../kit/forms/remembered-typing.ts';
import { forgetTyping } from '../../kit/forms/typing.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { actions, button, deskHead, note, statusLine, workSpace } from '../../kit/parts.ts';
import { pathOf, type WayBack } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { isBeingEdited, type LivePage, liveLine, livePage } from '../../kit/sync/live-page.ts';
import './live-desk.css';

export type DeskShell = Pick<ScreenHelpers, 'api' | 'render' | 'toast' | 'go' | 'userId'>;

/** One page of a desk. */
export interface DeskPage<View> {
  load(): Promise<View>;
  /** Reads what is drawn with a view but not polled, before each drawing. */
  beside?(view: View): Promise<void>;
  draw(view: View): Value;
  /** Milliseconds between polls; without it the page is read once. */
  every?: number;
  /** Whether it is also polled where it could not be read, until it can be; by default it is. */
  triesAgain?: boolean;
  compare?(view: View): unknown;
  rights?(view: View): string[];
  /** Whether a failed poll ends the page; by default a refusal does. */
  ends?(failure: unknown): boolean;
  /** Where whoever cannot read it any more still has something; without it, the desk's own way back. */
  back?(view?: View): WayBack;
}

interface Desk {
  title: string;
  back: WayBack;
  /** The attribute that marks its section. */
  root: string;
  hooks: Record<'root' | 'live' | 'retry', Markup> & { success?: Markup };
  texts: { newer: string; down(message: string): string; ended: string; retry?: string; take?: string };
  review?: Remembering['review'];
  /** A newer view is `drawn` while nobody types, or always `offered`. */
  news?: 'drawn' | 'offered';
}

/** The rights that a view's flags give. */
export const granted = ({ rights = {} }: { rights?: object }): string[] =>
  Object.entries(rights).flatMap(([right, holds]) => (holds ? right : []));

/** No first drawing needs it. Without it a newer view is drawn by the router. */
const redrawing = () => import('../../kit/redraw.ts').catch(() => undefined);

export const liveDesk = (shell: DeskShell, { title, back, root, hooks, texts, review, news = 'drawn' }: Desk) => {
  const typing = rememberedTyping(shell, { asks: 'here', ...(review && { review }) });
  let success: { member: string; message: string; path?: string } = { member: '', message: '' };
  /** The page that was read last; it has no view when that failed. */
  let read: { page: DeskPage<unknown>; view?: unknown } | undefined;
  let live: LivePage<unknown> | undefined;
  const { newer, down, take } = texts;

  const framed = (content: Value): Markup => html`
    ${statusLine(success.member === shell.userId() && success.message, { attributes: hooks.success })}
    ${liveLine(hooks.live)}
    ${content}`;

  const notice = (message: string, page: DeskPage<unknown>, view?: unknown): Markup =>
    html`${deskHead({ title, back: page.back?.(view) ?? back })}${note('error', message)}`;

  const follow = (section: HTMLElement, page: DeskPage<unknown>, shown: unknown, every: number) =>
    livePage<unknown>(section, {
      every,
      shown,
      news,
      texts: { newer, down, ended: notice(texts.ended, page, shown), ...(take && { take }) },
      load: page.load,
      ...(page.ends && { ends: page.ends }),
      ended() {
        // The one above the page, where its ways back were gathered, is enough.
        for (const back of section.querySelectorAll('.kx-back'))
          if (document.querySelector(`.kx-section-menu [href="${back.getAttribute('href')}"]`)) back.remove();
      },
      compare: (view) => (view && page.compare ? page.compare(view) : view),
      rights: (view) => (view && page.rights ? page.rights(view) : []),
      // The selector of sections keeps the focus after a choice; nobody is writing in it.
      edited: () => [...section.querySelectorAll('form')].some(isBeingEdited),
      async draw(view) {
        const inPlace = await redrawing();
        if (!shown || !inPlace) return shell.render({ again: 'read' });
        await page.beside?.(view);
        if (success.path) success.message = '';
        return inPlace.redraw(section, framed(page.draw(view)));
      },
    });

  return {
    async page<View>(visit: Visit, page: DeskPage<View>): Promise<Markup> {
      const { view, failure } = await visit.fresh<{ view?: View; failure?: unknown }>(
        page
          .load()
          .then(async (view) => {
            await page.beside?.(view);
            return { view };
          })
          .catch((failure) => ({ failure })),
      );
      const status = statusOf(failure) ?? 0;
      if (success.path && success.path !== pathOf(visit.hash)) success.message = '';
      // The router keeps the page that stands, or asks who is signed in now.
      if (!view && (status === 401 || (visit.options.again && ![403, 404].includes(status)))) throw failure;
      read = { page: page as DeskPage<unknown>, view };
      const retry = button(texts.retry ?? 'Try again', {
        kind: 'primary',
        action: 'page-retry',
        attributes: hooks.retry,
      });
      const content = view ? page.draw(view) : [notice(messageOf(failure), page as DeskPage<unknown>), actions(retry)];
      return workSpace(framed(content), { className: 'live-desk', attributes: hooks.root });
    },

    /** Answers the desk's section, when the page is one of its own. */
    mount(container: HTMLElement): HTMLElement | undefined {
      const section = container.querySelector<HTMLElement>(`[${root}]`);
      if (!section || !read) return undefined;
      const { page, view } = read;
      typing.follow(section);
      if (page.every && (view || page.triesAgain !== false)) {
        live = follow(section, page, view, page.every);
        void redrawing();
      }
      return section;
    },

    stop(): void {
      live?.stop();
      live = undefined;
    },

    /** The view that the page shows. */
    view: <View>() => (live?.record ?? read?.view) as View,

    /** Draws the newest view in place. */
    renew: async (): Promise<void> => live?.take(),

    /** Says that a write succeeded, until the next one does, and draws what it changed. */
    async saved(message: string): Promise<void> {
      success = { member: shell.userId(), message };
      if (!(await drawAfterWrite(shell))) return;
      const line = `[${root}] > .status-line`;
      // They may have gone on to another page meanwhile.
      if (document.querySelector(line)) sayIfOutOfSight(shell, line);
      else shell.toast(message);
    },

    /** Keeps a message for the next page that is drawn; one about the record at `path` goes with that page, and once it changes. */
    say(message: string, path = ''): void {
      success = { member: shell.userId(), message, path };
    },

    /** Goes to the list that a search form asks for. */
    search(form: HTMLFormElement, address: string, query: URLSearchParams): void {
      for (const [name, value] of new FormData(form)) query.set(name, String(value).trim());
      forgetTyping(form);
      shell.go(`${address}?${query}`);
    },
  };
};
