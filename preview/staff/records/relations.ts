/** Every store whose rows name a band, a venue or a show. A room that adds such a store adds its line here. */
import type { RecordKind } from '../../../site/records/merge-records.ts';
import type { Town } from '../../server/town.ts';

/**
 * Keeps the names of those fields of `Town` that are maps with string keys. Other fields become
 * `never`, which drops out of the union, so a new map in `Town` is a valid store name without a
 * change here.
 */
export type StoreName = { [Name in keyof Town]: Town[Name] extends Map<string, unknown> ? Name : never }[keyof Town];

/**
 * Infers the row type from the map, so that `NamedByShow` can ask the compiler which rows have a
 * `show`.
 */
export type RowOf<Store extends StoreName> = Town[Store] extends Map<string, infer Row> ? Row : never;

/** One row of one store, before and after. A row that is not there is `undefined`. */
export interface RowChange {
  /**
   * `before` undefined means that the row is added, `after` undefined that it is removed. A row
   * that moves to another key therefore takes two changes, one for each key.
   */
  store: StoreName;
  key: string;
  before: unknown;
  after: unknown;
}

/**
 * A store with references to records. `table` is its name for staff. `fields` are the paths of the references,
 * separated by blanks: `key` is the row's own key, `*` stands for any key on a path, or at its end for keys that
 * contain the id. An empty path means that the row is a plain list of ids.
 */
type Relation = [table: string, store: StoreName, fields: string];

/**
 * Names each field in both copies that a desk file holds: `drafted('venueId')` gives
 * `draft.base.venueId draft.edited.venueId`. With only one of them, the other copy would keep the
 * old id.
 */
const drafted = (...fields: string[]): string =>
  fields.map((field) => `draft.base.${field} draft.edited.${field}`).join(' ');

/**
 * Shared by bands and venues, whose pages are named alike in these stores. A reference may be the
 * bare id or carry its kind, as in `venue:greenhouse-3`; the renaming in `repoint` accepts both
 * forms.
 */
const ofPages: Relation[] = [
  ['associations', 'memberships', 'page'],
  ['follows', 'follows', 'target'],
  ['reactions', 'reactions', 'item'],
  ['band_pages', 'pageLooks', 'key'],
  ['shared_photo_settings', 'pagePhotos', 'key'],
  ['shared_photo_reposts', 'reposts', 'page'],
  ['settings', 'showReposts', 'page'],
  ['agency_records', 'rosterContacts', 'key'],
  ['agency_records', 'rosterNotes', 'page'],
  ['page_requests', 'claims', 'page'],
  ['access_invitations', 'pageInvitations', 'page'],
  ['settings', 'coPublications', 'target'],
  ['settings', 'feedPreferences', 'muted hiddenItems'],
  ['settings', 'noticeSettings', 'muted'],
  ['settings', 'postDrafts', 'fields.publisher fields.bandId fields.venueId'],
  ['settings', 'identityChoices', 'actingAs.value'],
];

/** All stores whose rows have a `show`. Not `openTabs`, which only lists who has a page open now. */
type NamedByShow = Exclude<
  { [Name in StoreName]: RowOf<Name> extends { show: string } ? Name : never }[StoreName],
  'openTabs'
>;

/** The table of each store, then further fields that refer to the show. A store without an entry does not compile. */
const namedByShow: Record<NamedByShow, string> = {
  access: 'access_grants',
  advances: 'agency_records',
  ambassadorOffers: 'agency_records',
  announcements: 'agency_records',
  arrivalRequests: 'agency_records',
  attendance: 'attendance',
  attentionMarks: 'agency_records',
  backupLeads: 'agency_records',
  budgets: 'agency_records',
  closeouts: 'agency_records',
  coachingNotes: 'agency_records',
  contactShares: 'agency_records',
  corrections: 'settings',
  crewBriefs: 'agency_records',
  crewInstructions: 'agency_records',
  crewPilots: 'agency_records drillId',
  crowdCounts: 'agency_records',
  dayNotices: 'agency_records',
  dealMemos: 'agency_records',
  debriefs: 'agency_records',
  doorDrills: 'agency_records',
  doorEntries: 'agency_records',
  doorReports: 'agency_records',
  drawerHandoffs: 'agency_records',
  followups: 'agency_records',
  gapDecisions: 'agency_records',
  gearReservations: 'agency_records',
  guestEntries: 'agency_records',
  holds: 'agency_records',
  incidents: 'agency_records',
  invites: 'access_invitations',
  offers: 'agency_records',
  openedDoors: 'agency_records',
  openings: 'agency_records',
  outcomes: 'agency_records',
  packets: 'agency_records',
  partnerStatements: 'agency_records',
  partners: 'agency_records',
  payLines: 'agency_records',
  photoBatches: 'agency_records',
  photoBriefs: 'agency_records',
  pilotFriction: 'agency_records',
  pilots: 'agency_records',
  plans: 'saves',
  promoItems: 'agency_records',
  promoLinks: 'agency_records',
  providerImports: 'attendance',
  purchaseReports: 'agency_records',
  readinessOwners: 'agency_records',
  releasePacks: 'agency_records',
  roleChecks: 'agency_records',
  rosterNotes: 'agency_records',
  safetyReports: 'agency_records',
  sales: 'agency_records',
  saves: 'saves',
  sellerTotals: 'agency_records key',
  settlements: 'agency_records',
  sharedKits: 'agency_records',
  shifts: 'agency_records',
  showAssociations: 'profiles',
  showAudits: 'agency_records',
  showChanges: 'agency_records',
  showChannels: 'agency_records',
  showFeedback: 'agency_records',
  showHandoffs: 'agency_records',
  showLearnings: 'agency_records',
  showLessons: 'agency_records',
  showReposts: 'settings',
  sourceLinks: 'settings',
  supervisions: 'agency_records',
  tallyEntries: 'agency_records',
  tasks: 'agency_records briefSnapshot.id',
  ticketCounts: 'agency_records',
  ticketReports: 'agency_records',
  vendorApplications: 'agency_records',
  vendorPlans: 'agency_records',
  venueRatings: 'ratings',
  waitingNotes: 'agency_records',
  worksheets: 'agency_records',
};

/**
 * Turns an entry of `namedByShow` into a relation with `show` as its first path. For `tasks`,
 * `agency_records briefSnapshot.id` becomes the table `agency_records` with the fields `show
 * briefSnapshot.id`. For `sellerTotals` the further field is `key`, so its row keys are renamed as
 * well.
 */
const ofShow = (store: NamedByShow): Relation => {
  const [table = '', ...also] = namedByShow[store].split(' ');
  return [table, store, ['show', ...also].join(' ')];
};

/**
 * Name a store once for each kind and put all its paths in that one line. `repoint` plans every
 * line from the stored rows, so a second line for the same store would start from the old row
 * again, and its change would lack what the first one renamed.
 */
const relations: Record<RecordKind, Relation[]> = {
  artist: [
    ['content', 'shows', 'artistIds publicSchedule.items.artistId'],
    ['band_pages', 'bandKits', 'key'],
    ['band_pages', 'bandDetails', 'key'],
    ['band_pages', 'bandDocuments', 'key'],
    ['content', 'performances', 'artistIds'],
    ['content', 'archiveEntries', 'facts.billIds facts.performerIds'],
    ['content', 'stories', 'editorial.sceneEntries editorial.resource.artistIds'],
    ['content', 'deskFiles', drafted('artistIds', 'editorial.sceneEntries', 'editorial.resource.artistIds')],
    ['profiles', 'profiles', 'favorite_artist_ids featured_artist_id'],
    ['associations', 'managedBands', ''],
    ['band_requests', 'bandInquiries', 'band'],
    ['agency_records', 'advances', 'artistId'],
    ['agency_records', 'rehearsals', 'band'],
    ['agency_records', 'guides', 'bill.artistIds'],
    ['agency_records', 'rosterEntries', 'key'],
    ['agency_records', 'bandDays', 'artistId'],
    ['agency_records', 'crowdCounts', 'sets.artistId'],
    ['agency_records', 'bookingContacts', 'artistId'],
    ['agency_records', 'incidents', 'data.bandId'],
    ['agency_records', 'technicalPackets', 'uploads.artistId facts.*'],
    ['agency_records', 'offers', 'artistId'],
    ['agency_records', 'packets', 'artistId'],
    ['agency_records', 'gapDecisions', 'artistId'],
    ['agency_records', 'sharedKits', 'artists'],
    ['settings', 'cases', 'proposedCredits.bandId'],
    ['settings', 'media', 'artistIds credits.bandId'],
    ['settings', 'posts', 'publisher bandId'],
    ['settings', 'videos', 'artistIds'],
    ...ofPages,
  ],
  venue: [
    ['content', 'shows', 'venueId'],
    ['content', 'archiveEntries', 'facts.venueId'],
    ['content', 'stories', 'editorial.sceneEntries editorial.resource.venueIds'],
    ['content', 'deskFiles', drafted('venueId', 'editorial.sceneEntries', 'editorial.resource.venueIds')],
    ['settings', 'cases', 'proposedCredits.venueId'],
    ['ratings', 'venueRatings', 'venue'],
    ['ratings', 'venueFeedback', 'venue'],
    ['agency_records', 'arrivalRequests', 'venue'],
    ['agency_records', 'productions', 'dateRequest.venueIds'],
    ['agency_records', 'holds', 'venueId'],
    ['agency_records', 'showPlans', 'venueId'],
    ['agency_records', 'bookingInquiries', 'hold.venueId'],
    ['agency_records', 'showChanges', 'wish.venueId old.venueId next.venueId'],
    ['agency_records', 'bookingContacts', 'venueId'],
    ['agency_records', 'venueBriefs', 'key'],
    ['agency_records', 'safetyBriefs', 'details.*.venueId'],
    ['settings', 'venuePlaces', 'key'],
    ['settings', 'vendorPresets', 'key'],
    ['settings', 'media', 'credits.venueId'],
    ['settings', 'posts', 'publisher venueId'],
    ...ofPages,
  ],
  event: [
    ['content', 'shows', 'mergedInto'],
    ['content', 'galleries', 'eventId'],
    ['content', 'stories', 'editorial.eventIds'],
    ['content', 'deskFiles', drafted('eventId', 'eventIds', 'criteria.eventId', 'editorial.eventIds')],
    ['content', 'showSeries', 'eventIds'],
    ['content', 'stickers', 'criteria.eventId'],
    ['content', 'performances', 'key'],
    ['content', 'archiveEntries', 'key'],
    ['ratings', 'venueFeedback', 'eventId published.eventId'],
    ['settings', 'cases', 'correction.eventId'],
    ['settings', 'noticeSettings', 'muted'],
    ['attendance', 'participation', 'show'],
    ['settings', 'measured', 'eventId'],
    ['redemptions', 'reservations', 'show'],
    ['redemptions', 'benefits', 'definition.eventIds'],
    ['reactions', 'reactions', 'item'],
    ['permissions', 'accounts', 'permissions.event_id'],
    ['agency_records', 'productions', 'key id'],
    ['agency_records', 'runsOfShow', 'key'],
    ['agency_records', 'guides', 'key'],
    ['agency_records', 'commands', 'key'],
    ['agency_records', 'practiceRooms', 'key'],
    ['agency_records', 'recipePins', 'key'],
    ['settings', 'desks', 'pins recent views.fields.show'],
    ['settings', 'identityChoices', 'show.value'],
    ['agency_records', 'featureRequests', 'key'],
    ['agency_records', 'homepageLayouts', 'key'],
    ['agency_records', 'bookingInquiries', 'showId'],
    ['agency_records', 'rollout', 'data.review.shows'],
    ['agency_records', 'importedSheets', 'workspaceId'],
    ['agency_records', 'safetyBriefs', 'key'],
    ['agency_records', 'technicalPackets', 'key'],
    ...(Object.keys(namedByShow) as NamedByShow[]).map(ofShow),
    ['settings', 'organizerCredits', 'key show'],
    ['settings', 'memories', 'show'],
    ['settings', 'media', 'eventIds'],
    ['settings', 'videos', 'eventId'],
  ],
};

/** The stores that hold the work on shows. */
export const workspaceStores: StoreName[] = relations.event.flatMap(([table, store]) =>
  table === 'agency_records' ? store : [],
);

/**
 * Returns the live map, not a copy. The cast gives up the row type, because a store that is known
 * only by its name may hold rows of any type.
 */
export const rowsOf = (town: Town, store: StoreName) => town[store] as Map<string, unknown>;

/** Stores with one row for each show, or each show and member. Where the kept show has one, the other is not moved. */
const oneOnAShow: StoreName[] = [
  ...(['budgets', 'sales', 'doorReports', 'settlements', 'worksheets', 'partnerStatements'] as const),
  ...(['announcements', 'crewPilots', 'vendorPlans'] as const),
  ...(['closeouts', 'debriefs', 'showLearnings', 'pilots', 'memories'] as const),
  ...(['backupLeads', 'ticketReports', 'purchaseReports'] as const),
  ...(['contactShares', 'showChannels'] as const),
];

/**
 * Tells whether the place that a row would move to is taken. If shows `a` and `b` both have a
 * budget, the budget of `a` with its show renamed to `b` meets the one that `b` has already,
 * although their keys may differ. Comparing keys would miss that.
 */
const hasOwnRow = (town: Town, store: StoreName, before: unknown, moved: unknown): boolean => {
  // `Object` turns null or undefined into an empty object, so this never throws. Rows without an
  // `account` compare as undefined on both sides, which makes the rule one row for each show; with
  // an account it is one for each show and member.
  const { show, account } = Object(moved);
  // The row itself is still in the store and must not count as its own rival. That matters when
  // another field changed but the show did not, as with `drillId` in `crewPilots`: the old row
  // then has the same show as the moved one.
  const isItsLike = (row: unknown) => row !== before && Object(row).show === show && Object(row).account === account;
  return oneOnAShow.includes(store) && [...rowsOf(town, store).values()].some(isItsLike);
};

/** Other names for the tables that some stores are counted under. */
export type Tables = Partial<Record<StoreName, string>>;

/**
 * Must return the very name it was given when that is not the one sought. Everything below
 * recognises an unchanged value by comparing it with the old one.
 */
type Rename = (name: string) => string;

/** Renames ids within keys like `band:<name>:input`. An entry that exists under the new key already is kept. */
const withKeysRenamed = (entries: Record<string, unknown>, rename: Rename): unknown => {
  // Pairs each old key with its new one. The filter drops keys that do not change, since these are
  // in `entries` already, and keys whose new name is taken; such an entry stays under its old key.
  // Renaming `a` to `b` turns `band:a:input` into `band:b:input`, part by part.
  const moves = Object.keys(entries)
    .map((key) => [key, key.split(':').map(rename).join(':')] as const)
    .filter(([, next]) => !(next in entries));
  const moved = new Map(moves);
  // Rebuilds the object in its old order. Without moves it returns the same object, which tells
  // the caller that nothing changed.
  return moved.size
    ? Object.fromEntries(Object.entries(entries).map(([key, one]) => [moved.get(key) ?? key, one]))
    : entries;
};

/** A value with the references at a path renamed. Returns the same object if nothing changes. */
const renamed = (value: unknown, fields: string[], rename: Rename): unknown => {
  // A list uses up no step of the path: the same fields apply to each item. So
  // `publicSchedule.items.artistId` reaches every item without a `*`.
  if (Array.isArray(value)) {
    const items = value.map((item) => renamed(item, fields, rename));
    // When both ids were in the list, renaming would leave one twice: `['a', 'b']` becomes `['b',
    // 'b']`, and the set reduces that to `['b']`. Objects are compared by identity, so two credits
    // that now name the same band both stay. A list without a match is returned as it is.
    return items.some((item, index) => item !== value[index]) ? [...new Set(items)] : value;
  }
  const [field, ...deeper] = fields;
  // The end of the path. An empty path arrives here as one empty field, so the items of a plain
  // list of ids are renamed directly. Values other than strings stay.
  if (!field) return typeof value === 'string' ? rename(value) : value;
  if (field === '*' && !deeper.length) return withKeysRenamed(value as Record<string, unknown>, rename);
  // A `*` within a path is replaced by each key in turn, and each round starts from the result of
  // the one before, so that matches under several keys add up. For `details.*.venueId` the paths
  // below `details` are `[key, 'venueId']`. A missing value has no keys and comes back unchanged.
  if (field === '*')
    return Object.keys(Object(value)).reduce((whole, key) => renamed(whole, [key, ...deeper], rename), value);
  // A missing or null step reads as undefined and passes through unchanged, so a path that a row
  // lacks adds no field to it.
  const inner = (Object(value) as Record<string, unknown>)[field];
  const next = renamed(inner, deeper, rename);
  // Copies only the objects along the path and leaves the stored row untouched. `before` is that
  // stored row, so writing into it would spoil the comparison and the record of the old state.
  return next === inner ? value : { ...(value as object), [field]: next };
};

/**
 * Plans the changes that point all references from `from` to `to`. If both have a row of one key, that of `to` stays.
 */
export const repoint = (town: Town, kind: RecordKind, from: string, to: string, tables: Tables = {}) => {
  // Compares whole names, never parts of them: renaming `hot-laminate` leaves
  // `hot-laminate-saltgate` alone. With the kind in front, only a reference of the same kind
  // matches.
  const rename: Rename = (name) => (name === from ? to : name === `${kind}:${from}` ? `${kind}:${to}` : name);
  const changes: RowChange[] = [];
  const counts: Record<string, number> = {};
  let collisions = 0;
  for (const [usual, store, named] of relations[kind]) {
    const table = tables[store] ?? usual;
    const rows = rowsOf(town, store);
    const fields = named.split(' ');
    for (const [key, before] of rows) {
      // Applies the paths one after another to the same row, so a row with several references
      // yields one result. If no path matched, `after` is still the same object as `before`.
      const after = fields.reduce((row, field) => renamed(row, field.split('.'), rename), before);
      // Keys like `account>thing` contain the reference too.
      const movesKey = fields.includes('key') || (after !== before && key.includes('>'));
      const nextKey = movesKey ? key.split('>').map(rename).join('>') : key;
      if (after === before && nextKey === key) continue;
      // Here the whole row stays with the old show: it is neither counted nor changed, and only
      // the collision is reported.
      if (kind === 'event' && hasOwnRow(town, store, before, after)) {
        collisions++;
        continue;
      }
      // Counts rows, not references or changes: a row that moves to another key adds one here but
      // up to two changes.
      counts[table] = (counts[table] ?? 0) + 1;
      // With the same key this is an edit in place. Otherwise it removes the old row, and the
      // lines below add the new one.
      changes.push({ store, key, before, after: nextKey === key ? after : undefined });
      if (nextKey === key) continue;
      // Unlike the collision above, the old row is removed here all the same, and the row that has
      // the new key remains as it was.
      if (rows.has(nextKey)) collisions++;
      else changes.push({ store, key: nextKey, before: undefined, after });
    }
  }
  // Nothing has been written to the town so far. The caller applies `changes`, and can show
  // `counts` and `collisions` beforehand.
  return { changes, counts, collisions };
};
