/** The private side of a band: its confirmed shows, and the documents that it shares with their crews. */
import { Hono } from 'hono';
import { clockValue } from '../../site/kit/time/clock-display.ts';
import { sceneZone } from '../../site/kit/time/scene-clock.ts';
import type {
  BandDocumentFile,
  BandDocuments,
  BandWorkspace,
  ConfirmedShow,
  DocumentKind,
  KitEditor,
} from '../../site/records/band-records.ts';
import { isCancelled } from '../../site/shows/shared/show-order.ts';
import { type Account, cardOf } from '../account/people.ts';
import { sameName, versionOf } from '../booking/offers.ts';
import { personOf } from '../crew/crew-members.ts';
import { isEngaged, type Partner, partnerState } from '../operations/partners.ts';
import { isTagged } from '../posts/tagged-photos.ts';
import { showStateOf } from '../production/guide/guides.ts';
import { runOfShowOf } from '../production/run-of-show/run-of-show.ts';
import { rowsOn } from '../server/desk-records.ts';
import { documentOf } from '../server/files.ts';
import { body, type Call, checkRevision, digest, type Env, oneOf, refuse, text, texts } from '../server/http.ts';
import { keepPrivateFile } from '../server/private-files.ts';
import { runsShow } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { isOpen, lineupOf, soonestFirst } from '../shows/listings.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { itemsFor } from './advances.ts';
import { aboutBand } from './band-team.ts';
import { detailsOf } from './kits.ts';
import { teamOf } from './teams.ts';

/**
 * A function, so a call makes a fresh map. A band without an entry counts as revision 0 with
 * nothing shared. The revision is one number for both kinds of document, and it rises with an
 * upload as well as with a change of sharing.
 */
export const stores = () => ({
  /** By band: the shows that each kind of document is shared with. The files are in `privateFiles`. */
  bandDocuments: new Map<string, { revision: number; shared: Partial<Record<DocumentKind, string[]>> }>(),
});

/**
 * Their order here is the order of the items in the workspace. The routes take a kind from the URL
 * only if it is in this list, and so only such a kind becomes part of a file id.
 */
const kinds: readonly DocumentKind[] = ['stage-plot', 'input-list'];
/** How many days a show stays in the workspace after it was played. */
const afterwards = 14;

/* ---- Shows ---- */

/** Whether a band plays at a show. A confirmed or cancelled offer counts before the public bill is updated. */
const isBooked = (town: Town, band: string, { id, artistIds, publication }: ShowRecord): boolean => {
  // A band may be on the bill without an offer. Then both values are undefined and the bill alone
  // decides.
  const { status, slot } = rowsOn(town.offers, id).find(({ artistId }) => artistId === band) ?? {};
  // Tested before the bill, because the bill may still name a band that is out. Without this line,
  // `artistIds` would keep the show in its workspace.
  if (status === 'declined' || status === 'withdrawn') return false;
  // A draft show does not count through its bill, but it does through a confirmed offer for the
  // primary slot. A confirmed offer for another slot has to wait until the show leaves draft and
  // names the band.
  return (artistIds.includes(band) && publication !== 'draft') || (status === 'confirmed' && slot === 'primary');
};

/**
 * Cancelled shows stay in the result, so callers that share documents or ask for material have to
 * leave them out themselves. The limit is inclusive: if today is the 20th, a show on the 6th is
 * still there and one on the 5th is gone.
 */
export const confirmedShows = (town: Town, band: string): ShowRecord[] =>
  [...town.shows.values()]
    .filter((show) => !show.mergedInto && isBooked(town, band, show))
    .filter(({ date }) => date >= town.clock.day(-afterwards))
    .sort(soonestFirst);

/** Tasks that the operations desk gave to one of the band's people on behalf of the band. */
export const assignmentsFor = (town: Town, band: string, viewer: Account): Partner[] => {
  // A task holds the band as a name and not as an id, so the two are matched by name. A task
  // without a band is skipped before the comparison.
  const name = town.bands.get(band)?.name ?? '';
  return [...town.partners.values()].filter((one) => one.owner === viewer.id && one.band && sameName(one.band, name));
};

/**
 * The production lead comes first, then the first organizer of the show. The result is undefined
 * if neither is known, and the callers put their own words in its place.
 */
export const contactFor = (town: Town, { id, organizerIds }: ShowRecord): string | undefined =>
  (personOf(town, town.productions.get(id)?.lead) ?? town.organizers.get(organizerIds[0] ?? ''))?.name;

/** An offer has no field for the load-in, so people agree on it in its notes. */
const agreedLoadIn = (town: Town, show: ShowRecord, band: string): string => {
  // The notes are read from the version that `acceptedVersionId` names, not from whatever was
  // proposed last. With no offer or no such version they become an empty text, which the pattern
  // below simply does not match.
  const offer = rowsOn(town.offers, show.id).find(({ artistId }) => artistId === band);
  const { notes = '' } = (offer && versionOf(offer, offer.acceptedVersionId)?.terms) ?? {};
  // Finds "4:30 PM" in "Load-in at 4:30 PM" and "5pm" in "load in: 5pm". A time without am or pm,
  // as in "load-in 17:00", is not picked up, and `time` stays empty.
  const [, time = ''] = /\bload[- ]?in:? (?:at )?(\d{1,2}(?::\d\d)? ?[ap]m)\b/i.exec(notes) ?? [];
  return clockValue(time);
};

/** When the band has to be there, as production has planned it. The doors are the audience's, and far too late. */
const arrivalAt = (town: Town, show: ShowRecord, band: string): Pick<ConfirmedShow, 'arrival' | 'arrivalSource'> => {
  // Takes the first row of that kind. A row whose time is empty counts as unknown below.
  const planned = (wanted: string) => runOfShowOf(town, show.id).find(({ kind }) => kind === wanted)?.time;
  // The order is the precedence: the first source with a time wins. With a load-in row at 17:00
  // and a production load-in of 16:30, the band is told 17:00. The band's own offer comes last,
  // since production may have planned anew after it was accepted.
  const known = [
    { arrival: planned('load-in'), arrivalSource: 'load-in on the run of show' },
    { arrival: clockValue(town.productions.get(show.id)?.loadIn), arrivalSource: 'load-in given by production' },
    { arrival: planned('soundcheck'), arrivalSource: 'soundcheck on the run of show' },
    { arrival: agreedLoadIn(town, show, band), arrivalSource: 'load-in agreed in your offer' },
  ].find(({ arrival }) => arrival);
  // Here `arrival` is absent, and the source turns into a sentence that names whom to ask.
  return known ?? { arrivalSource: `Not set yet. Ask ${contactFor(town, show) ?? 'production'}.` };
};

/**
 * Most of the result is the same for the whole team, but the assignment depends on the viewer.
 * Hence the account is passed in, and one person's result must not be handed to another.
 */
export const showFor = (town: Town, band: string, show: ShowRecord, viewer: Account): ConfirmedShow => {
  const { id, title, date, venue = '', timeZone = sceneZone, flyer, url } = show;
  const rows = runOfShowOf(town, id);
  const name = town.bands.get(band)?.name ?? '';
  // A row on the run of show names the band in its activity, so it is matched by name, while the
  // public schedule has the artist's id. The public times are used only if the plan has no set for
  // this band; the two are never mixed.
  const planned = rows.filter(({ kind, activity }) => kind === 'set' && sameName(activity, name));
  const announced = (show.publicSchedule?.items ?? []).filter(({ artistId }) => artistId === band);
  // The status is worked out before the search, because the search depends on it. Of several tasks
  // for this show the last one that is offered or engaged is taken, and those in other states are
  // passed over.
  const assignment = assignmentsFor(town, band, viewer)
    .filter((one) => one.show === id)
    .map((one) => ({ id: one.id, status: partnerState(town, one), brief: one.brief }))
    .findLast((one) => one.status === 'offered' || isEngaged(one));
  // Optional parts are left out instead of being set to undefined, so a missing `assignment` is no
  // key at all. `publicId` and the announcement come only with a show that is open. A cancellation
  // hides whatever state production has reached.
  return {
    id,
    title,
    date,
    venue,
    timeZone,
    ...(assignment && { assignment }),
    status: isCancelled(show) ? 'cancelled' : showStateOf(town, show),
    ...arrivalAt(town, show, band),
    sets: (planned.length ? planned : announced).map(({ time, end, dayOffset }) => ({ time, end, dayOffset })),
    contact: contactFor(town, show) ?? 'Not assigned yet',
    ...(isOpen(show) && { publicId: id, announcement: { flyer: flyer && { src: flyer.src }, url } }),
  };
};

/* ---- Documents ---- */

export const fileIdOf = (band: string, kind: DocumentKind): string => `band-document-${band}-${kind}`;

/**
 * The fallback is not stored, so reading never creates an entry. `bandsOn` depends on that: it
 * takes the keys of this map for the bands that have handed something in.
 */
const shelfOf = (town: Town, band: string) => town.bandDocuments.get(band) ?? { revision: 0, shared: {} };

/**
 * Replaces the whole list of shows for one kind and keeps the other kind's list. The revision goes
 * up by one whichever kind was changed, so an editor who opened revision 3 is out of date once the
 * input list alone has made it 4.
 */
export const shareDocument = (town: Town, band: string, kind: DocumentKind, shows: string[]): void => {
  const { revision, shared } = shelfOf(town, band);
  town.bandDocuments.set(band, { revision: revision + 1, shared: { ...shared, [kind]: shows } });
};

/** A new file is shared with nobody. Its first bytes tell what it is. */
export const keepDocument = (
  town: Town,
  band: string,
  kind: DocumentKind,
  name: string,
  bytes: Buffer,
  by?: string,
): void => {
  // The limit is 4,194,304 bytes, and a file of exactly that size passes. Both checks come before
  // anything is stored, so a refused upload leaves the former file, its sharing and the revision
  // as they were.
  if (bytes.length > 4 * 1_048_576) refuse(413, 'Choose a PDF or image up to 4 MB.');
  const document = documentOf(bytes, name) ?? refuse(400, 'Choose a PDF, PNG, JPG or WebP file.');
  // The id is made from the band and the kind alone, so a new file takes the place of the former
  // one. The version is a digest of the content: the same bytes give the same version again.
  keepPrivateFile(
    town,
    { bytes, ...document, version: digest(bytes.toString('base64')), at: town.clock.stamp(), ...(by && { by }) },
    fileIdOf(band, kind),
  );
  // Clears the list that belonged to the former file. Without this step, crews who could open the
  // old document would at once see the new one. It also raises the revision for an upload.
  shareDocument(town, band, kind, []);
};

/** The document of a kind that a band has shared with a show. */
export const bandDocumentFor = (town: Town, band: string, kind: DocumentKind, show: string) => {
  // The file is looked up only if the show is on the list for this kind. Otherwise the result is
  // undefined, the same as when no file was ever uploaded.
  const id = fileIdOf(band, kind);
  const file = shelfOf(town, band).shared[kind]?.includes(show) ? town.privateFiles.get(id) : undefined;
  // The defaults let the destructuring work without a file. The line below still returns undefined
  // in that case, not a record of empty values.
  const { name = kind, version = '', at: updated = '', by } = file ?? {};
  return file && { id, name, version, updated, by };
};

const documentsOf = (town: Town, band: string): BandDocuments => {
  // Gives one item for each kind, even before an upload; `file` is then absent and `sharedShows`
  // empty. Only name and size are listed here, and the content is fetched through the documents
  // route.
  const { revision, shared } = shelfOf(town, band);
  const items = kinds.map((kind) => {
    const file = town.privateFiles.get(fileIdOf(band, kind));
    return {
      kind,
      ...(file && { file: { name: file.name ?? kind, bytes: file.bytes.length } }),
      sharedShows: shared[kind] ?? [],
    };
  });
  return { revision, items };
};

/** The bands on the bill, then booked ones that are not announced yet but have uploaded documents. */
const bandsOn = (town: Town, show: ShowRecord): { id: string; name: string }[] => [
  ...lineupOf(town, show),
  ...[...town.bandDocuments.keys()]
    .filter((band) => !show.artistIds.includes(band) && isBooked(town, band, show))
    .flatMap((band) => town.bands.get(band) ?? []),
];

/** What the bands of a show have shared with those who run it. */
export const documentsSharedWith = (town: Town, show: ShowRecord) =>
  (isCancelled(show) ? [] : bandsOn(town, show)).flatMap(({ id: artistId, name: artist }) =>
    documentsOf(town, artistId).items.flatMap(({ kind, file, sharedShows }) =>
      file && sharedShows.includes(show.id) ? { artist, artistId, kind, name: file.name } : [],
    ),
  );

/**
 * Common start of both document routes. A kind that is not in `kinds` ends in a 404 before any
 * file id is built from it.
 */
const aboutDocument = (call: Call) => ({
  ...aboutBand(call),
  kind: kinds.find((kind) => kind === call.req.param('kind')) ?? refuse(404, 'There is no such document.'),
});

/* ---- The editor's data ---- */

const editorOf = (town: Town, editor: Account, band: string): KitEditor => ({
  kit: town.bandKits.get(band) ?? {},
  people: teamOf(town, `artist:${band}`).flatMap(({ account: id }) => {
    // A team member whose account no longer exists is dropped instead of appearing without a name.
    const person = town.accounts.get(id);
    return person ? { id, username: person.username, display_name: cardOf(town, person).display_name } : [];
  }),
  contacts: detailsOf(town, band).contacts,
  photos: [...town.media.values()]
    .filter(
      (media) => !media.hidden && (media.account === editor.id || isTagged(town, editor, `artist:${band}`, media)),
    )
    .map(({ id, credits, creatorName, caption, alt }) => ({
      id,
      credit: credits.credit || creatorName,
      caption: caption || alt,
    })),
});

export const routes = new Hono<Env>()
  .basePath('/bands/:id')
  .get('/workspace', (call) => {
    const { town, account, band, role, positions, rights } = aboutBand(call);
    // Stands before any data is gathered. Editing and publishing are separate rights, sent along
    // as flags; the editor's data is added only for those who may edit.
    if (!rights.workspace) refuse(403, 'This workspace is private to the band’s team.');
    const shows = confirmedShows(town, band.id);
    // The list of shows includes cancelled ones so that the band learns of it, but nothing more is
    // requested of the band for them.
    const onShows = shows.flatMap((show) => (isCancelled(show) ? [] : show.id));
    return call.json({
      id: band.id,
      name: band.name,
      role,
      positions,
      canEdit: rights.edit,
      canPublish: rights.publish,
      shows: shows.map((show) => showFor(town, band.id, show, account)),
      documents: documentsOf(town, band.id),
      requests: itemsFor(town, band.id, onShows),
      ...(rights.edit && { editor: editorOf(town, account, band.id) }),
    } satisfies BandWorkspace);
  })
  .get('/documents/:kind', (call) => {
    const { town, account, band, kind, rights } = aboutDocument(call);
    const show = town.shows.get(call.req.query('showId') ?? '');
    // Goes through the show's bands and not just the stored list. So a cancelled show opens
    // nothing, even while its id is still on the band's list.
    const isShared =
      show && documentsSharedWith(town, show).some((shared) => shared.artistId === band.id && shared.kind === kind);
    // There are two ways in: the right to the band's workspace, for which no show is needed, or
    // running a show that the document is shared with. Naming such a show without running it is
    // not enough. The 404 for a missing file comes after this check.
    if (!rights.workspace && !(show && isShared && runsShow(town, account, show.id)))
      refuse(403, 'The band has not shared this document with u.');
    const {
      bytes,
      type = '',
      name = kind,
    } = town.privateFiles.get(fileIdOf(band.id, kind)) ?? refuse(404, 'The band has not provided this document.');
    return call.json({ base64: Buffer.from(bytes).toString('base64'), mime: type, name } satisfies BandDocumentFile);
  })
  .post('/documents/:kind', async (call) => {
    // The only wait in this handler. From here on it runs without a pause, so no other request can
    // change the documents between the check of the revision and the write.
    const sent = await body(call);
    const { town, account, band, kind, rights } = aboutDocument(call);
    if (!rights.edit) refuse(403, 'Only editors of the band page can change its documents.');
    checkRevision(
      sent.revision,
      shelfOf(town, band.id).revision,
      'The band’s documents changed since you opened them.',
    );
    // `oneOf` refuses any other action, so the `else` branch can only be `share`. Node's base64
    // decoding does not throw on bad input; `keepDocument` judges the bytes that come out.
    if (oneOf(['upload', 'share'], sent.action, 'Choose what to do with this document.') === 'upload')
      keepDocument(
        town,
        band.id,
        kind,
        text(sent.name, 255) || kind,
        Buffer.from(String(sent.base64), 'base64'),
        account.id,
      );
    else {
      // Worked out anew for each request, because a show may have been cancelled or the offer
      // withdrawn since the page was loaded.
      const offered = confirmedShows(town, band.id).flatMap((show) => (isCancelled(show) ? [] : show.id));
      // Repeated ids are stored once. An empty list is valid and takes the document back from
      // every show.
      const shows = [...new Set(texts(sent.showIds))];
      if (!town.privateFiles.has(fileIdOf(band.id, kind))) refuse(400, 'Upload the document before sharing it.');
      // One unknown show refuses the whole request, so a list is never stored in part.
      if (shows.some((show) => !offered.includes(show))) refuse(409, 'One of these shows is no longer confirmed.');
      shareDocument(town, band.id, kind, shows);
    }
    // Sends the new revision back, which the next change has to carry.
    return call.json(documentsOf(town, band.id));
  });
