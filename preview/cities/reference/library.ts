/** The reference library. Everybody in Crew HQ reads it; the venue advances are for those who put shows on. */
import { Hono } from 'hono';
import sharp from 'sharp';
import { diagramNumber, diagramRefusal } from '../../../site/cities/shared/diagram-names.ts';
import type {
  AdvancedVenue,
  CrewReference,
  OrganizationStructure,
  Procedure,
  ReferenceLink,
  VenueAdvance,
  VenueBrief,
  VenueDiagram,
  VenueProductionPack,
} from '../../../site/records/reference-records.ts';
import type { Account } from '../../account/people.ts';
import { qualifiesOf } from '../../crew/crew-members.ts';
import { crewMember, producesForHouse, workspaceOf } from '../../crew/workspace.ts';
import { survivorOf } from '../../pages/access/merged-teams.ts';
import { activePages } from '../../pages/access/pages.ts';
import { checkRow } from '../../server/desk-records.ts';
import { typeOf } from '../../server/files.ts';
import { body, type Call, type Env, member, once, refuse, text } from '../../server/http.ts';
import { plainPicture } from '../../server/plain-picture.ts';
import { administrator, holds, isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { importSnapshot } from './snapshot.ts';

/**
 * The town's one copy of the reference. An import changes it in place; `captured` and
 * `rosterCount` stay unset until the first one.
 */
interface Library {
  captured?: string;
  rosterCount?: number;
  links: ReferenceLink[];
  /** Documents without `roles` are for everybody. */
  docs: (Procedure & { roles: string[] })[];
  lingo: string;
  structure: OrganizationStructure;
  /** The structure was written here, and no import replaces it. */
  edited?: boolean;
}

/**
 * What the snapshot says about one venue. The name is kept here because a venue without a page has
 * no other place for it.
 */
interface Brief {
  name: string;
  data: VenueBrief;
  /** `diagrams` are the file names, numbered from 1. */
  resource?: Omit<VenueProductionPack, 'files'> & { diagrams: string[] };
}

export const stores = () => ({
  library: { links: [], docs: [], lingo: '', structure: { revision: 0, body: '', source: '' } } as Library,
  /** By venue id. A venue without a page has a made-up key. */
  venueBriefs: new Map<string, Brief>(),
  /** By number. Sample diagrams are stored as text and drawn on request. */
  venueDiagrams: new Map<string, Uint8Array | string>(),
});

/**
 * Either right is enough. The same answer guards the venue routes and decides whether a member
 * gets the documents for promoters.
 */
const promotes = (town: Town, account: Account): boolean =>
  workspaceOf(town, account).canStart || producesForHouse(town, account);

/**
 * Returns the town rather than a yes or no, so a handler gets its data by passing the check.
 */
const forPromoters = (call: Call): Town =>
  promotes(call.var.town, member(call))
    ? call.var.town
    : refuse(403, 'Venue advances are for people who run K.X shows.');

const forOperations = (call: Call): Library =>
  holds(member(call), 'operations_lead')
    ? call.var.town.library
    : refuse(403, 'The structure is for founders and Operations Leads.');

/**
 * Builds one member's view. A document with the role `door` reaches members qualified for `door`
 * and everybody with the operations right; `roles` itself is taken off before sending. The capture
 * date and roster count go to administrators, once there has been an import.
 */
const referenceFor = (town: Town, account: Account): CrewReference => {
  const { links, docs, lingo, captured, rosterCount = 0 } = town.library;
  const organization = holds(account, 'operations_lead');
  const promoter = promotes(town, account);
  const admin = isAdministrator(account);
  // `promoter` is added by hand because it follows from the member's rights and not from a
  // qualification, yet documents name it like any other role.
  const own = [...qualifiesOf(town, account), ...(promoter ? ['promoter'] : [])];
  return {
    organization,
    promoter,
    admin,
    links,
    ...(lingo && { lingo }),
    docs: docs.flatMap(({ roles, ...doc }) =>
      organization || !roles.length || roles.some((role) => own.includes(role)) ? doc : [],
    ),
    ...(admin && captured && { captured, rosterCount }),
  };
};

/**
 * The page's name wins over the snapshot's, so a renamed page shows its current name. An id known
 * to neither is refused with 404.
 */
const venueOf = (town: Town, id: string): AdvancedVenue => {
  const page = town.venues.get(id);
  const name = (page ?? town.venueBriefs.get(id))?.name ?? refuse(404, 'This venue is not in the reference.');
  return { id, name, listed: Boolean(page) };
};

/**
 * Adds up what is known: a venue with a page but no brief gives just its id, name and `listed`; a
 * brief adds `data`, and a production pack adds `resource` with its files.
 */
const advanceOf = (town: Town, id: string): VenueAdvance => {
  const { data, resource } = town.venueBriefs.get(id) ?? {};
  const venue = { ...venueOf(town, id), ...(data && { data }) };
  if (!resource) return venue;
  const { diagrams, ...pack } = resource;
  // Keys count from 1 and the names from 0, so diagram `2` is labelled with `diagrams[1]`. A
  // diagram beyond the end of the names falls back to its number, as in `Diagram 7`.
  const files = [...town.venueDiagrams.keys()]
    .sort()
    .map((number) => ({ id: number, label: diagrams[Number(number) - 1] ?? `Diagram ${number}` }));
  return { ...venue, resource: { ...pack, files } };
};

export const routes = new Hono<Env>()
  .basePath('/workspace/staff')
  .get('/reference', (call) => call.json(referenceFor(call.var.town, crewMember(call))))
  .get('/reference/organization', (call) => call.json(forOperations(call).structure))
  .post('/reference/organization', async (call) => {
    // The right is checked before the body is read.
    const library = forOperations(call);
    const { structure } = library;
    const sent = await body(call);
    // Nothing in the callback waits, so no other save can slip in between the revision check and
    // the change.
    await once(call.var.town, member(call), sent.requestId, () => {
      // Line ends are made alike before the text is measured and stored. The limit of 20,000 is
      // the same as for an imported structure.
      const written = text(String(sent.body ?? '').replaceAll('\r\n', '\n'), 20_000);
      if (!written) refuse(400, 'Write down the roles and reporting lines.');
      checkRow(structure, sent);
      // Changes the object in place, which keeps its `source` and lets the answer below show the
      // new revision.
      Object.assign(structure, { body: written, revision: structure.revision + 1 });
      // From now on an import still updates the structure's source, but not its text or revision.
      library.edited = true;
    });
    return call.json(structure);
  })
  .post('/reference/import', async (call) => {
    administrator(call);
    return call.json(importSnapshot(call.var.town, (await body(call)).snapshot));
  })
  .post('/reference/diagram/:number', async (call) => {
    administrator(call);
    const number = call.req.param('number');
    const { name, base64 } = await body(call);
    // The number in the route must be the one that the file name and size lead to, so a file
    // cannot land under another diagram's number. The size is worked out from the base64 text
    // without decoding it.
    if (diagramNumber(text(name), Buffer.byteLength(String(base64), 'base64')) !== number) refuse(400, diagramRefusal);
    // The picture is converted before `set` runs, so a file that fails leaves the earlier diagram
    // in place.
    call.var.town.venueDiagrams.set(number, await plainPicture(base64));
    return call.json({ id: number });
  })
  .get('/reference/diagram/:number', async (call) => {
    // The right is checked before the lookup, so a member without it gets 403 whether or not the
    // diagram exists.
    const kept =
      forPromoters(call).venueDiagrams.get(call.req.param('number')) ?? refuse(404, 'This diagram is not on file.');
    // A string is SVG text and is rendered to PNG here. Uploaded bytes are only wrapped in a
    // Buffer, for its base64 output.
    const bytes = typeof kept === 'string' ? await sharp(Buffer.from(kept)).png().toBuffer() : Buffer.from(kept);
    return call.json({ base64: bytes.toString('base64'), mime: typeOf(bytes) } satisfies VenueDiagram);
  })
  .get('/venue-advance', (call) => {
    const town = forPromoters(call);
    // Page keys carry a prefix, so `venue:shed` becomes `shed` and matches the ids of the briefs.
    // A venue with both a page and a brief is then in the list twice, and the Set below leaves
    // one.
    const ids = [...activePages(town, 'venue').map((page) => page.slice('venue:'.length)), ...town.venueBriefs.keys()];
    const directory = [...new Set(ids)]
      .map((id) => venueOf(town, id))
      .sort((one, other) => one.name.localeCompare(other.name));
    return call.json({ directory } satisfies VenueAdvance);
  })
  .get('/venue-advance/:id', (call) => {
    const town = forPromoters(call);
    // The id goes through `survivorOf` first, so the page and the brief are both looked up under
    // the id that it returns.
    return call.json(advanceOf(town, survivorOf(town, 'venue', call.req.param('id'))));
  });
