/** Stored city pilots, and the rights of their teams and approved organizers. */
import type {
  CitySetup,
  EligibilityReview,
  HandoffState,
  InvitationStatus,
  Persona,
} from '../../../site/records/city-records.ts';
import { digest } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';

export interface Handoff {
  id: string;
  state: HandoffState;
  incoming: string;
  outgoing: string;
  roles: string[];
  plan: string;
  /** A digest of the setup at the time of the offer. */
  basis: string;
  proposedAt: string;
  acceptedAt?: string;
}

/** The field is not called `account`, as these records must survive the removal of the account. */
export interface Invitation {
  id: string;
  version: number;
  organizer: string;
  status: InvitationStatus;
}

export interface Eligibility extends Omit<EligibilityReview, 'person' | 'privateBasis' | 'canDecide'> {
  organizer: string;
  requester: string;
  privateBasis: string;
}

/** A city pilot. Its id is also that of its scene. Its lists are sorted from old to new. */
export interface City {
  id: string;
  version: number;
  setup: CitySetup;
  /** The member who has accepted the role of operator. */
  acceptedBy: string;
  /** The latest review of each perspective. `basis` is a digest of the setup that was reviewed. */
  reviewed: Partial<Record<Persona, { basis: string; by: string }>>;
  invitations: Invitation[];
  reviews: Eligibility[];
  handoffs: Handoff[];
  history: { action: string; by: string; at: string; reason: string }[];
}

export const stores = () => ({ cityPilots: new Map<string, City>() });

/** The roles of a city's team. Their rights only apply in that city. */
export const roles = {
  operator: {
    label: 'City operator',
    actions: [
      ...['city.edit_setup', 'city.edit_references', 'city.edit_policy', 'city.onboard_organizers'],
      ...['city.request_eligibility_review', 'city.review_perspectives', 'city.read_reports', 'city.create_shows'],
    ],
  },
  reviewer: { label: 'Show & date reviewer', actions: ['city.review_dates_and_phases', 'city.review_perspectives'] },
  onboarding: {
    label: 'Organizer onboarding',
    actions: ['city.onboard_organizers', 'city.request_eligibility_review'],
  },
  references: { label: 'Sources & resources', actions: ['city.edit_references'] },
  moderation: { label: 'Local policy triage', actions: ['city.edit_policy', 'city.request_eligibility_review'] },
  escalation: { label: 'Platform escalation contact', actions: [] },
} as const;

export type Role = keyof typeof roles;
export type CityAction = (typeof roles)[Role]['actions'][number];

export const roleKeys = Object.keys(roles) as Role[];

/** Calculates one value for each role. */
export const byRole = <Value>(of: (role: Role) => Value): Record<string, Value> =>
  Object.fromEntries(roleKeys.map((role) => [role, of(role)]));

export const rolesOf = (city: City | undefined, account: string): Role[] =>
  city ? roleKeys.filter((role) => city.setup.team[role] === account) : [];

export const grantsInCity = (city: City | undefined, account: string, action: CityAction): boolean =>
  rolesOf(city, account).some((role) => (roles[role].actions as readonly CityAction[]).includes(action));

/** Whether a member decides about a show's date requests and phases, as a reviewer of its city. */
export const reviewsInCity = (town: Town, account: string, show: string): boolean =>
  grantsInCity(town.cityPilots.get(town.shows.get(show)?.sceneId ?? ''), account, 'city.review_dates_and_phases');

export const isCityReviewer = (town: Town, account: string): boolean =>
  [...town.cityPilots.values()].some((city) => grantsInCity(city, account, 'city.review_dates_and_phases'));

export const hasInvitation = (city: City, account: string, ...statuses: InvitationStatus[]): boolean =>
  city.invitations.some(({ organizer, status }) => organizer === account && statuses.includes(status));

/** Whether somebody is on the city's team or one of its organizers. Revoked ones still need access to their shows. */
export const worksInCity = (city: City, account: string): boolean =>
  rolesOf(city, account).length > 0 || hasInvitation(city, account, 'approved', 'revoked');

export const hasCityWork = (town: Town, account: string): boolean =>
  [...town.cityPilots.values()].some((city) => worksInCity(city, account));

export const openHandoff = (city: City): Handoff | undefined =>
  city.handoffs.find(({ state }) => state === 'proposed' || state === 'accepted');

/** Whether a member has an open invitation, request or handoff. */
export const hasCityOffer = (town: Town, account: string): boolean =>
  [...town.cityPilots.values()].some(
    (city) => hasInvitation(city, account, 'offered', 'requested') || openHandoff(city)?.incoming === account,
  );

export const isActive = (town: Town, { id }: City): boolean => town.scenes.has(id);

/** The setup without team members whose account no longer exists. */
export const setupOf = (town: Town, { setup }: City): CitySetup => ({
  ...setup,
  team: byRole((role) => town.accounts.get(setup.team[role] ?? '')?.id ?? ''),
});

/** A digest that changes with every part of the setup and the team. */
export const basisOf = (town: Town, city: City): string => digest(setupOf(town, city));
