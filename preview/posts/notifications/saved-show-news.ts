/** Notifies the members who saved a show when its listing changes. */

import { clockText } from '../../../site/kit/time/clock-display.ts';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import type { NotificationChange } from '../../../site/records/notification-records.ts';
import type { ShowUpdate } from '../../../site/records/show-records.ts';
import { isCancelled, showDisrupted } from '../../../site/shows/shared/show-order.ts';
import { opensShow } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { tell } from '../notices.ts';

/**
 * Values under other keys are shown as they are.
 */
const wordings: Record<string, (value: string) => string> = {
  date: dayLabel,
  doorsTime: clockText,
  showTime: clockText,
  time: clockText,
};

/**
 * An empty or missing value becomes null, so a fact that was added or removed has one form on
 * either side.
 */
const worded = ({ key, label, before, after }: ShowUpdate): NotificationChange => {
  const [old, now] = [before, after].map((value) => (value ? (wordings[key]?.(value) ?? value) : null));
  return { key, label, before: old, after: now };
};

/**
 * Cancelled is tested first, so it wins where a show would also count as disrupted.
 */
const stateOf = (show: ShowRecord): 'cancelled' | 'postponed' | 'on' =>
  isCancelled(show) ? 'cancelled' : showDisrupted(show) ? 'postponed' : 'on';

/**
 * The first rule that fits gives the text, so the order ranks the news. A postponed show that
 * returns with a new date "moved to" that date rather than being "back on".
 */
const headline = (before: ShowRecord, after: ShowRecord, changes: ShowUpdate[]): string | undefined => {
  const { title } = after;
  const now = stateOf(after);
  if (now !== stateOf(before) && now !== 'on') return `${title} is ${now}.`;
  // Has to precede the next rule, which would otherwise put a missing date into words.
  if (!after.date && before.date) return `${title} waits for a new date.`;
  if (after.date !== before.date) return `${title} moved to ${dayLabel(after.date)}.`;
  if (now !== stateOf(before)) return `${title} is back on.`;
  if (after.venue && changes.some(({ key }) => key === 'venue')) return `${title} moved to ${after.venue}.`;
  // Joins what is left: door time and a label `Entrance` give "door time and entrance". No changes
  // give an empty string, and so no text.
  const facts = new Intl.ListFormat('en-US').format(
    changes.map(({ key, label }) => (key === 'doorsTime' ? 'door time' : label.toLowerCase())),
  );
  return facts ? `${title} changed its ${facts}.` : undefined;
};

/** The notice about an edit for those who saved the show. Without a text, the edit is not news to them. */
export const savedShowNews = ([before, after]: [ShowRecord, ShowRecord], all: ShowUpdate[]) => {
  // Only the title and the date of a teaser are public.
  const changes = after.teaser ? all.filter(({ key }) => key === 'title' || key === 'date') : all;
  // When just the venue of a teaser changes, the filtered list is empty and the savers hear
  // nothing.
  return { changes, text: headline(before, after, changes) };
};

export const tellSavers = (
  town: Town,
  [before, after]: [ShowRecord, ShowRecord],
  all: ShowUpdate[],
  actor?: string,
): void => {
  const { changes, text } = savedShowNews([before, after], all);
  if (!text) return;
  // Access is checked against the show as it is after the edit, so savers who can no longer open
  // it are not told.
  for (const { account, show } of town.saves.values())
    if (show === after.id && opensShow(town, town.accounts.get(account), after))
      tell(town, {
        account,
        kind: 'notification',
        category: 'shows',
        text,
        href: `#/event/${encodeURIComponent(show)}`,
        show,
        changes: changes.map(worded),
        ...(actor && { actor }),
      });
};
