/**
 * The instructions that production has approved for one artist of a show. The roles workspace calls them visit
 * instructions.
 */
import { advanceSections } from '../../site/booking/shared/packet-words.ts';
import type { AdvancePacket, PacketContent, PacketLink } from '../../site/records/booking-records.ts';
import { tellPeople } from '../operations/desk-news.ts';
import { factsBasis } from '../operations/show-facts.ts';
import { advanceHref, teamIds } from '../pages/advances.ts';
import { checkProduction, noteActivity, type ShowAtWork } from '../production/productions.ts';
import { checkRow, fieldsFrom, read, rowsOn, type Sent, type ShowRow, saveRow } from '../server/desk-records.ts';
import { refuse, text } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { isOff } from '../staffing/shifts/shifts.ts';
import { confirmedLineup, offerTo, sameName } from './offers.ts';

/** The `revision` is also the packet's version. */
export interface Packet extends ShowRow, AdvancePacket {
  artistId: string;
  /** The facts of the show that it was approved for. */
  basis: string;
  by: string;
  at: string;
  reason: string;
  /** The signature of what each reader has acknowledged, by account. */
  readBy: Record<string, string>;
  /** `content` is what the link shows; `key` is only a digest of its secret. */
  links: (PacketLink & { key: string; content: PacketContent })[];
}

export const stores = () => ({ packets: new Map<string, Packet>() });

export const packetOf = (town: Town, show: string, band: string): Packet | undefined =>
  rowsOn(town.packets, show).find(({ artistId }) => artistId === band);

export const isStale = (town: Town, { show, basis }: Packet): boolean => basis !== factsBasis(town, show);

export const isExpired = (town: Town, { expiresAt }: { expiresAt: string }): boolean =>
  Boolean(expiresAt) && expiresAt <= town.clock.stamp();

/** Whether the packet can be acknowledged, downloaded and shared. */
export const isCurrent = (town: Town, packet: Packet): boolean =>
  !packet.withdrawn && !isStale(town, packet) && !isExpired(town, packet);

/**
 * The confirmed artists of a show. Only a page that was billed or booked has an id: having the same name gives no
 * access.
 */
export const confirmedArtists = (town: Town, show: ShowRecord): { id: string; name: string }[] =>
  confirmedLineup(town, show).map((name) => {
    const billed = show.artistIds.find((id) => sameName(town.bands.get(id)?.name ?? '', name));
    return { name, id: offerTo(town, show.id, name)?.artistId ?? billed ?? '' };
  });

export const confirmedArtist = (town: Town, show: ShowRecord, band: unknown) =>
  confirmedArtists(town, show).find(({ id }) => id && id === band) ??
  refuse(409, 'This artist is not confirmed on this show.');

const sectionsFrom = (sent: unknown): Packet['advance'] =>
  Object.fromEntries(advanceSections.map((key) => [key, read.passage(Object(sent)[key])]).filter(([, words]) => words));

const expiryFrom = (sent: unknown): string =>
  text(sent) && (new Date(text(sent)).toJSON() ?? refuse(400, 'Enter a real date and time for the expiry.'));

const resourcesFrom = (sent: unknown): Packet['resources'] => {
  const links = Array.isArray(sent) ? (sent.map(Object) as Sent[]) : [];
  if (links.length > 20) refuse(400, 'Share up to 20 resource links.');
  return links.map(({ label, url }) => ({
    label: read.needed(read.line, 'Give every resource link a label.')(label),
    url: read.needed(read.link, 'Every resource link needs an https:// address.')(url),
  }));
};

const packetFields = {
  reportTo: read.passage,
  loadInNote: read.passage,
  travelNotes: read.passage,
  advance: sectionsFrom,
  resources: resourcesFrom,
};

/** Every save is a new version; a field that was not sent keeps its value. The caller has checked the right. */
export const savePacket = (work: ShowAtWork, band: unknown, sent: Sent): Packet => {
  const { town, account, show, production } = work;
  const artist = confirmedArtist(town, show, band);
  const before = packetOf(town, show.id, artist.id);
  checkRow(before, sent);
  checkProduction(production, sent.projectRevision);
  const fields = fieldsFrom(sent, packetFields, before);
  const withdrawn = sent.withdraw === true;
  const reason = text(sent.reason, 1000) || refuse(400, 'Say why these details are shared or withdrawn.');
  if (sent.confirm !== true) refuse(400, 'Approve sharing these exact details.');
  if (withdrawn && (!before || before.withdrawn))
    refuse(400, 'Nothing is shared with this artist, so there is nothing to withdraw.');
  if (!withdrawn && isOff(town, show.id))
    refuse(400, 'This show is cancelled or unavailable, so its instructions can only be withdrawn.');
  if (!withdrawn && !Object.values(fields).some((value) => Object.keys(value).length))
    refuse(400, 'Write at least one instruction to share.');
  // This form does not show the advance sections, so it cannot approve them again.
  if (!withdrawn && !sent.advance && before && !isCurrent(town, before) && Object.keys(before.advance).length)
    refuse(400, 'This packet also holds advance sections that need approving again. Approve it in Booking & advance.');
  // A form without this field keeps an expiry that has not passed.
  const expiresAt = expiryFrom(sent.expiresAt ?? (before && !isExpired(town, before) ? before.expiresAt : ''));
  if (!withdrawn && isExpired(town, { expiresAt })) refuse(400, 'This expiry has passed. Choose a later one, or none.');
  // A link shows one exact version, and ends with it.
  const links = (before?.links ?? []).map((link) => ({ ...link, revoked: true }));
  const kept = { artistId: artist.id, withdrawn, reason, by: account.id, basis: factsBasis(town, show.id) };
  const news = `visit instructions for ${artist.name} were ${withdrawn ? 'withdrawn' : 'shared'}`;
  tellPeople(work, teamIds(town, artist.id), news, advanceHref(artist.id, show.id));
  noteActivity(town, show.id, account.id, `V${news.slice(1)}: ${reason}`);
  return saveRow(town.packets, show.id, before, {
    ...fields,
    ...kept,
    at: town.clock.stamp(),
    expiresAt,
    links,
    readBy: {},
  });
};
