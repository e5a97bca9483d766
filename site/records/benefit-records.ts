/** Benefits: what staff offer, and what members have reserved. */

export type BenefitType = 'admission' | 'voucher' | 'merch' | 'early_access' | 'ambassador_eligibility';

export type ReservationState =
  'reserved' | 'pending_approval' | 'confirmed' | 'redeemed' | 'expired' | 'cancelled' | 'returned' | 'needs_help';

/** How a benefit is delivered, as it is stored. Dates are "YYYY-MM-DD" or empty. */
export interface BenefitDelivery {
  schema: 1;
  provider: string;
  sponsor: string;
  value: string;
  exclusions: string;
  fulfillmentOwnerId: string;
  fulfillment: string;
  support: string;
  plusOne: boolean;
  plusOneRules: string;
  approval: boolean;
  holdMinutes: number;
  /** May be stored as an instant. */
  reservationDeadline: string;
  cancellationRule: 'staff_review' | 'auto_return';
  usableFrom: string;
  usableUntil: string;
}

/** The delivery as members read it. */
export interface BenefitTerms extends Partial<Omit<BenefitDelivery, 'schema' | 'fulfillmentOwnerId'>> {
  fulfillmentOwnerName?: string;
  fulfillmentOwnerUsername?: string;
}

export interface BenefitDefinition {
  name: string;
  description: string;
  type: BenefitType;
  terms: string;
  /** Reservations that one member may hold. */
  limit: number;
  allocation: number;
  /** A day of the scene, or an instant. */
  expires: string;
  eventIds: string[];
  achievementIds: string[];
  roles: string[];
  published: boolean;
  benefit: BenefitDelivery;
}

/** `GET /benefits/definitions/:id`; a new id has no definition, only the revision for its first save. */
export interface HeldDefinition {
  definition?: (Partial<Omit<BenefitDefinition, 'benefit'>> & { benefit?: Partial<BenefitDelivery> }) | null;
  revision: number;
}

export interface BenefitShow {
  id: string;
  title: string;
  date: string;
}

export interface BenefitOffer {
  id: string;
  name: string;
  description: string;
  type: BenefitType;
  /** The member can reserve it now. */
  available: boolean;
  /** Their evidence meets the requirements. */
  eligible: boolean;
  reason: string;
  remaining: number;
  allocation: number;
  limit: number;
  reservationDeadline: string;
  expires: string;
  terms: string;
  requirements: { met: boolean; label: string }[];
  events: (BenefitShow & { cancelled: boolean })[];
  details: BenefitTerms;
}

export interface ReservationStep {
  at: string;
  from?: ReservationState;
  to: ReservationState;
  actor: string;
  reason: string;
}

/** `POST /benefits/reserve`. */
export interface BenefitWish {
  rewardId: string;
  eventId: string;
  guests: number;
  requestId: string;
}

/** `POST /benefits/reservations/:id`. */
export interface ReservationAction {
  action: string;
  reason: string;
  verified: boolean;
  guests: number;
  returnToStock: boolean;
  revision: number;
  operationId: string;
}

export interface BenefitReservation {
  id: string;
  name: string;
  state: ReservationState;
  holder?: { display_name: string; username?: string };
  event?: { title: string; date: string; timeZone?: string | undefined };
  quantity: number;
  type: BenefitType;
  guests: number;
  holdUntil: string;
  reason: string;
  /** Set for an ambassador's access. */
  access?: { reservedOnSellout: boolean; guestName?: string };
  terms: BenefitTerms;
  restrictions: string;
  /** It can be used now. */
  ready: boolean;
  needsHelp: boolean;
  revision: number;
  /** For staff only. */
  history: ReservationStep[];
  canManage: boolean;
}

/** `GET /benefits`. */
export interface MemberBenefits {
  canManage: boolean;
  offers: BenefitOffer[];
  history: BenefitReservation[];
  accessPath: string;
}

/** `GET /benefits/reservations/:id/code`. */
export interface BenefitCode {
  image: string;
  message: string;
}

/** `GET /benefits/staff`. */
export interface StaffBenefits {
  canConfigure: boolean;
  configured: boolean;
  total: number;
  next: number | null;
  events: BenefitShow[];
  definitions: Pick<BenefitOffer, 'name' | 'remaining' | 'allocation' | 'details'>[];
  items: BenefitReservation[];
}

/** `GET /benefits/options`. */
export interface BenefitOptions {
  people: { id: string; display_name: string; username: string }[];
  events: BenefitShow[];
  achievements: { id: string; name: string }[];
  recognitions: string[];
}
