/** A player's reply: by hand, or from suggestions that the server derives from their availability. */
import { messageOf } from '../../kit/answers.ts';
import { area, select } from '../../kit/forms/form-controls.ts';
import { errorLine } from '../../kit/forms/form-values.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { actions, button, fold, hint, panel, stack, submitButton } from '../../kit/parts.ts';
import type { AvailabilityWindow, BandRehearsalPoll, RehearsalSuggestions } from '../../records/rehearsal-records.ts';
import { rehearsalForm } from './rehearsal-form.ts';
import { replyLabel, replyLabels, slotLabel } from './rehearsal-words.ts';
import { addButton, readBlocks, say, type TimeBlock, timeBlocks, timeOf } from './time-blocks.ts';

/**
 * The state to fill in travels in `data-reply`, where '' would stand for no response.
 */
const fillButton = (state: string, label: string) =>
  button(label, { small: true, attributes: html`data-rehearsal="fill" data-reply="${state}"` });

/**
 * Draws one select per slot, each with an empty, hidden hint beside it. `suggest` later reveals
 * those hints, and `checkWindows` reads their hidden state, so every select needs its own hint
 * within the same `.rehearsal-reply`.
 */
export const replyForm = (band: string, poll: BandRehearsalPoll, windows: readonly TimeBlock[]): Markup => {
  // `toSorted` copies, so the slots of the poll keep their own order while the form shows them by
  // start time.
  const choices = poll.slots
    .toSorted((one, other) => one.from - other.from)
    .map(
      (slot) => html`<div class="rehearsal-reply">
        ${select(`reply-${slot.id}`, slotLabel(slot), Object.entries(replyLabels), poll.mine?.answers[slot.id], html`data-slot="${slot.id}"`)}
        ${hint('', { attributes: html`data-suggestion hidden` })}
      </div>`,
    );
  // The fold starts open when there are windows to show, so that typed ones don't vanish from
  // sight when the form is drawn again.
  const body = html`${actions([fillButton('available', 'All available'), fillButton('unavailable', 'All unavailable')])}
    ${stack(choices, { gap: 'tight' })}
    ${fold(
      'Use availability windows',
      stack([
        hint('Add when you are free or blocked. Partial overlaps suggest Maybe. Your manual choices take priority.'),
        timeBlocks('window', windows),
        actions([
          addButton('window'),
          button('Preview and fill suggestions', { attributes: html`data-rehearsal="preview"` }),
        ]),
      ]),
      { open: windows.length > 0 },
    )}
    ${area('note', 'Note for the band (optional)', poll.mine?.note, html`maxlength="600" rows="2"`)}`;
  const form = rehearsalForm('respond', { band, poll }, { body, actions: submitButton('Save availability') });
  return panel('Your availability', form, { line: `Times are shown in ${poll.timeZone}.` });
};

/**
 * The selector takes only the selects of slots. The selects inside the window blocks lack
 * `data-slot` and so never count as answers.
 */
const choicesOf = (form: HTMLFormElement) => [...form.querySelectorAll<HTMLSelectElement>('select[data-slot]')];

/**
 * Slots without a response are left out rather than sent as ''. With 'maybe' for slot a and
 * nothing for slot b, the result is `{ a: 'maybe' }`.
 */
export const readAnswers = (form: HTMLFormElement): Record<string, string> =>
  Object.fromEntries(choicesOf(form).flatMap(({ dataset, value }) => (value ? [[dataset.slot, value]] : [])));

/** Where the value of a choice came from since the form was drawn. */
const origins = new WeakMap<Element, 'manual' | 'suggested'>();

/** Whether a suggestion leaves this choice as it is. */
const isKept = (choice: HTMLSelectElement): boolean => {
  // A choice made by hand is kept even when it is empty. One without an origin is kept only if it
  // has a value, since that is the answer it was drawn with. A suggested one may be replaced by
  // the next preview.
  const origin = origins.get(choice);
  return origin === 'manual' || (!origin && choice.value !== '');
};

/** Refuses windows that were typed but never previewed: only the answers are saved. */
export const checkWindows = (form: HTMLFormElement): void => {
  // The window type doesn't count as typing, because its select has a value from the start.
  const isTyped = readBlocks(form).some(({ date, start, end }) => date || start || end);
  // A preview reveals the hint of every slot, so one that is still hidden means that no preview
  // has run since the form was drawn.
  const isPreviewed = !form.querySelector('[data-suggestion][hidden]');
  // If every choice would be kept anyway, a preview could not change an answer, and the windows
  // don't block saving.
  if (isTyped && !isPreviewed && !choicesOf(form).every(isKept))
    throw new Error('Your windows are not in your answers yet. Press “Preview and fill suggestions” first.');
};

export const markManual = (choice: Element): void => void origins.set(choice, 'manual');

/** Sets a choice as a person would, so that it counts as typed. */
const choose = (choice: HTMLSelectElement, state: string): void => {
  choice.value = state;
  // Setting `value` from code fires no event, so listeners for `input` would miss the change. It
  // has to bubble to reach those further up the page.
  choice.dispatchEvent(new Event('input', { bubbles: true }));
};

/**
 * Overwrites every choice, including those made by hand.
 */
export const fillReplies = (form: HTMLFormElement, state: string): void => {
  for (const choice of choicesOf(form)) choose(choice, state);
  say(form, 'Responses filled. Change any exceptions before saving.');
};

const suggest = (choice: HTMLSelectElement, suggestion = ''): void => {
  // Asked before `choose` runs, because that changes the value on which the answer depends.
  const staysAsItIs = isKept(choice);
  if (!staysAsItIs) {
    choose(choice, suggestion);
    // Set after `choose`, whose event runs its listeners before it returns. A listener that marks
    // the choice as manual would otherwise have the last word, and later previews could no longer
    // update it.
    origins.set(choice, 'suggested');
  }
  const line = choice.closest('.rehearsal-reply')?.querySelector('[data-suggestion]') as HTMLElement;
  // Revealed for kept choices too, since `checkWindows` takes a hidden hint as a missing preview.
  line.hidden = false;
  line.textContent = suggestion
    ? `Window suggests ${replyLabel(suggestion)}${staysAsItIs ? ' · your choice kept' : ''}`
    : 'No overlap with a window';
};

export const previewWindows = async (
  form: HTMLFormElement,
  ask: (windows: AvailabilityWindow[]) => Promise<RehearsalSuggestions>,
): Promise<void> => {
  // `timeOf` picks out the time fields, so the `key` of a block, which only the page needs, is not
  // sent.
  const windows = readBlocks(form).map((block) => ({ ...timeOf(block), state: block.state ?? 'unavailable' }));
  if (!windows.length) return say(form, 'Add at least one availability window.');
  try {
    const { answers } = await ask(windows);
    // A slot without an answer gets the default '', which clears an earlier suggestion but leaves
    // a kept choice alone. As the loop starts only after the reply has arrived, a failed request
    // changes no choice.
    for (const choice of choicesOf(form)) suggest(choice, answers[choice.dataset.slot ?? '']);
    errorLine(form).textContent = '';
    say(form, 'Suggestions are ready to review. Save availability when you’re done.');
  } catch (failure) {
    say(form, messageOf(failure));
  }
};
