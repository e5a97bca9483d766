/** Private reports, from any page with a report button. */

import type { OpenRoom } from '../../kit/room.ts';
import type { ReportReceipt } from '../../records/case-records.ts';
import type { PrivateReports } from './private-report.ts';

/**
 * Merging this entry into the kit's `Screens` interface types `shell.screen('reports')`, so the
 * calls below are checked against `PrivateReports`.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    reports: PrivateReports;
  }
}

/**
 * The type import above is erased at build time, so the code of the reports screen loads through
 * the dynamic import alone.
 */
export const openRoom: OpenRoom = (shell) => ({
  name: 'reports',
  screens: { reports: async () => (await import('./private-report.ts')).createPrivateReports(shell) },
  forms: [
    {
      form: '#community-report-form',
      inert: true,
      onConflict: 'kept',
      listedIn: ['Your private cases', '#/cases'],
      send: (form, data, requestId) => shell.screen('reports').call('send', form, data, requestId),
      // The receipt arrives without a precise type, and the cast checks nothing at run time.
      saved: (receipt, form) => shell.screen('reports').call('received', receipt as ReportReceipt, form),
    },
  ],
  guarded: ['#community-report-form'],
});
