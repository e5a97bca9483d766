/** Evidence of who was where and did what. */
import * as checkinCodes from './checkin-codes.ts';
import * as ledger from './ledger.ts';

export const participationModules = [ledger, checkinCodes] as const;
