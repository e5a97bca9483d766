/** A busy promotion: items in every state, exports ready, outdated and kept outside, a shared kit, a changed fact. */

import type { StoryFacts } from '../../../site/records/story-records.ts';
import type { Account } from '../../account/people.ts';
import { savePack } from '../../operations/desk/release-packs.ts';
import { blankStoryFacts } from '../../posts/stories.ts';
import { type ShowAtWork, showAtWork } from '../../production/productions.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Sent } from '../../server/desk-records.ts';
import type { Town } from '../../server/town.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import type { PromoItem } from '../promo-items.ts';
import { promoFacts } from './access.ts';
import { promoAssets } from './assets.ts';
import { captionFrom } from './captions.ts';
import { plannedDecision, saveDraft } from './items.ts';
import { confirmedArtists, plannedSharing } from './kits.ts';

const decide = (work: ShowAtWork, item: PromoItem, intent: string, more: Sent) =>
  plannedDecision(work, item, { intent, revision: item.revision, ...more }).apply();

const reasons: Record<string, string> = {
  request_review: 'Read it against the Show Sheet.',
  approve: 'Date, room and credit are right.',
  failed: 'The account was locked, and the post never left the queue.',
  cancelled: 'The reel says the same.',
};

// biome-ignore format: a table
const planned: [title: string, channel: string, purpose: string, days: number, steps: string][] = [
  ['Tickets are up', 'Instagram feed', 'announcement', -6, 'approve published confirmed_published'],
  ['Yard map and bus times', 'Discord', 'reminder', -2, 'approve published'],
  ['Meet the opening band', 'Instagram reel', 'interview', 1, 'request_review'],
  ['Last week of presale', 'Email', 'reminder', 1, 'approve scheduled_external'],
  ['Countdown', 'Instagram story', 'reminder', 1, 'approve failed'],
  ['Ask the bands to share', 'Band outreach', 'announcement', 1, 'approve'],
  ['Posters along the canal', 'Street team', 'reminder', 1, ''],
  ['Second countdown', 'Instagram story', 'reminder', 3, 'cancelled'],
];

const seedCarnival = (work: ShowAtWork): void => {
  const { town, show } = work;
  const asset = promoAssets(town, show.id).find(({ ready }) => ready);
  const caption = (purpose: string, channel: string) =>
    `${captionFrom(promoFacts(town, show), purpose, channel)}\nFlyer: ${asset?.credit}`;
  for (const [title, channel, purpose, days, steps] of planned) {
    const due = town.clock.day(days + 7);
    const fields = { title, channel, purpose, due, copy: caption(purpose, channel), assetId: asset?.id };
    const item = saveDraft(work, undefined, { ...fields, owner: sampleId(days > 0 ? 'rafa.d' : 'ines.k') });
    for (const intent of steps.split(' ').filter(Boolean))
      decide(work, item, intent, {
        ...{ reason: reasons[intent] ?? 'Opened it and compared.', audienceConsent: true },
        ...{ destination: `K.X ${channel}`, audience: 'People who follow K.X' },
        ...{ scheduleDate: due, scheduleTime: '10:00', proof: 'https://social.example.org/p/rust-carnival' },
      });
  }
  const copy = { Instagram: caption('announcement', 'Instagram feed'), Discord: caption('announcement', 'Discord') };
  const pack = savePack(work, { ...copy, credits: `Flyer: ${asset?.credit}`, tracking: 'kx_rust' });
  savePack(work, { id: pack.id, revision: pack.revision, action: 'approve' });
  const artists = confirmedArtists(town, show).map(({ id }) => id);
  plannedSharing(work, pack, { artists, reason: 'For their own channels.' }).apply();
};

const seedScenePacks = ({ stories, clock }: Town): void => {
  const of = (kind: string, ids: string) => ids.split(' ').map((id) => `${kind}:${id}`);
  const pack = (id: string, title: string, body: string, facts: Partial<StoryFacts>) =>
    stories.set(id, {
      ...{ id, title, body, credit: '', sceneId: '', at: clock.stamp(-60 * 24 * hour) },
      editorial: { ...blankStoryFacts, kind: 'scene_pack', ...facts },
    });
  pack(
    'new-in-town',
    'New in town',
    'Moved here last week? Start with these.\n\nStand left of the mixing desk, say hello to whoever sells the tapes, and take the last bus with everybody else.',
    {
      ...{ curatorCredit: 'Loud Library', validThrough: clock.day(45) },
      criteria: 'All ages, near a bus stop, and nobody minds if you come alone.',
      sceneEntries: [
        ...of('artist', 'paper-lanterns tiny-municipal las-cucharas ines-karr'),
        ...of('venue', 'union-hall-9 paper-moon saint-orrin-parish'),
        'promoter:loud-library',
      ],
      eventIds: ['cry-in-drop-d', 'laundry-day-no-112', 'seven-eight', 'cumbia-on-the-pier', 'soup-for-the-shelf'],
    },
  );
  pack(
    'loud-and-slow',
    'Loud and slow',
    'One winter of very long songs. Kept here so that nobody has to explain it again.',
    {
      ...{ curatorCredit: 'Good Neighbor Noise', validThrough: clock.day(-20) },
      criteria: 'No song under eight minutes.',
      sceneEntries: [...of('artist', 'marrow owl-tax chapel-hardware'), 'venue:tin-cathedral'],
      eventIds: ['four-songs-two-hours', 'owls-v-sleeper-train'],
    },
  );
};

export const seed = (town: Town): void => {
  seedScenePacks(town);
  const lead = town.accounts.get(sampleId('ines.k')) as Account;
  earlier(town, town.clock.now() - 7 * 24 * hour, () => seedCarnival(showAtWork(town, lead, 'rust-carnival')));
};
