/**
 * The style sheets of the looks. What every page may wear lies in the ground sheet; each pack, and each
 * choice that belongs to none, has a sheet of its own, which loads when somebody wears it.
 */
import { loadSheet } from '../../kit/style-sheets.ts';
import type { ProfileLook } from '../../records/profile-records.ts';
import { drawnFields, packOf } from './worn-looks.ts';

const addresses = import.meta.glob<string>('../looks/packs/*.css', { query: '?url', import: 'default', eager: true });

/** Comes back when the look can be shown. */
export const loadLook = async (look: Partial<ProfileLook>): Promise<void> => {
  const worn = drawnFields.map((field) => look[field] ?? '');
  const sheets = worn.flatMap((value) => addresses[`../looks/packs/${packOf(value) ?? value}.css`] ?? []);
  await Promise.all(sheets.map(loadSheet));
};

/**
 * Waits a moment for the lettering of a look whose sheets are there. Where people aim at small controls, a font that
 * comes after the page moves them away from under the press.
 */
export const loadLookFont = async ({ font = '' }: Partial<ProfileLook>): Promise<void> => {
  const sample = document.createElement('span');
  sample.dataset.font = font;
  document.body.append(sample);
  const family = getComputedStyle(sample).getPropertyValue('--look-font');
  sample.remove();
  if (!family) return;
  const patience = new Promise((resolve) => setTimeout(resolve, 1500));
  await Promise.race([document.fonts.load(`1em ${family}`).catch(() => {}), patience]);
};
