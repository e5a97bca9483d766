/** A first caption from the show's facts. Unknown facts are marked in brackets, which block the approval. */
import { clockText } from '../../../site/kit/time/clock-display.ts';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import type { PromoShowFacts } from '../../../site/records/promotion-records.ts';

/**
 * A purpose without an entry here gets no opening, so its caption starts with the bare title.
 */
const openings: Record<string, string> = {
  announcement: 'Just announced: ',
  lineup_change: 'Update: ',
  reminder: 'Coming up: ',
  cancellation: 'Cancelled: ',
  recap: 'Thank u for coming to ',
};

/** Places where a link in the caption cannot be opened. */
const linkInBio = ['Instagram feed', 'Instagram reel'];

/**
 * Each missing fact leaves its own bracketed text, and approval in items.ts refuses while
 * placeholdersIn finds any. With purpose "reminder", title "Open Mic" and no lineup, the first two
 * lines are "Coming up: Open Mic" and "[Confirm lineup]".
 */
export const captionFrom = (facts: PromoShowFacts, purpose: string, channel: string): string => {
  const { title, lineup, venue, age, ticketUrl } = facts;
  const day = dayLabel(facts.date, { as: 'Friday, March 5' }) || '[Confirm date]';
  const lines = [`${openings[purpose] ?? ''}${title}`, lineup || '[Confirm lineup]'];
  const place = venue || '[Confirm venue]';
  // Cancellations and recaps leave out start time, age and tickets, so a gap in those facts adds
  // no bracket to them.
  if (purpose === 'cancellation') lines.push(`${day} at ${place}`, '[Add what happens to tickets]');
  else if (purpose === 'recap') lines.push(`${day} at ${place}`);
  else
    lines.push(
      `${day} · ${clockText(facts.time) || '[Confirm start time]'}`,
      `${place} · ${age || '[Confirm age policy]'}`,
      `Tickets: ${ticketUrl ? (linkInBio.includes(channel) ? 'link in bio' : ticketUrl) : '[Add ticket link]'}`,
    );
  // An SMS stays on a single line, with " / " between its parts.
  return lines.join(channel === 'SMS' ? ' / ' : '\n');
};
