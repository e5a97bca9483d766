/** The kinds of video work, the uses of a source, and times within a video. Shared by page and server. */
import type { SourceUse, VideoType } from '../../records/video-work-records.ts';

export const videoTypes: readonly VideoType[] = ['interview', 'live_set', 'recap', 'livestream', 'short_form', 'edit'];

export const sourceUses: Record<SourceUse, string> = {
  edit: 'Editing this source',
  public_video: 'Public video release',
  promo_clips: 'Promotional clips',
};

/** "1:30", "1:00:00" or "90" in seconds; `undefined` if the text is not a time. */
export const secondsOf = (timecode: string): number | undefined => {
  const parts = timecode.split(':').map(Number);
  if (parts.length > 3 || parts.some((part) => !Number.isInteger(part) || part < 0)) return undefined;
  return parts.reduce((sum, part) => sum * 60 + part, 0);
};
