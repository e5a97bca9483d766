/**
 * A form has made something new, its answer was lost, and it was corrected before it was sent again. Nothing is made
 * twice: the person goes on with the record that is there, as after any save, and the correction waits in that record's
 * own form. Where it has none, as a message that was sent, the correction stays where it was written.
 */
import { messageOf } from '../answers.ts';
import { arrivals, arrivedMessage, hasArrived } from '../sync/request-ids.ts';
import { writing } from '../sync/writes.ts';
import { goToField } from './field-messages.ts';
import type { Answered, Course, Sender } from './form-sender.ts';
import {
  type Control,
  controlsByKey,
  controlsOf,
  errorLine,
  isStillThere,
  presentForm,
  recordedValue,
  type Said,
} from './form-values.ts';
import { formSaved, isChanged, putBack, type TypedFields, typedIn } from './typing.ts';
import './arrived.css';

/** The answer may lead to another page, which takes its time. */
const pageStands = async (): Promise<void> => {
  do await new Promise((next) => setTimeout(next, 100));
  while (document.querySelector('main[aria-busy=true]'));
};

const isOpen = (form: HTMLFormElement): boolean => form.closest('dialog')?.open ?? isStillThere(form);

/** An amount that was typed as "40" comes back as "$40.00". */
const plain = (text = ''): string => {
  const amount = text.replace(/[$,\s]/g, '');
  return amount && Number.isFinite(Number(amount)) ? `${Number(amount)}` : text.trim();
};

/** A record that was saved has all that it needs: what is empty and required is asked anew with each change. */
const isAskedAnew = (control?: Control): boolean => Boolean(control?.required && !recordedValue(control));

/** How much of what was sent first stands in a form as its record. */
const likeness = (form: HTMLFormElement, typed: TypedFields, sent: Said): number => {
  const controls = controlsByKey(form);
  const wasSent = [...typed].filter(
    ([key, { recorded }]) => sent.get(key) !== recorded && !isAskedAnew(controls.get(key)),
  );
  const isKept = wasSent.filter(([key]) => {
    const control = controls.get(key);
    return control && plain(sent.get(key)) === plain(recordedValue(control));
  });
  return isKept.length / wasSent.length || 0;
};

/** The form that changes the record which was made. Not all that was sent need stand in it, as the reason of a change. */
const formOfRecord = (typed: TypedFields, corrected: TypedFields, sent: Said): HTMLFormElement | undefined => {
  const takesAll = (form: HTMLFormElement): boolean => {
    const controls = controlsByKey(form);
    return [...corrected.keys()].every((key) => controls.has(key));
  };
  const [nearest] = [...document.forms]
    .filter((form) => isOpen(form) && takesAll(form))
    .map((form) => ({ form, is: likeness(form, typed, sent) }))
    .sort((a, b) => b.is - a.is);
  return nearest && nearest.is >= 0.5 ? nearest.form : undefined;
};

/** What was typed is a change of the record as this form has it, and finds no conflict there. */
const write = (form: HTMLFormElement, typed: TypedFields): void => {
  const controls = controlsByKey(form);
  for (const [key, entry] of typed) {
    const control = controls.get(key);
    if (control) entry.recorded = recordedValue(control);
  }
  putBack(form, typed);
};

/** The server answers whoever sends the same once more as it did the first time. */
const earlierAnswer = async <Answer>(refusal: unknown): Promise<Answered<Answer>> => {
  const arrival = arrivals.get(refusal as object);
  for (const again of [...(arrival?.tries.values() ?? [])].reverse()) {
    try {
      return (await writing(again)) as Answered<Answer>;
    } catch (failure) {
      if (hasArrived(failure)) continue;
      arrival?.keep();
      throw failure;
    }
  }
  throw refusal;
};

/** Good news, in the place of a refusal. */
export const sayArrived = (form: HTMLFormElement, message: string): void => {
  const news = document.createElement('span');
  news.className = 'arrived';
  news.textContent = message;
  errorLine(form).replaceChildren(news);
};

/** Says it where the correction stands, and in place of what was said of the first try. */
const tell = (place: HTMLFormElement, message: string, { toast }: Sender): void => {
  sayArrived(place, message);
  goToField(controlsOf(place).find(isChanged) ?? place);
  toast(message);
};

const sinceMessage = `${arrivedMessage} What you changed since stands here, and is still to be saved.`;

/**
 * `renew` fetches the newest record for a form that changes one, and says whether there is one. Fails, and has changed
 * nothing, where the answer of the first try cannot be had.
 */
export const goOnWithArrived = async <Answer>(
  sent: HTMLFormElement,
  { saved }: Pick<Course<Answer>, 'saved'>,
  refusal: unknown,
  sender: Sender,
  renew?: () => Promise<boolean>,
): Promise<void> => {
  const { answer, said } = await earlierAnswer<Answer>(refusal);
  // Drawn anew, a form may have as its record what was typed.
  const typed = typedIn(sent);
  const isRenewed = await renew?.().catch(() => false);
  const form = presentForm(sent);
  if (isRenewed) return tell(form, sinceMessage, sender);
  // The form says what was sent first, and nothing in it is still to be saved.
  formSaved(form, said);
  form.reset();
  // Where the page cannot follow, it is enough to say what became of both.
  await (async () => saved?.(answer, form))().catch(() => {});
  await pageStands();

  const corrected = new Map([...typed].filter(([key, { value }]) => value !== said.get(key)));
  const own = formOfRecord(typed, corrected, said);
  if (own && corrected.size) {
    write(own, corrected);
    return tell(own, sinceMessage, sender);
  }
  const written = presentForm(form);
  if (corrected.size && isOpen(written)) {
    write(written, typed);
    return tell(written, messageOf(refusal), sender);
  }
  const message = `${arrivedMessage} What you changed since is not.`;
  sender.toast(message);
  write(written, corrected);
  const { offerToCopy } = await import('./unplaced-typing.ts');
  offerToCopy([written], message);
};
