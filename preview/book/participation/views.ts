/** The ledger, as its members and its reviewers see it. */
import type {
  ParticipationOptions,
  ParticipationPerson,
  ParticipationRecord,
  ParticipationRow,
  PlanType,
} from '../../../site/records/participation-records.ts';
import { showDisrupted } from '../../../site/shows/shared/show-order.ts';
import { type Account, cardOf, isHere } from '../../account/people.ts';
import { type Call, member, ownedBy, refuse } from '../../server/http.ts';
import { holds, opensShow } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { soonestFirst } from '../../shows/listings.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { contributionTypes, type Evidence } from './ledger.ts';

export const reviewsAttendance = (account: Account): boolean => holds(account, 'attendance_review');

/**
 * Used by routes as both the check and the source of the acting account. The refusal stands where
 * a value is expected because it ends the call instead of returning.
 */
export const attendanceReviewer = (call: Call): Account => {
  const account = member(call);
  return reviewsAttendance(account) ? account : refuse(403, 'Attendance review access is required.');
};

/**
 * Gives undefined both for an anonymous record and for an id without an account, so each caller
 * supplies its own wording for that case.
 */
export const personOf = (town: Town, id: string | undefined): ParticipationPerson | undefined => {
  const account = town.accounts.get(id ?? '');
  return account && { id: account.id, name: cardOf(town, account).display_name, username: account.username };
};

/** The member that a form names; undefined if it names none. */
export const memberFrom = (town: Town, id: string): string | undefined => {
  // An id that is unknown, or whose account is not accepted, is refused. Treating it as undefined
  // would silently turn a mistyped member into an anonymous guest.
  const account = town.accounts.get(id);
  return id ? (account && isHere(account) ? id : refuse(400, 'Choose an accepted member.')) : undefined;
};

/** Whether somebody can have been at this show already. */
export const hasBegun = (town: Town, show: ShowRecord): boolean =>
  show.published &&
  !show.teaser &&
  !show.mergedInto &&
  !showDisrupted(show) &&
  show.date <= town.clock.day(0, show.timeZone);

/** The projects that people can have worked on besides shows: the published videos. */
export const projectsOf = (town: Town): ParticipationOptions['projects'] =>
  [...town.videos.values()].flatMap(({ id, release, publication }) =>
    release && publication?.state === 'published' ? { id, name: release.title } : [],
  );

/**
 * The rights come from the account, but the people are listed only if asStaff is set, so a caller
 * must check the right before passing true. The arrays are built anew for each call, which lets
 * the options route narrow the events without touching the town.
 */
export const optionsFor = (town: Town, account: Account, asStaff: boolean): ParticipationOptions => ({
  staff: reviewsAttendance(account),
  canImport: reviewsAttendance(account),
  types: contributionTypes,
  events: [...town.shows.values()]
    .filter((show) => hasBegun(town, show))
    .sort((one, other) => soonestFirst(other, one))
    .map(({ id, title, date, timeZone }) => ({ id, title, date, timeZone })),
  projects: projectsOf(town),
  people: (asStaff ? [...town.accounts.values()] : [])
    .filter(isHere)
    .flatMap(({ id }) => personOf(town, id) ?? [])
    .sort((one, other) => one.name.localeCompare(other.name)),
});

/**
 * Without a show the result is undefined, and spreading that into a row adds no fields.
 */
const aboutShow = (show: ShowRecord | undefined) =>
  show && { eventId: show.id, event: { title: show.title, date: show.date, timeZone: show.timeZone } };

/**
 * The current title of a listed show wins over the title stored in the record. The fixed words
 * serve records that have neither.
 */
export const titleOf = (town: Town, { show, title }: Evidence): string =>
  town.shows.get(show ?? '')?.title ?? title ?? 'Historical show';

/**
 * One row for both audiences. The unread mark is the owner's alone, so a reviewer looking at
 * somebody else's record sees false, and the person is added only for staff.
 */
export const rowOf = (town: Town, record: Evidence, viewer: Account, asStaff: boolean): ParticipationRow => {
  const { id, type, status, account, title, source } = record;
  const person = asStaff && personOf(town, account);
  return {
    id,
    type,
    status,
    unread: record.unread && account === viewer.id,
    ...aboutShow(town.shows.get(record.show ?? '')),
    ...(title && { projectTitle: title }),
    sourceLabel: source,
    ...(person && { person }),
    ...(!account && { anonymous: true }),
  };
};

/** Saves and plans. They appear only in the member's own list. */
export const planRows = (town: Town, viewer: Account): ParticipationRow[] => {
  // The type is part of the id, so a show that is both planned and saved gives two distinct rows,
  // "going-" and "saved-" followed by the show's id.
  const row = (type: PlanType, id: string, sourceLabel: string, visibility: string): ParticipationRow => {
    const show = town.shows.get(id);
    // If the viewer may no longer open the show, the row stays in the list but carries no title or
    // date.
    const shown = show && opensShow(town, viewer, show) ? show : undefined;
    return { id: `${type}-${id}`, type, status: 'active', unread: false, ...aboutShow(shown), sourceLabel, visibility };
  };
  // Plans that do not say "going" are left out. Saves are always visible to the member alone,
  // while a plan shows the audience chosen for it.
  return [
    ...ownedBy(town.plans, viewer.id).flatMap(({ show, going, audience }) =>
      going ? row('going', show, 'Your plan to go', audience) : [],
    ),
    ...ownedBy(town.saves, viewer.id).map(({ show }) => row('saved', show, 'Your saved show', 'only_you')),
  ];
};

export const recordView = (town: Town, record: Evidence, viewer: Account): ParticipationRecord => {
  // The number in inherited is how many of the first history entries a member may not see: with 2
  // of 5 entries inherited, slice leaves the last 3. Any such number also blanks the evidence.
  // Reviewers get both in full.
  const { revision, recordedAt, observedAt, datePrecision, evidence, orderState, latestChange, history } = record;
  // Also decides the form of the row, so a reviewer sees the person and every correction, while a
  // member sees only corrections of their own.
  const canReview = reviewsAttendance(viewer);
  // The link to the show is given only if this viewer may open it, a stricter test than the one
  // for the show's title and date, which come with the row.
  const show = town.shows.get(record.show ?? '');
  return {
    ...rowOf(town, record, viewer, canReview),
    revision,
    recordedAt,
    observedAt,
    datePrecision,
    evidence: canReview || !record.inherited ? evidence : '',
    recorder: personOf(town, record.by)?.name ?? 'K.X staff',
    ...(orderState && { orderState }),
    ...(show && opensShow(town, viewer, show) && { relatedShowId: show.id }),
    ...(latestChange && { latestChange }),
    corrections: [...town.participationCorrections.values()]
      .filter((correction) => correction.record === record.id && (canReview || correction.account === viewer.id))
      .map(({ id, status, reason }) => ({ id, status, reason })),
    history: canReview ? history : history.slice(record.inherited),
    canCorrect: true,
    canReview,
    canAssign: canReview && record.type === 'verified_entry',
  };
};

/** The record at a call's address, for its owner or a reviewer. */
export const recordAt = (call: Call): Evidence => {
  // A missing record and one that belongs to another member get the same 404, so the answer does
  // not reveal that an id exists. Anonymous records have no owner and open only for reviewers.
  const account = member(call);
  const record = call.var.town.participation.get(call.req.param('id') ?? '');
  return record && (record.account === account.id || reviewsAttendance(account))
    ? record
    : refuse(404, 'This participation record is not available.');
};
