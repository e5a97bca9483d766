/**
 * Loads the style sheets of the looks. What every page may use is in one basic sheet. Each pack, and each choice that
 * belongs to no pack, has its own, which loads when somebody wears it.
 */
import { loadSheet } from '../../kit/style-sheets.ts';
import type { ProfileLook } from '../../records/profile-records.ts';
import { drawnFields, packOf } from './worn-looks.ts';

const addresses = import.meta.glob<string>('../looks/packs/*.css', { query: '?url', import: 'default', eager: true });

/** Resolves when the look can be shown. */
export const loadLook = async (look: Partial<ProfileLook>): Promise<void> => {
  const worn = drawnFields.map((field) => look[field] ?? '');
  const sheets = worn.flatMap((value) => addresses[`../looks/packs/${packOf(value) ?? value}.css`] ?? []);
  await Promise.all(sheets.map(loadSheet));
};

/**
 * Waits briefly for the typeface of a look. On pages with small controls, a typeface that arrives later would move them
 * while people press.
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
