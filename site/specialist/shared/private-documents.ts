/** Uploading PDFs and pictures to a private record, and downloading them. */
import { type Api, apiError } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { downloadFile, fileData } from '../../kit/forms/files.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { fileLine } from '../../kit/parts.ts';
import { pictures } from '../../kit/small-markup.ts';
import type { WorkspaceFile } from '../../records/desk-records.ts';

export const documentField = (name: string, label: string): Markup =>
  fileLine(name, label, {
    accept: `application/pdf,${pictures}`,
    attributes: html`required data-carried`,
  });

/**
 * Rejects with the same refusal for a missing, empty or too large file, and otherwise gives the
 * name and the content as base64 text.
 */
export const chosenDocument = async (entry: FormDataEntryValue | null) => {
  const file = entry as File | null;
  const refusal = 'Choose a PDF or image up to 4 MB.';
  // A file input left empty still submits a File of size 0, so testing for null alone would let it
  // through.
  if (!file?.size) throw apiError(refusal);
  return { name: file.name, base64: await fileData(file, { megabytes: 4, refusal }) };
};

export const downloadPrivate = (api: Api, pressed: HTMLElement, href = ''): Promise<void> =>
  whileDisabled([pressed as HTMLButtonElement], async () => {
    // The answer carries the file's name as `name`, while `downloadFile` is given it as
    // `filename`, hence the extra key.
    const file = await api<WorkspaceFile>(href);
    downloadFile({ ...file, filename: file.name }, document.createElement('a'));
  });
