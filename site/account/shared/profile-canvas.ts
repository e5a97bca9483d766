/** The card that wears a look: a member's page, or the head of a band's or a venue's. */
import { html, type Markup, nothing } from '../../kit/markup.ts';
import './profile-canvas.css';

/** A crop position in percent; the middle when none was chosen. */
const cropPosition = (value: unknown): number => {
  const percent = Number(value ?? 50);
  return Number.isNaN(percent) ? 50 : Math.min(100, Math.max(0, percent));
};

export const croppedPicture = (url: string, x: unknown, y: unknown, classes = nothing): Markup =>
  html`<img ${classes} src="${url}" alt="" style="object-position:${cropPosition(x)}% ${cropPosition(y)}%">`;
