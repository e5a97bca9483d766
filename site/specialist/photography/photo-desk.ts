/*
 * Sets up the shared media desk for photography, with its API root.
 */
import { mediaDesk } from '../shared/media-desk.ts';

export const { home, within, frame, form, search } = mediaDesk('photography', 'Photography', 'Photography navigation');

export const base = '/workspace/photography';
