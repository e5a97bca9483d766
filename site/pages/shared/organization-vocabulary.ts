/** The terms of organization pages, each list in the order in which it is offered. */
import type { ContactPurpose, PartnerType } from '../../records/organization-records.ts';

export const partnerTypes: Record<PartnerType, string> = {
  publisher: 'Publisher',
  label: 'Label',
  booking_agency: 'Booking agency',
  ticket_provider: 'Ticket provider',
  other: 'Partner',
};

export const contactPurposes: readonly ContactPurpose[] = ['booking', 'press', 'support', 'management'];
