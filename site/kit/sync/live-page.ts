/**
 * Keeps a record on a page up to date: the line that shows its state, and what happens to the page when access ends.
 */
import { messageOf, statusOf } from '../answers.ts';
import { whileDisabled } from '../forms/disabling.ts';
import { controlsOf, formsByKey, presentForm } from '../forms/form-values.ts';
import { forgetTyping, hasTyping, isChanged, type KeptTyping, keepTyping } from '../forms/typing.ts';
import { fill, html, type Markup, nothing } from '../markup.ts';
import { unfold } from '../page/folds.ts';
import { type NoteKind, note, statusLine } from '../parts.ts';
import { pathOf } from '../return-links.ts';
import { type Living, liveRecord, type Standing } from './live-record.ts';

const usualTexts = {
  current: '',
  newer: 'Updates are ready. Your input stays here.',
  /** After a write that was refused because the record had changed. `newer` is used when this is empty. */
  outdated: '',
  /** The same after a confirmation. `outdated` is used when this is empty. */
  outdatedPreview: '',
  /**
   * The label of a button beside these two texts that first looks for a newer record. When it is empty, the button is
   * `take`.
   */
  recheck: '',
  take: 'Review latest',
  taken: '',
  /** With an empty text, nothing is shown. */
  down: ((message) => `Live updates unavailable. Your input stays here. ${message}`) as
    | string
    | ((message: string, failure: unknown) => string),
  /** The label of the button beside `down`. When it is empty, there is no button. */
  retry: '',
  ended: 'This is no longer available to your account.' as string | Markup,
  /** When access ended during a write or a confirmation. `ended` is used when these are empty. */
  endedByWrite: '' as string | Markup,
  endedByConfirmation: '' as string | Markup,
};

export interface LivePageSettings<Record> extends Living<Record> {
  texts?: Partial<typeof usualTexts>;
  /** Shown under `taken`: what the reader may want to look at in the new record. */
  latest?(record: Record): Markup;
  /** While this returns a text, the text is shown and the newest record is not taken. */
  withheld?(): string;
  /** Whether somebody is typing. Needed when some fields of the page do not count. */
  edited?(): boolean;
  /** Called when access has ended and the page says so. */
  ended?(): unknown;
}

/** Whether somebody is typing in `root` or has left something unsaved there. `root` may be a form itself. */
export const isBeingEdited = (root: Element): boolean => {
  const focused = document.activeElement;
  const writing =
    focused instanceof HTMLElement &&
    root.contains(focused) &&
    (focused.isContentEditable ||
      focused.matches('textarea, select, input:not([type=checkbox], [type=radio], [type=button], [type=submit])'));
  return writing || [...formsByKey(root).values()].some(hasTyping);
};

/**
 * What people were typing when their session ran out, by member and page. The same member gets it back after signing
 * in; for another member, the whole site loads again.
 */
const setAside = new Map<string, { typing: KeptTyping; forms: HTMLFormElement[] }>();
addEventListener('beforeunload', (event) => setAside.size && event.preventDefault());

const placeOf = (root: Element): string =>
  `${root.closest<HTMLElement>('main')?.dataset.workspaceActor} ${pathOf(location.hash)}`;

const takeUpAgain = async (root: Element): Promise<void> => {
  const place = placeOf(root);
  const kept = setAside.get(place);
  if (!kept) return;
  setAside.delete(place);
  kept.typing.restore(root);
  // Opens the folds that hold unsaved typing.
  for (const control of controlsOf(root)) if (isChanged(control)) unfold(control);
  const { offerUnplaced } = await import('../forms/unplaced-typing.ts');
  offerUnplaced(kept.forms);
};

/**
 * Keeps the visible part of the page in place. An empty line takes no space, and not every browser makes up for the
 * jump when something appears above.
 */
const holdStill = (below: Element | null, change: () => void): void => {
  const top = below?.getBoundingClientRect().top ?? 0;
  change();
  if (top < 0 && below) scrollBy({ top: below.getBoundingClientRect().top - top, behavior: 'instant' });
};

/** Puts the line at this place of the page. */
export const liveLine = (attributes?: Markup): Markup =>
  html`<div data-live-line data-keep="live" aria-live="polite" tabindex="-1" ${attributes}></div>`;

/**
 * Keeps the record that `root` shows up to date, until `root` leaves the page or `stop` is called. A `reviewPage` on
 * the same page uses it without being told: after a conflict the line offers the newest record, and after a refused
 * write it checks whether access has ended.
 *
 *     // In `mount`, with `liveLine()` somewhere in the markup.
 *     live = livePage(section, {
 *       every: 7000,
 *       shown: record,
 *       load: () => api<Case>(address),
 *       compare: ({ version }) => version,
 *       draw: (next) => redraw(section, casePage(next)),
 *       texts: { newer: 'This case changed.', ended: 'This case is no longer in your scope.' },
 *     });
 */
export const livePage = <Record>(root: HTMLElement, settings: LivePageSettings<Record>) => {
  const texts = { ...usualTexts, ...settings.texts };
  const listening = new AbortController();
  let written: { line: HTMLElement; text: string } | undefined;

  /** The kind of write that was refused last. */
  let refused: 'write' | 'confirmation' | undefined;

  const offering = (kind: NoteKind, words: string, verb: 'take' | 'retry' | 'recheck'): Markup => {
    const button = texts[verb] && html`<button type="button" class="pill" data-live="${verb}">${texts[verb]}</button>`;
    return words ? note(kind, words, { actions: button }) : nothing;
  };

  const lineOf = (standing: Standing): Markup => {
    const { down } = texts;
    const isConfirmation = refused === 'confirmation';
    switch (standing.at) {
      case 'down':
        return offering(
          'stale',
          typeof down === 'string' ? down : down(messageOf(standing.failure), standing.failure),
          'retry',
        );
      case 'ended': {
        const ended = (isConfirmation && texts.endedByConfirmation) || (refused && texts.endedByWrite) || texts.ended;
        return typeof ended === 'string' ? note('error', ended) : ended;
      }
      case 'newer':
        return offering('newer', texts.newer, 'take');
      case 'outdated': {
        const words = (isConfirmation && texts.outdatedPreview) || texts.outdated || texts.newer;
        return offering('newer', words, texts.recheck ? 'recheck' : 'take');
      }
      case 'taken':
        return html`${texts.taken && statusLine(texts.taken)}${settings.latest?.(live.record)}`;
      default:
        return texts.current ? statusLine(texts.current) : nothing;
    }
  };

  const write = (markup: Markup, line = root.querySelector<HTMLElement>('[data-live-line]')): void => {
    // Writing the same words again would make screen readers repeat them.
    if (!line || (written?.line === line && written.text === `${markup}`)) return;
    written = { line, text: `${markup}` };
    holdStill(line.nextElementSibling, () => fill(line, markup));
  };

  /** Also drops the typing that is stored for this page. */
  const dropTyping = () => root.dispatchEvent(new CustomEvent('kx-typing-dropped', { bubbles: true }));

  const show = (standing: Standing): void => {
    const hasEnded = standing.at === 'ended';
    const isSignedOut = hasEnded && statusOf(standing.failure) === 401;
    const forms = [...formsByKey(root).values()].filter(hasTyping);
    if (isSignedOut && forms.length) setAside.set(placeOf(root), { typing: keepTyping(root, false), forms });
    write(lineOf(standing), hasEnded ? root : undefined);
    // A removed field still sends `change`, so forget the typing only now. After a 401 it is kept.
    if (hasEnded && !isSignedOut) dropTyping();
    if (standing.at !== 'outdated') refused = undefined;
    if (hasEnded) settings.ended?.();
  };

  const live: ReturnType<typeof liveRecord<Record>> = liveRecord<Record>(
    {
      ...settings,
      draw(record) {
        root.dispatchEvent(new CustomEvent('kx-record-renewed', { bubbles: true }));
        return settings.draw(record);
      },
    },
    {
      show,
      isGone: () => !root.isConnected,
      isEdited: () =>
        (settings.edited?.() ?? isBeingEdited(root)) || document.querySelector('[data-review], dialog[open]') !== null,
      rightLost() {
        for (const form of root.querySelectorAll('form')) form.reset();
        forgetTyping(root);
        dropTyping();
      },
    },
  );

  /** Taking the record removes the pressed button, so the focus moves to the status line. */
  const goOnFromLine = () => {
    if (document.activeElement === document.body) written?.line.focus({ preventScroll: true });
  };

  /**
   * Loads the newest record, which also settles a conflict. Typing that no longer has a field can be copied from the
   * page.
   */
  const takeNewest = async (): Promise<void> => {
    const { noteWritten } = await import('../forms/written-fields.ts');
    const wasRefused = refused !== undefined;
    const shown = live.record;
    const forms = [...formsByKey(root)].map(([name, form]) => ({ name, form, unplaced: noteWritten(form) }));
    await live.take();
    if (wasRefused && live.record !== shown)
      for (const line of root.querySelectorAll('form > .form-error')) line.textContent = '';
    const texts = forms.flatMap(({ unplaced }) => unplaced());
    if (!texts.length) return;
    const { offerTexts } = await import('../forms/unplaced-typing.ts');
    goOnFromLine();
    offerTexts(texts);
    const detail = forms.filter(({ form }) => !presentForm(form).isConnected).map(({ name }) => name);
    root.dispatchEvent(new CustomEvent('kx-typing-unplaced', { detail }));
  };

  const { signal } = listening;
  root.addEventListener(
    'click',
    async ({ target }) => {
      const button = (target as Element).closest<HTMLButtonElement>('[data-live-line] [data-live]');
      if (!button) return;
      const verb = button.dataset.live;
      const withheld = verb === 'take' && settings.withheld?.();
      if (withheld) write(note('newer', withheld));
      else await whileDisabled([button], verb === 'take' ? takeNewest : verb === 'recheck' ? live.recheck : live.check);
      goOnFromLine();
    },
    { signal },
  );
  root.addEventListener(
    'kx-write-refused',
    (refusal) => {
      refusal.preventDefault();
      refused = refusal.confirming ? 'confirmation' : 'write';
      // The refusal may be about this write alone. Only loading the record tells whether access has ended.
      if (refusal.detail === 409) refusal.isOutdated = live.outdated();
      // Polls are skipped while a write runs, and this one has not quite ended.
      else setTimeout(live.check);
    },
    { signal },
  );

  void takeUpAgain(root);
  const { stop } = live;
  return Object.assign(live, {
    stop(): void {
      stop();
      listening.abort();
    },
  });
};

export type LivePage<Record> = ReturnType<typeof livePage<Record>>;
