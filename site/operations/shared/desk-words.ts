/** Small pieces that the Lead Desk and the roles workspace both write with. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { linkButton } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';

export const timeOfDay = (time?: string): string => clockText(time) || 'Not recorded';

/** Nothing without an address. */
export const smallLink = (href: string | false | undefined, label: Value): Value =>
  href && linkButton(href, label, { small: true });

/** A box that must be ticked anew for every sending. */
export const consent = (label: string): Markup =>
  html`<label class="checkbox-line agency-wide"><input type="checkbox" name="confirm" required>${label}</label>`;
