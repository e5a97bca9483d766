/*
 * Drives the door station in a real page, with made-up server answers, from the show list to a
 * recorded entry. `pressOpen` mounts the page and presses a show's button, and `openStation`
 * builds on it and waits for the lookup form. Some tests hold an answer back with a promise they
 * resolve later, to check that a late answer does not override what has happened since. The last
 * test draws the show list by itself, without a station.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { unanswered } from '../../kit/answers.ts';
import { built } from '../../kit/markup.ts';
import type {
  DoorAdmission,
  DoorLookup,
  DoorOverview,
  DoorShow,
  DoorVerdict,
  OpenedDoor,
} from '../../records/door-records.ts';
import type { Session } from '../../records/session-records.ts';
import { openRoom } from './room.ts';
import { filterShows, showList } from './show-list.ts';

const show = { id: 'tide', title: 'Low Tide', date: '2027-01-08', venue: 'The Lighthouse', timeZone: 'UTC' };

/**
 * The token must not be empty: a lookup returns before it posts anything if the open door has
 * none.
 */
const opened = {
  event: { ...show, closeAt: '2027-01-09T04:00:00Z' },
  contextToken: 't',
  canCorrect: false,
} satisfies OpenedDoor;

/**
 * `answers` is spread last, so a test can replace a default answer, such as the one for opening
 * the door. It returns after the click without waiting for the door to open, which the test with a
 * late door relies on.
 */
const pressOpen = async (answers: Record<string, unknown>) => {
  const { open, pageAt, main, shell } = madeUpShell(
    {
      '/workspace/door': {
        canCorrect: false,
        shows: [{ ...show, open: true, assigned: true, reason: '' } satisfies DoorShow],
      },
      'POST /workspace/door/open': opened,
      'POST /workspace/door/show-overview': { overview: { capacity: null } satisfies DoorOverview },
      ...answers,
    },
    { user: { id: 'tomas' } } as Session,
  );
  open(openRoom);
  await pageAt('#/work/door');
  // Mounting comes after the page is drawn, because `mount` searches the root for the station and
  // binds nothing if it is missing.
  shell.screen('door').mount(main);
  const press = (hook: string) => userEvent.click(main.querySelector(hook) as Element);
  await press('[data-door-open]');
  return { main, press, shell };
};

const openStation = async (
  lookup: (asked: DoorLookup) => unknown,
  admit: (entry: DoorAdmission) => unknown = () => ({}),
) => {
  const { main, press } = await pressOpen({
    'POST /workspace/door/lookup': lookup,
    'POST /workspace/door/admit': admit,
  });
  const lookUp = async (value: string) => {
    await userEvent.fill(main.querySelector('[name=value]') as Element, value);
    await press('[data-door-lookup] [type=submit]');
  };
  // The door opens only after its code has loaded and the server has answered, so the form is not
  // there right after the press.
  await expect.poll(() => main.querySelector('[data-door-lookup]')).not.toBeNull();
  // `shown` is a function, so that each poll reads the result as it is after the latest redraw.
  return { main, press, lookUp, shown: () => main.querySelector('.door-result')?.textContent };
};

test('a verdict that comes late does not take the place of the next guest’s', async () => {
  const late = Promise.withResolvers<DoorVerdict>();
  // Keyed by the value that is asked for. Choosing a guest repeats the lookup with the choice's id
  // as its value, so the press on Ruth Nakamura asks for `g1` and waits.
  const verdicts: Record<string, Partial<DoorVerdict> | Promise<DoorVerdict>> = {
    Nakamura: { status: 'needs_review', choices: [{ id: 'g1', name: 'Ruth Nakamura' }] },
    g1: late.promise,
    Wen: { status: 'valid', label: 'Wen Takeda' },
  };
  const { press, lookUp, shown } = await openStation(({ value }) => verdicts[value]);
  await lookUp('Nakamura');
  await expect.poll(shown).toContain('Ruth Nakamura');
  await press('[data-door-choice]');
  await lookUp('Wen');
  await expect.poll(shown).toContain('Wen Takeda');
  // This answers lookup 2, while Wen's was lookup 3. As it is no longer the newest, its answer is
  // dropped.
  late.resolve({ status: 'valid', message: '', label: 'Ruth Nakamura' });
  // A dropped answer leaves no sign to poll for. Without this pause the check would pass before
  // the answer had been handled.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(shown()).toContain('Wen Takeda');
});

test('a door that opens after somebody else has signed in stays closed to them', async () => {
  const late = Promise.withResolvers<OpenedDoor>();
  const { main, shell } = await pressOpen({ 'POST /workspace/door/open': () => late.promise });
  // The press noted tomas as the member before it sent the request. When the answer comes, that id
  // no longer matches the session, and the station closes instead of opening.
  shell.state.session = { user: { id: 'juno' } } as Session;
  late.resolve(opened);
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(main.querySelector('[data-door-lookup]')).toBeNull();
});

test('a failed entry stays in its form, and another press sends the same operation', async () => {
  const sent: DoorAdmission[] = [];
  // `push` returns 1 for the first entry, which therefore gets no answer. The second is admitted.
  const { main, press, lookUp, shown } = await openStation(
    () => ({ status: 'valid', message: '', label: 'Wen Takeda', admission: 'guest' }),
    (body) => (sent.push(body) === 1 ? Promise.reject(unanswered('unknown')) : { status: 'admitted', message: '' }),
  );
  await lookUp('Wen');
  await expect.poll(shown).toContain('Wen Takeda');
  // Looks the field up anew each time, as a redraw may have replaced the element.
  const field = (name: string) => main.querySelector(`[data-door-admit] [name=${name}]`) as HTMLInputElement;
  // The kind of admission comes from the verdict, while evidence and amount start empty for the
  // crew to fill in.
  expect([field('admission').value, field('evidence').value, field('amount').value]).toEqual(['guest', '', '']);
  await userEvent.fill(field('evidence'), 'On the list');
  for (const tick of ['verifiedIdentity', 'confirmedAdmission']) await userEvent.click(field(tick));
  await press('[data-door-admit] [type=submit]');
  await expect
    .poll(() => main.querySelector('[data-door-admit] > .form-error')?.textContent)
    .toContain('could not be reached');
  expect(field('evidence').value).toBe('On the list');
  await press('[data-door-admit] [type=submit]');
  await expect.poll(shown).toContain('Entry recorded');
  // The operation id is made once per lookup, and a failed entry leaves that lookup in place. A
  // second press therefore repeats the id, by which the server can tell it from a new entry.
  expect(sent[1]).toMatchObject({
    kind: 'code',
    value: 'Wen',
    operationId: sent[0]?.operationId,
    moneyCollected: false,
  });
});

test('every show says its zone and why its door is open or not, in the order of what can be done', () => {
  // The reasons are deliberately not in the expected order, so the groups must be sorted by the
  // list itself. The empty reason makes the open show. Each reason also serves as the title, which
  // the filter below searches.
  const shows = ['Door window ended', 'Not show day', 'No door access', ''].map(
    (reason): DoorShow => ({ ...show, id: reason, title: reason || 'Open', reason, open: !reason, assigned: false }),
  );
  const page = document.createElement('div');
  page.append(built(showList({ shows, canCorrect: true }, '', [])));
  const texts = (hook: string) => [...page.querySelectorAll(hook)].map(({ textContent }) => textContent);
  expect(texts('[data-door-group] h2')).toEqual(['Open for check-in', 'Upcoming', 'Ended', 'Unavailable']);
  // The open show has no reason, so its line ends after the zone, without a separator.
  expect(texts('.door-show small')).toEqual([
    'UTC time',
    'UTC time · Not show day',
    'UTC time · Door window ended',
    'UTC time · No door access',
  ]);
  // Spaces around the text and capitals must not matter. Only "Door window ended" matches, so the
  // third group stays and the groups left without a visible show are hidden.
  filterShows(page, ' WINDOW ');
  expect([...page.querySelectorAll<HTMLElement>('[data-door-group]')].map(({ hidden }) => hidden)).toEqual([
    true,
    true,
    false,
    true,
  ]);
});
