import { built, html } from '../markup.ts';

/** Says that an upload is under way; there is no percentage until the server has answered. */
export const uploadNotice = (label = 'Uploading image'): HTMLElement =>
  built(
    html`<div class="kx-upload-notice" role="status"><label><span>${label}</span><progress></progress></label></div>`,
  ).firstElementChild as HTMLElement;
