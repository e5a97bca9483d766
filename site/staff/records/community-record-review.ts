/** The process of Record Review. The open comparison is kept until the site is reloaded. */
import { beforeWrite, messageOf, path } from '../../kit/answers.ts';
import { drawAfterWrite, drawLatest } from '../../kit/forms/after-write.ts';
import { type Sending, sending } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { typedLines } from '../../kit/forms/typed-lists.ts';
import { forgetTyping, formSaved } from '../../kit/forms/typing.ts';
import { drawBeside } from '../../kit/forms/unplaced-typing.ts';
import type { Markup } from '../../kit/markup.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { whileAwaited } from '../../kit/sync/writes.ts';
import type {
  MergePreview,
  MergeReceipt,
  RecordKind,
  RecordList,
  RecordMerge,
  ReviewState,
  Side,
  VenueSite,
} from '../../records/merge-records.ts';
import { fold } from '../../shows/shared/fold-text.ts';
import { failurePage, type Opened, pairsOnPage, recordKinds, recordPage } from './record-page.ts';
import type { RecordForm } from './room.ts';

const route = '/admin/records';
const previewFirst = 'Field choices changed. Update the impact preview before merging.';

/**
 * Turns untrusted text from the address or a form into a known kind, or undefined, so callers can
 * keep the current one.
 */
const kindOf = (value: unknown): RecordKind | undefined => recordKinds.find(([kind]) => kind === value)?.[0];

/**
 * A function, so each comparison gets its own `choices` object.
 */
const nothingChosen = () => ({ pair: null, keepId: '', mergeId: '', choices: {} });

/**
 * Takes only the fields named `choice:`, so `choice:city` with the value `keep` becomes `{ city:
 * 'keep' }`. Other fields of the form are ignored.
 */
const choicesIn = (data: FormData): Record<string, Side> =>
  Object.fromEntries(
    [...data].flatMap(([name, side]) =>
      name.startsWith('choice:') ? [[name.slice('choice:'.length), side as Side]] : [],
    ),
  );

const onPage = (hook: string) => document.querySelector<HTMLElement>(`.record-review-surface ${hook}`);

/** Moves the reader to the new part of the page. */
const turnTo = (hook: string): void => {
  onPage(hook)?.scrollIntoView({ block: 'start', behavior: 'instant' });
  // The scroll position is already set, and a plain focus could move it again.
  onPage(hook)?.focus({ preventScroll: true });
};

export const createRecordReview = (shell: ScreenHelpers) => {
  const { api } = shell;
  // `state` is what requests send: the search, the pair's ids and the choices. `opened` is what
  // the page shows beside the list: pair, preview, receipt and venue site. They change together
  // when a comparison begins or ends.
  let state: ReviewState = { kind: 'artist', q: '', page: 0, ...nothingChosen() };
  let opened: Opened = {};
  let list: RecordList | undefined;
  // The address and the member of the last drawing. `page` uses them to tell a new visit from a
  // redraw.
  let seen = { hash: '', actor: '' };

  // Unlike `putAway`, this also drops the venue site, the receipt and the page number.
  const begin = (kind: RecordKind, q: string): void => {
    state = { kind, q, page: 0, ...nothingChosen() };
    opened = {};
  };

  /** Ends the comparison. A loaded venue site is not part of it. */
  const putAway = (more: Opened = {}): void => {
    // Changes the object in place, so kind, search text and page number stay. `more` can then put
    // in a receipt or the next pair.
    Object.assign(state, nothingChosen());
    opened = { ...(opened.site && { site: opened.site }), ...more };
    for (const form of document.querySelectorAll('[data-record-compare], [data-record-form="choices"]'))
      forgetTyping(form);
  };

  const drawAt = async (hook: string): Promise<void> => {
    await shell.render();
    turnTo(hook);
  };

  /** A merge must match its preview, so its button waits while the choices differ from it. */
  const waitsForPreview = (): boolean => {
    // Reads the form in the document, not `state`, because choices reach `state` only with a
    // finished preview. With no such form nothing waits.
    const form = onPage('[data-record-form="choices"]');
    const chosen = form instanceof HTMLFormElement ? choicesIn(new FormData(form)) : {};
    // A field absent from the preview counts as `keep`. With no stored choices, picking the other
    // side for one field makes the merge wait, and picking `keep` again releases it.
    return Object.entries(chosen).some(([field, side]) => side !== (state.choices[field] ?? 'keep'));
  };

  // Runs after each drawing and each changed choice, since a fresh button knows nothing of the
  // form beside it.
  const holdMerge = (): void => {
    const button = onPage('[data-record-form="merge"] [type=submit]');
    const line = onPage('[data-record-waits]');
    button?.toggleAttribute('disabled', waitsForPreview());
    if (line) line.textContent = waitsForPreview() ? previewFirst : '';
  };

  const previewOf = (asked: ReviewState) =>
    beforeWrite(api<MergePreview>(route, 'POST', { ...asked, action: 'preview' }));

  // `change` gives the part of the state that the form decides. The merged state is only sent at
  // first and is taken over in `saved`, so a failed preview leaves the old state and its preview
  // together.
  const previewing = (change: (data: FormData) => Partial<ReviewState>) =>
    sending({
      inert: true,
      onConflict: 'drawn',
      async send(_: HTMLFormElement, data: FormData) {
        const asked = { ...state, ...change(data) };
        return { asked, preview: await previewOf(asked) };
      },
      saved({ asked, preview }) {
        // An earlier receipt is dropped, as it would stand beside a comparison it does not belong
        // to.
        const { receipt, ...kept } = opened;
        state = asked;
        opened = { ...kept, preview };
        return drawAt('[data-record-impact]');
      },
    });

  /** A form that decides something. `done` handles the result. */
  const deciding = (
    request: (data: FormData) => RecordMerge,
    done: (answer: MergeReceipt) => void,
    reread?: () => Promise<void>,
  ) =>
    sending({
      inert: true,
      // Renews what the decision was based on before drawing, so that the reader sees the current
      // facts and the next try carries a current token.
      async onConflict() {
        await reread?.();
        await drawLatest(shell);
      },
      beside: () => [state, opened.preview?.token, list?.genres?.revision],
      send: (_: HTMLFormElement, data: FormData, requestId: string) =>
        api<MergeReceipt>(route, 'POST', { ...request(data), ...textsOf(data, 'reason'), requestId }),
      async saved(answer: MergeReceipt) {
        // `done` must come first, because the drawing that follows shows the receipt it sets. The
        // reader is moved there only if that drawing reports success.
        done(answer);
        if (await drawAfterWrite(shell, { session: true })) turnTo('[data-record-receipt]');
      },
    });

  const siteOf = (id: string) => beforeWrite(api<VenueSite>(path`/admin/records/venue-site?id=${id}`));

  const forms: Record<RecordForm, Sending<unknown>> = {
    filters: {
      staysUnsaved: true,
      send(form, data) {
        // Choices of the comparison are no texts to copy.
        putAway();
        // An unknown kind keeps the current one. The new search starts at the first page.
        begin(kindOf(data.get('kind')) ?? state.kind, textsOf(data, 'q').q.trim());
        formSaved(form);
        // Not awaited, as the next search may be sent before the answer to this one.
        void whileAwaited(() => drawBeside(document.querySelectorAll('[data-record-form]'), () => shell.render()));
      },
    },
    compare: previewing((data) => ({ ...textsOf(data, 'keepId', 'mergeId'), choices: {} })),
    choices: previewing((data) => ({ choices: choicesIn(data) })),
    merge: deciding(
      () => {
        // Checked again on sending, as the button shows only how things stood when `holdMerge`
        // last ran.
        if (waitsForPreview()) throw new Error(previewFirst);
        return { ...state, action: 'merge', token: opened.preview?.token ?? '', confirmSame: true };
      },
      (receipt) => putAway({ receipt }),
      async () => {
        // Asks again with the same state, so the choices stay and only the preview and its token
        // are new.
        opened.preview = await previewOf(state);
      },
    ),
    distinct: deciding(
      () => ({ ...state, action: 'distinct' }),
      () => {
        // `putAway` clears both ids, so they are read before it and put back after it. The pair
        // itself stays closed.
        const { keepId, mergeId } = state;
        putAway({ receipt: { message: 'Kept as separate records. No relationships changed.' } });
        Object.assign(state, { keepId, mergeId });
      },
    ),
    site: sending({
      onConflict: 'kept',
      send: (_: HTMLFormElement, data: FormData) => siteOf(textsOf(data, 'id').id),
      saved(site: VenueSite) {
        opened.site = site;
        // The form of another venue's site gives way to this one.
        return drawBeside(document.querySelectorAll('[data-record-form="venue-site"]'), () => shell.render());
      },
    }),
    'venue-site': deciding(
      (data) => {
        const sent = textsOf(data, 'id', 'siteId', 'siteName', 'room', 'token');
        // Stops an existing site's ID from being sent with a new name. An empty name passes, which
        // joins the venue to the site already known by that ID.
        if (sent.siteName && sent.siteId && sent.siteId === opened.site?.record.siteId)
          throw new Error('This site ID has its name. Enter a new ID for the new site, or clear its name.');
        return { action: 'venue-site', ...sent };
      },
      () => {
        delete opened.site;
        opened.receipt = { message: 'Physical site and room saved.' };
      },
      async () => {
        // The loaded record carries the id, so the site is read again even if the field with the
        // id was changed since.
        if (opened.site) opened.site = await siteOf(opened.site.record.id);
      },
    ),
    genres: deciding(
      (data) => {
        // The aliases are split at line breaks and commas but not trimmed here. The revision is
        // that of the list last read, or 0 if it brought none.
        const { label, aliases } = textsOf(data, 'label', 'aliases');
        // Also "Synthpop, Electropop" in one line are two names. The list shows them like that.
        return { action: 'genres', label, aliases: aliases.split(/[\n,]/), revision: list?.genres?.revision ?? 0 };
      },
      () => {
        opened.receipt = { message: 'Genre aliases saved. Original labels are retained.' };
      },
    ),
    undo: deciding(
      (data) => ({ action: 'undo', ...textsOf(data, 'id') }),
      () => {
        // The preview described the records before the undo. The chosen pair stays open.
        delete opened.preview;
        opened.receipt = { message: 'Merge undone. Original records and relationships restored.' };
      },
    ),
  };

  // Returns a handler, so both directions share the lower limit of page 0. The upper end is
  // handled in `page`, which knows the total.
  const turnPage = (step: number) => () => {
    state.page = Math.max(0, state.page + step);
    return drawAt('[data-record-pairs]');
  };

  const verbs: Record<string, (button: HTMLElement) => unknown> = {
    retry: () => shell.render(),
    previous: turnPage(-1),
    next: turnPage(1),
    cancel() {
      putAway();
      return drawAt('[data-record-comparison]');
    },
    compare({ dataset }) {
      // The button carries its place in the list last read. If no pair is there, the press does
      // nothing.
      const { a, b } = list?.items[Number(dataset.index)] ?? {};
      if (!a || !b) return;
      // `putAway` sets `state.pair` to null, so the ids must be stored after it. `opened.pair`
      // holds the full records for the page, `state.pair` only their ids for the request.
      putAway({ pair: [a, b] });
      state.pair = [a.id, b.id];
      return drawAt('[data-record-comparison]');
    },
  };

  const read = () => api<RecordList>(path`/admin/records?kind=${state.kind}&q=${state.q}&page=${state.page}`);

  return {
    forms,
    async page({ hash, query, actor, fresh, options }: Visit): Promise<Markup> {
      const kind = kindOf(query.get('kind'));
      // Another member must not find the search or comparison of the one before.
      if (actor !== seen.actor) begin('artist', '');
      // The address starts a new search only on a new visit. A redraw at the same address keeps
      // the open comparison, and also a search made since through the form, which does not change
      // the address.
      if (kind && (hash !== seen.hash || actor !== seen.actor)) begin(kind, query.get('q') ?? '');
      seen = { hash, actor };
      // The failure becomes a value, so that it can be shown as a page below or thrown on after a
      // save.
      let answer = await fresh(read().catch((failure: Error) => failure));
      // The last pair on this page of the list was decided, so show the page before it.
      if (!(answer instanceof Error) && !answer.items.length && state.page > 0) {
        // With 10 pairs to a page and 20 left, page 2 is empty and this gives page 1. With none
        // left the result would be -1, so it is held at 0.
        state.page = Math.max(0, Math.ceil(answer.total / pairsOnPage) - 1);
        answer = await fresh(read().catch((failure: Error) => failure));
      }
      if (answer instanceof Error) {
        // After a save the caller must learn that the drawing failed. Otherwise the failure page
        // takes the place of the list, and `list` keeps its last good answer.
        if (options.again === 'saved') throw answer;
        return failurePage(messageOf(answer));
      }
      list = answer;
      return recordPage(list, state, opened);
    },
    mount: holdMerge,
    press: (button: HTMLElement) => verbs[button.dataset.recordAction ?? '']?.(button),
    chosen(form: HTMLFormElement): void {
      // The two ids go into the state at once, so a redraw keeps them. Field choices do not: they
      // wait for the next preview and only hold the merge until then.
      if (form.matches('[data-record-compare]')) Object.assign(state, textsOf(new FormData(form), 'keepId', 'mergeId'));
      else holdMerge();
    },
    /** Saving replaces the aliases of a genre, so the form gets those that it already has. */
    genreNamed({ form, value }: HTMLInputElement): void {
      const field = form?.elements.namedItem('aliases');
      if (!(field instanceof HTMLTextAreaElement)) return;
      // Names are compared folded, so a different spelling in the sense of `fold` still finds its
      // rule. A new genre has no aliases.
      const { aliases = [] } = list?.genres?.rules.find(({ label }) => fold(label) === fold(value)) ?? {};
      // If another genre was named before, its aliases do not belong to this one.
      const before = typedLines(field.dataset.known ?? '');
      // Keeps what the reader typed and removes what was filled in for the genre before. With `a`
      // filled in, `b` typed and `c` known for the new genre, the field becomes `c`, `b` and an
      // empty line.
      const typed = typedLines(field.value).filter((alias) => !before.includes(alias));
      // Remembered on the field itself, so that the next change of genre knows which lines were
      // filled in.
      field.dataset.known = aliases.join('\n');
      field.value = [...new Set([...aliases, ...typed])].join('\n') + (aliases.length ? '\n' : '');
      // Setting a value from code fires no event, so listeners for typing would miss the change.
      field.dispatchEvent(new Event('input', { bubbles: true }));
      // The list may appear under the click that leads here. Whoever goes on typing still begins a new line.
      setTimeout(() => document.activeElement === field && field.setSelectionRange(field.textLength, field.textLength));
    },
  };
};

export type RecordReview = ReturnType<typeof createRecordReview>;
