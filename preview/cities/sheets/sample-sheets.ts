/** The result of an earlier import: a sheet of a working show, one without a match yet, and two years of history. */
import { partKey } from '../../../site/cities/shared/sheet-parts.ts';
import type { Town } from '../../server/town.ts';
import { type ImportedSheet, sha256Of } from './imported-sheets.ts';
import { sheetsIn } from './snapshot.ts';

const notes = Buffer.from('Flyer notes\n\nYellow on black. The date large, the bands small.\nNo photograph.\n');
/**
 * The three files share the digest of the notes, which is true of the first alone. That does no
 * harm to the others: the floor plan has no stored parts, and the sketch has 0 bytes, so neither
 * counts as available.
 */
const attached = (name: string, mime: string, bytes: number) => ({ name, mime, bytes, sha256: sha256Of(notes) });

/**
 * Seven names for 26 nights, so they come round with falling numbers: the first is “Lamp Night No.
 * 4”, and the last, at 25, is “Loud Lunch No. 1”.
 */
const history = 'Lamp Night,Slow Sunday,Basement Social,Tape Swap,Loud Lunch,Porch Songs,Last Bus Home'.split(',');
const rooms = ['Corner Cellar', 'Anvil Room', 'Tin Cathedral'];

/**
 * Needs the shows to be there already, since one sheet borrows the date of `exit-sign`.
 */
export const seed = ({ importedSheets, sheetParts, shows, clock }: Town): void => {
  const records = [
    {
      id: 'spring-thing',
      title: 'Spring thing (name tbd)',
      date: clock.day(96),
      status: 'Holding date',
      properties: {
        Venue: 'Dry Dock 4, or the yard',
        'Pending acts': ['Velvet Hinge', 'Owl Tax'],
        Staff: ['Rafa', 'Tomas'],
        'Media team': ['Mara'],
        Schedule: 'doors 4ish, first band when the light goes',
      },
      body: 'Ask the dock about power before anything else.\n\nIf it rains: the yard has a roof, the dock has none.',
      assets: [
        attached('flyer-notes.txt', 'text/plain', notes.length),
        attached('dock-floor-plan.pdf', 'application/pdf', 1_420_000),
        attached('first-sketch.png', 'image/png', 0),
      ],
    },
    { id: 'green-light', title: 'Green light night?', date: shows.get('exit-sign')?.date, status: 'Idea' },
    {
      id: 'matinee-by-the-boiler',
      title: 'Matinee by the Boiler',
      date: clock.day(-17),
      status: 'Done',
      properties: { Venue: 'Corner Cellar', Staff: ['Ines'] },
      audits: [
        {
          title: 'Door and room',
          scores: { Sound: 4, Door: 5, Timing: 3 },
          attendance: 48,
          wentWell: 'Tea sold out.',
          needsFixing: 'The second band started 25 minutes late.',
          actions: 'Put changeovers on the sheet.',
        },
      ],
    },
    ...Array.from({ length: 26 }, (_, at) => ({
      id: `earlier-${at + 1}`,
      title: `${history[at % history.length]} No. ${4 - Math.floor(at / history.length)}`,
      date: clock.day(-400 - 14 * at),
      status: at % 9 === 4 ? 'Cancelled' : 'Done',
      properties: { Venue: rooms[at % rooms.length] },
    })),
  ];
  // What the import decided for the two sheets that are not history. The merged one has no
  // `madeShow`, because its show existed before the sheet.
  const outcomes: Record<string, Partial<ImportedSheet>> = {
    'spring-thing': { action: 'merge', workspaceId: 'untitled-spring-thing' },
    'green-light': { action: 'review' },
  };
  // The records pass through `sheetsIn` like an uploaded snapshot, so they take the same shape.
  for (const sheet of sheetsIn({ records })) {
    const url = `https://notes.example.org/show-calendar/${sheet.id}`;
    // The outcome is spread last to override 'archive', which holds for the rest.
    importedSheets.set(sheet.id, { ...sheet, url, action: 'archive', ...outcomes[sheet.id] });
  }
  // Assets are numbered from 1 and parts from 0, so this is the whole of the flyer notes, the one
  // file that can be opened.
  sheetParts.set(partKey('spring-thing', 1, 0), notes);
};
