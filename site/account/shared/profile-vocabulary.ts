/** Names for what a profile shows besides its look: connections, recognitions and types. */
import { spaced } from '../../kit/markup.ts';

export interface ConnectionPlatform {
  value: string;
  label: string;
  hosts: readonly [string, ...string[]];
  icon: string;
}

const platform = (value: string, label: string, hosts: ConnectionPlatform['hosts'], picture = `${value}.svg`) => ({
  value,
  label,
  hosts,
  icon: `/assets/connections/${picture}`,
});

export const connectionPlatforms: readonly ConnectionPlatform[] = [
  platform('youtube', 'YouTube', ['youtube.com', 'youtu.be']),
  platform('facebook', 'Facebook', ['facebook.com']),
  platform('tiktok', 'TikTok', ['tiktok.com']),
  platform('spotify', 'Spotify', ['open.spotify.com']),
  platform('podiums', 'Podiums', ['podiums.com'], 'podiums.png'),
  platform('soundcloud', 'SoundCloud', ['soundcloud.com']),
  platform('instagram', 'Instagram', ['instagram.com']),
];

/** The reasons for which members get a recognition. */
export const recognitionRoles: Record<string, string> = {
  ambassador: 'K.X ambassador',
  crew: 'K.X crew',
  crew_lead: 'K.X CREW LEAD',
  discord_mod: 'Discord moderator',
  promoter: 'Promoter',
  manager: 'Manager',
  touring_artist: 'Touring Artist',
  kx_tv_crew: 'K.X TV Crew',
  sound_engineer: 'Sound Engineer',
  volunteer: 'Volunteer',
};

/** A recognition without a name here is shown by its key. */
export const recognitionName = (role: string): string => recognitionRoles[role] ?? spaced(role);

export const profileTypeNames: Partial<Record<string, string>> = {
  fan: 'fan',
  artist: 'band member / artist',
  venue: 'venue team',
  vendor: 'vendor',
  photographer: 'photographer',
};

/** How many stickers a profile can show. */
export const FEATURED_LIMIT = 4;
