/**
 * Scene resources are stories with a resource block. These rules say what a published one needs, and how fresh it is.
 */
import { httpsAddress } from '../../../site/kit/outside-link.ts';
import type { StoryFields } from '../../../site/records/content-records.ts';
import type { Freshness, ResourceEntry } from '../../../site/records/scene-listing-records.ts';
import { showDisrupted } from '../../../site/shows/shared/show-order.ts';
import { isHere } from '../../account/people.ts';
import { isArchived } from '../../pages/teams.ts';
import type { Story } from '../../posts/stories.ts';
import { read } from '../../server/desk-records.ts';
import { digest, oneOf, refuse } from '../../server/http.ts';
import { holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { isListed } from '../../shows/listings.ts';
import { type Deed, type Publishing, requiredText } from '../../staff/content/shelf.ts';
import { isInPublicScene } from '../scenes.ts';

/**
 * The stored form: a story whose editorial block carries the resource. Code that has narrowed a
 * story with `isResource` may read `editorial.resource` without another check.
 */
export type Resource = Story & ResourceEntry;

export const resourceKinds: Record<string, string> = {
  guide: 'Guide',
  scene_history: 'Scene history',
  interview: 'Release / interview',
};

export const topics = 'first_show getting_there accessibility booking sound_and_gear safety history releases'.split(
  ' ',
);

/**
 * Tests the resource block alone. The compiler then takes the other `ResourceEntry` fields on
 * trust, so anything that puts a story with such a block into `town.stories` has to supply them
 * too.
 */
export const isResource = (story: Story): story is Resource => Boolean(story.editorial.resource);

/**
 * Looked up anew at each call. When the responsible editor leaves or loses the content right,
 * `freshnessOf` answers `owner_needed` without anybody touching the stored story.
 */
export const mayMaintain = (town: Town, id: string): boolean => {
  const account = town.accounts.get(id);
  return Boolean(account && isHere(account) && holds(account, 'content'));
};

/** Records that a resource may link to. Venues with a private address must not appear on a public page. */
export const linkable = {
  artist: (town: Town, id: string) => town.bands.has(id) && !isArchived(town, `artist:${id}`),
  // The strict `=== false` matters: an unknown venue, or one whose privacy was never set, yields
  // undefined and is refused. Writing `!addressPrivate` would let both through this half of the
  // test.
  venue: (town: Town, id: string) => town.venues.get(id)?.addressPrivate === false && !isArchived(town, `venue:${id}`),
  show(town: Town, id: string) {
    const show = town.shows.get(id);
    return Boolean(show && isListed(show));
  },
};

/** Whether a resource is a historical record: it has no review date, and its text stays as it was written. */
export const isArchiveRecord = ({ editorial }: ResourceEntry): boolean =>
  editorial.kind !== 'guide' && !editorial.resource.reviewBy;

/**
 * Fingerprint of the facts a resource leans on: known venue facts, and the date and disruption of
 * each linked show. Facts are sorted, so their stored order has no effect, and unknown ones are
 * left out. The confirmation day is not included, so confirming an unchanged fact again does not
 * call for a review. A show that has vanished counts as no date and no disruption, which changes
 * the result.
 */
const basisOf = (town: Town, { editorial }: ResourceEntry): string =>
  digest([
    editorial.resource.venueIds.map((id) =>
      Object.entries(town.venues.get(id)?.guide ?? {})
        .filter(([, { state }]) => state !== 'unknown')
        .map(([key, { state, detail }]) => [key, state, detail])
        .sort(),
    ),
    editorial.eventIds
      .map((id) => town.shows.get(id))
      .map((show) => [show?.date, Boolean(show && showDisrupted(show))]),
  ]);

export const freshnessOf = (town: Town, resource: Resource): Freshness => {
  // Archive records leave first, because they have no review day to compare and need no
  // responsible editor.
  if (isArchiveRecord(resource)) return 'current';
  if (!mayMaintain(town, resource.resourceOwnerId)) return 'owner_needed';
  // Days compare as year-month-day text. With a review day of 2030-05-10 the resource is still
  // current on the 10th and due from the 11th. A guide with an empty day is due at once.
  const isDue = resource.editorial.resource.reviewBy < town.clock.day();
  return isDue || resource.basis !== basisOf(town, resource) ? 'needs_review' : 'current';
};

const checkUpkeep = (town: Town, entry: ResourceEntry): void => {
  const { ownerCredit, reviewedAt, reviewBy } = entry.editorial.resource;
  requiredText(ownerCredit, 'Maintainer credit', 300);
  requiredText(read.day(reviewedAt), 'Last reviewed', 10);
  if (reviewedAt > town.clock.day()) refuse(400, 'The last review cannot be in the future.');
  // Archive records need a credit and a past or present review day, but neither an editor's
  // account nor a next review.
  if (isArchiveRecord(entry)) return;
  if (!mayMaintain(town, entry.resourceOwnerId)) refuse(400, 'Choose the responsible editor.');
  if (requiredText(read.day(reviewBy), 'Next review', 10) < town.clock.day())
    refuse(400, 'The next review date has passed. Choose an upcoming one.');
};

/**
 * Links that `before` already held are accepted even if they are no longer public; `viewOf` leaves
 * those out when it shows the page. With venues a before and a, b now, only b must pass
 * `linkable`.
 */
const checkLinks = (town: Town, { editorial }: ResourceEntry, { editorial: before }: StoryFields): void => {
  const { sources, artistIds, venueIds } = editorial.resource;
  if (!sources.length) refuse(400, 'Name at least one source.');
  if (sources.some(({ label, url }) => !label || !httpsAddress(url)))
    refuse(400, 'Source links: write each line as label | https URL.');
  // `as const` keeps each kind a literal, which is what lets `linkable[kind]` type-check below.
  const chosen = [
    ['artist', artistIds, before.resource?.artistIds],
    ['venue', venueIds, before.resource?.venueIds],
    ['show', editorial.eventIds, before.eventIds],
  ] as const;
  for (const [kind, ids, held] of chosen)
    if (ids.some((id) => !held?.includes(id) && !linkable[kind](town, id)))
      refuse(400, `A chosen ${kind} is no longer public. Remove the unavailable selection.`);
};

/**
 * Runs every check first and then returns a pair: the sentence that describes the effect, and the
 * function that writes. Nothing is stored until that function is called.
 */
export const publishResource = (town: Town, publishing: Publishing<StoryFields>): Deed => {
  const { id, before, creditConsent } = publishing;
  const entry = publishing.entry as ResourceEntry;
  const { kind, curatorCredit, criteria, resource } = entry.editorial;
  requiredText(entry.title, 'Title', 200);
  oneOf(Object.keys(resourceKinds), kind, 'Choose the format.');
  oneOf(topics, resource.topic, 'Choose the topic.');
  requiredText(entry.sceneId, 'Scene', 200);
  requiredText(entry.body, 'Guidance', 15_000);
  requiredText(entry.credit, 'Contributor credit', 300);
  requiredText(curatorCredit, 'Editorial credit', 300);
  requiredText(criteria, 'Purpose / review context', 600);
  checkUpkeep(town, entry);
  checkLinks(town, entry, before);
  if (!creditConsent) refuse(400, 'Confirm that you reviewed the facts and may publish these credits and links.');
  const readers = isInPublicScene(entry) ? 'Everybody, visitors included, can' : 'Members can';
  return [
    `${readers} read this resource with its credits and sources. The responsible editor stays private.`,
    () => {
      // Publishing again keeps the first publication time.
      const at = town.stories.get(id)?.at ?? town.clock.stamp();
      // The fingerprint is taken at the moment of writing, so later comparisons start from the
      // facts as they stood at publication.
      town.stories.set(id, { ...entry, id, at, basis: basisOf(town, entry) });
    },
  ];
};
