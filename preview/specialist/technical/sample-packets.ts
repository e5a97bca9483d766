/** Sample packets: facts in every state, a document, an older acknowledgement, and updates of every kind. */
import type { Account } from '../../account/people.ts';
import { sampleId } from '../../sample/sample-people.ts';
import type { Town } from '../../server/town.ts';
import { atPacket } from './packet-views.ts';
import { packetWrites } from './packet-writes.ts';
import { factsOf, packetBasis, versionOf } from './packets.ts';

/**
 * One blank page, 612 by 792 points, which at 72 points an inch is 8.5 by 11 inches.
 */
const sheet =
  '%PDF-1.1\n1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj 2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1>>endobj 3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]>>endobj\ntrailer<</Root 1 0 R>>';

/**
 * The samples are written with the same `packetWrites` that the routes use, but called directly,
 * without the routes' check for a cancelled show. The order of the calls matters, because each one
 * builds on the facts and versions left by those before it.
 */
export const seed = (town: Town): void => {
  const as = (username: string, show: string) => {
    // The packet is opened once for each person and show, and the helpers below share it. The cast
    // relies on the username being among the sample people.
    const at = atPacket(town, town.accounts.get(sampleId(username)) as Account, show);
    const write = (name: string, sent: Record<string, unknown>) => packetWrites[name]?.(at, sent);
    const fact = (key: string, more: object) => {
      // The revision is looked up again for each write, so several facts can be written in a row
      // without sending an old one. `more` is spread last and can replace the value found here.
      const { revision, value } = factsOf(town, at.show).find((one) => one.key === key) ?? {};
      write('section', { key, revision, value, ownerId: at.account.id, ...more });
    };
    // The version is worked out when the update is sent, so an update names the packet as it stood
    // after the writes above it.
    const update = (kind: string, message = '') =>
      write('issue', {
        kind,
        message,
        shiftId: at.shifts[0]?.id,
        packetVersion: versionOf(town, at.show.id, packetBasis(town, at.show)),
      });
    return { at, write, fact, update };
  };

  const carnival = as('kit.a', 'rust-carnival');
  const lead = as('ines.k', 'rust-carnival');
  lead.fact('system', {
    status: 'confirmed',
    source: 'The house engineer',
    value: 'Two tops and two subs a side, a 32-channel desk, four wedge mixes.',
  });
  // This has to stay between the confirmed system and the writes that follow. It takes the basis
  // of this moment; moved to the end, it would acknowledge the latest packet and the sample of an
  // older acknowledgement would be lost.
  carnival.write('ack', { confirm: true, basis: packetBasis(town, carnival.at.show) });
  lead.fact('power', { status: 'requested', due: town.clock.day(4), value: 'Is the yard on its own circuit?' });
  // Both attachments start from this object, and the second replaces its file name.
  const document = { name: 'house-patch.pdf', base64: Buffer.from(sheet).toString('base64'), confirmShare: true };
  lead.write('attachment', { ...document, artistId: '', label: 'House patch', source: 'The house engineer' });
  carnival.update('schedule', 'Fifteen minutes are not enough for the second changeover: two drum kits.');

  // The band has sent a newer input list than the one that was confirmed.
  const early = as('ines.k', 'exit-sign');
  // Takes the first band's input list, since keys have the form `band:<id>:input`. With no such
  // fact, the whole sample is skipped.
  const band = factsOf(town, early.at.show).find(({ key }) => key.endsWith(':input'));
  if (band) {
    // The confirmation comes before the file. The other way round, the confirmed fact would
    // already cover the new list.
    early.fact(band.key, {
      status: 'confirmed',
      source: band.artist,
      value: 'Sixteen channels, two of them wireless.',
    });
    const newer = { ...document, name: 'inputs-2.pdf', artistId: band.artistId };
    early.write('attachment', { ...newer, label: 'Input list', source: `${band.artist}, by email` });
  }

  as('ines.k', 'low-tide-signal').fact('system', {
    status: 'confirmed',
    source: 'The house engineer',
    value: 'One top and one sub a side, a 16-channel desk, three wedges.',
  });
  // Two updates on one shift: the arrival needs no message, so it takes the blank default.
  const tonight = as('kit.a', 'low-tide-signal');
  tonight.update('arrival');
  tonight.update('equipment', 'Wedge 3 crackles. I moved the singer to wedge 2.');
  // The test of a confirmed completion takes the first issue of this show's packet, so it depends
  // on this update.
  as('kit.a', 'coat-check-blues').update(
    'completion',
    'Struck and packed. One cable of the house is bad; it has red tape on it.',
  );
};
