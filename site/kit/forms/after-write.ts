/**
 * What follows an accepted write, for forms and buttons alike. If the page cannot be loaded again, it stays as it is,
 * and the person is told that the write was saved all the same.
 */
import { statusOf, unanswered } from '../answers.ts';
import type { ScreenHelpers } from '../room.ts';
import { holdBackAgain, underRequestId } from '../sync/request-ids.ts';
import { whileDisabled } from './disabling.ts';
import { hasTyping } from './typing.ts';

export const unrefreshedMessage = 'Saved, but the page could not refresh. Reload the page to see the newest version.';

export type Redrawing = Pick<ScreenHelpers, 'render' | 'toast'> & Partial<Pick<ScreenHelpers, 'refresh'>>;

export interface Ending {
  /** Shown once the page displays what was saved. */
  message?: string;
  /** The message reports good news. */
  success?: boolean;
  /** The message reports that somebody's work was approved. */
  approval?: boolean;
  /** The write has changed the session or the catalogue, so read them again first. */
  session?: boolean;
}

/** Draws the newest version. Text that was written in other forms, and has no field in it, is offered for copying. */
const drawSaved = async ({ render }: Redrawing): Promise<boolean | undefined> => {
  const draw = () => render({ again: 'saved' });
  if (![...document.forms].some(hasTyping)) return draw();
  const texts = await import('./unplaced-typing.ts').catch(() => undefined);
  return texts ? texts.drawBeside(document.forms, draw) : draw();
};

/**
 * Redraws the page after a write. Never fails: returns `false` if the page could not be refreshed, after telling the
 * person.
 */
export const drawAfterWrite = async (
  shell: Redrawing,
  { message, success, approval, session }: Ending = {},
): Promise<boolean> => {
  try {
    if (session) await shell.refresh?.();
    if ((await drawSaved(shell)) === false) throw new Error(unrefreshedMessage);
  } catch {
    shell.toast(unrefreshedMessage);
    return false;
  }
  if (message && success) shell.toast(message, { success, ...(approval && { approval }) });
  else if (message) shell.toast(message);
  return true;
};

/** Shows a page's success message as a toast too, if its line is outside the window. */
export const sayIfOutOfSight = ({ toast }: Pick<Redrawing, 'toast'>, line: string): void => {
  const said = document.querySelector(line);
  const { top = 0 } = said?.getBoundingClientRect() ?? {};
  const { scrollPaddingTop, scrollPaddingBottom } = getComputedStyle(document.documentElement);
  const covered = (padding: string) => Number.parseFloat(padding) || 0;
  const isSeen = top >= covered(scrollPaddingTop) && top <= innerHeight - covered(scrollPaddingBottom);
  if (said?.textContent && !isSeen) toast(said.textContent);
};

/**
 * Use it as a form's `onConflict` if the whole page is its record: redraws the page from the newest record, and keeps
 * the typing.
 */
export const drawLatest = async (shell: Redrawing): Promise<void> => {
  if (!(await shell.render({ again: 'saved' }))) throw unanswered('unsent', 'The newest version could not be read.');
};

export interface Pressing<Answer> extends Ending {
  /** Sends the write. Only an error thrown here means that nothing was saved. */
  send(requestId: string): Promise<Answer>;
  /** Further contents of the request, besides the button's own attributes. If it changes, so does the request id. */
  beside?: unknown;
  /** Runs once the server has accepted the write, before the page is redrawn. */
  saved?(answer: Answer): unknown;
  /** `false` if `saved` has already updated the page. */
  draws?: boolean;
}

/**
 * Sends the write of a button, which is disabled in the meantime. A failure is thrown, to be shown as a toast. After a
 * conflict the page is redrawn first, so that the next press uses the newest record.
 */
export const sendPress = <Answer>(button: HTMLElement, shell: Redrawing, press: Pressing<Answer>): Promise<void> =>
  whileDisabled(button instanceof HTMLButtonElement ? [button] : [], async () => {
    const answer = await underRequestId(JSON.stringify(button.dataset), [press.beside], press.send).catch(
      async (failure) => {
        if (statusOf(failure) === 409) await drawLatest(shell).catch(() => holdBackAgain(failure));
        throw failure;
      },
    );
    try {
      await press.saved?.(answer);
    } catch {
      return shell.toast(unrefreshedMessage);
    }
    if (press.draws !== false) await drawAfterWrite(shell, press);
    else if (press.message) shell.toast(press.message);
  });
