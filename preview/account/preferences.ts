/** What members decide about their account: who sees what, whom they block, and leaving. */

import { Hono } from 'hono';
import { sectionAudience } from '../../site/account/shared/sharing-copy.ts';
import type {
  AccountChange,
  AccountExport,
  AccountPreferences,
  Audience,
  Privacy,
  SharedSection,
} from '../../site/records/account-records.ts';
import type { Told } from '../../site/records/plain-answers.ts';
import type { VisitorPreview } from '../../site/records/profile-records.ts';
import { caseWords, isOpenCase } from '../../site/staff/shared/case-vocabulary.ts';
import { disownUsedReservations } from '../book/benefits/reservations.ts';
import { reservationView } from '../book/benefits/views.ts';
import { isEntry } from '../book/participation/ledger.ts';
import { mediaItem } from '../posts/media.ts';
import { body, type Call, checkRevision, type Env, keyOf, member, ownedBy, refuse, signedIn } from '../server/http.ts';
import { beginSession, endOtherSessions } from '../server/sessions.ts';
import type { Town } from '../server/town.ts';
import { forgetVendor } from '../specialist/vendors/bookings.ts';
import { openCase, type StoredCase } from '../staff/cases.ts';
import { ownCase } from '../staff/inbox/case-views.ts';
import { freeEmail, newPassword, provePassword, sendConfirmation } from './accounts.ts';
import { dropRequestsTo, stopFollowing } from './follow-graph.ts';
import { type Account, cardOf, sealed, withUsername } from './people.ts';
import { type MemberPage, profileFor } from './profile-view.ts';

export interface Block {
  account: string;
  blocked: string;
}

export const stores = () => ({
  /** By who blocks and who is blocked. */
  blocks: new Map<string, Block>(),
});

const sections: SharedSection[] = ['plans', 'attendance', 'book', 'follows', 'media', 'tags', 'activity'];
const audiences: Audience[] = ['everyone', 'followers', 'only_you'];
const accesses: Privacy[] = ['public', 'private', 'ghost'];

/**
 * Changes who can open a page. Drafts of the page that were begun before are out of date, so that none of them
 * brings the old access back.
 */
export const setPrivacy = (town: Town, account: string, page: MemberPage, privacy: Privacy): void => {
  if (!accesses.includes(privacy)) refuse(400, 'Choose who can open your page.');
  if (privacy === page.privacy) return;
  // On a closed page "everyone" meant its followers, and opening the page does not widen that.
  if (privacy === 'public')
    for (const section of sections)
      if (sectionAudience(page, section) === 'everyone') page.sharing = { ...page.sharing, [section]: 'followers' };
  // Only private pages have requests to follow. Open ones are dropped: accepting them would reveal what is for
  // followers.
  dropRequestsTo(town, account);
  page.privacy = privacy;
  page.editRevision++;
  page.settingsRevision++;
};

const pageOf = (call: Call, account: Account): MemberPage =>
  call.var.town.profiles.get(account.id) ?? refuse(404, 'This account has no page.');

/** Somebody's latest request to be deleted. */
const deletionCaseOf = (town: Town, account: string): StoredCase | undefined =>
  ownedBy(town.cases, account).findLast(({ category }) => category === 'account_deletion');

const preferencesOf = (town: Town, account: Account, page: MemberPage): AccountPreferences => {
  const deletionRequest = deletionCaseOf(town, account.id);
  return {
    revision: page.settingsRevision,
    privacy: page.privacy,
    sharing: Object.fromEntries(
      sections.map((section) => [section, sectionAudience(page, section)]),
    ) as AccountPreferences['sharing'],
    blocked: ownedBy(town.blocks, account.id).flatMap(({ blocked }) => {
      const other = town.accounts.get(blocked);
      return other ? [cardOf(town, other)] : [];
    }),
    connections: Object.entries(page.connections).map(([provider, url]) => ({
      provider,
      purpose: 'Link on your profile',
      state: 'Public link',
      url,
    })),
    ...(deletionRequest && {
      deletionRequest: {
        status: deletionRequest.state === 'new' ? 'waiting for K.X' : caseWords(deletionRequest.state),
      },
    }),
  };
};

/** Blocks somebody. The two no longer follow each other. */
export const block = (town: Town, account: string, blocked: string): void => {
  town.blocks.set(keyOf(account, blocked), { account, blocked });
  stopFollowing(town, account, `profile:${blocked}`);
  stopFollowing(town, blocked, `profile:${account}`);
};

/**
 * The data that members can download about themselves. Without their password, notes by the staff and the bytes of
 * their files.
 */
const exportOf = (town: Town, account: Account): AccountExport => {
  const { password, restriction, ...identity } = account;
  const own = <Kept extends { account: string }>(store: Map<string, Kept>) => ownedBy(store, account.id);
  return {
    identity,
    profile: town.profiles.get(account.id),
    borough: town.homes.get(account.id),
    posts: own(town.posts),
    postDrafts: own(town.postDrafts),
    feedPreferences: town.feedPreferences.get(account.id),
    recentSearches: town.searchHistory.get(account.id),
    saves: own(town.saves),
    plans: own(town.plans),
    attendance: own(town.attendance),
    participation: ownedBy(town.participation, account.id).map(({ by, ...record }) => record),
    reservations: own(town.reservations).map((held) => reservationView(town, held, false)),
    stickers: own(town.awards).map(({ by, ...award }) => award),
    stickerBook: town.bookDesigns.get(account.id),
    memories: own(town.memories),
    follows: own(town.follows),
    blocks: own(town.blocks),
    pageMemberships: own(town.memberships),
    pageRequests: own(town.claims).map(({ history, ...request }) => request),
    workListing: town.workListings.get(`person:${account.id}`),
    workInquiries: own(town.workInquiries).map(({ seen, reported, ...inquiry }) => inquiry),
    notices: own(town.notices),
    notificationPreferences: town.noticeSettings.get(account.id),
    submissions: ownedBy(town.cases, account.id).map((held) => ownCase(town, held, account)),
    uploads: own(town.media).map(mediaItem),
  };
};

/** Every record that belongs to an account or points at it. */
export const recordsOfAccount = (town: Town, id: string): { store: string; remove(): void }[] =>
  (Object.entries(town) as [string, unknown][]).flatMap(([store, records]) =>
    records instanceof Map
      ? [...records]
          .filter(
            ([key, kept]) =>
              key === id || kept?.account === id || kept?.blocked === id || kept?.target === `profile:${id}`,
          )
          .map(([key]) => ({ store, remove: () => void records.delete(key) }))
      : [],
  );

export const removeAccount = (town: Town, id: string): void => {
  disownUsedReservations(town, id);
  forgetVendor(town, id);
  for (const { replies } of town.rehearsals.values()) replies.delete(id);
  for (const [key, { owner }] of town.qualifications) if (owner === id) town.qualifications.delete(key);
  // The door still counts whoever came in, as one of its anonymous entries.
  for (const record of ownedBy(town.participation, id).filter(isEntry)) {
    // Corrections quote the member and name them in their reasons.
    const history = record.history.slice(0, 1);
    Object.assign(record, { account: undefined, by: undefined, evidence: '', latestChange: undefined, history });
    for (const [key, correction] of town.participationCorrections)
      if (correction.record === record.id) town.participationCorrections.delete(key);
  }
  for (const { remove } of recordsOfAccount(town, id)) remove();
};

export const routes = new Hono<Env>()
  .get('/account/preferences', (call) => {
    const account = member(call);
    return call.json(preferencesOf(call.var.town, account, pageOf(call, account)));
  })
  .post('/account/preferences', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const page = pageOf(call, account);
    const { revision, privacy, sharing, disconnect } = await body<AccountChange['/account/preferences']>(call);
    checkRevision(revision, page.settingsRevision, 'Your settings were changed elsewhere.');
    // The form sends every audience, but only those that differ were chosen now.
    const chosen = sections.flatMap((section) => {
      const audience = sharing?.[section];
      const isChosen = audience && audiences.includes(audience) && audience !== sectionAudience(page, section);
      return isChosen ? [[section, audience]] : [];
    });
    if (privacy) setPrivacy(town, account.id, page, privacy);
    page.sharing = { ...page.sharing, ...Object.fromEntries(chosen) };
    if (disconnect) {
      delete page.connections[disconnect];
      page.editRevision++;
    }
    page.settingsRevision++;
    return call.json(preferencesOf(town, account, page));
  })
  .get('/account/visitor', (call) => {
    const account = member(call);
    const profile = profileFor(call.var.town, undefined, account);
    if (!profile.locked) return call.json({ locked: false, profile } satisfies VisitorPreview);
    const { display_name, privacy } = pageOf(call, account);
    return call.json(
      (privacy === 'ghost'
        ? { locked: true, message: 'Visitors cannot find this page.' }
        : {
            locked: true,
            identity: { display_name, username: account.username },
            message: 'Visitors see this much and can ask to follow you.',
          }) satisfies VisitorPreview,
    );
  })
  .post('/account/blocks', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const { username, unblock } = await body<AccountChange['/account/blocks']>(call);
    const other = withUsername(town, username) ?? refuse(404, 'Nobody goes by this username.');
    if (other === account) return refuse(400, 'Choose a username other than your own.');
    if (unblock) town.blocks.delete(keyOf(account.id, other.id));
    else block(town, account.id, other.id);
    return call.json({});
  })
  .post('/account/export', (call) => call.json(exportOf(call.var.town, signedIn(call))))
  .post('/account/deletion-request', (call) => {
    const { town } = call.var;
    const { id, username } = signedIn(call);
    const asked = deletionCaseOf(town, id);
    const request = { subject: `Account deletion: @${username}`, body: 'Please delete my account.' };
    if (!asked || !isOpenCase(asked)) openCase(town, { account: id, category: 'account_deletion', ...request });
    return call.json({
      message: 'Your request was sent to K.X. Your account stays open until K.X has handled it.',
    } satisfies Told);
  })
  .post('/settings', async (call) => {
    const { town } = call.var;
    const account = signedIn(call);
    const sent = await body<AccountChange['/settings']>(call);
    provePassword(account, sent.currentPassword);
    if (!account.testAccount) {
      const email = sent.email === undefined ? account.email : freeEmail(town, sent.email, account);
      if (sent.newPassword) {
        account.password = sealed(newPassword(sent.newPassword, sent.confirmPassword));
        endOtherSessions(call, account.id);
      }
      if (email !== account.email) {
        account.email = email;
        account.verified = false;
        sendConfirmation(town, account);
      }
    }
    if (sent.disable) {
      account.disabled = true;
      endOtherSessions(call, account.id);
      beginSession(call);
    }
    return call.json({});
  })
  .post('/delete-account', async (call) => {
    const account = signedIn(call);
    const { currentPassword, confirmation, confirmPurge } = await body<AccountChange['/delete-account']>(call);
    provePassword(account, currentPassword);
    if (confirmation !== account.username) return refuse(400, 'Type your username exactly as it is.');
    if (!confirmPurge) return refuse(400, 'Confirm permanent account deletion first.');
    removeAccount(call.var.town, account.id);
    beginSession(call);
    return call.json({});
  });
