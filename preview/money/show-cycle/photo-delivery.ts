/**
 * Photos delivered one at a time. Each is stored as a batch with a single photo, and uses the same steps as any batch.
 */
import type { PhotoDelivery, SingleDelivery } from '../../../site/records/show-cycle-records.ts';
import { toolRoutes } from '../../cities/tool-routes.ts';
import { creditsFrom, permits } from '../../posts/media.ts';
import { mediaBytes } from '../../posts/media-files.ts';
import { type ShowAtWork, workOn } from '../../production/productions.ts';
import { read, rowsOn, type Sent } from '../../server/desk-records.ts';
import { typeOf } from '../../server/files.ts';
import { oneOf, refuse, texts } from '../../server/http.ts';
import { photoRights } from '../../specialist/photography/assignments.ts';
import { type Batch, batchRights, moveBatch } from '../../specialist/photography/batches.ts';
import { cycleShow } from './cycle-show.ts';

/**
 * A batch is listed as soon as the account holds at least one right on it, whichever that is.
 */
const visibleTo = ({ town, account, show }: ShowAtWork): Batch[] =>
  rowsOn(town.photoBatches, show.id).filter((one) => Object.values(batchRights(town, account, one)).includes(true));

/**
 * An unknown id, a batch with several photos and a batch the account may not see all end in the
 * same 404, so the answer does not tell them apart.
 */
const singleNamed = (work: ShowAtWork, id: unknown): Batch =>
  visibleTo(work).find((one) => one.single && one.id === id) ??
  refuse(404, 'This delivery is not available to your account.');

/**
 * Looks at the first photo of the batch. A hidden photo is treated like a missing one, so its
 * caption and credits are not sent either.
 */
const photoOf = ({ town }: ShowAtWork, { mediaIds: [id = ''] }: Batch) => {
  const media = town.media.get(id);
  return media?.hidden ? undefined : media;
};

/**
 * Takes two things: the photo was offered for publication, and its permissions include the event
 * gallery.
 */
const isPermitted = (work: ShowAtWork, batch: Batch): boolean =>
  batch.publicationIds.length > 0 && permits(photoOf(work, batch), 'event_gallery');

const deliveryOf = (work: ShowAtWork, batch: Batch): SingleDelivery => {
  const { id, account: owner, revision, status, review, single } = batch;
  // The defaults keep a delivery in the list when its photo is gone or hidden.
  const { credits, creatorName = 'Unavailable photo', caption = '' } = photoOf(work, batch) ?? {};
  const { band, venue, credit } = creditsFrom(work.town, credits);
  // An empty `batchId` marks a single delivery, while a photo from a larger batch carries the id
  // of that batch. A photo without a written credit is credited to its creator's name.
  return {
    id,
    owner,
    revision,
    data: {
      batchId: single ? '' : id,
      status: status === 'submitted' ? 'pending' : status.replace('_', ' '),
      review,
      usage: isPermitted(work, batch) ? 'gallery and recap' : 'internal review only',
      photo: { band, venue, caption, credit: credit || creatorName },
    },
  };
};

/** Publishes the chosen photos: all of them or none. */
const publish = (work: ShowAtWork, sent: Sent): void => {
  const { town, account, show } = work;
  if (!photoRights(town, account, show.id).publish) refuse(403, 'You cannot publish photos of this show.');
  // The set drops repeated ids, so a photo that was sent twice is moved once. One id that cannot
  // be found refuses the whole request.
  const chosen = [...new Set(texts(sent.photoIds))].map((id) => singleNamed(work, id));
  if (!chosen.length) refuse(400, 'Select the photos to publish.');
  // Goes through the whole selection before the first move. The loop below publishes photo by
  // photo, so a refusal halfway would leave the earlier ones published.
  if (chosen.some((one) => one.status !== 'approved' || !isPermitted(work, one)))
    refuse(409, 'Only an approved photo that is allowed for gallery and recap can be published.');
  for (const one of chosen) moveBatch(work, one, { action: 'publish', revision: one.revision, mediaIds: one.mediaIds });
};

/** The smaller copy, which has no data about the place and the camera. */
const sanitized = async (work: ShowAtWork, id: string) => {
  const batch = singleNamed(work, id);
  // After a withdrawal only the account that delivered the photo can still load it. Others get the
  // same 404 as for a missing photo.
  const photo = batch.status === 'withdrawn' && batch.account !== work.account.id ? undefined : photoOf(work, batch);
  const bytes =
    (photo && (await mediaBytes(work.town, photo, 'preview'))) ?? refuse(404, 'This photo is no longer available.');
  // The type is read from the bytes being sent, so it describes this copy and not the uploaded
  // file.
  return { mime: typeOf(bytes), base64: Buffer.from(bytes).toString('base64') };
};

const deliveriesOf = (work: ShowAtWork): PhotoDelivery => {
  const { review, publish } = photoRights(work.town, work.account, work.show.id);
  return { ...cycleShow(work.show), review, publish, deliveries: visibleTo(work).map((one) => deliveryOf(work, one)) };
};

export const routes = toolRoutes('/show/:id/photo-delivery', {
  open: (call) => workOn(call, 'view'),
  // The same address answers with the list, or with a single picture once `image` names a
  // delivery.
  read: (work, { image }) => (image === undefined ? deliveriesOf(work) : sanitized(work, image)),
  write(work, sent) {
    if (oneOf(['approve', 'decline', 'withdraw', 'publish'], sent.action, 'Choose an action.') === 'publish')
      return publish(work, sent);
    // The other three actions go to the shared batch steps with everything that was sent,
    // including the revision. `review` is written last, so the shortened text replaces the raw
    // one.
    moveBatch(work, singleNamed(work, sent.id), { ...sent, review: read.upTo(1000)(sent.review) });
  },
});
