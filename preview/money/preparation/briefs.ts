/** Crew briefs. Each version has a copy of the show's details, and is out of date once these change. */
import { path } from '../../../site/kit/answers.ts';
import { briefTitles } from '../../../site/money/shared/brief-roles.ts';
import type { BriefDetails, BriefRole, BriefsView, BriefVersion } from '../../../site/records/preparation-records.ts';
import { startTimeOf } from '../../../site/shows/shared/show-hours.ts';
import { toolRoutes } from '../../cities/tool-routes.ts';
import { personName } from '../../crew/crew-members.ts';
import { venueLogistics } from '../../operations/day/venue-logistics.ts';
import { tellPeople } from '../../operations/desk-news.ts';
import { isEngaged } from '../../operations/partners.ts';
import { checkStillOn } from '../../operations/show-facts.ts';
import { noteActivity, productionOf, type ShowAtWork, workOn } from '../../production/productions.ts';
import { checkRow, read, rowsOn, type Sent } from '../../server/desk-records.ts';
import { digest, keyOf, oneOf, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { isOpen } from '../../shows/listings.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { publicTerms } from '../../staffing/shifts/private-terms.ts';
import { isCovered, isHeld, isOff, type Shift, shiftsOn } from '../../staffing/shifts/shifts.ts';
import { scheduleOf } from './schedule.ts';

/**
 * Publishing appends a version and empties `seenBy`, while acknowledging adds to `seenBy` and
 * leaves the versions alone.
 */
interface KeptBrief {
  show: string;
  /** Oldest first. Their number is the revision, so that acknowledging a brief causes no conflict for other readers. */
  versions: BriefVersion[];
  /** The accounts that have acknowledged the latest version. */
  seenBy: string[];
}

/** By show and role. */
export const stores = () => ({ crewBriefs: new Map<string, KeptBrief>() });

/** The roles of the shifts, and the kind of partner, that each brief is for. */
const audiences: Record<BriefRole, { shifts: string[]; partner?: string }> = {
  door: { shifts: ['door', 'security'] },
  sound: { shifts: ['sound', 'stage'] },
  media: { shifts: ['photo', 'video'], partner: 'photographer' },
  band: { shifts: [], partner: 'band' },
};

/**
 * The key order of `audiences` is also the order of the rows in `briefStates` and in the view.
 */
const roles = Object.keys(audiences) as BriefRole[];

/**
 * `filter` makes a new array, so the sort does not reorder the list from `shiftsOn`. `band` has no
 * shift roles and gets its readers from partners alone.
 */
const shiftsFor = (town: Town, show: string, role: BriefRole): Shift[] =>
  shiftsOn(town, show)
    .filter((shift) => (isHeld(shift) || isCovered(shift)) && audiences[role].shifts.includes(shift.terms.role))
    .sort((one, other) => one.terms.startsAt.localeCompare(other.terms.startsAt));

const recipientsOf = (town: Town, show: string, role: BriefRole): string[] => {
  const partners = rowsOn(town.partners, show).filter((one) => one.type === audiences[role].partner && isEngaged(one));
  const all = [
    ...shiftsFor(town, show, role).map(({ account = '' }) => account),
    ...partners.map(({ owner }) => owner),
  ];
  // Someone with two shifts is counted once. Ids without an account are dropped, among them the
  // empty one that stands in for a shift with no account.
  return [...new Set(all)].filter((id) => town.accounts.has(id));
};

/**
 * Used both to publish a brief and to test whether it is out of date, so it may hold only facts
 * about the show. A value that differs on each call would make every brief stale at once, and a
 * new field does so for versions stored without it.
 */
const detailsOf = (town: Town, show: ShowRecord, role: BriefRole): BriefDetails => {
  // All workers in a role read the same brief, so leave out a shift's private directions.
  const calls = shiftsFor(town, show.id, role).map(({ terms }) => ({
    role: terms.role,
    date: terms.date,
    call: terms.call,
    instructions: publicTerms(terms).briefing,
  }));
  // A capacity of 0 becomes null. Shifts with the same role, date, call and instructions give one
  // entry, which keeps the place of the first. In the schedule, an offset of 1, time 01:00 and
  // activity Load-out read "Next day · 01:00 · Load-out"; an offset of 0 adds nothing.
  return {
    date: show.date,
    time: startTimeOf(show),
    venue: show.venue ?? '',
    ...venueLogistics(town, show),
    capacity: productionOf(town, show.id).capacity || null,
    calls: [...new Map(calls.map((call) => [digest(call), call])).values()],
    schedule: scheduleOf(town, show.id).map(({ dayOffset, time, activity }) =>
      [dayOffset && 'Next day', time, activity].filter(Boolean).join(' · '),
    ),
  };
};

const stateOf = (town: Town, show: ShowRecord, role: BriefRole) => {
  const { versions = [], seenBy = [] } = town.crewBriefs.get(keyOf(show.id, role)) ?? {};
  const brief = versions.at(-1) ?? null;
  const recipients = recipientsOf(town, show.id, role);
  // Lays today's details over the stored version. Its number, note and publishing time stay as
  // they are, so only a changed detail makes the digests differ.
  const hasChanged = (latest: BriefVersion) => digest({ ...latest, ...detailsOf(town, show, role) }) !== digest(latest);
  // Without a stored brief the revision is 0, and nothing is stale or waiting. `waiting` follows
  // the present recipients: someone who joined after publishing is in it, and someone who left is
  // not.
  return {
    role,
    revision: versions.length,
    versions,
    seenBy,
    brief,
    recipients,
    stale: brief !== null && (isOff(town, show.id) || hasChanged(brief)),
    waiting: brief ? recipients.filter((id) => !seenBy.includes(id)).map((id) => personName(town, id)) : [],
  };
};

/** Roles that have a brief or somebody to read one. */
export const briefStates = (town: Town, show: ShowRecord) =>
  roles.map((role) => stateOf(town, show, role)).filter(({ brief, recipients }) => brief || recipients.length);

export const briefsHref = (show: string): string => path`#/staff-show/${show}/briefs`;

export const writeBrief = (work: ShowAtWork, sent: Sent): void => {
  const { town, account, show, rights } = work;
  const action = oneOf(['publish', 'ack'], sent.action, 'Choose an action.');
  const state = stateOf(town, show, oneOf(roles, sent.role, 'Choose a crew role.'));
  const { role, versions, seenBy, brief, stale, recipients } = state;
  // Replaces the whole record, carrying over whichever of `versions` and `seenBy` is not in
  // `changes`.
  const keep = (changes: Partial<KeptBrief>) =>
    town.crewBriefs.set(keyOf(show.id, role), { show: show.id, versions, seenBy, ...changes });
  // The two actions have separate conditions: an editor who is not a recipient cannot acknowledge,
  // and a recipient without the edit right cannot publish.
  if (action === 'ack' ? !recipients.includes(account.id) : !rights.edit)
    refuse(403, action === 'ack' ? 'This brief is not addressed to you.' : 'You cannot edit this production.');
  checkStillOn(town, show.id);
  checkRow(state, sent);
  if (action === 'ack') {
    // A stale brief cannot be acknowledged, so recipients have to wait for the next version.
    if (!brief || stale) refuse(409, 'This brief has no current version to acknowledge.');
    return void keep({ seenBy: [...new Set([...seenBy, account.id])] });
  }
  if (!recipients.length) refuse(409, 'Nobody has accepted this work yet, so there is nobody to brief.');
  // Versions count from 1 and are only appended, so with two stored the next is 3, and the number
  // equals the revision after publishing.
  const version = versions.length + 1;
  const note = read.passage(sent.note);
  const published = { ...detailsOf(town, show, role), version, note, publishedAt: town.clock.stamp() };
  // Emptying `seenBy` asks everyone again, including those who acknowledged the version before.
  keep({ versions: [...versions, published], seenBy: [] });
  noteActivity(town, show.id, account.id, `${briefTitles[role]} brief published: version ${version}`);
  tellPeople(work, recipients, `acknowledge the ${briefTitles[role]} brief, version ${version}`, briefsHref(show.id));
};

export const routes = toolRoutes('/show/:id/briefs', {
  // Opening needs only the right to view, so `read` and `writeBrief` apply the narrower rights
  // themselves.
  open: (call) => workOn(call, 'view'),
  read: ({ town, account, show, rights }): BriefsView => ({
    title: show.title,
    manage: rights.edit,
    currentTiming: isOpen(show) ? { date: show.date, time: startTimeOf(show) } : null,
    rows: roles.flatMap((key) => {
      const { role, revision, brief, stale, recipients, seenBy, waiting, versions } = stateOf(town, show, key);
      const recipient = recipients.includes(account.id);
      const seen = seenBy.includes(account.id);
      // Who is still waiting and the older versions go to editors only; for others this is `false`
      // and spreads to nothing.
      const managed = rights.edit && { recipientCount: recipients.length, waiting, versionHistory: versions };
      // Readers who neither manage the show nor receive this brief get no row for it, as `flatMap`
      // drops the empty array.
      return rights.manage || recipient ? { role, revision, brief, stale, recipient, seen, ...managed } : [];
    }),
  }),
  write: writeBrief,
});
