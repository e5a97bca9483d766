/** Granting looks. A pack is one grant, which brings the keys of all its options with it. */
import { Hono } from 'hono';
import { cosmeticPresets } from '../../../site/account/shared/community-cosmetic-presets.ts';
import { profileCosmeticGroups, profileFonts } from '../../../site/account/shared/community-customization.ts';
import { bookCosmeticGroups, bookOptionKey, restrictedBookOption } from '../../../site/book/shared/book-design.ts';
import type {
  CosmeticChoice,
  CustomizationGrants,
  MemberCosmetics,
} from '../../../site/records/member-desk-records.ts';
import type { Account } from '../../account/people.ts';
import { packKeys } from '../../book/packs.ts';
import { body, checkRevision, type Env, refuse, texts } from '../../server/http.ts';
import { administrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { auditMember, reasonFrom } from './changes.ts';
import { takeOffLooks, tellMember } from './plans.ts';
import { memberInScope, numberFor } from './standing.ts';

/**
 * Both are keyed by account id. An account without an entry counts as having nothing ticked, not
 * as an error.
 */
export const stores = () => ({
  /** The granted packs and options by account. A page's `cosmeticAccess` also has the options that come with a pack. */
  cosmeticGrants: new Map<string, string[]>(),
});

const profileGroups: Record<string, string> = {
  font: 'Profile fonts',
  accent: 'Profile accents',
  surface: 'Profile surface colors',
  background: 'Profile backgrounds',
  frame: 'Profile frames',
  photoStyle: 'Profile photo treatments',
  bannerStyle: 'Profile banner treatments',
};

/**
 * Only entries marked `admin` become choices. The id joins prefix and value, so the value
 * `stompbox` under `profile:frame` gives `profile:frame:stompbox`.
 */
const restricted = (prefix: string, group: string, list: typeof profileFonts): CosmeticChoice[] =>
  list.filter(({ admin }) => admin).map(({ value, label }) => ({ id: `${prefix}:${value}`, label, group }));

/**
 * These ids are the same strings that a page holds in `cosmeticAccess`. Changing a prefix would
 * cut stored access off from its option.
 */
const options: CosmeticChoice[] = [
  ...Object.entries(profileCosmeticGroups).flatMap(([name, list]) =>
    restricted(`profile:${name}`, profileGroups[name] ?? name, list),
  ),
  ...bookCosmeticGroups.flatMap(({ name: group, table }) =>
    Object.entries(table)
      .filter(([value]) => restrictedBookOption(table, value))
      .map(([value, label]) => ({ id: bookOptionKey(table, value), label, group })),
  ),
  ...restricted('book:noteFont', 'Book note fonts', profileFonts),
];

const optionIds = new Set(options.map(({ id }) => id));

/**
 * A pack's keys lose their duplicates and any key that is not an option above, so a pack cannot
 * bring something the desk does not list.
 */
const packs: CosmeticChoice[] = cosmeticPresets.map(({ id, name }) => ({
  id: `pack:${id}`,
  label: name,
  includes: [...new Set(packKeys(id))].filter((key) => optionIds.has(key)),
}));

/**
 * The order matters: `cosmeticsOf` filters this list, so the same set of grants gives the same
 * `ids`, and the same revision, in whatever order they were ticked.
 */
const grantable = [...packs, ...options].map(({ id }) => id);

const includedIn = (ids: readonly string[]): string[] =>
  packs.flatMap(({ id, includes = [] }) => (ids.includes(id) ? includes : []));

/**
 * Works out what was granted by itself from what the page holds. With `pack:pedal` held, an option
 * from that pack is listed in `ids` only if it was ticked too. An option held with neither a tick
 * nor a pack to explain it is listed as well.
 */
export const cosmeticsOf = (town: Town, { id }: Account): MemberCosmetics => {
  const held = town.profiles.get(id)?.cosmeticAccess ?? [];
  const ticked = town.cosmeticGrants.get(id) ?? [];
  const included = includedIn(held);
  const ids = grantable.filter((key) => held.includes(key) && (ticked.includes(key) || !included.includes(key)));
  return { packs, options, ids, revision: numberFor(ids) };
};

export const routes = new Hono<Env>().put('/admin/members/:id/customization', async (call) => {
  const { town } = call.var;
  const actor = administrator(call);
  const sent = await body<CustomizationGrants>(call);
  const account = memberInScope(town, actor, call.req.param('id'));
  const page = town.profiles.get(account.id) ?? refuse(404, 'This account has no page.');
  const changing = { town, actor, account, reason: reasonFrom(sent.reason) };
  // Duplicates go first, or one look sent twice would be counted twice in `added`.
  const ids = [...new Set(texts(sent.ids))];
  if (!ids.every((id) => grantable.includes(id))) refuse(400, 'One of these looks cannot be granted.');
  const before = cosmeticsOf(town, account);
  const added = ids.filter((id) => !before.ids.includes(id)).length;
  const removed = before.ids.filter((id) => !ids.includes(id)).length;
  // Nothing left to change. A retry gets here with an old revision, which the check below would refuse.
  if (!added && !removed) return call.json({});
  checkRevision(sent.revision, before.revision, 'This member’s customization access changed since you opened it.');
  // The ticked ids are kept as sent and the page gets them with the packs opened up. Both must be
  // written together, because `cosmeticsOf` compares the two.
  town.cosmeticGrants.set(account.id, ids);
  page.cosmeticAccess = [...new Set([...ids, ...includedIn(ids)])];
  // Has to follow the new `cosmeticAccess`, since a look comes off when the page no longer has
  // access to it.
  takeOffLooks(town, account);
  auditMember(changing, 'member.customization', `granted ${added} and withdrew ${removed} looks of`);
  // A change that only withdraws looks sends no such notice.
  if (added) tellMember(changing, 'New looks are unlocked for your page and your Sticker Book.', '#/edit');
  return call.json({});
});
