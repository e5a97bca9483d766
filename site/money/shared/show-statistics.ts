/** The four counts of a show with their labels, for its closeout and its archive entry. */
import type { ShowStatistics } from '../../records/closeout-records.ts';

export const statisticLabels: Record<keyof ShowStatistics, string> = {
  verifiedMembers: 'Unique verified members',
  recordedAdmissions: 'Recorded admission evidence',
  reportedPaidAdmissions: 'Staff-reported paid admissions',
  selfReports: 'Self-reported memories',
};
