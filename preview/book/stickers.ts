/** Who has earned which sticker. Every sticker arrives sealed, and stays for good. */
import { stickerThreshold } from '../../site/book/shared/sticker-rules.ts';
import { wallClock } from '../../site/kit/time/show-clock.ts';
import type { EarnedSticker, StickerDefinition } from '../../site/records/sticker-records.ts';
import { tell } from '../posts/notices.ts';
import { keyOf, ownedBy, refuse } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { showStickerId, stickerFinder } from './sticker-catalogue.ts';
import { evidenceOf, progressTowards } from './sticker-progress.ts';

export interface Award {
  account: string;
  sticker: string;
  /** By the scene's clock, so that it begins with the scene's day. */
  earned: string;
  sealed: boolean;
  /** The credit behind it was withdrawn. */
  reversed?: boolean;
  /** The staff member who gave it; such a sticker does not follow the evidence. */
  by?: string;
  /** The rule that it was earned under, once the sticker has a newer one. */
  earnedUnder?: StickerDefinition['criteria'];
}

/** Accepted help for the community, of one of the kinds that stickers count. */
export interface Contribution {
  account: string;
  contribution: string;
  at: string;
}

export const stores = () => ({
  /** By member and sticker. */
  awards: new Map<string, Award>(),
  /** By the record that was accepted. */
  contributions: new Map<string, Contribution>(),
});

const sceneTime = (instant: string): string => {
  const { date, time } = wallClock(Date.parse(instant));
  return `${date}T${time}:${new Date(instant).toISOString().slice(17, 19)}`;
};

/**
 * Brings a member's book in line with their evidence, after any of it was added or withdrawn. Returns the ids of the
 * new stickers. A sticker that the evidence no longer supports stays, marked as reversed.
 */
export const grantEarned = (town: Town, account: string): string[] => {
  const evidence = evidenceOf(town, account);
  const find = stickerFinder(town);
  const candidates = new Set([
    ...evidence.flatMap(({ show }) => (show ? showStickerId(show.id) : [])),
    ...town.stickers.keys(),
    ...ownedBy(town.awards, account).map(({ sticker }) => sticker),
  ]);
  return [...candidates].filter((sticker) => {
    const definition = find(sticker);
    const held = town.awards.get(keyOf(account, sticker));
    if (!definition?.automatic || held?.by) return false;
    const rule = { ...definition, criteria: held?.earnedUnder ?? definition.criteria };
    const isReached = (upTo: number) => progressTowards(rule, evidence.slice(0, upTo)) >= stickerThreshold(rule);
    if (held) held.reversed = !isReached(evidence.length);
    const last = !held && definition.published && evidence.find((_, index) => isReached(index + 1));
    if (last) town.awards.set(keyOf(account, sticker), { account, sticker, earned: sceneTime(last.at), sealed: true });
    return last;
  });
};

/** Counts a contribution once for the record `id`, and grants the stickers that it earns. */
export const creditContribution = (town: Town, id: string, account: string, contribution: string): string[] => {
  if (!town.contributions.has(id)) town.contributions.set(id, { account, contribution, at: town.clock.stamp() });
  return grantEarned(town, account);
};

/** Staff give a sticker by hand, and the member is notified. Returns `false` if they already have it. */
export const awardSticker = (
  town: Town,
  { account, sticker, by, at }: Required<Pick<Award, 'account' | 'sticker' | 'by'>> & { at?: string },
): boolean => {
  if (!stickerFinder(town)(sticker)?.published) refuse(404, 'This sticker is not published.');
  const held = town.awards.get(keyOf(account, sticker));
  if (held && !held.reversed) return false;
  const earned = sceneTime(at ?? town.clock.stamp());
  town.awards.set(keyOf(account, sticker), { account, sticker, earned, sealed: true, ...held, by, reversed: false });
  if (!held && !at) {
    const text = 'A sealed sticker is waiting in your Sticker Book.';
    tell(town, { account, kind: 'notification', text, href: '#/book/~/contents' });
  }
  return true;
};

export const sealedOf = (town: Town, account: string): string[] =>
  ownedBy(town.awards, account).flatMap(({ sticker, sealed }) => (sealed ? sticker : []));

/** A member's book, sealed stickers included, newest first. */
export const bookOf = (town: Town, account: string): EarnedSticker[] => {
  const find = stickerFinder(town);
  return ownedBy(town.awards, account)
    .sort((one, other) => other.earned.localeCompare(one.earned))
    .flatMap(({ sticker: id, earned, reversed }) => {
      const definition = find(id);
      const credit = reversed && { creditLabel: 'Credit withdrawn', creditStatus: 'reversed' as const };
      return definition ? [{ id, definition, earned, ...credit }] : [];
    });
};

/** What others can see of a book: nothing sealed, and the stickers of shows only if they may see the attendance. */
export const shownBook = (town: Town, account: string, withShows: boolean): EarnedSticker[] =>
  bookOf(town, account).filter(
    ({ id, definition }) =>
      !town.awards.get(keyOf(account, id))?.sealed && (withShows || definition.criteria.kind !== 'event'),
  );
