/** Where the picture of a photo is: not every photo comes with all of its addresses. */
import type { CommunityPhoto } from '../../records/photo-records.ts';

type Pictures = Pick<CommunityPhoto, 'src' | 'url' | 'preview'>;

/** For a photo that stands by itself. */
export const photoAddress = ({ src, url, preview }: Pictures): string => src || url || preview || '';

/** For one among others. */
export const smallPhotoAddress = (photo: Pictures): string => photo.preview || photoAddress(photo);
