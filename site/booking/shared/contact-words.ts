/** Texts about contacts, shared by the contacts page and the preview server. */
import type { ContactType } from '../../records/contact-records.ts';

export const contactTypes: readonly ContactType[] = ['band', 'venue', 'vendor', 'crew', 'photographer', 'flyer_artist'];

export const restrictedMessage = 'Nonlocal booking contacts require Crew Lead access.';
