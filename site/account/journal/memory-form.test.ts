/*
 * Checks what the journal's memory form and the short note form send, and what stays in them when
 * a save fails, conflicts or gets no answer. `open` draws a form in a made-up shell with a journal
 * of one memory, and hands back ways to choose photos, save and read the recorded requests. Tests
 * replace entries of `answers` between two saves to play a refusal or a change made elsewhere. A
 * redraw can replace the form element, so some checks look it up in `main` again instead of using
 * the `form` from the start.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { html } from '../../kit/markup.ts';
import type { ShowMemory } from '../../records/journal-records.ts';
import { openRoom as openAccountRoom } from '../room.ts';
import { memoryForm } from './memory-form.ts';

/**
 * Makes a real PNG of 4 by 4 pixels, with zero bytes appended to reach a wanted size. The fixed
 * `lastModified` makes two calls with the same name yield files that look alike, which the retry
 * test needs.
 */
const photo = (name: string, padding = 0): File => {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = 4;
  const bytes = Uint8Array.from(atob(canvas.toDataURL().split(',')[1] as string), (letter) => letter.charCodeAt(0));
  return new File([bytes, new Uint8Array(padding)], name, { type: 'image/png', lastModified: 1 });
};
/**
 * Six photos leave room for two more under the limit of eight, and the revision of 4 is what a
 * save must name to be up to date.
 */
const memory: ShowMemory = {
  id: 'memory-1',
  eventId: 'show-1',
  revision: 4,
  note: 'Loud.',
  lineup: 'Marrow',
  photos: ['p1', 'p2', 'p3', 'p4', 'p5', 'p6'].map((id) => ({ id, url: '#', alt: '' })),
  galleries: [],
  featured: false,
  sharePhotos: true,
};
const journal = { entries: [memory], privateNotes: [] };

/**
 * Numbers the uploads across a test, so the ids "new-1", "new-2" tell which file was really sent
 * and in which order.
 */
let uploads = 0;
const open = async (held: Partial<ShowMemory> = memory, markup = memoryForm(held, undefined)) => {
  const made = madeUpShell({
    '/show-journal': journal,
    'PUT /show-journal': { id: 'memory-1', revision: 5 },
    'POST /uploads': () => ({ id: `new-${++uploads}` }),
  });
  made.open(openAccountRoom);
  // The shell renders the same markup again on a later redraw, unless a test sets another page.
  await made.page(() => markup);
  const form = made.main.querySelector('form') as HTMLFormElement;
  return {
    ...made,
    form,
    choose(...files: File[]) {
      // A file input takes only a `FileList`, and a `DataTransfer` is the way to build one in
      // script. Setting `files` fires no event, so the change is dispatched by hand.
      const chosen = new DataTransfer();
      for (const file of files) chosen.items.add(file);
      const field = form.querySelector('[type=file]') as HTMLInputElement;
      field.files = chosen.files;
      field.dispatchEvent(new Event('change', { bubbles: true }));
    },
    save: () => userEvent.click(screen.getByRole('button', { name: 'Save memory' })),
    saves: () => made.sent.filter(({ call }) => call === 'PUT /show-journal').map(({ body }) => body),
    error: () => form.querySelector('.form-error')?.textContent,
  };
};

beforeEach(() => {
  uploads = 0;
});

test('too many or too large photos are refused before anything is sent', async () => {
  const { choose, save, error, calls } = await open();
  // Six kept and three new make nine, one more than allowed.
  choose(photo('a.png'), photo('b.png'), photo('c.png'));
  await save();
  await vi.waitFor(() => expect(error()).toBe('Keep up to 8 photos per memory.'));
  // Seven photos pass the count, but the padding alone is 4 MB, so the bytes of the image push the
  // file over the limit.
  choose(photo('large.png', 4 * 1024 * 1024));
  await save();
  await vi.waitFor(() => expect(error()).toContain('4 MB or smaller'));
  expect(calls()).not.toContain('POST /uploads');
});

test('a retry uploads nothing again; another photo and another text are new requests', async () => {
  const { answers, choose, save, saves, error, sent, shell } = await open();
  answers['PUT /show-journal'] = refusal(400, 'Not now.');
  choose(photo('a.png'), photo('b.png'));
  await save();
  await vi.waitFor(() => expect(error()).toBe('Not now.'));
  await save();
  await vi.waitFor(() => expect(saves()).toHaveLength(2));
  expect(uploads).toBe(2);
  // The request id is compared too: an unchanged retry has to repeat it, so that the server can
  // tell it from a new save.
  expect(saves()[1]).toEqual(saves()[0]);
  expect(saves()[0].photos).toEqual(['p1', 'p2', 'p3', 'p4', 'p5', 'p6', 'new-1', 'new-2']);

  answers['PUT /show-journal'] = { id: 'memory-1', revision: 5 };
  // "b.png" is already on the server as "new-2", so only "other.png" is uploaded and becomes
  // "new-3".
  choose(photo('b.png'), photo('other.png'));
  await save();
  await vi.waitFor(() => expect(shell.toast).toHaveBeenCalledWith('Memory saved.', { success: true }));
  expect(saves()[2].photos.slice(6)).toEqual(['new-2', 'new-3']);
  // Other photos make it another request, which must not pass under the id of the first.
  expect(saves()[2].requestId).not.toBe(saves()[0].requestId);
  const ids = sent.filter(({ call }) => call === 'POST /uploads').map(({ body }) => body.requestId);
  expect(new Set(ids).size).toBe(3);
});

// Two forms share the page: the first belongs to an existing memory and is left half written, the
// second is for a new one and is saved twice.
test('the form for a new memory is one again after its save; a half-written memory keeps its words and photos', async () => {
  const { main, saves, shell, choose } = await open(
    {},
    html`${memoryForm(memory, undefined)}${memoryForm({}, undefined)}`,
  );
  await userEvent.fill(main.querySelector('textarea') as Element, 'half a thought');
  choose(photo('a.png'));
  for (const [at, title] of ['First night', 'Second night'].entries()) {
    await screen.getByLabelText('Show name').fill(title);
    await userEvent.click(screen.getByRole('button', { name: 'Save memory' }).last());
    // The first render comes from `open`, so the first save brings the count to 2 and the second
    // to 3.
    await vi.waitFor(() => expect(shell.render).toHaveBeenCalledTimes(at + 2));
    // An empty `eventId` and revision 0 in both saves show that the form didn't turn into the form
    // of the memory it had just saved.
    expect(saves()[at]).toMatchObject({ title, eventId: '', revision: 0 });
  }
  expect(shell.refresh).toHaveBeenCalled();
  const data = new FormData(main.querySelector('form') as HTMLFormElement);
  expect([data.get('note'), (data.get('memoryFiles') as File).name]).toEqual(['half a thought', 'a.png']);
});

test('after a conflict the newest memory is there, with the typing and the chosen photos', async () => {
  // Drawn from revision 3 with another lineup, while the journal already holds revision 4.
  const { answers, choose, save, form, error } = await open({ ...memory, revision: 3, lineup: 'old', photos: [] });
  answers['PUT /show-journal'] = refusal(409, 'Changed.');
  await userEvent.fill(form.querySelector('textarea') as Element, 'My own words');
  choose(photo('a.png'));
  await save();
  await vi.waitFor(() => expect(error()).toContain('Changed.'));
  const data = new FormData(form);
  // The typed note wins over the stored one, but the untouched lineup takes the newest value.
  expect([data.get('note'), data.get('lineup'), (data.get('memoryFiles') as File).name]).toEqual([
    'My own words',
    'Marrow',
    'a.png',
  ]);
  // Without the new revision, the next save would run into the same conflict again.
  expect(form.dataset.memoryRevision).toBe('4');
});

test('a new memory that may be saved is looked for in the journal, while its words and photos stay', async () => {
  const { answers, main, choose, save, saves, shell } = await open({}, memoryForm({}, undefined));
  answers['PUT /show-journal'] = refusal(504, 'No answer.');
  choose(photo('a.png'));
  await screen.getByLabelText('Show name').fill('First night');
  await save();
  await vi.waitFor(() => expect(main.textContent).toContain('No answer.'));
  // Another title makes another request, while it's still open whether the first one was saved. It
  // is held back, so one write remains.
  await screen.getByLabelText('Show name').fill('The first night');
  await save();
  await vi.waitFor(() => expect(main.textContent).toContain('may have been saved'));
  // The second render is the look into the journal that the held-back save causes.
  expect(shell.render).toHaveBeenCalledTimes(2);
  expect(saves()).toHaveLength(1);
  const data = new FormData(main.querySelector('form') as HTMLFormElement);
  expect([data.get('title'), (data.get('memoryFiles') as File).name]).toEqual(['The first night', 'a.png']);
});

/**
 * Has no `data-memory-revision`, which is how the writer recognises the short form. It names the
 * show, "show-1", and not the memory.
 */
const short = (note: string) =>
  html`<form data-show-memory="show-1"><textarea name="note">${note}</textarea><label><input type="checkbox" name="featured">Feature</label><button>Save memory</button></form>`;

test('the short form replaces no newer words than those it was drawn with', async () => {
  let stands = 'Quiet.';
  const { save, saves, main, page } = await open({}, short(stands));
  // Draws from the variable and not from a fixed text, so the redraw after the conflict shows the
  // newer words.
  await page(() => short(stands));
  stands = 'Loud.';
  await userEvent.fill(main.querySelector('textarea') as Element, 'Very loud.');
  await save();
  await vi.waitFor(() => expect(main.textContent).toContain('Saved now: “Loud.”'));
  expect(main.querySelector('.form-error')?.textContent).toContain('changed elsewhere');
  // The words are compared with the journal before the write, so a mismatch sends nothing.
  expect(saves()).toEqual([]);
  // The form is now drawn with "Loud.", which matches the journal, so the same typing goes
  // through.
  await save();
  await vi.waitFor(() => expect(saves()[0]).toMatchObject({ note: 'Very loud.', revision: 4 }));
});

test('the short form knows its own words again where their answer was lost', async () => {
  const { answers, save, saves, error, shell, form } = await open({}, short('Loud.'));
  answers['PUT /show-journal'] = refusal(0, 'No answer.');
  await userEvent.fill(form.querySelector('textarea') as Element, 'Very loud.');
  await save();
  await vi.waitFor(() => expect(error()).toContain('No answer.'));
  // The lost save did arrive: the journal holds its words under revision 5. They differ from the
  // "Loud." the form was drawn with, and are recognised only because the form remembers what it
  // sent.
  answers['/show-journal'] = { ...journal, entries: [{ ...memory, revision: 5, note: 'Very loud.' }] };
  answers['PUT /show-journal'] = { id: 'memory-1', revision: 6 };
  await userEvent.fill(form.querySelector('textarea') as Element, 'Very, very loud.');
  await save();
  await vi.waitFor(() => expect(shell.toast).toHaveBeenCalledWith('Memory saved.', { success: true }));
  expect(saves()[1]).toMatchObject({ note: 'Very, very loud.', revision: 5 });
});

test('a journal that could not be read is no try that may have been saved', async () => {
  const { answers, save, saves, error, form } = await open({}, short('Loud.'));
  // Here the read before the write fails, so nothing was sent that could have been saved, and a
  // changed text may follow at once.
  answers['/show-journal'] = refusal(503, 'Back soon.');
  await userEvent.fill(form.querySelector('textarea') as Element, 'Very loud.');
  await save();
  await vi.waitFor(() => expect(error()).toBe('Back soon.'));
  answers['/show-journal'] = journal;
  await userEvent.fill(form.querySelector('textarea') as Element, 'Very, very loud.');
  await save();
  // Matching against a list of one also proves that the first try wrote nothing.
  await vi.waitFor(() => expect(saves()).toMatchObject([{ note: 'Very, very loud.' }]));
});

test('the short form of a show’s page sends a memory back whole', async () => {
  const { save, saves, form } = await open({}, short('Loud.'));
  await userEvent.fill(form.querySelector('textarea') as Element, 'Very loud.');
  await save();
  await vi.waitFor(() => expect(saves()).toHaveLength(1));
  // The form has only a note and a checkbox; lineup, photos and sharing come from the stored
  // memory, as leaving them out could lose them. `eventId` carries the id of the memory, since one
  // exists for this show.
  expect(saves()[0]).toMatchObject({
    eventId: 'memory-1',
    revision: 4,
    note: 'Very loud.',
    lineup: 'Marrow',
    photos: ['p1', 'p2', 'p3', 'p4', 'p5', 'p6'],
    sharePhotos: true,
    featured: false,
  });
});
