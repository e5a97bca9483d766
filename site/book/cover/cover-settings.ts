/**
 * Saves the small settings of a cover as they are made. Only changes are sent, so two open pages do not overwrite each
 * other. Changes made during a write are sent together in the next one.
 */
import type { Api } from '../../kit/answers.ts';
import type { BookDesign } from '../../records/book-design-records.ts';

export interface CoverSettingsNeeds<Answer = BookDesign> {
  api: Api;
  /** The id of the member whose cover can be changed now; empty if there is none. */
  active: () => string;
  save: (member: string, answer: Answer) => void;
  report: (message: string) => void;
}

interface Unsaved<Value> {
  pending: Record<string, Value>;
  saving?: Record<string, Value> | undefined;
}

export const createCoverSettings = <Value extends number | boolean>({
  api,
  active,
  action,
  save,
  report,
}: CoverSettingsNeeds & { action: 'cover-controls' | 'cover-toggles' }) => {
  const unsaved = new Map<string, Unsaved<Value>>();

  const flush = async (member: string, entry: Unsaved<Value>): Promise<void> => {
    while (active() === member && Object.keys(entry.pending).length) {
      const changes = entry.pending;
      entry.saving = changes;
      entry.pending = {};
      try {
        // The request continues after the page is closed, so that the last turn of a knob is not lost.
        const design = await api<BookDesign>('/sticker-book/design', 'PUT', { action, changes }, undefined, true);
        if (active() === member) save(member, design);
      } catch (failure) {
        if (active() !== member) break;
        entry.pending = { ...changes, ...entry.pending };
        return report(
          (failure instanceof Error && failure.message) ||
            'Couldn’t save your cover setting. Adjust a control to retry.',
        );
      } finally {
        entry.saving = undefined;
      }
    }
    unsaved.delete(member);
  };

  return {
    /** The values to draw: the saved ones, overridden by those that are not confirmed yet. */
    settings: <Saved extends Partial<Record<string, Value>> | undefined>(member: string, saved: Saved): Saved => {
      const entry = unsaved.get(member);
      return entry ? { ...saved, ...entry.saving, ...entry.pending } : saved;
    },
    set: (key: string, value: Value, member = active()): void => {
      if (!member || member !== active()) return;
      const entry = unsaved.get(member) ?? { pending: {} };
      unsaved.set(member, entry);
      entry.pending[key] = value;
      if (!entry.saving) void flush(member, entry);
    },
  };
};
