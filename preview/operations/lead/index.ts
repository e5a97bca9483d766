/** The Lead Desk. */
import * as attention from './attention.ts';
import * as command from './command.ts';
import * as handoffs from './handoffs.ts';
import * as leadRoutes from './lead-routes.ts';
import * as sampleLead from './sample-lead.ts';

/**
 * The module namespaces as a readonly tuple, so each keeps the exact types of its exports.
 */
export const leadModules = [command, attention, handoffs, leadRoutes, sampleLead] as const;
