/*
 * Exercises the borough question, the borough fields of the page editor and the staff's map in a
 * real browser, against a fake server that holds one preference. The open helper starts both rooms
 * in a made-up shell and hands out the means to ask the gate, leave Crew HQ, draw a page and
 * change the preference from outside. Conflicts arise from revisions: a save that carries an
 * outdated one is refused with 409. A test that draws the question passes the gate's answer to the
 * page, so a later render asks the gate again and the dialog disappears once it answers nothing.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { apiError } from '../../kit/answers.ts';
import { html, nothing } from '../../kit/markup.ts';
import type { Visit } from '../../kit/room.ts';
import type { BoroughChange, BoroughPreference, GeographyDesk, MapBorough } from '../../records/borough-records.ts';
import type { Session } from '../../records/session-records.ts';
import { mapMarkup } from './borough-map.ts';
import { boroughEditorForm, boroughPanel } from './borough-panel.ts';
import { openRoom as openBoroughRoom } from './borough-room.ts';
import { openRoom as openGeographyRoom } from './geography-room.ts';
import '../../look/look.css';

/**
 * One degree by one, from latitude 60 to 61. The squares at 0 and 1 touch along longitude 1.
 */
const square = (west: number): MapBorough['ring'] => [
  [west, 60],
  [west + 1, 60],
  [west + 1, 61],
  [west, 61],
];
/**
 * It lies on the edge that both squares share and is listed under both boroughs with the same id,
 * which is what lets the map test look for a duplicate circle.
 */
const hall = { id: 'v1', name: 'The Hall', point: [1, 60.5], private: false } as const;
const map: MapBorough[] = [
  { name: 'Millrace', ring: square(0), venues: [hall] },
  { name: 'Ashgate', ring: square(1), venues: [hall] },
];
/**
 * An empty borough means that none is chosen. The revisions expected in the tests below count up
 * from this 3.
 */
const none: BoroughPreference = {
  borough: '',
  choices: ['Millrace', 'Ashgate'],
  required: false,
  showOnProfile: false,
  revision: 3,
  map,
};

/** A fake server with one preference and its revisions. */
const open = (given: Partial<BoroughPreference> = {}, session: Session = {}) => {
  // Each change puts a new object here, so a preference that was handed out earlier keeps its old
  // values and revision.
  let held = { ...none, ...given };
  // Accepts a change made against the current revision and raises it by one: a save with 3 leaves
  // 4, and a second save with 3 is refused.
  const put = (change: unknown) => {
    const { revision, ...wanted } = change as BoroughChange;
    if (revision !== held.revision) throw apiError('Your borough was changed elsewhere.', 409);
    held = { ...held, ...wanted, revision: revision + 1 };
    return held;
  };
  // Both addresses, with and without the profile context, read and write the same preference, so
  // the dialog and the page editor share one revision count.
  const made = madeUpShell(
    {
      '/borough-preference': () => held,
      '/borough-preference?context=profile': () => held,
      'PUT /borough-preference': put,
      'PUT /borough-preference?context=profile': put,
    },
    session,
  );
  const room = made.open(openBoroughRoom);
  made.open(openGeographyRoom);
  const { main, shell } = made;
  const geography = shell.screen('geography');
  const find = <Found extends HTMLElement = HTMLElement>(hook: string) => main.querySelector<Found>(hook) as Found;
  return {
    ...made,
    room,
    geography,
    // Puts the question to the room's gate directly. The session needs an available workspace, or
    // the gate would take the member for someone without work in Crew HQ and ask nothing.
    async gate(actor: string) {
      shell.state.session = { workspace: { available: true } } as Session;
      return room.gates?.[0]?.ask({ page: 'work', segments: ['work'], actor } as unknown as Visit);
    },
    // Runs the steps that follow a drawn page, for a page outside Crew HQ, which ends the stay.
    leave: () => Promise.all(made.registry.runSteps('drawn', { root: main, visit: { page: 'shows' } as Visit })),
    find,
    // A function, because the variable behind it is replaced at each change.
    held: () => held,
    /** Changes the preference in another window. */
    elsewhere: (change: Partial<BoroughPreference>) => {
      // Raising the revision without telling the page makes its next save outdated, even when the
      // change itself is empty.
      held = { ...held, ...change, revision: held.revision + 1 };
    },
    // Mounts the screen after each render, because a render brings new elements without listeners
    // and a dialog that is still closed. The screen is loaded first so that it can be mounted
    // without waiting. Call this once per test: a second call would wrap the wrapped render and
    // mount twice.
    async draw(page: Parameters<typeof made.page>[0]) {
      await geography.ready();
      const render = shell.render.getMockImplementation() as () => Promise<boolean>;
      shell.render.mockImplementation(async () => {
        await render();
        geography.mount(main);
        return true;
      });
      await made.page(page);
    },
    words: (hook: string) => find(hook)?.textContent?.trim(),
  };
};

test('the map keeps the proportions of the city, and draws a venue once', () => {
  const markup = mapMarkup(map).toString();
  // Two degrees of longitude fill the sheet; at 60.5 degrees north, one of latitude is about twice as long.
  expect(markup).toContain('viewBox="0 0 840 852"');
  // The sheet is 840 wide with a margin of 20, so two degrees share 800 and each gets 400. A
  // degree of latitude gets 400 / cos 60.5° ≈ 812.3, which puts the lower edge at 832.3 and the
  // height at about 852.
  expect(markup).toContain('points="20.0,832.3 420.0,832.3 420.0,20.0 20.0,20.0"');
  expect(markup.match(/<circle/g)).toHaveLength(1);
  expect(markup).toContain('aria-label="The Hall · Millrace"');
});

// Escape postpones the question and draws the page again. The gate then answers from the
// preference it already has, so there is still one request. After leaving, u1 causes a second
// request, and u2 a third, since a stay belongs to one member.
test('crew are asked once for each stay, and may put it off until the next', async () => {
  const { draw, gate, leave, find, calls } = open();
  await draw(async () => (await gate('u1')) ?? nothing);
  const dialog = find<HTMLDialogElement>('dialog');
  expect(dialog.matches(':modal')).toBe(true);
  expect(find('h1').textContent).toBe('Where are you based?');
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => find('dialog')).toBeNull();
  expect(await gate('u1')).toBeUndefined();
  expect(calls()).toEqual(['/borough-preference']);

  await leave();
  expect(await gate('u1')).toBeDefined();
  expect(await gate('u2')).toBeDefined();
  expect(calls()).toHaveLength(3);
});

// The saved borough is still empty, so the gate can't tell from it that the member answered. The
// stay has to remember that, or the same dialog would return with the render after the save.
test('to share no borough is an answer too', async () => {
  const { draw, gate, find } = open();
  await draw(async () => (await gate('u1')) ?? nothing);
  await userEvent.click(find('.primary'));
  await expect.poll(() => find('dialog')).toBeNull();
});

test('where a borough is required, nothing but an answer or the way out closes the question', async () => {
  const { draw, gate, find, words, writes, held, elsewhere } = open({ required: true });
  await draw(async () => (await gate('u1')) ?? nothing);
  for (let turn = 0; turn < 3; turn++) await userEvent.keyboard('{Escape}');
  // Some browsers close the dialog after repeated Escapes, although each was prevented.
  find<HTMLDialogElement>('dialog').close();
  // The dialog is opened again from its close event, which comes later than the call, hence the
  // polling.
  await expect.poll(() => find('dialog').matches(':modal')).toBe(true);
  expect(words('.actions a')).toBe('Community');

  // The shape on the map and the list are two controls for one value, so choosing with the
  // keyboard on one must show on the other.
  const shape = find('[data-borough-choice="Ashgate"]');
  shape.focus();
  await userEvent.keyboard(' ');
  expect(find<HTMLSelectElement>('select').value).toBe('Ashgate');
  expect(shape.getAttribute('aria-pressed')).toBe('true');

  // The server is now at revision 4 while the form still holds 3. The first save fails and fetches
  // the newest preference, and the chosen Ashgate must survive that. The second save carries 4,
  // together with the showOnProfile value set in the other window.
  elsewhere({ showOnProfile: true });
  await userEvent.click(find('.primary'));
  await expect.poll(() => words('.form-error')).toContain('changed elsewhere');
  expect(find<HTMLSelectElement>('select').value).toBe('Ashgate');
  expect(find('[data-borough-choice="Ashgate"]').getAttribute('aria-pressed')).toBe('true');
  await userEvent.click(find('.primary'));
  await expect.poll(() => find('dialog')).toBeNull();
  expect(writes().at(-1)).toEqual({ borough: 'Ashgate', showOnProfile: true, revision: 4 });
  expect(held().borough).toBe('Ashgate');
});

// The second undefined shows that the geography screen was not loaded: the gate decides from the
// stay alone and calls the screen when there is something to ask.
test('whoever has answered enters without the code of the question', async () => {
  const { gate, geography } = open({ borough: 'Ashgate' });
  expect([await gate('u1'), geography.current()]).toEqual([undefined, undefined]);
});

// The stay keeps the promise of its request. If a rejected one were kept, the second call would
// fail again although the server has recovered.
test('a question that could not be asked is asked again', async () => {
  const { gate, answers } = open();
  const answer = answers['/borough-preference'];
  answers['/borough-preference'] = refusal(503, 'Out of service.');
  await expect(gate('u1')).rejects.toThrow('Out of service.');
  answers['/borough-preference'] = answer;
  expect(await gate('u1')).toBeDefined();
});

test('the page editor saves the borough by itself, and only what changed', async () => {
  const profile = { username: 'nell', publicBorough: '' } as NonNullable<Session['profile']>;
  const { draw, geography, find, words, writes, answers, elsewhere } = open({ borough: 'Millrace' }, { profile });
  const answer = answers['/borough-preference?context=profile'];
  answers['/borough-preference?context=profile'] = refusal(503, 'Out of service.');
  await draw(() => html`<form id="profile-form">${boroughPanel}</form>${boroughEditorForm}`);
  await expect.poll(() => words('[data-borough-fields]')).toContain('The borough map couldn’t load.');
  answers['/borough-preference?context=profile'] = answer;
  await userEvent.click(find('[data-borough-load]'));
  await expect.poll(() => find<HTMLSelectElement>('select')?.value).toBe('Millrace');

  // With nothing changed no request is sent, yet the form still reports that it was saved, so
  // whoever waits for that event is not left waiting.
  const saved = vi.fn();
  find('#profile-borough-form').addEventListener('kx-form-saved', saved);
  expect(await geography.call('saveEditorBorough')).toBeUndefined();
  expect(saved).toHaveBeenCalledOnce();
  expect(writes()).toEqual([]);

  // This save takes the revision from 3 to 4 and also updates the profile in the session.
  const shown = find<HTMLInputElement>('[name=showOnProfile]');
  await userEvent.click(shown);
  await expect.poll(() => words('[data-borough-status]')).toBe('Borough shown on your profile.');
  expect(profile.publicBorough).toBe('Millrace');

  // Without a borough there is nothing to show, so the checkbox is cleared and locked.
  const list = find<HTMLSelectElement>('select');
  await userEvent.selectOptions(list, '');
  expect([shown.checked, shown.disabled]).toEqual([false, true]);
  // The empty change moves the server from 4 to 5. The save then fails to its caller, and the
  // button saves again with 5.
  elsewhere({});
  await expect(geography.call('saveEditorBorough')).rejects.toThrow('changed elsewhere');
  await userEvent.click(find('[data-borough-fields] button'));
  await expect.poll(() => words('[data-borough-status]')).toBe('Borough removed.');
  expect(writes().at(-1)).toEqual({ borough: '', showOnProfile: false, revision: 5 });
  expect(profile.publicBorough).toBe('');
});

// Of the two unmapped venues the private one gets an address form. The public one gets a line of
// text, hence the single form counted below.
test('the staff look a borough up on the map or the list, and place a private venue', async () => {
  const counts = { staff: 1, volunteers: 2, contractors: 3, fans: 4 };
  const attic = { id: 'attic', name: 'The Attic', private: true, revision: 2 };
  const desk: GeographyDesk = {
    boroughs: [
      { ...(map[0] as MapBorough), ...counts, venues: [hall], shows: { count: 1, lastShow: '2026-05-01' } },
      { ...(map[1] as MapBorough), ...counts, venues: [], shows: { count: 0 } },
    ],
    credit: 'the map club',
    unmapped: [attic, { id: 'pier', name: 'The Pier', private: false, revision: 1 }],
  };
  const { shell, page, main, answers, writes, find, words } = open();
  answers['/admin/geographical-intelligence'] = () => desk;
  const screen = shell.screen('geographyDesk');
  await page(() => screen.call('page'));
  screen.mount(main);

  find('circle').focus();
  await userEvent.keyboard('{Enter}');
  expect(words('dialog h2')).toBe('Millrace');
  expect(words('dialog')).toContain('1 show held · Last show May 1, 2026');
  await userEvent.click(find('[data-borough-close]'));
  await userEvent.selectOptions(find('[data-borough-find]'), 'Ashgate');
  expect(words('dialog')).toContain('0 shows held');
  expect(words('dialog')).toContain('No matched venues in this borough.');
  // The list returns to its empty entry, so that the same borough can be chosen twice in a row.
  expect(find<HTMLSelectElement>('[data-borough-find]').value).toBe('');
  await userEvent.keyboard('{Escape}');

  await userEvent.click(find('summary'));
  expect(main.querySelectorAll('[data-venue-place]')).toHaveLength(1);
  await userEvent.fill(find('[name=address]'), '77 Weir Road');
  // The refusal stays in place for both attempts, while the desk's answer is changed before each
  // one, because a conflict makes the page read it again. First the venue is still there with
  // revision 3, so the form keeps the address and shows the error.
  answers['PUT /admin/geographical-intelligence'] = refusal(409, 'Somebody else placed it.');
  desk.unmapped = [{ ...attic, revision: 3 }];
  await userEvent.click(find('[data-venue-place] button'));
  await expect.poll(() => words('.form-error')).toContain('Somebody else placed it. What you typed is kept');
  // Now the venue is gone from the new answer and its form with it, so the message has to appear
  // as a toast.
  desk.unmapped = [];
  await userEvent.click(find('[data-venue-place] button'));
  await expect.poll(() => shell.toast.mock.calls).toEqual([['Somebody else placed it.']]);
  expect(writes()).toEqual([2, 3].map((revision) => ({ venueId: 'attic', address: '77 Weir Road', revision })));
});
