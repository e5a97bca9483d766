/** Everything that the page My Work needs, in one response. */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import type { MyWorkItem, MyWorkView } from '../../../site/records/my-work-records.ts';
import { isNightOver } from '../../../site/shows/shared/show-hours.ts';
import { crewRoleName } from '../../../site/staffing/shared/crew-roles.ts';
import type { Account } from '../../account/people.ts';
import { personName, qualifiesOf } from '../../crew/crew-members.ts';
import { workspaceOf } from '../../crew/workspace.ts';
import { callsOf } from '../../money/crew-calls.ts';
import { type Call, type Env, keyOf, member } from '../../server/http.ts';
import { isCrew } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { chosen, matches, pageFrom } from '../../staff/paging.ts';
import { isEligible, openingsFor, placesLeft, stands } from '../open-work/openings.ts';
import { workItemsOf } from './work-items.ts';

/**
 * The keys are also the values that the query's `filter` is checked against, so an entry here is
 * all that `myWork` needs for a new filter. Filters overlap: an item in `waiting_me` passes both
 * `current` and `waiting_me`, while one in `active` passes `current` alone.
 */
const filters: Record<string, (item: MyWorkItem) => boolean> = {
  current: ({ group }) => group !== 'history',
  waiting_me: ({ group }) => group === 'waiting_me',
  waiting_others: ({ group }) => group === 'waiting_others',
  history: ({ group }) => group === 'history',
};

/** Overdue items first, then those where somebody waits for a reply. */
const urgencyOf = ({ due, reply }: MyWorkItem, today: string): number => (due && due < today ? 0 : reply ? 1 : 2);

/** Undated work comes last. */
const whenOf = ({ due, date, event, call }: MyWorkItem): string => `${due || date || event.date || '9'} ${call ?? ''}`;

/** The roles to choose from. The others that somebody may be verified for never have shifts or tasks. */
const workRoles = [
  'show_lead',
  'promoter',
  'door',
  'stage',
  'sound',
  'photo',
  'video',
  'flyer',
  'vendor',
  'volunteer',
  'street_team',
];

/**
 * Roles found on items come first, in the order of `all`, then those the member qualifies for; the
 * set drops repeats. Counts use current items, so a role known from history alone gets 0. An item
 * with two roles counts once under each.
 */
const rolesOf = (town: Town, account: Account, current: MyWorkItem[], all: MyWorkItem[]): MyWorkView['roles'] => {
  const qualified = qualifiesOf(town, account).filter((role) => workRoles.includes(role));
  return [...new Set([...all.flatMap(({ roles }) => roles), ...qualified])].map((id) => {
    const count = current.filter(({ roles }) => roles.includes(id)).length;
    return { id, label: crewRoleName(id), count, hasActive: count > 0 };
  });
};

const openRolesFor = (town: Town, account: Account, role: string, q: string): MyWorkView['opportunities'] =>
  openingsFor(town, account)
    .filter(({ commitment }) => !role || commitment.role === role || (role === 'volunteer' && commitment.preparation))
    .filter((opening) => matches(q, opening.title, town.shows.get(opening.show)?.title))
    .sort((one, other) => one.commitment.startsAt.localeCompare(other.commitment.startsAt))
    .flatMap((opening) => {
      const own = town.applications.get(keyOf(account.id, opening.id));
      const interested = stands(own);
      // A standing application keeps its opening in this list, even when no places are left, until
      // it has a shift, which is then listed among the items. Without one, the opening needs a
      // free place and an eligible member. Dropping openings here, before `slice`, means they do
      // not use up the six rows.
      if (interested ? own?.shiftId : !placesLeft(town, opening) || !isEligible(town, account.id, opening)) return [];
      const { role, date, call } = opening.commitment;
      return { title: opening.title, role, date, call, interested, href: path`#/work/opportunities/${opening.id}` };
    })
    .slice(0, 6);

/** Whether work is still to be done. Shifts and shows may last past midnight. */
const isAhead = (town: Town, item: MyWorkItem): boolean => {
  // A band's shows are only listed until they are over.
  if (item.source === 'band') return true;
  // Items made from shifts have the key `shift:` plus the shift's id. Keys of other sources keep
  // their prefix and are not meant to match.
  const shift = town.shifts.get(item.key.replace(/^shift:/, ''));
  const show = item.source === 'show' && town.shows.get(item.eventId);
  if (shift) return shift.terms.endsAt > town.clock.stamp();
  // Dates compare as text: `2030-05-01 12:00` is greater than `2030-05-01`, so work dated today
  // still counts as ahead. Undated work starts with `9` and counts too.
  return show ? !isNightOver(show, town.clock.now()) : whenOf(item) >= town.clock.day();
};

const myWork = (call: Call): MyWorkView => {
  const { town } = call.var;
  const account = member(call);
  const all = workItemsOf(town, account).sort((one, other) => whenOf(one).localeCompare(whenOf(other)));
  const current = all.filter(({ group }) => group !== 'history');
  // Built from the unfiltered lists, so the choices and their counts stay the same whichever
  // filter, role or search is set.
  const roles = rolesOf(town, account, current, all);
  const filter = chosen(call, 'filter', Object.keys(filters));
  const role = chosen(call, 'role', ['', ...roles.map(({ id }) => id)]);
  const q = (call.req.query('q') ?? '').trim().slice(0, 120);
  const found = all.filter(
    ({ title, event, roles }) =>
      (!role || roles.includes(role)) && matches(q, title, event.title, event.venue, ...roles.map(crewRoleName)),
  );
  // `filter` makes a new array, so reversing or sorting `listed` in place leaves `found`, and the
  // sections taken from it, in date order.
  const listed = found.filter((item) => filters[filter]?.(item));
  const ahead = found.filter(({ group }) => group !== 'history');
  const today = town.clock.day();
  if (filter === 'history') listed.reverse();
  // The sort is stable, so items of equal urgency keep the date order they already have from
  // `all`.
  if (filter === 'waiting_me') listed.sort((one, other) => urgencyOf(one, today) - urgencyOf(other, today));
  const { items, page, more } = pageFrom(call, listed, 20);
  const soon = town.clock.day(7);
  // Overdue items and those due on the last day are included: on 1 May, 8 May passes and 9 May
  // does not. Without a due date, a shift that waits for this member, such as one whose report
  // needs changes, counts at once.
  const isDue = ({ group, due, reply, source }: MyWorkItem) =>
    !reply && group !== 'waiting_others' && (due ? due <= soon : group === 'waiting_me' && source === 'shift');
  // Open applications and requests are not work yet.
  const isAsked = ({ source, state }: MyWorkItem) => source === 'application' || state === 'requested';
  // Excludes what `reply` and `due` already show, so no item is in two sections. Some items are in
  // none of them, such as an open application, and appear in the paged list alone.
  const isNext = (item: MyWorkItem) => !item.reply && !isAsked(item) && !isDue(item) && isAhead(town, item);
  const { canManage = false, canStart = false } = workspaceOf(town, account);
  return {
    filter,
    role,
    q,
    page,
    items,
    roles,
    total: listed.length,
    hasMore: more,
    actor: { id: account.id, name: personName(town, account.id) },
    scope: 'Your own assignments, across all shows',
    eligible: isCrew(town, account) || openingsFor(town, account).length > 0,
    hasAssignments: all.length > 0,
    hasActive: current.length > 0,
    links: {
      availability: '#/work/availability',
      opportunities: '#/work/opportunities',
      profile: '#/work/qualifications',
    },
    management: { canManage, canStart },
    // Not affected by the chosen filter, so that this list does not change with it.
    sections: {
      reply: ahead.filter(({ reply }) => reply).slice(0, 50),
      due: ahead.filter(isDue),
      next: ahead.filter(isNext).slice(0, 5),
    },
    opportunities: openRolesFor(town, account, role, q),
    nextCall: callsOf(town, account.id)[0],
    recognitionOnly: !all.length && !account.permissions.length && !canStart && isCrew(town, account),
  };
};

export const routes = new Hono<Env>().get('/workspace/my-work', (call) => call.json(myWork(call)));
