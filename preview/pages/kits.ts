/** Further data of bands: the press kit, the history and the contacts. */
import { listeningContext } from '../../site/posts/shared/music-context.ts';
import type { BandHistory, ContactPurpose, EditedKit } from '../../site/records/band-records.ts';
import type { MusicArtist } from '../../site/records/music-records.ts';
import type { Account } from '../account/people.ts';
import { isTagged } from '../posts/tagged-photos.ts';
import { pageRights } from '../server/rights.ts';
import type { ShowsMedia, Town } from '../server/town.ts';
import { pageCard } from './teams.ts';

export interface BandDetails extends BandHistory {
  instagramUrl: string;
  /** The account named for each purpose. Never shown outside the team. */
  contacts: Record<ContactPurpose, string>;
  rosterInactive: boolean;
}

export const purposes: readonly ContactPurpose[] = ['booking', 'press', 'management'];

export const stores = () => ({
  /** By band. */
  bandKits: new Map<string, EditedKit>(),
  bandDetails: new Map<string, BandDetails>(),
  /** Pictures that editors uploaded into a draft themselves. */
  pageUploads: new Set<string>(),
});

export const detailsOf = (town: Town, band: string): BandDetails =>
  town.bandDetails.get(band) ?? {
    instagramUrl: '',
    history: '',
    pastMembers: '',
    historyVisible: false,
    contacts: { booking: '', press: '', management: '' },
    rosterInactive: false,
  };

export const changeDetails = (town: Town, band: string, change: Partial<BandDetails>): void =>
  void town.bandDetails.set(band, { ...detailsOf(town, band), ...change });

/** A band may show its team's own uploads, and portfolio photos for as long as they are public and credit it. */
export const isPressImage = (town: Town, band: string, id: string): boolean => {
  const media = town.media.get(id);
  if (!media || media.hidden) return false;
  return town.pageUploads.has(id) || isTagged(town, undefined, `artist:${band}`, media);
};

export const showsMedia: ShowsMedia = (town, viewer, media) =>
  viewer?.entry === 'accepted' &&
  [...town.bandKits].some(
    ([band, { pressPhotos }]) => pressPhotos?.some(({ id }) => id === media) && isPressImage(town, band, media),
  );

/** Additional data for a band's row in the music list. */
export const musicOf = (
  town: Town,
  viewer: Account,
  band: string,
): Pick<MusicArtist, 'image' | 'listening' | 'canManageMusic'> => ({
  // The row only accepts the address of the full picture.
  image: pageCard(town, `artist:${band}`)?.photoUrl?.replace(/\/preview$/, ''),
  listening: listeningContext(town.bandKits.get(band)),
  canManageMusic: pageRights(town, viewer, `artist:${band}`).edit,
});
