/** The request body of a desk form: its fields, a few conversions, and at most one file. */
import { fileData } from '../../kit/forms/files.ts';

export type Body = Record<string, unknown>;

const uploads = ['receiptFile', 'stagePlotUpload', 'partnerUpload', 'flyerFile'];

/** One value for each name; the last if there are several. */
export const fieldsOf = (data: FormData): Body =>
  Object.fromEntries([...data].filter(([, value]) => typeof value === 'string'));

const guestsOf = (data: FormData) => {
  const lasts = data.getAll('last');
  return data
    .getAll('first')
    .map((first, at) => ({ first: String(first), last: String(lasts[at] ?? '') }))
    .filter(({ first, last }) => first.trim() || last.trim());
};

export const deskBody = (path: string, data: FormData): Body => {
  const { suggestedCalls: _, ...body } = fieldsOf(data);
  const lists = [
    ...(data.has('formats') ? ['formats'] : []),
    ...(path.endsWith('/change') ? ['deadlineIds', 'shiftIds'] : []),
  ];
  for (const name of lists) body[name] = data.getAll(name);
  for (const name of ['urgent', 'conflictChecked']) if (name in body) body[name] = true;
  for (const name of ['available', 'apply']) if (body[name] === 'true') body[name] = true;
  if (body.curfewNextDay === 'on') body.curfewNextDay = true;
  // A decision about a gap replaces the revision by its own.
  for (const name of ['projectRevision', 'gapRevision']) if (name in body) body.revision = body[name];
  if (body.action === 'guests') body.guests = guestsOf(data);
  return body;
};

/** The fields with the form's file; empty if there is no file. */
export const attachedFile = async (data: FormData): Promise<{ base64?: string; fileName?: string; name?: string }> => {
  const confirmation = data.get('confirmationFile');
  const isConfirmation = confirmation instanceof File && confirmation.name !== '';
  const file = isConfirmation ? confirmation : uploads.map((name) => data.get(name)).find(Boolean);
  if (!(file instanceof File)) return {};
  if (!file.size || file.size > 4 * 1_048_576) throw new Error('Choose a file up to 4 MB.');
  const base64 = await fileData(file, { megabytes: 4 }).catch(() => {
    throw new Error('Could not read this file.');
  });
  return { base64, [isConfirmation ? 'fileName' : 'name']: file.name };
};
