/*
 * Checks how a photographer adds a portfolio photo, with a made-up shell that records the calls
 * and gives prepared answers. The first test sends one composer form again and again and changes
 * the answers in between, so each of its steps builds on the one before. The other tests check who
 * is given the composer, and that the catalogue is loaded before the fields are drawn.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { sendForm } from '../../kit/forms/form-sender.ts';
import type { Catalog } from '../../records/catalog-records.ts';
import type { Profile } from '../../records/profile-records.ts';
import { composePortfolio, portfolioComposer, portfolioPosting } from './portfolio-form.ts';

const profile: Profile = { id: 'mara', username: 'mara', display_name: 'Mara', types: ['fan', 'photographer'] };
const picture = (name: string) =>
  new Promise<File>((done) => {
    // A canvas that was never drawn on still becomes a valid PNG, so the pictures differ in name
    // but not in what they show.
    const canvas = document.createElement('canvas');
    canvas.toBlob((blob) => done(new File([blob as Blob], name, { type: 'image/png' })));
  });

test('a photo that was uploaded is not uploaded again; another photo is', async () => {
  const { shell, sent, answers } = madeUpShell(
    { 'POST /uploads': { id: 'm1' }, 'POST /portfolio': refusal(400, 'Try again.') },
    { profile },
  );
  shell.state.photoCredits = { photographers: [] };
  shell.modal(portfolioComposer(shell.state));
  const form = shell.dialog.querySelector('form') as HTMLFormElement;
  const image = form.elements.namedItem('image') as HTMLInputElement;
  const post = () => sendForm(form, portfolioPosting(shell), shell);
  const uploads = () => sent.filter(({ call }) => call === 'POST /uploads').length;

  await userEvent.upload(image, await picture('a.png'));
  expect(await post()).toBe(false);
  expect(await post()).toBe(false);
  // Both attempts failed at the second request, so a single upload means that the second attempt
  // used the stored id.
  expect(uploads()).toBe(1);
  // The word "permits" is what makes the form point to the permission checkbox.
  answers['POST /portfolio'] = refusal(400, 'Confirm that the creator permits this photo in a portfolio.');
  await post();
  expect(document.activeElement).toBe(form.elements.namedItem('rightsAttestation'));
  await userEvent.upload(image, await picture('b.png'));
  answers['POST /portfolio'] = {};
  expect(await post()).toBe(true);
  // One upload for a.png in the first attempt, and one for b.png.
  expect(uploads()).toBe(2);
  expect(sent.at(-1)?.body).toMatchObject({ mediaId: 'm1', credit: 'Mara', permittedUses: ['portfolio'] });
  expect(shell.dialog.open).toBe(false);
});

test('only photographers are offered the composer', () => {
  const { shell } = madeUpShell({}, { profile: { ...profile, types: ['fan'] } });
  expect(() => portfolioComposer(shell.state)).toThrow('Portfolio posting is available to photographers.');
});

test('the composer offers the bands of the scene, also on a page that came without the catalogue', async () => {
  const { shell } = madeUpShell({}, { profile });
  const catalog = {
    artists: [{ id: 'hinge', name: 'Velvet Hinge', genres: [] }],
    venues: [],
    categories: { genres: [] },
  };
  const loadCatalog = async () => {
    shell.state.catalogue = catalog as unknown as Catalog;
  };
  // The band comes only from this loader, so it would be missing if the fields were drawn before
  // the loader was done.
  await composePortfolio({ ...shell, loadCatalog });
  expect(shell.dialog.querySelector('[name=bandId]')?.textContent).toContain('Velvet Hinge');
});
