/**
 * Saving before leaving. Editors with an autosave register here, and one guard handles them all: a link or form that
 * depends on their work waits until it is saved, and every other way to leave the page asks first.
 */
import { messageOf } from '../answers.ts';

export interface UnsavedWork {
  dirty(): boolean;
  /** Saves now, and fails if something stays unsaved. Without it, leaving only asks. */
  save?(): Promise<unknown>;
  /** `false` if saving can no longer succeed, for example after lost access. Then nothing waits for it. */
  canSave?(): boolean;
  /** Whether the editor handles this link on the page itself. */
  ownsLink?(link: HTMLAnchorElement): boolean;
  /** The record's newest revision, for a waiting form with a `projectRevision`. */
  revision?(): number;
  /** Shows why a link or form was stopped. */
  toast?(message: string): void;
  question?: string;
}

const registered = new Map<UnsavedWork, Element>();

/** Editors in a dialog only affect that dialog, and editors on the page only the page. */
const workAround = (element: Element): UnsavedWork[] =>
  [...registered].filter(([, root]) => root.closest('dialog') === element.closest('dialog')).map(([work]) => work);

const unsaved = (): UnsavedWork[] =>
  [...registered].filter(([work, root]) => root.isConnected && work.dirty()).map(([work]) => work);

const isSavable = (work: UnsavedWork): boolean => Boolean(work.save) && work.canSave?.() !== false && work.dirty();

const saveEach = async (works: UnsavedWork[]): Promise<void> => {
  for (const work of works) if (isSavable(work)) await work.save?.();
};

/**
 * Saves all registered work on the page (or in the dialog) that contains `element`, and stops at the first failure.
 * Call it before a write that redraws the page, or the redraw would lose that work.
 */
export const saveUnsavedWork = (element: Element): Promise<void> => saveEach(workAround(element));

let isGoingOn = false;
let waits = 0;

/** Stops an event, saves, and then repeats the action. If two are waiting, only the later one continues. */
const hold = async (event: Event, works: UnsavedWork[], goOn: () => void): Promise<void> => {
  if (isGoingOn || !works.some(isSavable)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  const turn = ++waits;
  const from = location.hash;
  try {
    await saveEach(works);
    // A form cannot be submitted again during its own event, so wait.
    await new Promise((next) => setTimeout(next));
    if (turn !== waits || from !== location.hash) return;
    isGoingOn = true;
    goOn();
  } catch (failure) {
    works.find((work) => work.toast)?.toast?.(messageOf(failure));
  } finally {
    isGoingOn = false;
  }
};

const holdLink = (event: MouseEvent): void => {
  const link = event.target instanceof Element ? event.target.closest<HTMLAnchorElement>('a[href^="#"]') : null;
  if (!link || event.ctrlKey || event.metaKey || event.shiftKey || event.altKey) return;
  if ([...registered.keys()].some((work) => work.ownsLink?.(link))) return;
  void hold(event, unsaved(), () => (link.isConnected ? link.click() : location.assign(link.hash)));
};

/** Forms whose write depends on the editors' work. */
const waitingForms = `[data-agency-form]:not([data-agency-form$="/schedule"]),
  [data-next-task] :is([data-work-form="action"], [data-work-form="delivery"])`;

const holdForm = (event: SubmitEvent): void => {
  const form = event.target as HTMLFormElement;
  if (!form.matches(waitingForms)) return;
  const works = workAround(form);
  void hold(event, works, () => {
    const field = form.querySelector<HTMLInputElement>('[name="projectRevision"]');
    if (field) field.value = String(Math.max(Number(field.value), ...works.map((work) => work.revision?.() ?? 0)));
    form.requestSubmit(event.submitter);
  });
};

const askBeforeRoute = (event: Event): void => {
  const [first] = unsaved();
  const question = first?.question ?? 'Leave this show and discard changes that have not saved yet?';
  if (first && !event.defaultPrevented && !confirm(question)) event.preventDefault();
};

const askBeforeUnload = (event: Event): void => void (unsaved().length && event.preventDefault());

/** Guards work under `root` until `signal` ends. */
export const holdUnsavedWork = (root: Element, work: UnsavedWork, signal: AbortSignal): void => {
  if (signal.aborted) return;
  registered.set(work, root);
  signal.addEventListener('abort', () => registered.delete(work));
  // The listeners are only added once, however often this runs. On the window, they run before the question about other
  // forms.
  addEventListener('click', holdLink, true);
  addEventListener('submit', holdForm, true);
  addEventListener('beforeunload', askBeforeUnload);
  document.addEventListener('kx-before-hash-route', askBeforeRoute);
};
