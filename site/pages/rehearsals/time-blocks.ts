/** The blocks in which candidate times and availability windows are typed. */
import { timeField } from '../../kit/forms/clock-fields.ts';
import { input, select } from '../../kit/forms/form-controls.ts';
import { built, html, type Markup } from '../../kit/markup.ts';
import { actions, button, fieldset, fold, formGrid } from '../../kit/parts.ts';
import type { AvailabilityWindow, RehearsalTime } from '../../records/rehearsal-records.ts';

type Kind = 'time' | 'window';

/** With `key`, typing finds its block again after a redraw. */
export type TimeBlock = Partial<AvailabilityWindow> & { key: string };

/**
 * `addBlock` holds both kinds to this number; drawing blocks that already exist does not check it.
 */
const mostBlocks = 20;

/**
 * The empty value comes first and stands for no choice, which suits times that occur only once.
 */
export const foldChoices = [
  ['', 'Choose only if the clock repeats'],
  ['earlier', 'Earlier occurrence'],
  ['later', 'Later occurrence'],
] as const;

const windowTypes = [
  ['unavailable', 'Unavailable'],
  ['available', 'Available'],
] as const;

/**
 * Both kinds share their time fields, and only a window has a type. The fold opens by itself once
 * either occurrence is set, so a stored choice is not overlooked.
 */
const timeBlock = (kind: Kind, time: TimeBlock): Markup =>
  fieldset(
    kind === 'time' ? 'Candidate time' : 'Availability window',
    html`${kind === 'window' && select('state', 'Window type', windowTypes, time.state)}
    ${formGrid(
      [
        input('date', 'Start date', time.date, 'date'),
        timeField('start', 'Start time', time.start),
        input('endDate', 'End date (same day if blank)', time.endDate, 'date'),
        timeField('end', 'End time', time.end),
      ],
      { short: true },
    )}
    ${fold(
      'Repeated daylight-saving hour',
      formGrid([
        select('startFold', 'Start occurrence', foldChoices, time.startFold),
        select('endFold', 'End occurrence', foldChoices, time.endFold),
      ]),
      { open: Boolean(time.startFold || time.endFold) },
    )}
    ${actions(button(`Remove ${kind}`, { small: true, attributes: html`data-rehearsal="remove"` }))}`,
    { className: 'panel', attributes: html`data-time-block data-key="${time.key}"` },
  );

/**
 * The kind is written on the container so that `addBlock` can read it back and draw a matching
 * block.
 */
export const timeBlocks = (kind: Kind, times: readonly TimeBlock[]): Markup =>
  html`<div class="rehearsal-times" data-time-blocks="${kind}">${times.map((time) => timeBlock(kind, time))}</div>`;

export const addButton = (kind: Kind): Markup => button(`Add a ${kind}`, { attributes: html`data-rehearsal="add"` });

/**
 * The field names repeat in every block, so each block is read on its own; form data for the whole
 * form would mix them. Blank fields come back as '', not as missing. `key` is set last, from the
 * block's own attribute.
 */
export const readBlocks = (form: HTMLFormElement): TimeBlock[] =>
  [...form.querySelectorAll<HTMLFieldSetElement>('[data-time-block]')].map((block) => ({
    ...Object.fromEntries(
      [...block.querySelectorAll<HTMLInputElement>('[name]')].map(({ name, value }) => [name, value]),
    ),
    key: block.dataset.key ?? '',
  }));

/** A block in the form that the server expects. */
export const timeOf = ({ date, start, endDate, end, startFold, endFold }: Partial<RehearsalTime>): RehearsalTime => ({
  date: date ?? '',
  start: start ?? '',
  endDate: endDate ?? '',
  end: end ?? '',
  startFold: startFold ?? '',
  endFold: endFold ?? '',
});

/**
 * Only a status line directly under the form is used. Without one, nothing happens; an empty text
 * clears the message.
 */
export const say = (form: HTMLFormElement, text: string): void =>
  form.querySelector(':scope > .status-line')?.replaceChildren(text);

export const addBlock = (form: HTMLFormElement): void => {
  const blocks = form.querySelector('[data-time-blocks]') as HTMLElement;
  // With 19 blocks one more is added; with 20 the press only brings up the message.
  if (blocks.childElementCount >= mostBlocks) say(form, `Up to ${mostBlocks} times can be added.`);
  else {
    // A fresh random key tells the new block apart from all others, even while its fields are
    // still blank.
    blocks.append(built(timeBlock(blocks.dataset.timeBlocks as Kind, { key: crypto.randomUUID() })));
    // Sent once the block is in the page, so listeners further up find its fields when the event
    // reaches them.
    blocks.dispatchEvent(new Event('kx-fields-drawn', { bubbles: true }));
    // Takes the reader straight to the first field of the new block.
    blocks.lastElementChild?.querySelector<HTMLElement>('[name=date]')?.focus();
  }
};

export const removeBlock = (form: HTMLFormElement, pressed: HTMLElement): void => {
  pressed.closest('[data-time-block]')?.remove();
  // The pressed button goes away with its block and would take the keyboard focus along, so the
  // focus moves to the button for adding.
  form.querySelector<HTMLElement>('[data-rehearsal=add]')?.focus();
  // Clears an earlier message, such as the one about the limit, which no longer holds after a
  // removal.
  say(form, '');
};
