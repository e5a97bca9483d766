/** Connects the form of a band or venue page with its shared draft. */
import { type Api, messageOf, path, statusOf } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { errorLine } from '../../kit/forms/form-sender.ts';
import { isControl } from '../../kit/forms/form-values.ts';
import { imageUpload } from '../../kit/forms/image-upload.ts';
import { html } from '../../kit/markup.ts';
import { showOpenedFolds } from '../../kit/page/folds.ts';
import { emptyFileField } from '../../kit/parts/chosen-files.ts';
import { redraw } from '../../kit/redraw.ts';
import type { State } from '../../kit/room.ts';
import { inTime } from '../../kit/sync/poller.ts';
import type { SharedEditSnapshot } from '../../records/shared-edit-records.ts';
import { bannerPreview } from './banner-preview.ts';
import { conflictNotice } from './panel.ts';
import { createSharedDraft, type DraftServer, type DraftView, type Unsent } from './shared-draft.ts';
import { sharedFields } from './shared-fields.ts';

export type SharedEditor = NonNullable<ReturnType<typeof mountSharedEditor>>;

const images: Partial<Record<string, [field: string, clear: string]>> = {
  photoFile: ['photo', 'clearPhoto'],
  bannerFile: ['banner', 'clearBanner'],
};

const serverAt = (api: Api, address: string): DraftServer => {
  const ask = (...call: Parameters<Api>) => inTime(api<SharedEditSnapshot>(...call), 15_000);
  return {
    read: () => ask(address),
    patch: (patch) => ask(address, 'PATCH', patch),
    finish: (how, draft) => ask(`${address}/${how}`, 'POST', draft),
  };
};

const leaveQuestion = 'Leave this page? Your edits stay in the shared draft, and go out when somebody publishes it.';

/** Disables a form, and returns a function that enables it again as it was. */
const shut = (form: HTMLFormElement): (() => void) => {
  // Only the controls that are enabled now are listed, so one that was disabled beforehand stays
  // so when the form opens again. The list is fixed; controls drawn later are not touched.
  const controls = form.querySelectorAll(':is(input, select, textarea, button):not([disabled])');
  const boxes = form.querySelectorAll('[data-rich-editor]');
  const set = (isShut: boolean): void => {
    for (const control of controls) control.toggleAttribute('disabled', isShut);
    for (const box of boxes) box.setAttribute('contenteditable', String(!isShut));
    form.inert = isShut;
  };
  set(true);
  return () => set(false);
};

interface Mounting {
  api: Api;
  state: Pick<State, 'session'>;
  root?: ParentNode;
  /** Edits that the previous editor could not send, when the same page was drawn again. */
  before?: Promise<Unsent | undefined> | undefined;
}

export const mountSharedEditor = ({ api, state, root = document, before }: Mounting) => {
  const form = root.querySelector<HTMLFormElement>('#band-page-form, #venue-page-form');
  if (!form) return undefined;
  const address = path`/shared-edit/${form.matches('#band-page-form') ? 'artist' : 'venue'}/${form.dataset.id ?? ''}`;
  const status = form.querySelector('[data-shared-editor-status]') as HTMLElement;
  const conflictBox = form.querySelector('[data-shared-edit-conflicts]') as HTMLElement;
  const fields = sharedFields(form);
  const banner = bannerPreview(form);
  const listening = new AbortController();
  const uploading = new Set<HTMLInputElement>();
  // The last upload in the queue. A new one waits for it to settle, and saving waits for the whole
  // queue through this one promise.
  let uploads: Promise<void> = Promise.resolve();
  // True while the draft writes into the form, so that `edited` does not take the events of that
  // writing for edits by the member.
  let isWriting = false;

  // While an image is uploading, ordinary messages give way to the upload message, but trouble is
  // still shown. An open conflict counts as trouble for the mark on the panel and for the question
  // on leaving, even when the text is ordinary.
  const say = (text: string, isTrouble = false): void => {
    const words = uploading.size && !isTrouble ? 'Uploading image to the shared draft…' : text;
    if (status.textContent !== words) status.textContent = words;
    const isHeldUp = isTrouble || draft.conflicts.size > 0;
    status.parentElement?.toggleAttribute('data-trouble', isHeldUp);
    // Leaving does not take back what the others have received.
    if (isHeldUp) delete form.dataset.unsavedQuestion;
    else form.dataset.unsavedQuestion = leaveQuestion;
  };

  const fail = (failure: unknown): void => {
    say(messageOf(failure), true);
    errorLine(form).textContent = messageOf(failure);
  };

  /** The panel sticks to the top while it shows a message, so the field in use scrolls out from under it. */
  const uncover = (): void => {
    const panel = status.parentElement as HTMLElement;
    const typedIn = document.activeElement;
    if (!typedIn || !form.contains(typedIn) || panel.contains(typedIn)) return;
    const { top, bottom } = (typedIn.closest('label') ?? typedIn).getBoundingClientRect();
    // With the panel ending at 120 and the field starting at 90, `covered` is 120 + 12 - 90 = 42.
    // The page scrolls back by 42, which leaves a gap of 12 below the panel. A field wholly above
    // the window is left alone.
    const covered = panel.getBoundingClientRect().bottom + 12 - top;
    if (covered > 0 && bottom > 0) scrollBy({ top: -covered, behavior: 'instant' });
  };

  const drawConflicts = (): void => {
    if (!draft.conflicts.size && !conflictBox.childElementCount) return;
    const open = [...draft.conflicts];
    // Has to be counted before the redraw, which changes the number of notices.
    const hasGrown = open.length > conflictBox.childElementCount;
    const notices = open.map(([field, { value, by, clashes }]) =>
      conflictNotice(field, fields.labelOf(field, clashes), { value: fields.shownAs(field, value, clashes), by }),
    );
    redraw(conflictBox, html`${notices}`);
    for (const place of form.querySelectorAll('[data-shared-conflict]')) place.removeAttribute('data-shared-conflict');
    for (const [field, { clashes }] of open)
      for (const place of fields.marksOf(field, clashes)) place.setAttribute('data-shared-conflict', '');
    if (hasGrown) requestAnimationFrame(uncover);
  };

  const view: DraftView = {
    read: fields.read,
    write(field, value) {
      isWriting = true;
      try {
        fields.write(field, value);
      } finally {
        isWriting = false;
      }
      // A banner that arrives through the draft replaces the local preview, unless a banner is
      // still uploading from this form: then the chosen file is the one to show.
      if (field === 'banner' && ![...uploading].some(({ name }) => name === 'bannerFile')) banner.forgetChosen();
    },
    connected: shut(form),
    changed() {
      const snapshot = draft.snapshot() as SharedEditSnapshot;
      form.dataset.revision = String(snapshot.publishedRevision);
      drawConflicts();
      // An edit that is still pending goes before the stored value, so the preview does not jump
      // back while the edit is on its way.
      banner.draw(snapshot, (field) => draft.pending.get(field)?.value ?? snapshot.values[field]);
      form.dispatchEvent(new Event('kx:draft-changed', { bubbles: true }));
    },
    say,
    isHidden: () => document.hidden,
  };

  // The member at the time of mounting. `destroy` compares it with whoever is signed in by then,
  // so the draft learns whether this is still the same person.
  const member = state.session.user?.id ?? '';
  // `say` and `changed` read `draft`, so `createSharedDraft` must not call them before it returns:
  // the constant has no value until then.
  const draft = createSharedDraft(serverAt(api, address), view, member, before);
  draft.ready.catch((failure) => {
    // This lifts `inert` only, not the disabling of the single controls, so the rest of the form
    // can be reached again after a failed start.
    form.inert = false;
    fail(failure);
  });

  const upload = (input: HTMLInputElement): void => {
    const [field, clear] = images[input.name] ?? [];
    const file = input.files?.[0];
    if (!field || !clear || !file || uploading.has(input)) return;
    if (field === 'banner') banner.choose(file);
    uploading.add(input);
    say('');
    view.changed();
    // A failed upload must not stop the next one, so its failure is dropped here; its own handler
    // reports it.
    const earlier = uploads.catch(() => {});
    const running = whileDisabled([input], async () => {
      await earlier;
      const stored = await imageUpload(api, file)
        .finally(() => uploading.delete(input))
        .catch((failure) => {
          // After an expired session the file is uploaded with the next save. After any other refusal it can be chosen
          // again.
          if (statusOf(failure) !== 401) emptyFileField(input);
          throw failure;
        });
      // With the field emptied, the next save does not find the same file and upload it twice.
      emptyFileField(input);
      if (!stored || listening.signal.aborted) return;
      // A new image also withdraws an earlier wish to clear it, in the draft and in the form.
      // `sendNow` is awaited, so whoever waits for `uploads` also waits for the id to be sent.
      draft.edit(field, stored.id);
      draft.edit(clear, false);
      view.write(clear, false);
      await draft.sendNow();
    });
    uploads = running;
    running.catch((failure) => {
      // Saves that wait for this upload fail with it; later ones go on without the image.
      if (uploads === running) uploads = Promise.resolve();
      fail(failure);
    });
  };

  const edited = ({ target, type }: Event): void => {
    if (isWriting || !isControl(target) || !draft.takesEdits()) return;
    if (target.type === 'file' && type === 'change') upload(target as HTMLInputElement);
    else if (target.type !== 'file') draft.edit(target.name);
  };

  const pressed = ({ target }: Event): void => {
    const { field, sharedResolve } = (target as Element).closest<HTMLElement>('[data-shared-resolve]')?.dataset ?? {};
    if (!field) return;
    draft.resolve(field, sharedResolve === 'theirs' ? 'theirs' : 'mine');
    // The pressed button may vanish with its notice, so the focus moves to the status line instead
    // of being lost.
    status.focus({ preventScroll: true });
    if (!draft.conflicts.size) errorLine(form).textContent = '';
  };

  // The value of a half-typed date is empty. Nothing that copies values may see it: the stored date would be lost.
  const skipUnread = (event: Event): void => {
    if (isControl(event.target) && event.target.validity.badInput) event.stopPropagation();
  };
  for (const type of ['input', 'change']) {
    form.addEventListener(type, skipUnread, { ...listening, capture: true });
    form.addEventListener(type, edited, listening);
  }
  // The controller itself serves as the options, because `addEventListener` reads its `signal`;
  // `destroy` aborts it and so removes this listener.
  form.addEventListener('click', pressed, listening);
  showOpenedFolds(form, listening.signal);

  const afterUploads =
    <Result>(work: () => Promise<Result>) =>
    async (): Promise<Result> => {
      // Files still in their fields, such as one refused because the session had expired, are
      // tried again first. If an upload fails, `work` does not run.
      for (const input of form.querySelectorAll<HTMLInputElement>('[type=file]')) upload(input);
      await uploads;
      return work();
    };

  return {
    ready: draft.ready,
    snapshot: draft.snapshot,
    flush: afterUploads(draft.flush),
    retain: afterUploads(draft.retain),
    // The whole form counts as disabled until both the uploads and the publishing have settled,
    // not just during the last request.
    publish: (): Promise<SharedEditSnapshot> => whileDisabled([form], afterUploads(draft.publish)),
    destroy(): Promise<Unsent | undefined> {
      listening.abort();
      banner.forgetChosen();
      return draft.destroy(state.session.user?.id === member);
    },
  };
};
