/** Whom an update of the show's day is for. For page and server. */
import { capitalised } from '../../kit/words.ts';
import type { NoticeAudience } from '../../records/show-day-records.ts';

export const noticeAudiences: readonly NoticeAudience[] = [
  ...(['all', 'security', 'care', 'door'] as const),
  ...(['production', 'media', 'vendors', 'street'] as const),
];

/**
 * `promo` is not among the audiences listed above, but it has a name here, the same one as
 * `street`.
 */
const names: Readonly<Record<string, string>> = {
  all: 'Everybody',
  security: 'Security',
  care: 'Care team',
  door: 'Door crew',
  production: 'Stage and sound',
  media: 'Photo and video',
  vendors: 'Vendors',
  street: 'Street team',
  promo: 'Street team',
};

/**
 * An audience without an entry falls back to its own key, capitalised, rather than to undefined.
 */
export const audienceName = (audience: string): string => names[audience] ?? capitalised(audience);
