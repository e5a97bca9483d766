/**
 * The one ending of an accepted write, for forms and buttons alike. What the server has done stays done: when the
 * page cannot be read again it stays as it is, and the person hears that it was saved all the same.
 */
import { statusOf, unanswered } from '../answers.ts';
import type { ScreenHelpers } from '../room.ts';
import { holdBackAgain, underRequestId } from '../sync/request-ids.ts';
import { whileDisabled } from './disabling.ts';

export const unrefreshedMessage = 'Saved, but the page could not refresh. Reload the page to see the newest version.';

export type Redrawing = Pick<ScreenHelpers, 'render' | 'toast'> & Partial<Pick<ScreenHelpers, 'refresh'>>;

export interface Ending {
  /** Said once the page shows what was saved. */
  message?: string;
  /** The message is one to be glad of. */
  success?: boolean;
  /** It says that somebody's work was approved. */
  approval?: boolean;
  /** The write has changed the session or the catalogue: they are read again first. */
  session?: boolean;
}

/** Draws the page again after a write. Never fails; `false` when the page could not follow, which has been said. */
export const drawAfterWrite = async (
  shell: Redrawing,
  { message, success, approval, session }: Ending = {},
): Promise<boolean> => {
  try {
    if (session) await shell.refresh?.();
    if ((await shell.render({ again: 'saved' })) === false) throw new Error(unrefreshedMessage);
  } catch {
    shell.toast(unrefreshedMessage);
    return false;
  }
  if (message && success) shell.toast(message, { success, ...(approval && { approval }) });
  else if (message) shell.toast(message);
  return true;
};

/** A page's line of success may stand far from the button that was pressed: then a toast says it too. */
export const sayIfOutOfSight = ({ toast }: Pick<Redrawing, 'toast'>, line: string): void => {
  const said = document.querySelector(line);
  const { top = 0 } = said?.getBoundingClientRect() ?? {};
  const { scrollPaddingTop, scrollPaddingBottom } = getComputedStyle(document.documentElement);
  const covered = (padding: string) => Number.parseFloat(padding) || 0;
  const isSeen = top >= covered(scrollPaddingTop) && top <= innerHeight - covered(scrollPaddingBottom);
  if (said?.textContent && !isSeen) toast(said.textContent);
};

/** A form's `onConflict` where the whole page is its record: it is drawn from the newest one, with what was typed. */
export const drawLatest = async (shell: Redrawing): Promise<void> => {
  if (!(await shell.render({ again: 'saved' }))) throw unanswered('unsent', 'The newest version could not be read.');
};

export interface Pressing<Answer> extends Ending {
  /** Only a failure in here means that nothing was saved. */
  send(requestId: string): Promise<Answer>;
  /** What goes into the body and is not written on the button: when it changes, so does the request id. */
  beside?: unknown;
  /** What follows once the server has accepted, before the page is drawn again. */
  saved?(answer: Answer): unknown;
  /** `false` when `saved` has shown all there is to show. */
  draws?: boolean;
}

/**
 * Sends the write of a button, which is held meanwhile. A failure is raised, to be shown as a toast; after a conflict
 * the page is drawn again first, so that the next press is made against the newest record.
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
