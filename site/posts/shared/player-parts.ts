/** Shared by music rows and video cards. */
import type { Markup, Value } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import './player-parts.css';

/** Seconds as "m:ss", rounded down. */
export const playTime = (seconds: number): string =>
  `${Math.floor(seconds / 60)}:${String(Math.floor(seconds % 60)).padStart(2, '0')}`;

/** A link to the service, without a referrer. */
export const serviceLink = (url: string, words: Value): Markup => outsideLink(url, words, 'kx-service-link');
