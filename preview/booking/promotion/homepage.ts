/** How shows are featured on the home page. Media stay in a private draft until their layout is saved. */
import { Hono } from 'hono';
import sharp from 'sharp';
import { path } from '../../../site/kit/answers.ts';
import type {
  FeatureRequestReview,
  HomepageLayout,
  HomepageShows,
  LayoutMode,
  NamedFiles,
} from '../../../site/records/promotion-records.ts';
import type { FeatureSlot } from '../../../site/records/show-answers.ts';
import type { FeatureMedia, HomepageFeature } from '../../../site/records/show-records.ts';
import { tellPeople } from '../../operations/desk-news.ts';
import { producersOf } from '../../production/productions.ts';
import { keepFile } from '../../server/files.ts';
import { body, type Call, checkRevision, type Env, oneOf, refuse, text, texts } from '../../server/http.ts';
import { isDeleted, staff } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { type FeatureMaterial, materialFrom, slotNamed } from '../../shows/feature-requests.ts';
import { isListed } from '../../shows/listings.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { audit } from '../../staff/audit.ts';

/** A file that was uploaded, or one that already has a public address. */
type Medium = FeatureMaterial | (FeatureMedia & { filename: string });

/**
 * What an operations lead is preparing for one show, with at most one medium per slot. It is
 * separate from the homepageFeature on the show record, which changes when the layout is saved.
 */
interface Layout extends Pick<HomepageLayout, 'requestedMode' | 'revision'> {
  draft: Partial<Record<FeatureSlot, Medium>>;
}

export const stores = () => ({
  /** By show. */
  homepageLayouts: new Map<string, Layout>(),
});

const modeOf = ({ homepageFeature }: ShowRecord): LayoutMode => homepageFeature?.mode ?? 'off';

const layoutOf = (town: Town, { id, homepageFeature }: ShowRecord): Layout => {
  // Videos are read by position: the first is the main one and the second the additional one.
  const [main, additional] = homepageFeature?.videos ?? [];
  // Live media have no filename of their own, so one is made from the slot and the mime type: a
  // background of type image/webp becomes "background.webp".
  const live = Object.entries({ main, additional, background: homepageFeature?.background }).flatMap(
    ([slot, medium]) => (medium ? [[slot, { ...medium, filename: `${slot}.${medium.mime.split('/')[1]}` }]] : []),
  );
  // A stored layout wins as a whole over the live feature. Without one, the live media serve as
  // the draft at revision 0, and nothing is stored until change is called.
  return town.homepageLayouts.get(id) ?? { revision: 0, draft: Object.fromEntries(live) };
};

/**
 * Reduces each medium to its filename, so the bytes of an upload do not travel with every answer
 * about the layout.
 */
const namesOf = (media: Layout['draft']): NamedFiles =>
  Object.fromEntries(Object.entries(media).map(([slot, { filename }]) => [slot, { filename }]));

/**
 * Takes the draft out before spreading the rest, then puts the names back in its place. The mode
 * comes from the show record, while requestedMode comes from the layout.
 */
const shown = (town: Town, show: ShowRecord): HomepageLayout => {
  const { draft, ...layout } = layoutOf(town, show);
  return { ...layout, show: { id: show.id, title: show.title }, mode: modeOf(show), draft: namesOf(draft) };
};

/**
 * Every write to a layout goes through here and raises the revision by one, which is how
 * checkLayout notices a page that was opened earlier. Passing a field as undefined clears it,
 * because the changes are spread over what was held.
 */
const change = (town: Town, show: ShowRecord, changes: Partial<Layout>): HomepageLayout => {
  const held = layoutOf(town, show);
  town.homepageLayouts.set(show.id, { ...held, ...changes, revision: held.revision + 1 });
  return shown(town, show);
};

/**
 * A show dated today still qualifies; one from yesterday does not.
 */
const canBeFeatured = (town: Town, show: ShowRecord): boolean =>
  isListed(show) && Boolean(show.url) && show.date >= town.clock.day();

/**
 * Checks the role before it looks up the show. A show that is unknown, deleted or merged into
 * another gets the same 404. Call it again after an await, since it returns the record as it is at
 * that moment.
 */
const showOn = (call: Call) => {
  const { town } = call.var;
  const account = staff(call, 'operations_lead');
  const show = town.shows.get(call.req.param('id') ?? '');
  const stands = show && !show.mergedInto && !isDeleted(town, show.id);
  return stands ? { town, account, show } : refuse(404, 'This show is no longer available.');
};

const checkLayout = (town: Town, show: ShowRecord, revision: unknown): void =>
  checkRevision(revision, layoutOf(town, show).revision, 'This layout changed since you opened it.');

/**
 * A medium with a src already has a public address and is passed on unchanged, so saving a layout
 * again does not store the file twice.
 */
const published = async (town: Town, show: string, medium: Medium): Promise<FeatureMedia> => {
  if ('src' in medium) return { src: medium.src, mime: medium.mime };
  const folder = `/homepage-show-media/${show}`;
  if (medium.mime === 'video/mp4') return { src: keepFile(town, folder, medium.bytes, 'mp4'), mime: medium.mime };
  // The animated option reads all frames, so a moving picture keeps its motion in webp. Bytes that
  // sharp cannot decode give a 400 instead of a server error.
  const still = await sharp(medium.bytes, { animated: true })
    .webp()
    .toBuffer()
    .catch(() => refuse(400, 'The background image could not be read. Upload another.'));
  return { src: keepFile(town, folder, still, 'webp'), mime: 'image/webp' };
};

const featureFrom = async (
  town: Town,
  show: ShowRecord,
  mode: LayoutMode,
  draft: Layout['draft'],
): Promise<HomepageFeature> => {
  // Turning the feature off comes before the other checks, so it works for a show that has passed
  // or lost its ticket link.
  if (mode === 'off') return { mode, videos: [] };
  if (!canBeFeatured(town, show)) refuse(400, 'Only an upcoming, published show with a ticket link can be featured.');
  const { main, additional, background } = draft;
  if (mode === 'feature' && !main) refuse(400, 'A full feature needs a main video.');
  // An additional video alone is not enough in either mode.
  if (!main && !background) refuse(400, 'A part-feature needs a background image or a main video.');
  // Promise.all keeps the order of its input whichever file finishes first, so the main video
  // stays ahead of the additional one.
  const videos = await Promise.all([main, additional].flatMap((film) => (film ? published(town, show.id, film) : [])));
  return { mode, videos, ...(background && { background: await published(town, show.id, background) }) };
};

/**
 * Answering a request changes its state, so a second answer to it ends here with a 409.
 */
const waitingRequest = (town: Town, show: string) => {
  const request = town.featureRequests.get(show);
  return request?.state === 'submitted' ? request : refuse(409, 'This request no longer waits for an answer.');
};

export const routes = new Hono<Env>()
  .basePath('/admin')
  .get('/homepage-features', (call) => {
    staff(call, 'operations_lead');
    const { town } = call.var;
    // A feature whose show has lost its ticket link can still be taken down.
    const shows = [...town.shows.values()]
      .filter(({ id }) => !isDeleted(town, id))
      .filter((show) => canBeFeatured(town, show) || (modeOf(show) !== 'off' && show.date >= town.clock.day()))
      .map((show) => ({ id: show.id, title: show.title, date: show.date, mode: modeOf(show) }))
      .sort((one, other) => one.date.localeCompare(other.date));
    return call.json({ shows } satisfies HomepageShows);
  })
  .get('/homepage-features/:id', (call) => call.json(shown(call.var.town, showOn(call).show)))
  .post('/homepage-features/:id/media', async (call) => {
    // The body is awaited before the show and layout are read. From there to the write nothing
    // waits, so no other request can get between the revision check and the change.
    const sent = await body(call);
    const { town, show } = showOn(call);
    checkLayout(town, show, sent.revision);
    const slot = slotNamed(sent.slot);
    const material = materialFrom(slot, text(sent.filename, 200) || slot, sent.base64);
    return call.json(change(town, show, { draft: { ...layoutOf(town, show).draft, [slot]: material } }));
  })
  .put('/homepage-features/:id', async (call) => {
    const sent = await body(call);
    const { town, account, show: asked } = showOn(call);
    checkLayout(town, asked, sent.revision);
    const mode = oneOf(['off', 'feature', 'partial'], sent.mode, 'Choose a layout.');
    // A copy, so that removals are not applied to the stored draft if a later check refuses the
    // save.
    const draft = { ...layoutOf(town, asked).draft };
    for (const slot of texts(sent.remove)) delete draft[slotNamed(slot)];
    const homepageFeature = await featureFrom(town, asked, mode, draft);
    // Somebody may have saved while the picture was converted.
    const { show } = showOn(call);
    checkLayout(town, show, sent.revision);
    // Built from the show as read after the wait, so other edits made during the conversion are
    // kept. The featured flag is true for a full feature alone; a partial one leaves it false.
    const saved = { ...show, featured: mode === 'feature', homepageFeature };
    // Keeps the remaining media as the next draft and clears requestedMode, since a saved layout
    // settles what was requested.
    change(town, show, { draft, requestedMode: undefined });
    town.shows.set(show.id, saved);
    audit(town, {
      actor: account,
      action: 'homepage.layout',
      reason: `Layout: ${mode}`,
      scene: show.sceneId,
      did: `saved the homepage layout of ${show.title}`,
      object: { id: show.id, name: show.title, href: path`#/admin/homepage-feature/${show.id}` },
    });
    return call.json(shown(town, saved));
  })
  .get('/homepage-feature-requests', (call) => {
    staff(call, 'operations_lead');
    const { town } = call.var;
    // Lists requests that still wait, leaving out those whose show is gone or merged. canApprove
    // follows the same rule as the approval below: a show without a ticket link can be declined
    // but not approved.
    const items = [...town.featureRequests].flatMap(([id, { state, mode, note, media, revision }]) => {
      const show = town.shows.get(id);
      if (state !== 'submitted' || !show || show.mergedInto) return [];
      const { title, date, url } = show;
      return { id, title, date, mode, note, revision, media: namesOf(media), canApprove: Boolean(url) };
    });
    return call.json({ items } satisfies { items: FeatureRequestReview[] });
  })
  .get('/homepage-feature-requests/:id/media/:slot', (call) => {
    const { town, show } = showOn(call);
    // Reads the material from the request itself, because it enters the layout draft on approval
    // and not before.
    const material = waitingRequest(town, show.id).media[slotNamed(call.req.param('slot'))];
    const { bytes, mime, filename } = material ?? refuse(404, 'This material was removed.');
    return call.json({ base64: Buffer.from(bytes).toString('base64'), mime, filename });
  })
  .post('/homepage-feature-requests/:id', async (call) => {
    const sent = await body(call);
    const work = showOn(call);
    const { town, account, show } = work;
    const request = waitingRequest(town, show.id);
    // This is the revision of the request, which is counted apart from that of the layout.
    checkRevision(sent.revision, request.revision, 'This request changed since you opened it.');
    const approves = oneOf(['approve', 'decline'], sent.action, 'Approve or decline this request.') === 'approve';
    if (approves && !show.url) refuse(400, 'Save a public ticket link on the show before approving a layout.');
    const state = approves ? ('approved' as const) : ('declined' as const);
    const decision = text(sent.note, 2000);
    // Approval fills the draft and notes the requested mode, but leaves the live feature alone
    // until the layout is saved. Media are merged by slot: a request with just a main video
    // replaces the main video and keeps a background that was already in the draft.
    if (approves)
      change(town, show, { requestedMode: request.mode, draft: { ...layoutOf(town, show).draft, ...request.media } });
    // The raised revision makes a page that still shows the old request fail its check. An empty
    // note leaves the decision field as it was.
    town.featureRequests.set(show.id, {
      ...request,
      state,
      revision: request.revision + 1,
      ...(decision && { decision }),
    });
    tellPeople(
      work,
      producersOf(town, show.id),
      `the homepage feature request was ${state}`,
      path`#/production/${show.id}/promo`,
    );
    audit(town, {
      actor: account,
      action: `homepage.${state}`,
      reason: decision,
      scene: show.sceneId,
      did: `${state} the feature request of ${show.title}`,
      object: { id: show.id, name: show.title, href: path`#/admin/homepage-feature/${show.id}` },
    });
    return call.json(approves ? { eventId: show.id } : {});
  });
