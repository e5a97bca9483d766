/** The screenshots that go with a phase's report. They are only sent with explicit saves, and each of them once. */
import { type Api, path } from '../../kit/answers.ts';
import { fileData, pictureTypes } from '../../kit/forms/files.ts';
import { fileKey, underRequestId } from '../../kit/sync/request-ids.ts';
import type { PhaseEvidence } from '../../records/production-records.ts';

const sent = new WeakSet<File>();

export const checkScreenshots = (files: readonly File[]): void => {
  if (files.length > 5) throw new Error('Attach up to five screenshots per save.');
  if (files.some(({ size, type }) => size > 4_194_304 || !pictureTypes.includes(type)))
    throw new Error('Each screenshot must be JPEG, PNG or WebP, up to 4 MB.');
};

export const sendScreenshots = async (
  api: Api,
  { taskId, taskRevision }: PhaseEvidence,
  files: readonly File[],
): Promise<void> => {
  let revision = taskRevision;
  for (const file of files.filter((one) => !sent.has(one))) {
    const base64 = await fileData(file, { megabytes: 4 }).catch(() => {
      throw new Error('Could not read screenshot.');
    });
    const upload = { revision, name: file.name, base64, stage: 'draft', note: 'Phase report screenshot' };
    // A retry has a newer revision, so only its request id tells the server that it is the same upload.
    const { task } = await underRequestId(`screenshot ${fileKey(file)}`, taskId, (requestId) =>
      api<{ task: { revision: number } }>(path`/workspace/tasks/${taskId}/files`, 'POST', { ...upload, requestId }),
    );
    revision = task.revision;
    sent.add(file);
  }
};
