/*
 * Tests the account journal in a real browser page, against a made-up shell whose answers stand in
 * for the server. Each test opens the account room through the shared helper, renders the journal
 * screen, then acts on the page as a member would and checks the resulting markup. The shared
 * fixture holds six dated shows and one entry without a show, so the open list, the year folds and
 * the filters all have something to sort.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import type { JournalView, ShowMemory } from '../../records/journal-records.ts';
import { openRoom as openAccountRoom } from '../room.ts';

/**
 * Venue depends on the id: only "a" is at Anvil, every other entry is at Union. No artistIds are
 * set, which is why the summary counts 0 billed artists.
 */
const entry = (id: string, date: string, more: Partial<ShowMemory> = {}): ShowMemory => ({
  id: `memory-${id}`,
  eventId: id,
  revision: 1,
  event: { id, title: `Show ${id}`, date, venue: id === 'a' ? 'Anvil' : 'Union', genres: ['punk'] },
  note: '',
  lineup: '',
  photos: [],
  galleries: [],
  featured: false,
  sharePhotos: false,
  ...more,
});
/**
 * Leaves the event key out altogether, as for a memory whose listing is gone. Such an entry has no
 * year and ends up under "Unavailable shows".
 */
const { event: _, ...gone } = entry('z', '');
const journal: JournalView = {
  entries: [
    ...['a', 'b', 'c', 'd', 'e', 'f'].map((id, index) => entry(id, `${index < 3 ? 2026 : 2025}-0${9 - index}-02`)),
    gone,
  ],
  privateNotes: [],
};

const open = async (view = journal) => {
  const made = madeUpShell({ '/show-journal': view });
  made.open(openAccountRoom);
  await made.page(() => made.shell.screen('journal').call('render'));
  return {
    ...made,
    // Looks the select up at each call, because a redraw may have put a new one on the page.
    choice: (name: string) => made.main.querySelector(`#journal-filter [name=${name}]`) as HTMLSelectElement,
  };
};
// Without this the confirm that answers false would stay in place for later tests.
afterEach(() => vi.restoreAllMocks());

test('the newest stand open, older ones lie in folds by year', async () => {
  const { main } = await open();
  const folds = [...main.querySelectorAll('.journal-older > summary')].map(({ textContent }) => textContent?.trim());
  // Of seven entries a to e stand open. That leaves f for the 2025 fold and the entry without a
  // show for the last one.
  expect(main.querySelectorAll('.journal > .journal-entry')).toHaveLength(5);
  expect(folds).toEqual(['2025 · Older entries', 'Unavailable shows · Older entries']);
  expect(main.querySelector('.journal-numbers')?.textContent).toBe('3 shows2 venues0 billed artists');
});

test('a filter narrows the journal, and asks before a memory half written is lost', async () => {
  const { choice, main } = await open();
  await userEvent.selectOptions(choice('year'), '2025');
  await vi.waitFor(() => expect(main.querySelector('.kx-journal-year h2')?.textContent).toBe('2025'));
  expect(main.querySelectorAll('.journal-entry')).toHaveLength(3);

  // A text box inside closed details is not exposed by role, so the fold has to be open before the
  // box can be found and filled.
  main.querySelector('.journal-entry details')?.setAttribute('open', '');
  await screen.getByRole('textbox', { name: 'What do u remember?' }).fill('Half a thought');
  const ask = vi.spyOn(window, 'confirm').mockReturnValue(false);
  await userEvent.selectOptions(choice('year'), '2026');
  expect(ask).toHaveBeenCalledWith('Discard unsaved show memories? Choose Cancel to stay and save them.');
  await vi.waitFor(() => expect(choice('year').value).toBe('2025'));
  expect(document.activeElement).toHaveProperty('value', 'Half a thought');
});

test('a new memory that may have been saved is seen, though the journal was narrowed to another year', async () => {
  const { answers, choice, main } = await open();
  await userEvent.selectOptions(choice('year'), '2025');
  await vi.waitFor(() => expect(main.querySelectorAll('.journal-entry')).toHaveLength(3));
  answers['PUT /show-journal'] = refusal(504, 'No answer.');
  main.querySelector('.head-form')?.setAttribute('open', '');
  for (const title of ['First night', 'The first night']) {
    await screen.getByLabelText('Show name').fill(title);
    await userEvent.click(screen.getByRole('button', { name: 'Save memory' }).first());
    await vi.waitFor(() => expect(main.querySelector('.head-form .form-error')?.textContent).toMatch(/no answer/i));
    // The reply gains the 2019 entry only after a save has failed, as if the server had stored it
    // without answering. A filter still set to 2025 would hide it.
    answers['/show-journal'] = { ...journal, entries: [...journal.entries, entry('new', '2019-05-01')] };
  }
  await vi.waitFor(() => expect(main.textContent).toContain('Show new'));
  const opened = [...main.querySelectorAll('.journal-older[open] > summary')].map(({ textContent }) =>
    textContent?.trim(),
  );
  expect(opened).toEqual(['2019 · Older entries']);
});

test('an empty journal has nothing to filter, and says at once what sharing means', async () => {
  const { main } = await open({ entries: [], privateNotes: [] });
  expect(main.querySelector('#journal-filter, .kx-journal-year')).toBeNull();
  main.querySelector('.head-form')?.setAttribute('open', '');
  await userEvent.click(screen.getByLabelText('Feature this memory on my profile'));
  await vi.waitFor(() =>
    expect(main.querySelector('[data-memory-sharing-summary]')?.textContent).toMatch(/^After Save/),
  );
});
