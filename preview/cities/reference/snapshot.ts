/**
 * Imports the private reference snapshot; `sample-reference.ts` shows its format. Everything is checked before anything
 * is saved. A new import replaces the previous one, but not overrides or an edited structure.
 */
import { rosterNameKey } from '../../../site/booking/shared/roster-names.ts';
import type { ReferenceImported, VenueBrief, VenueProductionPack } from '../../../site/records/reference-records.ts';
import { changeEntry, entryOf, type ImportedBand } from '../../booking/band-figures.ts';
import { venueNamed } from '../../booking/contacts/contacts.ts';
import { bandNamed, billsOf, createRosterBand, newBandFrom } from '../../booking/roster.ts';
import { slug } from '../../sample/roster.ts';
import { fieldsFrom, read, type Sent } from '../../server/desk-records.ts';
import { refuse, text, texts } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';

/**
 * Anything that is not an array counts as an empty list, so a part that was left out of the
 * snapshot imports as nothing.
 */
const list = (sent: unknown): unknown[] => (Array.isArray(sent) ? sent : []);
/**
 * `Object(null)` and `Object(undefined)` give an empty object, so fields can be read from any
 * input. A required field is then reported as missing, instead of the code failing on `null`.
 */
const record = (sent: unknown): Sent => Object(sent);
const rows = (sent: unknown): Sent[] => list(sent).map(record);
const long = (sent: unknown): string => text(sent, 200_000);
/**
 * Only a real `true` counts; the text `true` and the number 1 do not.
 */
const isTrue = (sent: unknown): boolean => sent === true;
const named = read.needed(read.line, 'Every entry of the snapshot needs a name.');
const dated = read.needed(read.day, 'This is not a Crew HQ reference snapshot: a date is missing.');

/**
 * Reads one roster row and, for an unknown band, also prepares the new band. Doing that now means
 * that a band without a valid home or genre is refused before anything is saved.
 */
const bandFrom = (town: Town, sent: Sent) => {
  const name = named(sent.name);
  const { listeners, local, instagram, contact, spotify } = fieldsFrom(sent, {
    listeners: read.count,
    local: read.count,
    instagram: read.count,
    contact: read.text,
    spotify: read.link,
  });
  // The pull may arrive as a number, so it is made text first: 20 becomes `20`.
  const given = { listeners, local, instagram, contact, spotify, pull: read.line(String(sent.pull ?? '')) };
  // Leaves out figures that are missing or blank, so that they cannot overwrite earlier ones on
  // saving. A count of 0 stays, because it is compared as the text `0`.
  const figures: ImportedBand = Object.fromEntries(Object.entries(given).filter(([, value]) => String(value ?? '')));
  try {
    return { name, figures, fresh: bandNamed(town, name) ? undefined : newBandFrom(town, sent) };
  } catch {
    return refuse(400, `${name} is not in the roster yet. Give it a home location and genres from the list.`);
  }
};

/**
 * `booking` is added only if the row has it, so a venue without booking details has no such key.
 */
const briefFrom = (sent: Sent): VenueBrief => ({
  ...fieldsFrom(sent, {
    verified: read.day,
    capacity: read.count,
    loadIn: read.text,
    parking: read.text,
    gear: read.text,
    notes: read.text,
  }),
  ...(Boolean(sent.booking) && {
    booking: fieldsFrom(record(sent.booking), {
      hours: read.text,
      sound: read.text,
      services: read.text,
      contact: read.line,
      phone: read.line,
      houseSound: isTrue,
      greenRoom: isTrue,
    }),
  }),
});

/**
 * `lighting` is a list of tables, each a list of rows, each a list of cells. Cells become text: 5
 * turns into `5`, and `null` into an empty cell.
 */
const packFrom = (sent: Sent): Omit<VenueProductionPack, 'files'> & { diagrams: string[] } => ({
  ...fieldsFrom(sent, { tech: long, notes: long, diagrams: texts }),
  lighting: list(sent.lighting).map((table) => list(table).map((row) => list(row).map((cell) => String(cell ?? '')))),
});

/**
 * One set without a band or crowd refuses the whole snapshot, not just its audit.
 */
const auditFrom = (sent: Sent) => ({
  ...fieldsFrom(sent, {
    date: dated,
    title: named,
    room: read.needed(read.count, 'Every audit needs the count of its room.'),
  }),
  sets: rows(sent.sets).map((set) =>
    fieldsFrom(set, { band: named, crowd: read.needed(read.count, 'Every set of an audit needs its crowd.') }),
  ),
});

/** Rows by key. If two have the same key, the later one counts. */
const distinct = <Row>(all: Row[], keyOf: (row: Row) => string) => new Map(all.map((row) => [keyOf(row), row]));

/**
 * Reads and checks the complete snapshot without changing the town. The keys decide what counts as
 * the same entry: a venue takes its page's id, or one like `reference-the-shed` if it has no page,
 * and an audit one like `imported:2020-02-02:Old night`.
 */
const snapshotFrom = (town: Town, sent: Sent) => ({
  captured: dated(sent.captured),
  roster: distinct(
    rows(sent.roster).map((row) => bandFrom(town, row)),
    ({ name }) => rosterNameKey(name),
  ),
  venues: distinct(
    rows(sent.venues).map((row) => ({
      name: named(row.name),
      data: briefFrom(row),
      ...(Boolean(row.resource) && { resource: packFrom(record(row.resource)) }),
    })),
    ({ name }) => venueNamed(town, name)?.id ?? `reference-${slug(name)}`,
  ),
  audits: distinct(rows(sent.audits).map(auditFrom), ({ date, title }) => `imported:${date}:${title}`),
  links: rows(sent.links).map((row) =>
    fieldsFrom(row, { name: named, url: read.link, fallback: read.link, note: read.text }),
  ),
  docs: rows(sent.docs).map((row) =>
    fieldsFrom(row, { title: named, guidance: read.text, body: long, source: read.link, roles: texts }),
  ),
  lingo: long(sent.lingo),
  organization: fieldsFrom(record(sent.organization), { body: (body) => text(body, 20_000), source: read.link }),
});

export const importSnapshot = (town: Town, sent: unknown): ReferenceImported => {
  // Every refusal of the snapshot's content happens in this call, so it must stay ahead of the
  // first write. `pages` is what remains: the links, documents and lingo.
  const { captured, roster, venues, audits, organization, ...pages } = snapshotFrom(town, record(sent));

  for (const { name, figures, fresh } of roster.values()) {
    // A band from an earlier import is found by name here, so repeating the import does not create
    // it again.
    const { id } = bandNamed(town, name) ?? createRosterBand(town, fresh);
    // The date tells how old the counts are. A row with nothing but a pull or a contact leaves the
    // earlier date alone.
    const counted = ['listeners', 'local', 'instagram'].some((key) => key in figures);
    changeEntry(town, id, {
      imported: { ...entryOf(town, id).imported, ...figures, ...(counted && { date: captured }) },
    });
  }

  // Venues that the new snapshot no longer names disappear with this. Briefs come only from
  // imports, so nothing written by hand is lost.
  town.venueBriefs.clear();
  for (const [id, venue] of venues)
    town.venueBriefs.set(id, { ...venue, data: { ...venue.data, sourceDate: captured } });

  // Only keys with this prefix go, so crowds counted in Crew HQ stay. A Map allows deleting while
  // its keys are being walked.
  for (const key of town.crowdCounts.keys()) if (key.startsWith('imported:')) town.crowdCounts.delete(key);
  // Must follow the roster loop, so that bands created by this very import already have an id.
  for (const [key, audit] of audits) {
    // A band that is not on the roster is stored without an id, as it still counts for the others of that night.
    const sets = audit.sets.map(({ band, crowd }) => ({ artistId: bandNamed(town, band)?.id ?? '', crowd }));
    // The audit is tied to a show by date: the first bill found on that day for one of its bands.
    // Without one, `show` is empty.
    const bill = sets.flatMap(({ artistId }) => billsOf(town, artistId)).find(({ date }) => date === audit.date);
    town.crowdCounts.set(key, { ...audit, sets, show: bill?.id ?? '' });
  }

  const { library } = town;
  // `structure` and `edited` are not among these fields, so they survive the assignment.
  Object.assign(library, pages, { captured, rosterCount: roster.size });
  library.structure.source = organization.source;
  // An unchanged text keeps its revision, so repeating an import does not make an edit that
  // somebody has open out of date.
  if (!library.edited && organization.body !== library.structure.body)
    Object.assign(library.structure, organization, { revision: library.structure.revision + 1 });
  // These are counts after duplicates were joined: two rows for the same band count as one.
  return { roster: roster.size, venues: venues.size, audits: audits.size };
};
