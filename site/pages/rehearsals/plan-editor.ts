/** The editor of a rehearsal plan: new, changed, or rescheduled. */
import { area, input, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { actions, fieldset, fold, formGrid, linkButton, section, submitButton, wide } from '../../kit/parts.ts';
import { sceneZone } from '../../kit/time/scene-clock.ts';
import type { BandRehearsalList, BandRehearsalPoll, RehearsalPlan } from '../../records/rehearsal-records.ts';
import { rehearsalForm, type Subject } from './rehearsal-form.ts';
import { isAhead, rehearsalsAddress } from './rehearsal-words.ts';
import { addButton, foldChoices, readBlocks, type TimeBlock, timeBlocks, timeOf } from './time-blocks.ts';

/**
 * "new" exists only as a mode: its form is sent with the action "edit", and the absent poll is
 * what marks the plan as new.
 */
export type EditorMode = 'new' | 'edit' | 'reschedule';

/** The contents of the editor, including empty blocks. */
export type Draft = Omit<RehearsalPlan, 'slots'> & { slots: TimeBlock[] };

/**
 * With no poll the state is read as empty, so only "new" fits. A confirmed plan can be rescheduled
 * but not edited, and a cancelled one fits no mode.
 */
export const fits = (mode: EditorMode, poll: BandRehearsalPoll | undefined): boolean =>
  ({
    new: !poll,
    edit: ['draft', 'open', 'closed'].includes(poll?.state ?? ''),
    reschedule: poll?.state === 'confirmed',
  })[mode];

/** The start values of the editor. */
export const draftOf = (mode: EditorMode, list: BandRehearsalList, poll: BandRehearsalPoll | undefined): Draft => {
  const again = mode === 'reschedule';
  // Rescheduling keeps only times that are still ahead, and leaves out the confirmed one that is
  // being released. Of a past time, the confirmed time and one later option, just the last
  // remains. An end date equal to the start date is shown as blank.
  const times = (poll?.slots ?? [])
    .filter((slot) => !again || (isAhead(slot) && slot.id !== poll?.event?.slot.id))
    .map((slot) => ({ ...timeOf({ ...slot, endDate: slot.endDate === slot.date ? '' : slot.endDate }), key: slot.id }));
  // A new plan starts with the viewer as a required player.
  const invited = poll?.participants ?? [{ id: list.viewer, required: true }];
  // The reminder is text so that it matches the values of the select, and ?? keeps a stored 0,
  // which means off. Rescheduling drops the old deadline. Participants follow the order of
  // list.people, and those no longer in it fall out. With no times left, two empty blocks are
  // offered.
  return {
    title: poll?.title ?? '',
    purpose: poll?.purpose ?? '',
    timeZone: poll?.timeZone ?? list.timeZone,
    reminderHours: String(poll?.reminderHours ?? 24),
    deadline: (!again && poll?.deadlineWall) || '',
    deadlineFold: (!again && poll?.deadlineFold) || '',
    participants: list.people.flatMap(({ id }) =>
      invited.filter((player) => player.id === id).map(({ required }) => ({ id, required })),
    ),
    slots: times.length ? times : ['first', 'second'].map((key) => ({ ...timeOf({}), key })),
  };
};

/**
 * The counterpart of draftOf: it must return the same fields in the same order, because the two
 * results are compared and merged.
 */
export const readDraft = (form: HTMLFormElement): Draft => {
  const data = new FormData(form);
  const said = (name: string) => String(data.get(name) ?? '');
  // A player set to "Skip" has an empty value and is left out. The occurrence of the deadline is
  // accepted only if it is one of foldChoices, and is otherwise empty.
  return {
    title: said('title'),
    purpose: said('purpose'),
    timeZone: said('timeZone'),
    reminderHours: said('reminderHours'),
    deadline: said('deadline'),
    deadlineFold: foldChoices.find(([fold]) => fold === said('deadlineFold'))?.[0] ?? '',
    participants: [...form.querySelectorAll<HTMLSelectElement>('[data-player]')]
      .filter(({ value }) => value)
      .map(({ dataset, value }) => ({ id: dataset.player ?? '', required: value === 'required' })),
    slots: readBlocks(form),
  };
};

/**
 * Turns the draft into what is sent. Blocks with all four parts empty are dropped, but one with
 * just a start time stays in, so an unfinished time is not lost silently.
 */
export const planOf = (draft: Draft): RehearsalPlan & { deadlineWall: string } => ({
  ...draft,
  deadlineWall: draft.deadline,
  slots: draft.slots.map(timeOf).filter(({ date, start, endDate, end }) => date || start || endDate || end),
});

/**
 * Values are text, as in the draft. 0 gives "Off", 1 gives "1 hour before" and 2 gives "2 hours
 * before".
 */
const reminders = [0, 1, 2, 6, 12, 24, 48].map(
  (hours) => [String(hours), hours ? `${hours} ${hours === 1 ? 'hour' : 'hours'} before` : 'Off'] as const,
);

const needs = [
  ['', 'Skip'],
  ['required', 'Required'],
  ['optional', 'Optional'],
] as const;

/**
 * The Set removes repeats, as the first two zones may also be in the browser's own list, and keeps
 * them at the top. A datalist only suggests, so other text can still be typed.
 */
const zoneList = (): Markup =>
  html`<datalist id="rehearsal-zones">${[...new Set([sceneZone, 'UTC', ...Intl.supportedValuesOf('timeZone')])].map(
    (zone) => html`<option value="${zone}"></option>`,
  )}</datalist>`;

const players = (people: BandRehearsalList['people'], { participants }: Draft): Markup =>
  formGrid(
    people.map(({ id, name }) => {
      const invited = participants.find((player) => player.id === id);
      // Stays undefined for someone who is not invited, which is different from an invited player
      // who is optional. data-player carries the id that readDraft collects.
      const need = invited && (invited.required ? 'required' : 'optional');
      return select(`player-${id}`, name, needs, need, html`data-player="${id}"`);
    }),
    { columns: 3 },
  );

/**
 * The button speaks of a draft for a new plan or one in the draft state. Once the request is open
 * or closed, it says "Save changes".
 */
const wordsOf = (mode: EditorMode, poll: BandRehearsalPoll | undefined) =>
  mode === 'reschedule'
    ? {
        title: 'Reschedule rehearsal',
        line: 'Sending this releases the old time and asks the band to reply to the updated options.',
        submit: 'Send reschedule request',
      }
    : {
        title: poll ? 'Edit availability request' : 'Plan a rehearsal',
        line: 'Save your draft, review the times and invited players, then send the request.',
        submit: !poll || poll.state === 'draft' ? 'Save draft' : 'Save changes',
      };

/**
 * The field names here are the ones readDraft looks up, so both must change together. The part
 * about a repeated hour is open from the start only if a choice was already made there, so that
 * choice is not hidden.
 */
export const editorMarkup = (mode: EditorMode, subject: Subject, list: BandRehearsalList, draft: Draft): Markup => {
  const { band, poll } = subject;
  const { title, line, submit } = wordsOf(mode, poll);
  const body = html`${formGrid([
    wide(input('title', 'Rehearsal title', draft.title, 'text', html`maxlength="120"`)),
    area('purpose', 'Purpose or prep (optional)', draft.purpose, html`maxlength="1000" rows="3"`),
    input('timeZone', 'Time zone', draft.timeZone, 'text', html`list="rehearsal-zones" autocomplete="off"`),
    select('reminderHours', 'Reminder before the confirmed rehearsal', reminders, draft.reminderHours),
    input('deadline', 'Reply deadline (optional)', draft.deadline, 'datetime-local'),
  ])}
    ${zoneList()}
    ${fold(
      'Reply deadline during a repeated hour',
      select('deadlineFold', 'Deadline occurrence', foldChoices, draft.deadlineFold),
      { open: Boolean(draft.deadlineFold) },
    )}
    ${fieldset('Players', players(list.people, draft))}
    ${timeBlocks('time', draft.slots)}
    ${actions(addButton('time'))}`;
  // Back leads to the poll being edited, or to the list when the plan is new.
  const back = rehearsalsAddress(band, poll && { poll: poll.id });
  // Both "new" and "edit" become the action "edit", the name under which the draft is stored.
  const form = rehearsalForm(mode === 'reschedule' ? mode : 'edit', subject, {
    body,
    actions: [submitButton(submit), linkButton(back, 'Back')],
  });
  return section(title, form, { line });
};
