/*
 * Runs the band picker, the genre checklist and the batch lineup in a real browser page, and
 * drives them by clicks, keys and text as a member would. Each test fills the same `document.body`
 * anew, but a chosen sort order outlives that and is reset after each test. The batch tests go
 * through `openBatch`, which draws the form, binds it and unfolds the picker; `createBand` and
 * `attach` then change the selection, and `batchInput` reads what would be sent. The expected
 * lists depend on the small differences between the bands in `few` and `many`.
 */
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../../look/look.css';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { hasTyping, keepTyping, watchTyping } from '../../kit/forms/typing.ts';
import { fill, html } from '../../kit/markup.ts';
import { redraw } from '../../kit/redraw.ts';
import type { RosterArtist } from '../../records/roster-records.ts';
import { artistPicker, directoryArtistSort, genrePicker, syncGenres } from './booking-picker.ts';
import { bindLineupSelection, lineupBatchFields, lineupBatchInput, newRosterArtistDialog } from './lineup-selection.ts';
import { all } from './picker-parts.ts';
import { resetOrder } from './sort-controls.ts';

const { body } = document;
/**
 * The cast hides a possible null: a selector that finds nothing fails where the element is used.
 * It also lets tests read `value` or `disabled` on elements that are not inputs.
 */
const one = (selector: string) => body.querySelector(selector) as HTMLInputElement;
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
const unfold = (text: string) => page.getByText(text, { exact: true }).click();
/**
 * Gives the names of the visible rows in page order, so one comparison checks both the filter and
 * the sorting.
 */
const shown = () => all(body, '[data-roster-option]:not([hidden]) strong').map((name) => name.textContent);
/**
 * The id is the name in lower case, which is why the tests can look for `[value=visitor]` or
 * `[data-key=band10]`. Without `more` the band is local, active and plays punk.
 */
const band = (name: string, more: Partial<RosterArtist> = {}): RosterArtist => ({
  id: name.toLowerCase(),
  name,
  hometown: 'MV',
  genres: ['Punk'],
  local: true,
  inactive: false,
  pastCount: 0,
  ...more,
});
/**
 * The gaps run from 0 to 29 days, one per band, so the number in a name is also its gap. The date
 * is the same throughout; the order rests on `days`.
 */
const many = Array.from({ length: 30 }, (_, days) =>
  band(`Band${days}`, { nearest: { days, date: '2027-01-01', direction: 'after' } }),
);
/**
 * One band from elsewhere, three genres and three different pulls, so that filters and sort orders
 * give different results. 'SURF' is in capitals to check that genres match regardless of case.
 */
const few = [
  band('Marrow', { pull: 10 }),
  band('Visitor', { local: false, pull: 90, genres: ['SURF'] }),
  band('Fog', { pull: 50, genres: ['Ambient'] }),
];

watchTyping();
// The chosen order is kept outside the page, so filling the body again does not clear it. Without
// this reset, the order chosen in one test would decide the rows of the next.
afterEach(() => (['lineup', 'directory'] as const).forEach(resetOrder));

test('the picker narrows by genre, words and home; a ticked band stays, and a filter is no unsaved work', async () => {
  // The show's genres are ticked from the start: 'punk' finds Marrow and 'Surf' finds Visitor's
  // 'SURF', while Fog with 'Ambient' is left out.
  fill(body, html`<form>${artistPicker(few, { showGenres: ['punk', 'Surf'] })}</form>`);
  await unfold('Choose roster artists');
  expect(shown()).toEqual(['Marrow', 'Visitor']);
  await unfold('Sort artists');
  await userEvent.click(one('.roster-genres summary'));
  // With no genre ticked the filter is off, not empty: all three bands return and the total reads
  // 'All genres'.
  for (const box of all(body, '[data-artist-genre]:checked')) await userEvent.click(box);
  expect([shown().length, one('[data-genre-total]').textContent]).toEqual([3, 'All genres']);
  // The two words may match different facts in any order: 'surf' is the genre and 'vis' begins the
  // name.
  await userEvent.fill(one('[data-picker-search]'), 'surf vis');
  expect(shown()).toEqual(['Visitor']);
  // Visitor is not local, so nothing is left. The form still reports no typing, because search
  // words and filters are not work that could be lost.
  await userEvent.click(one('[name=localsOnly]'));
  expect([shown(), hasTyping(one('form'))]).toEqual([[], false]);
  // The filter goes off just to reach Visitor's box, then on again. Afterwards Visitor fits
  // neither the search 'fog' nor the home filter, and it stays visible because it is ticked.
  await userEvent.click(one('[name=localsOnly]'));
  await userEvent.click(one('[value=visitor]'));
  await userEvent.click(one('[name=localsOnly]'));
  await userEvent.fill(one('[data-picker-search]'), 'fog');
  expect([shown(), one('[data-picker-count]').textContent]).toEqual([['Fog', 'Visitor'], '1 selected']);
});

test('it opens at the first yellow gap; a new order moves the rows and keeps the focus; reset goes back', async () => {
  fill(body, artistPicker(many));
  const list = one('[data-sort-results]');
  const yellow = one('[data-key=band10]');
  // `|| 0` turns -0 into 0. Rounding -0.3 gives -0, and `toBe` tells the two apart, so the check
  // would fail at the right position.
  const offset = () => Math.round(yellow.getBoundingClientRect().top - list.getBoundingClientRect().top) || 0;
  await unfold('Choose roster artists');
  // Polls, because the list may scroll a moment after it unfolds. At offset 0 Band10 is at the top
  // edge, with the ten shorter gaps above it.
  await expect.poll(offset).toBe(0);
  await unfold('Sort artists');
  await userEvent.selectOptions(one('[data-roster-sort=gap]'), 'days-far');
  // The longest gap now leads, and the list is back at its top instead of keeping the old scroll
  // position.
  expect([shown()[0], list.scrollTop, one('[data-sort-count]').textContent]).toEqual(['Band29', 0, '5 active']);
  await press('Move Gap to nearest K.X show · Longest gap first earlier');
  // The criterion has become the first in the list, where it cannot move further up, so the focus
  // goes to its own 'down' button. A member on the keyboard thus stays at the same criterion.
  expect(document.activeElement).toBe(one('li:first-child [data-sort-key=days-far][data-sort-move=down]'));
  await press('Reset sort');
  expect([offset(), one('[data-roster-sort=gap]').value]).toEqual([0, 'days-near']);
});

test('in the directory the band it was opened for stays first', async () => {
  // Builds the directory's rows by hand: each carries its band as JSON, and the first, Marrow, is
  // marked as the one the page was opened for.
  const rows = few.map(
    (artist, at) =>
      html`<div data-roster-option="${JSON.stringify(artist)}" ${at === 0 && html`data-focused-roster-band`}><strong>${artist.name}</strong></div>`,
  );
  const { markup } = directoryArtistSort(few);
  fill(body, html`<div data-artist-sort-scope="directory">${markup}<div data-sort-results>${rows}</div></div>`);
  await unfold('Sort artists');
  await userEvent.selectOptions(one('[data-roster-sort=name]'), 'name');
  // By name Fog would come before Marrow; the mark keeps Marrow first and the order applies to the
  // rest.
  expect(shown()).toEqual(['Marrow', 'Fog', 'Visitor']);
  // Without the order by location, Visitor moves ahead of Fog, although it is not local. That fits
  // its higher pull, 90 against 50, and not the names.
  await userEvent.selectOptions(one('[data-roster-sort=location]'), '');
  expect(shown()).toEqual(['Marrow', 'Visitor', 'Fog']);
});

test('the genre checklist keeps order and spelling, and a genre that a colleague added', async () => {
  // The text and the offered genres differ in case on purpose: 'Post-Punk' against 'post-punk',
  // 'surf' against 'Surf'. The boxes must match them and leave the spelling in the field alone.
  fill(body, genrePicker('Post-Punk, surf', ['post-punk', 'Surf', 'Garage']));
  const field = one('[data-guide-field=genres]');
  const heard: string[] = [];
  field.addEventListener('input', () => heard.push(field.value));
  await unfold('Choose genres');
  await unfold('Garage');
  // Stands for a change that came from elsewhere. Setting `value` by code fires no input event, so
  // `syncGenres` has to tell the checklist, and `heard` gets no entry for this step.
  field.value += ', Polka';
  syncGenres(one('[data-genre-picker]'), field.value);
  await unfold('Post-Punk');
  // Two clicks, two events. The first adds 'Garage' at the end; the second takes out 'Post-Punk'
  // and leaves the order, the lower-case 'surf' and the added 'Polka' in place.
  expect(heard).toEqual(['Post-Punk, surf, Garage', 'surf, Garage, Polka']);
});

/* ---- The batch lineup ---- */

const batchPage = (candidates = few) =>
  html`<form data-lineup-batch data-show-genres='["punk"]'><input type="hidden" name="revision" value="7">${lineupBatchFields(
    {
      candidates,
      showGenres: [],
      taken: [{ name: 'Velvet Hinge' }],
      rowFields: [
        selectField('slot', 'Slot', [['primary', 'Primary']]),
        selectField('status', 'Status', [
          ['candidate', 'Candidate'],
          ['confirmed', 'Confirmed'],
        ]),
        input('notes', 'Notes'),
      ],
      confirmation: { label: 'Written confirmation' },
    },
  )}</form>${newRosterArtistDialog(['Punk', 'Surf'], { lineup: true })}`;

/**
 * The binding needs the drawn form and dialog, so it comes after the fill and before the first
 * click.
 */
const openBatch = async (candidates = few) => {
  fill(body, batchPage(candidates));
  bindLineupSelection(body);
  await unfold('Choose roster artists');
};

/**
 * Tries to add a new band and returns the dialog's message; an empty string means that it was
 * accepted. A refusal leaves the dialog open, so the next call opens it only if needed.
 */
const createBand = async (name: string, home: string) => {
  if (!one('dialog[open]')) await press('Create a band');
  await userEvent.fill(one('dialog [name=name]'), name);
  await userEvent.selectOptions(one('[name=hometown]'), home);
  await press('Add to lineup draft');
  return one('dialog [role=alert]').textContent;
};

/**
 * Finds the row by its key: the band's id, or for a new band 'new:' and its shortened name, as in
 * 'new:themarrow'.
 */
const attach = (id: string, file: File) => userEvent.upload(one(`.lineup-row[data-key="${id}"] [type=file]`), file);
const batchInput = () => lineupBatchInput(document.forms[0] as HTMLFormElement);

test('whose tick goes by keys, and with it the row that the search leaves out, goes on at the search', async () => {
  fill(body, genrePicker('Surf', ['Surf', 'Garage']));
  await unfold('Choose genres');
  await userEvent.fill(one('[data-picker-search]'), 'garage');
  // Tab leads from the search to the ticked Surf, and the space bar unticks it. The row no longer
  // fits 'garage' and hides with the focus in it, so the focus has to go back to the search field.
  await userEvent.keyboard('{Tab} ');
  expect(one('[value=Surf]').closest('label')?.hidden).toBe(true);
  expect(document.activeElement).toBe(one('[data-picker-search]'));
});

test('a selection is sent with each band’s own details and file, also after the page was drawn again', async () => {
  await openBatch();
  // Misspelt on purpose: 'hange' still finds Velvet Hinge, which is reported as taken, and
  // 'morrow' below finds Marrow.
  await userEvent.fill(one('[data-picker-search]'), 'velvet hange');
  expect(one('[data-lineup-matches]').textContent).toContain('Velvet Hinge · Already on this lineup');
  await userEvent.fill(one('[data-picker-search]'), 'morrow');
  await press('Marrow');
  await userEvent.fill(one('.lineup-row [name=notes]'), 'Needs a riser');
  await attach('marrow', new File(['yes'], 'marrow.txt'));
  // Removes the band and selects it again. The note and the file given before must come back with
  // it, as the expected items show.
  await press('Remove Marrow from selection');
  await press('Marrow');
  await userEvent.click(one('[name=localsOnly]'));
  // Case and hyphen make no new band: 'velvet-HINGE' is the Velvet Hinge already on the lineup.
  // The next two refusals are for a blank name and for a home elsewhere while the local filter is
  // on. 'The Marrow' passes beside 'Marrow'.
  expect(await createBand('velvet-HINGE', 'MV')).toBe('This band already exists. Choose them from the roster.');
  expect(await createBand('  ', 'MV')).toMatch(/^Enter a band name/);
  expect(await createBand('The Marrow', 'OR')).toMatch(/^Choose Morvane/);
  expect(await createBand('The Marrow', 'MV')).toBe('');
  expect(document.activeElement).toBe(one('.lineup-row:last-child select'));
  await attach('new:themarrow', new File(['no'], 'new.txt'));
  // Fog is selected and removed again, so it must be absent from what is sent.
  await userEvent.click(one('[value=fog]'));
  await press('Remove Fog from selection');
  // A band's name left in the search while that band is not selected stops the sending, as the
  // member may believe it was added. The field is cleared before going on.
  await userEvent.fill(one('[data-picker-search]'), 'Fog');
  await expect(batchInput()).rejects.toThrow('“Fog” is not selected.');
  await userEvent.clear(one('[data-picker-search]'));

  // No genre is picked in the dialog during this test; 'Punk' corresponds to the show genre 'punk'
  // on the form.
  const newArtist = { name: 'The Marrow', hometown: 'MV', genres: ['Punk'] };
  const asked = { slot: 'primary', status: 'candidate' };
  const items = [
    { artistId: 'marrow', ...asked, notes: 'Needs a riser', base64: btoa('yes'), fileName: 'marrow.txt' },
    { newArtist, ...asked, notes: '', base64: btoa('no'), fileName: 'new.txt' },
  ];
  const sent = { items, revision: '7', localsOnly: true };
  // Draws the same page over the filled one. The selection, the notes, the files and the enabled
  // button must survive without being restored by hand.
  redraw(body, batchPage());
  expect([await batchInput(), one('[data-primary-actions] button').disabled]).toEqual([sent, false]);

  // `fill` replaces the form, so the typing is saved before it. The restore runs before the
  // binding, so that the binding finds the ticks, and again after it, so that fields which the
  // binding adds can get their values too.
  const typing = keepTyping(body);
  fill(body, batchPage());
  typing.restore(body);
  bindLineupSelection(body);
  typing.restore(body);
  expect(await batchInput()).toEqual(sent);
});

test('no more than 20 bands and 4 MB go together', async () => {
  await openBatch(many);
  // One band more than allowed. The count shows the excess as '21 of 20' and the button is
  // disabled, but the last tick is not refused.
  for (const box of all(body, '[name=artistIds]').slice(0, 21)) box.click();
  expect(one('[data-lineup-selection-count]').textContent).toBe('21 of 20 selected');
  expect(one('[data-primary-actions] button').disabled).toBe(true);
  // Each file of 2,500,000 bytes is below 4 MB on its own; together they make 5,000,000, so it is
  // the total that is tested.
  for (const field of all<HTMLInputElement>(body, '.lineup-row [type=file]').slice(0, 2)) {
    // A `FileList` cannot be constructed directly; a `DataTransfer` supplies one that can be
    // assigned to the field.
    const chosen = new DataTransfer();
    chosen.items.add(new File([new Uint8Array(2_500_000)], 'scan.pdf'));
    field.files = chosen.files;
  }
  await expect(batchInput()).rejects.toThrow('Keep confirmation files to 4 MB total');
  expect(await createBand('One More', 'MV')).toMatch(/more than 20 artists\.$/);
});
