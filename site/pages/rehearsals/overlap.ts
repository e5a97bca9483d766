/** Who can come at which candidate time, and the form that confirms one of the times. */
import { area, input, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import {
  actions,
  button,
  cards,
  fold,
  foldList,
  hint,
  panel,
  section,
  submitButton,
  table,
  toned,
  toneOf,
} from '../../kit/parts.ts';
import type { BandRehearsalPoll, PlayerReply, RehearsalSlot, ReplyCounts } from '../../records/rehearsal-records.ts';
import { rehearsalForm } from './rehearsal-form.ts';
import { isAhead, needLabel, playerLine, replyLabel, slotLabel } from './rehearsal-words.ts';

/**
 * Decides both whether a time gets its review button and whether the confirm form is drawn. The
 * two must agree, since reviewTime expects the form's select to be on the page.
 */
export const mayConfirm = ({ manage, state }: BandRehearsalPoll): boolean =>
  manage && (state === 'open' || state === 'closed');

export const playerList = (players: readonly PlayerReply[]): Markup =>
  html`<ul class="rehearsal-lines">${players.map((player) => html`<li>${playerLine(player)}</li>`)}</ul>`;

const counted = ({ available, unavailable, maybe, unanswered }: ReplyCounts): string =>
  `${available} available · ${unavailable} unavailable · ${maybe} maybe · ${unanswered} unanswered`;

/**
 * For a required player anything other than "available" blocks, so "maybe" and a missing answer
 * count as well as a refusal. Optional players are never blockers.
 */
const blockersOf = ({ answers }: RehearsalSlot) =>
  answers.filter(({ required, state }) => required && state !== 'available');

/**
 * The order of the checks sets the priority. With two required players available and one maybe,
 * nobody is unavailable, so the time is waiting. If one of them is unavailable, that outranks any
 * open answers.
 */
const resultOf = ({ complete, required }: RehearsalSlot): Markup => {
  if (complete) return toned('good', 'All required players available');
  return required.unavailable
    ? toned('stopped', 'Required player unavailable')
    : toned('attention', 'Waiting for required availability');
};

/**
 * The review button appears only on times still ahead, as the confirm form offers just those.
 * Choosing a value that the select does not have would leave it with nothing selected.
 */
const slotCard = (poll: BandRehearsalPoll, slot: RehearsalSlot): Markup =>
  panel(
    slotLabel(slot),
    [
      hint(counted(slot.required)),
      fold(blockersOf(slot).length ? 'Check blockers and optional replies' : 'View everyone’s replies', [
        hint(`Optional · ${counted(slot.optional)}`),
        playerList(slot.answers),
      ]),
      mayConfirm(poll) &&
        isAhead(slot) &&
        actions(
          button('Review this time', { small: true, attributes: html`data-rehearsal="review" data-slot="${slot.id}"` }),
        ),
    ],
    { level: 3, line: resultOf(slot), className: 'rehearsal-slot' },
  );

/**
 * One row for each time and one column for each participant.
 */
const comparison = ({ participants, slots }: BandRehearsalPoll): Markup =>
  table({
    label: 'Current candidate times',
    matrix: true,
    rows: slots,
    columns: [
      { label: 'Time', cell: slotLabel },
      ...participants.map(({ name, required }, place) => ({
        label: `${name} · ${needLabel(required)}`,
        kind: 'text' as const,
        // Answers are matched to participants by position, not by id, so each slot's answers must
        // be in the order of poll.participants. A slot with fewer answers falls back to an empty
        // state.
        cell({ answers }: RehearsalSlot) {
          const state = answers[place]?.state ?? '';
          return toned(toneOf(state), replyLabel(state));
        },
      })),
    ],
  });

export const overlapPanel = (poll: BandRehearsalPoll): Markup => {
  // A player is listed for a note or for a stale reply, so the note may be empty when only the
  // stale hint applies.
  const noted = poll.participants.filter(({ note, stale }) => note || stale);
  const notes = html`<ul class="rehearsal-lines">${noted.map(
    ({ name, note, stale }) =>
      html`<li><b>${name}</b> <span class="as-typed">${note}</span>${stale && hint('A retired time had a reply. Check the current times above.')}</li>`,
  )}</ul>`;
  return section(
    'Best overlap',
    [
      !poll.slots.some(({ complete }) => complete) &&
        hint('No time works for everyone yet. Review blockers or add another time.'),
      cards(poll.slots.map((slot) => slotCard(poll, slot))),
      foldList([
        fold('Compare everyone’s answers', [hint('Current candidate times'), comparison(poll)]),
        noted.length > 0 && fold('Player notes and stale replies', notes),
      ]),
      poll.missing.length > 0 && hint('Players who left the roster are excluded from these counts.'),
    ],
    { attributes: html`aria-label="Availability overlap"` },
  );
};

/**
 * The text for a time in the confirm form. A time can be incomplete without having a blocker, when
 * none of its answers is from a required player: with four optional players it reads "No current
 * required players. · 4 invited."
 */
const checkLine = (slot: RehearsalSlot): string => {
  const invited = `${slot.answers.length} invited.`;
  if (slot.complete) return `All required players are available. ${invited}`;
  const blockers = blockersOf(slot).map(({ name, state }) => `${name} · ${replyLabel(state)}`);
  return `${blockers.join(', ') || 'No current required players.'} · ${invited}`;
};

/**
 * Draws the replies to every upcoming time in advance, all hidden. refreshCheck then shows the one
 * whose data-check equals the chosen value, so no request is needed when the choice changes.
 */
export const confirmForm = (band: string, poll: BandRehearsalPoll): Markup => {
  const ahead = poll.slots.filter(isAhead);
  // The first choice has an empty value. Together with "required" on the select, this stops the
  // browser from submitting before a time is chosen, and it matches the hint with the empty
  // data-check.
  const times = [['', 'Choose a candidate time'] as const, ...ahead.map((slot) => [slot.id, slotLabel(slot)] as const)];
  // The checkbox starts disabled as well as hidden. A disabled field is neither validated nor
  // sent, so its "required" does not block a time that all required players can make.
  const body = html`${select('slotId', 'Final time', times, '', html`required data-final-time`)}
    <div class="stack tight" aria-live="polite">
      <p class="hint" data-check="">Choose a time to review its responses.</p>
      ${ahead.map(
        (slot) =>
          html`<div class="stack tight" data-check="${slot.id}" ${!slot.complete && html`data-unresolved`} hidden><p>${checkLine(slot)}</p>${playerList(slot.answers)}</div>`,
      )}
    </div>
    ${input('location', 'Location (optional)', '', 'text', html`maxlength="200"`)}
    ${area('notes', 'Access notes (optional)', '', html`maxlength="1000" rows="2"`)}
    <label class="checkbox-line" hidden><input type="checkbox" name="acknowledged" required disabled> Confirm even though required replies are unresolved</label>`;
  const form = rehearsalForm('confirm', { band, poll }, { body, actions: submitButton('Confirm rehearsal') });
  return panel('Confirm a rehearsal', form);
};

/** Shows the replies to the chosen time, and asks again to confirm if required replies are missing. */
export const refreshCheck = (time: HTMLSelectElement): void => {
  const form = time.form as HTMLFormElement;
  // This must come before the checkbox is set, because the query below looks for an unresolved
  // block that is currently visible.
  for (const check of form.querySelectorAll<HTMLElement>('[data-check]'))
    check.hidden = check.dataset.check !== time.value;
  const box = form.elements.namedItem('acknowledged') as HTMLInputElement;
  // The tick is cleared at each call, so an acknowledgement given for one time does not carry over
  // to another, or through a redraw.
  box.checked = false;
  // A visible block with data-unresolved enables the box and its label, and the form then needs
  // the tick. With a complete time or no choice, both are switched off again.
  box.disabled = !form.querySelector('[data-unresolved]:not([hidden])');
  (box.parentElement as HTMLElement).hidden = box.disabled;
};

/**
 * The button and the select share no form, so the select is found through the page's root element.
 */
export const reviewTime = (pressed: HTMLElement): void => {
  const time = pressed.closest('[data-band-rehearsals]')?.querySelector('[data-final-time]') as HTMLSelectElement;
  time.value = pressed.dataset.slot ?? '';
  // Setting a value from a script fires no event. The bubbling input event lets listeners further
  // up treat this like a choice by the user, which is what brings up the replies for the time.
  time.dispatchEvent(new Event('input', { bubbles: true }));
  time.focus();
};
