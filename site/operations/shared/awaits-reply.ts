/*
 * Tells whether an inbox item still has the status `offered`.
 */
import type { InboxItem } from '../../records/offers-inbox-records.ts';

export const awaitsReply = ({ data }: InboxItem): boolean => data.status === 'offered';
