/**
 * Sends forms. Only one write of a form runs at a time. A failure leaves the form filled, and shows the server's
 * message where the person is looking. Once the server has accepted a write, the form counts as saved, whatever happens
 * afterwards. After a conflict the newest record is loaded, so that the same form can be checked and saved again.
 */
import { isConflict, mayWorkLater, messageOf } from '../answers.ts';
import { fill, html } from '../markup.ts';
import { unfold } from '../page/folds.ts';
import type { ScreenHelpers } from '../room.ts';
import { fileKey, holdBackAgain, isHeldBack, underRequestId } from '../sync/request-ids.ts';
import { tellOfRefusal, whileAwaited, writing } from '../sync/writes.ts';
import { drawLatest, unrefreshedMessage } from './after-write.ts';
import { whileDisabled } from './disabling.ts';
import { describeInvalid, goToField } from './field-messages.ts';
import {
  controlsOf,
  errorLine,
  formKey,
  isStillThere,
  keepPage,
  ownId,
  presentForm,
  revisionsIn,
  valuesIn,
} from './form-values.ts';
import { formSaved, hasTyping } from './typing.ts';

export { errorLine, unrefreshedMessage };

/**
 * How a form gets the newest record after a conflict. `drawn`: the page is redrawn from it, and keeps the typing.
 * `kept`: the page stays, because its status line offers the record, or because the form sends no revision. A function
 * loads the record itself.
 */
export type AfterConflict = 'drawn' | 'kept' | ((form: HTMLFormElement) => Promise<unknown>);

/**
 * A form that stores something needs `onConflict`. With `staysUnsaved`, the sender does not mark the form as saved:
 * searches, filters and previews save nothing, and some forms do it themselves.
 */
type ConflictRule =
  { staysUnsaved?: boolean; onConflict: AfterConflict } | { staysUnsaved: true; onConflict?: AfterConflict };

export type Sending<Answer> = ConflictRule & FormHandlers<Answer>;

/** The page that lists the records created by a form: its name and its address. */
export type ListedIn = readonly [name: string, address: string];

export interface FormHandlers<Answer> {
  /**
   * Checks the form and sends it. Only an error thrown here means that nothing was saved. `data` includes the pressed
   * button. The request id stays the same as long as the same entries have had no answer.
   */
  send(form: HTMLFormElement, data: FormData, requestId: string): Promise<Answer> | Answer;
  /** Loads the code for this row, if it is loaded late. */
  ready?(): Promise<unknown>;
  /** Further contents of the request, besides the form's fields. If it changes, so does the request id. */
  beside?(form: HTMLFormElement): unknown;
  /** Disables the form while it is sent. Without this, text typed in the meantime is kept as unsaved. */
  inert?: boolean;
  /** Runs after the server has accepted the write; usually `drawAfterWrite`. */
  saved?(answer: Answer, form: HTMLFormElement): unknown;
  /** The message for somebody who has opened another page in the meantime, if `saved` only updates the page. */
  elsewhere?: string;
  /** The name of the field that a server message is about. */
  fieldOf?(message: string, form: HTMLFormElement): string | undefined;
  /** Runs after a failure was shown in the form. */
  failed?(message: string, form: HTMLFormElement): void;
  /** For pages that only create something: where to check whether a try without an answer was saved. */
  listedIn?: ListedIn | ((form: HTMLFormElement) => ListedIn | undefined);
  /** A text before the server's message. */
  lead?: string;
  /** A text after the server's message, unless there is more to say about a conflict. */
  tail?: string;
}

/** Connects the types of a form row: the answer of `send` is the parameter of `saved`. */
export const sending = <Answer, Row extends object>(row: Row & Sending<Answer>): Row & Sending<unknown> =>
  row as Row & Sending<unknown>;

// Browsers show no message for a field inside a closed fold, and the form would not be sent without any reason. So open
// the fold.
document.addEventListener('invalid', (event) => event.defaultPrevented || unfold(event.target as Element), true);

const clearRefusal = (form: HTMLFormElement | null): void =>
  form?.querySelector(':scope > .form-error')?.replaceChildren();

// Clear the old message at the click, which Enter triggers too. If the browser then finds an invalid field, there is no
// `submit` event.
document.addEventListener(
  'click',
  ({ target }) => {
    const pressed = (target as Element).closest<HTMLButtonElement>('button, input');
    if (pressed?.type === 'submit') clearRefusal(pressed.form);
  },
  true,
);

/** Needed to show messages outside the form, and to redraw the page if there is one. */
export type Sender = Pick<ScreenHelpers, 'toast'> & Partial<Pick<ScreenHelpers, 'render'>>;

/** Shown after the server's message, which says what has changed. */
export const conflictMessage = 'What you typed is kept; check it against the newest version before you save again.';

const submitButtons = (form: HTMLFormElement): HTMLButtonElement[] =>
  ([...form.elements] as HTMLButtonElement[]).filter(({ type }) => type === 'submit');

/** Loads the newest record. Returns `false` if there is none, or if the conflict was about something else. */
const renew = async <Answer>(
  form: HTMLFormElement,
  { onConflict }: Sending<Answer>,
  failure: unknown,
  { render, toast }: Sender,
): Promise<boolean> => {
  const before = revisionsIn(form);
  // After a try without an answer, the newer record may be the person's own, so even a page that is otherwise `kept` is
  // redrawn.
  const isDrawn = render && (onConflict === 'drawn' || (isHeldBack(failure) && typeof onConflict !== 'function'));
  if (isDrawn) await drawLatest({ render, toast });
  else if (typeof onConflict === 'function') await onConflict(form);
  else return false;
  const present = presentForm(form);
  return isHeldBack(failure) || !isDrawn || !before || !present.isConnected || revisionsIn(present) !== before;
};

/** Names the page to check, with a link that opens another tab, so that the typing stays. */
export const leadToList = (
  form: HTMLFormElement,
  failure: unknown,
  listedIn: FormHandlers<unknown>['listedIn'],
): void => {
  const line = errorLine(form);
  const [before, after] = line.textContent.split('the page');
  const list = typeof listedIn === 'function' ? listedIn(form) : listedIn;
  if (!list || after === undefined || !isHeldBack(failure)) return;
  const [name, address] = list;
  fill(line, html`${before}<a href="${address}" target="_blank" rel="noopener">${name}</a>${after}`);
};

const reportFailure = async <Answer>(
  sent: HTMLFormElement,
  row: Sending<Answer>,
  failure: unknown,
  sender: Sender,
): Promise<void> => {
  const isRenewed =
    sent.isConnected &&
    isConflict(failure) &&
    (await renew(sent, row, failure, sender).catch((unread) => {
      // The record is gone, or the person may no longer read it: trying again would not help.
      if (!mayWorkLater(unread)) return isHeldBack(failure);
      holdBackAgain(failure);
      return false;
    }));
  const form = presentForm(sent);
  // The person has opened another page, or the redrawn page no longer needs this form. A dialog stays open on other
  // pages.
  if (!(form.closest('dialog')?.isConnected ?? isStillThere(form))) {
    sender.toast(messageOf(failure));
    if (!isRenewed || !hasTyping(sent)) return;
    return import('./unplaced-typing.ts').then(
      ({ offerToCopy }) => offerToCopy([sent], messageOf(failure)),
      () => {},
    );
  }
  if (!isRenewed) tellOfRefusal(form, failure);
  const hint = isRenewed ? !isHeldBack(failure) && ` ${conflictMessage}` : row.tail;
  const message = messageOf(failure) + (hint || '');
  const dialog = form.closest('dialog');
  // If the dialog was closed while its form was being sent, open it again to show the message.
  if (dialog && !dialog.open && dialog.isConnected) dialog.showModal();
  // The redraw may have closed the fold around the form.
  unfold(form);
  const name = row.fieldOf?.(message, form);
  const field = name ? form.elements.namedItem(name) : null;
  if (field instanceof HTMLElement) goToField(describeInvalid(field, message));
  else {
    const line = errorLine(form);
    line.textContent = (row.lead ?? '') + message;
    leadToList(form, failure, row.listedIn);
    // Enter sends a form from any of its fields, which may be far above this line.
    line.scrollIntoView({ block: 'nearest' });
  }
  row.failed?.(messageOf(failure), form);
};

const isButton = (control: Element): boolean => /^(hidden|submit|button)$/.test((control as HTMLInputElement).type);

/**
 * Identifies a try without an answer: its form, and what was sent. For a form that is a single button, only the action
 * counts: at another revision of its record, it is still the same request.
 */
const wishOf = (form: HTMLFormElement, data: FormData): [sender: string, said: unknown] => {
  const said = [...data].map(([name, value]) => [name, value instanceof File ? value.name && fileKey(value) : value]);
  if (![...form.elements].every(isButton)) return [formKey(form), said];
  const wish = said.filter(([name = '']) => !/revision|version|basis/i.test(name));
  return [formKey(form) + JSON.stringify(wish), wish];
};

const write = async <Answer>(
  form: HTMLFormElement,
  data: FormData,
  row: Sending<Answer>,
  sender: Sender,
): Promise<boolean> => {
  const values = valuesIn(form);
  const [by, wish] = wishOf(form, data);
  const send = async (requestId: string): Promise<Answer> => row.send(form, data, requestId);
  let answer: Answer;
  try {
    if (row.ready) await row.ready();
    answer = await whileDisabled(row.inert ? [form] : [], () =>
      row.onConflict ? underRequestId(by, [wish, row.beside?.(form)], send) : writing(() => send(crypto.randomUUID())),
    );
  } catch (failure) {
    await reportFailure(presentForm(form), row, failure, sender);
    return false;
  }
  const present = presentForm(form);
  const isSeen = isStillThere(form);
  if (!row.staysUnsaved) formSaved(present, values);
  try {
    await row.saved?.(answer, present);
    if (row.elsewhere && !isSeen) sender.toast(row.elsewhere);
  } catch {
    sender.toast(unrefreshedMessage);
  }
  return true;
};

/** Opens another page after a form was saved, unless the person has already opened one. */
export const goOn = (form: HTMLFormElement, hash: string, go: (hash: string) => void): void => {
  if (isStillThere(form) || location.hash === hash) go(hash);
};

/** Handles a form without a row: neither the browser nor the page's dispatcher sends it. */
export const onSubmit = (form: HTMLFormElement, run: (event: SubmitEvent) => unknown): void =>
  form.addEventListener('submit', (event) => {
    event.preventDefault();
    event.stopPropagation();
    void whileAwaited(() => run(event));
  });

/** `data-record` is for forms that change one record together, but send no id. */
const recordOf = (form: HTMLFormElement): string | undefined => form.dataset.record || form.dataset.id || ownId(form);

/** The other forms that contain a revision of the same record. */
const formsOnSameRecord = (form: HTMLFormElement): HTMLFormElement[] => {
  const record = revisionsIn(form) && recordOf(form);
  if (!record) return [];
  return [...document.forms].filter((other) => other !== form && recordOf(other) === record && revisionsIn(other));
};

const underWay = new Set<HTMLFormElement>();
/** A redraw during a write gives the form new buttons, which can be pressed. */
const underWayMessage = 'What you sent before is still on its way. Try again in a moment.';

/** Sends a form. Returns `true` if the server has accepted it. */
export const sendForm = async <Answer>(
  form: HTMLFormElement,
  row: Sending<Answer>,
  sender: Sender,
  pressed?: HTMLElement | null,
): Promise<boolean> => {
  if ([...underWay].some((other) => presentForm(other) === form)) {
    sender.toast(underWayMessage);
    return false;
  }
  // The value of a number or date that the browser cannot read ("40-50") is empty. Also a draft must not lose it.
  // Neither may it lose a name that was typed into a search, but not chosen.
  const unread =
    controlsOf(form).find(({ willValidate, validity }) => willValidate && validity.badInput) ??
    form.querySelector<HTMLElement>(':is([data-remote-search], [data-new-genre-search]):invalid');
  if (unread) {
    goToField(describeInvalid(unread));
    return false;
  }
  const buttons = submitButtons(form);
  // Read the data before disabling the buttons: a disabled one is not included.
  const data = new FormData(
    form,
    buttons.find((button) => button === pressed),
  );
  // Other forms of the same record would be refused until they are redrawn with its new revision.
  const besides = row.staysUnsaved ? [] : formsOnSameRecord(form).flatMap(submitButtons);
  underWay.add(form);
  keepPage(form);
  clearRefusal(form);
  try {
    return await whileDisabled([...buttons, ...besides], () => write(form, data, row, sender));
  } finally {
    underWay.delete(form);
  }
};
