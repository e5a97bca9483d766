/** Promoters ask for a place on the home page, and send what could be shown there. */
import { Hono } from 'hono';
import type { FeatureSlot, HomepageFeatureRequest } from '../../site/records/show-answers.ts';
import { typeOf } from '../server/files.ts';
import { body, type Call, checkRevision, type Env, member, oneOf, refuse, text } from '../server/http.ts';
import { runsShow } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { memberShow } from './show-page.ts';

/**
 * A file held in memory with its content. featureRequestOf passes on the file name alone.
 */
export interface FeatureMaterial {
  filename: string;
  mime: string;
  bytes: Uint8Array;
}

/**
 * The omitted fields are not stored in this form: media holds whole files here, while placement
 * and reviewRole are added when the request is shown.
 */
export interface StoredFeatureRequest extends Omit<HomepageFeatureRequest, 'media' | 'placement' | 'reviewRole'> {
  media: Partial<Record<FeatureSlot, FeatureMaterial>>;
}

/**
 * A show has one request at a time. A new version replaces it, and earlier decisions live on in
 * previousRequests.
 */
export const stores = () => ({
  /** By show. */
  featureRequests: new Map<string, StoredFeatureRequest>(),
});

/**
 * Stands in for a show without a stored request. It is shared by all such shows, so it must never
 * be changed in place. Revision 0 makes the first stored version number 1.
 */
const notSent: StoredFeatureRequest = {
  state: 'draft',
  revision: 0,
  previousRequests: [],
  media: {},
  mode: 'feature',
  note: '',
};

/** The request as the show guide shows it. */
export const featureRequestOf = (town: Town, show: string): HomepageFeatureRequest => {
  const { media, ...request } = town.featureRequests.get(show) ?? notSent;
  const named = Object.entries(media).map(([slot, { filename }]) => [slot, { filename }]);
  // The placement comes from the show and not from the request, so it tells what is set on the
  // home page now. When it is missing or off, the field is left out.
  const placement = town.shows.get(show)?.homepageFeature?.mode;
  return {
    ...request,
    ...(placement && placement !== 'off' && { placement }),
    reviewRole: 'K.X Operations',
    media: Object.fromEntries(named),
  };
};

const mebibyte = 1_048_576;

/**
 * In mebibytes: a background may have 4 × 1,048,576 = 4,194,304 bytes, and a file of exactly that
 * size still passes.
 */
const limits: Record<FeatureSlot, number> = { main: 16, additional: 16, background: 4 };

/**
 * Checks names that come from the client, both for an upload and for the list of files to remove.
 */
export const slotNamed = (name: unknown): FeatureSlot =>
  oneOf(['main', 'additional', 'background'], name, 'Choose what this file is for.');

export const materialFrom = (slot: FeatureSlot, filename: string, base64: unknown): FeatureMaterial => {
  // Anything but a string becomes an empty buffer, which the size check below refuses together
  // with files that are too large.
  const bytes = Buffer.from(typeof base64 === 'string' ? base64 : '', 'base64');
  if (!bytes.length || bytes.length > limits[slot] * mebibyte) refuse(413, `Choose a file up to ${limits[slot]} MB.`);
  // The type is read from the bytes, so renaming a file does not get it into a slot. The
  // background takes an image, the other two an MP4 video.
  const mime = typeOf(bytes);
  const fits = slot === 'background' ? mime.startsWith('image/') : mime === 'video/mp4';
  return fits
    ? { filename, mime, bytes }
    : refuse(400, slot === 'background' ? 'Choose a JPEG, PNG, WebP or GIF image.' : 'Choose an MP4 video.');
};

/** The request of a show that the member produces. Refuses if it has changed since the form was drawn. */
const requestFor = async (call: Call) => {
  // Access is settled before the body is read. The stored request is fetched after that wait, so
  // the revision compared is the current one.
  const account = member(call);
  const { town } = call.var;
  const show = memberShow(town, account, call.req.param('id') ?? '');
  if (!runsShow(town, account, show.id)) return refuse(403, 'Only this show’s promoters can ask for a feature.');
  const sent = await body(call);
  const held = town.featureRequests.get(show.id) ?? notSent;
  checkRevision(sent.revision, held.revision, 'This request changed since you opened it.');
  // Every change is stored through this function, which raises the revision by one. After an
  // upload at revision 3 the request is at 4, and the next call must send 4.
  const keep = (request: StoredFeatureRequest): HomepageFeatureRequest => {
    town.featureRequests.set(show.id, { ...request, revision: held.revision + 1 });
    return featureRequestOf(town, show.id);
  };
  return { sent, held, keep };
};

export const routes = new Hono<Env>()
  .post('/workspace/shows/:id/feature-request/media', async (call) => {
    const { sent, held, keep } = await requestFor(call);
    // While a request waits for review its files stay fixed, so the reviewers judge what was sent.
    if (held.state === 'submitted') return refuse(409, 'Withdraw the request to change its materials.');
    const slot = slotNamed(sent.slot);
    const material = materialFrom(slot, text(sent.filename, 200) || slot, sent.base64);
    // Replaces the file of this slot and keeps the others. The state stays as it was; an upload
    // alone submits nothing.
    return call.json(keep({ ...held, media: { ...held.media, [slot]: material } }));
  })
  .post('/workspace/shows/:id/feature-request', async (call) => {
    const { sent, held, keep } = await requestFor(call);
    if (sent.action === 'withdraw') {
      if (held.state !== 'submitted') return refuse(409, 'This request is not waiting for review.');
      // Files and note are kept, so the request can be changed and sent again.
      return call.json(keep({ ...held, state: 'draft' }));
    }
    if (sent.action !== 'submit') return refuse(400, 'Send or withdraw the request.');
    if (held.state === 'submitted') return refuse(409, 'This request is waiting for review already.');
    // Works on a copy, so a refused slot name in the loop leaves the stored request whole.
    const media = { ...held.media };
    for (const slot of Array.isArray(sent.remove) ? sent.remove : []) delete media[slotNamed(slot)];
    // Takes the old decision out, so the new submission does not appear to be decided already.
    const { decision, previousRequests, ...rest } = held;
    // Only a decided request goes into the history. One declined at revision 5 is added with that
    // number and its decision, and the new one becomes revision 6. A withdrawn draft adds nothing.
    const decided = held.state === 'approved' || held.state === 'declined';
    return call.json(
      keep({
        ...rest,
        state: 'submitted',
        media,
        mode: sent.mode === 'partial' ? 'partial' : 'feature',
        note: text(sent.note, 3000),
        previousRequests: decided
          ? [...previousRequests, { revision: held.revision, decision: decision ?? '' }]
          : previousRequests,
      }),
    );
  });
