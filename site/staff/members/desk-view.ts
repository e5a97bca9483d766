/** What one page of the Member Desk is drawn from: the server's answer, and what the person has begun on it. */
import { path } from '../../kit/answers.ts';
import type {
  AttendanceChange,
  MemberDirectory,
  MemberRecord,
  MemberTab,
  MemberWish,
} from '../../records/member-desk-records.ts';

export interface Place {
  /** The whole address. */
  hash: string;
  /** It stands in the section "Access management". */
  access: boolean;
  /** The list that the reader came from; empty when there is none. */
  returnTo: string;
}

export interface DirectoryView extends Place {
  directory: MemberDirectory;
}

/** Attendance corrections stay over filters, pages and tabs, for as long as the same member is open. */
export interface Corrections {
  /** By show. */
  changes: Map<string, AttendanceChange>;
  reason: string;
}

/** A change of one existing row, which waits for its reason. */
export interface Explanation {
  wish: MemberWish;
  /** Which row it is about. */
  subject: string;
  /** A newer record was taken since it was opened. */
  merged?: boolean;
}

export interface MemberView extends Place {
  record: MemberRecord;
  corrections: Corrections;
  /** The shows that were added to the permission editor, with their names. */
  addedShows: Map<string, string>;
  explanation?: Explanation | undefined;
}

export const directoryHref = '#/admin/members';

export const listHref = ({ access }: Place): string => (access ? '#/admin/access' : directoryHref);

/** Only the two lists are ways back. */
export const returnFrom = (query: URLSearchParams): string => {
  const asked = query.get('return') ?? '';
  return /^#\/admin\/(?:access|members)(?:\?.*)?$/.test(asked) ? asked : '';
};

const isAccessList = (list: string): boolean => /^#\/admin\/access(?:\?|$)/.test(list);

export const listName = (list: string): string => (isAccessList(list) ? 'Access management' : 'Members');

/** A member's page belongs to the section whose list it was opened from. */
export const memberHref = (id: string, tab: MemberTab, returnTo: string): string =>
  (isAccessList(returnTo) ? '#/admin/access' : directoryHref) + path`/${id}/${tab}?return=${returnTo}`;
