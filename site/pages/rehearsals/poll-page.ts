/** The page of one poll. */
import { input } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import {
  actions,
  asTyped,
  button,
  dotted,
  fold,
  hint,
  linkButton,
  note,
  panel,
  sectionHead,
  split,
  stack,
  submitButton,
} from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { BandRehearsalPoll, RehearsalDecision, RehearsalEvent } from '../../records/rehearsal-records.ts';
import { confirmForm, mayConfirm, overlapPanel, playerList } from './overlap.ts';
import { type RehearsalAction, rehearsalForm } from './rehearsal-form.ts';
import { isAhead, phaseStamp, rehearsalsAddress, slotLabel, timeLabel } from './rehearsal-words.ts';
import { replyForm } from './reply-form.ts';
import type { TimeBlock } from './time-blocks.ts';

/**
 * The players and replies come from the event itself rather than from the poll's current
 * participants. The reminder is shown in the time zone of the confirmed slot.
 */
const confirmedPanel = ({ slot, location, notes, acknowledged, people, reminderAt }: RehearsalEvent): Markup =>
  panel(slotLabel(slot), [
    asTyped(location),
    asTyped(notes),
    acknowledged && note('warning', 'Confirmed with unresolved required availability.'),
    fold('Players and replies at confirmation', playerList(people)),
    hint(reminderAt ? `Reminder ${timeLabel(reminderAt, slot.timeZone)}` : 'No scheduled reminder'),
  ]);

/**
 * Offers the moves that the poll's state allows. Each move is a form of its own, so it carries the
 * poll's revision and is sent independently of the others.
 */
const manageTools = (band: string, poll: BandRehearsalPoll): Markup => {
  const { id, state, event } = poll;
  const move = (action: RehearsalAction, pressed: Markup, body?: Markup) =>
    rehearsalForm(action, { band, poll }, { body, actions: pressed });
  const plain = (label: string) => button(label, { submit: true });
  // The value "1" has no meaning of its own, as page only checks whether the mode is in the query.
  const link = (mode: string, label: string) =>
    actions(linkButton(rehearsalsAddress(band, { poll: id, [mode]: '1' }), label));
  const edit = link('edit', 'Edit request');
  const sendHint = hint('Review the times and players below. Sending alerts everyone invited.');
  // All entries are built and then one is picked by state. Editing is offered up to the closing of
  // replies, and after confirmation it gives way to rescheduling, which is offered only while the
  // confirmed time is still ahead.
  const offered = {
    draft: [edit, move('send', submitButton('Send availability request'), sendHint)],
    open: [edit, move('remind', plain('Remind people missing replies')), move('close', plain('Close replies'))],
    closed: [edit, move('reopen', plain('Reopen replies'))],
    confirmed: event && isAhead(event.slot) && link('reschedule', 'Reschedule'),
    cancelled: undefined,
  }[state];
  const cancel = `Cancel ${state === 'confirmed' ? 'rehearsal' : 'request'}`;
  // The field name must stay "reason", because that is what the cancel action reads from the form.
  const reason = input('reason', 'Reason (optional)', '', 'text', html`maxlength="400"`);
  return panel('Manage request', [
    stack(offered, { gap: 'tight', className: 'rehearsal-moves' }),
    fold(cancel, move('cancel', submitButton(cancel, { kind: 'danger' }), reason)),
  ]);
};

/**
 * Words for the history, where actions such as "roster" occur that no form sends. decisionLine
 * prints the raw action when it has no entry here.
 */
const actionNames: Partial<Record<string, string>> = {
  send: 'Availability request sent',
  edit: 'Request updated',
  roster: 'Band roster changed',
  confirm: 'Rehearsal confirmed',
  reschedule: 'Rehearsal released for rescheduling',
  close: 'Replies closed',
  reopen: 'Replies reopened',
  cancel: 'Cancelled',
  remind: 'Reminder sent',
};

/**
 * An entry without its own slot shows the previous one, so a line about a released time can still
 * name it. The default can refer to previous because that is unpacked earlier in the same pattern.
 * The moment of the decision is given in the poll's zone.
 */
const decisionLine = ({ action, at, previous, slot = previous, ...more }: RehearsalDecision, zone: string): Markup =>
  html`<li>${dotted(
    html`<b>${actionNames[action] ?? action}</b>`,
    timeLabel(at, zone),
    slot && slotLabel(slot),
    more.acknowledged && 'Required availability unresolved',
    more.removed?.length ? `Removed ${more.removed.join(', ')}` : '',
    more.reason,
  )}</li>`;

/**
 * Shows the last entry of the history first. toReversed makes a copy, whereas reverse would turn
 * round the poll's own array and flip the order again at the next drawing.
 */
const decisionHistory = ({ history, retired, timeZone }: BandRehearsalPoll): Markup =>
  fold(
    'Decision history',
    stack([
      html`<ul class="rehearsal-lines">${history.toReversed().map((entry) => decisionLine(entry, timeZone))}</ul>`,
      retired.length > 0 &&
        html`<h3>Retired times</h3>
        <ul class="rehearsal-lines">${retired.map(
          (time) =>
            html`<li>${dayLabel(time.date)} ${clockText(time.start)} → ${dayLabel(time.endDate)} ${clockText(time.end)} · ${time.timeZone}</li>`,
        )}</ul>`,
    ]),
  );

/**
 * Puts the page together from parts that each have their own condition. The windows are those the
 * user typed before this drawing, and go to the reply form unchanged.
 */
export const pollMarkup = (band: string, poll: BandRehearsalPoll, windows: readonly TimeBlock[]): Markup => {
  const { state, event, previousEvent, deadline } = poll;
  const isConfirmed = state === 'confirmed';
  // The button stands outside any form, so it carries the band and poll itself for the calendar
  // handler. Unless the poll is confirmed, the same download is labelled as a cancellation.
  const calendar = button(isConfirmed ? 'Add to calendar' : 'Download calendar cancellation', {
    attributes: html`data-rehearsal="calendar" data-band="${band}" data-poll="${poll.id}"`,
  });
  // Parts whose condition fails stay in the array as false or another empty value. The confirm
  // form comes under the same condition as the review buttons in the overlap panel, which depend
  // on it.
  const work = [
    isConfirmed && event && confirmedPanel(event),
    poll.calendarAvailable && actions(calendar),
    poll.respond && replyForm(band, poll, windows),
    poll.slots.length > 0 && overlapPanel(poll),
    mayConfirm(poll) && confirmForm(band, poll),
  ];
  // A cancelled or completed poll gets no tools, even for a manager, and the work then takes the
  // page without a split.
  const manages = poll.manage && state !== 'cancelled' && !poll.completed;
  // The released time is mentioned only while no new one is confirmed. The history appears if
  // there is at least one decision or one retired time: the two lengths are added before the
  // comparison.
  return html`<div class="stack tight">
      ${actions(linkButton(rehearsalsAddress(band), 'All rehearsals', { kind: 'text' }))}
      ${sectionHead(poll.title || 'Untitled rehearsal', { line: phaseStamp(poll), className: 'rehearsal-title' })}
      ${asTyped(poll.purpose)}
      ${deadline ? hint(`Reply by ${timeLabel(deadline, poll.timeZone)}`) : ''}
    </div>
    ${previousEvent && !isConfirmed && note('info', slotLabel(previousEvent.slot), { title: 'Previous time released' })}
    ${manages ? split(work, manageTools(band, poll)) : work}
    ${poll.history.length + poll.retired.length > 0 && decisionHistory(poll)}`;
};
