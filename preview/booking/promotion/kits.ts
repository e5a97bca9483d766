/** Release packs that are shared with the bands. A kit opens while its pack is current and its band is on the bill. */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import type {
  ArtistKit,
  ArtistKits,
  Named,
  PromoAsset,
  PromoKit,
  PromoPackage,
} from '../../../site/records/promotion-records.ts';
import { isHere } from '../../account/people.ts';
import { isCurrentPack, type Pack } from '../../operations/desk/release-packs.ts';
import { tellPeople } from '../../operations/desk-news.ts';
import { teamOf } from '../../pages/teams.ts';
import { noteActivity, type ShowAtWork } from '../../production/productions.ts';
import { changeRow, checkRow, read, rowsOn, type Sent } from '../../server/desk-records.ts';
import { type Call, type Env, member, refuse, texts } from '../../server/http.ts';
import { pageRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { isListed } from '../../shows/listings.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { confirmedLineup, sameName } from '../offers.ts';
import { paged, promoFacts, promoShow } from './access.ts';
import { exportOf, promoAssets } from './assets.ts';

/**
 * Makes a new, empty map at each call. An entry outlives its withdrawal: withdrawKit sets the flag
 * and the reason but leaves the artists in place, so a reader has to look at `withdrawn` before it
 * trusts the list.
 */
export const stores = () => ({
  /** By pack. */
  sharedKits: new Map<string, { show: string; artists: string[]; withdrawn: boolean; reason: string }>(),
});

/**
 * Turns the names of the confirmed lineup into bands with an id, in the order of the lineup. A
 * name that matches no band booked on the show or named in an offer is dropped, so an act without
 * a page cannot be given a kit. The show's own ids come first in `known`, so they win over an
 * offer when two bands have the same name.
 */
export const confirmedArtists = (town: Town, show: ShowRecord): Named[] => {
  const known = [...show.artistIds, ...rowsOn(town.offers, show.id).map(({ artistId = '' }) => artistId)];
  return confirmedLineup(town, show).flatMap((name) => {
    const id = known.find((one) => sameName(town.bands.get(one)?.name ?? '', name));
    return id ? { id, name } : [];
  });
};

/**
 * Asked again at each sharing and each opening, and never stored. That is why nothing has to be
 * revoked when a show changes: the stale pack simply stops passing here.
 */
const isShareable = (town: Town, show: ShowRecord, pack: Pack): boolean =>
  pack.status === 'approved' && isCurrentPack(town, show, pack);

/**
 * A pack lists versions, not exports, so an export's `version` is compared with the ids in the
 * pack. A flyer that has moved on to another version drops out, even though its export is still
 * there and ready.
 */
const exportsIn = (town: Town, { show, assets }: Pack): PromoAsset[] =>
  promoAssets(town, show).filter(({ ready, version }) => ready && assets.some(({ id }) => id === version));

/** Only flyers with a permission to reuse them. One that was merely uploaded has no creator to give it. */
const licensed = (town: Town, pack: Pack): PromoAsset[] => exportsIn(town, pack).filter(({ usage }) => usage);

/**
 * Gives an empty string when nothing is left out, and otherwise starts with a space, because
 * plannedSharing glues it to the end of a sentence.
 */
const leftOut = (town: Town, pack: Pack): string => {
  const formats = exportsIn(town, pack).flatMap(({ usage, format }) => (usage ? [] : format));
  return formats.length
    ? ` Left out, with no creator credit or reuse permission on record: ${formats.join(', ')}. To record them, assign the flyer to its artist and configure its commission.`
    : '';
};

/**
 * Lists the show's packs in reverse order, shared or not. One that was not shared gets no artists
 * and `shareWithdrawn: false`. After a withdrawal the artists are still named, so the two have to
 * be read together.
 */
export const kitsOf = (town: Town, show: ShowRecord): PromoKit[] =>
  rowsOn(town.releasePacks, show.id)
    .reverse()
    .map((pack) => {
      const { id, version, revision, status } = pack;
      const { artists = [], withdrawn = false } = town.sharedKits.get(id) ?? {};
      const current = isCurrentPack(town, show, pack);
      return { id, version, revision, status, current, sharedArtists: artists, shareWithdrawn: withdrawn };
    });

/**
 * Undefined unless the show is listed and has a pack that is approved and current.
 */
export const packageOf = (town: Town, show: ShowRecord): PromoPackage | undefined => {
  const pack = rowsOn(town.releasePacks, show.id).find((one) => isShareable(town, show, one));
  if (!pack || !isListed(show)) return undefined;
  const { id, version, revision, credits, copy } = pack;
  // `||` and not `??`, so that an empty Instagram text is passed over as well. With Instagram ''
  // and Discord 'Doors at seven', the caption is 'Doors at seven'; with no text at all it is ''.
  const caption = copy.Instagram || (Object.values(copy).find(Boolean) ?? '');
  return {
    id,
    version,
    revision,
    credits,
    caption,
    link: path`/community/show/${show.id}`,
    assets: licensed(town, pack),
  };
};

/**
 * A pack of another show gets the same 404 as one that does not exist, and this comes before the
 * row is checked.
 */
export const packOn = ({ town, show }: ShowAtWork, id: string, sent: Sent): Pack => {
  const pack = town.releasePacks.get(id);
  if (pack?.show !== show.id) return refuse(404, 'This release pack is no longer on this show.');
  checkRow(pack, sent);
  return pack;
};

const recipientsOf = (town: Town, band: string): string[] =>
  teamOf(town, `artist:${band}`).flatMap(({ account }) => {
    const person = town.accounts.get(account);
    return person && isHere(person) ? account : [];
  });

/**
 * Checks everything while it plans and writes nothing until `apply` is called. The routes hand the
 * plan to twoSteps; the sample data applies it directly.
 */
export const plannedSharing = (work: ShowAtWork, pack: Pack, sent: Sent) => {
  const { town, account, show } = work;
  if (!isShareable(town, show, pack)) refuse(409, 'This pack is no longer approved and current.');
  const confirmed = confirmedArtists(town, show);
  // The set drops repeated ids, which would otherwise be stored and told twice. A single
  // unconfirmed artist refuses the whole request, so no part of a choice is shared.
  const artists = [...new Set(texts(sent.artists))].map(
    (id) => confirmed.find((one) => one.id === id) ?? refuse(409, 'One of these artists is no longer confirmed.'),
  );
  if (!artists.length) refuse(400, 'Choose at least one artist.');
  const reason = read.needed(read.text, 'Say why these artists need this kit.')(sent.reason);
  const audience = artists.map(({ id, name }) => ({ name, recipients: recipientsOf(town, id) }));
  const effect = `These artists’ teams can open pack v${pack.version} in the app. Whoever has it already keeps it. It closes when the show’s facts, artwork or posting dates change.${leftOut(town, pack)}`;
  return {
    revision: audience,
    preview: { effect, audience, assets: licensed(town, pack) },
    // Sharing adds and cannot take a band away. With a shared before and a and b chosen, b is
    // added, a and b are stored, and b's team alone is told. After a withdrawal `had` is empty:
    // the chosen bands count as new and are told again, and the others stay out.
    apply() {
      const before = town.sharedKits.get(pack.id);
      const had = before?.withdrawn === false ? before.artists : [];
      const added = artists.map(({ id }) => id).filter((id) => !had.includes(id));
      town.sharedKits.set(pack.id, { show: show.id, artists: [...had, ...added], withdrawn: false, reason });
      noteActivity(town, show.id, account.id, `Promo kit ${pack.version} shared`);
      for (const id of added)
        tellPeople(
          work,
          recipientsOf(town, id),
          'your promo kit is ready',
          path`#/work/marketing/artist/${id}/pack/${pack.id}`,
        );
      return { id: changeRow(pack).id };
    },
  };
};

/**
 * Closes the pack for all its bands at once. A second withdrawal is refused, so the first reason
 * is not overwritten.
 */
export const withdrawKit = ({ town, account, show }: ShowAtWork, pack: Pack, sent: Sent): void => {
  const shared = town.sharedKits.get(pack.id);
  if (!shared || shared.withdrawn) refuse(409, 'This kit is not shared.');
  const reason = read.needed(read.text, 'Say why this kit is withdrawn.')(sent.reason);
  if (sent.confirm !== true) refuse(400, 'Confirm that this kit is disabled for its collaborators.');
  Object.assign(shared ?? {}, { withdrawn: true, reason });
  noteActivity(town, show.id, account.id, `Promo kit ${changeRow(pack).version} withdrawn`);
};

/** The band of a call, and the kits that it can open. Refuses everybody outside its team. */
const kitsFor = (call: Call) => {
  const { town } = call.var;
  const id = call.req.param('artist') ?? '';
  if (!pageRights(town, member(call), `artist:${id}`).member) refuse(403, 'Promo kits are for this artist’s team.');
  const kits = [...town.sharedKits].flatMap(([packId, { artists, withdrawn }]) => {
    // A share that is withdrawn or meant for others yields no pack, which leaves `show` empty too
    // and drops out below.
    const pack = withdrawn || !artists.includes(id) ? undefined : town.releasePacks.get(packId);
    const show = town.shows.get(pack?.show ?? '');
    // The share alone opens nothing. Pack and lineup are judged as they are now, so a band that
    // leaves the bill loses its kits without any change to the stored share.
    const isOpen = pack && show && isShareable(town, show, pack);
    return isOpen && confirmedArtists(town, show).some((one) => one.id === id) ? { pack, show } : [];
  });
  return { town, artist: { name: town.bands.get(id)?.name ?? 'Artist' }, kits };
};

/**
 * Searches the kits that kitsFor has already let through, so an id typed into the address meets
 * the same checks as the list.
 */
const kitFor = (call: Call) => {
  const { town, kits } = kitsFor(call);
  const kit = kits.find(({ pack }) => pack.id === call.req.param('pack'));
  return kit ? { town, ...kit } : refuse(404, 'This kit was withdrawn, or its release pack is out of date.');
};

export const routes = new Hono<Env>()
  .basePath('/workspace/marketing/artist/:artist')
  .get('/', (call) => {
    const { artist, kits } = kitsFor(call);
    const rows = kits
      .map(({ pack: { id, version }, show: { title, date } }) => ({ id, version, event: { title, date } }))
      .sort((one, other) => other.event.date.localeCompare(one.event.date));
    return call.json({ artist, rows: paged(call, rows, 20) } satisfies ArtistKits);
  })
  .get('/pack/:pack', (call) => {
    const { town, pack, show } = kitFor(call);
    // Empty credits stay empty, so the notice does not begin with a blank line.
    const credits = pack.credits && `${pack.credits}\n`;
    return call.json({
      copy: pack.copy,
      assets: licensed(town, pack),
      event: { ...promoFacts(town, show), timeZone: promoShow(show).timeZone },
      notice: `${credits}Use these as they stand and keep the creator’s credit. The kit closes when the show’s facts, artwork or posting dates change.`,
    } satisfies ArtistKit);
  })
  .get('/pack/:pack/asset/:asset', async (call) => {
    // The export is sought among the licensed ones, not among the show's exports, so the download
    // offers no more than the kit's page does.
    const { town, pack } = kitFor(call);
    return call.json(await exportOf(town, licensed(town, pack), call.req.param('asset'), call.req.query('version')));
  });
