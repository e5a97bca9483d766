/** Photographers' preferences, and the part of them that their page shows. */

import type { PhotographerProfile, PhotographerProfileView } from '../../../site/records/photography-records.ts';
import type { PhotographerFacts } from '../../../site/records/profile-records.ts';
import { unsavedProfile } from '../../../site/specialist/photography/unsaved-profile.ts';
import type { Account } from '../../account/people.ts';
import { sceneChoices } from '../../cities/scenes.ts';
import { galleriesFor } from '../../posts/album.ts';
import { checkRow, fieldsFrom, read, type Sent } from '../../server/desk-records.ts';
import { refuse, texts } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { withoutEmpty } from '../../server/without-empty.ts';
import { upTo } from '../media-fields.ts';

/**
 * Keyed by account id, with at most one row for each photographer.
 */
export const stores = () => ({ photographerProfiles: new Map<string, PhotographerProfile & { account: string }>() });

/** The galleries in which the viewer can see a photo by this photographer. */
const galleriesBy = (town: Town, viewer: Account, photographer: string) =>
  galleriesFor(town, viewer)
    .filter(({ images }) => images.some(({ id }) => town.media.get(id)?.account === photographer))
    .map(({ id, title }) => ({ id, title }));

/**
 * The account id is stripped from the answer. Without saved preferences the profile is an empty
 * object, while the scenes and galleries to choose from are still sent.
 */
export const preferencesOf = (town: Town, account: Account): PhotographerProfileView => {
  const { account: _, ...profile } = town.photographerProfiles.get(account.id) ?? { account: account.id };
  return { profile, scenes: sceneChoices(town), galleries: galleriesBy(town, account, account.id) };
};

export const savePreferences = (town: Town, account: Account, sent: Sent): void => {
  // A first save is checked against the unsaved profile, so it needs a revision too.
  const profile = town.photographerProfiles.get(account.id) ?? unsavedProfile;
  const galleries = galleriesBy(town, account, account.id);
  checkRow(profile, sent);
  const readers = {
    style: upTo(1200),
    credit: upTo(150),
    // Duplicates go before the limit of 8 is applied, so the same gallery sent twice counts once.
    galleryIds: (ids: unknown) => [...new Set(texts(ids))],
    sceneId: read.choice(['', ...town.scenes.keys()], 'Choose a scene from the list.'),
    availability: read.choice(['not_set', 'available', 'limited', 'unavailable'], 'Choose your availability.'),
    booking: read.choice(['contact_links', 'not_accepting'], 'Choose a booking preference.'),
  };
  const fields = fieldsFrom(sent, readers, profile);
  if (fields.galleryIds.length > 8) refuse(400, 'Select up to 8 galleries.');
  // The choice is limited to galleries that this account can see and that hold one of its photos.
  // An unknown id fails in the same way.
  if (fields.galleryIds.some((id) => !galleries.some((one) => one.id === id)))
    refuse(400, 'Select only public galleries with your own photos.');
  // Stores a new row in place of the old one. The higher revision makes a save from an older page
  // fail: after revision 3 is saved as 4, a second save with 3 is refused.
  town.photographerProfiles.set(account.id, { ...fields, account: account.id, revision: profile.revision + 1 });
};

/** For a photographer's page; nothing until they have saved their preferences. */
export const photographyFacts = (town: Town, viewer: Account | undefined, id: string) => {
  const profile = town.photographerProfiles.get(id);
  if (!profile) return {};
  const { style, availability, booking, sceneId, galleryIds } = profile;
  // Without a chosen scene, or with one that the town no longer has, the name is undefined and the
  // scene is left out.
  const name = town.scenes.get(sceneId)?.name;
  // Galleries are filtered again for each viewer, so a saved choice does not reveal a gallery that
  // the viewer cannot see. Visitors who are not signed in get none. The order is that of
  // galleriesBy, not of the saved ids.
  const galleries = viewer ? galleriesBy(town, viewer, id).filter((one) => galleryIds.includes(one.id)) : [];
  const facts = withoutEmpty({ style, availability, booking, galleries });
  const photography: PhotographerFacts = { ...facts, ...(name && { scene: { name } }) };
  return { photography };
};
