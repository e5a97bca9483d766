import { built, html } from '../markup.ts';

/** A notice during an upload, without a percentage, as that is unknown until the server has answered. */
export const uploadNotice = (label = 'Uploading image'): HTMLElement =>
  built(
    html`<div class="kx-upload-notice" role="status"><label><span>${label}</span><progress></progress></label></div>`,
  ).firstElementChild as HTMLElement;
