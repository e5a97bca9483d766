/**
 * Sends forms. One write of a form runs at a time; a failure leaves the form filled and says what the
 * server said where the person is looking; once the server has accepted a write, the form counts as
 * saved whatever happens afterwards; and after a conflict the newest record is fetched, so that the
 * same form can be looked at and saved again.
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
 * How a form comes to the newest record after a conflict. The page is `drawn` from it, with what was typed. Or the page
 * is `kept`: its live line offers the record, or the form sends no revision. Or the form fetches the record by itself.
 */
export type AfterConflict = 'drawn' | 'kept' | ((form: HTMLFormElement) => Promise<unknown>);

/**
 * A form that stores something needs `onConflict`. With `staysUnsaved` it says by itself when it is saved; a search, a
 * filter or a preview never does.
 */
type ConflictRule =
  { staysUnsaved?: boolean; onConflict: AfterConflict } | { staysUnsaved: true; onConflict?: AfterConflict };

export type Sending<Answer> = ConflictRule & FormHandlers<Answer>;

/** The page that lists what a form makes: its name and its address. */
export type ListedIn = readonly [name: string, address: string];

export interface FormHandlers<Answer> {
  /**
   * Checks the form and sends it. Only a failure in here means that nothing was saved. `data` holds the pressed
   * button too; the request id stays the same for as long as the same entries have had no answer.
   */
  send(form: HTMLFormElement, data: FormData, requestId: string): Promise<Answer> | Answer;
  /** Fetches the code behind this row, where it comes late. */
  ready?(): Promise<unknown>;
  /** What else goes into the body, beside the form's entries: when it changes, so does the request id. */
  beside?(form: HTMLFormElement): unknown;
  /** Nothing can be typed while the form is sent. Otherwise what is typed meanwhile is kept, still to be saved. */
  inert?: boolean;
  /** What follows once the server has accepted; most often `drawAfterWrite`. */
  saved?(answer: Answer, form: HTMLFormElement): unknown;
  /** Said to whoever has turned to another page meanwhile, where `saved` only shows what was saved. */
  elsewhere?: string;
  /** The name of the field that a message of the server speaks of. */
  fieldOf?(message: string, form: HTMLFormElement): string | undefined;
  /** What follows once a failure stands in the form. */
  failed?(message: string, form: HTMLFormElement): void;
  /** Where a page that only creates something sends people to look for a try without an answer. */
  listedIn?: ListedIn | ((form: HTMLFormElement) => ListedIn | undefined);
  /** Said before the server's message. */
  lead?: string;
  /** Said after it, unless there is more to say of a conflict. */
  tail?: string;
}

/** Gives a form its types: the answer of `send` is what `saved` receives. */
export const sending = <Answer, Row extends object>(row: Row & Sending<Answer>): Row & Sending<unknown> =>
  row as Row & Sending<unknown>;

// The browser points at no field that is folded away: its form would not be sent, and not say why.
document.addEventListener('invalid', (event) => event.defaultPrevented || unfold(event.target as Element), true);

const clearRefusal = (form: HTMLFormElement | null): void =>
  form?.querySelector(':scope > .form-error')?.replaceChildren();

// Enter presses the button too. An attempt that the browser holds back at a field is never sent.
document.addEventListener(
  'click',
  ({ target }) => {
    const pressed = (target as Element).closest<HTMLButtonElement>('button, input');
    if (pressed?.type === 'submit') clearRefusal(pressed.form);
  },
  true,
);

/** Says what cannot be said in the form itself, and draws the page again where there is one. */
export type Sender = Pick<ScreenHelpers, 'toast'> & Partial<Pick<ScreenHelpers, 'render'>>;

/** Follows the server's own words, which say what changed. */
export const conflictMessage = 'What you typed is kept; check it against the newest version before you save again.';

const submitButtons = (form: HTMLFormElement): HTMLButtonElement[] =>
  ([...form.elements] as HTMLButtonElement[]).filter(({ type }) => type === 'submit');

/** Fetches the newest record; `false` where there is none, or the conflict was about something else. */
const renew = async <Answer>(
  form: HTMLFormElement,
  { onConflict }: Sending<Answer>,
  failure: unknown,
  { render, toast }: Sender,
): Promise<boolean> => {
  const before = revisionsIn(form);
  // What the person may have saved themselves is no news to decide about, nor need the form have a revision.
  const isDrawn = render && (onConflict === 'drawn' || (isHeldBack(failure) && typeof onConflict !== 'function'));
  if (isDrawn) await drawLatest({ render, toast });
  else if (typeof onConflict === 'function') await onConflict(form);
  else return false;
  const present = presentForm(form);
  return isHeldBack(failure) || !isDrawn || !before || !present.isConnected || revisionsIn(present) !== before;
};

/** Names the page to look at, and leads there in another tab: what is typed stays. */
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
      // Nothing newer is an answer too.
      if (!mayWorkLater(unread)) return isHeldBack(failure);
      holdBackAgain(failure);
      return false;
    }));
  const form = presentForm(sent);
  // The person has gone on to another page, or the newest record needs this form no more. A dialog comes with them.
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
  // A dialog that was closed while its form was under way opens again, so that the message is seen.
  if (dialog && !dialog.open && dialog.isConnected) dialog.showModal();
  // Drawn again, the page may have closed the fold that the form stands in.
  unfold(form);
  const name = row.fieldOf?.(message, form);
  const field = name ? form.elements.namedItem(name) : null;
  if (field instanceof HTMLElement) goToField(describeInvalid(field, message));
  else {
    const line = errorLine(form);
    line.textContent = (row.lead ?? '') + message;
    leadToList(form, failure, row.listedIn);
    // Enter sends a form from any of its fields, far above this line.
    line.scrollIntoView({ block: 'nearest' });
  }
  row.failed?.(messageOf(failure), form);
};

const isButton = (control: Element): boolean => /^(hidden|submit|button)$/.test((control as HTMLInputElement).type);

/**
 * Whose try had no answer, and what it said. A form that is one button has nothing to correct: once it does something
 * else, that is another wish, and at another revision of its record it is the same one.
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

/** Takes the person on from a saved form. Whoever has turned to another page meanwhile stays there. */
export const goOn = (form: HTMLFormElement, hash: string, go: (hash: string) => void): void => {
  if (isStillThere(form) || location.hash === hash) go(hash);
};

/** Serves a form that has no row: the browser does not send it, and the page's dispatcher does not hear of it. */
export const onSubmit = (form: HTMLFormElement, run: (event: SubmitEvent) => unknown): void =>
  form.addEventListener('submit', (event) => {
    event.preventDefault();
    event.stopPropagation();
    void whileAwaited(() => run(event));
  });

/** `data-record` is for forms that change one record together without an id to send. */
const recordOf = (form: HTMLFormElement): string | undefined => form.dataset.record || form.dataset.id || ownId(form);

/** The other forms that name the same record at a revision. */
const formsOnSameRecord = (form: HTMLFormElement): HTMLFormElement[] => {
  const record = revisionsIn(form) && recordOf(form);
  if (!record) return [];
  return [...document.forms].filter((other) => other !== form && recordOf(other) === record && revisionsIn(other));
};

const underWay = new Set<HTMLFormElement>();
/** A form that was drawn again while it is sent has buttons that can be pressed. */
const underWayMessage = 'What you sent before is still on its way. Try again in a moment.';

/** Sends a form; `true` when the server has accepted it. */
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
  const buttons = submitButtons(form);
  // Read before the buttons are held: a disabled one says nothing.
  const data = new FormData(
    form,
    buttons.find((button) => button === pressed),
  );
  // What else changes the record would be refused until it is drawn at its new revision.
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
