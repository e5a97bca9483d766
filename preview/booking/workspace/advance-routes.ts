/** The advance of one artist on one show: one view and its writes, for production and for the artist's team. */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import type { AdvanceView, PacketCopy } from '../../../site/records/booking-records.ts';
import type { ShowRight } from '../../../site/records/production-store-records.ts';
import { changeHref } from '../../operations/changes/changes.ts';
import { checkStillOn } from '../../operations/show-facts.ts';
import {
  advanceHref,
  answerAdvance,
  askBand,
  askProduction,
  requestOf,
  requestsTo,
  reviewAdvance,
  type StoredAdvance,
  waitsForBand,
} from '../../pages/advances.ts';
import { documentsSharedWith } from '../../pages/band-workspace.ts';
import { guideOf, keptPhase } from '../../production/guide/guides.ts';
import { noteActivity, productionOf, type ShowAtWork, workOn } from '../../production/productions.ts';
import { curfewOf } from '../../production/run-of-show/warnings.ts';
import { rowsOn, type Sent } from '../../server/desk-records.ts';
import { body, type Call, digest, type Env, member, once, refuse } from '../../server/http.ts';
import { showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { artistRights } from '../offer-answers.ts';
import { confirmedLineup } from '../offers.ts';
import { confirmedArtists, isExpired, isStale, type Packet, packetOf, savePacket } from '../packets.ts';
import { contentOf, currentPacket, printable, revokeLink, sharePacket } from './packet-links.ts';
import { bookingShow } from './show-facts.ts';

/**
 * A show at work together with one artist. It is built by advanceOf, so whoever holds one can rely
 * on the artist being confirmed on that show.
 */
type Advance = ShowAtWork & { artist: { id: string; name: string } };

/**
 * Never returns, so it can end a ?? chain. An unknown show and an unconfirmed artist get the same
 * answer.
 */
const unavailable = () =>
  refuse(404, 'This advance is not available: it is for an artist who is confirmed on this show.');

const advanceOf = (call: Call, work: ShowAtWork): Advance => ({
  ...work,
  artist: confirmedArtists(work.town, work.show).find(({ id }) => id === call.req.param('artist')) ?? unavailable(),
});

/**
 * The right on the show is checked first, then the artist, so somebody without the right learns
 * nothing about the lineup.
 */
const forProduction = (call: Call, right: ShowRight): Advance => advanceOf(call, workOn(call, right));

/** With `alsoProduction`, the show's own people can use the artist's path too, to read and print a packet. */
const forArtist = (call: Call, alsoProduction = false): Advance => {
  const { town } = call.var;
  const account = member(call);
  const named = town.shows.get(call.req.param('id') ?? '');
  // A merged show leads to the one it was merged into, so old links of the artist's team keep
  // working. If that target cannot be found, the named show itself is used.
  const show = town.shows.get(named?.mergedInto ?? '') ?? named ?? unavailable();
  const rights = showRights(town, account, show.id);
  // Members of the artist's team pass. People who manage the show pass only where the caller
  // allowed it, and the rights are read for the show after merging.
  if (!artistRights(town, account, call.req.param('artist') ?? '').member && !(alsoProduction && rights.manage))
    refuse(403, 'This advance is private to the act’s approved team.');
  return advanceOf(call, { town, account, show, rights, production: productionOf(town, show.id) });
};

/**
 * Stands for the exact content somebody read. The schedule is part of it, so a change to the run
 * of show alters the signature even when the packet's revision stays the same. Without a packet it
 * is empty.
 */
const signatureOf = (town: Town, packet?: Packet): string =>
  packet ? digest([packet.id, packet.revision, contentOf(town, packet).schedule]) : '';

const requestsOn = ({ town, show, artist }: Advance): StoredAdvance[] =>
  rowsOn(town.advances, show.id).filter(({ artistId }) => artistId === artist.id);

/**
 * Searches only the requests of this show and artist, so an id from another advance is refused as
 * well.
 */
const namedRequest = (advance: Advance, sent: Sent): StoredAdvance =>
  requestsOn(advance).find(({ id }) => id === sent.id) ?? refuse(404, 'This request was withdrawn.');

/**
 * Values to prefill a packet with, gathered from production and the show's guide; nothing is
 * stored here.
 */
const suggestionsOf = ({ town, show, production }: Advance): AdvanceView['suggestions'] => {
  const guide = guideOf(town, show.id);
  const final = keptPhase(guide, 'final').fields;
  // The load-in from production goes before the one in the guide's final phase. The || also passes
  // over an empty text, which ?? would keep.
  return {
    loadIn: production.loadIn || final.loadIn || '',
    curfew: curfewOf(town, show.id).curfew,
    parking: final.parking ?? '',
    backline: keptPhase(guide, 'structure').fields.backline ?? '',
    lineup: confirmedLineup(town, show),
  };
};

/**
 * Builds the view for both sides from the same packet; production decides what is held back. The
 * artist's side gets no project revision, suggestions or shares.
 */
const viewOf = (advance: Advance, production: boolean): AdvanceView => {
  const { town, account, show, rights, artist } = advance;
  const packet = packetOf(town, show.id, artist.id);
  const stands = packet && !packet.withdrawn;
  // The artist's side is still told that a packet has expired, though its content is then
  // withheld.
  const expired = Boolean(stands && isExpired(town, packet));
  // Picks the latest applied change that was addressed to this account, not merely the latest on
  // the show.
  const change = rowsOn(town.showChanges, show.id)
    .filter(({ appliedAt, recipients }) => appliedAt && recipients.includes(account.id))
    .sort((one, other) => (one.appliedAt ?? '').localeCompare(other.appliedAt ?? ''))
    .at(-1);
  const task = requestsTo(town, artist.id, [show.id]).find(waitsForBand);
  // The two sides have different pages, and the task link below must open the reader's own.
  const page = production ? path`#/work/booking/${show.id}/advance/${artist.id}` : advanceHref(artist.id, show.id);
  // Production sees the packet even when it is withdrawn or expired; the artist gets it only while
  // it stands. A reading counts as acknowledged while its stored signature equals the current one,
  // so a revised packet has to be read again. Unsent answers go to the artist's side alone, and
  // shares lose their key and content before they leave the server.
  return {
    event: bookingShow(show),
    artist: { name: artist.name },
    production,
    rights: { edit: production && rights.edit },
    ...(packet && (production || (stands && !expired)) ? contentOf(town, packet) : { packet: null, schedule: [] }),
    expired,
    stale: Boolean(stands && isStale(town, packet)),
    revision: packet?.revision ?? 0,
    signature: signatureOf(town, packet),
    acknowledged: packet !== undefined && packet.readBy[account.id] === signatureOf(town, packet),
    projectRevision: production ? advance.production.revision : 0,
    suggestions: production ? suggestionsOf(advance) : {},
    requests: requestsOn(advance).map((request) => ({
      ...requestOf(request),
      ...(!production && request.unsent && { answers: request.unsent }),
    })),
    change: change && { latestHref: changeHref(change), seen: change.seenBy.includes(account.id) },
    task: task && { href: page + path`?request=${task.id}`, label: task.title, due: task.due },
    documents: documentsSharedWith(town, show)
      .filter(({ artistId }) => artistId === artist.id)
      .map(({ kind, name }) => ({ name, kind, href: path`/bands/${artist.id}/documents/${kind}?showId=${show.id}` })),
    shares: production ? (packet?.links ?? []).map(({ key, content, ...link }) => link) : [],
  };
};

type Write = (advance: Advance, sent: Sent) => unknown;

/**
 * Wraps a write so that checkStillOn runs first; if that throws, the write does not happen. Used
 * for new requests to the band, while reviewing and revoking go without it.
 */
const whileOn =
  (write: Write): Write =>
  (advance, sent) => {
    checkStillOn(advance.town, advance.show.id);
    return write(advance, sent);
  };

/**
 * The keys are the values of action that production may send. Sharing is not among them because
 * the route passes it to sharePacket.
 */
const productionWrites: Record<string, Write> = {
  save_packet: (advance, sent) => savePacket(advance, advance.artist.id, sent),
  request_item: whileOn((advance, sent) => askBand(advance, advance.artist.id, sent)),
  review_item: (advance, sent) => reviewAdvance(advance, namedRequest(advance, sent), sent),
  revoke_share: (advance, sent) => revokeLink(advance, advance.artist.id, sent),
};

const artistWrites: Record<string, Write> = {
  acknowledge(advance, sent) {
    const { town, account, show, artist } = advance;
    const packet = currentPacket(advance, artist.id);
    // If the run of show moves after the page was opened, the signature sent no longer matches and
    // the reading is refused, so nobody confirms a text they have not seen.
    if (sent.signature !== signatureOf(town, packet))
      refuse(409, 'The packet or its run of show has changed since u read it.');
    if (sent.confirm !== true) refuse(400, 'Confirm that u read this exact packet.');
    // Kept for each account, and as the signature instead of a plain yes, so that viewOf can tell
    // when the reading is out of date.
    packet.readBy[account.id] = signatureOf(town, packet);
    noteActivity(town, show.id, account.id, `Read the packet for ${artist.name}, version ${packet.revision}`);
  },
  answer(advance, sent) {
    // The lookup proves that the request belongs to this advance before its id is passed on.
    answerAdvance(advance.town, advance.account, namedRequest(advance, sent).id, sent);
  },
  request_info: (advance, sent) => askProduction(advance, advance.artist.id, sent),
};

const carryOut = async (writes: Record<string, Write>, advance: Advance, sent: Sent) => {
  // Looks among the table's own entries, so a word such as toString is refused like any unknown
  // action.
  const write =
    Object.entries(writes).find(([action]) => action === sent.action)?.[1] ?? refuse(400, 'Choose what to do.');
  // A repeat with the same requestId does not write again. The write's result is dropped, so the
  // page has to load the view anew to see the change.
  await once(advance.town, advance.account, sent.requestId, () => void write(advance, sent));
  return { ok: true };
};

const copyOf = (advance: Advance): PacketCopy => {
  const { town, show, artist } = advance;
  const packet = currentPacket(advance, artist.id);
  // The name carries artist, date and revision, so copies of different versions stay apart:
  // revision 3 ends in '-advance-v3.html'.
  return {
    html: printable(town, packet, contentOf(town, packet)),
    filename: `${artist.id}-${show.date}-advance-v${packet.revision}.html`,
  };
};

/**
 * Both paths must keep the parameter names id and artist, since the shared helpers read them by
 * name.
 */
const productionPath = '/show/:id/advance/:artist';
const artistPath = '/artist/:artist/show/:id';

export const routes = new Hono<Env>()
  .basePath('/workspace/booking')
  .get(productionPath, (call) => call.json(viewOf(forProduction(call, 'manage'), true)))
  .post(productionPath, async (call) => {
    const sent = await body(call);
    const advance = forProduction(call, 'edit');
    // Sharing needs the call itself and returns its own answer, so it does not pass through
    // carryOut. It still needs the edit right taken above.
    const shares = sent.action === 'share' || sent.action === 'share_preview';
    return call.json(
      await (shares ? sharePacket(call, advance, advance.artist.id) : carryOut(productionWrites, advance, sent)),
    );
  })
  .get(artistPath, (call) => call.json(viewOf(forArtist(call), false)))
  .post(artistPath, async (call) => {
    // The body is read before the access check because the action decides who may come in: people
    // who manage the show can download or acknowledge here, but not answer for the band.
    const sent = await body(call);
    const advance = forArtist(call, sent.action === 'download' || sent.action === 'acknowledge');
    // A download changes nothing in this file's data, so it skips once and returns the copy
    // itself.
    return call.json(sent.action === 'download' ? copyOf(advance) : await carryOut(artistWrites, advance, sent));
  });
