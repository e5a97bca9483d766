/** The texts that crew copy by hand to the ticket seller, Instagram and Discord. Each save is a version of its own. */
import { packChannels } from '../../../site/operations/shared/channels.ts';
import type {
  PackData,
  PackFacts,
  Preflight,
  PreflightRow,
  ReleasePack,
} from '../../../site/records/operations-records.ts';
import { promoItemsOn } from '../../booking/promo-items.ts';
import { noteActivity, type ShowAtWork } from '../../production/productions.ts';
import {
  changeRow,
  fieldsFrom,
  namedRow,
  read,
  rowsOn,
  type Sent,
  type ShowRow,
  saveRow,
} from '../../server/desk-records.ts';
import { digest, oneOf, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { isOpen } from '../../shows/listings.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { tellProducers } from '../desk-news.ts';
import { checkStillOn, factsBasis, packFactsOf } from '../show-facts.ts';
import { approvedAssets } from './artwork.ts';

/**
 * Holds what was true when the pack was built: `snapshot` has the show's facts and `assets` the
 * approved artwork of that moment. The preflight compares the snapshot with the facts of today.
 */
export interface Pack extends ShowRow, PackData {
  /** Fingerprint of the details, artwork and posting dates that the pack was built on. */
  basis: string;
}

/**
 * Makes a new map on each call, so two towns never share packs.
 */
export const stores = () => ({ releasePacks: new Map<string, Pack>() });

/**
 * Cancelled items are left out, so cancelling a posting changes the basis and puts the packs built
 * with it out of date.
 */
export const postingsOf = (town: Town, show: string) =>
  promoItemsOn(town, show).filter(({ state }) => state !== 'cancelled');

/**
 * Of a posting only the channel and due date count here, so moving its date outdates a pack, while
 * rewording it does not change this part of the basis.
 */
const basisOf = (town: Town, show: ShowRecord): string =>
  digest([
    [factsBasis(town, show.id), show.description ?? ''],
    approvedAssets(town, show.id),
    postingsOf(town, show.id).map(({ channel, due }) => [channel, due]),
  ]);

/** Only the newest approved version is given out. */
export const isCurrentPack = (town: Town, show: ShowRecord, pack: Pack): boolean =>
  pack.basis === basisOf(town, show) &&
  !rowsOn(town.releasePacks, show.id).some(({ status, version }) => status === 'approved' && version > pack.version);

/**
 * The keys choose which facts `compared` looks at, and their order is the order of the preflight
 * rows.
 */
const labels = {
  title: 'Title',
  date: 'Date',
  time: 'Start',
  venue: 'Venue',
  lineup: 'Lineup',
  age: 'Age policy',
  ticketUrl: 'Ticket link',
};

/**
 * A fact that the other side does not have gives no row, rather than a row marked as changed. The
 * seller's side has only title, date and venue, so it yields three rows at most.
 */
const compared = (pack: PackFacts, other: Partial<PackFacts>): PreflightRow[] =>
  (Object.entries(labels) as [keyof typeof labels, string][]).flatMap(([key, label]) => {
    const before = pack[key];
    const after = other[key];
    return after === undefined ? [] : { key, label, before, after, changed: before !== after };
  });

/** The facts as the ticket seller has them: those of an imported listing before it was edited here. */
const sellersFacts = (town: Town, show: ShowRecord): Partial<PackFacts> => {
  const { title, date, venue } = packFactsOf(town, show);
  const edits = show.edits.flatMap(({ changes }) => changes);
  // The first edit of a key holds the imported value, which relies on edits being kept oldest
  // first. A title changed from A to B and then to C has the `before` values A and B, and `find`
  // stops at A. A key that was never edited keeps its present value.
  const imported = (key: string, now: string) => edits.find((change) => change.key === key)?.before ?? now;
  return { title: imported('title', title), date: imported('date', date), venue: imported('venue', venue) };
};

/**
 * A channel may have several proofs. They are appended in time order, so the last one counts, and
 * a new handoff after a verified one makes the channel unverified again.
 */
const proofOn = ({ proofs }: Pack, channel: string) => proofs.findLast((proof) => proof.channel === channel);

const preflightOf = (town: Town, show: ShowRecord, pack: Pack): Preflight => {
  // Stays undefined for a show without a provider, and then there are no upstream rows either, as
  // there is no seller's version to compare with.
  const observedAt = show.provider ? show.descriptionSource?.fetchedAt : undefined;
  return {
    listing: isOpen(show) ? { flyer: show.flyer && { src: show.flyer.src } } : undefined,
    rows: isOpen(show) ? compared(pack.snapshot, packFactsOf(town, show)) : [],
    observedAt,
    upstream: observedAt ? compared(pack.snapshot, sellersFacts(town, show)) : [],
    channels: packChannels.map((channel) => {
      const proof = proofOn(pack, channel);
      const status = proof ? (proof.verified ? 'Verified' : 'Recorded · needs verification') : 'No handoff recorded';
      return { channel, status, proof: proof && { verified: proof.verified } };
    }),
  };
};

/** The newest first. */
export const releasePacksOf = (town: Town, show: ShowRecord): ReleasePack[] =>
  rowsOn(town.releasePacks, show.id)
    .reverse()
    .map((pack) => {
      // Takes `show` and `basis` out of the data that is sent. The reader learns from `current`
      // whether the basis still matches.
      const { id, revision, show: _, basis, ...data } = pack;
      return {
        id,
        revision,
        kind: 'publishing-pack',
        data,
        current: isCurrentPack(town, show, pack),
        preflight: preflightOf(town, show, pack),
      };
    });

const buildPack = (work: ShowAtWork, sent: Sent): Pack => {
  const { town, show } = work;
  // Reads the known channels only, so other keys in the request never reach the copy.
  const copy = Object.fromEntries(packChannels.map((channel) => [channel, read.text(sent[channel])]));
  if (!Object.values(copy).some(Boolean)) refuse(400, 'Write the copy for at least one channel.');
  // Versions count up within one show. The 0 makes the first pack version 1, and packs 1, 2 and 4
  // are followed by 5. `isCurrentPack` compares these numbers, so a new pack must get the highest.
  const version = Math.max(0, ...rowsOn(town.releasePacks, show.id).map((pack) => pack.version)) + 1;
  const pack = saveRow(town.releasePacks, show.id, undefined, {
    ...fieldsFrom(sent, { credits: read.text, tracking: read.line }),
    version,
    copy,
    status: 'draft',
    proofs: [],
    basis: basisOf(town, show),
    snapshot: packFactsOf(town, show),
    assets: approvedAssets(town, show.id),
  });
  tellProducers(work, `release pack ${version} needs review`, 'publishing');
  return pack;
};

const channelFrom = read.choice(packChannels, 'Choose a channel.');

/**
 * Each step returns only the fields to change, and `savePack` writes them to the row. The steps do
 * not check rights, status or currency themselves, so they must run after its checks.
 */
const steps = {
  approve(work: ShowAtWork, pack: Pack): Partial<Pack> {
    noteActivity(work.town, work.show.id, work.account.id, `Release pack ${pack.version} approved`);
    tellProducers(work, `release pack ${pack.version} is approved`, 'publishing');
    return { status: 'approved' };
  },
  // Appends and never replaces, so earlier handoffs of the channel stay on record. A link or a
  // note is enough, but one of them is needed.
  proof({ town }: ShowAtWork, { proofs }: Pack, sent: Sent): Partial<Pack> {
    const proof = fieldsFrom(sent, { channel: channelFrom, url: read.link, note: read.text });
    if (!proof.url && !proof.note) refuse(400, 'Add the published link or a handoff note.');
    return { proofs: [...proofs, { ...proof, at: town.clock.stamp(), verified: false, verification: '' }] };
  },
  // Marks the newest proof of the channel and finds it again by identity, so older proofs of the
  // same channel stay as they were.
  verify(_: ShowAtWork, pack: Pack, sent: Sent): Partial<Pack> {
    const channel = channelFrom(sent.channel);
    const proof = proofOn(pack, channel) ?? refuse(400, `Record the ${channel} handoff before verifying it.`);
    const verification = read.needed(read.text, 'Say what you verified.')(sent.note);
    return { proofs: pack.proofs.map((one) => (one === proof ? { ...one, verified: true, verification } : one)) };
  },
};

/**
 * Builds a new draft when the request names no pack, and otherwise takes one step on the named
 * pack. Both need a show that is still on.
 */
export const savePack = (work: ShowAtWork, sent: Sent): Pack => {
  const { town, show, rights } = work;
  const pack = namedRow(town.releasePacks, show.id, sent);
  checkStillOn(town, show.id);
  if (!pack) return buildPack(work, sent);
  const action = oneOf(['approve', 'proof', 'verify'], sent.action, 'Choose what to do with this pack.');
  // Recording a proof is open to people without the review right; approving and verifying are not.
  if (action !== 'proof' && !rights.review) refuse(403, 'Only a reviewer of this show approves and verifies.');
  // Once version 3 is approved, version 2 fails here, whether it was a draft or approved.
  if (!isCurrentPack(town, show, pack)) refuse(409, 'This pack is out of date. Build a new one.');
  // Refuses when both sides are equal. Approving an approved pack gives true and true, and a proof
  // on a draft gives false and false, so both stop. Approving a draft or proving an approved pack
  // gives unequal sides and goes on.
  if ((action === 'approve') === (pack.status === 'approved'))
    refuse(409, action === 'approve' ? 'This pack is approved already.' : 'Approve this pack first.');
  return changeRow(pack, steps[action](work, pack, sent));
};
