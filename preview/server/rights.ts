/** Who may do and see what. Every route asks here. */

import { sectionAudience } from '../../site/account/shared/sharing-copy.ts';
import type { Audience, SharedSection } from '../../site/records/account-records.ts';
import type { PageAction } from '../../site/records/page-team-records.ts';
import type { Production, ShowRight, ShowRights } from '../../site/records/production-store-records.ts';
import { follows } from '../account/follow-graph.ts';
import { type Account, isHere } from '../account/people.ts';
import { reviewsInCity } from '../cities/pilots/pilots.ts';
import { type OwnWork, ownWork } from '../crew/own-work.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { type Call, keyOf, member, refuse } from './http.ts';
import type { Town } from './town.ts';

/** Whether an account was given a capability, for all shows or for this one. */
export const holds = (account: Account | undefined, capability: string, show = '*'): boolean =>
  (account?.permissions ?? []).some(
    (held) => (held.capability === 'admin' || held.capability === capability) && [show, '*'].includes(held.event_id),
  );

export const isAdministrator = (account: Account | undefined): boolean => holds(account, 'admin');

/** The signed-in administrator, or a refusal. */
export const administrator = (call: Call): Account => {
  const account = member(call);
  return isAdministrator(account) ? account : refuse(403, 'This is for full administrators.');
};

/** The signed-in member of the staff who holds one of these capabilities for all shows, or a refusal. */
export const staff = (call: Call, ...capabilities: string[]): Account => {
  const account = member(call);
  const isGranted = capabilities.some((capability) => holds(account, capability));
  return isGranted ? account : refuse(403, 'This part of the Admin Desk is not granted to your account.');
};

export const isReviewer = (account: Account | undefined): boolean =>
  ['profile_approval', 'page_approval', 'submissions'].some((capability) => holds(account, capability));

/** Whether a show was deleted. It stays for the records that name it, but nobody has a right on it. */
export const isDeleted = (town: Town, show: string): boolean => town.productions.get(show)?.state === 'removed';

/** Whether somebody is the lead of a show, or one of its co-promoters. */
const placeOn = (town: Town, account: Account | undefined, show: string) => {
  const production = account && isHere(account) ? town.productions.get(show) : undefined;
  const id = account?.id ?? '';
  return { production, leads: production?.lead === id, inTeam: Boolean(production?.team.includes(id)) };
};

/** Whether somebody runs the show in Crew HQ: its lead, its co-promoters and the operations leads. */
export const runsShow = (town: Town, account: Account | undefined, show: string): boolean => {
  const { leads, inTeam } = placeOn(town, account, show);
  return (leads || inTeam || holds(account, 'operations_lead')) && !isDeleted(town, show);
};

/** Every flag and every refusal of Crew HQ comes from here. Flags follow grants, never the state of a record. */
export const showRights = (town: Town, account: Account, show: string, work?: OwnWork[]): ShowRights => {
  const { production, leads } = placeOn(town, account, show);
  const admin = isAdministrator(account);
  const global = holds(account, 'operations_lead');
  const manage = runsShow(town, account, show);
  const within = (limit: keyof Production['limits']) => global || (manage && Boolean(production?.limits[limit]));
  const assign = within('assign') && (global || leads || Boolean(production?.assigners.includes(account.id)));
  const held = Object.keys(production?.positions ?? {}).filter((key) =>
    production?.positions[key]?.includes(account.id),
  );
  const own = manage ? [] : (work ?? ownWork(town, account.id)).filter((one) => one.show === show);
  const door = holds(account, 'checkin', show);
  const audit = holds(account, 'show_auditor', show);
  const isGivenThisShow = account.permissions.some(({ event_id }) => event_id === show);
  const decides = global || reviewsInCity(town, account.id, show);
  const flags = {
    manage,
    roster: manage,
    notion: manage,
    edit: within('editProduction'),
    review: within('review'),
    assign,
    assignShifts: assign || holds(account, 'staffing_manager') || held.includes('staffing'),
    financial: admin || leads,
    global,
    dateReview: decides,
    phaseReview: decides,
    showAdmin: global,
    canSetPriority: global,
    admin,
    manageAccess: admin,
    door,
    audit,
    doorReport: door || manage,
    day: manage || door || own.some(({ onTheDay }) => onTheDay),
    vendor: holds(account, 'vendor_coordinator') || held.includes('vendors'),
    positions: manage || held.length > 0 || isGivenThisShow,
  };
  // The right to work every door, audit or vendor row does not open a show that is still being planned.
  const isPrivate = town.productions.get(show)?.privateDraft ?? !town.shows.get(show)?.published;
  const opening = isPrivate ? [flags.positions, flags.assignShifts, decides] : Object.values(flags);
  const rights = { ...flags, view: own.length > 0 || opening.includes(true) };
  if (isDeleted(town, show)) for (const right of Object.keys(rights) as ShowRight[]) rights[right] = false;
  return rights;
};

/** Whether somebody may change a show's public listing. Its own promoters may once it is public. */
export const canEditShow = (town: Town, account: Account | undefined, show: string): boolean => {
  if (isDeleted(town, show)) return false;
  if (holds(account, 'content', show) || holds(account, 'operations_lead')) return true;
  const { production, leads, inTeam } = placeOn(town, account, show);
  return Boolean((leads || inTeam) && production?.limits.editProduction && town.shows.get(show)?.published);
};

/** Whether somebody may open the page of a show. Before it is published, only those who look after it may. */
export const opensShow = (town: Town, account: Account | undefined, show: ShowRecord): boolean =>
  !show.mergedInto &&
  !isDeleted(town, show.id) &&
  (show.published || holds(account, 'content', show.id) || runsShow(town, account, show.id));

/**
 * What an account may do on a shared page of any kind (`artist:<id>`, `promoter:<id>`…). Membership alone gives no
 * right. Administrators look after every page, but neither own it nor speak in its name. An archived page can only be
 * managed.
 */
export const pageRights = (town: Town, account: Account | undefined, page: string) => {
  const membership = account && isHere(account) ? town.memberships.get(keyOf(account.id, page)) : undefined;
  const granted = (action: PageAction): boolean => Boolean(membership?.actions.includes(action));
  const owner = granted('organization.owner');
  const keeper = owner || isAdministrator(account);
  const isActive = !town.teamRecords.get(page)?.archived;
  return {
    member: Boolean(membership),
    owner,
    edit: isActive && (keeper || granted('organization.edit')),
    publish: isActive && (owner || granted('organization.publish')),
    manage: keeper || granted('organization.manage'),
    /** Whether they answer the offers made to a band. */
    booking: isActive && Boolean(membership?.actions.some((action) => action.startsWith('organization.booking.'))),
  };
};

/** Whether a member may publish posts in their own name. */
export const mayPost = (account: Account): boolean => isHere(account) && !account.postingClosed;

/** Recognitions that come with work on shows. */
const crewRoles = [
  'crew',
  'crew_lead',
  'promoter',
  'kx_tv_crew',
  'sound_engineer',
  'volunteer',
  'show_lead',
  'flyer_artist',
  'vendor_coordinator',
];

/** Whether somebody does staff or contracted work. */
export const isCrew = (town: Town, account: Account): boolean =>
  account.permissions.length > 0 ||
  (town.profiles.get(account.id)?.roles ?? []).some((role) => crewRoles.includes(role));

export const isBlocked = (town: Town, one: string, other: string): boolean =>
  town.blocks.has(keyOf(one, other)) || town.blocks.has(keyOf(other, one));

/**
 * Whether a viewer may know that a member exists. Members with the privacy "ghost" are only known to their followers.
 */
export const mayMeet = (town: Town, viewer: Account | undefined, other: Account): boolean => {
  if (viewer?.id === other.id) return true;
  if (!isHere(other) || (viewer && isBlocked(town, viewer.id, other.id))) return false;
  return town.profiles.get(other.id)?.privacy !== 'ghost' || follows(town, viewer?.id, `profile:${other.id}`);
};

/** Whether a page can be opened at all; its sections have audiences of their own. */
export const opensPage = (town: Town, viewer: Account | undefined, owner: Account): boolean =>
  mayMeet(town, viewer, owner) &&
  (viewer?.id === owner.id ||
    town.profiles.get(owner.id)?.privacy === 'public' ||
    follows(town, viewer?.id, `profile:${owner.id}`));

/** Whether a viewer belongs to an audience that the owner chose. */
export const isAmong = (town: Town, viewer: Account | undefined, owner: string, audience: Audience): boolean =>
  viewer?.id === owner ||
  audience === 'everyone' ||
  (audience === 'followers' && follows(town, viewer?.id, `profile:${owner}`));

/** Whether a viewer sees a section of a page; the page itself may still be closed to them. */
export const seesSection = (town: Town, viewer: Account | undefined, owner: Account, section: SharedSection): boolean =>
  isAmong(town, viewer, owner.id, sectionAudience(town.profiles.get(owner.id), section));
