/** The rehearsal room: four practice seats, whose holders complete their steps in order. */
import { personOptions } from '../../crew/shared/crew-people.ts';
import { path } from '../../kit/answers.ts';
import { input, required } from '../../kit/forms/form-controls.ts';
import { searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { meter } from '../../kit/parts/figures.ts';
import { cards, dotted, formGrid, note, panel, recordList, recordRow, stack } from '../../kit/parts.ts';
import { isBeingEdited } from '../../kit/sync/live-page.ts';
import { poll } from '../../kit/sync/poller.ts';
import type { RehearsalRoom, RehearsalSeat, RehearsalShows } from '../../records/flow-records.ts';
import { afterLastStep, asksForCode, seatLabels } from '../shared/flow-words.ts';
import { card, cueLabel, dateLabel, factRows, form, list, muted, words } from './flow-forms.ts';
import type { FlowTool } from './tools.ts';

const showList = ({ managed, assigned }: RehearsalShows): Markup => {
  // The date is optional because rows for assigned seats are made without one; their line is then
  // left empty.
  const row = (id: string, title: string, date?: string) =>
    recordRow({ title, href: path`#/work/flow/rehearsal/${id}`, line: date && dateLabel(date) });
  return stack([
    panel(
      'Choose a show',
      recordList(
        managed.map(({ id, title, date }) => row(id, title, date)),
        { empty: 'A show editor can set up a rehearsal.' },
      ),
    ),
    panel(
      'Your rehearsal seats',
      recordList(
        assigned.map(({ id, title }) => row(id, title)),
        { empty: 'You have no assigned rehearsal seats.' },
      ),
    ),
  ]);
};

/**
 * All of the room's forms pass through here, so each carries the revision that was on screen when
 * it was drawn. Forms for a seat take its role as their key; the settings forms have no role and
 * use an empty one.
 */
const write = ({ id, revision }: RehearsalRoom, data: Record<string, string>, fields: Value, label: string): Markup =>
  form(path`rehearsal/${id}`, fields, label, {
    data: { revision, ...data },
    key: data.role ?? '',
    danger: data.action === 'reset',
  });

/**
 * The snapshot tells whether the room has been set up. Without one the card is worded as a first
 * setup and there is no reset card. The pickers are named by role, so the form sends one person
 * per role.
 */
const settings = (room: RehearsalRoom): Value => {
  const pickers = room.roleRows.map(({ role, owner: value }) =>
    searchableSelect(role, seatLabels[role], personOptions(room.people), { value, placeholder: 'Name or @username' }),
  );
  return [
    card(
      room.snapshot ? 'Change practice seats' : 'Set up rehearsal',
      write(room, { action: 'stage' }, formGrid(pickers), 'Save practice seats'),
    ),
    room.snapshot &&
      card('Reset practice steps', [
        muted('Reset clears completed practice steps and refreshes the snapshot. Feedback stays in this room.'),
        write(room, { action: 'reset' }, '', 'Reset practice steps'),
      ]),
  ];
};

/**
 * The order of the checks decides what a seat shows: first whether it is finished, then whether it
 * must wait, and only then the form for the step. A `waiting` text is shown even to the seat's own
 * holder, and anyone else gets a general line if there is no such text.
 */
const nextStep = (room: RehearsalRoom, { role, own, waiting }: RehearsalSeat, step: string | undefined): Value => {
  if (!step) return note('saved', 'All steps complete.');
  if (waiting || !own) return muted(waiting || 'Waiting on the assigned participant.');
  // For a step that asks for a code, the code is printed right above the field in which it has to
  // be typed. For other steps this is `false` and the form has just its button.
  const code = asksForCode(role, step) && [
    muted(html`Practice code <strong>${room.practice.ticket}</strong>`),
    input('code', 'Practice ticket code', '', 'text', html`${required} autocomplete="off"`),
  ];
  return write(room, { action: 'step', role, step }, code, step);
};

const seatPanel = (room: RehearsalRoom, seat: RehearsalSeat): Markup => {
  const { role, own, steps, done } = seat;
  const label = seatLabels[role];
  // Steps are completed in order, so the number done is also the index of the next one. With 2 of
  // 5 done this is `steps[2]`, the third step; with 5 of 5 it is undefined, which `nextStep` reads
  // as finished.
  const step = steps[done.length];
  // Feedback can still be sent after the last step. There is no current step to name then, so
  // `afterLastStep` takes its place.
  const stuck = { action: 'friction', role, step: step ?? afterLastStep };
  return panel(
    label,
    [
      meter({
        label: html`<span class="sr-only">${label} progress</span>`,
        value: done.length,
        max: steps.length,
        text: `${done.length} / ${steps.length} complete`,
      }),
      html`<ol class="flow-steps">${steps.map(
        (name) => html`<li ${name === step && html`aria-current="step"`}>${done.includes(name) && '✓ '}${name}</li>`,
      )}</ol>`,
      list(room.snapshot?.deadlines[role]?.map(({ label, due }) => dotted(label, dateLabel(due))) ?? []),
      nextStep(room, seat, step),
      own &&
        card('Got stuck here', write(room, stuck, words('note', 'What slowed you down?'), 'Send rehearsal feedback')),
    ],
    { attributes: html`data-key="${role}"` },
  );
};

/**
 * Venue, date, schedule and deadlines are all read from the snapshot, not from the show itself.
 * Until there is one, the page has only an explanation and, for those who manage the room, the
 * settings.
 */
const roomPage = (room: RehearsalRoom): Value => {
  const { title, manage, snapshot, roleRows, friction } = room;
  if (!snapshot)
    return [
      manage && settings(room),
      panel(
        'How rehearsal works',
        muted(
          'Choose the people who will test each part. Rehearsal uses separate records and sample guests, receipts, and tickets.',
        ),
      ),
    ];
  // Holders see their own seats. A manager also sees the others, but only those with an owner; an
  // empty seat is left to the settings.
  const seats = roleRows.filter(({ own, owner }) => own || (manage && owner));
  return [
    panel('Rehearsal · isolated practice', [
      factRows({ Show: title, Venue: snapshot.venue, Date: dateLabel(snapshot.date) }),
      snapshot.schedule.length > 0 && card('Run of Show snapshot', list(snapshot.schedule.map(cueLabel))),
      manage && settings(room),
    ]),
    seats.length > 0 && cards(seats.map((seat) => seatPanel(room, seat))),
    friction.length > 0 &&
      panel(
        'Practice feedback',
        recordList(
          friction.map(({ role, step, note }) =>
            recordRow({ title: dotted(seatLabels[role], step), body: muted(note) }),
          ),
        ),
      ),
  ];
};

export const rehearsal: FlowTool<RehearsalRoom | RehearsalShows> = {
  // Only the list of shows has a `managed` property, and that tells the two kinds of view apart
  // here and in `mount`.
  draw: (view) => ('managed' in view ? showList(view) : roomPage(view)),
  mount({ shell, surface, view, signal }) {
    // The list has neither a revision nor an id to ask for, so only a room is polled.
    if ('managed' in view) return;
    surface.dataset.rehearsalRevision = String(view.revision);
    // Asks for the room every 7 seconds and compares revisions to notice what other participants
    // have done. It pauses while someone is editing on this surface, since a redraw would get in
    // the way of their typing.
    const { stop } = poll<RehearsalRoom>({
      every: 7000,
      shown: view,
      load: () => shell.api(path`/workspace/flow/rehearsal/${view.id}`),
      compare: ({ revision }) => revision,
      // The poll has no end of its own, so the abort signal below is what stops it.
      ends: () => false,
      paused: () => isBeingEdited(surface),
      async apply() {
        // `render` reports failure by returning `false`. It is turned into an error so that
        // `apply` rejects instead of seeming to have shown the new state.
        if ((await shell.render({ again: 'saved' })) === false) throw new Error('The room could not be read.');
      },
    });
    signal.addEventListener('abort', stop);
  },
};
