/** The frame of the video desk, and parts that its pages share. */
import { path } from '../../kit/answers.ts';
import type { Markup, Value } from '../../kit/markup.ts';
import { instantLabel } from '../../kit/time/labels.ts';
import type { VideoProject } from '../../records/video-work-records.ts';
import { mediaDesk } from '../shared/media-desk.ts';

export const { home, within, frame, form, search } = mediaDesk('video', 'K.X TV', 'Video navigation');

export const base = '/workspace/video';

export const deviceTime = (instant: string): string => instantLabel(instant, { zone: 'device', empty: 'Not set' });

/** A form for one step of a project. */
export const stepForm = (
  { id, revision }: VideoProject,
  action: string,
  body: Value,
  label: string,
  options: Parameters<typeof form>[3] = {},
): Markup =>
  form(action, body, label, { ...options, to: path`/${id}`, hidden: { ...options.hidden, action, revision } });
