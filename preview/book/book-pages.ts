/** Reading a sticker book, breaking its seals, and choosing the stickers that the member's page shows. */
import { Hono } from 'hono';
import { FEATURED_LIMIT } from '../../site/account/shared/community-customization.ts';
import { sectionAudience } from '../../site/account/shared/sharing-copy.ts';
import { visitorCopy } from '../../site/book/shared/spread-sharing.ts';
import { openedAwards } from '../../site/book/shared/sticker-rules.ts';
import type { BookSpread, SpreadExport } from '../../site/records/book-design-records.ts';
import type { Profile } from '../../site/records/profile-records.ts';
import type { StickerBook, StickersOpened } from '../../site/records/sticker-records.ts';
import { type Account, withUsername } from '../account/people.ts';
import { ownProfile, profileFor } from '../account/profile-view.ts';
import { body, type Env, keyOf, member, ownedBy, refuse, texts } from '../server/http.ts';
import { mayMeet, opensPage, seesSection } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { attendanceOf } from './attendance.ts';
import { accessOf, designOf, type KeptDesign, toldDesign } from './book-design.ts';
import { offeredStickers } from './sticker-catalogue.ts';
import { evidenceOf, progressTowards } from './sticker-progress.ts';
import { bookOf, sealedOf, shownBook } from './stickers.ts';

/**
 * Unpublished tiers are left out here, so neither the member's own book nor a visitor's view lists
 * them.
 */
const tiersOf = (town: Town) =>
  [...town.stickers.values()].filter(({ series, published }) => published && series === 'kx-attendance');

/**
 * Gathers the member's own view, so nothing is withheld: sealed stickers are listed and the design
 * is not cut down. Progress covers just the offered stickers with no entry in `town.awards`. A
 * sealed sticker already has its entry, so it leaves the progress list before its seal is broken.
 */
const ownBook = (town: Town, account: Account): StickerBook => {
  // This may be undefined. The featured list then falls back to an empty one, and
  // `sectionAudience` has to cope with a missing page.
  const page = town.profiles.get(account.id);
  const evidence = evidenceOf(town, account.id);
  return {
    book: bookOf(town, account.id),
    unopenedStickers: sealedOf(town, account.id),
    progress: offeredStickers(town)
      .filter(({ id }) => !town.awards.has(keyOf(account.id, id)))
      .map((definition) => ({ definition, value: progressTowards(definition, evidence) })),
    attendanceTotal: attendanceOf(town, account.id).length,
    attendanceTiers: tiersOf(town),
    featured: page?.featured ?? [],
    bookPublic: sectionAudience(page, 'book') !== 'only_you',
    bookDesign: toldDesign(designOf(town, account.id)),
    cosmeticAccess: accessOf(town, account),
  };
};

/** A shared spread as others get it: the stickers that they may see, and the notes that were shared one by one. */
const sharedCopy = (spread: BookSpread, shown: ReadonlySet<string>): BookSpread =>
  visitorCopy({ ...spread, entries: spread.entries.filter(({ sticker }) => shown.has(sticker)) });

/**
 * Cuts a design down to what `shown` allows, as a new object, because the kept design must stay
 * whole for its owner. A hidden cover sticker becomes an empty string, while a hidden category
 * cover loses its whole entry. Unshared spreads are dropped before `sharedCopy` trims the rest.
 */
const visitedDesign = (design: KeptDesign, shown: ReadonlySet<string>): KeptDesign => ({
  ...design,
  cover: { ...design.cover, sticker: shown.has(design.cover.sticker) ? design.cover.sticker : '' },
  categoryCovers: Object.fromEntries(Object.entries(design.categoryCovers).filter(([, id]) => shown.has(id))),
  browsing: {},
  spreads: design.spreads.filter(({ shared }) => shared).map((spread) => sharedCopy(spread, shown)),
});

/** A member's page with their book, as far as the viewer may see it. */
export const visitedBook = (town: Town, viewer: Account, owner: Account): Profile => {
  const profile = profileFor(town, viewer, owner);
  // Without a book in the profile there is nothing to decorate, so neither tiers nor design are
  // added and the viewer learns nothing of them.
  if (!profile.book) return profile;
  // Taken from the profile already made for this viewer, not from the owner's awards, so the
  // design cannot reveal a sticker that the book beside it leaves out.
  const shown = new Set(openedAwards(profile).map(({ id }) => id));
  return {
    ...profile,
    attendanceTiers: profile.attendanceHidden ? [] : tiersOf(town),
    bookDesign: toldDesign(visitedDesign(designOf(town, owner.id), shown)),
  };
};

/**
 * Both must hold: an open page may still have a closed book. The viewer is undefined when nobody
 * is signed in.
 */
const readsBook = (town: Town, viewer: Account | undefined, owner: Account): boolean =>
  opensPage(town, viewer, owner) && seesSection(town, viewer, owner, 'book');

/** Whether `<member>:<sticker>` names a sticker that the viewer finds in that member's book. */
export const seesAward = (town: Town, viewer: Account | undefined, item: string): boolean => {
  // For `ab12:crew` the account is `ab12` and the sticker `crew`. Without a colon the sticker is
  // undefined and matches no id, so the answer is false.
  const [account = '', sticker] = item.split(':');
  const owner = town.accounts.get(account);
  if (!owner || !readsBook(town, viewer, owner)) return false;
  // Seeing the book is not enough for stickers that tell of attendance: that section has an
  // audience of its own, passed on as the last argument.
  return shownBook(town, account, seesSection(town, viewer, owner, 'attendance')).some(({ id }) => id === sticker);
};

export const routes = new Hono<Env>()
  .get('/sticker-book', (call) => call.json(ownBook(call.var.town, member(call))))
  .post('/sticker-opening', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const { id, all } = await body<{ id: string; all: boolean }>(call);
    // The body is unchecked input, so `all` counts only when it is exactly true; the string "true"
    // falls back to matching by `id`.
    const awards = ownedBy(town.awards, account.id).filter((award) => all === true || award.sticker === id);
    if (!awards.length && all !== true) refuse(404, 'This sticker is not in your book.');
    // A sticker that is already open is not an error: the answer to the first try may have been lost.
    const opened = awards.filter(({ sealed }) => sealed);
    // Clears the seal on the stored awards themselves. `opened` was filtered beforehand, so it
    // still names them; a repeated request finds no seals and answers with an empty list.
    for (const award of opened) award.sealed = false;
    return call.json({ opened: opened.map(({ sticker }) => sticker) } satisfies StickersOpened);
  })
  .put('/profile/featured', async (call) => {
    const { town } = call.var;
    const account = member(call);
    const sent = await body(call);
    if (!Array.isArray(sent.featured)) refuse(400, 'Choose the stickers to feature.');
    // Duplicates go before the limit is checked, so `a, a, b` counts as two. The order of first
    // mention is kept.
    const featured = [...new Set(texts(sent.featured))];
    // The member's own book is read with attendance included, whatever audience that section has.
    const opened = new Set(shownBook(town, account.id, true).map(({ id }) => id));
    if (featured.length > FEATURED_LIMIT) refuse(400, `Feature up to ${FEATURED_LIMIT} stickers.`);
    if (!featured.every((id) => opened.has(id))) refuse(400, 'Feature only stickers that you have opened.');
    const page = town.profiles.get(account.id) ?? refuse(404, 'This page is not available.');
    // Replaces the whole list, and comes after every refusal, so a refused request leaves the old
    // choice in place. An empty list passes the checks and clears it.
    page.featured = featured;
    return call.json(ownProfile(town, account));
  })
  .get('/sticker-book/spread-share', (call) => {
    const { town } = call.var;
    const viewer = member(call);
    const owner = withUsername(town, call.req.query('username'));
    const spread = owner && designOf(town, owner.id).spreads.find(({ id }) => id === call.req.query('id'));
    // An unknown member, an unknown spread, an unshared one and a closed book all get the same
    // answer, so the reply does not tell which it was.
    if (!spread?.shared || !owner || !mayMeet(town, viewer, owner) || !readsBook(town, viewer, owner))
      return refuse(404, 'This spread is not shared.');
    // The file is made to be passed on, so even its owner gets only what their audience may see.
    const withShows =
      seesSection(town, viewer, owner, 'attendance') &&
      sectionAudience(town.profiles.get(owner.id), 'attendance') !== 'only_you';
    // Serves twice: its keys decide which entries stay on the spread, and its values supply the
    // names and artwork.
    const awards = new Map(
      openedAwards({ book: shownBook(town, owner.id, withShows) }).map(({ id, definition }) => [id, definition]),
    );
    const { name, layout, arranged, entries, captions } = sharedCopy(spread, new Set(awards.keys()));
    return call.json({
      owner: owner.username,
      name,
      layout,
      arranged,
      stickers: entries.map(({ sticker, placement, note }) => {
        // Entries were filtered by the keys of `awards`, so the lookup is expected to succeed; the
        // defaults satisfy the type. Credit and note are left out altogether when empty.
        const { name = '', artwork = '', artistCredit } = awards.get(sticker) ?? {};
        return {
          name,
          artwork,
          placement,
          ...(artistCredit && { artistCredit }),
          ...(note?.text && { note: note.text }),
        };
      }),
      notes: captions.flatMap(({ text }) => text || []),
    } satisfies SpreadExport);
  });
