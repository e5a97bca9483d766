import type { CueSheetView } from '../../records/cue-records.ts';

/**
 * Adds the running cue, the next one and the number left, computed from all cues. Used by the device and the server.
 */
export const withCurrentCues = (sheet: Omit<CueSheetView, 'running' | 'next' | 'remaining'>): CueSheetView => ({
  ...sheet,
  running: sheet.cues.find(({ status }) => status === 'running') ?? null,
  next: sheet.cues.find(({ status }) => status === 'queued') ?? null,
  remaining: sheet.cues.filter(({ status }) => status !== 'done').length,
});
