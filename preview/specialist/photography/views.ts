/** The answers for the pages of the photography desk. */
import type { PhotoAccessList, PhotoAssignment, PhotographyList } from '../../../site/records/photography-records.ts';
import type { Account } from '../../account/people.ts';
import { crewPeople, personName, qualifiesOf } from '../../crew/crew-members.ts';
import { payOffer } from '../../money/pay-changes/pay-offers.ts';
import { slice } from '../../posts/media-rules.ts';
import { comingFirst, type ShowAtWork, showsWith } from '../../production/productions.ts';
import { runsShow } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { matches } from '../../staff/paging.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { eventFacts, namedPerson, showNamed } from '../desk-facts.ts';
import { dated, nameOf } from '../media-fields.ts';
import { type Assignment, accessOf, photoAssignments, photoReviewers, photoRights } from './assignments.ts';
import { batchRights, batchView } from './batches.ts';
import { galleryOf } from './show-gallery.ts';

/**
 * Puts together the page of one assignment, the desk's list and the access list of a show. The
 * first two start from the same row, so that title, status, event and access agree between them.
 * What is included depends on the viewer: owning an assignment or having rights on its show
 * decides about rows, batches and history. The access list is instead one show's confirmed passes,
 * and leaves the check of the reader to its caller.
 */
export const isQualified = (town: Town, account: Account): boolean => qualifiesOf(town, account).includes('photo');

/** Anybody can send photos of a public show from its date on, unless it was called off. */
export const takesVoluntaryPhotos = (town: Town, show: ShowRecord): boolean =>
  show.published && !show.mergedInto && show.date <= town.clock.day() && !isOff(town, show.id);

const rowOf = (town: Town, assignment: Assignment) => {
  const { id, title, status, due, show, owner } = assignment;
  // The show's own status is left out, so that the only status in a row is the assignment's.
  const { status: _, ...event } = eventFacts(town, showNamed(town, show));
  return { id, title, status, due, event, owner: nameOf(town, owner), access: accessOf(town, assignment) };
};

export const assignmentView = (town: Town, viewer: Account, assignment: Assignment): PhotoAssignment => {
  const { id, show, offerType, accepted, revision, pay, file, by } = assignment;
  // The deadline is taken out of the row because this view gives it inside the terms.
  const { due, ...row } = rowOf(town, assignment);
  // Being the owner also narrows the history below: owners see the entries from their own time on
  // the assignment, not those of somebody who had it before. Other viewers get all entries.
  const own = assignment.owner === viewer.id;
  const rights = photoRights(town, viewer, show);
  // Photographers see the batches that they sent themselves; those who review or publish for the
  // show see all batches of the assignment.
  const batches = [...town.photoBatches.values()].filter(
    (batch) => batch.assignment === id && (batch.account === viewer.id || rights.review || rights.publish),
  );
  // Looks for the gallery only if a batch that this viewer can see is published. There may still
  // be none, and then the answer holds null.
  const gallery = batches.some(({ status }) => status === 'published') && galleryOf(town, show);
  return {
    ...row,
    ...rights,
    own,
    offerType,
    accepted,
    revision,
    briefRevision: file.briefRevision,
    canDeliver: own && row.access === 'confirmed',
    directPay: Boolean(payOffer(town, offerType, id)?.pay),
    // The operations desk can change the deadline and the brief too, so its values come first.
    terms: file.terms && { ...file.terms, ...pay, due, brief: town.partners.get(id)?.brief ?? file.terms.brief },
    contact: namedPerson(town, file.terms?.contactId) ?? null,
    showLead: nameOf(town, town.productions.get(show)?.lead),
    reviewLead: nameOf(town, photoReviewers(town, show, by)[0]),
    batches: batches.reverse().map((batch) => batchView(town, viewer, batch)),
    gallery: gallery ? { id: gallery.id } : null,
    history: file.history
      .filter(({ owner }) => !own || owner === viewer.id)
      .map(({ action, at, by, note }) => ({ action, at, note, person: nameOf(town, by) })),
  };
};

export const photographyList = (town: Town, viewer: Account, query: Record<string, string>): PhotographyList => {
  const { q = '', eventId, offset } = query;
  const all = photoAssignments(town);
  // Without an eventId every show matches. This narrows the rows, the access shows and the
  // voluntary batches, but not the shows offered for a new assignment or for voluntary photos.
  const isAsked = ({ show }: { show: string }) => !eventId || show === eventId;
  // Rights are checked before a row is built, and the search runs on the finished row because it
  // needs the names of show, venue and owner. The date is lifted out of the event for sorting and
  // goes back into it in the answer.
  const rows = all
    .filter((one) => isAsked(one) && (one.owner === viewer.id || runsShow(town, viewer, one.show)))
    .map((one) => rowOf(town, one))
    .filter(({ title, event, owner }) => matches(q, title, event.title, event.venue, owner?.name))
    .map((row) => ({ ...row, date: row.event.date }));
  const { items, next } = slice(comingFirst(town, rows), offset, 20);
  // Also decides about the photographers below: a viewer with no show to assign gets an empty list
  // of them.
  const shows = comingFirst(town, showsWith(town, viewer, 'assign')).filter(({ id }) => !isOff(town, id));
  const qualified = isQualified(town, viewer);
  // Batches of assignments that the viewer still owns are kept out of the voluntary list with
  // these ids.
  const ownIds = all.filter(({ owner }) => owner === viewer.id).map(({ id }) => id);
  return {
    items: items.map(({ date, event: { title, venue }, ...row }) => ({ ...row, event: { title, date, venue } })),
    next,
    qualified,
    shows: shows.map(dated),
    photographers: (shows.length ? crewPeople(town) : [])
      .filter(({ qualifies }) => qualifies.includes('photo'))
      .map(({ id, name, username }) => ({ id, name, username })),
    publicShows: [...town.shows.values()]
      .filter((show) => qualified && takesVoluntaryPhotos(town, show))
      .sort((one, other) => other.date.localeCompare(one.date))
      .map(dated),
    accessShows: comingFirst(town, showsWith(town, viewer, 'day'))
      .filter(({ id }) => isAsked({ show: id }) && all.some(({ show }) => show === id))
      .map(dated),
    // Also a photographer's batches for assignments that somebody else has taken over since.
    voluntary: [...town.photoBatches.values()]
      .filter((batch) => {
        // A viewer's own batch is listed unless its assignment is theirs now. A batch by somebody
        // else needs the review right and must belong to no assignment. So if an assignment passes
        // from one photographer to another, the first still finds the batch here, while a reviewer
        // does not.
        const { own, review } = batchRights(town, viewer, batch);
        return isAsked(batch) && (own ? !ownIds.includes(batch.assignment) : review && !batch.assignment);
      })
      .reverse()
      .map(({ id, show, version, status, account }) => {
        // A batch can outlast its show, and it is then listed under this title instead of being
        // dropped.
        const title = town.shows.get(show)?.title ?? 'Unavailable show';
        // Versions are counted for each photographer, so others also need the name.
        return {
          id,
          version,
          status,
          title: account === viewer.id ? title : `${title} · ${personName(town, account)}`,
        };
      }),
  };
};

export const accessList = ({ town, show }: ShowAtWork): PhotoAccessList => ({
  event: { title: show.title, date: show.date },
  passes: photoAssignments(town).flatMap((one) => {
    // An empty array makes flatMap skip the assignment. Access is asked for afresh on each call,
    // so a revoked pass is gone from the next list.
    if (one.show !== show.id || !one.file.terms || accessOf(town, one) !== 'confirmed') return [];
    const { shootStart: start, shootEnd: end, area, restrictions } = one.file.terms;
    return { person: namedPerson(town, one.owner) ?? null, start, end, area, restrictions };
  }),
});
