import type { PhotographerProfile } from '../../records/photography-records.ts';

/** The preferences of a photographer who has not saved any yet. */
export const unsavedProfile: PhotographerProfile = {
  style: '',
  credit: '',
  sceneId: '',
  galleryIds: [],
  revision: 0,
  availability: 'not_set',
  booking: 'not_accepting',
};
