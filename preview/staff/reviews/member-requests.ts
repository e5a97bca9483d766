/** The requests that a member makes about themselves: to be let in, and to show a profile type. */
import { path } from '../../../site/kit/answers.ts';
import type { ProfileReview } from '../../../site/records/profile-records.ts';
import type { ReviewStatus } from '../../../site/records/review-records.ts';
import { type Account, isHere } from '../../account/people.ts';
import { portfolioOf } from '../../account/portfolio.ts';
import type { MemberPage } from '../../account/profile-view.ts';
import { mediaUrl } from '../../posts/media.ts';
import { type News, tell } from '../../posts/notices.ts';
import { refuse } from '../../server/http.ts';
import { send } from '../../server/mail.ts';
import { holds } from '../../server/rights.ts';
import type { ShowsMedia, Town } from '../../server/town.ts';
import type { Deciding, Request } from './request.ts';
import { accountKey, profileKey } from './review-files.ts';

/**
 * Refuses during planning, before anything is applied. The result can no longer be "revoke", which
 * is what allows it to index `admissions` and `typeDecisions`.
 */
const notRevoking = ({ decision }: Deciding) =>
  decision === 'revoke' ? refuse(400, 'Only access to a shared page can be revoked.') : decision;

/**
 * `more` is spread last, so a caller can add fields such as `note` and also replace the defaults,
 * including the link.
 */
export const tellApplicant = (
  town: Town,
  { key, account }: Pick<Request, 'key' | 'account'>,
  text: string,
  more: Partial<News> = {},
): void =>
  void tell(town, {
    account: account.id,
    kind: 'notification',
    category: 'support',
    text,
    href: path`#/reviews/${key}`,
    ...more,
  });

/* ---- Accounts ---- */

const entryStatus: Record<Account['entry'], ReviewStatus> = {
  email_needed: 'pending',
  email_sent: 'pending',
  waiting_review: 'pending',
  changes_requested: 'waiting_member',
  denied: 'denied',
  accepted: 'approved',
  restricted: 'approved',
};

/**
 * Each `entry` is read back through `entryStatus`. For example, "changes" stores
 * "changes_requested", which the reviews see as "waiting_member", and that status lets the
 * applicant send the request again.
 */
const admissions = {
  approve: {
    entry: 'accepted',
    effect: 'Opens ordinary community access. It grants no staff right, profile type or page.',
    subject: 'U are in',
  },
  changes: {
    entry: 'changes_requested',
    effect: 'The community stays closed. The applicant reads your message and can send the request again.',
    subject: 'K.X has a question about your account',
  },
  deny: {
    entry: 'denied',
    effect: 'The community stays closed. The applicant reads your message and can appeal to another admin.',
    subject: 'K.X has reviewed your account',
  },
} as const;

/**
 * Status, issues and message are read once, when the request is made, while the methods change the
 * account itself. After `apply`, `resubmit` or `reopen` this object is out of date, and the list
 * has to be built again to see the new state.
 */
const accountRequest = (town: Town, account: Account): Request => ({
  key: accountKey(account.id),
  queue: 'accounts',
  account,
  label: 'New account',
  status: entryStatus[account.entry],
  issues: [
    ...(account.verified ? [] : ['Email is not confirmed yet.']),
    ...(account.disabled ? ['The account is disabled.'] : []),
  ],
  memberMessage: account.memberMessage,
  // The evidence is part of the digest in `ownVersion`, so a request counts as changed when the
  // applicant edits it after a reviewer loaded the page. Shows that no longer exist are skipped.
  evidence: () => ({
    email: account.email,
    about_them: account.preparation.bio,
    shows_they_want_to_see: account.preparation.shows.flatMap((id) => town.shows.get(id)?.title ?? []),
  }),
  plan(deciding) {
    const decision = notRevoking(deciding);
    const { entry, effect, subject } = admissions[decision];
    return {
      preview: { effect },
      // The message takes one of two ways. On acceptance it goes out as the note of the notice and
      // the stored one is deleted; otherwise it is kept on the account, where `ownReview` can find
      // it.
      apply() {
        // Members without a confirmed email confirm it first; only then are they asked for changes.
        if (account.verified || decision !== 'changes') account.entry = entry;
        const key = accountKey(account.id);
        const isIn = decision === 'approve';
        if (isIn) {
          delete account.memberMessage;
          tellApplicant(town, { key, account }, 'Your account was accepted.', {
            note: deciding.memberMessage,
            inAppOnly: true,
          });
        } else account.memberMessage = deciding.memberMessage;
        // Mail goes only to a confirmed address. It does not contain the reviewer's message, just
        // the request to sign in and read it.
        if (account.verified)
          send(town, {
            to: account.email,
            subject,
            text: 'Sign in to read what K.X wrote to u.',
            // Members who were not accepted see the message right after they sign in.
            href: isIn ? path`/community/#/reviews/${key}` : '/community/',
          });
      },
    };
  },
  // Removes the old message together with the status it explained, so that it does not outlive the
  // round it belongs to.
  resubmit() {
    account.entry = 'waiting_review';
    delete account.memberMessage;
  },
  // Accounts without a confirmed email go back to confirming it, and both entries count as
  // pending. Returning undefined says that no new request was made, so `planAppeal` resets the
  // date and the reviewer in the existing file.
  reopen() {
    account.entry = account.verified ? 'waiting_review' : 'email_sent';
    delete account.memberMessage;
    return undefined;
  },
});

/** Those who were members before anybody reviewed accounts have made no request. */
export const accountRequests = (town: Town): Request[] =>
  [...town.accounts.values()]
    .filter(
      ({ id, entry }) => entryStatus[entry] !== 'approved' || town.reviewFiles.get(accountKey(id))?.history.length,
    )
    .map((account) => accountRequest(town, account));

/* ---- Profile types ---- */

const typeStatus = { pending: 'pending', rejected: 'waiting_member', denied: 'denied', approved: 'approved' } as const;

/**
 * `status` is in the profile's own words, which `typeStatus` translates: "changes" stores
 * "rejected", and the reviews see "waiting_member". Each `effect` completes a sentence that begins
 * with "The … profile", so it must start with a verb.
 */
const typeDecisions = {
  approve: {
    status: 'approved',
    news: 'is approved',
    effect: 'is shown to others, as far as the page’s privacy allows.',
  },
  changes: { status: 'rejected', news: 'needs changes', effect: 'stays hidden. The member can send it again.' },
  deny: { status: 'denied', news: 'was denied', effect: 'stays hidden. The member can appeal to an admin.' },
} as const;

/**
 * Serves both the evidence and `showsMedia`, so the pictures listed for reviewers and those they
 * may open stay the same set.
 */
const picturesOf = (town: Town, account: string, page: MemberPage): string[] => [
  page.photo,
  ...portfolioOf(town, account).map(({ id }) => id),
];

/**
 * `review` is the entry in the page's own list, and changing it is what stores the outcome. The
 * key combines account and type, so two types on one page are reviewed separately and have
 * separate files.
 */
const profileRequest = (town: Town, account: Account, page: MemberPage, review: ProfileReview): Request => {
  const key = profileKey(account.id, review.type);
  // Used after a request for changes and after an appeal alike. The undefined result tells
  // `planAppeal` that the request keeps its key.
  const sendAgain = () => {
    review.status = 'pending';
    delete review.note;
    return undefined;
  };
  return {
    key,
    queue: 'profiles',
    account,
    label: `${review.type.replace(/^./, (first) => first.toUpperCase())} profile`,
    status: typeStatus[review.status as keyof typeof typeStatus],
    issues: isHere(account) ? [] : ['The account is not active in the community.'],
    memberMessage: review.note,
    evidence: () => ({
      display_name: page.display_name,
      bio: page.bio,
      portfolio_links: page.portfolio_links,
      other_links: page.links.map(({ url }) => url),
      assets: picturesOf(town, account.id, page).flatMap((id) => {
        // A picture without an address is left out instead of being listed with an empty source.
        const src = mediaUrl(town, id);
        return src ? { src } : [];
      }),
    }),
    plan(deciding) {
      const { status, news, effect } = typeDecisions[notRevoking(deciding)];
      return {
        preview: { effect: `The ${review.type} profile ${effect}` },
        apply() {
          // Unlike an account, a profile keeps the message after approval too, as its note.
          Object.assign(review, { status, note: deciding.memberMessage });
          // Cleared at each approval, so a notice seen after an earlier one does not count for
          // this one.
          if (status === 'approved') page.approvalNoticeSeen = false;
          tellApplicant(town, { key, account }, `Your ${review.type} profile ${news}.`);
        },
      };
    },
    resubmit: sendAgain,
    reopen: sendAgain,
  };
};

/**
 * An approved type counts only if it has a review file, so one that was approved without any
 * review makes no request. Otherwise everything but a draft counts: "rejected" and "denied" do,
 * "draft" does not.
 */
const isSubmitted = (town: Town, account: string, { type, status }: ProfileReview): boolean =>
  status === 'approved' ? town.reviewFiles.has(profileKey(account, type)) : status !== 'draft';

export const profileRequests = (town: Town): Request[] =>
  [...town.profiles].flatMap(([id, page]) =>
    page.reviews.flatMap((review) => {
      // Becomes false for a type that was not submitted and undefined when the account is gone.
      // Both add nothing to the list.
      const account = isSubmitted(town, id, review) && town.accounts.get(id);
      return account ? profileRequest(town, account, page, review) : [];
    }),
  );

/** Reviewers see the pictures that came with a request. */
export const showsMedia: ShowsMedia = (town, viewer, media) => {
  const owner = town.media.get(media)?.account ?? '';
  const page = town.profiles.get(owner);
  if (!page || !holds(viewer, 'profile_approval')) return false;
  // One submitted type is enough to open all pictures of the page, because they belong to the page
  // and not to a type. A picture that was taken off the page is no longer shown through this rule.
  return (
    page.reviews.some((review) => isSubmitted(town, owner, review)) && picturesOf(town, owner, page).includes(media)
  );
};
