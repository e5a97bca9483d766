/** Who can see which part of a personal page, and the sentences that say so. */
import type { Audience, ProfileSharing, SharedSection } from '../../records/account-records.ts';

/** The visibility settings of a page. Pages from before `sharing` have two flags instead. */
export interface Shared {
  /**
   * May hold only some sections. Each missing one falls back to its older flag separately.
   */
  sharing?: Partial<ProfileSharing>;
  bookPublic?: boolean;
  historyPublic?: boolean;
}

const audienceWords: Record<Audience, string> = {
  everyone: 'people who can open your profile',
  followers: 'approved followers who can open your profile',
  only_you: 'only u',
};

/**
 * An undefined profile is treated like one without settings: the book is for everyone, and other
 * sections are for the owner only.
 */
export const sectionAudience = (profile: Shared | undefined, section: SharedSection): Audience => {
  const chosen = profile?.sharing?.[section];
  // A stored word that has no entry in `audienceWords` is ignored, so `audienceLabel` does not end
  // up without words for it.
  if (chosen && chosen in audienceWords) return chosen;
  // The defaults are opposite: the book is shown unless its flag is `false`, while anything else
  // needs `historyPublic` to be exactly `true`.
  const shown = section === 'book' ? profile?.bookPublic !== false : profile?.historyPublic === true;
  return shown ? 'everyone' : 'only_you';
};

export const audienceLabel = (profile: Shared | undefined, section: SharedSection): string =>
  audienceWords[sectionAudience(profile, section)];

export const spreadSharingSummary = (profile: Shared | undefined, shared: boolean): string =>
  shared
    ? `After Save: stickers on this spread are shared with ${audienceLabel(profile, 'book')}. Notes stay private unless u include each note separately. Your other spreads and memories are not shared by this choice.`
    : 'Private spread · only u can see it. Sharing stays off until u turn it on and Save spread.';

export const memorySharingSummary = (
  profile: Shared | undefined,
  { featured, sharePhotos }: { featured: boolean; sharePhotos: boolean },
): string => {
  // Returns before `sharePhotos` is read: photos of a memory that is not featured stay private
  // even if that choice is on.
  if (!featured) return 'Private memory · your text and photos stay in your journal. Neither is shown on your profile.';
  const photos = sharePhotos ? 'Its selected photos are included for the same audience.' : 'Its photos stay private.';
  // A memory follows the audience of `attendance`, not that of the book.
  return `After Save: this memory’s text appears on your profile for ${audienceLabel(profile, 'attendance')}. ${photos} This does not publish a post or verify attendance.`;
};
