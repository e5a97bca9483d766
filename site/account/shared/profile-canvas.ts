/** The card that wears a look: a member's page, or the top of a band's or venue's page. */
import { html, type Markup, nothing } from '../../kit/markup.ts';
import './profile-canvas.css';

/** The visible part of a cropped picture, in percent. Without a choice, it is the middle. */
const cropPosition = (value: unknown): number => {
  const percent = Number(value ?? 50);
  return Number.isNaN(percent) ? 50 : Math.min(100, Math.max(0, percent));
};

export const croppedPicture = (url: string, x: unknown, y: unknown, classes = nothing): Markup =>
  html`<img ${classes} src="${url}" alt="" style="object-position:${cropPosition(x)}% ${cropPosition(y)}%">`;
