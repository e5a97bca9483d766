/**
 * Shows a preview of a write on the page, and has it confirmed. A screen describes what its forms send and what the
 * preview shows; it gets one form row for its room, and needs no listener. The review opens under the form and takes
 * the focus. Typing, a newer record or a conflict closes it, so that people only ever confirm what they see.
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
  /** May contain fields that are only needed for the confirmation, like a password. `more` reads them. */
  body?: Value;
  warnings?: readonly Value[];
  /** The label of a checkbox that must be ticked first. */
  tick?: string;
  /** The name of that checkbox when it is not `confirm`, and the message while it is not ticked. */
  unticked?: { name: string; message: string };
  /** The label of the confirming button. */
  confirm: string;
  /** Nothing can be confirmed. */
  blocked?: boolean;
  /** The write cannot be undone. */
  danger?: boolean;
}

export interface ReviewPageSettings<Input, Preview, Answer> extends TwoSteps<Input, Preview, Answer> {
  /**
   * Reads the values that a form sends; `data` includes the pressed button. An error thrown here is shown in the form's
   * error line. Without this function, all fields are sent as texts.
   */
  input?(form: HTMLFormElement, data: FormData): Input;
  panel(preview: Preview, input: Input): ReviewPanel;
  more?(data: FormData): Partial<Input>;
  texts: {
    /**
     * Follows the server's message: `refused` when there is no preview, `failed` when the write could not be carried
     * out.
     */
    refused: string;
    failed: string;
    done?: string | ((answer: Answer, input: Input) => string);
    cancel?: string;
  };
  listedIn?: FormHandlers<unknown>['listedIn'];
  /** The write changes the session or the catalogue. */
  session?: boolean;
  /** Runs instead of drawing the page again, as to go to another page or to save a file. */
  done?(answer: Answer, input: Input): unknown;
  /** Runs after "Keep editing". */
  cancelled?(input: Input): void;
  /** Where the review opens, when that is not right under its form. */
  place?(source: HTMLElement): Element | null;
  /** Attributes by which the screen finds these parts. */
  hooks?: Partial<Record<'panel' | 'tick' | 'confirm' | 'cancel', Markup>>;
}

/** Nothing has the focus, or only something that is scrolled out of view. */
const isLost = (focused: Element | null): boolean => {
  if (!focused || focused === document.body) return true;
  const { top, bottom } = focused.getBoundingClientRect();
  return bottom < 0 || top > innerHeight;
};

/** The name under which previews and confirmations are sent, so that they do not count as tries of the form itself. */
const senderOf = (source: HTMLElement): string =>
  `review ${source instanceof HTMLFormElement ? formKey(source) : JSON.stringify(source.dataset)}`;

const redrawnMessage = 'This page was updated in the meantime. Preview this again.';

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
  /** `more` holds the fields of the review itself. */
  type Looked = { input: Input; more?: Partial<Input> | undefined };
  type Done = { answer: Answer; input: Input };
  type Refused = { message: string; failure?: unknown };

  const { texts, hooks = {}, input = (_, data) => Object.fromEntries(data) as Input } = settings;
  /** The review that is open or being loaded. */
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
  /** Waits for a step and returns its result, or `undefined` when the review was closed meanwhile. */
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
  /**
   * Moves the focus to the button that opens the preview, or to the last field when there is no such button any more.
   */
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
    // A button that is still disabled gets the focus back once it is enabled.
    if (document.activeElement === document.body && !form.querySelector('[aria-busy="true"]')) backTo(form);
    // In a long dialog, the line may be below the visible part or under the buttons.
    line.scrollIntoView({ block: 'nearest', behavior: 'instant' });
    stayAboveBars(line);
  };

  /** After a conflict, a live page offers the newest record in its line. Any other page is drawn again. */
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
   * The review stays on the page, disabled, until the page shows the result, as the form alone would look as if nothing
   * had happened. The focus moves to the form's preview button first, since the review's own button is about to go.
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

  /** While a preview is open, only its confirming button looks primary. */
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
    // A tall review would otherwise be scrolled to its middle.
    if (panel.offsetHeight > innerHeight / 2) panel.scrollIntoView({ block: 'start', behavior: 'instant' });
  };

  /** Opens the review of a write that a button starts. */
  const preview = async (source: HTMLElement, input: Input): Promise<void> => {
    if (confirming) return;
    // Closes any other review, as a page shows one at a time.
    document.dispatchEvent(new CustomEvent('kx-review-opened'));
    const listening = new AbortController();
    const { signal } = listening;
    open = { source, pressed: document.activeElement, input, listening };
    // Typing in a dialog over the page, as to sign in again, does not change what is being reviewed.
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
    /** Closes the review when its input has changed without typing, as by a selection. */
    drop: close,
    /** The page is left or drawn again. If it was only drawn again, people are asked to open the preview anew. */
    stop(): void {
      const source = confirming ? undefined : open?.source;
      close();
      queueMicrotask(() => {
        if (source instanceof HTMLFormElement && isStillThere(source)) sayAt(source, redrawnMessage);
      });
    },
  };
};
