/** Show sheets from before Crew HQ. A sheet may be linked to a working show; the others are only kept as history. */
import { createHash } from 'node:crypto';
import { partKey, partNumbers } from '../../../site/cities/shared/sheet-parts.ts';
import { path } from '../../../site/kit/answers.ts';
import type { CalendarShow } from '../../../site/records/calendar-records.ts';
import type { ImportedShow } from '../../../site/records/desk-records.ts';
import type { ImportedShowSheet, SheetAction, SheetAsset } from '../../../site/records/sheet-records.ts';
import { runOfShowOf } from '../../production/run-of-show/run-of-show.ts';
import type { Town } from '../../server/town.ts';

export type StoredAsset = Omit<SheetAsset, 'available'>;

/** A sheet as it is in the snapshot. */
export interface SourceSheet extends Omit<ImportedShowSheet, 'assets' | 'workspaceId'> {
  assets: StoredAsset[];
}

export interface ImportedSheet extends SourceSheet {
  workspaceId?: string | undefined;
  action: SheetAction;
  /** The show that was created from this sheet. After a merge it differs from `workspaceId`. */
  madeShow?: string | undefined;
}

export const stores = () => ({
  importedSheets: new Map<string, ImportedSheet>(),
  sheetParts: new Map<string, Uint8Array>(),
});

export const sha256Of = (bytes: Uint8Array): string => createHash('sha256').update(bytes).digest('hex');

export const keysOf = (sheet: string, { index, bytes }: StoredAsset): string[] =>
  partNumbers(bytes).map((part) => partKey(sheet, index, part));

export const isWhole = (town: Town, sheet: string, asset: StoredAsset): boolean =>
  asset.bytes > 0 && keysOf(sheet, asset).every((key) => town.sheetParts.has(key));

/** A night that never took place. */
export const isCalledOff = ({ status }: SourceSheet): boolean => /cancel|declin|postpon/i.test(status);

export const valuesOf = ({ properties }: SourceSheet, label: string): string[] => [properties[label] ?? []].flat();

export const importedSummary = (town: Town, show: string): ImportedShow | undefined => {
  const sheet = [...town.importedSheets.values()].find(({ workspaceId }) => workspaceId === show);
  return (
    sheet && {
      id: sheet.id,
      status: sheet.status,
      staff: valuesOf(sheet, 'Staff'),
      media: valuesOf(sheet, 'Media team'),
      venue: valuesOf(sheet, 'Venue').join(', '),
      pending: valuesOf(sheet, 'Pending acts').join(', '),
      scheduleNeedsReview: valuesOf(sheet, 'Schedule').length > 0 && !runOfShowOf(town, show).length,
      hasFlyer: sheet.assets.length > 0,
    }
  );
};

/** Working shows that were created by an import. */
export const showsFromSheets = (town: Town): string[] =>
  [...town.importedSheets.values()].flatMap(
    ({ madeShow, workspaceId }) => (madeShow === workspaceId && madeShow) || [],
  );

/** The past shows that the calendar knows from their sheet alone. */
export const archivedShows = (town: Town): CalendarShow[] =>
  [...town.importedSheets.values()]
    .filter((sheet) => !sheet.workspaceId && sheet.action === 'archive' && !isCalledOff(sheet))
    .filter(({ date }) => date && date < town.clock.day())
    .map((sheet) => ({
      id: `sheet:${sheet.id}`,
      title: sheet.title,
      date: sheet.date,
      contentStage: 'archived',
      venue: valuesOf(sheet, 'Venue').join(', '),
      archiveHref: path`#/work/staff/notion-sheets/${sheet.id}`,
    }));
