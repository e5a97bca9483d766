/** What a member and the staff do alike with a case: marking it seen, and its evidence files. */
import sharp from 'sharp';
import type { CaseFileContent, CaseWritten } from '../../../site/records/case-records.ts';
import { isOpenCase } from '../../../site/staff/shared/case-vocabulary.ts';
import type { Account } from '../../account/people.ts';
import { countsOf } from '../../community/standing.ts';
import { documentOf } from '../../server/files.ts';
import { body, type Call, checkRevision, once, oneOf, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { changeCase, type StoredCase, versionFor } from '../cases.ts';
import { filesFor } from './case-views.ts';

/**
 * The version is worked out for one reader, so `reader` must be the person who was sent it, not
 * just anybody with access to the case.
 */
export const checkVersion = (held: StoredCase, reader: Account, sent: unknown): void =>
  checkRevision(sent, versionFor(held, reader.id), 'This case changed since u opened it.');

/** The response to a write, with new counts for the writer's badges. */
export const writeResponse = (town: Town, held: StoredCase, reader: Account): CaseWritten => ({
  ...(reader.entry === 'accepted' && countsOf(town, reader)),
  version: versionFor(held, reader.id),
});

/** Checks an evidence file. The type is read from its first bytes. Encoding pictures again removes their metadata. */
const prepared = async (sent: Record<string, unknown>) => {
  // Ends the request instead of giving a value. It therefore fits both after `??` and as the
  // handler of a failed conversion, and an unknown type and a broken picture get the same answer.
  const unfit = () => refuse(400, 'Choose a JPEG, PNG or WebP image, or a PDF.');
  // Anything but a string becomes empty, and `Buffer.from` does not throw on malformed base64, so
  // such input is left to the type check below.
  const bytes = Buffer.from(typeof sent.base64 === 'string' ? sent.base64 : '', 'base64');
  // The limit is 4,194,304 bytes after decoding, and exactly that many still pass.
  if (bytes.length > 4 * 1_048_576) refuse(413, 'Choose an image or PDF up to 4 MB.');
  // Slashes become hyphens, so "scans/a.pdf" is kept as "scans-a.pdf". A name left empty becomes
  // "evidence".
  const { name, type } = documentOf(bytes, text(sent.name, 255).replace(/[/\\]/g, '-') || 'evidence') ?? unfit();
  const isPicture = type.startsWith('image/');
  // `rotate` without an angle turns the picture as its orientation tag says. The new encoding
  // drops that tag, so without this step some photos would lie on their side.
  return { name, mime: type, bytes: isPicture ? await sharp(bytes).rotate().toBuffer().catch(unfit) : bytes };
};

export const addEvidence = async (call: Call, held: StoredCase, reader: Account): Promise<CaseWritten> => {
  const { town } = call.var;
  const sent = await body(call);
  await once(town, reader, sent.requestId, async () => {
    // A file from the sender of the case is for the member whatever the form says. Staff must
    // choose.
    const audience =
      reader.id === held.account ? 'member' : oneOf(['member', 'staff'], sent.audience, 'Choose who may see the file.');
    const file = await prepared(sent);
    // These checks come after `prepared`, because the case can change while a picture is
    // converted. From here to `changeCase` nothing is awaited, so the file joins the very state
    // that was checked.
    checkVersion(held, reader, sent.version);
    if (!isOpenCase(held)) refuse(400, 'Reopen this case before adding evidence.');
    if (filesFor(held, reader).length >= 20) refuse(400, 'A case holds up to 20 files.');
    held.files.push({ id: crypto.randomUUID(), audience, ...file });
    changeCase(town, held, { action: 'evidence_added', actor: reader.id, staffOnly: audience === 'staff' });
  });
  return writeResponse(town, held, reader);
};

export const evidenceFile = (held: StoredCase, reader: Account, id: string): CaseFileContent => {
  // Searches only the files this reader may see, so a staff file gives the sender the same 404 as
  // an unknown id.
  const { name, mime, bytes } =
    filesFor(held, reader).find((file) => file.id === id) ?? refuse(404, 'This file is not available.');
  return { name, mime, base64: Buffer.from(bytes).toString('base64') };
};
