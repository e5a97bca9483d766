/*
 * Draws the photo credit fields into a real form in the browser and checks which of them are
 * required, switched off and sent. The tests share one `form` element, and each drawing fills it
 * anew. After a choice changes, a test calls `syncPhotoCredits` itself before it looks at the
 * fields. The long-list test also runs the field mounts, because its search field works only with
 * them.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fill, html } from '../markup.ts';
import type { CreditedPhoto } from '../widgets/photo-credits.ts';
import { describeInvalid } from './field-messages.ts';
import { fieldMounts } from './field-mounts.ts';
import { photoCreditFields, readPhotoCredits, syncPhotoCredits } from './photo-credit-fields.ts';

/**
 * One artist and one venue stay below the limit for plain lists, so these tests get ordinary
 * selects.
 */
const catalog = {
  artists: [{ id: 'b1', name: 'Marrow', genres: ['punk'] }],
  venues: [{ id: 'v1', name: 'Anvil' }],
  categories: { genres: ['emo', 'punk'] },
};
const state = { session: {}, photoCredits: { photographers: [{ id: 'p1', name: 'Ines', username: 'ines.k' }] } };
const form = document.createElement('form');
/**
 * The fieldset stands for one profile role, which the sync looks for when it is hidden. The
 * returned lookup adds the suffix `_7`, so a test names fields without it.
 */
const draw = (photo: CreditedPhoto, required = true) => {
  document.body.append(form);
  fill(
    form,
    html`<fieldset data-profile-role="photographer">${photoCreditFields(state, photo, { suffix: '_7', required, catalog })}</fieldset>`,
  );
  syncPhotoCredits(form);
  return (name: string) => form.elements.namedItem(`${name}_7`) as HTMLInputElement;
};
/**
 * No photographers are passed, so a photographer's name comes from the sent text or from a special
 * choice.
 */
const read = () => readPhotoCredits(new FormData(form), '_7', catalog);

test('the form asks only for what its choices leave open', async () => {
  // Covers three kinds of credit: an id that the catalogue lacks, a name without an id, and the
  // name "Unknown".
  const field = draw({ id: 'm1', band: 'Old Name', bandId: 'gone', venue: 'A garage', credit: 'Unknown' });
  expect(field('bandId').value).toBe('gone');
  expect(field('venueId').value).toBe('__text__');
  expect(field('photographerId').value).toBe('__unknown__');
  expect([field('venue').required, field('credit').disabled]).toEqual([true, true]);
  await userEvent.selectOptions(field('venueId'), 'v1');
  syncPhotoCredits(form);
  expect(field('venue').disabled).toBe(true);
  // The message is there to be removed: "No band pictured" disables the list, and the sync clears
  // the errors of disabled fields.
  describeInvalid(field('bandId'), 'Choose a band.');
  await userEvent.click(field('noBand'));
  syncPhotoCredits(form);
  expect(form.querySelector('.kx-field-error')).toBeNull();
  // The disabled band list sends nothing, so its id and name are empty. "Anvil" comes from the
  // catalogue, as the venue's text field is disabled too.
  expect(read()).toEqual({
    bandId: '',
    venueId: 'v1',
    photographerId: '',
    band: '',
    venue: 'Anvil',
    credit: 'Unknown',
    noBand: true,
    genres: [],
  });
});

test('credits of a kind of page that the member does not have never hold a form up', () => {
  const field = draw({});
  expect(form.checkValidity()).toBe(false);
  // Disabled fields are exempt from the browser's validation, which is how hiding the role makes
  // the form valid.
  (form.firstElementChild as HTMLElement).hidden = true;
  syncPhotoCredits(form);
  expect(form.checkValidity()).toBe(true);
  expect(field('bandId').disabled).toBe(true);
});

test('a long list is one field that is searched, and is asked for only while it counts', async () => {
  // Nine bands exceed the limit of four, so the band list gets a search field.
  const artists = Array.from({ length: 9 }, (_, at) => ({ id: `b${at}`, name: `Band ${at}`, genres: [] }));
  document.body.append(form);
  fill(form, photoCreditFields(state, {}, { catalog: { ...catalog, artists } }));
  for (const mount of fieldMounts) mount(form);
  const search = form.querySelector('[data-credit-kind=band] [data-crew-query]') as HTMLInputElement;
  expect([search.required, search.disabled]).toEqual([true, false]);
  await userEvent.fill(search, 'Somebody new');
  await userEvent.keyboard('{ArrowUp}{Enter}');
  expect(search.value).toBe('Not listed / text credit');
  await userEvent.click(form.querySelector('[name=noBand]') as Element);
  syncPhotoCredits(form);
  expect([search.required, search.disabled]).toEqual([false, true]);
});

test('optional credits can stay empty', () => {
  const field = draw({}, false);
  expect(form.checkValidity()).toBe(true);
  expect(field('noBand')).toBeNull();
  expect((field('venueId') as unknown as HTMLSelectElement).options[0]?.text).toBe('none / optional');
});
