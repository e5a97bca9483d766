/** Batches of delivered photos. They point into their photographer's library, and are private until published. */
import { path } from '../../../site/kit/answers.ts';
import type { BatchRights, DeliveredPhoto, PhotoBatch } from '../../../site/records/photography-records.ts';
import type { Account } from '../../account/people.ts';
import { personName } from '../../crew/crew-members.ts';
import { type Acting, tellPeople } from '../../operations/desk-news.ts';
import { creditsFrom, permits } from '../../posts/media.ts';
import { changeRow, checkRow, type Sent, type ShowRow, saveRow } from '../../server/desk-records.ts';
import { ownedBy, refuse, texts } from '../../server/http.ts';
import type { ShowsMedia, Town } from '../../server/town.ts';
import { nameOf, upTo } from '../media-fields.ts';
import { type Assignment, photoHref, photoReviewers, photoRights } from './assignments.ts';
import { hangInGallery, takeFromGallery } from './show-gallery.ts';

/**
 * The fields taken from PhotoBatch are fixed at submission. Status and review are declared again
 * without readonly because later moves write them, as they do reviewer and publishedIds.
 */
export interface Batch extends ShowRow, Readonly<Omit<PhotoBatch['data'], 'status' | 'review'>> {
  account: string;
  /** Empty for voluntary photos. */
  assignment: string;
  status: PhotoBatch['data']['status'];
  /**
   * Empty until a reviewer decides, and batchView then leaves it out.
   */
  review: string;
  /**
   * Account id of whoever decided on the batch, empty until then. Publishing and withdrawing leave
   * it as it is.
   */
  reviewer: string;
  /**
   * Ids into town.media, without duplicates, from 1 to 20 of them. Showing a photo means looking
   * it up again, so a later change in the library shows here too.
   */
  mediaIds: string[];
  /** The photos that this batch has put into the show's gallery. */
  publishedIds: string[];
  /** For one photo that was delivered before there were batches. */
  single?: boolean;
}

export const stores = () => ({ photoBatches: new Map<string, Batch>() });

/**
 * The keys of this result are the names that the table of moves asks for, so a renamed right has
 * to change there as well.
 */
export const batchRights = (town: Town, account: Account, batch: Batch): BatchRights => {
  const { review, publish } = photoRights(town, account, batch.show);
  return { own: batch.account === account.id, review, publish };
};

/**
 * One right of the three is enough to open a batch.
 */
const opens = (town: Town, account: Account, batch: Batch): boolean =>
  Object.values(batchRights(town, account, batch)).includes(true);

/**
 * An unknown id and a batch that the account may not open get the same 404, so the answer does not
 * tell whether the batch exists.
 */
export const batchFor = (town: Town, account: Account, id: string): Batch => {
  const batch = town.photoBatches.get(id);
  return batch && opens(town, account, batch) ? batch : refuse(404, 'This batch is not available to your account.');
};

/**
 * A batch opens its photos to its photographer and to those with review or publish rights on the
 * show. Declined and replaced batches still count, and only withdrawal ends this. A viewer who is
 * not signed in gets nothing here.
 */
export const showsMedia: ShowsMedia = (town, viewer, id) =>
  viewer !== undefined &&
  [...town.photoBatches.values()].some(
    (batch) => batch.status !== 'withdrawn' && batch.mediaIds.includes(id) && opens(town, viewer, batch),
  );

/**
 * A batch for an assignment is shown on the assignment's own page, so only voluntary batches link
 * to a page by batch id.
 */
export const batchHref = ({ id, assignment }: Batch): string =>
  assignment ? `${photoHref(assignment)}?tab=deliverables` : path`#/work/photography/batch/${id}`;

/**
 * Keeps the first of each id in the order sent: a, b, a becomes a, b. Limits on the number of
 * photos therefore count different photos.
 */
const idsIn = (sent: unknown): string[] => [...new Set(texts(sent))];

/** The caller has checked that this photographer may deliver to this show. */
export const submitBatch = (acting: Acting, sent: Sent, to?: Assignment): Batch => {
  const { town, account, show } = acting;
  const mediaIds = idsIn(sent.mediaIds);
  const publicationIds = idsIn(sent.publicationIds);
  const note = upTo(2000)(sent.note);
  if (!mediaIds.length || mediaIds.length > 20) refuse(400, 'Select from 1 to 20 photos.');
  // An unknown id gives undefined, whose account differs from the photographer's, so it is refused
  // together with other people's photos.
  if (mediaIds.map((id) => town.media.get(id)).some((media) => media?.account !== account.id || media.hidden))
    refuse(400, 'One of these photos is hidden or no longer in your Media library.');
  // The offer for the gallery may be empty, but it has to be a part of the delivery. Each offered
  // photo also needs the permission in the library.
  if (publicationIds.some((id) => !mediaIds.includes(id) || !permits(town.media.get(id), 'event_gallery')))
    refuse(400, 'Only delivered photos with gallery permission can be offered for the gallery.');
  const assignment = to?.id ?? '';
  // Voluntary batches share the empty assignment, so they form one series for each photographer
  // and show.
  const earlier = ownedBy(town.photoBatches, account.id).filter(
    (one) => one.show === show.id && one.assignment === assignment,
  );
  // Only a batch of the same series that waits for changes can be replaced, and only once, because
  // its status is then no longer changes_requested. This comes after the photo checks, so a
  // refused delivery leaves the old batch waiting.
  if (sent.replaces) {
    const revised = earlier.find(({ id, status }) => id === sent.replaces && status === 'changes_requested');
    changeRow(revised ?? refuse(409, 'That batch no longer waits for changes.'), { status: 'replaced' });
  }
  // The version counts batches of every status: after one replaced and one withdrawn batch, the
  // next is version 3.
  const batch = saveRow(town.photoBatches, show.id, undefined, {
    account: account.id,
    assignment,
    version: earlier.length + 1,
    submittedAt: town.clock.stamp(),
    status: 'submitted',
    note,
    review: '',
    reviewer: '',
    mediaIds,
    publicationIds,
    publishedIds: [],
  });
  const news = `photos from ${personName(town, account.id)} wait for review`;
  tellPeople(acting, photoReviewers(town, show.id, to?.by), news, batchHref(batch));
  return batch;
};

/** Returns the text of the notice for the others. */
type Move = (acting: Acting, batch: Batch, sent: Sent) => string;

/**
 * Makes the move for one outcome. Of the three outcomes, only the request for changes hands upTo a
 * message as well as the limit.
 */
const decide =
  (status: Batch['status'], unexplained?: string): Move =>
  ({ account }, batch, sent) => {
    // A decision is final for its batch. After a request for changes the photographer sends a new
    // batch that replaces this one.
    if (batch.status !== 'submitted') refuse(409, 'This batch no longer waits for review.');
    changeRow(batch, { status, reviewer: account.id, review: upTo(2000, unexplained)(sent.review) });
    // This text ends up in the notice, so changes_requested reads as "changes requested".
    return status.replace('_', ' ');
  };

const publish: Move = ({ town, show }, batch, sent) => {
  const ids = idsIn(sent.mediaIds);
  // A published batch is accepted again, so that its photos can go public in several rounds.
  if (batch.status !== 'approved' && batch.status !== 'published') refuse(409, 'Only an approved batch is published.');
  if (!ids.length) refuse(400, 'Select the photos to publish.');
  if (!show.published) refuse(400, 'This show is not public yet, so it has no gallery.');
  // Permission is read from the library again, so what counts is the state at publishing, not at
  // delivery.
  if (ids.some((id) => !batch.publicationIds.includes(id) || !permits(town.media.get(id), 'event_gallery')))
    refuse(400, 'The creator does not permit one of these photos in the gallery.');
  hangInGallery(town, show, ids);
  // Adds to the earlier rounds: b and c after a and b gives a, b, c. Withdrawing needs the whole
  // list to know what to take back.
  changeRow(batch, { status: 'published', publishedIds: [...new Set([...batch.publishedIds, ...ids])] });
  return 'published';
};

const withdraw: Move = ({ town }, batch) => {
  if (batch.status === 'withdrawn') refuse(409, 'This batch is withdrawn already.');
  // Read before the row changes, because the next line empties the list.
  const { publishedIds } = batch;
  changeRow(batch, { status: 'withdrawn', publishedIds: [] });
  // By now this batch claims no photos. One that another batch has also published stays in the
  // gallery.
  takeFromGallery(town, batch.show, publishedIds);
  return 'withdrawn';
};

/**
 * Ties each action to the right that it needs. The keys are unknown because sent.action is looked
 * up before anything has checked it.
 */
const moves = new Map<unknown, [who: keyof BatchRights, Move]>([
  ['approve', ['review', decide('approved')]],
  ['changes', ['review', decide('changes_requested', 'Say which changes are needed.')]],
  ['decline', ['review', decide('declined')]],
  ['publish', ['publish', publish]],
  ['withdraw', ['own', withdraw]],
]);

/**
 * Checks run in a fixed order: known action, right to take it, current revision, and then the
 * conditions of the move itself. Nobody is told until the move has succeeded.
 */
export const moveBatch = (acting: Acting, batch: Batch, sent: Sent): void => {
  const { town, account, show } = acting;
  const [who, move] = moves.get(sent.action) ?? refuse(400, 'Choose an action.');
  if (!batchRights(town, account, batch)[who]) refuse(403, 'You cannot take this step on this batch.');
  checkRow(batch, sent);
  // The move runs while this text is built, so a refusal inside it also stops the notice. A result
  // is "photo batch 2: approved".
  const news = `photo batch ${batch.version}: ${move(acting, batch, sent)}`;
  // A withdrawal by the photographer is news for the reviewers, and the other moves are news for
  // the photographer.
  tellPeople(acting, who === 'own' ? photoReviewers(town, show.id) : [batch.account], news, batchHref(batch));
};

export const batchView = (town: Town, viewer: Account, batch: Batch): PhotoBatch => {
  const { id, revision, version, status, submittedAt, note, review } = batch;
  // After withdrawal only the photographer still gets the pictures. Others get the bare ids.
  const isClosed = status === 'withdrawn' && batch.account !== viewer.id;
  const files = batch.mediaIds.map((id): DeliveredPhoto => {
    const media = town.media.get(id);
    // A photo that cannot be shown keeps its place in the list, so the length and order match the
    // delivery.
    if (!media || media.hidden || isClosed) return { id, unavailable: true, consent: false };
    const { url, alt, caption, creatorName } = media;
    const credits = creditsFrom(town, media.credits);
    return {
      ...credits,
      id,
      alt,
      caption,
      credit: credits.credit || creatorName,
      src: url,
      preview: `${url}/preview`,
      consent: status !== 'withdrawn' && batch.publicationIds.includes(id) && permits(media, 'event_gallery'),
    };
  });
  // Taken from the current consent and not from the stored offer, so a photo whose permission has
  // ended drops out, and a withdrawn batch offers none.
  const publicationIds = files.filter(({ consent }) => consent).map(({ id }) => id);
  const data = { version, status, submittedAt, note, publicationIds, ...(review && { review }) };
  const view = { id, revision, reviewer: nameOf(town, batch.reviewer) };
  // The pages read `files` beside `data` for an assignment, and inside it for voluntary photos.
  return batch.assignment ? { ...view, files, data } : { ...view, data: { ...data, files } };
};
