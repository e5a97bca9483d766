/** Curated selections of the scene: pages to follow and shows to go to. */
import type { PageKind, ScenePack } from '../../site/records/show-answers.ts';
import { sharedPage } from '../pages/teams.ts';
import type { Clock } from '../server/clock.ts';
import type { Town } from '../server/town.ts';
import { isListed, publicListing } from './listings.ts';

export interface Pack {
  id: string;
  title: string;
  curator?: string;
  validThrough?: string;
  criteria?: string;
  body: string;
  entries: { kind: PageKind; id: string }[];
  shows: string[];
}

const of = (kind: PageKind, ...ids: string[]) => ids.map((id) => ({ kind, id }));

export const createPacks = (clock: Clock): Map<string, Pack> => {
  const packs: Pack[] = [
    {
      id: 'new-in-town',
      title: 'New in town',
      curator: 'Loud Library',
      validThrough: clock.day(45),
      criteria: 'All ages, near a bus stop, and nobody minds if you come alone.',
      body: 'Moved here last week? Start with these.\n\nStand left of the mixing desk, say hello to whoever sells the tapes, and take the last bus with everybody else.',
      entries: [
        ...of('artist', 'paper-lanterns', 'tiny-municipal', 'las-cucharas', 'ines-karr'),
        ...of('venue', 'union-hall-9', 'paper-moon', 'saint-orrin-parish'),
        ...of('promoter', 'loud-library'),
      ],
      shows: ['cry-in-drop-d', 'laundry-day-no-112', 'seven-eight', 'cumbia-on-the-pier', 'soup-for-the-shelf'],
    },
    {
      id: 'loud-and-slow',
      title: 'Loud and slow',
      curator: 'Good Neighbor Noise',
      validThrough: clock.day(-20),
      body: 'One winter of very long songs. Kept here so that nobody has to explain it again.',
      entries: [...of('artist', 'marrow', 'owl-tax', 'chapel-hardware'), ...of('venue', 'tin-cathedral')],
      shows: ['four-songs-two-hours', 'owls-v-sleeper-train'],
    },
  ];
  return new Map(packs.map((pack) => [pack.id, pack]));
};

export const isCurrent = (town: Town, { validThrough }: Pack): boolean =>
  !validThrough || validThrough >= town.clock.day();

export const packView = (town: Town, pack: Pack): ScenePack => {
  const { id: _, entries, shows, ...words } = pack;
  return {
    ...words,
    current: isCurrent(town, pack),
    entries: entries.flatMap((entry) => {
      const name = sharedPage(town, entry.kind, entry.id)?.name;
      return name ? [{ ...entry, name }] : [];
    }),
    events: shows.flatMap((id) => {
      const show = town.shows.get(id);
      return show && isListed(show) ? [publicListing(show)] : [];
    }),
  };
};
