/** Small pieces that the Lead Desk and the roles workspace both write with. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { linkButton } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';

export const spaced = (key: string): string => key.replaceAll('_', ' ');

export const timeOfDay = (time?: string): string => clockText(time) || 'Not recorded';

/** Nothing without an address. */
export const smallLink = (href: string | false | undefined, label: Value): Value =>
  href && linkButton(href, label, { small: true });

/** Words that somebody typed; nothing when there are none. */
export const typed = (words?: string): Value => words && html`<p class="typed">${words}</p>`;

export const hiddenFields = (values: Record<string, string | number>): Markup[] =>
  Object.entries(values).map(([name, value]) => html`<input type="hidden" name="${name}" value="${value}">`);

/** A box that must be ticked anew for every sending. */
export const consent = (label: string): Markup =>
  html`<label class="checkbox-line agency-wide"><input type="checkbox" name="confirm" required>${label}</label>`;
