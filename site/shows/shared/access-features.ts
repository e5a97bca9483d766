import type { AccessFeature } from '../../records/show-records.ts';

/** The accessibility features that shows can be filtered by. */
export const accessFeatures: readonly AccessFeature[] = ['entranceAccess', 'restroomAccess', 'seating'];
