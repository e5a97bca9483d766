/** The parts of the Content Desk's files that other editors and the imports use too. */
import type { Town } from '../../server/town.ts';
import type { DeskFile } from './drafts.ts';

export const fileKey = (section: string, id: string): string => `${section}/${id}`;

export const fileOf = (town: Town, section: string, id: string): DeskFile =>
  town.deskFiles.get(fileKey(section, id)) ?? { section, id, own: {}, manualFields: [], ruleVersion: 1, history: [] };

/** The new list of fields that imports may not overwrite: `changed` is added with `keep`, otherwise removed. */
export const protectedAfter = ({ manualFields }: DeskFile, changed: readonly string[], keep: unknown): string[] =>
  keep ? [...new Set([...manualFields, ...changed])] : manualFields.filter((field) => !changed.includes(field));

/** Saves the protected fields of a show. All editors of shows share this list, so no import undoes a correction. */
export const protectShowFields = (town: Town, id: string, changed: readonly string[], keep: boolean): void => {
  const file = fileOf(town, 'shows', id);
  const manualFields = protectedAfter(file, changed, keep);
  if (manualFields.length !== file.manualFields.length)
    town.deskFiles.set(fileKey('shows', id), { ...file, manualFields });
};
