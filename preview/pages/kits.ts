/** The press kits of bands. */
import { listeningContext } from '../../site/posts/shared/music-context.ts';
import type { MusicArtist, MusicKit } from '../../site/records/music-records.ts';
import type { Account } from '../account/people.ts';
import { pageRights } from '../server/rights.ts';
import type { Town } from '../server/town.ts';

export const stores = () => ({
  /** By band. */
  bandKits: new Map<string, MusicKit>(),
});

/** What the music row of a band shows beside its name. */
export const musicOf = (
  town: Town,
  viewer: Account,
  band: string,
): Pick<MusicArtist, 'image' | 'listening' | 'canManageMusic'> => ({
  image: town.bands.get(band)?.photoUrl,
  listening: listeningContext(town.bandKits.get(band)),
  canManageMusic: pageRights(town, viewer, `artist:${band}`).edit,
});
