/** The address of a photo's picture. Some photos come without some of their addresses. */
import type { CommunityPhoto } from '../../records/photo-records.ts';

type Pictures = Pick<CommunityPhoto, 'src' | 'url' | 'preview'>;

/** For a photo that is shown alone, in full size. */
export const photoAddress = ({ src, url, preview }: Pictures): string => src || url || preview || '';

/** For a photo among others, where a small picture is enough. */
export const smallPhotoAddress = (photo: Pictures): string => photo.preview || photoAddress(photo);
