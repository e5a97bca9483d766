import type { Markup, Value } from '../../kit/markup.ts';
import { isGiven } from '../../kit/parts/extras.ts';
import { cluster, dotted, linkButton, statusLine } from '../../kit/parts.ts';

/**
 * What narrows a list while its filters are folded away, and the way back to all of it; nothing when it is whole.
 * Where nothing was found, `noMatches` has that way.
 */
export const appliedFilters = (filters: Value[], wholeList: string | false): Markup | false =>
  filters.some(isGiven) &&
  cluster([
    statusLine(dotted(...filters)),
    wholeList && linkButton(wholeList, 'Clear filters', { kind: 'text', small: true }),
  ]);
