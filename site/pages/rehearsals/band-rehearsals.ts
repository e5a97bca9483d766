/** The "Rehearsals" tab of a band's workspace: what it loads, what its buttons do and how its forms are saved. */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import type { Sending } from '../../kit/forms/form-sender.ts';
import { isStillThere, presentForm, textsOf } from '../../kit/forms/form-values.ts';
import { drawBeside } from '../../kit/forms/unplaced-typing.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { saveFile } from '../../kit/page/save-file.ts';
import { stack } from '../../kit/parts.ts';
import { queryOf } from '../../kit/return-links.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { mergeFields } from '../../kit/sync/merge.ts';
import type {
  BandRehearsalList,
  BandRehearsalPoll,
  RehearsalCalendar,
  RehearsalChoice,
  RehearsalReply,
} from '../../records/rehearsal-records.ts';
import { refreshCheck, reviewTime } from './overlap.ts';
import { type Draft, draftOf, type EditorMode, editorMarkup, fits, planOf, readDraft } from './plan-editor.ts';
import { pollMarkup } from './poll-page.ts';
import { type RehearsalAction, savedWords } from './rehearsal-form.ts';
import { listMarkup } from './rehearsal-list.ts';
import { rehearsalsAddress } from './rehearsal-words.ts';
import { checkWindows, fillReplies, markManual, previewWindows, readAnswers } from './reply-form.ts';
import { addBlock, readBlocks, removeBlock, say, type TimeBlock } from './time-blocks.ts';
import './band-rehearsals.css';

export type BandRehearsalsUI = ReturnType<typeof createBandRehearsalsUI>;

/** An open editor: the poll as it was when editing began, and what has been typed since. */
interface Editing {
  revision: number;
  begun: Draft;
  typed: Draft;
  /** After a conflict the changes apply to the next revision. */
  isCarried?: boolean;
}

/**
 * The order decides when an address names several modes: page takes the first one here that the
 * query has, so an address with both reschedule and edit is treated as reschedule.
 */
const modes: EditorMode[] = ['reschedule', 'edit', 'new'];

/**
 * Takes a dataset, so a form or button that carries data-band and data-poll can be passed as it
 * is. Without a poll the second part is an empty string and the path is that of the band's whole
 * collection, which is also where a new plan is posted.
 */
const pollPath = ({ band = '', poll = '' }: DOMStringMap): string =>
  path`/bands/${band}/rehearsals` + (poll && path`/${poll}`);

const actionOf = (form: HTMLFormElement) => form.dataset.rehearsalForm as RehearsalAction;

/**
 * Finds the other rehearsal forms in the document, so that a drawing after a conflict in one form
 * can take account of what is in the rest.
 */
const formsBeside = (form: HTMLFormElement): HTMLFormElement[] =>
  [...document.querySelectorAll<HTMLFormElement>('form[data-rehearsal-form]')].filter((other) => other !== form);

/**
 * A heading takes no focus by itself. The tabindex of -1 lets the script focus it without adding
 * it to the Tab order. Does nothing when the page has no such heading.
 */
const goToHeading = (): void => {
  const heading = document.querySelector<HTMLElement>('[data-band-rehearsals] h2');
  heading?.setAttribute('tabindex', '-1');
  heading?.focus();
};

/** The fields that an action sends besides the revision. */
const bodies: Partial<Record<RehearsalAction, (form: HTMLFormElement, data: FormData) => object>> = {
  // Actions without an entry here, such as send, close, reopen and remind, have no fields of their
  // own: their request holds just the revision and the operation id.
  edit: (form) => planOf(readDraft(form)),
  reschedule: (form) => planOf(readDraft(form)),
  respond(form, data): RehearsalReply {
    checkWindows(form);
    return {
      responseRevision: Number(form.dataset.responseRevision),
      ...textsOf(data, 'note'),
      answers: readAnswers(form),
    };
  },
  // FormData leaves out a checkbox that is unticked or disabled and gives a ticked one as text.
  // The explicit line after the spread therefore replaces that text with true, or adds false when
  // the field is absent.
  confirm: (_, data): RehearsalChoice => ({
    ...Object.fromEntries(data),
    acknowledged: data.has('acknowledged'),
  }),
  cancel: (_, data) => ({ reason: data.get('reason') }),
};

/**
 * Keeps its state in this closure, across drawings. page draws from the stored drafts and windows,
 * typed and press write the current form back to them, and saved deletes them once the server has
 * accepted the form. Creating it twice would give two separate stores and two beforeunload
 * listeners.
 */
export const createBandRehearsalsUI = (shell: ScreenHelpers) => {
  const { api, toast, userId } = shell;
  // A redraw does not keep added blocks by itself, so open editors are stored here until the site is reloaded.
  const editors = new Map<string, Editing>();
  // Time windows typed into reply forms, by form key. page hands them back to pollMarkup when the
  // poll is drawn again.
  const windows = new Map<string, TimeBlock[]>();
  addEventListener('beforeunload', (event) => {
    // Comparing as JSON also compares the order of properties, so draftOf and readDraft must build
    // their fields in the same order. Otherwise an untouched editor would count as typed in and
    // the browser would ask before leaving.
    const isTyped = [...editors.values()].some(({ begun, typed }) => JSON.stringify(begun) !== JSON.stringify(typed));
    if (isTyped) event.preventDefault();
  });
  /** The list, poll or editor that was on the page before this drawing. */
  let lastView: string | undefined;
  // The user id comes first so that drafts are not shared between users who sign in one after the
  // other without a reload. Absent parts become empty: user u1 planning a new rehearsal for band
  // b2 gets "u1|b2||edit".
  const keyOf = (band = '', poll = '', action = '') => [userId(), band, poll, action].join('|');
  const formKey = ({ dataset }: HTMLFormElement) => keyOf(dataset.band, dataset.poll, dataset.rehearsalForm);

  // Draws an editor from its stored draft, or from fresh start values when there is none to keep.
  // A new plan is stored under "edit" because editorMarkup gives its form that action, and formKey
  // must arrive at the same key.
  const editor = (mode: EditorMode, band: string, list: BandRehearsalList, poll?: BandRehearsalPoll): Markup => {
    const key = keyOf(band, poll?.id, mode === 'new' ? 'edit' : mode);
    const revision = poll?.revision ?? 0;
    const begun = draftOf(mode, list, poll);
    const last = editors.get(key);
    // A draft is normally kept only while the poll is at the revision it began from. Say it began
    // at 3, a save conflicts and the poll is now at 4: isCarried keeps it, and the merge puts the
    // typed changes against the new start values.
    const isKept = last && (last.revision === revision || last.isCarried);
    const typed = isKept ? mergeFields(last.begun, last.typed, begun) : begun;
    // The new record has no isCarried, so the exception holds for one drawing. From here on the
    // draft belongs to the revision just read, and a later change without a conflict starts it
    // afresh.
    editors.set(key, { revision, begun, typed });
    return editorMarkup(mode, { band, poll }, list, typed);
  };

  // Stores the form as it is now. Forms without an editor record skip the first step, and the
  // blocks of time are stored separately for the reply form alone.
  const remember = (form: HTMLFormElement): void => {
    const editing = editors.get(formKey(form));
    if (editing) editing.typed = readDraft(form);
    if (actionOf(form) === 'respond') windows.set(formKey(form), readBlocks(form));
  };

  // Handlers by the data-rehearsal value of the button. The calendar and review buttons stand
  // outside a form, so their handlers must work from the pressed button alone.
  const presses: Record<string, (pressed: HTMLButtonElement, form: HTMLFormElement) => unknown> = {
    add: (_, form) => addBlock(form),
    remove: (pressed, form) => removeBlock(form, pressed),
    fill: (pressed, form) => fillReplies(form, pressed.dataset.reply ?? ''),
    review: reviewTime,
    preview: (pressed, form) =>
      whileDisabled([pressed], () =>
        previewWindows(form, (windows) =>
          api(`${pollPath(form.dataset)}/preview`, 'POST', {
            windows,
            revision: Number(form.dataset.revision),
            operationId: crypto.randomUUID(),
          }),
        ),
      ),
    // The band and poll come from the button's own data attributes, since there is no form around
    // it to read them from.
    calendar: (pressed) =>
      whileDisabled([pressed], async () => {
        const { calendar } = await api<RehearsalCalendar>(`${pollPath(pressed.dataset)}/calendar`);
        saveFile(new Blob([calendar], { type: 'text/calendar;charset=utf-8' }), 'kx-band-rehearsal.ics');
      }),
  };

  /** The body of each request: a repeated request sends the same, whatever was typed since. */
  const requests = new WeakMap<FormData, object>();

  const form: Sending<BandRehearsalPoll> = {
    inert: true,
    // Posts to the collection for a new plan and to the poll's path plus the action for an
    // existing one. For example, closing replies goes to the path of the poll followed by /close.
    async send(form, data, operationId) {
      const { poll, revision } = form.dataset;
      const action = actionOf(form);
      // The body is built once for each FormData object and then reused, including its operation
      // id and revision. Building it again on a repeat would pick up later typing from the form
      // under the same operation id. A new plan has no revision to send.
      const body = requests.get(data) ?? {
        ...(poll && { revision: Number(revision) }),
        operationId,
        ...bodies[action]?.(form, data),
      };
      requests.set(data, body);
      say(form, 'Saving…');
      try {
        // The await matters: returning the bare promise would run the finally block at once and
        // clear "Saving…" while the request was still under way.
        return await api(pollPath(form.dataset) + (poll ? `/${action}` : ''), 'POST', body);
      } finally {
        say(presentForm(form), '');
      }
    },
    beside: ({ dataset }) => [dataset.revision, dataset.responseRevision],
    listedIn: ({ dataset: { band = '', poll } }) =>
      poll ? undefined : ['the band’s rehearsals', rehearsalsAddress(band)],
    // The flag must be set before rendering, because editor reads it during that drawing to decide
    // whether the typed draft survives the new revision.
    async onConflict(form) {
      const editing = editors.get(formKey(form));
      if (editing) editing.isCarried = true;
      const drawn = await drawBeside(formsBeside(form), () => shell.render({ again: 'saved' }));
      if (!drawn) throw new Error('The newest version could not be read.');
    },
    // The stored entries go first, even if the form has left the page, so that the next drawing
    // starts from the saved values. If the form is gone, the user is not moved anywhere.
    async saved({ id }, form) {
      editors.delete(formKey(form));
      windows.delete(formKey(form));
      if (!isStillThere(form)) return;
      const message = savedWords[actionOf(form)];
      const address = rehearsalsAddress(form.dataset.band ?? '', { poll: id });
      // The target address has no mode in it. After an edit or a new plan the address differs, so
      // the user is taken to the poll, while a form on the poll page itself is drawn again in
      // place and focus moves to the heading.
      if (location.hash !== address) {
        toast(message);
        return shell.go(address);
      }
      if (await drawAfterWrite(shell, { message })) goToHeading();
    },
  };

  return {
    form,

    async page(band: string): Promise<Markup> {
      const query = queryOf(location.hash);
      const id = query.get('poll');
      const page = query.get('page');
      // The list is loaded even when one poll is shown, because an editor needs its people and its
      // manage flag. Both requests run at the same time, and a failure of either fails the page.
      const [list, poll] = await Promise.all([
        api<BandRehearsalList>(pollPath({ band }) + (page ? path`?page=${page}` : '')),
        id ? api<BandRehearsalPoll>(pollPath({ band, poll: id })) : undefined,
      ]);
      const mode = modes.find((name) => query.has(name));
      const shown = (): Markup => {
        // A mode in the address is a wish, not a right. If the user may not manage, or the poll's
        // state does not fit, the poll or list is shown instead: asking to edit a confirmed poll
        // gives its normal page.
        if (mode && list.manage && fits(mode, poll)) return editor(mode, band, list, poll);
        return poll
          ? pollMarkup(band, poll, windows.get(keyOf(band, poll.id, 'respond')) ?? [])
          : listMarkup(band, list);
      };
      return stack(shown(), {
        gap: 'loose',
        className: 'band-rehearsals',
        attributes: html`data-band-rehearsals="${id} ${mode}"`,
      });
    },

    mount(root: HTMLElement): void {
      // These pages differ only in their query, so the router keeps the scroll position. A new view starts at its
      // heading.
      const view = root.querySelector<HTMLElement>('[data-band-rehearsals]')?.dataset.bandRehearsals;
      // Focus moves only between two different views. A first drawing has no last view, and
      // drawing the same view again leaves the focus alone. The string compared is the poll id and
      // mode that page writes on the root.
      if (view && lastView && view !== lastView) requestAnimationFrame(goToHeading);
      lastView = view;
      // A time that was chosen before a redraw is checked against the newest replies.
      const time = root.querySelector<HTMLSelectElement>('[data-final-time]');
      if (time) refreshCheck(time);
    },

    press(pressed: HTMLButtonElement): unknown {
      const around = pressed.form;
      // The handler runs before remember, so that a block just added or removed is part of what is
      // stored. Its result is returned so that the caller can wait for a promise. An unknown
      // button does nothing here.
      const done = presses[pressed.dataset.rehearsal ?? '']?.(pressed, around as HTMLFormElement);
      if (around) remember(around);
      return done;
    },

    typed(field: HTMLSelectElement): void {
      if (field.matches('[data-slot]')) markManual(field);
      // Suggestions for other windows no longer hold.
      if (field.closest('[data-time-blocks=window]'))
        for (const line of field.form?.querySelectorAll<HTMLElement>('[data-suggestion]') ?? []) line.hidden = true;
      if (field.matches('[data-final-time]')) refreshCheck(field);
      if (field.form) remember(field.form);
    },
  };
};
