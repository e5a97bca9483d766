import type { Cue, CueSheetView } from '../../records/cue-records.ts';

/** What follows the activity that was started last: a band that was passed over does not hold up the rest of the night. */
const nextOf = (cues: Cue[]): Cue | null => {
  const latest = cues
    .map(({ startedAt = '' }) => startedAt)
    .sort()
    .at(-1);
  const place = latest ? cues.findIndex(({ startedAt }) => startedAt === latest) : -1;
  return cues.slice(place + 1).find(({ status }) => status === 'queued') ?? null;
};

/** What runs, what is next and how much is left, worked out from the cues: the one rule of the device and the server. */
export const withCurrentCues = (sheet: Omit<CueSheetView, 'running' | 'next' | 'remaining'>): CueSheetView => ({
  ...sheet,
  running: sheet.cues.find(({ status }) => status === 'running') ?? null,
  next: nextOf(sheet.cues),
  remaining: sheet.cues.filter(({ status }) => status !== 'done').length,
});
