/** Granting a pack. Its own key opens the pack picker; each of its options needs a key as well. */
import { cosmeticPreset } from '../../site/account/shared/community-cosmetic-presets.ts';
import { refuse } from '../server/http.ts';
import type { Town } from '../server/town.ts';

/** The field whose keys this one shares. */
const groupOf = (field: string): string => {
  if (field === 'materialColor') return 'spine';
  return field.endsWith('Color') ? 'surface' : field;
};

export const packKeys = (id: string): string[] => {
  const pack = cosmeticPreset(id) ?? refuse(404, 'There is no such pack.');
  const keys = (scope: 'book' | 'profile') =>
    Object.entries(pack[scope]).map(([field, value]) => `${scope}:${groupOf(field)}:${value}`);
  return [`pack:${id}`, ...keys('book'), ...keys('profile')];
};

export const grantPack = (town: Town, account: string, id: string): void => {
  const page = town.profiles.get(account);
  if (page) page.cosmeticAccess = [...new Set([...page.cosmeticAccess, ...packKeys(id)])];
};
