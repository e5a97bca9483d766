/** Reading members' pages, and saving one's own. */

import { Hono } from 'hono';
import {
  appearanceChoice,
  hometownChoice,
  profileBackgrounds,
  profileBannerStyles,
  profileColors,
  profileFonts,
  profileFrames,
  profilePhotoStyles,
  profileSurfaceColors,
} from '../../site/account/shared/community-customization.ts';
import { profileTrack, sectionLayout } from '../../site/account/shared/profile-presentation.ts';
import type { PhotoCredit } from '../../site/kit/widgets/photo-credits.ts';
import { asksForActions } from '../../site/pages/shared/page-vocabulary.ts';
import type { ProfileContent, ProfileOptions, ProfileReview, ProfileType } from '../../site/records/profile-records.ts';
import { visitedBook } from '../book/book-pages.ts';
import { sceneChoices } from '../cities/scenes.ts';
import { photographers } from '../community/catalogue.ts';
import { claimPageName } from '../pages/access/claims.ts';
import { archivedMark } from '../pages/teams.ts';
import { ownMedia } from '../posts/media.ts';
import { genres, services } from '../sample/roster.ts';
import { body, checkRevision, type Env, member, ownedBy, refuse, text, texts } from '../server/http.ts';
import { isAdministrator, mayMeet } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { profileKey, receiveRequest } from '../staff/reviews/review-files.ts';
import { freeUsername } from './accounts.ts';
import { type Account, withUsername } from './people.ts';
import { recredit } from './portfolio.ts';
import { setPrivacy } from './preferences.ts';
import { type MemberPage, newPage, ownProfile, profileFor } from './profile-view.ts';

/* ---- What people send ---- */

const lengths = {
  display_name: 60,
  pronouns: 60,
  bio: 1200,
  firstShowMemory: 350,
  backgroundCredit: 120,
  backgroundCreditUrl: 500,
  business: 1000,
  featured_artist_note: 120,
} satisfies Partial<Record<keyof MemberPage, number>>;

/**
 * Each look with its options and the value to fall back on. Both saving and taking off locked
 * looks run through this table, so a look that is added here is covered by both.
 */
const looks = {
  accent: [profileColors, 'white'],
  font: [profileFonts, 'scene'],
  fontColor: [profileSurfaceColors, 'default'],
  background: [profileBackgrounds, 'plain'],
  backgroundColor: [profileSurfaceColors, 'default'],
  frame: [profileFrames, 'plain'],
  photoStyle: [profilePhotoStyles, 'plain'],
  photoColor: [profileSurfaceColors, 'default'],
  bannerStyle: [profileBannerStyles, 'plain'],
  bannerColor: [profileSurfaceColors, 'default'],
} as const;

/**
 * Lists of plain texts. A list that is sent replaces the stored one as a whole.
 */
const lists = [
  'genres',
  'categories',
  'music_links',
  'shop_links',
  'booking_links',
  'portfolio_links',
  'favorite_genres',
  'favorite_artist_ids',
] as const;

/**
 * Positions between 0 and 100; a new page starts in the middle, at 50.
 */
const crops = ['bannerX', 'bannerY', 'backgroundX', 'backgroundY'] as const;
const pictures = ['photo', 'banner', 'backgroundPhoto'] as const;
const flags = ['historyPublic', 'futurePublic', 'bookPublic'] as const;
/**
 * The types that members can pick for themselves. Saved types follow this order, whatever order
 * was sent.
 */
const chosenTypes: ProfileType[] = ['fan', 'vendor', 'photographer'];

/** Only photographers wait for approval. */
const firstReview = (type: ProfileType): ProfileReview => ({
  type,
  status: type === 'photographer' ? 'draft' : 'approved',
});

/**
 * An address that cannot be parsed gives null and is refused just like one with another scheme.
 * What is kept is the parsed form, which can differ a little from what was typed.
 */
const secure = (address: unknown): string => {
  const url = URL.parse(String(address).trim());
  return url?.protocol === 'https:' ? url.href : refuse(400, `Links begin with https://, unlike “${address}”.`);
};

/** Resets the looks of a page for which its owner has lost the keys. */
export const takeOffLockedLooks = (account: Account, page: MemberPage): void => {
  const access = isAdministrator(account) || page.cosmeticAccess;
  // `Object.entries` forgets the exact types. The cast treats each row like that of `accent`, so
  // that one loop can handle them all.
  for (const [field, [options, fallback]] of Object.entries(looks) as [
    keyof typeof looks,
    (typeof looks)['accent'],
  ][]) {
    const allowed = appearanceChoice(options, page[field], fallback, access);
    // Changes the stored page in place and counts each reset look: two looks taken off at revision
    // 4 lead to revision 6. A draft from before can then no longer be saved and bring the looks
    // back.
    if (allowed !== page[field]) Object.assign(page, { [field]: allowed, editRevision: page.editRevision + 1 });
  }
};

/** Takes the fields that were sent; those left out stay as they are. */
const edited = (town: Town, account: Account, page: MemberPage, sent: Partial<ProfileContent>): MemberPage => {
  // All changes go to a copy. If a later field is refused, the stored page is still as it was. The
  // copy is shallow, so nested values must be replaced here and not changed in place.
  const next = { ...page };
  for (const [field, longest] of Object.entries(lengths) as [keyof typeof lengths, number][])
    if (field in sent) next[field] = text(sent[field], longest);
  // Looks at the merged page, so a save without a name passes as long as the page has one already.
  if (!next.display_name) refuse(400, 'Enter a display name.');
  const access = isAdministrator(account) || page.cosmeticAccess;
  for (const [field, [options, fallback]] of Object.entries(looks) as [keyof typeof looks, (typeof looks)['accent']][])
    if (field in sent) next[field] = appearanceChoice(options, sent[field], fallback, access);
  for (const field of lists) if (field in sent) next[field] = texts(sent[field]);
  // Out of range is moved to the nearest end and nonsense becomes 0: 130 gives 100, -5 gives 0,
  // `abc` gives 0, and null gives 50.
  for (const field of crops)
    if (field in sent) next[field] = Math.min(100, Math.max(0, Number(sent[field] ?? 50) || 0));
  for (const field of flags) if (field in sent) next[field] = Boolean(sent[field]);
  for (const field of pictures) {
    // Undefined leaves the picture alone, and an empty id takes it off without a look into the
    // library. A different picture has to be the member's own.
    const id = sent[field];
    // The picture that is set may have been deleted from the library since.
    if (id && id !== page[field]) ownMedia(town, account, id);
    if (id !== undefined) next[field] = id;
  }
  if (sent.songUrl !== undefined)
    next.songUrl = profileTrack(sent.songUrl) ?? refuse(400, 'Choose a Spotify track link for your song.');
  // Rows without an address are dropped, so an unfinished row in the form does not block the save.
  // An empty list removes all links.
  if (sent.links)
    next.links = sent.links
      .filter(({ url }) => url)
      .map(({ label, url }) => ({ label: text(label, 80), url: secure(url) }));
  // Replaces all connections at once: a platform that is missing or has an empty address is gone
  // afterwards.
  if (sent.connections)
    next.connections = Object.fromEntries(
      Object.entries(sent.connections).flatMap(([platform, url]) => (url ? [[platform, secure(url)]] : [])),
    );
  if (sent.sections) next.sections = sectionLayout(sent.sections);
  // Everybody stays a fan, and types that are not on offer are ignored. Sending `photographer` and
  // `vendor` gives `fan`, `vendor`, `photographer`.
  if (sent.types) next.types = chosenTypes.filter((type) => type === 'fan' || sent.types?.includes(type));
  // Starts from the awarded badges, so nobody can show one that they were not given. An empty list
  // counts as sent and hides them all.
  if (sent.publicRoles) next.publicRoles = page.roles.filter((role) => sent.publicRoles?.includes(role));
  if (sent.hometown !== undefined) next.hometown = hometownChoice(sent.hometown);
  if (sent.profileMotion) next.profileMotion = sent.profileMotion === 'reduced' ? 'reduced' : 'system';
  if (sent.contactPreference) next.contactPreference = sent.contactPreference;
  // A scene that does not exist clears the choice and does not stop the save.
  if (sent.profileSceneId !== undefined)
    next.profileSceneId = town.scenes.has(String(sent.profileSceneId)) ? sent.profileSceneId : '';
  // Must come after the loop over `lists`, because it reads the favorites that were just saved.
  // That way a new favorite can be featured in the same save.
  if (sent.featured_artist_id !== undefined)
    next.featured_artist_id = next.favorite_artist_ids.includes(sent.featured_artist_id) ? sent.featured_artist_id : '';
  // Brings the reviews in line with the types. If an approved photographer sends only `vendor`,
  // the photographer's review goes and an approved one for `vendor` is added. Choosing
  // `photographer` again later starts over with a draft.
  const reviewed = next.reviews.map(({ type }) => type);
  next.reviews = [
    ...next.reviews.filter(({ type }) => next.types.includes(type)),
    ...next.types.filter((type) => !reviewed.includes(type)).map(firstReview),
  ];
  return next;
};

type SentPhoto = PhotoCredit & { id: string; caption: string };

/**
 * What the editor of a page offers to choose from. Archived artists and venues get a mark and stay
 * in the list. Requests are the member's own claims, without those that came from an invitation.
 */
const optionsFor = (town: Town, account: Account): ProfileOptions => ({
  scenes: sceneChoices(town),
  editorCatalog: {
    artists: [...town.bands.values()].map(({ id, name, genres }) => ({
      id,
      name,
      genres,
      ...archivedMark(town, `artist:${id}`),
    })),
    venues: [...town.venues.values()].map(({ id, name }) => ({ id, name, ...archivedMark(town, `venue:${id}`) })),
    categories: { genres, services },
  },
  photographers: photographers(town, account),
  requests: ownedBy(town.claims, account.id)
    .filter(({ invitedBy, requestType }) => !invitedBy && asksForActions(requestType))
    .map((claim) => ({ kind: claim.kind, name: claimPageName(town, claim), status: claim.status })),
});

/**
 * Stores the first page before handing it out, so that callers who change the returned object
 * change what is kept.
 */
const pageOf = (town: Town, account: Account): MemberPage => {
  const page = town.profiles.get(account.id) ?? newPage(account.username);
  town.profiles.set(account.id, page);
  return page;
};

export const routes = new Hono<Env>()
  .get('/profiles/:username', (call) => {
    const { town } = call.var;
    const viewer = member(call);
    const account = withUsername(town, call.req.param('username'));
    const asBook = call.req.query('stickerBook') === '1';
    // With `stickerBook=1` members get their own book the way a visitor would, so that case goes
    // on to the code below.
    if (account === viewer && !asBook) return call.json(ownProfile(town, account));
    // For anybody but an administrator, `adminView` has no effect and they get the ordinary view.
    const asAdministrator = call.req.query('adminView') === '1' && isAdministrator(viewer);
    // The same answer for a name that nobody has and for a member whom the viewer may not meet, so
    // it does not tell which of the two it is.
    if (!account || !(asAdministrator || mayMeet(town, viewer, account)))
      return refuse(404, 'This page is not available.');
    return call.json(asBook ? visitedBook(town, viewer, account) : profileFor(town, viewer, account, asAdministrator));
  })
  .get('/profile-presentation', (call) => {
    return call.json(optionsFor(call.var.town, member(call)));
  })
  .put('/profile', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const page = pageOf(town, account);
    const sent = await body<ProfileContent & { editRevision: number; portfolio: SentPhoto[] }>(call);
    // Comes before the first change, so an outdated draft leaves everything as it was.
    checkRevision(sent.editRevision, page.editRevision, 'Your page has a newer version.');
    const next = edited(town, account, page, sent);
    // Test accounts keep their username; a new one is passed over without an error.
    if (sent.username && !account.testAccount) account.username = freeUsername(town, sent.username, account);
    // Works on `next`, which is not stored yet, so what it changes on the page is kept together
    // with the other edits.
    if (sent.privacy) setPrivacy(town, account.id, next, sent.privacy);
    for (const photo of sent.portfolio ?? []) recredit(town, account, photo);
    // Counted from the stored page, so one save is one step.
    next.editRevision = page.editRevision + 1;
    town.profiles.set(account.id, next);
    // Reads the page from the town again, which is why the new one has to be stored first.
    return call.json(ownProfile(town, account));
  })
  .post('/profile/submit', (call) => {
    const { town } = call.var;
    const account = member(call);
    for (const review of pageOf(town, account).reviews) {
      // Approved and waiting reviews are passed over, so submitting twice does not file a second
      // request for the same type.
      if (review.status !== 'draft' && review.status !== 'rejected') continue;
      review.status = 'pending';
      // The note belongs to the earlier decision and no longer fits a review that is waiting
      // again.
      delete review.note;
      receiveRequest(town, profileKey(account.id, review.type), account.id);
    }
    return call.json({});
  })
  .post('/profile/approval-seen', (call) => {
    pageOf(call.var.town, member(call)).approvalNoticeSeen = true;
    return call.json({});
  });
