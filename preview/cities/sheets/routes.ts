/**
 * The archive of show sheets. Everybody who may start shows can read it, but a linked sheet only with rights on its
 * show. Administrators import.
 */
import { Hono } from 'hono';
import { partKey, partNumbers, partSize, partsAtOnce, sheetsRoute } from '../../../site/cities/shared/sheet-parts.ts';
import type { ImportedShowSheet, SheetAsset, SheetList } from '../../../site/records/sheet-records.ts';
import type { Account } from '../../account/people.ts';
import { workspaceOf } from '../../crew/workspace.ts';
import { comingFirst } from '../../production/productions.ts';
import { body, type Call, type Env, member, refuse, text } from '../../server/http.ts';
import { administrator, holds, isAdministrator, showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { audit } from '../../staff/audit.ts';
import { chosen, matches, pageFrom } from '../../staff/paging.ts';
import { type ImportedSheet, isCalledOff, isWhole, keysOf, sha256Of, valuesOf } from './imported-sheets.ts';
import { applySheets, planOf, sheetsIn } from './snapshot.ts';

/**
 * The general right to the archive. It settles access only for sheets that are pure history; for
 * the others `producesIt` has the say.
 */
const readsArchive = (town: Town, account: Account): boolean => Boolean(workspaceOf(town, account).canStart);

/**
 * A link counts only while its show exists and has not been removed. A sheet without a link looks
 * up the empty default and gives undefined. A show with no production record still counts as
 * working.
 */
const workingShow = (town: Town, { workspaceId = '' }: ImportedSheet): string | undefined =>
  town.shows.has(workspaceId) && town.productions.get(workspaceId)?.state !== 'removed' ? workspaceId : undefined;

/**
 * Whether a member has rights on the sheet's show; undefined if the sheet is only history. If the show was deleted or
 * is not decided yet, operations leads have them.
 */
const producesIt = (town: Town, account: Account, sheet: ImportedSheet): boolean | undefined => {
  // The order matters: a live show decides by its own rights, even for an operations lead. Only
  // when there is none does the leftover link or the open review matter.
  const show = workingShow(town, sheet);
  if (show) return Boolean(showRights(town, account, show).notion);
  return sheet.workspaceId || sheet.action === 'review' ? holds(account, 'operations_lead') : undefined;
};

/**
 * Guards the routes that read a single sheet. An unknown sheet and a forbidden one get the same
 * 404, so the answer does not reveal which sheets exist.
 */
const opened = (call: Call): ImportedSheet => {
  const { town } = call.var;
  const account = member(call);
  const sheet = town.importedSheets.get(call.req.param('sheet') ?? '');
  // `??` falls through on undefined alone. A plain false from `producesIt` stays a refusal and is
  // not rescued by the general right; with `||` it would be.
  return sheet && (producesIt(town, account, sheet) ?? readsArchive(town, account))
    ? sheet
    : refuse(404, 'This show sheet is not available to your account.');
};

/**
 * `available` says that the parts are complete, so an asset of 0 bytes is not available. The
 * digest is compared in `storedKeys`, not here.
 */
const assetsOf = (town: Town, { id, assets }: ImportedSheet): SheetAsset[] =>
  assets.map((asset) => ({ ...asset, available: isWhole(town, id, asset) }));

const listOf = (call: Call): SheetList => {
  const { town } = call.var;
  const account = member(call);
  if (!readsArchive(town, account)) refuse(403, 'The show-sheet archive is for those who book shows.');
  // A sheet without a date counts as coming, and one that is called off never does, whatever its
  // date. So an undated “Idea” is upcoming, and a “Cancelled” night of next week is in the
  // archive.
  const isComing = (sheet: ImportedSheet) => !isCalledOff(sheet) && (!sheet.date || sheet.date >= town.clock.day());
  // The views overlap: a sheet under review is also found under upcoming or archive.
  const views: Record<string, (sheet: ImportedSheet) => boolean> = {
    all: () => true,
    upcoming: isComing,
    archive: (sheet) => !isComing(sheet),
    review: ({ action }) => action === 'review',
  };
  const view = views[chosen(call, 'filter', Object.keys(views))];
  // History passes with `true` because the right to the archive was checked above. Filtering
  // before the search keeps sheets of other people's shows out of the rows and out of both totals.
  const all = [...town.importedSheets.values()].filter((sheet) => producesIt(town, account, sheet) ?? true);
  const found = all.filter(
    (sheet) =>
      view?.(sheet) && matches(call.req.query('q') ?? '', sheet.title, sheet.date, ...valuesOf(sheet, 'Venue')),
  );
  // Sorted before the page is cut, so that the order holds across pages.
  const { items, page, more } = pageFrom(call, comingFirst(town, found), 25);
  return {
    rows: items.map((sheet) => {
      // Picks the fields for a row by name, which keeps the body, the properties and the assets
      // out of the list.
      const { id, title, date, status, action } = sheet;
      return { id, title, date, status, action, workspaceId: workingShow(town, sheet) };
    }),
    matched: found.length,
    count: all.length,
    page,
    more,
    canImport: isAdministrator(account),
  };
};

/** The keys of the uploaded parts. Leaves out files that fail their digest, so that they are uploaded again. */
const storedKeys = (town: Town): string[] =>
  [...town.importedSheets.values()].flatMap(({ id, assets }) =>
    assets.flatMap((asset) => {
      // The parts that have arrived, in the order of their numbers. For an unfinished file they
      // are returned unchecked, so that an upload can go on where it stopped.
      const keys = keysOf(id, asset).filter((key) => town.sheetParts.has(key));
      // A function, so that only complete files are joined and hashed. `flatMap` keeps each byte
      // array whole, as it flattens plain arrays only.
      const digestOf = () => sha256Of(Buffer.concat(keys.flatMap((key) => town.sheetParts.get(key) ?? [])));
      return isWhole(town, id, asset) && digestOf() !== asset.sha256 ? [] : keys;
    }),
  );

/**
 * Checks one uploaded part against the imported sheet and stores nothing itself.
 */
const partFrom = (town: Town, sent: unknown): [key: string, bytes: Buffer] => {
  // `Object` turns null or a missing part into an empty object, which then ends in the 409 below
  // instead of a type error.
  const { sourceId, index, part, base64 } = Object(sent);
  const asset =
    town.importedSheets.get(text(sourceId))?.assets.find((one) => one.index === index) ??
    refuse(409, 'Apply the show sheets before you upload their attachments.');
  // Base64 is about a third longer than its bytes, so twice the part size leaves room for a full
  // part.
  const bytes = Buffer.from(text(base64, 2 * partSize), 'base64');
  // A part must be exactly full, except the last, which holds the rest. With a file of 4 bytes,
  // part 0 must have 4: “good” fits, “too long” with its 8 does not.
  if (!partNumbers(asset.bytes).includes(part) || bytes.length !== Math.min(partSize, asset.bytes - part * partSize))
    refuse(400, `A part of ${asset.name} does not fit the imported sheet.`);
  return [partKey(sourceId, index, part), bytes];
};

/**
 * Hono tries routes in the order they are added, so `/parts` has to come before `/:sheet`, which
 * would otherwise take “parts” for the id of a sheet.
 */
export const routes = new Hono<Env>()
  .basePath(sheetsRoute)
  .get('/', (call) => call.json(listOf(call)))
  .post('/preview', async (call) =>
    call.json(planOf(call.var.town, administrator(call), sheetsIn((await body(call)).snapshot))),
  )
  .post('/apply', async (call) => {
    const { town } = call.var;
    const actor = administrator(call);
    const sent = await body(call);
    const applied = applySheets(town, actor, sheetsIn(sent.snapshot), sent.signature, sent.matches);
    // Written after the import has gone through, so a refused one, such as one with an outdated
    // signature, leaves no entry in the log.
    audit(town, {
      actor,
      action: 'sheets.import',
      did: `imported ${applied.count} show sheets`,
      reason: '',
      object: { id: 'notion-sheets', name: 'Notion show sheets', href: '#/work/staff/notion-sheets' },
    });
    return call.json(applied);
  })
  .get('/parts', (call) => {
    administrator(call);
    return call.json({ parts: storedKeys(call.var.town) });
  })
  .post('/parts', async (call) => {
    administrator(call);
    const { town } = call.var;
    const { parts } = await body(call);
    if (!Array.isArray(parts) || !parts.length || parts.length > partsAtOnce)
      return refuse(400, `Send 1 to ${partsAtOnce} parts at once.`);
    // `map` checks the whole batch before the first part is stored, so one bad part means that
    // none is kept. A part sent again replaces the former one under the same key.
    for (const [key, bytes] of parts.map((part) => partFrom(town, part))) town.sheetParts.set(key, bytes);
    return call.json({ ok: true });
  })
  .get('/:sheet', (call) => {
    const { town } = call.var;
    const sheet = opened(call);
    // Takes out the bookkeeping of the import. The raw link is replaced below as well, so a
    // removed show is not offered as a link.
    const { action: _action, madeShow: _madeShow, ...shown } = sheet;
    return call.json({
      ...shown,
      workspaceId: workingShow(town, sheet),
      assets: assetsOf(town, sheet),
    } satisfies ImportedShowSheet);
  })
  .get('/:sheet/assets', (call) => call.json({ assets: assetsOf(call.var.town, opened(call)) }))
  .get('/:sheet/file/:index/:part', (call) => {
    const { index, part } = call.req.param();
    // `opened` runs while the key is built, so rights are settled before any bytes are looked up.
    // An index that is no number makes a key that matches nothing and ends in the 404.
    const bytes =
      call.var.town.sheetParts.get(partKey(opened(call).id, Number(index), Number(part))) ??
      refuse(404, 'This attachment has not been uploaded yet.');
    return call.json({ base64: Buffer.from(bytes).toString('base64') });
  });
