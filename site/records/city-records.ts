/** City pilots: private workspaces in which another city is prepared and run. Paths are under `/city-operations`. */
import type { OperatorFacts } from './measurement-records.ts';
import type { Day, Timestamp } from './show-records.ts';

interface Named {
  id: string;
  name: string;
}

/* ---- The setup ---- */

export type CityStepId = 'identity' | 'geography' | 'team' | 'sources' | 'policy' | 'resources' | 'readiness';

export type Persona = 'local_fan' | 'visiting_fan' | 'competing_promoter' | 'city_reviewer';

export interface CityBrand {
  title: string;
  description: string;
  accent: string;
  artMode: '' | 'text_only' | 'house_art';
  artAsset: string;
  artCredit: string;
}

/** A source has `label`, `type` and `providerId`; a public resource `title`, `credit` and `reviewBy`. */
export type CityReference = { url: string; reviewedAt: Day } & Partial<
  Record<'label' | 'type' | 'providerId' | 'title' | 'credit' | 'reviewBy', string>
>;

export interface CitySetup {
  identity: CityBrand & { name: string; slug: string };
  geography: { municipalities: string[]; areas: string[]; timeZone: string; approved: boolean };
  /** The account that holds each role; empty where nobody does. */
  team: Record<string, string>;
  sources: CityReference[];
  policy: Record<'onboarding' | 'eligibility' | 'moderation' | 'escalation' | 'departure', string> & {
    neutral: boolean;
  };
  resources: CityReference[];
  capabilities: string[];
}

export interface CitySetupStep {
  id: CityStepId;
  label: string;
  complete: boolean;
  missing: string[];
  /** The account that answers for it. */
  owner: string;
}

export interface CityRights
  extends Record<'platform' | 'onboard' | 'eligibility' | 'preview' | 'report' | 'showCreate', boolean> {
  /** The steps that the viewer may edit. */
  steps: CityStepId[];
}

export type HandoffState = 'proposed' | 'accepted' | 'confirmed' | 'closed';

export interface OperatorHandoff {
  state: HandoffState;
  incoming?: { name: string };
  plan: string;
  proposedAt: Timestamp;
  acceptedAt?: Timestamp;
}

interface CityBasics {
  id: string;
  version: number;
  notice: string;
  rights: CityRights;
  venues: Named[];
}

/** What an organizer receives: of the setup, only what the header shows. */
export interface OrganizerCity extends CityBasics {
  organizerOnly: true;
  entry: { identity: Pick<CitySetup['identity'], 'name' | 'title'>; geography: { timeZone: string } };
  shows: { id: string; title: string; date: Day }[];
}

export interface TeamCity extends CityBasics {
  organizerOnly: false;
  entry: CitySetup;
  /** `ready`: a platform administrator may activate it now. */
  checklist: { steps: CitySetupStep[]; ready: boolean };
  team: Partial<Record<string, Named>>;
  teamLabels: Record<string, string>;
  teamActions: Record<string, string[]>;
  people: (Named & { username: string })[];
  operatorAccepted: boolean;
  capabilityOptions: string[];
  commercial: { explanation: string };
  providers: Named[];
  handoff: OperatorHandoff | null;
  history: { action: string; person: string; at: Timestamp; reason: string }[];
}

/** `GET /<id>` */
export type CityPilot = TeamCity | OrganizerCity;

/** `GET /` */
export interface CityIndex {
  cities: (Named & { state: string; scope: string })[];
  platform: boolean;
  invitations: { id: string; city: string; status: InvitationStatus }[];
  handoffs: {
    items: { id: string; city: string; state: HandoffState; recordId: string }[];
    page: number;
    more: boolean;
  };
  notice: string;
  publicScene: { name: string };
  coreRelease: string;
}

/* ---- Writes ---- */

/** What any write of a city would do; each has only the fields that its change needs. */
export interface CityChangePreview {
  intent: string;
  effect: string;
  signature: string;
  teamEffects?: { label: string; before: string; after: string; actions: string[]; retained: string }[];
  target?: { name: string; username: string };
  incomingId?: string;
  incomingName?: string;
  entry?: object;
  before?: object;
  step?: CityStepId;
  plan?: string;
  independentOutgoing?: { action: string; scopeType: string; scopeId: string }[];
  /** The continuity file, whose fields are the server's. */
  data?: unknown;
}

/** `data` and `filename` come with the export alone. */
export interface CityChange {
  id: string;
  data?: unknown;
  filename?: string;
}

/* ---- Organizers ---- */

export type InvitationStatus = 'offered' | 'requested' | 'approved' | 'declined' | 'denied' | 'revoked';

export type EligibilityEffect = 'deny_new_access' | 'revoke_city_creation' | 'restore_city_creation';

export interface OrganizerInvitation {
  id: string;
  version: number;
  status: InvitationStatus;
  person?: { name: string };
}

export interface EligibilityReview {
  id: string;
  version: number;
  person?: { name: string };
  state: 'pending' | 'approved' | 'declined';
  effect: EligibilityEffect;
  policy: string;
  privateBasis?: string;
  memberMessage: string;
  canDecide: boolean;
}

/** `GET /<id>/onboarding` */
export interface OrganizerIntake {
  notice: string;
  q: string;
  totalInvites: number;
  totalReviews: number;
  page: number;
  more: boolean;
  invites: OrganizerInvitation[];
  reviews: EligibilityReview[];
}

/** `GET /invitation/<id>` */
export interface OwnInvitation extends Pick<OrganizerInvitation, 'status' | 'version'> {
  city: string;
  next: string;
  instructions: string;
  criteria: string;
}

/** `POST /invitation/<id>` */
export interface InvitationReply {
  intent: string;
  version: number;
  confirm: boolean;
  requestId: string;
}

/** `GET /review/<id>` */
export interface OwnEligibilityReview extends Pick<EligibilityReview, 'state' | 'policy'> {
  city: string;
  message: string;
  next: string;
  href: string;
}

/* ---- The other pages ---- */

/** `GET /<id>/perspective?as=` */
export interface PersonaPreview {
  persona: Persona;
  notice: string;
  /** Identifies the setup that is shown; a review sends it back. */
  basis: string;
  scope: { homeScene: string; identity: string; show: string };
  brand: CityBrand;
  events: { title: string; date: Day; time: string; timeZone: string; venue: string }[];
  resources: CityReference[];
  artists: { name: string; scopeLabel: string; otherPublicShows: { title: string; date: Day }[] }[];
  eligibility?: { criteria: string; review: string };
  reviewer?: { owner: string; escalation: string; missing: Pick<CitySetupStep, 'label' | 'missing'>[] };
}

/** `GET /<id>/report?days=` */
export interface CityReport {
  notice: string;
  window: { label: string; timeZone: string; days: number; to: Day };
  operations: Pick<OperatorFacts, 'minutes' | 'recurring' | 'canRecord' | 'notice' | 'totalRows'>;
  shows: { listed: number | null; authorizedWorkspaces: number | null };
}

/** `GET /incoming/<id>?handoff=` */
export interface IncomingHandoff {
  city: string;
  notice: string;
  /** `current`: the offer still matches the setup. */
  handoff: { plan: string; state: HandoffState; transferRoles: string[]; current: boolean };
  version: number;
}
