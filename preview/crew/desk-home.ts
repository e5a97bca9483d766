/** A member's desk across all their shows: Today, the briefings of the day, and the search. */
import { Hono } from 'hono';
import { comingWeek } from '../../site/crew/shared/coming-week.ts';
import { path } from '../../site/kit/answers.ts';
import { dayLabel } from '../../site/kit/time/labels.ts';
import type {
  DeskHomeView,
  DeskItem,
  DeskSearchAnswer,
  DeskShowSummary,
  ShowBriefing,
  TodaysShows,
} from '../../site/records/desk-records.ts';
import { isNightOver, startTimeOf } from '../../site/shows/shared/show-hours.ts';
import { crewRoleName } from '../../site/staffing/shared/crew-roles.ts';
import type { Account } from '../account/people.ts';
import { doorHoursOf } from '../book/participation/checkin-codes.ts';
import { cuesNow } from '../operations/day/progress.ts';
import { matcher } from '../pages/access/listing.ts';
import { guideState } from '../production/guide/phases.ts';
import { automaticStage } from '../production/production-view.ts';
import { comingFirst, showAtWork, showsWith } from '../production/productions.ts';
import { runOfShowOf } from '../production/run-of-show/run-of-show.ts';
import { type Env, text } from '../server/http.ts';
import { holds, isAdministrator, mayMeet, runsShow, showRights } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { withoutUndefined } from '../server/without-undefined.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { isHeld, isOff, shiftsOn } from '../staffing/shifts/shifts.ts';
import { showsToCrew, uncoveredRoles } from '../staffing/shifts/views.ts';
import { crewPeople, personOf } from './crew-members.ts';
import { deskOf } from './desk-preferences.ts';
import { assetsOf, deskItems, deskSources } from './desk-work.ts';
import { crewMember, workspaceOf } from './workspace.ts';

/**
 * Also the base of the link to a show's files in the search, so the two change together.
 */
const deskHref = ({ id }: ShowRecord): string => path`#/work/show/${id}`;

/**
 * Reads the stored production and creates none, so a show without one simply has no lead.
 */
const leadOf = (town: Town, { id }: ShowRecord): string | undefined =>
  personOf(town, town.productions.get(id)?.lead)?.name;

const roleOf = (town: Town, account: Account): string => {
  const { canStart, canManage } = workspaceOf(town, account);
  // Ordered from the widest role to the narrowest, and the first that holds is shown. An
  // operations lead who can also start shows is called 'Operations Lead', not 'Promoter'.
  const roles: [unknown, string][] = [
    [isAdministrator(account), 'Admin'],
    [holds(account, 'operations_lead'), 'Operations Lead'],
    [holds(account, 'staffing_manager'), 'Staffing manager'],
    [canStart, 'Promoter'],
    [canManage, 'Show lead'],
  ];
  return roles.find(([is]) => is)?.[1] ?? 'Crew';
};

const summaryOf = (town: Town, account: Account, show: ShowRecord): DeskShowSummary => {
  const { id, title, date, venue, status } = show;
  // Can be undefined for a show nobody has worked on. Its draft state then follows from whether
  // the show is published, and its stage is the automatic one.
  const production = town.productions.get(id);
  const manage = runsShow(town, account, id);
  // Worked out only for those who run the show and only if it has a guide. Otherwise the phase
  // number is undefined and `withoutUndefined` drops the key.
  const guide = manage && town.guides.has(id) ? guideState(town, id) : undefined;
  return withoutUndefined({
    id,
    title,
    date,
    venue,
    status,
    href: deskHref(show),
    rights: { manage },
    lead: leadOf(town, show),
    privateDraft: production?.privateDraft ?? !show.published,
    stage: production?.contentStage || automaticStage(town, show),
    phaseNumber: guide?.steps.find((step) => step.id === guide.next)?.number,
  });
};

/** One row for each show of the coming week that the member staffs and that has roles left to fill. */
const gapsOf = (town: Town, account: Account): DeskItem[] =>
  showsToCrew(town, account)
    .filter((show) => !isNightOver(show, town.clock.now()) && show.date <= town.clock.day(comingWeek.days))
    .flatMap(({ id, title, date }) => {
      const roles = uncoveredRoles(town, id).map(crewRoleName);
      // A show that is fully covered gives no row.
      if (!roles.length) return [];
      return {
        title: `Crew needed: ${roles.join(', ')}`,
        event: { title },
        due: date,
        type: 'Coverage',
        reason: `${roles.length === 1 ? '1 role needs' : `${roles.length} roles need`} confirmed crew`,
        href: runsShow(town, account, id) ? path`#/operations/${id}/crew` : path`#/work/staff/staffing?show=${id}`,
      };
    });

const homeOf = (town: Town, account: Account): DeskHomeView => {
  const today = town.clock.day();
  // Every show within the member's reach. Pins and recent shows are looked up in it too, so they
  // cannot reveal one the member has no access to.
  const shows = showsWith(town, account);
  const { pins, recent, views } = deskOf(town, account.id);
  const { canStart = false, flyerAssignments = false, vendorDeskTab = false } = workspaceOf(town, account);
  // Keeps the order in which the ids are stored. An id that is not among the member's shows is
  // skipped without an error.
  const linked = (ids: string[]) =>
    ids
      .flatMap((id) => shows.find((show) => show.id === id) ?? [])
      .map((show) => ({ href: deskHref(show), title: show.title, date: show.date }));
  // Gives 1 or 0 so that the sort can subtract: an own show against another one is 0 - 1, which
  // puts the own one first. Sorting is stable, so the rest keep their order.
  const isOwn = ({ id }: ShowRecord) => Number(town.productions.get(id)?.lead === account.id);
  // `mine` is narrowed to the coming week, but work without a due day stays, and so does an offer
  // however far ahead, since it waits for an answer. `urgent` and `review` are passed on in full.
  return {
    today,
    views,
    canStart,
    flyerAssignments,
    vendorDeskTab,
    role: roleOf(town, account),
    urgent: deskItems(town, account, 'urgent'),
    mine: deskItems(town, account, 'mine').filter(
      ({ due, status }) => !due || due <= town.clock.day(comingWeek.days) || status === 'offered',
    ),
    review: deskItems(town, account, 'review'),
    gaps: gapsOf(town, account),
    pins: linked(pins),
    recent: linked(recent),
    shows: comingFirst(town, shows).map((show) => summaryOf(town, account, show)),
    assignable: showsWith(town, account, 'manage')
      .filter((show) => !isOff(town, show.id) && !isNightOver(show, town.clock.now()))
      .sort((one, other) => isOwn(other) - isOwn(one))
      .map(({ id, title, date }) => {
        // A show can be listed without either right, so the page gets both and decides what to
        // offer for it.
        const { assign, edit } = showRights(town, account, id);
        return { id, title, date, rights: { assign, edit } };
      }),
  };
};

/* ---- Today's shows ---- */

/** What is on now, or else what comes next. */
const cueOf = (town: Town, show: ShowRecord): ShowBriefing['cue'] => {
  const { running, scheduled, next } = cuesNow(town, show);
  // Index 0 is a valid row, which is why `??` is used here and not `||`: with `||` the first cue
  // would be skipped.
  const now = running ?? scheduled;
  // With neither a current nor a next cue the index is -1, which finds no row, so the briefing has
  // no cue.
  const row = runOfShowOf(town, show.id)[now ?? next ?? -1];
  // If nothing is running or scheduled and `next` is 3, row 3 is returned with `current` false.
  return row && { current: now !== null, time: row.time, activity: row.activity };
};

const briefingsOf = (town: Town, account: Account): ShowBriefing[] =>
  showsWith(town, account, 'day').flatMap((show) => {
    const { id, title, venue, date, timeZone } = show;
    // A show dated yesterday stays listed until its doors close. If they close at 04:00, it is
    // still there at 02:00 and gone at 04:00. Yesterday is reckoned in the show's own time zone.
    const overnight = date === town.clock.day(-1, timeZone) && doorHoursOf(town, show).closes > town.clock.now();
    const production = town.productions.get(id);
    // Private drafts are left out even for those who run them, and without a production an
    // unpublished show counts as a draft.
    const isPlanned = !isOff(town, id) && !(production?.privateDraft ?? !show.published);
    if (!isPlanned || !(overnight || date === town.clock.day(0, timeZone))) return [];
    // Only a shift that the member holds counts. Its call time goes before the general load-in,
    // because that is when this person has to arrive.
    const shift = shiftsOn(town, id).find((one) => one.account === account.id && isHeld(one));
    return withoutUndefined({
      id,
      title,
      venue,
      overnight,
      time: startTimeOf(show),
      arrival: shift?.terms.call || production?.loadIn,
      lead: leadOf(town, show),
      cue: cueOf(town, show),
    });
  });

/* ---- Search ---- */

const findable = (town: Town, account: Account): DeskSearchAnswer['items'] => {
  const shows = showsWith(town, account);
  const { canManage } = workspaceOf(town, account);
  // The list of crew is searched only for those who manage shows or staff them; for others it
  // stays empty.
  const people = canManage || holds(account, 'staffing_manager') ? crewPeople(town) : [];
  // The order of these groups matters: `shared` takes its turns in the order in which the kinds
  // first appear. People are filtered once more by `mayMeet`, and files come only from shows
  // within the member's reach.
  return [
    ...comingFirst(town, shows).map((show) => ({
      kind: 'show',
      title: show.title,
      href: deskHref(show),
      subtitle: [dayLabel(show.date), show.venue].filter(Boolean).join(' · '),
    })),
    ...deskSources.flatMap((source) => source.findable?.(town, account) ?? []),
    ...people
      .filter(({ id }) => mayMeet(town, account, town.accounts.get(id) as Account))
      .map(({ name, username, qualifies }) => ({
        kind: 'person',
        title: name,
        href: path`#/profile/${username}`,
        subtitle: [`@${username}`, qualifies.map(crewRoleName).join(', ')].filter(Boolean).join(' · '),
      })),
    ...shows.flatMap((show) =>
      assetsOf(showAtWork(town, account, show.id)).map(({ title, type }) => ({
        kind: 'file',
        title,
        href: `${deskHref(show)}/assets`,
        subtitle: `${type} · ${show.title}`,
      })),
    ),
  ];
};

/** Takes turns between the kinds of matches, so that a thousand tasks cannot hide a person. */
const shared = (found: DeskSearchAnswer['items'], most: number): DeskSearchAnswer['items'] =>
  [...new Set(found.map(({ kind }) => kind))]
    .flatMap((kind) => found.filter((item) => item.kind === kind).map((item, place) => ({ item, place })))
    .sort((one, other) => one.place - other.place)
    .slice(0, most)
    .map(({ item }) => item);

export const routes = new Hono<Env>()
  .get('/workspace/desk', (call) => call.json(homeOf(call.var.town, crewMember(call))))
  .get('/workspace/desk/todays-shows', (call) => {
    const { town } = call.var;
    // `date` is the town's day, while each briefing goes by the day in its show's time zone, so
    // the two can differ around midnight.
    return call.json({ date: town.clock.day(), shows: briefingsOf(town, crewMember(call)) } satisfies TodaysShows);
  })
  .get('/workspace/desk/search', (call) => {
    const account = crewMember(call);
    const q = text(call.req.query('q'), 200);
    const scope = call.req.query('kind') || 'all';
    const fits = matcher(q);
    // Without a search text nothing is collected, so an empty search finds nothing and not
    // everything. A scope of 'all' lets each kind through; another one has to equal the kind.
    const found = (q ? findable(call.var.town, account) : []).filter(
      ({ kind, title, subtitle }) => ['all', kind].includes(scope) && fits(title, subtitle),
    );
    // `shared` deals the matches out in rounds, one of each kind at a time: from three tasks and
    // one person, the first three are a task, the person and a task. `more` looks at the count
    // before the cut, so 100 matches give false and 101 give true.
    return call.json({ items: shared(found, 100), more: found.length > 100 } satisfies DeskSearchAnswer);
  });
