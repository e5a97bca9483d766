/*
 * Gathers the interop modules into one list, where `as const` keeps their exact types.
 */
import * as channels from './channels.ts';
import * as connections from './connections.ts';
import * as contactShares from './contact-shares.ts';
import * as showExports from './exports.ts';

export const interop = [connections, contactShares, channels, showExports] as const;
