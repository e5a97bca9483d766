import { type Markup, nothing } from '../../kit/markup.ts';
import { linkButton } from '../../kit/parts.ts';
import { empty } from '../../kit/small-markup.ts';

/**
 * What a list of the Admin Desk says when nothing matches its filters. `clear` leads back to the whole list: its address,
 * or a control where no address holds the filters. It is false when none is set.
 */
export const noMatches = (
  title: string,
  clear: string | Markup | false,
  line = 'Clear the filters or try a different search.',
): Markup => {
  const way = typeof clear === 'string' ? linkButton(clear, 'Clear filters') : clear;
  return empty(title, line, way || nothing);
};
