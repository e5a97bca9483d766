/**
 * The style sheets of the looks. What every page may wear lies in the ground sheet; each pack, and each
 * choice that belongs to none, has a sheet of its own, which loads when somebody wears it.
 */
import { loadSheet } from '../../kit/style-sheets.ts';
import type { ProfileLook } from '../../records/profile-records.ts';
import { profileCosmeticGroups } from './community-customization.ts';

const addresses = import.meta.glob<string>('../looks/packs/*.css', { query: '?url', import: 'default', eager: true });

/** The parts of a look with their choices, but for the colours: those come with the page. */
export const drawnLooks = Object.entries(profileCosmeticGroups).filter(
  ([group]) => group !== 'accent' && group !== 'surface',
);

/** Comes back when the look can be shown. */
export const loadLook = async (look: Partial<ProfileLook>): Promise<void> => {
  const sheets = drawnLooks.flatMap(([field, options]) => {
    const option = options.find(({ value }) => value === look[field as keyof ProfileLook]);
    return addresses[`../looks/packs/${option?.pack ?? option?.value}.css`] ?? [];
  });
  await Promise.all(sheets.map(loadSheet));
};
