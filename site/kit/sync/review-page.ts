/**
 * Preview and confirm on a page. A screen says what its forms send and what a preview shows; it gets one form row for
 * its room, and writes no listener. The review opens under the form and takes the focus; any typing, a newer record or
 * a conflict closes it, so that only what is seen can be confirmed.
 */
import { statusOf } from '../answers.ts';
import { drawAfterWrite, type Redrawing, unrefreshedMessage } from '../forms/after-write.ts';
import { whileDisabled } from '../forms/disabling.ts';
import { errorLine, type FormHandlers, leadToList, type Sending } from '../forms/form-sender.ts';
import { formKey, isStillThere, presentForm } from '../forms/form-values.ts';
import { forgetTyping, formSaved } from '../forms/typing.ts';
import { built, html, type Markup, type Value } from '../markup.ts';
import { stayAboveBars } from '../page/clear-of-bars.ts';
import { unfold } from '../page/folds.ts';
import { type Change, reviewPanel } from '../parts.ts';
import { isHeldBack } from './request-ids.ts';
import { type Review, reviewedWrite, type TwoSteps } from './reviewed-write.ts';
import { tellOfRefusal } from './writes.ts';

export interface ReviewPanel {
  title: string;
  changes?: readonly Change[];
  /** May hold fields that are asked for only now, as a password; `more` reads them. */
  body?: Value;
  warnings?: readonly Value[];
  /** The words of a box that must be ticked first. */
  tick?: string;
  /** That box's name where it is not `confirm`, and what the review says while it is not ticked. */
  unticked?: { name: string; message: string };
  /** The words of the confirming button. */
  confirm: string;
  /** There is nothing that could be confirmed. */
  blocked?: boolean;
  /** What is confirmed cannot be undone. */
  danger?: boolean;
}

export interface ReviewPageSettings<Input, Preview, Answer> extends TwoSteps<Input, Preview, Answer> {
  /**
   * What a form sends; `data` holds the pressed button too. What this raises stands in the form's error line. Without
   * it the form's entries go as texts.
   */
  input?(form: HTMLFormElement, data: FormData): Input;
  panel(preview: Preview, input: Input): ReviewPanel;
  more?(data: FormData): Partial<Input>;
  texts: {
    /** Said after the server's message, when there is no preview and when it could not be carried out. */
    refused: string;
    failed: string;
    done?: string | ((answer: Answer, input: Input) => string);
    cancel?: string;
  };
  listedIn?: FormHandlers<unknown>['listedIn'];
  /** The write changes the session or the catalogue. */
  session?: boolean;
  /** In place of drawing the page again: going on to another, saving a file. */
  done?(answer: Answer, input: Input): unknown;
  /** After "Keep editing". */
  cancelled?(input: Input): void;
  /** Where the review opens, when not right under its form. */
  place?(source: HTMLElement): Element | null;
  /** The screen's own markers. */
  hooks?: Partial<Record<'panel' | 'tick' | 'confirm' | 'cancel', Markup>>;
}

/** Nobody has the focus, or something does that the page has scrolled away from. */
const isLost = (focused: Element | null): boolean => {
  if (!focused || focused === document.body) return true;
  const { top, bottom } = focused.getBoundingClientRect();
  return bottom < 0 || top > innerHeight;
};

/** Apart from the form itself, which only asks for the preview, and is answered each time. */
const senderOf = (source: HTMLElement): string =>
  `review ${source instanceof HTMLFormElement ? formKey(source) : JSON.stringify(source.dataset)}`;

const redrawnMessage = 'This page was updated meanwhile. Preview this again.';

/**
 * Made once for a screen. Its `form` is the room's form row, and `preview(button, input)` serves a button.
 *
 *     const review = reviewPage<Decision, DecisionPreview>(shell, {
 *       ...signed(api, ({ id }) => path`/admin/cases/${id}`, ({ intent }) => intent),
 *       input: (_, data) => ({ ...textsOf(data, 'id', 'intent', 'reason'), version: live.record.version }),
 *       panel: ({ effect }) => ({ title: 'Confirm the exact action', body: effect, confirm: 'Confirm' }),
 *       texts: { refused: ' Your text is retained.', failed: ' Nothing was saved.', done: 'Case action recorded.' },
 *     });
 */
export const reviewPage = <Input extends object, Preview, Answer = unknown>(
  shell: Redrawing,
  settings: ReviewPageSettings<Input, Preview, Answer>,
) => {
  /** `more` comes with the confirmation. */
  type Looked = { input: Input; more?: Partial<Input> | undefined };
  type Done = { answer: Answer; input: Input };
  type Refused = { message: string; failure?: unknown };

  const { texts, hooks = {}, input = (_, data) => Object.fromEntries(data) as Input } = settings;
  /** What is looked at, from the moment it is asked for. */
  let open:
    | {
        source: HTMLElement;
        pressed: Element | null;
        input: Input;
        listening: AbortController;
        panel?: HTMLFormElement;
      }
    | undefined;
  let outcome: Review<Preview, Done> | undefined;
  let confirming = false;

  const write = reviewedWrite<Looked, Preview, Done>({
    preview: ({ input }) => settings.preview(input),
    async apply({ input, more }, preview, requestId) {
      return { answer: await settings.apply({ ...input, ...more }, preview, requestId), input };
    },
    texts,
    show(review) {
      outcome = review;
    },
  });
  /** How a step ended; nothing when nobody waits for it any more. */
  const outcomeOf = async (step: Promise<void>) => {
    await step;
    const review = outcome;
    outcome = undefined;
    return review;
  };

  const close = (): void => {
    write.drop();
    open?.listening.abort();
    open?.panel?.remove();
    open = undefined;
  };

  const present = (source: HTMLElement) => (source instanceof HTMLFormElement ? presentForm(source) : source);
  /** To the button that previews, or to the last field of a form that has nothing to preview any more. */
  const backTo = (source: HTMLElement, pressed?: Element | null, how?: FocusOptions): void => {
    const usable = [...present(source).querySelectorAll<HTMLElement>('button, input, select, textarea')].filter(
      (control) => !control.matches(':disabled') && control.checkVisibility(),
    );
    const previews = usable.filter((control) => control.matches('button:not([type=button])'));
    (previews.find((button) => button === pressed) ?? previews[0] ?? usable.at(-1) ?? source).focus(how);
  };

  const sayAt = (source: HTMLElement, message: string): void => {
    const form = present(source);
    if (!(form instanceof HTMLFormElement && form.isConnected) || form.closest('dialog:not([open])'))
      return void shell.toast(message);
    unfold(form);
    const line = errorLine(form);
    line.textContent = message;
    // A button that is still held has the focus again once it is free.
    if (document.activeElement === document.body && !form.querySelector('[aria-busy="true"]')) backTo(form);
    // In a long dialog the line stands below what is seen, or under the buttons.
    line.scrollIntoView({ block: 'nearest', behavior: 'instant' });
    stayAboveBars(line);
  };

  /** On a live page its line offers the newest record after a conflict; any other page is drawn again. */
  const sayAtSource = async (
    source: HTMLElement,
    { message, failure }: Refused,
    wasConfirmed = false,
  ): Promise<void> => {
    const standing = present(source);
    const isOffered = standing.isConnected && !isHeldBack(failure) && tellOfRefusal(standing, failure, wasConfirmed);
    if (standing.isConnected && !isOffered && statusOf(failure) === 409)
      await shell.render({ again: 'saved' }).catch(() => {});
    sayAt(source, message);
    const form = present(source);
    if (form instanceof HTMLFormElement) leadToList(form, failure, settings.listedIn);
  };

  const returnFocus = (source: HTMLElement): void => {
    if (isLost(document.activeElement) && present(source).isConnected) backTo(source);
  };

  const finish = async ({ answer, input }: Done, source: HTMLElement): Promise<void> => {
    formSaved(present(source));
    const message = typeof texts.done === 'function' ? texts.done(answer, input) : (texts.done ?? '');
    if (!settings.done) await drawAfterWrite(shell, { message, session: settings.session ?? false });
    else {
      if (message) shell.toast(message);
      await (async () => settings.done?.(answer, input))().catch(() => shell.toast(unrefreshedMessage));
    }
    returnFocus(source);
  };

  const heldWith = (panel: HTMLFormElement, source: HTMLElement) => [
    ...panel.querySelectorAll('button'),
    ...(source instanceof HTMLFormElement ? [source] : []),
  ];

  /**
   * The review stands, held, until the page shows what was done: its form alone looks as if nothing had been. Its button
   * goes with it, so the page is told to go on at the one that asked for the preview.
   */
  const finishUnder = async (panel: HTMLFormElement, done: Done, source: HTMLElement): Promise<void> => {
    const listening = open?.listening;
    open = undefined;
    forgetTyping(panel);
    if (present(source).isConnected) backTo(source, null, { preventScroll: true });
    await whileDisabled(heldWith(panel, source), () => finish(done, source));
    listening?.abort();
    panel.remove();
    returnFocus(source);
  };

  const confirm = async (panel: HTMLFormElement): Promise<void> => {
    if (!open || confirming) return;
    const { source } = open;
    const more = settings.more?.(new FormData(panel));
    const line = panel.querySelector('.form-error') as Element;
    line.textContent = '';
    confirming = true;
    const review = await whileDisabled(heldWith(panel, source), () => outcomeOf(write.confirm({ more })));
    confirming = false;
    if (review?.at === 'preview' && panel.isConnected) {
      for (const field of panel.querySelectorAll<HTMLInputElement>('[type=password]')) field.value = '';
      line.textContent = review.message;
      tellOfRefusal(panel, review.failure, true);
      return;
    }
    if (review?.at === 'done') return finishUnder(panel, review.answer, source);
    close();
    if (document.activeElement === document.body && present(source).isConnected) backTo(source);
    if (review) await sayAtSource(source, review, true);
  };

  const panelOf = ({ tick, unticked, confirm: words, blocked, danger, body, ...shown }: ReviewPanel): HTMLFormElement =>
    built(
      html`<form data-review data-key="review" tabindex="-1" aria-label="${shown.title}" ${unticked && html`novalidate`} ${hooks.panel}>${reviewPanel(
        {
          ...shown,
          body: html`${body}${tick && html`<label class="checkbox-line"><input type="checkbox" name="${unticked?.name ?? 'confirm'}" data-consent required ${hooks.tick}>${tick}</label>`}
        <p class="form-error" role="alert"></p>`,
          actions: html`<button class="pill ${danger ? 'danger' : 'primary'}" ${blocked && html`disabled`} ${hooks.confirm}>${words}</button>
        <button type="button" class="pill" data-review-cancel ${hooks.cancel}>${texts.cancel ?? 'Keep editing'}</button>`,
        },
      )}</form>`,
    ).firstElementChild as HTMLFormElement;

  /** While a preview is open only its confirmation is strong, not what was pressed for it. */
  const quieten = (source: HTMLElement, until: AbortSignal): void => {
    for (const strong of [source, ...source.querySelectorAll('.primary')]) {
      if (!strong.classList.contains('primary')) continue;
      strong.classList.remove('primary');
      until.addEventListener('abort', () => strong.classList.add('primary'));
    }
  };

  const showPanel = (preview: Preview): void => {
    if (!open) return;
    const { input, pressed } = open;
    const source = present(open.source);
    if (!source.isConnected) return void close();
    const shown = settings.panel(preview, input);
    const panel = panelOf(shown);
    open.panel = panel;
    const place = settings.place?.(source);
    if (place) place.append(panel);
    else (source.closest('form') ?? source.closest('.actions') ?? source).after(panel);
    quieten(source, open.listening.signal);
    panel.addEventListener('submit', (event) => {
      event.preventDefault();
      event.stopPropagation();
      const { unticked } = shown;
      if (!unticked || new FormData(panel).has(unticked.name)) return void confirm(panel);
      (panel.querySelector('.form-error') as Element).textContent = unticked.message;
      panel.querySelector<HTMLElement>(`[name="${unticked.name}"]`)?.focus();
    });
    panel.querySelector('[data-review-cancel]')?.addEventListener('click', () => {
      close();
      backTo(source, pressed);
      settings.cancelled?.(input);
    });
    unfold(panel);
    panel.focus();
    // One that is longer than the screen would be looked at in its middle.
    if (panel.offsetHeight > innerHeight / 2) panel.scrollIntoView({ block: 'start', behavior: 'instant' });
  };

  /** Opens the review of a write that a button asks for. */
  const preview = async (source: HTMLElement, input: Input): Promise<void> => {
    if (confirming) return;
    // One review at a time on a page, whichever screen's it is.
    document.dispatchEvent(new CustomEvent('kx-review-opened'));
    const listening = new AbortController();
    const { signal } = listening;
    open = { source, pressed: document.activeElement, input, listening };
    // What is typed in a dialog over the page, as to sign in again, changes nothing of what was looked at.
    const around = source.closest<HTMLElement>('dialog, main') ?? document.body;
    around.addEventListener('input', ({ target }) => open?.panel?.contains(target as Node) || close(), { signal });
    for (const type of ['kx-record-renewed', 'kx-review-opened']) document.addEventListener(type, close, { signal });
    const held = source instanceof HTMLFormElement || source instanceof HTMLButtonElement ? [source] : [];
    const review = await whileDisabled(held, () => outcomeOf(write.preview({ input }, senderOf(source))));
    if (review?.at === 'preview') showPanel(review.preview);
    else if (review?.at === 'input') {
      close();
      await sayAtSource(source, review);
    }
  };

  return {
    form: { staysUnsaved: true, send: (form, data) => preview(form, input(form, data)) } satisfies Sending<unknown>,
    preview,
    /** What was looked at no longer counts: a selection changed without typing. */
    drop: close,
    /** The page is left, or only drawn again: then whoever waited for the review, or read it, is told to ask anew. */
    stop(): void {
      const source = confirming ? undefined : open?.source;
      close();
      queueMicrotask(() => {
        if (source instanceof HTMLFormElement && isStillThere(source)) sayAt(source, redrawnMessage);
      });
    },
  };
};
