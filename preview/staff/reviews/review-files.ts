/**
 * The staff's file on each request: its reviewer, its decisions and its appeal. The request itself is an account, a
 * profile type or a claim, which also has its state.
 */
import type { ReviewAppeal, ReviewHistoryEntry } from '../../../site/records/review-records.ts';
import type { Membership } from '../../pages/teams.ts';
import type { Town } from '../../server/town.ts';

export interface ReviewFile {
  account: string;
  /** When it last came before the reviewers. */
  received?: string;
  reviewer?: string;
  /** What the member added when they sent it again. */
  update?: { statement: string; evidenceLinks: string[] };
  /** `actor` and `reviewer` are ids of accounts. */
  history: ReviewHistoryEntry[];
  appeal?: ReviewAppeal;
  /** The place on a team that was revoked. */
  revoked?: Membership;
  followupKey?: string;
}

/** By the key of the request. */
export const stores = () => ({ reviewFiles: new Map<string, ReviewFile>() });

export const accountKey = (account: string): string => `account:${account}`;
export const profileKey = (account: string, type: string): string => `profile:${account}:${type}`;

/** The file of a request, created if there is none yet. */
export const openFile = (town: Town, key: string, account: string): ReviewFile => {
  const file = town.reviewFiles.get(key) ?? { account, history: [] };
  town.reviewFiles.set(key, file);
  return file;
};

/** A request comes before the reviewers, for the first time or again. */
export const receiveRequest = (town: Town, key: string, account: string, at = town.clock.stamp()): ReviewFile => {
  const file = openFile(town, key, account);
  if (file.history.length) file.history.push({ action: 'resubmitted', at, actor: account });
  delete file.appeal;
  file.received = at;
  return file;
};
