/*
 * Runs the event editor in a real browser page against a faked server and checks what it sends and
 * shows. `open` draws the editor for the record in `held`, a test then types into the form,
 * `press` submits it, and `sent` returns the edit that reached `save`. The faked answers come from
 * `held`, `revision` and `canManage`, which tests change to play another person or another role.
 * They have to be set before the step that asks for them. One editor and one `main` element serve
 * all tests.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { apiError } from '../../kit/answers.ts';
import { bindClockControls } from '../../kit/forms/clock-fields.ts';
import { sendForm } from '../../kit/forms/form-sender.ts';
import { watchTyping } from '../../kit/forms/typing.ts';
import { fill } from '../../kit/markup.ts';
import type { ScreenHelpers, State } from '../../kit/room.ts';
import type { ShowEdit } from '../../records/show-answers.ts';
import type { CommunityEvent } from '../../records/show-records.ts';
import { createEventEditor } from './community-event-editor.ts';
import { openRoom as openEventRoom } from './event-room.ts';

/**
 * The second artist and the venue are missing from the catalogue below, so the tests also cover
 * ids that the editor cannot look up there.
 */
const show: CommunityEvent = {
  id: 's1',
  title: 'Rust Carnival',
  date: '2027-01-02',
  status: 'available',
  artistIds: ['marrow', 'unlisted-act'],
  lineup: [{ id: 'unlisted-act', name: 'The Unlisted' }],
  venueId: 'attic',
  venue: 'An Attic',
  price: '$15',
  ticketing: { state: 'on_sale_later', onSaleAt: '2026-12-24T04:30:00Z' },
};

/**
 * What the faked server holds at the moment. `open` sets it anew, and a test can change it
 * afterwards to play a later edit by somebody else.
 */
let held: CommunityEvent = show;
let revision = 'r1';
let canManage = false;
/**
 * Refuses an edit with a status of 409 if it was not based on the present revision. A successful
 * save does not change `revision`, so a test can save several times in a row.
 */
const save = vi.fn(async (edit: ShowEdit): Promise<unknown> => {
  if (edit.revision !== revision) throw apiError('Somebody was faster.', 409);
  return { event: { published: true } };
});
const shell = {
  // Saving goes to `save`, a route ending in `/edit` gives the record with its revision and
  // rights, and other requests get an empty list.
  api: async (route: string, method?: string, body?: unknown) => {
    if (method === 'PUT') return save(body as ShowEdit);
    return route.endsWith('/edit') ? { event: held, revision, canManage } : { items: [] };
  },
  go: vi.fn(),
  refresh: vi.fn(async () => {}),
  toast: vi.fn(),
  state: {
    catalogue: { artists: [{ id: 'marrow', name: 'Marrow' }], venues: [{ id: 'tin', name: 'The Tin' }] },
  } as unknown as State,
} as unknown as ScreenHelpers;
const editor = createEventEditor(shell);
const main = document.createElement('main');
// These two are called once and without a form, so they have to work for each form that is drawn
// later.
watchTyping();
bindClockControls();

/**
 * Looked up at each use, because opening the editor again draws another form.
 */
const form = () => main.querySelector('form') as HTMLFormElement;
const value = (name: string) => new FormData(form()).get(name);
const press = () => sendForm(form(), editor.form, shell);
const sent = () => save.mock.lastCall?.[0] as ShowEdit;
/**
 * Changes are laid over the basic show, not over the previous one, so nothing carries over from an
 * earlier call.
 */
const open = async (next: Partial<CommunityEvent> = {}) => {
  held = { ...show, ...next };
  fill(main, await editor.page('s1'));
};

// Appending `main` again just moves the same element. `held` needs no reset here, as `open` does
// that.
beforeEach(() => {
  document.body.append(main);
  revision = 'r1';
  canManage = false;
});
// Forgets the recorded calls but keeps what `save` does, so `sent` cannot return an edit from an
// earlier test.
afterEach(() => vi.clearAllMocks());

test('a typo is mended, and nothing else changes', async () => {
  await open();
  await userEvent.fill(form().elements.namedItem('title') as HTMLInputElement, 'Rust Carnival!');
  expect(await press()).toBe(true);
  // Price and ticket sale are taken out because the form sends them in another shape than the
  // record has: “$15” becomes a fixed amount of 15.
  const { admission, ticketing, ...edit } = sent();
  expect(edit).toMatchObject({ title: 'Rust Carnival!', artistIds: ['marrow', 'unlisted-act'], venueId: 'attic' });
  expect(admission).toEqual({ type: 'fixed', amount: '15', max: '', currency: 'USD' });
  // The sale starts at 04:30 UTC on the 24th, which is 20:30 on the 23rd at eight hours behind
  // UTC. Reading the hours without converting them would give the wrong day too.
  expect(ticketing).toMatchObject({ onSaleDate: '2026-12-23', onSaleTime: '20:30' });
  // Checked by key, since `toMatchObject` ignores additional keys and would not notice a flyer in
  // the edit.
  expect('flyerUpload' in edit || 'flyerFile' in edit).toBe(false);
  expect(shell.toast).toHaveBeenCalledWith('Show saved.', { success: true });
  expect(shell.go).toHaveBeenCalledWith('#/event/s1');
});

test('a new published time alone is refused if pages show the start of the show', async () => {
  await open({ showTime: '20:00' });
  const time = form().elements.namedItem('time') as HTMLInputElement;
  // The show starts at 20:00. “8-11pm” fits because its first hour is read as 8 PM, while “doors
  // 7, music 8” is refused although it mentions 8. “9pm” must come last, as the rest of the test
  // needs it in the field.
  for (const [text, fits] of Object.entries({
    '8-11pm': true,
    '9-11pm': false,
    'doors 7, music 8': false,
    '9pm': false,
  })) {
    await userEvent.fill(time, text);
    expect(await press(), text).toBe(fits);
  }
  expect(main.textContent).toContain('This show starts at 8:00 PM.');
  // With the start moved to 9 as well, both times agree and the same published time is accepted.
  await userEvent.fill(main.querySelector('[data-clock-input=showTime]') as HTMLInputElement, '9');
  // Leaving the field raises its `change` event, as it would for a person who goes on to the next
  // one.
  await userEvent.tab();
  expect(await press()).toBe(true);
  expect(sent()).toMatchObject({ time: '9:00 PM', showTime: '21:00' });
});

test('new doors do not hide the published time', async () => {
  await open({ time: '8:00 PM' });
  // Fields in a closed `details` element are not visible, and `userEvent.fill` waits for a visible
  // one.
  for (const fold of main.querySelectorAll('details')) fold.open = true;
  await userEvent.fill(main.querySelector('[data-clock-input=doorsTime]') as HTMLInputElement, '7pm');
  // Doors at 19:00 alone would leave open what the published 8:00 PM means, so the form asks for
  // the start as well.
  expect(await press()).toBe(false);
  expect(main.textContent).toContain('Enter “Show starts” too');
  await userEvent.fill(main.querySelector('[data-clock-input=showTime]') as HTMLInputElement, '8pm');
  await userEvent.tab();
  expect(await press()).toBe(true);
  expect(sent()).toMatchObject({ time: '8:00 PM', doorsTime: '19:00', showTime: '20:00' });
});

// The two exceptions to the test above. Either the published 7:00 PM is the very time typed for
// the doors, or the show already had doors next to its published time.
test.each([
  ['the published time is that of the doors', { time: '7:00 PM' }],
  ['there were doors before', { time: '8:00 PM', doorsTime: '18:30' }],
])('doors are saved without a start if %s', async (_, show) => {
  await open(show);
  for (const fold of main.querySelectorAll('details')) fold.open = true;
  await userEvent.fill(main.querySelector('[data-clock-input=doorsTime]') as HTMLInputElement, '7');
  expect(await press()).toBe(true);
});

test('an amount beside “Pay what u can” is not saved, as no page would show it', async () => {
  await open({ admission: { type: 'pwyc' } });
  for (const fold of main.querySelectorAll('details')) fold.open = true;
  await userEvent.fill(form().elements.namedItem('admissionAmount') as HTMLInputElement, '8');
  expect(await press()).toBe(false);
  // The amount stays in the field when the type changes, and with a fixed price it is valid.
  await userEvent.selectOptions(form().elements.namedItem('admissionType') as HTMLSelectElement, 'fixed');
  expect(await press()).toBe(true);
  expect(sent().admission).toMatchObject({ type: 'fixed', amount: '8' });
});

test('a set after midnight belongs to the next day', async () => {
  await open();
  for (const fold of main.querySelectorAll('details')) fold.open = true;
  const group = main.querySelector('[data-public-set="marrow"]') as HTMLElement;
  // The first clock field of the group is the start and the second is the end.
  const [start, end] = group.querySelectorAll('[data-clock-input]');
  await userEvent.fill(start as Element, '11:30pm');
  // Typed without am or pm, 12:15 after a start at 11:30 PM is expected to mean 00:15.
  await userEvent.fill(end as Element, '12:15');
  await userEvent.selectOptions(group.querySelector('select') as HTMLElement, '1');
  await press();
  // The day is sent as an offset from the date of the show, here 1, next to times of 24 hours.
  expect(sent().publicSetTimes[0]).toEqual({ artistId: 'marrow', time: '23:30', end: '00:15', dayOffset: 1 });
});

test('the start of a set after midnight chooses the next day, and another start takes that back', async () => {
  await open({ showTime: '20:00' });
  for (const fold of main.querySelectorAll('details')) fold.open = true;
  const [start] = main.querySelectorAll('[data-clock-input=setTime_marrow]');
  // The show starts at 20:00, so 12:30 is taken as half past midnight and 10:30 as the same
  // evening. The order matters: the second start has to undo the day that the first one chose.
  for (const [typed, day] of [
    ['12:30', '1'],
    ['10:30', '0'],
  ]) {
    await userEvent.fill(start as Element, typed ?? '');
    // Called by hand, because this test connects no listener that would tell the editor about the
    // change.
    editor.changed(form(), start as Element);
    expect(value('setDay_marrow')).toBe(day);
  }
});

test('published set times lose their tick with another date, and get it back with the old one', async () => {
  await open({ publicSchedule: { approvedAt: '2026-12-01T10:00:00Z', items: [] } });
  const date = form().elements.namedItem('date') as HTMLInputElement;
  // Connects the form to the editor, so that the events sent below reach `changed`.
  form().addEventListener('change', ({ target }) => editor.changed(form(), target));
  const isTicked = ['2027-01-03', '2027-01-02'].map((day) => {
    date.value = day;
    // Setting `value` from code raises no event, so it is sent here. It has to bubble to reach the
    // listener on the form.
    date.dispatchEvent(new Event('change', { bubbles: true }));
    // A checkbox without a tick is missing from the form data, so `null` means unticked.
    return value('publishSetTimes') !== null;
  });
  expect(isTicked).toEqual([false, true]);
});

// A show goes to its public page only if it is published and neither a draft nor private. Unlisted
// shows count as public here.
test.each([
  [{ published: false }, '#/staff-show/s1/manage'],
  [{ published: true, publication: 'draft' }, '#/staff-show/s1/manage'],
  [{ published: true, private: true }, '#/staff-show/s1/manage'],
  [{ published: true, publication: 'unlisted' }, '#/event/s1'],
] as const)('a saved show that is %o is followed at %s', async (event, href) => {
  await open();
  // Replaces the answer for one call only; after that `save` checks revisions again.
  save.mockResolvedValueOnce({ event });
  await press();
  expect(shell.go).toHaveBeenCalledWith(href);
});

test('a conflict keeps the typing, brings the newest listing and can be saved then', async () => {
  await open();
  await userEvent.fill(form().elements.namedItem('title') as HTMLInputElement, 'Mine');
  // Somebody else saves in the meantime: the title clashes with what was typed, while the age is
  // new and untouched in this form.
  held = { ...show, title: 'Theirs', age: '18+' };
  revision = 'r2';
  expect(await press()).toBe(false);
  const said = main.querySelector('form > .form-error')?.textContent;
  expect(said).toContain('We couldn’t save that. Your changes are still here. Somebody was faster.');
  // The typed title stays and the age comes from the newer record, so saving again does not undo
  // the other person's change.
  expect([value('title'), value('age')]).toEqual(['Mine', '18+']);
  // Works only if the form took over the new revision, as `save` would refuse `r1` again.
  expect(await press()).toBe(true);
});

test('no message lies over the reason why a show was not saved', async () => {
  await open();
  // A manual popover stays open until code closes it, so if it is gone afterwards, the failed save
  // has closed it.
  const toast = Object.assign(document.createElement('p'), { id: 'toast', popover: 'manual' });
  document.body.append(toast);
  toast.showPopover();
  save.mockRejectedValueOnce(new Error('No such day.'));
  await press();
  expect(toast.matches(':popover-open')).toBe(false);
  toast.remove();
});

test('a show that was saved is saved, also when the page cannot be refreshed', async () => {
  await open();
  // The save itself succeeds and only the refresh after it fails. Reporting an error here would
  // invite the member to save the same edit again.
  vi.mocked(shell.refresh).mockRejectedValueOnce(new Error('Down'));
  expect(await press()).toBe(true);
  expect(shell.go).toHaveBeenCalledWith('#/event/s1');
  expect(main.querySelector('form > .form-error')?.textContent).toBe('');
});

test('a link leads to the venue, however few there are to choose from', async () => {
  // The step is found by its name among those of the event room and run directly, without the
  // router.
  const place = openEventRoom(shell).steps?.find(({ name }) => name === 'show editor field');
  await open();
  // The last part of the address names the section to go to, and the field that gets the focus is
  // the venue.
  place?.run({ root: main, to: '#/event-edit/s1/date-venue', scroll() {} } as never);
  expect(document.activeElement).toBe(form().elements.namedItem('venueId'));
});

test('who runs the show cancels it in Crew HQ', async () => {
  const statuses = () => [...form().querySelectorAll('[name=status] option')].map(({ textContent }) => textContent);
  await open();
  expect(statuses()).toEqual(['available', 'cancelled', 'unavailable']);
  // Has to be set before `open`, as the editor learns it from the answer to its request.
  canManage = true;
  await open();
  expect(statuses()).toEqual(['available', 'unavailable']);
  // A show that is already cancelled keeps that status in the form. Without the option the field
  // would fall back to another status, and saving would send that one.
  await open({ status: 'cancelled' });
  expect(value('status')).toBe('cancelled');
});

test('a file that is no flyer is not kept', async () => {
  await open();
  const field = form().elements.namedItem('flyerFile') as HTMLInputElement;
  const choose = (type: string) => {
    // The files of an input can only be set as a `FileList`, and `DataTransfer` is the way to make
    // one. The name has no extension, so only the type tells the two files apart.
    const chosen = new DataTransfer();
    chosen.items.add(new File(['x'], 'flyer', { type }));
    field.files = chosen.files;
    editor.previewFlyer(field);
  };
  choose('image/png');
  expect(main.querySelector('[data-event-flyer-status]')?.textContent).toContain('New flyer selected.');
  // Chosen after a valid image, so this also checks that the earlier preview is hidden and the
  // field emptied.
  choose('application/pdf');
  expect(field.files).toHaveLength(0);
  expect(shell.toast).toHaveBeenCalledWith('Choose a JPEG, PNG or WebP image smaller than 12 MB.');
  expect(main.querySelector<HTMLElement>('[data-event-flyer-preview]')?.hidden).toBe(true);
});
