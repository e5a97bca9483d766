/** The links back from pages of booking and promotion, also used when their record can no longer be read. */
import type { WayBack } from '../../kit/return-links.ts';

export const backToWork: WayBack = { href: '#/work/home', label: 'Back to My work' };

export const backToArtists: WayBack = { href: '#/work/roles?section=artists', label: 'Back to My artists' };
