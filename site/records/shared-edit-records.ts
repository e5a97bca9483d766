/** The private draft that the editors of a band or venue page share, and the look of both kinds of page. */
import type { PageImages } from './photo-records.ts';

export type DraftValues = Record<string, unknown>;

/** A value, and the version of its field that it was made against. */
export interface FieldChange {
  value: unknown;
  version: number;
}

/** The competing version of a field. */
export interface FieldConflict extends FieldChange {
  by?: string | undefined;
}

/** The answer to every call under `/shared-edit/<kind>/<id>`. */
export interface SharedEditSnapshot {
  /** A new one means that the draft was started again from the page. */
  generation: string;
  revision: number;
  publishedRevision: number;
  values: DraftValues;
  versions: Record<string, number>;
  authors: Record<string, string>;
  /** Fields that were changed both here and on the page itself. */
  externalConflicts?: Record<string, Omit<FieldConflict, 'version'>>;
  participants: { id: string; name: string }[];
  ok?: boolean;
  reset?: boolean;
  message?: string;
  conflicts?: Record<string, FieldConflict>;
}

export interface DraftPatch {
  generation: string;
  changes: Record<string, FieldChange>;
}

export type LookField = 'accent' | 'background' | 'frame' | 'photoStyle' | 'bannerStyle' | 'font';

export interface PageLook extends PageImages, Partial<Record<LookField, string>> {
  /** The ids of the page's own uploads. */
  photo?: string;
  banner?: string;
  /** The banner's focus, in percent. */
  bannerX?: number;
  bannerY?: number;
  /** A portfolio photo is used instead of the upload. */
  taggedImageSelected?: { photo: boolean; banner: boolean };
}
