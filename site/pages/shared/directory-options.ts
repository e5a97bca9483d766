/**
 * The terms of the directory, of work listings and of work inquiries. Every table is in the order in which it is shown.
 */
import type { InquiryStatus } from '../../records/directory-records.ts';

/**
 * String keys like these keep the order in which they are written, so moving a line here moves the
 * entry on the page.
 */
export const directoryTabs = {
  artist: 'Bands / artists',
  venue: 'Venues',
  promoter: 'Promoters',
  people: 'People / creators',
  services: 'Services / vendors',
};

/**
 * The keys are what `capabilitiesOf` compares, and the texts are only for display. A text can
 * change freely, while a changed key must also change in `serviceCapabilities`.
 */
export const serviceRoles = {
  musician: 'Musician / band member',
  scene_collaborator: 'Scene collaborator',
  photographer: 'Photographer',
  videographer: 'Videographer',
  flyer_artist: 'Flyer artist / designer',
  sound_engineer: 'Sound engineer',
  lighting_engineer: 'Lighting engineer',
  recording_studio: 'Recording / production',
  vendor: 'Vendor',
  printing: 'Printing / fabrication',
  other_service: 'Other scene service',
};

/**
 * The type demands an entry for every role, so a new role without capabilities does not compile.
 * Roles may share a capability: 'mixing' stands under both `sound_engineer` and
 * `recording_studio`, and `capabilitiesOf` for these two gives seven entries, not eight. They
 * follow the order of this table, not that of the argument, and an unknown role adds nothing.
 */
export const serviceCapabilities: Record<keyof typeof serviceRoles, readonly string[]> = {
  musician: ['guitar', 'bass', 'drums', 'vocals', 'keys', 'other instrument'],
  scene_collaborator: ['creative collaboration', 'gear sharing', 'show swaps'],
  photographer: ['live music', 'portraits', 'tour coverage', 'flash photography'],
  videographer: ['live video', 'multi-camera', 'editing', 'music videos'],
  flyer_artist: ['digital flyers', 'print artwork', 'illustration', 'animation'],
  sound_engineer: ['front of house', 'monitors', 'mixing', 'system setup'],
  lighting_engineer: ['live lighting', 'programming', 'lighting design'],
  recording_studio: ['recording', 'mixing', 'mastering', 'rehearsal'],
  vendor: ['merch', 'art', 'zines', 'food', 'jewelry'],
  printing: ['flyer printing', 'screen printing', 'embroidery', 'fabrication'],
  other_service: ['stage support', 'equipment hire', 'transport', 'other service'],
};

/** The capabilities of some roles, or of all; each once. */
export const capabilitiesOf = (roles: readonly string[] = Object.keys(serviceRoles)): string[] => [
  ...new Set(Object.entries(serviceCapabilities).flatMap(([role, offered]) => (roles.includes(role) ? offered : []))),
];

/**
 * `unavailable` has the same text as `closed` in `contactChoices`, so code must tell them apart by
 * key and table, not by label.
 */
export const workAvailability = {
  unknown: 'Not stated',
  paid: 'Looking for paid work',
  collaboration: 'Open to collaboration',
  both: 'Paid work & collaboration',
  unavailable: 'Not accepting inquiries',
};

export const contactChoices = {
  closed: 'Not accepting inquiries',
  in_app: 'Private request in K.X',
  links_only: 'Use my public work links',
};

/**
 * These keys are not those of `workAvailability`: paid work is `paid_work` here and `paid` there.
 */
export const inquiryPurposes = {
  paid_work: 'Paid work',
  collaboration: 'Collaboration',
  press: 'Press / project discussion',
};

/**
 * Typed by `InquiryStatus`, so a status added to the records must get a label here before the code
 * compiles.
 */
export const inquiryStatuses: Record<InquiryStatus, string> = {
  new: 'New request',
  details_requested: 'Details requested',
  discussion_accepted: 'Discussion accepted',
  declined: 'Declined',
  withdrawn: 'Withdrawn',
  blocked: 'Contact stopped',
};

/** Who can offer work. Bands and venues are contacted through their own pages. */
export const workKinds = ['person', 'vendor', 'media_team', 'service', 'promoter', 'partner'] as const;
