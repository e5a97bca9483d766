/** Complete looks. Each sets all choices of a page or book to those of one pack. */

import { mountCrewPickers, searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { sceneBookFields, scenePack, sceneProfileFields } from '../../kit/widgets/scene-cosmetics.ts';
import { type CosmeticAccess, cosmeticAllowed, profileColorHex } from './community-customization.ts';
import { type CosmeticPreset, cosmeticPresets } from './preset-table.ts';

/**
 * Passed on so that users of the picker can take the table and its functions from one module.
 */
export { type CosmeticPreset, cosmeticPresets };

/**
 * An unknown or empty id gives undefined, which callers use as the sign that no preset is chosen.
 */
export const cosmeticPreset = (id: string): CosmeticPreset | undefined => cosmeticPresets.find((one) => one.id === id);

/**
 * Asks for the key `pack:` plus the id, so `['pack:indie']` leaves just Indie. Undefined access
 * leaves nothing.
 */
export const availableCosmeticPresets = (access: CosmeticAccess | undefined): CosmeticPreset[] =>
  cosmeticPresets.filter(({ id }) => cosmeticAllowed(access, `pack:${id}`));

/* ---- The picker ---- */

type Scope = 'book' | 'profile';

/** More words by which a preset can be found: the names that its pack gives to each part. */
const searchWords = (one: CosmeticPreset, scope: Scope): string => {
  // Without a scene pack for this id, the preset's own values serve as search words. Hyphens
  // become spaces, so `cut-and-paste` can be found as "cut and paste".
  const pack = scenePack(one.id);
  const fields = scope === 'book' ? sceneBookFields : sceneProfileFields;
  const words = pack ? fields.map((field) => pack[field]) : Object.values(one[scope]);
  return words.join(' ').replaceAll('-', ' ');
};

/** In the profile editor the list has no name, so that the choice of a preset is not sent with the page. */
export const cosmeticPresetPicker = (scope: Scope, attributes = nothing, access: CosmeticAccess = true): Markup => {
  // Each choice is its value, its label and its extra search words, in that order.
  const choices = availableCosmeticPresets(access).map((one): [string, string, string] => [
    one.id,
    one.name,
    searchWords(one, scope),
  ]);
  const [name, empty] = scope === 'book' ? ['preset', 'Custom cover'] : ['', ''];
  const list = searchableSelect(name, 'Pack preset', choices, {
    empty,
    placeholder: 'Search packs',
    retainSelection: true,
    toggle: true,
    attributes,
  });
  return html`<div class="kx-book-picker kx-pack-picker">${list}</div>`;
};

export const mountCosmeticPresetPicker = (
  root: ParentNode,
  preview: (preset: CosmeticPreset) => Markup,
  { showEmptyOption = false } = {},
): void =>
  mountCrewPickers(root, {
    // A value without a preset, such as the empty option, gets no artwork. `maxResults` makes room
    // for the whole table: 31 presets allow 31 results, or 32 when the empty option is shown.
    resultArtwork: (_, value) => {
      const one = cosmeticPreset(value);
      return one && preview(one);
    },
    maxResults: cosmeticPresets.length + Number(showEmptyOption),
    showEmptyOption,
  });

/**
 * Draws nothing for a member without any pack, which is also what the default access gives. The
 * button starts disabled and stays so until `mountProfilePresets` sees a valid choice.
 */
export const profilePresetPicker = (access: CosmeticAccess = []): Markup => {
  if (!availableCosmeticPresets(access).length) return nothing;
  return html`<div data-profile-presets>
    ${cosmeticPresetPicker('profile', html`data-profile-preset`, access)}
    <button type="button" class="pill" data-apply-profile-preset disabled>Apply to draft</button>
    <p role="status" data-profile-preset-status></p>
  </div>`;
};

/** A tiny page in the look of the preset. */
const miniature = ({ profile }: CosmeticPreset): Markup => {
  // A preset may leave parts out. These defaults keep "undefined" from being written into the
  // class and the attributes.
  const { background = 'plain', frame = 'plain', accent = 'white', font = 'scene', bannerStyle = 'plain' } = profile;
  return html`<span class="kx-look-sample ${background}-bg" data-frame="${frame}" data-accent="${accent}" data-font="${font}" style="--profile-accent-color:${profileColorHex(accent)}"><span class="kx-look-sample" data-banner-style="${bannerStyle}"><i></i></span><b>Aa</b></span>`;
};

/** Sets the fields of the form to the preset. Nothing is saved yet. */
const apply = (form: HTMLFormElement, { name, profile }: CosmeticPreset): void => {
  // Keeps a field only if the form has a select for it with exactly this value as an option.
  // Assigning a value that a select does not offer would leave it with no selection.
  const offered = Object.entries(profile).flatMap(([field, value]) => {
    const list = form.elements.namedItem(field);
    const offers = list instanceof HTMLSelectElement && [...list.options].some((option) => option.value === value);
    return offers ? [{ list, value }] : [];
  });
  // Fields that already hold the value are left out, so applying the same pack twice raises no
  // second round of events.
  const changed = offered.filter(({ list, value }) => list.value !== value);
  // All values are set before the first event, so a listener that reads the whole form sees the
  // finished draft. Setting `value` from a script raises no event, hence the separate loop.
  for (const { list, value } of changed) list.value = value;
  for (const { list } of changed) list.dispatchEvent(new Event('change', { bubbles: true }));
  const status = form.querySelector('[data-profile-preset-status]');
  if (!status) return;
  // Goes by what was offered, not by what changed: a pack whose values were already set is still
  // reported as applied.
  status.textContent = offered.length
    ? `${name} applied to the draft. You can still change any option.`
    : `None of the ${name} options are unlocked for this page. Nothing changed.`;
};

export const mountProfilePresets = (form: HTMLFormElement): void => {
  const list = form.querySelector<HTMLSelectElement>('[data-profile-preset]');
  const button = form.querySelector<HTMLButtonElement>('[data-apply-profile-preset]');
  // Also covers the member without packs, for whom `profilePresetPicker` drew neither element.
  if (!list || !button) return;
  mountCosmeticPresetPicker(list.closest('[data-profile-presets]') as HTMLElement, miniature);
  list.addEventListener('change', () => {
    // Going back to an empty choice disables the button again.
    button.disabled = !cosmeticPreset(list.value);
  });
  button.addEventListener('click', () => {
    // Looked up at the time of the click, so the latest choice counts.
    const chosen = cosmeticPreset(list.value);
    if (chosen) apply(form, chosen);
  });
};
