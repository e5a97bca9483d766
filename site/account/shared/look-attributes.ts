/** A look as attributes and colour variables for the card that wears it. */
import { html, type Markup } from '../../kit/markup.ts';
import type { Profile } from '../../records/profile-records.ts';
import { readableProfile } from './profile-presentation.ts';
import { darkProfileColor, lookFieldName, plainLook, profileColorFields, profileColorHex } from './worn-looks.ts';

/** The colours of a look as CSS variables, for everything inside it. */
const lookColors = (profile: Partial<Profile>): string => {
  // These three colours are worked out from the whole profile, unlike the chosen ones, which are
  // looked up field by field.
  const { text, surface, identityText } = readableProfile(profile, true);
  const chosen = profileColorFields.map((field) => [
    `--profile-${lookFieldName(field)}`,
    profileColorHex(profile[field]),
  ]);
  // Only the accent falls back to white. A chosen colour with an empty hex value, as `default`
  // has, is filtered out, so its variable is not set on the card. What remains is joined into one
  // style value: the accent `scene-soft-focus` gives `--profile-accent-color:#B8AFE8`.
  return [
    ['--profile-accent-color', profileColorHex(profile.accent) || profileColorHex('white')],
    ...chosen,
    ['--profile-safe-text', text],
    ['--profile-safe-surface', surface],
    ['--profile-safe-identity-text', identityText],
  ]
    .filter(([, color]) => color)
    .map(([name, color]) => `${name}:${color}`)
    .join(';');
};

/** Whether the member has not chosen any colours yet. */
const isUncoloured = (profile: Partial<Profile>): boolean =>
  !profile.backgroundPhotoUrl &&
  (['accent', 'fontColor', 'background', 'backgroundColor'] as const).every(
    (field) => (profile[field] || plainLook[field]) === plainLook[field],
  );

/**
 * Uses `||`, so an empty string falls back just like a missing value, and each look attribute gets
 * a usable name. The dark and uncoloured markers carry no value and depend on the check before
 * them.
 */
export const lookAttributes = (profile: Partial<Profile>): Markup =>
  html`data-frame="${profile.frame || 'plain'}" data-photo-style="${profile.photoStyle || 'plain'}" data-banner-style="${profile.bannerStyle || 'plain'}" data-font="${profile.font || 'scene'}" data-accent="${profile.accent || 'white'}" data-profile-motion="${profile.profileMotion || 'system'}" ${darkProfileColor(profile.fontColor) && html`data-dark-font`} ${darkProfileColor(profile.backgroundColor) && html`data-dark-background`} ${isUncoloured(profile) && html`data-uncoloured`} style="${lookColors(profile)}"`;
