/** What music rows and video cards write alike. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import './player-parts.css';

/** Seconds as "m:ss", rounded down. */
export const playTime = (seconds: number): string =>
  `${Math.floor(seconds / 60)}:${String(Math.floor(seconds % 60)).padStart(2, '0')}`;

/** A link that opens at the service, which learns nothing of this page. */
export const serviceLink = (url: string, words: Value): Markup =>
  html`<a class="kx-service-link" href="${url}" target="_blank" rel="noopener noreferrer">${words}</a>`;
