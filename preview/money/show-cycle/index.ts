/*
 * Gathers the show-cycle modules into one fixed tuple, so that whoever loads them can go through
 * their differing exports together.
 */
import * as backupLead from './backup-lead.ts';
import * as photoDelivery from './photo-delivery.ts';
import * as promoLinks from './promo-links.ts';
import * as reconciliation from './reconciliation.ts';
import * as samples from './sample-cycle.ts';
import * as sellerTotals from './seller-totals.ts';

export const cycleModules = [backupLead, sellerTotals, reconciliation, promoLinks, photoDelivery, samples] as const;
