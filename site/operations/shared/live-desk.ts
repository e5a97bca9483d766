/**
 * Shared by the Lead Desk and the roles and booking workspaces: loads the view for an address, polls and redraws it in
 * place, restores typing, and keeps the last success message.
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
  /** Loads data that is drawn with the view but not polled. Runs before each drawing. */
  beside?(view: View): Promise<void>;
  draw(view: View): Value;
  /** Milliseconds between polls; without it the page is read once. */
  every?: number;
  /** Whether a page that could not be loaded is polled until it can be. The default is true. */
  triesAgain?: boolean;
  compare?(view: View): unknown;
  rights?(view: View): string[];
  /** Whether a failed poll closes the page. By default a refusal does. */
  ends?(failure: unknown): boolean;
  /** The link on a page that can no longer be read. The default is the desk's own way back. */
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
  /** A newer view is `drawn` unless somebody is typing, or always `offered`. */
  news?: 'drawn' | 'offered';
}

/** The names of the rights that are set in a view. */
export const granted = ({ rights = {} }: { rights?: object }): string[] =>
  Object.entries(rights).flatMap(([right, holds]) => (holds ? right : []));

/** The first drawing does not need this code. If it does not load, the router draws newer views. */
const redrawing = () => import('../../kit/redraw.ts').catch(() => undefined);

export const liveDesk = (shell: DeskShell, { title, back, root, hooks, texts, review, news = 'drawn' }: Desk) => {
  const typing = rememberedTyping(shell, { asks: 'here', ...(review && { review }) });
  let success: { member: string; message: string; path?: string } = { member: '', message: '' };
  /** The page that was last loaded. Without a `view`, loading failed. */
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
        // If the ways back were gathered above the page, leave out the page's own.
        for (const back of section.querySelectorAll('.kx-back'))
          if (document.querySelector(`.kx-section-menu [href="${back.getAttribute('href')}"]`)) back.remove();
      },
      compare: (view) => (view && page.compare ? page.compare(view) : view),
      rights: (view) => (view && page.rights ? page.rights(view) : []),
      // The section menu keeps the focus after a choice, but that is not typing.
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
      // The router keeps the current page, or asks the member to sign in.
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

    /** Returns the desk's section, if the page is one of its own. */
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

    /** Shows that a write succeeded, until the next one does, and redraws what it changed. */
    async saved(message: string): Promise<void> {
      success = { member: shell.userId(), message };
      if (!(await drawAfterWrite(shell))) return;
      const line = `[${root}] > .status-line`;
      // The member may have opened another page in the meantime.
      if (document.querySelector(line)) sayIfOutOfSight(shell, line);
      else shell.toast(message);
    },

    /**
     * Keeps a message for the next page that is drawn. A message about the record at `path` disappears with that page,
     * and when the record changes.
     */
    say(message: string, path = ''): void {
      success = { member: shell.userId(), message, path };
    },

    /** Opens the list for a search form. */
    search(form: HTMLFormElement, address: string, query: URLSearchParams): void {
      for (const [name, value] of new FormData(form)) query.set(name, String(value).trim());
      forgetTyping(form);
      shell.go(`${address}?${query}`);
    },
  };
};
