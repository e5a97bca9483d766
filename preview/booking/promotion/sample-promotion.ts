/**
 * A busy promotion: items in every state, exports that are ready, outdated or stored elsewhere, a shared kit, a changed
 * fact.
 */

import type { StoryFacts } from '../../../site/records/story-records.ts';
import { savePack } from '../../operations/desk/release-packs.ts';
import { acting } from '../../operations/desk/sample-desk.ts';
import { blankStoryFacts } from '../../posts/stories.ts';
import type { ShowAtWork } from '../../production/productions.ts';
import { addVersion } from '../../production/tasks/deliveries.ts';
import { createTask } from '../../production/tasks/edits.ts';
import { moveTask } from '../../production/tasks/moves.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Sent } from '../../server/desk-records.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import type { PromoItem } from '../promo-items.ts';
import { promoFacts } from './access.ts';
import { promoAssets } from './assets.ts';
import { captionFrom } from './captions.ts';
import { plannedDecision, saveDraft } from './items.ts';
import { confirmedArtists, plannedSharing } from './kits.ts';

/**
 * Plans and applies in one go, without the preview that people get. The revision is read from the
 * item at each call, so several decisions can follow on the same item.
 */
const decide = (work: ShowAtWork, item: PromoItem, intent: string, more: Sent) =>
  plannedDecision(work, item, { intent, revision: item.revision, ...more }).apply();

/**
 * The order is fixed: plannedSharing refuses a pack that is not approved. It gets the object from
 * the first save and reads its status, so approving has to change that same object. The show also
 * needs a confirmed band, or there is nobody to share with.
 */
const shareKit = (work: ShowAtWork, fields: Sent): void => {
  const pack = savePack(work, fields);
  savePack(work, { id: pack.id, revision: pack.revision, action: 'approve' });
  const artists = confirmedArtists(work.town, work.show).map(({ id }) => id);
  plannedSharing(work, pack, { artists, reason: 'For their own channels.' }).apply();
};

/**
 * By intent. Those that are not listed, such as `published`, get a general reason where they are
 * decided.
 */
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

/**
 * Puts one item on the show for each row of the table and walks it through its steps, then shares
 * a kit. The items and the kit use the same facts and the same flyer, the first that is ready.
 */
const seedCarnival = (work: ShowAtWork): void => {
  const { town, show } = work;
  const asset = promoAssets(town, show.id).find(({ ready }) => ready);
  const facts = promoFacts(town, show);
  const caption = (purpose: string, channel: string) =>
    `${captionFrom(facts, purpose, channel)}\nFlyer: ${asset?.credit}`;
  for (const [title, channel, purpose, days, steps] of planned) {
    // The seed acts with 7 days for this show, and the same 7 is added here: -6 becomes day 1 and
    // 3 becomes day 10, so no item is due before the day on which it is made.
    const due = town.clock.day(days + 7);
    const fields = { title, channel, purpose, due, copy: caption(purpose, channel), assetId: asset?.id };
    // The rows with a day above 0 go to rafa.d and the two earlier ones to ines.k, so the list has
    // more than one owner to filter by.
    const item = saveDraft(work, undefined, { ...fields, owner: sampleId(days > 0 ? 'rafa.d' : 'ines.k') });
    // An empty text splits into one empty step; the filter removes it, and the item stays a draft.
    // 'approve failed' gives two decisions, in that order. Each decision gets the full set of
    // details, whether its step needs them or not.
    for (const intent of steps.split(' ').filter(Boolean))
      decide(work, item, intent, {
        reason: reasons[intent] ?? 'Opened it and compared.',
        audienceConsent: true,
        destination: `K.X ${channel}`,
        audience: 'People who follow K.X',
        scheduleDate: due,
        scheduleTime: '10:00',
        proof: 'https://social.example.org/p/rust-carnival',
      });
  }
  // The keys are the channel names that packageOf looks under: Instagram is its first choice for
  // the caption.
  const copy = {
    Instagram: captionFrom(facts, 'announcement', 'Instagram feed'),
    Discord: captionFrom(facts, 'announcement', 'Discord'),
  };
  shareKit(work, { ...copy, credits: `Flyer: ${asset?.credit}`, tracking: 'kx_rust' });
};

/** A flyer that came finished, as a file. */
const seedFlyer = ({ town, account, show }: ShowAtWork, format: string): void => {
  // Goes the way of a real flyer: a task, a final version handed in, an approval. Without the
  // approval there would be no approved delivery to credit.
  const task = createTask(town, account.id, { show: show.id, kind: 'flyer', title: format });
  // The file has no bytes of its own and points to the show's flyer instead; a show without one
  // gets an empty path.
  const file = { bytes: new Uint8Array(), sample: show.flyer?.src ?? '', type: 'image/webp', name: `${show.id}.webp` };
  addVersion(town, account, task, { stage: 'final', note: '', file, submit: true });
  moveTask(town, account, task, 'approve');
  // Has to follow the approval, which is what settles the delivery's id. Before it, the credit
  // would be filed under an empty key.
  task.madeBy = { [task.approvedDeliveryId ?? '']: sampleId('bea.o') };
};

/** Announced as 18+ before the venue raised the age. The flyer was made again, and the bands have the new one. */
const seedChangedShow = (town: Town): void => {
  // Works in three moves: the show is set to 18+, items are approved and posted on that, and the
  // show is put back. What went out then differs from the facts of today.
  const as = acting(town, 'same-amp-new-year');
  const caption = ({ show }: ShowAtWork, channel: string) =>
    captionFrom(promoFacts(town, show), 'announcement', channel);
  const listed = town.shows.get('same-amp-new-year') as ShowRecord;
  town.shows.set(listed.id, { ...listed, age: '18+' });
  as('sol', 9, (work) => {
    seedFlyer(work, 'Print flyer');
    // Read after the flyer is made, so that both items can point to it.
    const assetId = promoAssets(town, listed.id)[0]?.id;
    // The first item goes as far as confirmed, so the changed age concerns something that is
    // already out. The second stops at its approval.
    for (const [title, channel, days, steps] of [
      ['Announce the show', 'Instagram feed', 0, ['approve', 'published', 'confirmed_published']],
      ['Tell the Discord', 'Discord', 16, ['approve']],
    ] as const) {
      const fields = { title, channel, assetId, purpose: 'announcement', copy: caption(work, channel) };
      const item = saveDraft(work, undefined, { ...fields, due: town.clock.day(days), owner: work.account.id });
      for (const intent of steps)
        decide(work, item, intent, {
          reason: 'Read it against the listing.',
          destination: `K.X ${channel}`,
          proof: 'https://social.example.org/p/same-amp',
        });
    }
  });
  // Puts back the record that was kept above. This has to stand between the two blocks: captions
  // take the show's facts at the moment they are written, and a pack made before this line would
  // be out of date by now, with its kit closed.
  town.shows.set(listed.id, listed);
  as('sol', 2, (work) => {
    seedFlyer(work, 'Main flyer');
    shareKit(work, { Instagram: caption(work, 'Instagram feed'), credits: 'Flyer: Bea Ortiz' });
  });
};

/**
 * Two packs, one valid for 45 more days and one that ended 20 days ago, so both a running and a
 * past one can be seen. Each is stored under its own id and dated 60 days back.
 */
const seedScenePacks = ({ stories, clock }: Town): void => {
  // Puts the kind before each id: 'artist' with 'marrow owl-tax' gives 'artist:marrow' and
  // 'artist:owl-tax'. The ids are split at single spaces.
  const of = (kind: string, ids: string) => ids.split(' ').map((id) => `${kind}:${id}`);
  // The blank facts come first and the given ones last, so a pack names just what it has, and the
  // rest keeps its blank value.
  const pack = (id: string, title: string, body: string, facts: Partial<StoryFacts>) =>
    stories.set(id, {
      id,
      title,
      body,
      credit: '',
      sceneId: '',
      at: clock.stamp(-60 * 24 * hour),
      editorial: { ...blankStoryFacts, kind: 'scene_pack', ...facts },
    });
  pack(
    'new-in-town',
    'New in town',
    'Moved here last week? Start with these.\n\nStand left of the mixing desk, say hello to whoever sells the tapes, and take the last bus with everybody else.',
    {
      curatorCredit: 'Loud Library',
      validThrough: clock.day(45),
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
      curatorCredit: 'Good Neighbor Noise',
      validThrough: clock.day(-20),
      criteria: 'No song under eight minutes.',
      sceneEntries: [...of('artist', 'marrow owl-tax chapel-hardware'), 'venue:tin-cathedral'],
      eventIds: ['four-songs-two-hours', 'owls-v-sleeper-train'],
    },
  );
};

/**
 * Both shows, their bands and the people who act have to be in the town before this runs: it
 * changes and promotes them but creates none of them.
 */
export const seed = (town: Town): void => {
  seedScenePacks(town);
  acting(town, 'rust-carnival')('ines.k', 7, seedCarnival);
  seedChangedShow(town);
};
