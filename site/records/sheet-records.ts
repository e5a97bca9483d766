/** The archive of show sheets from before Crew HQ, below `/workspace/staff/notion-sheets`. */

export type SheetAction = 'create' | 'merge' | 'archive' | 'review';

export interface SheetAsset {
  /** Its number within the sheet, from 1. */
  index: number;
  name: string;
  /** 0 when the source had no file. */
  bytes: number;
  mime: string;
  sha256: string;
  /** The server has the whole file. */
  available: boolean;
}

type AuditText = 'attendance' | 'wentWell' | 'needsFixing' | 'highlights' | 'redFlags' | 'actions' | 'notes';

export interface SheetAudit extends Partial<Record<AuditText | 'title', string | undefined>> {
  scores?: Record<string, string | string[]>;
}

interface SheetLine {
  id: string;
  title: string;
  date: string;
  /** Its status in the calendar that it came from. */
  status: string;
  /** The working show that it is linked to. */
  workspaceId?: string | undefined;
}

/** `GET …/<sheet>`. */
export interface ImportedShowSheet extends SheetLine {
  url?: string | undefined;
  properties: Record<string, string | string[]>;
  body?: string | undefined;
  assets: SheetAsset[];
  audits: SheetAudit[];
}

/** `GET …?q=&filter=&page=`. */
export interface SheetList {
  rows: (SheetLine & { action: SheetAction })[];
  matched: number;
  count: number;
  page: number;
  more: boolean;
  canImport: boolean;
}

/** The chosen file. It is sent to the server whole, including fields that the page does not read. */
export interface ShowCalendarSnapshot {
  records: { id: string; assets?: { pack?: string; offset: number; bytes?: number }[] }[];
}

export type CalendarCounts = Record<'source' | 'new' | 'matched' | 'excluded' | 'review', number>;

type Entry = Pick<SheetLine, 'id' | 'date' | 'title'>;

/** `POST …/preview`. */
export interface SheetImportPlan {
  count: number;
  summary: Partial<Record<SheetAction, number>>;
  calendar?: CalendarCounts & {
    removed?: number;
    distinct: number;
    months: (CalendarCounts & { month: string })[];
    unresolved: { date: string; title: string; reason: string }[];
  };
  archiveReview: (Entry & { candidates: string[] })[];
  items: (Entry & { action: SheetAction; target?: string | undefined; candidates: (Entry & { kind: string })[] })[];
  signature: string;
}

/** `POST …/apply`. */
export interface SheetsApplied {
  count: number;
  needsReview: string[];
}

/** `POST …/parts` takes up to twelve of them. */
export interface SheetPart {
  sourceId: string;
  index: number;
  part: number;
  base64: string;
}
