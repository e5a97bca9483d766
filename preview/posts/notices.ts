/** The notices in a member's inbox, and the counts on their badges. */
import type { NotificationChange, NotificationCounts } from '../../site/records/notification-records.ts';
import { ownedBy } from '../server/http.ts';
import { isBlocked } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { alertsFor, type Category } from './notifications/alerts.ts';
import { queueMail } from './notifications/notice-mail.ts';

/**
 * `notification` is the inbox's Community area and `work` its Work area; the bell counts both. The other
 * two only count on badges of their own, and their rooms mark them seen.
 */
export type NoticeKind = 'notification' | 'work' | 'task' | 'page';

/** A notice, as a room passes it to `tell`. The first four fields are enough. */
export interface News {
  account: string;
  kind: NoticeKind;
  text: string;
  /** The page that it links to. */
  href: string;
  /** Which of the member's preferences applies. Without it, `assignments` for work and `community` for the rest. */
  category?: Category;
  /** The account that caused it. Members get no notice of their own actions. */
  actor?: string;
  /** The id of the show it is about; the member can mute that show. */
  show?: string;
  /** The page it comes from, as `artist:<id>`, `venue:<id>`, `promoter:<id>` or `profile:<id>`; it can be muted too. */
  source?: string;
  changes?: NotificationChange[];
  /** A further line under the text. */
  note?: string;
  /** An operational change, whose e-mail is sent during quiet hours if the member allows that. */
  urgent?: boolean;
  /** The id of the task that a `task` notice is about. */
  task?: string;
  /** Never by e-mail, whatever the member chose. */
  inAppOnly?: boolean;
  /** For samples: when it happened. */
  at?: number;
}

export interface Notice extends News {
  id: string;
  at: number;
  category: Category;
  seen?: boolean;
  dismissed?: boolean;
  /** Why the member can no longer open the link. With a `page`, this is so only until they are on its team again. */
  ended?: { why: string; page?: string };
}

export const stores = () => ({ notices: new Map<string, Notice>() });

export const isInInbox = ({ kind }: Notice): boolean => kind === 'notification' || kind === 'work';

/**
 * Sends a notice to a member. Their preferences, mutes and quiet hours decide whether it counts and whether it is
 * mailed.
 */
export const tell = (town: Town, news: News): Notice | undefined => {
  const { account, actor, kind, category = kind === 'work' ? 'assignments' : 'community' } = news;
  // A block ends community notices between two people, but not those about work.
  if (actor === account || (actor && category === 'community' && isBlocked(town, account, actor))) return undefined;
  const notice = { id: crypto.randomUUID(), at: town.clock.now(), ...news, category };
  town.notices.set(notice.id, notice);
  if (isInInbox(notice) && !news.inAppOnly) queueMail(town, notice);
  return notice;
};

/** Somebody has lost access to a page: their notices that link there, or below it, show the reason instead. */
export const endAccess = (town: Town, account: string, href: string, why: string, page?: string): void => {
  for (const notice of ownedBy(town.notices, account))
    if (`${notice.href.split('?')[0]}/`.startsWith(`${href}/`)) notice.ended = { why, ...(page && { page }) };
};

/** How many notices of a kind count on a badge. */
export const unseen = (town: Town, account: string, kind: NoticeKind): number => {
  const alertOf = alertsFor(town, account);
  return ownedBy(town.notices, account).filter(
    (notice) =>
      notice.kind === kind &&
      !notice.seen &&
      !notice.dismissed &&
      (!isInInbox(notice) || alertOf(notice) === 'alerted'),
  ).length;
};

export const notificationCounts = (town: Town, account: string): NotificationCounts => {
  const work = unseen(town, account, 'work');
  const community = unseen(town, account, 'notification');
  return { unread: work + community, work, community };
};
