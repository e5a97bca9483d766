/*
 * Checks the order of reads and writes in the shared draft against a fake server and a plain
 * object of fields. Fake timers start the poll on demand, and a promise held open lets its answer
 * arrive after a newer save.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { SharedEditSnapshot } from '../../records/shared-edit-records.ts';
import { createSharedDraft } from './shared-draft.ts';

const draftOf = (bio: string, version: number) =>
  ({
    ok: true,
    generation: 'g',
    revision: version,
    values: { bio },
    versions: { bio: version },
    authors: {},
    participants: [],
  }) as unknown as SharedEditSnapshot;

afterEach(() => vi.useRealTimers());

test('a read that was asked for before a save does not bring the old text back', async () => {
  vi.useFakeTimers();
  const late = Promise.withResolvers<SharedEditSnapshot>();
  const reads = [Promise.resolve(draftOf('Old', 1)), late.promise];
  const fields: Record<string, unknown> = {};
  const draft = createSharedDraft(
    {
      // The second read is the one held open. Later reads never settle, so they cannot change the
      // field.
      read: () => reads.shift() ?? new Promise(() => {}),
      patch: async ({ changes }) => draftOf((changes.bio?.value as string) ?? 'Old', changes.bio ? 2 : 1),
      finish: async () => draftOf('', 0),
    },
    {
      read: (field) => fields[field],
      write: (field, value) => {
        fields[field] = value;
      },
      connected() {},
      changed() {},
      say() {},
      isHidden: () => false,
    },
    'me',
  );
  await draft.ready;
  // One poll interval passes, so the late read is now under way, before the edit is made.
  await vi.advanceTimersByTimeAsync(1500);
  draft.edit('bio', 'New');
  await draft.flush();
  late.resolve(draftOf('Old', 1));
  await vi.advanceTimersByTimeAsync(0);
  expect(fields.bio).toBe('New');
});
