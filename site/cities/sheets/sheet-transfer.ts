/** Uploads a snapshot and its attachments in pieces, so that an interrupted import can be continued. */
import type { Api } from '../../kit/answers.ts';
import { fileData, fileJson } from '../../kit/forms/files.ts';
import type { SheetImportPlan, SheetPart, SheetsApplied, ShowCalendarSnapshot } from '../../records/sheet-records.ts';
import { partKey, partNumbers, partSize, partsAtOnce, sheetsRoute } from '../shared/sheet-parts.ts';
import { sizeLabel } from './sheet-files.ts';

/**
 * What a transfer needs from its page. The signal is checked between steps and does not cut off a
 * request that is under way.
 */
export interface Run {
  api: Api;
  signal: AbortSignal;
  say(progress: string): void;
}

/**
 * Records per preview and apply request: 50 records go as 24, 24 and 2.
 */
const chunkLength = 24;

/**
 * Throws instead of returning, so one call leaves any nested loop and the caller reports the
 * message.
 */
const goOn = ({ signal }: Run): void => {
  if (signal.aborted) throw new Error('Import paused. You can resume from this page.');
};

export const readSnapshot = async (file: File | undefined): Promise<ShowCalendarSnapshot> => {
  const refusal = 'Choose the private Show Calendar JSON snapshot.';
  // The size is checked before the file is read; exactly 5,242,880 bytes still pass.
  if (!file || file.size > 5_242_880) throw new Error(refusal);
  const snapshot = (await fileJson(file, refusal)) as ShowCalendarSnapshot | null;
  // The optional chaining also covers a file whose JSON is just null.
  if (!Array.isArray(snapshot?.records) || !snapshot.records.length)
    throw new Error('The snapshot has no show records.');
  return snapshot;
};

export const previewOf = (api: Api, snapshot: ShowCalendarSnapshot): Promise<SheetImportPlan> =>
  api(`${sheetsRoute}/preview`, 'POST', { snapshot });

/** Each piece is previewed again, and only applied if the result is still the one that was reviewed. */
export const applySheets = async (
  run: Run,
  snapshot: ShowCalendarSnapshot,
  plan: SheetImportPlan,
  matches: Record<string, string>,
): Promise<{ saved: number; unmatched: number }> => {
  const reviewed = new Map(plan.items.map((item) => [item.id, item]));
  // Records that are in the plan come first, and the sort keeps the order within both groups: x,
  // a, y, b with a and b in the plan becomes a, b, x, y. toSorted makes a copy, so the splice
  // below leaves the caller's snapshot whole.
  const waiting = snapshot.records.toSorted((a, b) => Number(reviewed.has(b.id)) - Number(reviewed.has(a.id)));
  let saved = 0;
  let unmatched = 0;
  while (waiting.length) {
    goOn(run);
    run.say(`Applying show sheets · ${saved} / ${snapshot.records.length}`);
    const chunk = { ...snapshot, records: waiting.splice(0, chunkLength) };
    // The signature has to come from the preview of this piece, since the piece and not the whole
    // snapshot is sent with it.
    const { items, signature } = await previewOf(run.api, chunk);
    // An item that the plan lacks counts as changed too, because undefined differs from its
    // action. Pieces applied earlier stay saved, which is why the message tells how many.
    if (
      items.some(({ id, action, target }) => reviewed.get(id)?.action !== action || reviewed.get(id)?.target !== target)
    )
      throw new Error(`A show match changed after ${saved} records. Preview again to continue safely.`);
    // The matches of the whole plan go along with each piece.
    const sent = { snapshot: chunk, signature, matches };
    const { count, needsReview } = await run.api<SheetsApplied>(`${sheetsRoute}/apply`, 'POST', sent);
    saved += count;
    unmatched += needsReview.length;
  }
  return { saved, unmatched };
};

/** Sends the parts that the server lacks, and returns the final message. */
export const uploadPacks = async (run: Run, { records }: ShowCalendarSnapshot, files: File[]): Promise<string> => {
  if (!files.length) throw new Error('Choose one or more original attachment packs.');
  // Asking the server what it holds is what makes an upload resumable.
  const stored = new Set((await run.api<{ parts: string[] }>(`${sheetsRoute}/parts`)).parts);
  // Packs are found by file name, and assets without a chosen pack or a size are left out. The
  // index starts at 1 and counts the skipped assets too, so it does not depend on which packs were
  // chosen.
  const wanted = records.flatMap(({ id: sourceId, assets }) =>
    (assets ?? []).flatMap(({ pack: name, offset, bytes }, at) => {
      const pack = files.find((file) => file.name === name);
      return pack && bytes ? { sourceId, index: at + 1, pack, offset, bytes } : [];
    }),
  );
  if (!wanted.length) throw new Error('None of the selected attachment packs match this snapshot.');

  const total = wanted.reduce((sum, { bytes }) => sum + bytes, 0);
  const pending: SheetPart[] = [];
  const send = async () => {
    goOn(run);
    // The splice empties pending as the request is built. If the request fails, a later run finds
    // those parts missing on the server and reads them again.
    if (pending.length) await run.api(`${sheetsRoute}/parts`, 'POST', { parts: pending.splice(0) });
  };
  let done = 0;
  let transferred = 0;
  for (const { sourceId, index, pack, offset, bytes } of wanted) {
    // The negated comparison also refuses a sum that is not a number. Offset 900 with 200 bytes
    // ends at 1100, so a pack of 1000 bytes is refused.
    if (!Number.isInteger(offset) || offset < 0 || !(offset + bytes <= pack.size)) {
      // Parts that are complete need not be read again.
      await send();
      throw new Error('The attachment pack is incomplete. Choose the original file.');
    }
    for (const part of partNumbers(bytes)) {
      goOn(run);
      // The last part ends with the file and not at a full part. If partSize were 100, part 2 of a
      // file of 250 bytes at offset 1000 would run from 1200 to 1250.
      const slice = pack.slice(offset + part * partSize, offset + Math.min(bytes, (part + 1) * partSize));
      if (!stored.has(partKey(sourceId, index, part))) {
        pending.push({ sourceId, index, part, base64: await fileData(new File([slice], pack.name), { megabytes: 1 }) });
        transferred += slice.size;
        if (pending.length === partsAtOnce) await send();
      }
      // Stored parts count as done, so a resumed upload still reaches the total, while transferred
      // counts just what this run read for sending.
      done += slice.size;
      run.say(`Attachments · ${sizeLabel(done)} / ${sizeLabel(total)}`);
    }
  }
  // Sends the rest, which may be fewer than partsAtOnce.
  await send();
  return `Attachment packs complete · ${wanted.length} original files · ${sizeLabel(transferred)} transferred.`;
};
