/** Small pieces that the Lead Desk and the roles workspace both write with. */
import type { Value } from '../../kit/markup.ts';
import { linkButton } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';

export const timeOfDay = (time?: string): string => clockText(time) || 'Not recorded';

/** Nothing without an address. */
export const smallLink = (href: string | false | undefined, label: Value): Value =>
  href && linkButton(href, label, { small: true });
