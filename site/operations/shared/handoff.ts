/** Texts to copy and use elsewhere. */
import { type Markup, nothing } from '../../kit/markup.ts';
import { copyBox } from '../../kit/parts/copy-box.ts';

export const handoff = (label: string, copy?: string): Markup =>
  copy ? copyBox(label, copy, { button: 'Copy handoff' }) : nothing;

/**
 * The address follows the text as a paragraph of its own, unless the text already contains it
 * somewhere.
 */
export const postCopy = (copy = '', ticketUrl = ''): string =>
  [copy, !copy.includes(ticketUrl) && ticketUrl].filter(Boolean).join('\n\n');
