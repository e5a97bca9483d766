import type { PhotographerProfile } from '../../records/photography-records.ts';

/** A photographer's preferences before they say anything. */
export const unsavedProfile: PhotographerProfile = {
  style: '',
  credit: '',
  sceneId: '',
  galleryIds: [],
  revision: 0,
  availability: 'not_set',
  booking: 'not_accepting',
};
