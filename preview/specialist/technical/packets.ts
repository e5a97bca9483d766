/** A show's technical packet: its stored part, and the facts and documents that follow from other records. */
import { packetLines } from '../../../site/booking/shared/packet-words.ts';
import { path } from '../../../site/kit/answers.ts';
import type {
  BandAdvance,
  ProductionFact,
  ShiftUpdate,
  TechnicalPacket,
} from '../../../site/records/technical-records.ts';
import { confirmedLineup } from '../../booking/offers.ts';
import { confirmedArtists, isExpired, isStale, packetOf } from '../../booking/packets.ts';
import { standsForBand } from '../../operations/partners.ts';
import { bandDocumentFor } from '../../pages/band-workspace.ts';
import { arrivalOf } from '../../production/guide/arrival.ts';
import { phasesOf } from '../../production/guide/phases.ts';
import { runOfShowOf } from '../../production/run-of-show/run-of-show.ts';
import { type Attached, rowsOn } from '../../server/desk-records.ts';
import { digest, revisionFor } from '../../server/http.ts';
import { runsShow } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { isCovered, type Shift, shiftsOn } from '../../staffing/shifts/shifts.ts';
import { namedPerson } from '../desk-facts.ts';

/**
 * What is stored of a fact. Its label, links and people's names are left out, because `factsOf`
 * works them out on each reading.
 */
export interface KeptFact
  extends Pick<ProductionFact, 'status' | 'value' | 'revision'>,
    Record<'ownerId' | 'due' | 'source' | 'updated', string> {
  by: string;
  /** The source's value when the fact was saved. */
  sourceSeen: string;
}

/**
 * The version counts the uploads under one label for one band, or for the whole show when
 * `artistId` is empty.
 */
export interface Upload extends Attached, Record<'label' | 'artistId' | 'source' | 'by' | 'at', string> {
  version: number;
}

/**
 * Keeps ids only. `packetView` turns `by` into a named owner and leaves `shift` out.
 */
export interface KeptUpdate extends Omit<ShiftUpdate, 'owner'> {
  by: string;
  shift: string;
}

/**
 * The stored part of a packet. Updates and acknowledgements are only appended to, and their order
 * matters: `packetView` takes a person's last acknowledgement and shows the updates in reverse.
 */
export interface KeptPacket {
  contactId: string;
  contactRevision: number;
  facts: Record<string, KeptFact>;
  uploads: Upload[];
  updates: KeptUpdate[];
  acknowledgements: { by: string; basis: string; at: string }[];
}

/**
 * A function, so that each call gives new maps and no two towns share them.
 */
export const stores = () => ({
  /** By show. */
  technicalPackets: new Map<string, KeptPacket>(),
  /** By show: the basis of each version that somebody has read. */
  packetVersions: new Map<string, string[]>(),
});

/**
 * A show without a packet gets a new empty one that is not stored. Reading therefore leaves no
 * trace, and a change made to that object would be lost.
 */
export const keptPacket = (town: Town, show: string): KeptPacket =>
  town.technicalPackets.get(show) ?? {
    contactId: '',
    contactRevision: 0,
    facts: {},
    uploads: [],
    updates: [],
    acknowledgements: [],
  };

/** Like `keptPacket`, but stores the packet, so that it can be changed. */
export const openPacket = (town: Town, show: string): KeptPacket => {
  const packet = keptPacket(town, show);
  town.technicalPackets.set(show, packet);
  return packet;
};

/** The packet's version number. Two people with the same number have the same packet. */
export const versionOf = (town: Town, show: string, basis: string): string => {
  const versions = town.packetVersions.get(show) ?? [];
  // A new entry is added only when the basis differs from the last one. If the packet goes from A
  // to B and back to A, with a view each time, the versions are 1, 2 and 3, so a number is not
  // used again. Changes that nobody viewed in between are not counted.
  if (versions.at(-1) !== basis) town.packetVersions.set(show, versions.concat(basis));
  return String(town.packetVersions.get(show)?.length);
};

/**
 * Decides which shifts open the packet, which crew can be chosen, and who counts as being on it.
 */
export const isTechnical = ({ terms }: Shift): boolean => terms.role === 'sound' || terms.role === 'stage';

/**
 * Empty when the show has no production, so callers must cope with an empty id.
 */
export const leadOf = (town: Town, show: string): string => town.productions.get(show)?.lead ?? '';

/** Those who run the show or its technical side, and its confirmed technicians. */
export const isOnPacket = (town: Town, show: string, id: string): boolean =>
  town.accounts.has(id) &&
  (runsShow(town, town.accounts.get(id), show) ||
    Boolean(town.productions.get(show)?.positions.technical?.includes(id)) ||
    shiftsOn(town, show).some((shift) => shift.account === id && isCovered(shift) && isTechnical(shift)));

/** The chosen contact. Without one, or once they have left the show: the technical lead, else the show's lead. */
export const contactOf = (town: Town, show: string): string =>
  [keptPacket(town, show).contactId, town.productions.get(show)?.positions.technical?.[0], leadOf(town, show)].find(
    (id) => id && isOnPacket(town, show, id),
  ) ?? '';

/** The confirmed bands that have a page. */
export const bandsOf = (town: Town, show: ShowRecord): TechnicalPacket['artists'] => {
  // The lineup holds names, so a band is found by its exact name, and a listed name without a page
  // is dropped. The sorting below restores the order of the lineup.
  const names = confirmedLineup(town, show);
  return [...town.bands.values()]
    .filter(({ name }) => names.includes(name))
    .sort((one, other) => names.indexOf(one.name) - names.indexOf(other.name))
    .map(({ id, name }) => ({ id, name }));
};

/**
 * The key becomes the last part of a fact's key, as in `band:x:input`. The pair holds the kind of
 * document and the label, which `factsOf` also looks for in the labels of uploads.
 */
const bandFacts = { input: ['input-list', 'Input list'], stage: ['stage-plot', 'Stage plot'] } as const;

/**
 * With band `b`, show `s` and file `f` this gives `/workspace/technical/show/s/artist/b/file/f`;
 * without a band, the `/artist/b` part is missing.
 */
const fileHref = (show: string, file: string, band?: string): string =>
  path`/workspace/technical/show/${show}` + (band ? path`/artist/${band}` : '') + path`/file/${file}`;

/** With a `band`, only that band's documents, with links that its people can open. */
export const documentsOf = (town: Town, show: ShowRecord, band?: string): TechnicalPacket['documents'] =>
  bandsOf(town, show)
    .filter(({ id }) => !band || id === band)
    .flatMap(({ id: artistId, name: artist }) =>
      Object.values(bandFacts).flatMap(([kind]) => {
        const file = bandDocumentFor(town, artistId, kind, show.id);
        if (!file) return [];
        const { id, name, version, updated, by } = file;
        // Uses the band whose view this is, not the band that owns the document, so the crew gets
        // the link without the band in it.
        const href = fileHref(show.id, id, band);
        return {
          artistId,
          artist,
          kind,
          name,
          version,
          updated,
          href,
          source: 'Shared by the band',
          owner: namedPerson(town, by),
          external: false,
        };
      }),
    );

/**
 * For a band, documents for the whole show are left out as well, since their `artistId` is empty.
 */
export const uploadsOf = (town: Town, show: string, band?: string): TechnicalPacket['files'] =>
  keptPacket(town, show)
    .uploads.filter(({ artistId }) => !band || artistId === band)
    .map(({ id, name, label, artistId, source, by, at, version }) => ({
      name,
      label,
      artistId,
      source,
      at,
      external: false,
      href: fileHref(show, id, band),
      owner: namedPerson(town, by),
      version: String(version),
    }));

/** A fact with a `guideField` takes its value from that field of the production guide. */
const showFacts: [key: string, label: string, guideField?: string][] = [
  ['needs', 'Sound, light and stage needs', 'techNeeds'],
  ['backline', 'Backline', 'backline'],
  ['load-in', 'Load-in', 'loadIn'],
  ['parking', 'Parking', 'parking'],
  ['system', 'Console, speakers and monitors'],
  ['power', 'Power and sound limits'],
];

/** Every fact, with the current value at its source. */
export const factsOf = (town: Town, show: ShowRecord): (ProductionFact & { sourceSays: string })[] => {
  // Starts from the lists of facts and not from what is stored, so a fact that nobody has saved
  // still appears, and a stored one whose band has left the lineup does not.
  const { facts } = keptPacket(town, show.id);
  const phases = phasesOf(town, show.id);
  const documents = documentsOf(town, show);
  const uploads = uploadsOf(town, show.id);
  const arrival: Record<string, string> = arrivalOf(town, show);
  const factOf = (key: string, label: string, sourceSays: string, more: Partial<ProductionFact> = {}) => {
    const kept = facts[key];
    // A canonical value follows its source at once, even if an older one was saved here. Other
    // facts show what was typed on the packet.
    const value = more.canonical ? sourceSays : (kept?.value ?? '');
    const ownerId = kept?.ownerId || leadOf(town, show.id);
    // Covers the source's value too, so that nobody confirms a value that their form did not show.
    const revision = revisionFor([kept?.revision, sourceSays]);
    // True when the source has something that was not there at the last save; for a fact that was
    // never saved, whatever the source says is new.
    const hasCome = sourceSays && sourceSays !== kept?.sourceSeen;
    // Without a kept fact, a source that says `3` gives requested. Saved as missing while the
    // source said `3`, it stays missing until the source says something else. A confirmed fact
    // keeps its status when the source changes, and `changed` flags it instead.
    const status = hasCome && (!kept || kept.status === 'missing') ? 'requested' : (kept?.status ?? 'missing');
    // `more` is spread last, so that it can replace defaults such as `canonical`.
    return {
      key,
      label,
      value,
      status,
      ownerId,
      due: kept?.due || undefined,
      source: kept?.source || undefined,
      updated: kept?.updated,
      revision,
      sourceSays,
      canonical: false,
      changed: status === 'confirmed' && kept?.sourceSeen !== sourceSays,
      owner: namedPerson(town, ownerId),
      dueSource: kept?.due && 'Set on this packet',
      updatedBy: namedPerson(town, kept?.by),
      ...more,
    };
  };
  return [
    ...showFacts.map(([key, label, field = '']) => {
      // If a phase of the guide has the field, the fact is canonical and links to that phase. If
      // none has, `factOf` gets no extras, and the fact keeps the value typed on the packet.
      const phase = phases.find(({ fields }) => field in fields);
      const sourceHref = path`#/production/${show.id}/${phase?.id ?? ''}`;
      // The arrival record comes before the phase's own field. Even an empty text from it counts,
      // because `??` passes over only null and undefined.
      const says = String(arrival[field] ?? phase?.fields[field] ?? '');
      return factOf(key, label, says, phase && { canonical: true, sourceHref });
    }),
    ...bandsOf(town, show).flatMap(({ id: artistId, name: artist }) =>
      Object.entries(bandFacts).map(([name, [kind, label]]) => {
        // An upload counts when its label contains the fact's label, so `Main stage plot` supplies
        // `Stage plot`.
        const supplied = [
          ...documents.filter((one) => one.artistId === artistId && one.kind === kind),
          ...uploads.filter(
            (one) => one.artistId === artistId && one.label?.toLowerCase().includes(label.toLowerCase()),
          ),
        ];
        // The joined versions serve as the source's value. A document at version 2 and an upload
        // at version 1 give `2,1`; a new version of the document makes it `3,1`, which marks a
        // confirmed fact as changed.
        return factOf(`band:${artistId}:${name}`, label, supplied.map(({ version }) => version).join(), {
          artistId,
          artist,
        });
      }),
    ),
  ];
};

/** Technical notes and arrivals that bands returned with their offers at the operations desk. */
const returnedAdvances = (town: Town, show: string): BandAdvance[] =>
  rowsOn(town.partners, show)
    .filter((partner) => standsForBand(town, partner) && (partner.technical || partner.arrival))
    .map(({ band, technical, arrival, owner, advancedAt = '' }) => ({
      artist: band,
      notes: technical || undefined,
      arrival: arrival || undefined,
      owner: namedPerson(town, owner),
      updated: advancedAt || undefined,
    }));

/**
 * Withdrawn and expired packets are dropped, along with artists who have none. A stale packet
 * stays and is marked in its notes.
 */
const standingPackets = (town: Town, show: ShowRecord) =>
  confirmedArtists(town, show).flatMap(({ id, name }) => {
    const packet = packetOf(town, show.id, id);
    return packet && !packet.withdrawn && !isExpired(town, packet) ? { id, name, packet } : [];
  });

/** Band packets that production has approved. The crew sees each for as long as the band does. */
const approvedAdvances = (town: Town, show: ShowRecord): BandAdvance[] =>
  standingPackets(town, show).map(({ name: artist, packet }) => {
    // Lines without words are skipped. `packetBasis` includes these notes, so a packet that
    // becomes stale also gives the crew a new version to acknowledge.
    const notes = [
      `Approved packet, version ${packet.revision}${isStale(town, packet) ? '. The show has changed since.' : ''}`,
      ...packetLines(packet).flatMap(([title, words]) => (words ? `${title}: ${words}` : [])),
      ...packet.resources.map(({ label, url }) => `${label}: ${url}`),
    ].join('\n');
    return { artist, notes, owner: namedPerson(town, packet.by), updated: packet.at };
  });

/**
 * Nothing is merged: a band that returned an advance and also has an approved packet appears
 * twice.
 */
export const advanceOf = (town: Town, show: ShowRecord): BandAdvance[] => [
  ...returnedAdvances(town, show.id),
  ...approvedAdvances(town, show),
];

/**
 * The notes are taken out here, so they neither reach the packet nor change its basis. An empty
 * end and a day offset of 0 become undefined.
 */
export const scheduleOf = (town: Town, show: string): TechnicalPacket['schedule'] =>
  runOfShowOf(town, show).map(({ notes: _notes, end, dayOffset, ...row }) => ({
    ...row,
    end: end || undefined,
    dayOffset: dayOffset || undefined,
  }));

/** A fingerprint of all that the crew works from. */
export const packetBasis = (town: Town, show: ShowRecord): string => {
  const kept = keptPacket(town, show.id);
  // Of the status, only whether the show is cancelled goes into the digest, so other changes of
  // status do not ask the crew to read the packet again.
  const { id, date, venue, time, doorsTime, status } = show;
  // Owners, due dates and sources of facts stay out, and so do updates and acknowledgements;
  // otherwise an acknowledgement would outdate itself. Uploads count by id, so replacing a file
  // changes the basis even under the same label.
  return digest([
    [date, venue, time, doorsTime, status === 'cancelled', leadOf(town, id), contactOf(town, id)],
    scheduleOf(town, id),
    factsOf(town, show).map(({ key, status, value, sourceSays }) => [key, status, value, sourceSays]),
    [kept.uploads.map((upload) => upload.id), advanceOf(town, show).map(({ notes, arrival }) => [notes, arrival])],
  ]);
};
