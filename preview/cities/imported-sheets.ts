/** Show sheets from before Crew HQ. One may be linked to a working show; the others are only history. */
import { path } from '../../site/kit/answers.ts';
import type { CalendarShow } from '../../site/records/calendar-records.ts';
import type { ImportedShow } from '../../site/records/desk-records.ts';
import { runOfShowOf } from '../production/run-of-show/run-of-show.ts';
import type { Town } from '../server/town.ts';

export interface ImportedSheet {
  id: string;
  title: string;
  date: string;
  /** Its status in the calendar that it came from. */
  status: string;
  /** The working show that it is linked to. */
  workspaceId?: string;
  /** The page that it came from. */
  url?: string;
  properties: Record<string, string | string[]>;
}

export const stores = () => ({ importedSheets: new Map<string, ImportedSheet>() });

const valuesOf = ({ properties }: ImportedSheet, label: string): string[] => [properties[label] ?? []].flat();

export const importedSummary = (town: Town, show: string): ImportedShow | undefined => {
  const sheet = [...town.importedSheets.values()].find(({ workspaceId }) => workspaceId === show);
  return (
    sheet && {
      ...{ id: sheet.id, status: sheet.status, staff: valuesOf(sheet, 'Staff'), media: valuesOf(sheet, 'Media team') },
      venue: valuesOf(sheet, 'Venue').join(', '),
      pending: valuesOf(sheet, 'Pending acts').join(', '),
      scheduleNeedsReview: valuesOf(sheet, 'Schedule').length > 0 && !runOfShowOf(town, show).length,
    }
  );
};

/** The past shows that the calendar knows from their sheet alone. */
export const archivedShows = (town: Town): CalendarShow[] =>
  [...town.importedSheets.values()]
    .filter(({ workspaceId, date }) => !workspaceId && date < town.clock.day())
    .map((sheet) => ({
      ...{ id: `sheet:${sheet.id}`, title: sheet.title, date: sheet.date, contentStage: 'archived' },
      venue: valuesOf(sheet, 'Venue').join(', '),
      archiveHref: path`#/work/staff/notion-sheets/${sheet.id}`,
    }));

export const seed = ({ importedSheets, clock }: Town): void => {
  const sheets: ImportedSheet[] = [
    {
      ...{ id: 'spring-thing', title: 'Spring thing (name tbd)', date: clock.day(96), status: 'Holding date' },
      workspaceId: 'untitled-spring-thing',
      url: 'https://notes.example.org/show-calendar/spring-thing',
      properties: {
        Venue: 'Dry Dock 4, or the yard',
        'Pending acts': ['Velvet Hinge', 'Owl Tax'],
        Staff: ['Rafa', 'Tomas'],
        'Media team': ['Mara'],
        Schedule: 'doors 4ish, first band when the light goes',
      },
    },
    {
      ...{ id: 'matinee-by-the-boiler', title: 'Matinee by the Boiler', date: clock.day(-17), status: 'Done' },
      properties: { Venue: 'Corner Cellar', Staff: ['Ines'] },
    },
  ];
  for (const sheet of sheets) importedSheets.set(sheet.id, sheet);
};
