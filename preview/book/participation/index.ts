/** Evidence of who was where and did what. */
import * as checkinCodes from './checkin-codes.ts';
import * as corrections from './corrections.ts';
import * as imports from './imports.ts';
import * as ledger from './ledger.ts';
import * as records from './records.ts';
import * as samples from './sample-participation.ts';

export const participationModules = [ledger, checkinCodes, imports, corrections, records, samples] as const;
