/** Small pieces of markup that the Lead Desk and the roles workspace share. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { dotted, linkButton } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';

export const timeOfDay = (time?: string): string => clockText(time) || 'Not recorded';

/** Empty without an address. */
export const smallLink = (href: string | false | undefined, label: Value): Value =>
  href && linkButton(href, label, { small: true });

/** One version of a dotted line. The parts that differ from the other version are highlighted. */
export const changedFrom = (line: string, other: string): Markup => {
  const same = other.split(' · ');
  return dotted(...line.split(' · ').map((piece) => (same.includes(piece) ? piece : html`<strong>${piece}</strong>`)));
};
