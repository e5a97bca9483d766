/** Moderation: the desk and the audit history for staff, and every member's own decisions. */

import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import { privatePageFailed } from '../shared/private-page.ts';
import type { AuditHistory } from './audit-history.ts';
import type { ModerationDesk } from './moderation-desk.ts';
import type { OwnDecisions } from './own-decisions.ts';

/**
 * Declaration merging adds these three names to the shared Screens interface, so `screen('audit')`
 * is typed as AuditHistory here. The imports above are type-only and vanish at build time, so
 * naming the classes does not load their modules.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    moderation: ModerationDesk;
    audit: AuditHistory;
    decisions: OwnDecisions;
  }
}

/**
 * Builds one selector list: `kinds('filters', 'audit-filters')` gives
 * `[data-md-form=filters],[data-md-form=audit-filters]`, because join() without an argument puts a
 * comma between the parts.
 */
const kinds = (...names: string[]): string => names.map((name) => `[data-md-form=${name}]`).join();
/**
 * Used twice below: once to give both filter forms their handler, and once inside :not() to leave
 * them out of the guarded forms. A filter form added here changes both places together.
 */
const filters = kinds('filters', 'audit-filters');

export const openRoom: OpenRoom = (shell) => {
  const { screen } = shell;
  return {
    name: 'moderation',
    screens: {
      // Each screen's module is imported inside its function, so opening the room does not load
      // it. The forms below reach the same screens through `ready()` and take their handler from
      // the result.
      moderation: async () => (await import('./moderation-desk.ts')).createModerationDesk(shell),
      audit: async () => (await import('./audit-history.ts')).createAuditHistory(shell),
      decisions: async () => (await import('./own-decisions.ts')).createOwnDecisions(shell),
    },
    routes: [
      route({
        path: 'admin/moderation/:case?',
        catalogue: 'none',
        screen: 'moderation',
        // A route names its screen and also draws through it, so the two names must agree. The
        // whole visit is passed on here, unlike the decisions route.
        draw: (visit) => screen('moderation').call('page', visit),
      }),
      { path: 'admin/audit', catalogue: 'none', screen: 'audit', draw: (visit) => screen('audit').call('page', visit) },
      route({
        path: 'decisions/:decision?',
        for: 'signed-in',
        catalogue: 'none',
        screen: 'decisions',
        // Only the decision's id is passed on. It is undefined at plain `decisions`, as the `?`
        // makes that part of the path optional.
        draw: ({ params }) => screen('decisions').call('page', params.decision),
        failed: privatePageFailed('Your private decisions', 'Retry decisions', '#/decisions'),
      }),
    ],
    forms: [
      deferredForm(filters, async () => (await import('../shared/desk-fields.ts')).filterForm(shell.go)),
      deferredForm(kinds('create'), async () => (await screen('moderation').ready()).create),
      deferredForm(kinds('appeal'), async () => (await screen('decisions').ready()).appeal),
      deferredForm('[data-md-export]', async () => (await screen('audit').ready()).export),
      deferredForm('[data-md-form]', async () => (await screen('moderation').ready()).change),
    ],
    listeners: [
      { on: 'click', hook: '[data-md=integrity]', run: (pressed) => screen('audit').call('integrity', pressed) },
      { on: 'click', hook: '[data-md-file]', run: (pressed) => screen('moderation').call('openFile', pressed) },
    ],
    guarded: [`[data-md-form]:not(${filters})`],
  };
};
