/**
 * The archive of past shows. An entry stores only what was approved for members. Everything else is read from the
 * public listing, so that a credit or an address that is removed there disappears here too.
 */
import { Hono } from 'hono';
import { sameValue } from '../../../site/kit/sync/merge.ts';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import type { ArchivedShow, ShowArchive, ShowArchiveEntry } from '../../../site/records/closeout-records.ts';
import { publicVenue } from '../../../site/shows/shared/public-facts.ts';
import type { Account } from '../../account/people.ts';
import { galleriesOfShow } from '../../posts/album.ts';
import { type Env, keyOf, member, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { isListed, isOpen } from '../../shows/listings.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { matches, pageFrom } from '../../staff/paging.ts';
import { bandsNamed, outcomeOf, reviewedPerformers } from './facts.ts';

/**
 * What an approval is about. The lists are copied, because an entry that shared them with the show
 * would change along with it and never look outdated. `performerIds` is null until the lineup is
 * reviewed; an empty list is a reviewed lineup in which nobody played.
 */
export const publicFactsOf = (town: Town, show: ShowRecord) => ({
  title: show.title,
  date: show.date,
  venueId: show.venueId ?? '',
  outcome: outcomeOf(town, show),
  billIds: [...show.artistIds],
  performerIds: reviewedPerformers(town, show)?.slice() ?? null,
});

/**
 * What is fixed at the approval: the texts and figures meant for members, and the facts they were
 * approved with.
 */
export interface ArchiveEntry extends Pick<ShowArchiveEntry, 'summary' | 'recap' | 'statistics'> {
  /** The facts at the time of the approval. If they change, the entry must be approved again. */
  facts: {
    title: string;
    date: string;
    venueId: string;
    outcome: ArchivedShow['outcome'];
    billIds: string[];
    performerIds: string[] | null;
  };
  /**
   * When it was approved; members see it as the date of the statistics.
   */
  at: string;
  /**
   * A withdrawn entry stays in the store, and archiveEntryOf hides it.
   */
  withdrawn: boolean;
}

/** By show. */
export const stores = () => ({ archiveEntries: new Map<string, ArchiveEntry>() });

/**
 * Worked out at each read and not stored, so an entry counts as approved again if the facts return
 * to what they were. An entry approved without a reviewed lineup has null performers; a later
 * review that finds nobody played gives an empty list, and the entry is outdated.
 */
export const isOutdated = (town: Town, show: ShowRecord, { facts }: ArchiveEntry): boolean =>
  !sameValue(facts, publicFactsOf(town, show));

/** The archive entry of a show, if members may read it now. */
export const archiveEntryOf = (town: Town, show: ShowRecord): ArchiveEntry | undefined => {
  // Asked at each read, so a show that is closed or becomes a teaser leaves the archive at once
  // while its entry stays untouched.
  const entry = town.archiveEntries.get(show.id);
  return entry && !entry.withdrawn && isOpen(show) && !show.teaser ? entry : undefined;
};

/**
 * Takes title, date and venue from the show as it is now, not from `entry.facts`. An outdated
 * entry therefore stays in the list with the present facts, marked as needing review.
 */
const itemOf = (town: Town, show: ShowRecord, entry: ArchiveEntry): ArchivedShow => {
  const { id: eventId, title, date, timeZone = sceneZone, flyer } = show;
  return {
    eventId,
    title,
    date,
    timeZone,
    venue: publicVenue(show),
    outcome: outcomeOf(town, show),
    flyer: flyer ? { src: flyer.src, alt: flyer.alt } : null,
    state: isOutdated(town, show, entry) ? 'needs_review' : 'approved',
  };
};

/**
 * Blanks for each field that goes beyond the list item. The type requires a value here for any new
 * required field of an entry, so it cannot be forgotten for entries under review.
 */
const underReview: Omit<ShowArchiveEntry, keyof ArchivedShow> = {
  notice: 'The facts of this show changed after its history was approved. It returns once K.X has reviewed it again.',
  venueId: '',
  summary: '',
  recap: '',
  statisticsAt: '',
  flyerCredit: { name: '', url: '' },
  lineupReviewed: false,
  artists: [],
  scheduledArtists: [],
  galleries: [],
  videos: [],
  statistics: [],
};

/**
 * A viewer with a recorded attendance gets the first text even if the show was cancelled.
 */
const memoryNotice = ({ outcome }: ArchivedShow, takesMemory: boolean): string => {
  if (takesMemory) return 'U were there. Your own memory of this night is yours: it stays private unless u share it.';
  return outcome === 'cancelled'
    ? 'This night never happened. Your journal keeps the ones that did.'
    : 'Were u there without a check-in? Your journal takes it as a historical memory, which is private.';
};

const entryView = (town: Town, viewer: Account, show: ShowRecord, entry: ArchiveEntry): ShowArchiveEntry => {
  const item = itemOf(town, show, entry);
  const { facts, summary, recap, statistics, at } = entry;
  // Must come before the approved texts are used. Past this line the stored facts equal the
  // present ones, so the names below can be looked up from `facts`. There, null performers mean an
  // unreviewed lineup, and an empty list a reviewed one without artists.
  if (item.state === 'needs_review') return { ...item, ...underReview };
  return {
    ...item,
    summary,
    recap,
    statistics,
    statisticsAt: at,
    notice: memoryNotice(item, town.attendance.has(keyOf(viewer.id, show.id))),
    venueId: !show.addressPrivate && town.venues.has(facts.venueId) ? facts.venueId : '',
    lineupReviewed: facts.performerIds !== null,
    artists: bandsNamed(town, facts.performerIds ?? []),
    scheduledArtists: bandsNamed(town, facts.billIds),
    flyerCredit: { name: show.flyerCredit?.name || (show.flyer?.credit ?? ''), url: show.flyerCredit?.url ?? '' },
    galleries: galleriesOfShow(town, viewer, show.id),
    videos: [...town.videos.values()].flatMap(({ id, eventId, release, publication }) =>
      eventId === show.id && release && publication?.state === 'published' ? { id, title: release.title } : [],
    ),
  };
};

export const routes = new Hono<Env>()
  .get('/workspace/closeout/archive', (call) => {
    // The list is the same for each member, as itemOf takes no viewer.
    member(call);
    const { town } = call.var;
    const q = text(call.req.query('q'), 200);
    // A date is found as it is stored and in two written forms. The venue is searched as the
    // public sees it, so the name of a hidden one finds nothing. Stored dates sort correctly as
    // text, here with the latest first.
    const found = [...town.shows.values()]
      .flatMap((show) => {
        const entry = isListed(show) && archiveEntryOf(town, show);
        return entry ? itemOf(town, show, entry) : [];
      })
      .filter(({ title, date, venue }) =>
        matches(q, title, venue, date, dayLabel(date), dayLabel(date, { as: 'Friday, March 5, 2027' })),
      )
      .sort((one, other) => other.date.localeCompare(one.date));
    // The counts cover everything found, not just this page of 20. An entry that needs review is
    // in `total` but not in `verifiedCompleted`.
    return call.json({
      ...pageFrom(call, found, 20),
      ...(q && { q }),
      total: found.length,
      notice: 'The nights this scene has had, each looked over by the people who put it on.',
      verifiedCompleted: found.filter(({ outcome, state }) => outcome === 'completed' && state === 'approved').length,
    } satisfies ShowArchive);
  })
  .get('/workspace/closeout/archive/:id', (call) => {
    const viewer = member(call);
    const { town } = call.var;
    const named = town.shows.get(call.req.param('id'));
    // An old address of a merged show leads to the show it went into, one step far. If there is no
    // such show, the named one is used.
    const show = town.shows.get(named?.mergedInto ?? '') ?? named;
    const entry = show && archiveEntryOf(town, show);
    // Unknown, closed and withdrawn all get the same answer, which does not tell them apart.
    return call.json(entry ? entryView(town, viewer, show, entry) : refuse(404, 'This show has no approved archive.'));
  });
