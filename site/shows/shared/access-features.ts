import type { AccessFeature } from '../../records/show-records.ts';

/** What shows can be searched for of how people get in and sit. */
export const accessFeatures: readonly AccessFeature[] = ['entranceAccess', 'restroomAccess', 'seating'];
