import type { InboxItem } from '../../records/offers-inbox-records.ts';

/** It was offered, or changed since it was agreed: either way its person has yet to answer. */
export const awaitsReply = ({ data }: InboxItem): boolean => data.status === 'offered' || Boolean(data.pendingVersion);
