/** The number of shows as text, with cancelled and postponed ones apart. */

import type { DiscoveryShow } from '../../records/show-records.ts';
import { isCancelled, showDisrupted } from '../shared/show-order.ts';

/**
 * Cancelled shows are counted among the disrupted ones only, so the three numbers add up to the
 * total: 10 shows with 3 disrupted, 2 of them cancelled, give 7, 2 and 1.
 */
export const countShows = (shows: readonly DiscoveryShow[]) => {
  const disrupted = shows.filter(showDisrupted);
  const cancelled = disrupted.filter(isCancelled).length;
  return { active: shows.length - disrupted.length, cancelled, postponed: disrupted.length - cancelled };
};

/**
 * Zero counts are dropped, except for active shows. "matching" appears only if none is disrupted.
 */
export const showCountLabel = (shows: readonly DiscoveryShow[], matching = false): string => {
  const { active, cancelled, postponed } = countShows(shows);
  const kind = active < shows.length ? ' active' : matching ? ' matching' : '';
  return [
    `${active}${kind} ${active === 1 ? 'show' : 'shows'}`,
    cancelled && `${cancelled} cancelled`,
    postponed && `${postponed} postponed`,
  ]
    .filter(Boolean)
    .join(', ');
};
