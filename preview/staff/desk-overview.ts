/** The dashboard of the Admin Desk, worked out from what its reader may open. */

import { path } from '../../site/kit/answers.ts';
import { clockText } from '../../site/kit/time/clock-display.ts';
import { dayLabel } from '../../site/kit/time/labels.ts';
import { sceneZone } from '../../site/kit/time/scene-clock.ts';
import type {
  CommunityTotals,
  DeskOverview,
  DeskQueue,
  Origins,
  ShowToday,
  SystemFailure,
} from '../../site/records/staff-records.ts';
import { hoursOf, startTimeOf } from '../../site/shows/shared/show-hours.ts';
import { caseWords, isOpenCase } from '../../site/staff/shared/case-vocabulary.ts';
import { type Account, isHere } from '../account/people.ts';
import { importFailures, integrationHealthOf } from '../cities/integrations/health.ts';
import { importedShowCount } from '../cities/integrations/sources.ts';
import { isShowDay } from '../operations/day/progress.ts';
import { holds, isAdministrator, opensShow, runsShow } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { isUnread, type StoredCase } from './cases.ts';
import { casesFor } from './inbox/case-views.ts';
import { isPressing, type QueueItem, queueOf } from './moderation/queue.ts';
import { reviewHref } from './moderation/reviews.ts';
import { ageOf, namedPerson, oldestFirst } from './paging.ts';
import { applicantOf, queues, queuesOf, receivedOf, reviewerOf, waitingIn } from './reviews/queues.ts';

const caseHref = ({ id }: StoredCase): string => path`#/admin/inbox/${id}`;

/**
 * Gives null both for no id and for an id that `namedPerson` finds nobody for, so in a lane either
 * case counts as unassigned.
 */
const ownerOf = (town: Town, id: string | undefined) => {
  const person = namedPerson(town, id);
  return person ? { name: person.name } : null;
};

/**
 * The form that review requests and inbox cases are both brought into, so that `lane` can sort,
 * count and age them alike.
 */
interface Waiting {
  name: string;
  type: string;
  received: string;
  owner: { name: string } | null;
}

const lane = (
  town: Town,
  waiting: Waiting[],
  about: Pick<DeskQueue, 'key' | 'title' | 'unread' | 'ageBasis' | 'next'>,
): DeskQueue => {
  // `sort` reorders the array it is given, so callers must pass one of their own; both pass a new
  // array made by `map`. An empty list leaves `oldest` undefined, which is reported as null.
  const [oldest] = waiting.sort(oldestFirst);
  // With 5 waiting and 2 of them owned, `assigned` is 2 and `unassigned` is 3, so the two add up
  // to `count`.
  const assigned = waiting.filter(({ owner }) => owner).length;
  return {
    ...about,
    count: waiting.length,
    oldest: oldest ? { ...oldest, ageSeconds: ageOf(town, oldest.received) } : null,
    assigned,
    unassigned: waiting.length - assigned,
  };
};

/**
 * Builds one lane for each review queue that `queuesOf` gives the account. The inbox lane comes
 * last and only for holders of `submissions`, but for them it is there even with nothing in it.
 */
const lanesOf = (town: Town, account: Account, open: StoredCase[]): DeskQueue[] => {
  const reviews = queuesOf(account).map((name) => {
    // The `count` of a queue definition becomes the key of the lane. The number of waiting
    // requests is counted in `lane` itself.
    const { count: key, title, href } = queues[name];
    const waiting = waitingIn(town, name, account).map((request) => ({
      name: applicantOf(town, request).name,
      type: request.pageName ?? request.label,
      received: receivedOf(town, request),
      owner: ownerOf(town, reviewerOf(town, request)?.id),
    }));
    return lane(town, waiting, { key, title, unread: 0, ageBasis: 'Submitted', next: { href, label: 'Open queue' } });
  });
  if (!holds(account, 'submissions')) return reviews;
  const waiting = open.map(({ subject, category, received, owner }) => ({
    name: subject,
    type: caseWords(category),
    received,
    owner: ownerOf(town, owner),
  }));
  // Unread depends on who reads, so two people with the same open cases can see different numbers
  // here.
  const unread = open.filter((held) => isUnread(held, account.id)).length;
  const next = { href: '#/admin/inbox', label: 'Open inbox' };
  return [...reviews, lane(town, waiting, { key: 'inbox', title: 'Inbox', unread, ageBasis: 'Received', next })];
};

/** Urgent and overdue work, oldest first. A report with a review is listed only as that review. */
const urgentWork = (town: Town, open: StoredCase[], moderation: QueueItem[]): DeskOverview['urgent'] => {
  // A follow-up set for the current day is not overdue yet, because the comparison is strict; it
  // becomes so on the next day. A case with a `moderationHref` is left out here even when it is
  // urgent.
  const cases = open.filter(
    ({ priority, nextReview, moderationHref }) =>
      !moderationHref && (priority === 'urgent' || (nextReview && nextReview < town.clock.day())),
  );
  // The check of ids keeps a queue item from standing beside an open case of the same id that this
  // reader already has.
  const reviews = moderation
    .filter((item) => isPressing(town, item) && !open.some(({ id }) => id === item.id))
    // A review is titled with the reported item; in this mixed list, the reason comes first.
    .map((item) => (item.managed ? { ...item, title: `${reasonOf(item)}: ${item.title}` } : item));
  // Both kinds get the same fields first, with `owner` still an id, so that one sort can mix them.
  // `received` must last until after the sort, as the age is worked out from it.
  return [
    ...cases.map((held) => ({ ...held, title: held.subject, href: caseHref(held), action: 'Open case' })),
    ...reviews.map((item) => ({ ...item, owner: item.ownerId, href: reviewHref(item), action: 'Open review' })),
  ]
    .sort(oldestFirst)
    .map(({ title, received, owner, href, action }) => ({
      title,
      ageSeconds: ageOf(town, received),
      owner: ownerOf(town, owner),
      href,
      action,
    }));
};

/** "Harassment report", "Staff review". */
const reasonOf = ({ category }: QueueItem): string => {
  // Raises only the first letter. Words that already end in "review" stand alone, as "Staff review
  // report" would name two things.
  const words = caseWords(category).replace(/^./, (first) => first.toUpperCase());
  return words.endsWith('review') ? words : `${words} report`;
};

/**
 * An account leaves this list as soon as it is verified or its entry is denied, and one that was
 * never mailed is not on it. The list feeds both the failure notice and the number affected in the
 * email row, so the two agree.
 */
const undelivered = (town: Town): Account[] =>
  [...town.accounts.values()].filter(
    ({ mailed, verified, entry }) => mailed?.failed && !verified && entry !== 'denied',
  );

const mailFailure = (town: Town): SystemFailure[] => {
  const accounts = undelivered(town);
  // The newest attempt among these accounts, with 0 for one without a time. If all are 0, the age
  // below is null instead of a span reaching back to 1970. For an empty list `Math.max` gives
  // minus infinity, which goes unused because the next line returns.
  const attempted = Math.max(...accounts.map(({ mailed }) => mailed?.at ?? 0));
  if (!accounts.length) return [];
  return [
    {
      id: 'mail:confirmation',
      title: 'Confirmation email came back',
      details: 'These applicants cannot be approved until they confirm another address.',
      examples: accounts
        .slice(0, 3)
        .map(({ username }) => ({ record: `@${username}`, consequence: 'waits at the email step' })),
      ageSeconds: attempted ? ageOf(town, new Date(attempted).toISOString()) : null,
      count: accounts.length,
      owner: 'Admins',
      lastComplete: lastMail(town),
      href: '#/admin/account-approvals?verification=unconfirmed',
      action: 'Open applicants',
    },
  ];
};

/**
 * A map gives its values in the order of insertion, so the last one is the latest entry. An empty
 * outbox gives null.
 */
const lastMail = (town: Town): string | null => {
  const last = [...town.mail.values()].at(-1);
  return last ? new Date(last.at).toISOString() : null;
};

/** A late show goes on after midnight, and then names the day on which it began. */
const whenToday = (town: Town, show: ShowRecord): string => {
  // The current day is taken in the zone of the show, or in `sceneZone` if it has none. A show of
  // Mar 4 at 7:10 PM reads "7:10 PM" on that day and "Mar 4, 2027, 7:10 PM" after midnight.
  // Filtering out an empty part avoids a stray comma.
  const time = clockText(startTimeOf(show));
  return show.date === town.clock.day(0, show.timeZone || sceneZone)
    ? time
    : [dayLabel(show.date), time].filter(Boolean).join(', ');
};

/** Shows without a time come last. */
const startOrLast = (show: ShowRecord): number => hoursOf(show).start ?? Number.MAX_SAFE_INTEGER;

/**
 * Lists a show if it is dated today in its own zone or if `isShowDay` still holds, which keeps a
 * late one from the day before. Being able to open the show is not enough: the account must also
 * hold at least one of the four rights for it.
 */
const showsToday = (town: Town, account: Account): ShowToday[] => {
  // Everybody with at least one permission, gathered once for all shows. If a production names no
  // lead, the first of them who runs the show and is not an administrator is given as its owner.
  const crew = [...town.accounts.values()].filter(({ permissions }) => permissions.length);
  // The sort has to come before `time` is replaced by display text, because `startOrLast` works
  // from the hours of the record itself.
  return [...town.shows.values()]
    .filter(
      (show) =>
        (show.date === town.clock.day(0, show.timeZone || sceneZone) || isShowDay(town, show)) &&
        opensShow(town, account, show) &&
        ['checkin', 'content', 'attendance_review', 'operations_lead'].some((right) => holds(account, right, show.id)),
    )
    .sort((one, other) => startOrLast(one) - startOrLast(other))
    .map((show) => ({ ...show, time: whenToday(town, show) }))
    .map(({ id, title, time, timeZone, venue, status, published }) => ({
      title,
      published,
      time,
      timeZone: timeZone || sceneZone,
      venue: venue ?? '',
      status: status ?? '',
      owner: ownerOf(
        town,
        town.productions.get(id)?.lead || crew.find((one) => !isAdministrator(one) && runsShow(town, one, id))?.id,
      ),
      href: path`#/event/${id}`,
      action: 'Open show',
    }));
};

const totalsOf = (town: Town): CommunityTotals => {
  const accounts = [...town.accounts.values()];
  // Takes one owner id for each record, so somebody with three check-ins is counted three times.
  // Three records of a test account and two of others give 3 and 2. An id without an account falls
  // under `otherOrUnknown`.
  const origins = (owners: string[]): Origins => {
    const explicitTest = owners.filter((id) => town.accounts.get(id)?.testAccount).length;
    return { explicitTest, otherOrUnknown: owners.length - explicitTest };
  };
  // The two lists come in the order of the stores, attendance first and awards second, so both
  // pairs must be kept in step.
  const [checkins = [], stickers = []] = [town.attendance, town.awards].map((store) =>
    [...store.values()].map(({ account }) => account),
  );
  const knownImported = importedShowCount(town);
  return {
    accounts: {
      total: accounts.length,
      ...origins(accounts.map(({ id }) => id)),
      activeConfirmed: accounts.filter((account) => isHere(account) && account.verified).length,
    },
    shows: { total: town.shows.size, knownImported, otherOrUnknown: town.shows.size - knownImported },
    verifiedCheckins: checkins.length,
    checkinCategories: origins(checkins),
    earnedStickers: stickers.length,
    stickerCategories: origins(stickers),
    notice: 'These count records, not people.',
  };
};

export const deskOverview = (
  town: Town,
  account: Account,
  { landing, label }: Record<'landing' | 'label', string>,
): DeskOverview => {
  const global = isAdministrator(account);
  // These cases are already limited to what the account may read, so the urgent list and the inbox
  // lane drawn from them are limited too.
  const open = casesFor(town, account).filter(isOpenCase);
  const moderation = queueOf(town, account);
  const urgent = urgentWork(town, open, moderation);
  const today = showsToday(town, account);
  const sources = global ? integrationHealthOf(town) : [];
  // A fixed row for the preview's own email. Its state does not follow failures; mail that came
  // back shows in `affected`.
  const outbox = {
    provider: 'Email',
    importsOff: false,
    state: 'connected',
    conflicts: 0,
    href: '#/integrations',
    affected: undelivered(town).length,
    impact: 'Email goes to the outbox of the preview page.',
    lastComplete: lastMail(town),
  };
  // Lists are cut but their totals are not: with 14 urgent items, 10 are sent and `urgentTotal` is
  // 14. Readers who are not administrators get empty system lists and null totals, so the shape of
  // the answer stays the same.
  return {
    landing,
    scope: { global, label },
    system: {
      items: global ? [...importFailures(town, sources), ...mailFailure(town)] : [],
      notice: global ? 'Recorded failures, then urgent and overdue cases, oldest first.' : '',
      integrations: global ? [...sources, outbox] : [],
    },
    urgent: urgent.slice(0, 10),
    urgentTotal: urgent.length,
    queues: lanesOf(town, account, open),
    today: today.slice(0, 20),
    todayTotal: today.length,
    totals: global ? totalsOf(town) : null,
    generatedAt: town.clock.stamp(),
  };
};
