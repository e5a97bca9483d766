/*
 * Works through the rehearsal page of one band in a real browser, with made-up answers in place of
 * the server. `open` puts the wanted poll into the address and draws the page, and the tests then
 * press, choose and type as a person would. They check what is kept when suggestions, reminders,
 * refusals and newer plans meet unfinished input. The requests that were written are compared as
 * well, since some presses must send nothing.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import type { RehearsalSlot } from '../../records/rehearsal-records.ts';
import { openRoom as openRehearsalsRoom } from './room.ts';

const polls = '/bands/owls/rehearsals';
const none = { available: 0, unavailable: 0, maybe: 0, unanswered: 0 };

/**
 * `day` has to be a single digit, because the date text puts a 0 before it. Months count from 0 in
 * `Date.UTC`, so 4 is May, as in the text. A slot without an answer is also not complete.
 */
const slot = (id: string, day: number, state: 'available' | ''): RehearsalSlot => ({
  id,
  date: `2099-05-0${day}`,
  endDate: `2099-05-0${day}`,
  start: '19:00',
  end: '21:00',
  startFold: '',
  endFold: '',
  timeZone: 'UTC',
  from: Date.UTC(2099, 4, day, 19),
  to: Date.UTC(2099, 4, day, 21),
  complete: Boolean(state),
  required: none,
  optional: none,
  answers: [{ name: 'Ada', required: true, state }],
});

/**
 * Ada has answered Tuesday and not Thursday, and she may both manage and respond, so one page
 * shows the reply form and the manager's buttons.
 */
const poll = {
  id: 'p',
  revision: 1,
  state: 'open',
  title: 'Songs',
  purpose: '',
  timeZone: 'UTC',
  reminderHours: 24,
  deadline: null,
  manage: true,
  respond: true,
  participants: [{ id: 'ada', name: 'Ada', required: true }],
  slots: [slot('tue', 5, 'available'), slot('thu', 7, '')],
  missing: [],
  retired: [],
  history: [],
};

/**
 * The address is set before the room opens because the page reads the poll from it. The given
 * answers are spread last, so a test can replace the standard ones.
 */
const open = async (query: string, answers: Record<string, unknown>) => {
  location.hash = `#/band-workspace/owls/rehearsals?${query}`;
  const list = { viewer: 'ada', manage: true, people: [{ id: 'ada', name: 'Ada' }] };
  const made = madeUpShell({ [polls]: list, [`${polls}/p`]: poll, ...answers });
  made.open(openRehearsalsRoom);
  await made.page(() => made.shell.screen('rehearsals').call('page', 'owls'));
  return made;
};

/**
 * Takes the last match: "Remove time" therefore removes Thursday, the later of the two slots.
 */
const press = (name: string) => page.getByRole('button', { name }).last().click();
/**
 * Looks the selects up anew on each call, since a redraw may have replaced them.
 */
const replies = () => [...document.querySelectorAll<HTMLSelectElement>('select[data-slot]')];

test('suggestions fill only what nobody chose, and a half-filled reply outlasts a reminder', async () => {
  const preview = `POST ${polls}/p/preview`;
  const { answers, shell, main } = await open('poll=p', {
    [preview]: { answers: { tue: 'maybe', thu: 'maybe' } },
    [`POST ${polls}/p/remind`]: poll,
  });
  // Choosing by hand marks Tuesday as the person's own answer, which the preview must not
  // overwrite.
  await userEvent.selectOptions(replies()[0] as HTMLElement, 'available');
  await page.getByText('Use availability windows').click();
  await press('Add a window');
  await press('Preview and fill suggestions');
  // The preview suggests "maybe" for both times, but only Thursday, which nobody had chosen, takes
  // it.
  await expect.poll(() => replies().map(({ value }) => value)).toEqual(['available', 'maybe']);
  expect(main.textContent).toContain('Window suggests Maybe · your choice kept');

  // A preview that no longer suggests anything takes its earlier suggestion back, so Thursday is
  // empty again while the chosen Tuesday stays.
  answers[preview] = { answers: {} };
  await press('Preview and fill suggestions');
  await expect.poll(() => replies().map(({ value }) => value)).toEqual(['available', '']);

  await press('Remind people missing replies');
  await vi.waitFor(() => expect(shell.toast).toHaveBeenCalledWith('Reminder sent.'));
  // The reminder answers with the poll as it was, and neither the reply nor the added window may
  // be lost when that is drawn.
  expect([replies()[0]?.value, main.querySelectorAll('[data-time-block]').length]).toEqual(['available', 1]);
});

test('windows that were typed but not previewed hold back a reply, unless every time was answered by hand', async () => {
  const { main, writes } = await open('poll=p', { [`POST ${polls}/p/respond`]: poll });
  await page.getByText('Use availability windows').click();
  await press('Add a window');
  await page.getByLabelText('Start date').fill('2099-05-05');
  await press('Save availability');
  // The first save stops at this message, because the typed window has not been turned into
  // answers.
  await expect.poll(() => main.textContent).toContain('Your windows are not in your answers yet.');
  // Now each time has an answer given by hand, so the windows no longer matter and the save goes
  // through.
  await press('All unavailable');
  await press('Save availability');
  // The list must hold exactly one write, which also proves that the first press sent nothing.
  await expect.poll(writes).toMatchObject([{ answers: { tue: 'unavailable', thu: 'unavailable' } }]);
});

test('a confirmation is repeated under its id, and another time is another operation', async () => {
  // The refusal keeps the poll unconfirmed, so the same form can be sent again.
  const { writes } = await open('poll=p', { [`POST ${polls}/p/confirm`]: refusal(400, 'Away.') });
  await userEvent.selectOptions(page.getByLabelText('Final time'), 'tue');
  await press('Confirm rehearsal');
  await press('Confirm rehearsal');
  // Moves the final time to Thursday, the last one listed. Ada has not answered it, so the next
  // press sends nothing until the box is ticked.
  await press('Review this time');
  await press('Confirm rehearsal');
  await page.getByLabelText('Confirm even though').click();
  await press('Confirm rehearsal');
  // Four presses make three writes. The two for Tuesday share one operation id, so a repeat can be
  // recognised as the same confirmation; Thursday gets an id of its own.
  await expect.poll(() => writes().map(({ slotId }) => slotId)).toEqual(['tue', 'tue', 'thu']);
  const [first, again, other] = writes().map(({ operationId }) => operationId);
  expect([again === first, other === first]).toEqual([true, false]);
});

test('after a conflict the editor keeps what was changed and takes the rest from the newest plan', async () => {
  const edit = `POST ${polls}/p/edit`;
  // The first save is refused with a 409, as if someone else had changed the plan while this
  // editor was open.
  const { answers, writes, shell } = await open('poll=p&edit=1', { [edit]: refusal(409, 'Changed.') });
  await press('Remove time');
  await press('Add a time');
  await page.getByLabelText('Start date').last().fill('2099-06-01');
  // What the editor reads after the conflict: a newer revision with another title, and still both
  // old slots.
  answers[`${polls}/p`] = { ...poll, revision: 2, title: 'Newer songs' };
  await press('Save changes');
  // The title was not touched here, so the newer one replaces it.
  await expect.element(page.getByLabelText('Rehearsal title')).toHaveValue('Newer songs');

  answers[edit] = poll;
  await press('Save changes');
  await vi.waitFor(() => expect(shell.go).toHaveBeenCalledWith('#/band-workspace/owls/rehearsals?poll=p'));
  // The second write carries the new revision and title together with the person's own changes:
  // Thursday stays removed and the added date in June is kept.
  expect(writes()[1]).toMatchObject({
    revision: 2,
    title: 'Newer songs',
    slots: [{ date: '2099-05-05' }, { date: '2099-06-01' }],
  });
});
