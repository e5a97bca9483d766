/** A packet outside the app: its printable copy, and the links that show one exact version for a while. */
import { Hono } from 'hono';
import { linkHours, notProvided, packetLines, rowDay, rowHours } from '../../../site/booking/shared/packet-words.ts';
import { html } from '../../../site/kit/markup.ts';
import { outsideLink } from '../../../site/kit/outside-link.ts';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import type { AdvancePacket, BookingConfirmed, PacketContent } from '../../../site/records/booking-records.ts';
import { noteActivity, type ShowAtWork } from '../../production/productions.ts';
import { runOfShowOf } from '../../production/run-of-show/run-of-show.ts';
import { hour } from '../../server/clock.ts';
import { read, type Sent } from '../../server/desk-records.ts';
import { type Call, checkRevision, digest, type Env, oneOf, refuse, secret } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { twoSteps } from '../../server/two-steps.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { confirmedArtists, isCurrent, isExpired, type Packet, packetOf } from '../packets.ts';
import { bookingShow, sharedRow } from './show-facts.ts';

/**
 * A packet that does not exist and one that is no longer current get the same refusal, so callers
 * need not tell them apart.
 */
export const currentPacket = ({ town, show }: ShowAtWork, band: string): Packet => {
  const packet = packetOf(town, show.id, band);
  return packet && isCurrent(town, packet)
    ? packet
    : refuse(409, 'There is no current packet. Production must approve one first.');
};

/**
 * Joins the packet's fields with the run of show as it is at the moment of the call. A link stores
 * this result, so its schedule can fall behind the live one.
 */
export const contentOf = (town: Town, packet: Packet, includeWifi = true): PacketContent => {
  const { reportTo, loadInNote, travelNotes, resources, expiresAt, withdrawn } = packet;
  // Without Wi-Fi the field is left out entirely and not just emptied, so nothing in the content
  // hints at it.
  const { wifi, ...others } = packet.advance;
  const advance = includeWifi ? packet.advance : others;
  return {
    packet: { reportTo, loadInNote, travelNotes, advance, resources, expiresAt, withdrawn },
    schedule: runOfShowOf(town, packet.show).map(sharedRow),
  };
};

/**
 * The packet and schedule come from `content`, which may have been stored earlier, while the
 * title, date, venue and band name are read from the town now.
 */
export const printable = (town: Town, packet: Packet, content: PacketContent): string => {
  const { title, date, venue, timeZone } = bookingShow(town.shows.get(packet.show) as ShowRecord);
  const name = town.bands.get(packet.artistId)?.name;
  const shown = content.packet as AdvancePacket;
  // Compares the given schedule with the present one. Whether Wi-Fi is included makes no
  // difference, because only the schedules are digested.
  const hasMoved = digest(content.schedule) !== digest(contentOf(town, packet).schedule);
  return `<!doctype html>${html`<html lang="en"><meta charset="utf-8">
    <meta name="viewport" content="width=device-width, initial-scale=1"><meta name="referrer" content="no-referrer">
    <title>${name} / ${title}</title>
    <style>
      body { max-width: 44rem; margin: 2rem auto; padding: 0 1rem; font: 1rem/1.5 system-ui, sans-serif; overflow-wrap: anywhere }
      dl { display: grid; grid-template-columns: minmax(7.5rem, 1fr) 3fr }
      dt, dd { margin: 0; padding: .4rem .5rem .4rem 0; border-top: 1px solid #ccc; white-space: pre-line }
      dt { font-weight: 700 }
    </style>
    <h1>${name} / advance</h1>
    <p>${title} / ${dayLabel(date)} / ${venue || 'Venue not confirmed'} / ${timeZone}</p>
    <p>Private. Approved packet, version ${packet.revision}.</p>
    <dl>${packetLines(shown).map(([label, words]) => html`<dt>${label}</dt><dd>${words || notProvided}</dd>`)}</dl>
    <h2>Run of show</h2>
    ${hasMoved && html`<p><strong>The run of show has changed since this link was made. Confirm times with production.</strong></p>`}
    ${!content.schedule.length && html`<p>No schedule saved. Times remain unconfirmed.</p>`}
    <dl>${content.schedule.map((row) => html`<dt>${rowHours(row)}</dt><dd>${row.activity} / ${rowDay(row)}</dd>`)}</dl>
    ${shown.resources.map(({ label, url }) => html`<p>${outsideLink(url, label)} ${url}</p>`)}
  </html>`}`;
};

export const addLink = (work: ShowAtWork, packet: Packet, hours: number, includeWifi: boolean, reason: string) => {
  const { town, account, show } = work;
  // The caller gets the token itself, but the link keeps only its digest as `key`. The token
  // cannot be read back from the packet later; the public route digests the one it receives and
  // compares.
  const token = secret();
  // The link ends at the earlier of its own term and the packet's expiry; sorting the stamps puts
  // that one first. A 24-hour link made at noon, for a packet that expires at 08:00 the next
  // morning, ends at 08:00. A packet without an expiry is filtered out, since an empty value would
  // sort to the front.
  const [expiresAt = ''] = [town.clock.stamp(hours * hour), packet.expiresAt].filter(Boolean).sort();
  packet.links.unshift({
    id: crypto.randomUUID(),
    revision: 1,
    created: town.clock.stamp(),
    expiresAt,
    revoked: false,
    includeWifi,
    key: digest(token),
    content: contentOf(town, packet, includeWifi),
  });
  noteActivity(
    town,
    show.id,
    account.id,
    `Advance link for ${town.bands.get(packet.artistId)?.name} created: ${reason}`,
  );
  return { token, expiresAt };
};

/** The link's address is shown only once and stored nowhere, not even with the answers for repeated requests. */
export const sharePacket = async (call: Call, work: ShowAtWork, band: string) => {
  // Lives outside the planning function, so that `apply` can hand the address to this call without
  // passing it through `twoSteps`.
  let created: BookingConfirmed | undefined;
  const answer = await twoSteps(call, (sent: Sent) => {
    const packet = currentPacket(work, band);
    const hours = Number(oneOf(linkHours.map(String), sent.hours, 'Choose how long the link lasts.'));
    const reason = read.passage(sent.reason) || refuse(400, 'Say who the link is for.');
    // Only a real true includes the Wi-Fi. A missing value or the text "true" leaves it out.
    const includeWifi = sent.includeWifi === true;
    const content = contentOf(work.town, packet, includeWifi);
    const effect = `Anybody with the link reads exactly this, without signing in, for up to ${hours} ${hours === 1 ? 'hour' : 'hours'}. It ends sooner when it is revoked, or when the packet or the show’s facts change. No message is sent.`;
    // The content is part of the revision, so a change in the run of show between preview and
    // confirmation counts as a change even if the packet's number is the same.
    return {
      revision: [packet.revision, content],
      preview: { effect, content, warnings: includeWifi ? ['The private Wi-Fi field is included.'] : [] },
      apply(): BookingConfirmed {
        const { token, expiresAt } = addLink(work, packet, hours, includeWifi, reason);
        created = {
          oneTimeUrl: true,
          expiresAt,
          url: new URL(`/api/community/advance-links/${token}`, call.req.url).href,
        };
        // This is the answer that `twoSteps` gets to see, so it must not contain the address.
        // Somebody who repeats the request reads this message instead.
        return {
          alreadyCreated: true,
          message: 'This link was already created, and is shown only once. Revoke it and create another.',
        };
      },
    };
  });
  // Set only when `apply` ran during this very call. A preview, or a repeat that does not run it
  // again, returns the answer of `twoSteps`.
  return created ?? answer;
};

/**
 * Uses `packetOf` and not `currentPacket`, so a link can be revoked even when its packet is no
 * longer current.
 */
export const revokeLink = ({ town, account, show }: ShowAtWork, band: string, sent: Sent): void => {
  const link =
    packetOf(town, show.id, band)?.links.find(({ id }) => id === sent.id) ?? refuse(404, 'There is no such link.');
  checkRevision(sent.revision, link.revision, 'This link changed since you opened it.');
  const reason = read.line(sent.reason) || refuse(400, 'Say why the link is revoked.');
  if (sent.confirm !== true) refuse(400, 'Confirm that this exact link is disabled.');
  // The link stays in the list, marked as revoked. Raising its revision means that a second
  // request with the old number no longer matches.
  Object.assign(link, { revoked: true, revision: link.revision + 1 });
  noteActivity(town, show.id, account.id, `Advance link for ${town.bands.get(band)?.name} revoked: ${reason}`);
};

export const routes = new Hono<Env>().get('/advance-links/:token', (call) => {
  const { town } = call.var;
  const key = digest(call.req.param('token'));
  // The address itself opens the packet, so it should not travel on as a referrer or land in a
  // search index. Without `no-store`, a cache could go on showing the page after the link was
  // revoked.
  const headers = { 'Cache-Control': 'no-store', 'Referrer-Policy': 'no-referrer', 'X-Robots-Tag': 'noindex' };
  for (const packet of town.packets.values()) {
    const link = packet.links.find((one) => one.key === key);
    const show = town.shows.get(packet.show);
    // Checked anew at each visit, so revoking the link, its expiry or an outdated packet closes
    // the page at once. Each case falls through to the same 404 text, which does not say why.
    if (!link || !show || link.revoked || isExpired(town, link) || !isCurrent(town, packet)) continue;
    // The band must still be confirmed for the show: if it drops out, its links stop working
    // without being revoked one by one.
    if (confirmedArtists(town, show).some(({ id }) => id === packet.artistId))
      return call.html(printable(town, packet, link.content), 200, headers);
  }
  return call.text('This link is no longer available. Ask production for a current one.', 404, headers);
});
