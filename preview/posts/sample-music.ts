/** What the sample bands sound like: a track at each service, links alone, and words about the music. */
import { musicConfirmationKey } from '../../site/posts/shared/music-context.ts';
import type { MusicKit, PlayerService } from '../../site/records/music-records.ts';
import { nameOf } from '../art/darkroom.ts';
import { slug } from '../sample/roster.ts';
import { hour } from '../server/clock.ts';
import type { Town } from '../server/town.ts';
import { refusedMark } from './players/players.ts';

/**
 * Spotify track ids have 22 characters and YouTube video ids 11, so the made-up names are cut to
 * those lengths. SoundCloud addresses are readable instead, and that is the one service here that
 * uses the title.
 */
const trackAt: Record<PlayerService, (band: string, title: string) => string> = {
  spotify: (band) => `https://open.spotify.com/track/${nameOf(band).slice(0, 22)}`,
  soundcloud: (band, title) => `https://soundcloud.com/${band}/${slug(title)}`,
  youtube: (band) => `https://www.youtube.com/watch?v=${nameOf(band).slice(0, 11)}`,
};

/**
 * A title may be blank, as for `moth-department`, whose Spotify link is made from the band alone.
 * Without a fourth entry the words about the music are stored as an empty text.
 */
const songs: [band: string, PlayerService, title: string, about?: string][] = [
  ['gravel-psalm', 'spotify', 'Trailer Hitch Hymn', 'Recorded in the trailer. You can hear it being borrowed.'],
  ['the-long-receipts', 'soundcloud', 'Unexpected Item'],
  ['brass-knuckle-lunch', 'youtube', 'No Indoor Voice'],
  ['velvet-hinge', 'spotify', 'Door Left Open', 'Start here: the bass comes in first and never apologizes.'],
  ['low-tide-signal', 'soundcloud', 'Implied Waves'],
  ['paper-lanterns', 'spotify', 'One Amp'],
  ['kite-hospital', 'youtube', 'The Second Song', 'Turn it up until the washing machine joins in.'],
  ['marrow', 'soundcloud', 'First of Two'],
  ['moth-department', 'spotify', ''],
  ['las-cucharas', 'youtube', 'La Furgoneta'],
  ['ines-karr', 'soundcloud', 'Night Bus, Upper Deck'],
  ['grief-cardio', 'spotify', 'Five Stages, Three Sets'],
  ['sleeper-train', 'youtube', 'Does Not Stop At'],
  ['soft-parking', 'spotify', 'Line Four'],
  ['dentist-summer', 'soundcloud', 'Open Wide'],
];

/**
 * Works in layers: a plain link for each band, then the tracks on top, then two kits written
 * whole. The bands must be in the town beforehand, since the first layer walks through them.
 */
export const seed = (town: Town): void => {
  // The confirmation key is computed from the very kit being stored, so it matches these links and
  // words. Changing a kit afterwards without coming through here would leave the old key beside
  // new content. `set` replaces the whole kit, so callers must pass along what should survive.
  const confirm = (band: string, kit: MusicKit) =>
    town.bandKits.set(band, {
      ...kit,
      musicConfirmation: musicConfirmationKey(kit),
      musicConfirmedAt: town.clock.stamp(-200 * hour),
    });
  // Kits written here carry no confirmation. Bands that appear in none of the later steps keep
  // just this link.
  for (const band of town.bands.keys()) town.bandKits.set(band, { bandcampUrl: `https://${band}.bandcamp.com/music` });
  // Leaves one band with no kit at all, the emptiest state a page can meet.
  town.bandKits.delete('dial-tone-choir');
  for (const [band, service, musicLabel, musicContext = ''] of songs) {
    const musicUrl = trackAt[service](band, musicLabel);
    // Spreading the present kit first keeps the Bandcamp link from the first layer beside the new
    // track.
    confirm(band, { ...town.bandKits.get(band), musicUrl, musicLabel, musicContext, musicEmbedApproved: true });
  }
  // No earlier kit is spread in, so this band loses its Bandcamp link and has the one video, with
  // `refusedMark` standing where a video id goes.
  confirm('sunday-static', {
    musicUrl: `https://youtu.be/${refusedMark}`,
    musicLabel: 'One Plate',
    musicEmbedApproved: true,
  });
  // Links and words without a `musicUrl`, so there is no track to play here. The words come from
  // an editorial source and carry their credit and its address.
  confirm('owl-tax', {
    bandcampUrl: 'https://owl-tax.bandcamp.com/album/audit',
    appleMusicUrl: 'https://music.apple.com/us/artist/owl-tax/0',
    musicContext: 'The riff arrives like a brown envelope. You knew it would, and still you have to sit down.',
    musicContextSource: 'editorial',
    musicContextCredit: 'Ida at The Night Ledger',
    musicContextCreditUrl: 'https://night-ledger.example/owl-tax',
  });
};
