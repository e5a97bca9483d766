/** Whole looks of one pack, laid over a page's choices at once. */

import { mountCrewPickers, searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { scenePack, scenePacks } from '../../kit/widgets/scene-cosmetics.ts';
import type { ProfileLook } from '../../records/profile-records.ts';
import {
  type CosmeticAccess,
  cosmeticAllowed,
  profileColorFields,
  profileColorHex,
} from './community-customization.ts';

export interface CosmeticPreset {
  id: string;
  name: string;
  profile: Partial<ProfileLook>;
}

/** The parts of a preset take its accent. */
const preset = (id: string, name: string, look: Partial<ProfileLook>): CosmeticPreset => {
  const colors = Object.fromEntries(profileColorFields.map((field) => [field, look.accent ?? 'default']));
  return { id, name, profile: { ...look, ...colors } };
};

export const cosmeticPresets: readonly CosmeticPreset[] = [
  ...scenePacks.map(({ id, name }) =>
    preset(id, name, { font: id, accent: id, background: id, frame: id, photoStyle: id, bannerStyle: id }),
  ),
  preset('pedal', 'Pedal', {
    background: 'pedalboard',
    frame: 'stompbox',
    photoStyle: 'footswitch',
    bannerStyle: 'faceplate',
  }),
  preset('riot-grrrl', 'Riot Grrrl', {
    font: 'rubik-dirt',
    accent: 'hot-pink',
    background: 'cut-and-paste',
    frame: 'zine-staples',
    photoStyle: 'cutout',
    bannerStyle: 'flyer-wall',
  }),
  preset('indie', 'Indie', {
    font: 'instrument-serif',
    accent: 'indie-ochre',
    background: 'indie-linen',
    frame: 'sleeve-edge',
    photoStyle: 'instant-print',
    bannerStyle: 'indie-contact-sheet',
  }),
  preset('emo', 'Emo', {
    font: 'dancing-script',
    accent: 'emo-ink',
    background: 'emo-notebook',
    frame: 'diary-binding',
    photoStyle: 'emo-taped-photo',
    bannerStyle: 'emo-folded-letter',
  }),
];

export const cosmeticPreset = (id: string): CosmeticPreset | undefined => cosmeticPresets.find((one) => one.id === id);

export const availableCosmeticPresets = (access: CosmeticAccess | undefined): CosmeticPreset[] =>
  cosmeticPresets.filter(({ id }) => cosmeticAllowed(access, `pack:${id}`));

/* ---- The picker ---- */

/** Further words that find a preset: what its pack calls each part. */
const searchWords = ({ id, profile }: CosmeticPreset): string => {
  const pack = scenePack(id);
  const words = pack
    ? [pack.font, pack.accent, pack.background, pack.frame, pack.photo, pack.banner]
    : Object.values(profile);
  return words.join(' ').replaceAll('-', ' ');
};

export const profilePresetPicker = (access: CosmeticAccess | undefined): Markup => {
  const presets = availableCosmeticPresets(access);
  if (!presets.length) return nothing;
  const choices = presets.map((one): [string, string, string] => [one.id, one.name, searchWords(one)]);
  return html`<div class="kx-book-picker kx-pack-picker" data-profile-presets>${searchableSelect(
    '',
    'Pack preset',
    choices,
    {
      empty: '',
      placeholder: 'Search packs',
      retainSelection: true,
      toggle: true,
      attributes: html`data-profile-preset`,
    },
  )}<button type="button" class="pill" data-apply-profile-preset disabled>Apply to draft</button><p role="status" data-profile-preset-status></p></div>`;
};

/** A tiny page in the preset's look. */
const miniature = (id: string): Markup | undefined => {
  const look = cosmeticPreset(id)?.profile;
  if (!look) return undefined;
  const { background = 'plain', frame = 'plain', accent = 'white', font = 'scene' } = look;
  return html`<span class="kx-look-sample ${background}-bg" data-frame="${frame}" data-accent="${accent}" data-font="${font}" style="--profile-accent-color:${profileColorHex(accent)}">Aa</span>`;
};

/** Lays a preset over the choices that the form offers; nothing is saved by it. */
const apply = (form: HTMLFormElement, { name, profile }: CosmeticPreset): void => {
  const changed = Object.entries(profile).flatMap(([field, value]) => {
    const list = form.elements.namedItem(field);
    const offers = list instanceof HTMLSelectElement && [...list.options].some((option) => option.value === value);
    if (!offers || list.value === value) return [];
    list.value = value;
    return [list];
  });
  for (const list of changed) list.dispatchEvent(new Event('change', { bubbles: true }));
  const status = form.querySelector('[data-profile-preset-status]');
  if (status) status.textContent = `${name} applied to the draft. You can still change any option.`;
};

export const mountProfilePresets = (form: HTMLFormElement): void => {
  const list = form.querySelector<HTMLSelectElement>('[data-profile-preset]');
  const button = form.querySelector<HTMLButtonElement>('[data-apply-profile-preset]');
  if (!list || !button) return;
  mountCrewPickers(list.closest('[data-profile-presets]') as HTMLElement, {
    resultArtwork: (_, value) => miniature(value),
    showSelectionArtwork: true,
    maxResults: cosmeticPresets.length,
    showEmptyOption: false,
  });
  list.addEventListener('change', () => {
    button.disabled = !cosmeticPreset(list.value);
  });
  button.addEventListener('click', () => {
    const chosen = cosmeticPreset(list.value);
    if (chosen) apply(form, chosen);
  });
};
