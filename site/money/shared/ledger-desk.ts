/**
 * The common code of Pay & finance and Closeout: pages with many small forms, about records that several people change.
 * A page declares its markup, the record to poll, and the request of each form. Typing is kept when the page is left, a
 * newer record is only announced, and important writes are previewed and then confirmed.
 */
import { messageOf, statusOf } from '../../kit/answers.ts';
import { drawAfterWrite, sayIfOutOfSight } from '../../kit/forms/after-write.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { type ListedIn, sendForm, sending } from '../../kit/forms/form-sender.ts';
import { entriesOf } from '../../kit/forms/path-form.ts';
import { rememberedTyping } from '../../kit/forms/remembered-typing.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { actions, button, note } from '../../kit/parts.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { liveLine, livePage } from '../../kit/sync/live-page.ts';
import { type ReviewPanel, reviewPage } from '../../kit/sync/review-page.ts';
import type { LedgerFrame, LedgerHead } from './ledger-parts.ts';

type Answer = Record<string, unknown>;

export interface LedgerWrite {
  path: string;
  action: string;
  /** Added to the form's fields, which are sent as texts: lists and checkboxes. */
  body?: object;
  /** Makes it a write with a preview. This is the name of the previewed action, usually the same as `action`. */
  intent?: string;
  /** Replaces the single POST of a write without a preview. */
  send?(requestId: string): Promise<unknown>;
  /** Replaces the desk's default success message. */
  message?: string;
  /** Gets the server's answer. If it returns an address, that page is opened instead of redrawing this one. */
  done?(answer: Answer): string | undefined;
}

/** The request of a form, or the address that it opens. An error thrown here is shown in the form. */
export type LedgerForm = (
  entries: Record<string, string>,
  data: FormData,
  form: HTMLFormElement,
) => LedgerWrite | string;

export interface LedgerPage<Preview, Watched = never> {
  /** Made with `frame`, or any element that carries the desk's `data-…-workspace` marker. */
  markup: Markup;
  /** By the kind passed to `form`. */
  forms?: Record<string, LedgerForm>;
  /** Polled every four seconds. When the token changes, the page shows a note. */
  watch?: { path: string; shown: Watched; token(record: Watched): unknown };
  /** As in other form rows. */
  listedIn?: ListedIn;
  /** The contents of a preview, above the confirming checkbox. */
  preview?(preview: Preview): Pick<ReviewPanel, 'title' | 'body'>;
  /** Runs before typing is restored. Restored fields send a bubbling `kx-typing-restored`. */
  mount?(section: HTMLElement): void;
}

export interface LedgerSettings {
  frame: LedgerFrame;
  texts: {
    /** The title of a page that could not be loaded. */
    failed: string;
    saved: string;
    recorded: string;
    changed: string;
    /** The label of the button below a form after a conflict. */
    review: string;
    tick: string;
    unticked: string;
  };
}

interface Looked<Preview> {
  write: LedgerWrite;
  body: object;
  page: Pick<LedgerPage<Preview>, 'preview'>;
  /** The address from which it was sent. */
  hash: string;
}

/**
 * The desk handles the forms of its pages itself, so its room has no form row. A route's `draw` is `desk.page(visit,
 * showPage(id))`, its `failed` is `desk.failed`, and the screen has the desk's `mount` and `stop`.
 *
 *     const showPage = async (id: string) => ({
 *       markup: desk.frame({ title }, frame.form('export', reasonField, 'Preview private export')),
 *       watch: { path, shown: view, token: ({ basis }) => basis },
 *       forms: { export: () => ({ path: `${path}/export`, action: 'download', intent: 'export' }) },
 *       preview: (preview) => ({ title: 'Confirm exact action', body: factsOf(preview) }),
 *     });
 */
export const createLedgerDesk = <Preview extends { signature: string }>(
  shell: Pick<ScreenHelpers, 'api' | 'render' | 'toast' | 'go' | 'userId'>,
  { frame: { marker, hook, draw }, texts }: LedgerSettings,
) => {
  const { api } = shell;
  const typing = rememberedTyping(shell, { review: texts.review });
  const savedLine = '[data-ledger-saved]';
  /** Shown on every page of the desk until the member types again. */
  let success: { member: string; words: string } | undefined;
  let drawn: LedgerPage<Preview, unknown> | undefined;
  let live: { stop(): void } | undefined;

  const finish = async (write: LedgerWrite, answer: unknown, hash: string, usual: string): Promise<void> => {
    const words = write.message ?? usual;
    const next = write.done?.((answer ?? {}) as Answer);
    // If the member has opened another page in the meantime, only show a toast.
    if (location.hash !== hash) return shell.toast(words);
    success = { member: shell.userId(), words };
    if (next) shell.go(next);
    else if (await drawAfterWrite(shell)) sayIfOutOfSight(shell, savedLine);
  };

  /** All forms wait for a write and the redraw after it, as they may contain the revision that it changes. */
  const alone = <Result>(work: () => Promise<Result>): Promise<Result> =>
    whileDisabled([...document.querySelectorAll<HTMLButtonElement>(`[${marker}] [type=submit]`)], work);

  const review = reviewPage<Looked<Preview>, Preview>(shell, {
    preview: ({ write: { path, intent }, body }) => api<Preview>(path, 'POST', { ...body, intent, action: 'preview' }),
    apply: ({ write: { path, intent, action }, body }, { signature }, requestId) =>
      alone(() => api(path, 'POST', { ...body, intent, action, preview: signature, confirm: true, requestId })),
    panel: (preview, { write, page }) => ({
      ...(page.preview?.(preview) ?? { title: 'Confirm' }),
      tick: texts.tick,
      unticked: { name: 'confirm', message: texts.unticked },
      confirm: `Confirm ${spaced(write.intent ?? '')}`,
    }),
    texts: { refused: '', failed: '' },
    done: (answer, { write, hash }) => alone(() => finish(write, answer, hash, texts.recorded)),
    hooks: { panel: html`data-${hook}-preview`, tick: html`data-${hook}-confirm`, confirm: html`data-${hook}-final` },
  });

  const submit = (page: LedgerPage<Preview, unknown>, form: HTMLFormElement, kind: string): Promise<boolean> => {
    const { hash } = location;
    let isStored = false;
    const row = sending({
      onConflict: 'kept',
      listedIn: () => page.listedIn,
      async send(_: HTMLFormElement, data: FormData, requestId: string) {
        const entries = entriesOf(data);
        const write = page.forms?.[kind]?.(entries, data, form);
        if (write === undefined) throw new Error('This form cannot be sent from here.');
        if (typeof write === 'string') return void shell.go(write);
        const body = { ...entries, ...write.body };
        if (write.intent) return void (await review.preview(form, { write, body, page, hash }));
        const { path, action } = write;
        const answer = await (write.send?.(requestId) ?? api(path, 'POST', { ...body, action, requestId }));
        isStored = true;
        return { write, answer };
      },
      saved: (sent) => sent && finish(sent.write, sent.answer, hash, texts.saved),
      get staysUnsaved() {
        return !isStored;
      },
    });
    return sendForm(form, row, shell);
  };

  const stop = (): void => {
    live?.stop();
    review.stop();
  };

  const frame = (head: LedgerHead, body: Value): Markup => {
    const words = success?.member === shell.userId() && success.words;
    const saved = words && note('saved', words, { attributes: html`data-ledger-saved` });
    return draw(head, [saved, liveLine(html`data-${hook}-live`)], body);
  };

  return {
    /** A page of the desk: its heading, the lines for success and news, and the body. */
    frame,
    /** For a route's `draw`. */
    async page<Watched>({ fresh }: Pick<Visit, 'fresh'>, read: Promise<LedgerPage<Preview, Watched>>): Promise<Markup> {
      const page = await fresh(read);
      drawn = page;
      return page.markup;
    },
    /** For a route's `failed`. */
    failed(failure: unknown): Markup {
      // The router handles an expired session.
      if (statusOf(failure) === 401) throw failure;
      drawn = undefined;
      const retry = button('Retry', { kind: 'primary', action: 'page-retry', attributes: html`data-${hook}-retry` });
      // Include the success message: the last write was saved, even though the page did not load.
      return frame({ title: texts.failed }, [note('error', messageOf(failure)), actions(retry)]);
    },
    mount(root: HTMLElement): void {
      stop();
      const page = drawn;
      const section = root.querySelector<HTMLElement>(`[${marker}]`);
      if (!page || !section) return;
      section.addEventListener('submit', (event) => {
        const form = event.target as HTMLFormElement;
        const kind = form.getAttribute(`data-${hook}-action`);
        // The section may contain forms of other rooms.
        if (kind === null) return;
        event.preventDefault();
        event.stopPropagation();
        void alone(() => submit(page, form, kind));
      });
      section.addEventListener('input', () => {
        success = undefined;
        section.querySelector(savedLine)?.remove();
      });
      page.mount?.(section);
      typing.follow(section);
      const { watch } = page;
      if (watch)
        live = livePage(section, {
          every: 4000,
          shown: watch.shown,
          load: () => api(watch.path),
          compare: watch.token,
          draw: () => shell.render({ again: 'read' }),
          texts: { newer: texts.changed, down: '' },
          ended: () => shell.render(),
        });
    },
    stop,
  };
};

export type LedgerDesk<Preview extends { signature: string }> = ReturnType<typeof createLedgerDesk<Preview>>;
