/** Merging two shows detail by detail. The rows that name the merged one move as in Record Review. */
import { sameValue } from '../../../site/kit/sync/merge.ts';
import { clockText } from '../../../site/kit/time/clock-display.ts';
import type { ShowFact, ShowMergeField, ShowMergePlan } from '../../../site/records/duplicate-show-records.ts';
import type { Side } from '../../../site/records/merge-records.ts';
import type { Production } from '../../../site/records/production-store-records.ts';
import { admissionPrice } from '../../../site/shows/shared/show-price.ts';
import type { Account } from '../../account/people.ts';
import { plays } from '../../booking/offers.ts';
import { guideOf } from '../../production/guide/guides.ts';
import { productionOf } from '../../production/productions.ts';
import { runOfShowOf } from '../../production/run-of-show/run-of-show.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { digest } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { lineupOf } from '../../shows/listings.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { planMerge } from '../../staff/records/merges.ts';
import { type RowChange, rowsOf, type StoreName } from '../../staff/records/relations.ts';
import { isClosedOut } from '../closeouts.ts';

/**
 * Facts by name. `factsOf` drops the empty ones, so a reader can return `undefined` for whatever a
 * show lacks.
 */
type Told = Record<string, string | number | undefined>;

/**
 * Something that is chosen as a whole. `read` only supplies the words to compare and display,
 * while `show`, `production` and `store` say what is really copied. A field missing from those
 * lists does not follow the choice, even if `read` mentions it.
 */
interface Detail {
  label: string;
  read(show: ShowRecord, town: Town): Told;
  /** The data behind a detail: fields of the show, fields of its production, or its row in a store. */
  show?: (keyof ShowRecord)[];
  production?: (keyof Production)[];
  store?: StoreName;
  /** If only one of the shows is public, its value stays and there is nothing to choose. */
  listed?: true;
}

/**
 * A missing time is passed on as it is, so that no fact with a bare label appears.
 */
const timed = (label: string, time: string | undefined) => time && `${label} ${clockText(time)}`;

// biome-ignore format: a table
const details: Record<string, Detail> = {
  title: { label: 'Show title', listed: true, show: ['title'], read: ({ title }) => ({ Title: title }) },
  venue: { label: 'Venue', listed: true, show: ['venue', 'venueId', 'addressPrivate', 'sceneId', 'timeZone', 'policies'], read: ({ venue }) => ({ Venue: venue }) },
  times: { label: 'Times', listed: true, show: ['time', 'doors', 'doorsTime', 'showTime', 'endTime'], read: (show) => ({ Doors: timed('Doors', show.doorsTime), Music: timed('Music', show.showTime), End: timed('Ends', show.endTime), Listed: timed('Listed', show.time) }) },
  tickets: { label: 'Tickets and price', listed: true, show: ['url', 'ticketing', 'admission', 'price', 'priceType', 'status', 'statusNote'], read: (show) => ({ Price: (show.admission || show.price) && admissionPrice(show).label, 'Ticket page': show.url }) },
  lineup: { label: 'Lineup', show: ['artistIds', 'subtitle', 'genres', 'publicSchedule'], read: (show, town) => ({ Lineup: lineupOf(town, show).map(({ name }) => name).join(', ') || show.subtitle }) },
  age: { label: 'Age policy', show: ['age'], read: ({ age }) => ({ Ages: age }) },
  description: { label: 'Description', show: ['description', 'descriptionSource'], read: ({ description }) => ({ Description: description }) },
  flyer: { label: 'Flyer', show: ['flyer', 'flyerCredit'], production: ['artwork'], read: ({ flyer }) => ({ Flyer: flyer && (flyer.alt || 'Flyer') }) },
  capacity: { label: 'Capacity', production: ['capacity'], read: ({ id }, town) => ({ Capacity: productionOf(town, id).capacity }) },
  loadIn: { label: 'Load-in', production: ['loadIn'], read: ({ id }, town) => ({ 'Load-in': clockText(productionOf(town, id).loadIn) }) },
  notes: { label: 'Production notes', production: ['notes'], read: ({ id }, town) => ({ Notes: productionOf(town, id).notes }) },
  schedule: { label: 'Run of Show', store: 'runsOfShow', read: ({ id }, town) => ({ Activities: runOfShowOf(town, id).map(({ time, activity }) => `${clockText(time)} ${activity}`).join('\n') }) },
  phases: { label: 'Phase plans', store: 'guides', read: ({ id }, town) => ({ Phases: phasesWritten(town, id) }) },
};

/**
 * One line for each phase that has content. Two filled fields and one row give `3 entries`. A
 * phase that was submitted empty still appears, as `0 entries, submitted`.
 */
const phasesWritten = (town: Town, show: string): string =>
  Object.entries(guideOf(town, show).phases)
    .flatMap(([phase, { fields, rows, submissions }]) => {
      const count = Object.keys(fields).length + Object.values(rows).flat().length;
      const state = submissions.length ? ', submitted' : '';
      return count || state ? `${phase}: ${count} ${count === 1 ? 'entry' : 'entries'}${state}` : [];
    })
    .join('\n');

/**
 * Falsy values give no fact, so a capacity of 0 counts as not stated. An empty result tells
 * `fieldsOf` that this side has nothing to offer.
 */
const factsOf = (town: Town, id: string, show: ShowRecord): ShowFact[] =>
  Object.entries(details[id]?.read(show, town) ?? {}).flatMap(([name, value]) =>
    value ? { name, value: String(value), ...(id === 'flyer' && show.flyer && { image: show.flyer.src }) } : [],
  );

/** The side that is public, if only one is. */
const listingOf = (shows: Record<Side, ShowRecord>): Side | undefined =>
  shows.keep.published === shows.merge.published ? undefined : shows.keep.published ? 'keep' : 'merge';

/**
 * Returns only the details that need a decision, each with the choice in force. `planShowMerge`
 * copies just these, so a choice sent for any other detail is ignored.
 */
const fieldsOf = (town: Town, shows: Record<Side, ShowRecord>, chosen: Record<string, unknown>): ShowMergeField[] => {
  const listing = listingOf(shows);
  return Object.entries(details).flatMap(([id, { label, listed, show, store }]) => {
    const keep = factsOf(town, id, shows.keep);
    const merge = factsOf(town, id, shows.merge);
    // Two plans can be summed up in the same words and still differ.
    const isSame = sameValue(keep, merge) && !(store && keep.length);
    // With one public show, the listed details need no question: `planShowMerge` starts from the
    // public record, which already holds them.
    if (isSame || (listing && listed)) return [];
    // Nothing of a private draft becomes public unless somebody chooses so.
    const usual = (show && listing) || (keep.length ? 'keep' : 'merge');
    // `chosen` comes in as unknown values, so anything but the two sides falls back to the
    // default. A detail without show fields, such as the capacity, defaults to the kept show if it
    // has a value there and to the merged one otherwise.
    const choice = chosen[id] === 'keep' || chosen[id] === 'merge' ? chosen[id] : usual;
    return { id, label, keep, merge, choice };
  });
};

/**
 * Changes `into` in place. A field that the chosen side lacks is deleted, so that the sides do not
 * mix: if only the other show had an end time, it must not remain beside the chosen doors and
 * start.
 */
const copyFields = <Row extends object>(into: Row, from: Row, fields: (keyof Row)[] = []): void => {
  for (const field of fields)
    if (from[field] === undefined) delete into[field];
    else into[field] = from[field];
};

/**
 * Keeps the order of first appearance, and treats a missing list as empty.
 */
const united = (...lists: (string[] | undefined)[]): string[] => [...new Set(lists.flatMap((list) => list ?? []))];

/** Everybody who ran either show runs the one that stays. */
const joinedProduction = (keep: Production, merge: Production): Production => {
  // The merged show's lead takes over only if the kept show has none. Otherwise that person joins
  // the team below.
  const lead = keep.lead || merge.lead;
  const positions = united(Object.keys(keep.positions), Object.keys(merge.positions));
  // What is not named here stays as the kept show had it. The revision exceeds both old ones, so 3
  // and 5 give 6, and no copy read before the merge has the same number. The draft stays private
  // only if both were.
  return {
    ...keep,
    lead,
    revision: Math.max(keep.revision, merge.revision) + 1,
    team: united(keep.team, merge.team, [merge.lead]).filter((one) => one && one !== lead),
    assigners: united(keep.assigners, merge.assigners),
    positions: Object.fromEntries(positions.map((key) => [key, united(keep.positions[key], merge.positions[key])])),
    privateDraft: keep.privateDraft && merge.privateDraft,
    ...(merge.bookingManaged && { bookingManaged: true }),
    ...(keep.dateRequest.status !== 'approved' &&
      merge.dateRequest.status === 'approved' && { dateRequest: merge.dateRequest }),
    completions: [...keep.completions, ...merge.completions].sort((one, other) => one.at.localeCompare(other.at)),
    activity: [...keep.activity, ...merge.activity].sort((one, other) => one.created.localeCompare(other.created)),
  };
};

/**
 * Reasons that the person has to settle first. They do not stop the planning: `planShowMerge`
 * still returns its changes, so whoever applies them has to look at `blocked`.
 */
const blockersOf = (town: Town, { keep, merge }: Record<Side, ShowRecord>): string[] => {
  // Offers count whatever their status is, and those without an artist are skipped.
  const bandsOf = (show: string) => rowsOn(town.offers, show).flatMap(({ artistId }) => artistId || []);
  const twice = bandsOf(keep.id).filter((band) => bandsOf(merge.id).includes(band));
  return [
    ...[keep, merge].flatMap(({ id, title }) =>
      isClosedOut(town, id) ? `The administration of ${title} is archived. Reopen its closeout first.` : [],
    ),
    ...twice.map((band) => `${town.bands.get(band)?.name ?? 'A band'} has an offer on both shows. Only one can hold.`),
  ];
};

/** Stores of Crew HQ that are counted under another table than in Record Review. */
const tables: Partial<Record<StoreName, string>> = {
  productions: 'workspace_shows',
  tasks: 'workspace_tasks',
  accounts: 'access_grants',
};

/**
 * Works out the merge as row changes and writes none of them. The kept show, its production and
 * the chosen rows are built here, and `planMerge` supplies the changes for the other rows that
 * name the merged show. Preview and merge must get the same choices, or their tokens differ.
 */
export const planShowMerge = (
  town: Town,
  actor: Account,
  shows: Record<Side, ShowRecord>,
  chosen: Record<string, unknown>,
) => {
  const keepId = shows.keep.id;
  const mergeId = shows.merge.id;
  const listing = listingOf(shows);
  const productions = { keep: productionOf(town, keepId), merge: productionOf(town, mergeId) };
  const merging = { kind: 'event', keepId, mergeId, choices: {} } as const;
  const moved = planMerge(town, merging, actor, tables);
  const showFields = fieldsOf(town, shows, chosen);

  // Starts from the public record if there is just one, otherwise from the kept show, and always
  // under the kept id. The copy is shallow: nested lists still belong to the stored row, so
  // replace them instead of changing them in place.
  const show: ShowRecord = { ...shows[listing ?? 'keep'], id: keepId };
  const production = joinedProduction(productions.keep, productions.merge);
  // The rows that the kept id will have, by store. The map holds the same `show` and `production`
  // objects that the steps below go on changing.
  const rows = new Map<StoreName, unknown>([
    ['shows', show],
    ['productions', production],
  ]);
  // A choice of `keep` has to be copied as well, because `show` may have started from the merged
  // side.
  for (const { id, choice } of showFields) {
    const detail = details[id];
    copyFields(show, shows[choice], detail?.show);
    copyFields(production, productions[choice], detail?.production);
    // A plan is replaced as a whole and never mixed. If the chosen show has no row, `after`
    // becomes `undefined`, which stands for removing the row.
    if (detail?.store) rows.set(detail.store, rowsOf(town, detail.store).get(shows[choice].id));
  }
  // The bill of an unpublished show follows its offers, now those of both shows. A public bill needs an edit.
  if (!show.published) {
    // Nothing has moved yet, so the offers are still found under both ids.
    const offers = [keepId, mergeId].flatMap((id) => rowsOn(town.offers, id));
    const booked = offers.flatMap((offer) => (plays(offer) && offer.artistId) || []);
    // Has to follow the choices above, which replace the lineup. A band confirmed on the side that
    // was not chosen is added again here.
    show.artistIds = united(show.artistIds, booked);
  }
  // The credits of a show are one row, in which each organization appears once.
  const [own, others] = [keepId, mergeId].map((id) => town.organizerCredits.get(id));
  // If both shows credit the same page, the kept show's credit wins. If the kept show has no
  // credits, nothing is added here and the row is left to the changes from `planMerge`.
  const added = others?.filter(({ page }) => own?.every((credit) => credit.page !== page)) ?? [];
  if (own && added.length) rows.set('organizerCredits', [...own, ...added.map((one) => ({ ...one, show: keepId }))]);
  // The old titles become aliases. If only one show is public, the private one's names are left
  // out, so that a working title does not surface on the listing.
  const names = [shows.keep, shows.merge].map(({ title, aliases = [], published }) =>
    published || !listing ? [title, ...aliases] : [],
  );
  show.aliases = united(...names).filter((name) => name !== show.title);
  show.organizerIds = united(shows.keep.organizerIds, shows.merge.organizerIds);
  // A completed occurrence is carried over only if the resulting show has none. If both are
  // completed, the kept show's comes first.
  const completed = [shows.keep, shows.merge].find(({ occurrence }) => occurrence?.state === 'completed');
  if (!show.occurrence && completed?.occurrence) show.occurrence = completed.occurrence;

  // A change from `planMerge` to the kept id is dropped if that row was built here, since applying
  // it later would overwrite the choices. Its changes to other keys in the same stores remain.
  const changes: RowChange[] = [
    ...[...rows].map(([store, after]) => ({ store, key: keepId, before: rowsOf(town, store).get(keepId), after })),
    ...moved.changes.filter(({ store, key }) => key !== keepId || !rows.has(store)),
  ];
  // The token covers the user and each change with its old and new row. It therefore stops
  // matching if another user sends it, if a choice differs or if one of these rows was edited
  // after the preview.
  const plan: ShowMergePlan = {
    showFields,
    counts: moved.preview.counts,
    collisions: moved.preview.collisions,
    listing: Boolean(listing),
    blocked: blockersOf(town, shows),
    token: digest([actor.id, changes]),
  };
  return { plan, changes, merging };
};
