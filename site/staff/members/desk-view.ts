/** The data of one page of the Member Desk: the server's answer, and the member's unsaved changes. */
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
  /** The page belongs to the section "Access management". */
  access: boolean;
  /** The list that the reader came from; empty when there is none. */
  returnTo: string;
}

export interface DirectoryView extends Place {
  directory: MemberDirectory;
}

/** Unsaved attendance corrections are kept across filters, pages and tabs while the same member is open. */
export interface Corrections {
  /** By show. */
  changes: Map<string, AttendanceChange>;
  reason: string;
}

/** A change of one existing row, which still needs its reason. */
export interface Explanation {
  wish: MemberWish;
  /** Identifies the row. */
  subject: string;
  /** A newer record was loaded since the form was opened. */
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

/** The way back can only be one of the two lists. */
export const returnFrom = (query: URLSearchParams): string => {
  const asked = query.get('return') ?? '';
  return /^#\/admin\/(?:access|members)(?:\?.*)?$/.test(asked) ? asked : '';
};

const isAccessList = (list: string): boolean => /^#\/admin\/access(?:\?|$)/.test(list);

export const listName = (list: string): string => (isAccessList(list) ? 'Access management' : 'Members');

/** A member's page belongs to the section whose list it was opened from. */
export const memberHref = (id: string, tab: MemberTab, returnTo: string): string =>
  (isAccessList(returnTo) ? '#/admin/access' : directoryHref) + path`/${id}/${tab}?return=${returnTo}`;
