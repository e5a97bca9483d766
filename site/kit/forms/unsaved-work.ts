/**
 * Saving before leaving. Editors that save by themselves register here, and one guard serves them all: a link or a
 * form that builds on their work waits until it is saved, and every other way off the page asks first.
 */
import { messageOf } from '../answers.ts';

export interface UnsavedWork {
  dirty(): boolean;
  /** Saves now, and fails when something stays unsaved. Work without it is only asked about. */
  save?(): Promise<unknown>;
  /** `false` once saving cannot succeed any more, as after lost access: nothing waits for it then. */
  canSave?(): boolean;
  /** A link that the editor serves on the page itself. */
  ownsLink?(link: HTMLAnchorElement): boolean;
  /** The record's newest revision, for a form that waited and has a `projectRevision`. */
  revision?(): number;
  /** Says why a link or a form did not go on. */
  toast?(message: string): void;
  question?: string;
}

const registered = new Map<UnsavedWork, Element>();

/** Work in a dialog belongs to that dialog, and the page's own to the page. */
const workAround = (element: Element): UnsavedWork[] =>
  [...registered].filter(([, root]) => root.closest('dialog') === element.closest('dialog')).map(([work]) => work);

const unsaved = (): UnsavedWork[] =>
  [...registered].filter(([work, root]) => root.isConnected && work.dirty()).map(([work]) => work);

const isSavable = (work: UnsavedWork): boolean => Boolean(work.save) && work.canSave?.() !== false && work.dirty();

const saveEach = async (works: UnsavedWork[]): Promise<void> => {
  for (const work of works) if (isSavable(work)) await work.save?.();
};

/**
 * Saves what is registered on the page (or in the dialog) that holds `element`; the first failure ends it. Whoever
 * writes and then draws the page again calls it first, or the drawing would take the work along.
 */
export const saveUnsavedWork = (element: Element): Promise<void> => saveEach(workAround(element));

let isGoingOn = false;
let waits = 0;

/** Stops an event, saves, and then does the same again unhindered. Of two that wait, the later one goes on. */
const hold = async (event: Event, works: UnsavedWork[], goOn: () => void): Promise<void> => {
  if (isGoingOn || !works.some(isSavable)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  const turn = ++waits;
  const from = location.hash;
  try {
    await saveEach(works);
    // A form cannot be sent again while its own event is still on its way.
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

/** Forms whose write builds on what the editors hold. */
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
  // Each is bound once, however often it is added. On the window they come before the question about other forms.
  addEventListener('click', holdLink, true);
  addEventListener('submit', holdForm, true);
  addEventListener('beforeunload', askBeforeUnload);
  document.addEventListener('kx-before-hash-route', askBeforeRoute);
};
