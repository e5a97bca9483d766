import type { NoticeAudience } from '../../records/show-day-records.ts';

export const noticeAudiences: readonly NoticeAudience[] = [
  ...(['all', 'security', 'care', 'door'] as const),
  ...(['production', 'media', 'vendors', 'street'] as const),
];
