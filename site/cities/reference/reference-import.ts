/** Imports the private reference pack: first the snapshot, then its diagrams one after another. */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { fileData, fileJson } from '../../kit/forms/files.ts';
import { errorLine, type Sending } from '../../kit/forms/form-sender.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { fileLine, formFrame, panel, submitButton } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { pictures } from '../../kit/small-markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { CrewReference, ReferenceImported } from '../../records/reference-records.ts';
import { diagramNumber, diagramRefusal } from '../shared/diagram-names.ts';

/**
 * The `data-reference-import` attribute is how `mountCrewReference` finds this form. Without a
 * `captured` date the panel says that nothing has been imported, and the roster count, 0 by
 * default, is not shown.
 */
export const importPanel = ({ captured, rosterCount = 0 }: CrewReference): Markup =>
  panel(
    'Import private Notion reference data',
    formFrame({
      attributes: html`data-reference-import`,
      body: [
        fileLine('snapshot', 'Private reference snapshot', {
          accept: '.json,application/json',
          attributes: html`required`,
        }),
        fileLine('diagrams', 'Ashen Crow diagrams (optional, choose all six)', {
          accept: pictures,
          attributes: html`multiple`,
        }),
      ],
      actions: submitButton('Import reference'),
    }),
    {
      line: captured
        ? `${rosterCount} roster entries · snapshot ${dayLabel(captured)}`
        : 'No reference snapshot imported.',
    },
  );

/**
 * Used when no file is chosen or the file is too big, and handed to `fileJson` as its refusal text
 * too.
 */
const refusal = 'Choose the Crew HQ reference JSON file (under 950 KB).';

export type Importer = Pick<ScreenHelpers, 'api' | 'render' | 'toast'>;

/**
 * An empty file field still puts one `File` with an empty name into the form data, so such entries
 * are filtered out.
 */
const chosen = (data: FormData, name: string): File[] =>
  data.getAll(name).filter((file): file is File => file instanceof File && file.name !== '');

export const referenceImport = (shell: Importer): Sending<ReferenceImported> => ({
  // The snapshot is posted before any diagram is looked at. A later failure therefore rejects the
  // whole send although the snapshot, and any diagrams before the failing one, have already been
  // posted.
  async send(form, data) {
    const [file] = chosen(data, 'snapshot');
    // The limit is in bytes and inclusive: 950,000 passes and 950,001 is refused before the file
    // is read.
    if (!file || file.size > 950_000) throw new Error(refusal);
    const snapshot = await fileJson(file, refusal);
    const stored = await shell.api<ReferenceImported>('/workspace/staff/reference/import', 'POST', { snapshot });
    const diagrams = chosen(data, 'diagrams');
    // Each request is awaited before the next begins, so only one diagram is encoded and posted at
    // a time.
    for (const diagram of diagrams) {
      // The number comes from the file's name, so the order in which the files were chosen does
      // not decide where each is stored.
      const number = diagramNumber(diagram.name, diagram.size);
      if (!number) throw new Error(diagramRefusal);
      // The form's error line doubles as the progress line.
      errorLine(form).textContent = `Storing diagram ${number} of ${diagrams.length}…`;
      await shell.api(path`/workspace/staff/reference/diagram/${number}`, 'POST', {
        name: diagram.name,
        base64: await fileData(diagram, { megabytes: 1 }),
      });
    }
    // Clears the last progress text, which would otherwise stay in the error line after success.
    errorLine(form).textContent = '';
    return stored;
  },
  onConflict: 'kept',
  saved: ({ roster, venues, audits }) =>
    drawAfterWrite(shell, {
      message: `${roster} roster entries, ${venues} venue briefs and ${audits} audits imported.`,
    }),
});
