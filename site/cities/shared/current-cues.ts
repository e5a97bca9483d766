import type { CueSheetView } from '../../records/cue-records.ts';

/** What runs, what is next and how much is left, worked out from the cues: the one rule of the device and the server. */
export const withCurrentCues = (sheet: Omit<CueSheetView, 'running' | 'next' | 'remaining'>): CueSheetView => ({
  ...sheet,
  running: sheet.cues.find(({ status }) => status === 'running') ?? null,
  next: sheet.cues.find(({ status }) => status === 'queued') ?? null,
  remaining: sheet.cues.filter(({ status }) => status !== 'done').length,
});
