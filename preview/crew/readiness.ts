/** How ready a show is, and what is left to do after it. All of it is worked out from the show's records. */

import { path } from '../../site/kit/answers.ts';
import { assignmentPath } from '../../site/production/shared/work-task.ts';
import type { DeskShowView, ReadinessItem, ShowCloseout } from '../../site/records/desk-records.ts';
import { isNightOver } from '../../site/shows/shared/show-hours.ts';
import { checksOf } from '../booking/show-checks.ts';
import { isClosedOut } from '../money/closeouts.ts';
import { isCompleted } from '../money/completion.ts';
import { deskCloseoutOf } from '../operations/desk/closeout.ts';
import { deskHref } from '../operations/desk-news.ts';
import { preparationDue } from '../production/guide/deadlines.ts';
import { guidedShow, guideOf, keptPhase } from '../production/guide/guides.ts';
import { listingEligible } from '../production/guide/phase-values.ts';
import { reviewTeam } from '../production/guide/phases.ts';
import type { ShowAtWork } from '../production/productions.ts';
import { runOfShowOf } from '../production/run-of-show/run-of-show.ts';
import { hasArtwork } from '../production/tasks/prerequisites.ts';
import type { Town } from '../server/town.ts';
import { isOpen } from '../shows/listings.ts';
import { uncoveredRoles } from '../staffing/shifts/views.ts';
import { personOf } from './crew-members.ts';
import { readinessOwnerOf } from './readiness-owners.ts';

/** An owner and a deadline that somebody has set replace the usual ones. */
export const withOwner = (town: Town, show: string, item: ReadinessItem): ReadinessItem => {
  // The record replaces owner and deadline together, not one by one.
  const set = readinessOwnerOf(town, show, item.key);
  if (!set) return item;
  // The usual deadline and name are taken out first so that they cannot show through. If a record
  // has an empty `due`, the item ends up with no deadline at all, and if its owner is not found,
  // the item has an empty owner and no name.
  const { due, ownerName, ...rest } = item;
  const person = personOf(town, set.owner);
  return {
    ...rest,
    owner: person?.id ?? '',
    ...(person && { ownerName: person.name }),
    ...(set.due && { due: set.due }),
  };
};

/** The page to ask for the date or, once it is asked for, to decide about it. `false` for people who can only wait. */
const dateStep = ({ show, production, rights }: ShowAtWork): string | false => {
  // Once the date is asked for, only those who may review dates have something to do, so all
  // others get `false` and the item carries no link.
  if (production.dateRequest.status === 'requested')
    return rights.dateReview && path`#/production/${show.id}/proposal/focus-date`;
  // A private draft asks for its date on the booking sheet, any other show on its proposal page.
  return production.privateDraft ? path`#/work/show/${show.id}/sheet/booking` : path`#/production/${show.id}/proposal`;
};

/** These items are left out once the night is over: nobody can prepare its doors any more. */
const beforeDoors = ['crew', 'schedule', 'door'];

/** Each item links to the page where it is done, or to the step that must come first. */
export const readinessOf = (work: ShowAtWork): ReadinessItem[] => {
  const { town, show, production, rights } = work;
  const { id, date } = show;
  const { dateRequest } = production;
  const lead = personOf(town, production.lead)?.name ?? 'Show lead';
  const isStaffs = dateRequest.status === 'requested';
  const guided = guidedShow(town, id);
  // While the guide does not yet allow a listing, this item leads to the date step instead. If
  // that gives `false`, the listing has no link either.
  const listingStep = listingEligible(guided) ? path`#/work/show/${id}/sheet/artwork` : dateStep(work);
  // Looks for a check-in permission that names this very show. One for all shows, with `*` as its
  // event, does not count as door access here.
  const hasDoor = [...town.accounts.values()].some(({ permissions }) =>
    permissions.some(({ capability, event_id }) => capability === 'checkin' && event_id === id),
  );
  // biome-ignore format: a table
  const items: [key: string, label: string, done: unknown, href: string | false, daysBefore: number][] = [
    ['date', 'Get the date and venue approved', dateRequest.status === 'approved', dateStep(work), 56],
    ['lineup', 'Confirm the lineup', checksOf(town, show).lineup === 'confirmed', path`#/operations/${id}/booking/focus-lineup`, 42],
    ['artwork', 'Approve a flyer', hasArtwork(town, show), path`#/operations/${id}/flyers`, 35],
    ['listing', 'Publish the listing', isOpen(show), listingStep, 28],
    ['crew', 'Confirm crew coverage', !uncoveredRoles(town, id).length, path`#/operations/${id}/crew`, 7],
    ['schedule', 'Write the Run of Show', runOfShowOf(town, id).length, path`#/operations/${id}/schedule`, 7],
    ['door', 'Give somebody door access', hasDoor, rights.assign && path`#/work/positions/${id}`, 1],
  ];
  const isOver = isNightOver(show, town.clock.now());
  // After the night, the seven items shrink to four: date, lineup, artwork and listing.
  const current = isOver ? items.filter(([key]) => !beforeDoors.includes(key)) : items;
  // `done` may be a boolean or a count, so an empty Run of Show with length 0 becomes `false`. The
  // deadline is worked out from the days in the last column, and only if the show has a date.
  // While a date request is pending, its item names the review team and has no owner id.
  // `withOwner` comes last, so an owner that somebody has set wins over both the lead and the
  // review team.
  return current.map(([key, label, done, href, daysBefore]) =>
    withOwner(town, id, {
      key,
      label,
      done: Boolean(done),
      ...(!(key === 'date' && isStaffs) && { owner: production.lead }),
      ownerName: key === 'date' && isStaffs ? reviewTeam : lead,
      ...(href && { href }),
      ...(date && { due: preparationDue(guided, daysBefore) }),
    }),
  );
};

/**
 * The keys must match those in `readinessOf`. The last milestone shares `beforeDoors` with it, so
 * the items that go after the night are exactly those of this milestone.
 */
const milestones: [label: string, keys: string[]][] = [
  ['Booked', ['date', 'lineup']],
  ['Announced', ['artwork', 'listing']],
  ['Ready for doors', beforeDoors],
];

/**
 * A milestone is done when all of its items are: with the lineup confirmed but the date still
 * open, "Booked" is not. One without any items is dropped first, because `every` would otherwise
 * report it as done. That is what happens to "Ready for doors" once the night is over.
 */
export const milestonesOf = (ready: ReadinessItem[]): DeskShowView['milestones'] =>
  milestones
    .filter(([, keys]) => ready.some(({ key }) => keys.includes(key)))
    .map(([label, keys]) => ({ label, done: ready.every(({ key, done }) => done || !keys.includes(key)) }));

/** Sums up the closeout of the operations desk, from the day of the show or its cancellation on. */
export const closeoutOf = (work: ShowAtWork): ShowCloseout | undefined => {
  const { town, show, production } = work;
  const { id, date } = show;
  const isCalledOff = show.status === 'cancelled';
  // A cancelled show always has a closeout. Any other needs a date that is not in the future,
  // counted in the show's own time zone, and must not be a private draft. A show dated today
  // already passes.
  if (!isCalledOff && (!date || date > town.clock.day(0, show.timeZone) || production.privateDraft)) return undefined;
  const { item: audit, sales, actions } = deskCloseoutOf(work);
  // Without a closeout item both count as waiting, so the check on media and credits stays open
  // until somebody has dealt with them.
  const { media = 'waiting', credits = 'waiting' } = audit?.data ?? {};
  // A section is clear when none of the open actions belongs to it, so one that never had any is
  // clear from the start.
  const isClear = (tab: string) => !actions.open.some(({ section }) => section === tab);
  // The owner is either an account id or one of two fixed labels. The labels are shown as they
  // are; an id that leads to nobody becomes "Former member".
  const ownerOf = (owner: string) =>
    personOf(town, owner)?.name ?? (/^(Show lead|Administrator)$/.test(owner) ? owner : 'Former member');
  // Kept apart from the table because it is the only check that a cancelled show has: there was no
  // night to verify, but expenses may remain.
  const paid = { label: 'Expenses paid or voided', href: deskHref(id, 'budget'), done: isClear('budget') };
  // biome-ignore format: a table
  const afterTheNight = [
    { label: 'Show verified complete', href: path`#/work/show/${id}/overview/occurrence`, done: isCompleted(show) },
    { label: 'Crew shifts and coverage finished', href: deskHref(id, 'crew'), done: isClear('crew') },
    { label: 'Ticket totals reconciled', href: deskHref(id, 'closeout'), done: Boolean(sales) },
    paid,
    { label: 'Media and credits verified', href: deskHref(id, 'closeout'), done: ![media, credits].includes('waiting') },
    { label: 'Recap submitted', href: path`#/production/${id}/postshow`, done: keptPhase(guideOf(town, id), 'postshow').submissions.length > 0 },
  ];
  // Without a closeout item, an archived production counts as closed. The next steps are the open
  // actions, followed by the follow-ups that are still open. An action that belongs to a task
  // links to the task, any other to its section of the desk.
  return {
    closed: audit ? isClosedOut(town, id) : production.state === 'archived',
    checks: isCalledOff ? [paid] : afterTheNight,
    next: [
      ...actions.open.map(({ label, section, taskId, owner }) => ({
        title: label,
        href: taskId ? assignmentPath(taskId) : deskHref(id, section),
        owner: ownerOf(owner),
      })),
      ...actions.followups
        .filter(({ data }) => data.status === 'open')
        .map(({ data }) => ({ title: data.title, href: deskHref(id, 'closeout'), owner: ownerOf(data.owner) })),
    ],
  };
};
