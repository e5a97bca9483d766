/** What the Content Desk keeps beside a record, as far as other editors and the imports share it. */
import type { Town } from '../../server/town.ts';
import type { DeskFile } from './drafts.ts';

export const fileKey = (section: string, id: string): string => `${section}/${id}`;

export const fileOf = (town: Town, section: string, id: string): DeskFile =>
  town.deskFiles.get(fileKey(section, id)) ?? { section, id, own: {}, manualFields: [], ruleVersion: 1, history: [] };

/** The protected fields after some were `changed` by hand: those are kept from imports, or given back to them. */
export const protectedAfter = ({ manualFields }: DeskFile, changed: readonly string[], keep: unknown): string[] =>
  keep ? [...new Set([...manualFields, ...changed])] : manualFields.filter((field) => !changed.includes(field));

/**
 * One list of protected fields for every editor of shows, so that no import undoes a correction, wherever it was made.
 */
export const protectShowFields = (town: Town, id: string, changed: readonly string[], keep: boolean): void => {
  const file = fileOf(town, 'shows', id);
  const manualFields = protectedAfter(file, changed, keep);
  if (manualFields.length !== file.manualFields.length)
    town.deskFiles.set(fileKey('shows', id), { ...file, manualFields });
};
