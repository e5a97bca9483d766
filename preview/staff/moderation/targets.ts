/** What moderation decides about: posts, uploaded images and accounts. */
import { plainText } from '../../../site/kit/widgets/rich-text.ts';
import type { Snapshot, TargetType } from '../../../site/records/moderation-records.ts';
import type { Account } from '../../account/people.ts';
import { changeMedia } from '../../posts/media.ts';
import type { Town } from '../../server/town.ts';
import type { StoredCase } from '../cases.ts';

export interface Target extends Snapshot {
  /** The member whose account or content it is. */
  account: string;
  /** Hidden by a moderator, or restricted. */
  isBlocked: boolean;
  /** Who can see it while it is not hidden. */
  audience?: string;
  /** Whether a moderator may open a review of it without a report. Private posts and images are excluded. */
  isOpenTo(moderator: Account): boolean;
  block?(isBlocked: boolean): void;
}

const by = (town: Town, account: string): string => `@${town.accounts.get(account)?.username ?? 'former member'}`;
const opening = (words: string): string => (words.length > 60 ? `${words.slice(0, 59).trimEnd()}…` : words);

const audiences = { everyone: 'Everyone in the community', followers: 'Followers', only_you: 'Only its author' };

const finders: Record<TargetType, (town: Town, id: string) => Target | undefined> = {
  post(town, id) {
    const post = town.posts.get(id);
    return (
      post && {
        label: `${opening(plainText(post.body)) || 'Photo post'} · ${by(town, post.account)}`,
        value: { data: { body: post.body } },
        account: post.account,
        isBlocked: Boolean(post.hidden),
        audience: audiences[post.audience],
        isOpenTo: () => post.audience === 'everyone' || Boolean(post.hidden),
        block: (hidden) => void Object.assign(post, { hidden }),
      }
    );
  },
  media(town, id) {
    const media = town.media.get(id);
    return (
      media && {
        label: `${opening(media.caption || media.alt) || 'Image without a caption'} · ${by(town, media.account)}`,
        value: { caption: media.caption },
        account: media.account,
        isBlocked: Boolean(media.blocked),
        audience: media.blocked?.wasHidden ? 'Only its owner, who had hidden it' : 'Wherever its owner has placed it',
        isOpenTo: (moderator) =>
          Boolean(media.blocked) || (!media.hidden && town.mediaUses.some((shows) => shows(town, moderator, id))),
        block: (isBlocked) =>
          changeMedia(town, media, {
            hidden: isBlocked || Boolean(media.blocked?.wasHidden),
            blocked: isBlocked ? { wasHidden: Boolean(media.hidden) } : undefined,
          }),
      }
    );
  },
  account(town, id) {
    const account = town.accounts.get(id);
    return (
      account && {
        label: `${town.profiles.get(id)?.display_name ?? account.username} · ${by(town, id)}`,
        value: { status: account.entry },
        account: id,
        isBlocked: account.entry === 'restricted',
        isOpenTo: () => true,
      }
    );
  },
};

export const targetTypes = Object.keys(finders) as TargetType[];

export const targetOf = (town: Town, type: TargetType, id: string): Target | undefined => finders[type](town, id);

/** How a report calls the types that moderation can decide about. */
const reportedAs = { post: 'post', media: 'photo', account: 'profile' };

/** The reported item, if moderation can decide about it. */
export const reportedTarget = (town: Town, { report }: Pick<StoredCase, 'report'>): Target | undefined => {
  const type = targetTypes.find((type) => reportedAs[type] === report?.targetType);
  return type && targetOf(town, type, report?.targetId ?? '');
};

/** The targets that a moderator may open a review of, the newest first. */
export const targetsFor = (town: Town, moderator: Account, type: TargetType): (Target & { id: string })[] => {
  const reported = new Set(
    [...town.cases.values()].flatMap(({ report }) => (report?.targetType === reportedAs[type] ? report.targetId : [])),
  );
  const stores = { post: town.posts, media: town.media, account: town.accounts };
  const ids = [...stores[type].keys()].reverse();
  return ids.flatMap((id) => {
    const target = targetOf(town, type, id);
    return target && target.account !== moderator.id && (reported.has(id) || target.isOpenTo(moderator))
      ? { ...target, id }
      : [];
  });
};
