/** What has happened that somebody should hear of. Every badge counts the notices of its kind that were not seen yet. */
import { ownedBy } from '../server/http.ts';
import type { Town } from '../server/town.ts';

export type NoticeKind = 'notification' | 'work' | 'task' | 'page' | 'participation';

export interface Notice {
  id: string;
  account: string;
  kind: NoticeKind;
  at: number;
  text: string;
  /** Where it leads. */
  href: string;
  seen?: boolean;
}

export const stores = () => ({ notices: new Map<string, Notice>() });

export const tell = (town: Town, notice: Omit<Notice, 'id' | 'at'>): void => {
  const id = crypto.randomUUID();
  town.notices.set(id, { id, at: town.clock.now(), ...notice });
};

export const unseen = (town: Town, account: string, kind: NoticeKind): number =>
  ownedBy(town.notices, account).filter((notice) => notice.kind === kind && !notice.seen).length;
