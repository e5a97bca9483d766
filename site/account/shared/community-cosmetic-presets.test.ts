/*
 * Checks the preset table, its filter by access, and the profile picker at work in a real form.
 * The second test gives the form four short lists, so that a pack can only be applied in part, and
 * counts the change events. Its steps build on each other: the values left by the first pack are
 * the starting point for the second.
 */
import { expect, test, vi } from 'vitest';
import { fill, html } from '../../kit/markup.ts';
import {
  availableCosmeticPresets,
  cosmeticPresets,
  mountProfilePresets,
  profilePresetPicker,
} from './community-cosmetic-presets.ts';

test('every pack gives one preset, to those who were given it', () => {
  // Adding or removing a pack means changing this number.
  expect(cosmeticPresets).toHaveLength(31);
  expect(availableCosmeticPresets(['pack:indie']).map(({ name }) => name)).toEqual(['Indie']);
  expect(availableCosmeticPresets(undefined)).toEqual([]);
});

test('a preset changes only what the form offers, and only once', () => {
  const form = document.createElement('form');
  document.body.append(form);
  const list = (name: string, ...values: string[]) =>
    html`<select name="${name}">${values.map((value) => html`<option>${value}</option>`)}</select>`;
  fill(
    form,
    html`${profilePresetPicker(true)}${list('background', 'plain', 'pedalboard')}${list('frame', 'plain')}${list('font', 'scene')}${list('fontColor', 'gold', 'default')}`,
  );
  mountProfilePresets(form);
  const packs = form.querySelector('[data-profile-preset]') as HTMLSelectElement;
  const apply = form.querySelector('[data-apply-profile-preset]') as HTMLButtonElement;
  expect(apply.disabled).toBe(true);
  packs.value = 'pedal';
  // Sent before the spy is attached, so the picker's own change is not counted.
  packs.dispatchEvent(new Event('change', { bubbles: true }));
  const changed = vi.fn();
  form.addEventListener('change', ({ target }) => changed((target as HTMLSelectElement).name));
  apply.click();
  apply.click();
  // The first click moves `background` from plain to pedalboard and `fontColor` from gold to
  // default. The second finds both already set and raises no event.
  expect(changed.mock.calls).toEqual([['background'], ['fontColor']]);
  expect(Object.fromEntries(new FormData(form))).toMatchObject({
    background: 'pedalboard',
    frame: 'plain',
    font: 'scene',
    fontColor: 'default',
  });
  expect(form.textContent).toContain('Pedal applied to the draft. You can still change any option.');

  packs.value = 'emo';
  // The button is still enabled from the first pack, and the click reads the list afresh. None of
  // this pack's values is in the four lists, so the count stays at two.
  apply.click();
  expect(changed).toHaveBeenCalledTimes(2);
  expect(form.querySelector('[data-profile-preset-status]')?.textContent).toContain('Nothing changed.');
});
