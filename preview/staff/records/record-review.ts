/** The routes of Record Review. */
import { Hono } from 'hono';
import type {
  MergeReceipt,
  RecordKind,
  RecordList,
  RecordMerge,
  VenueSite,
} from '../../../site/records/merge-records.ts';
import type { VenueRecord } from '../../../site/records/page-records.ts';
import { fold } from '../../../site/shows/shared/fold-text.ts';
import type { Account } from '../../account/people.ts';
import { keptApart } from '../../money/duplicates/show-pairs.ts';
import { body, checkRevision, digest, type Env, once, oneOf, refuse, text } from '../../server/http.ts';
import { administrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { type AuditLine, audit } from '../audit.ts';
import { saveGenreRule } from './genre-aliases.ts';
import { alikePairs, type Identity, kinds, pairKey, selectable } from './identities.ts';
import { applyMerge, bothOf, type Merging, planMerge, recovery, undoMerge } from './merges.ts';

export const stores = () => ({
  /** The names of the physical sites that venues share, by id. */
  venueSites: new Map<string, string>(),
});

const pairsOnPage = 20;
/**
 * Limits only the list that is sent. `recordTotal` counts all records of the kind, whether or not
 * they match the search.
 */
const mostRecords = 300;

type Sent = Partial<RecordMerge>;

const kindFrom = (value: unknown): RecordKind =>
  oneOf(['artist', 'venue', 'event'], value, 'Choose bands, venues or shows.');

/**
 * `Object` turns missing choices into an empty object, so that looking up a field in them does not
 * throw. Missing or equal ids are left for `bothOf` to refuse.
 */
const mergingFrom = ({ kind, keepId, mergeId, choices }: Sent): Merging => ({
  kind: kindFrom(kind),
  keepId: text(keepId),
  mergeId: text(mergeId),
  choices: Object(choices),
});

/**
 * Both the preview and the merge go through here, so what one refuses, the other refuses too.
 * Planning comes first and turns away ids that are gone; `keptApart` then gives the reason why two
 * shows must stay separate, if there is one.
 */
const plannedMerge = (town: Town, merging: Merging, actor: Account) => {
  const plan = planMerge(town, merging, actor);
  const [keep, merge] = [merging.keepId, merging.mergeId].map((id) => town.shows.get(id));
  const apart = merging.kind === 'event' && keep && merge && keptApart(town, keep, merge);
  return apart ? refuse(400, apart) : plan;
};

const venueFor = (town: Town, id: unknown): VenueRecord => town.venues.get(text(id)) ?? refuse(404, 'Choose a venue.');

/**
 * Missing values count as empty ones, so a venue that never had a site gets the same token as one
 * whose site was cleared.
 */
const siteOf = ({ id, siteId = '', room = '' }: VenueRecord): VenueSite => ({
  record: { id, siteId, room },
  token: digest([id, siteId, room]),
});

/** Applies a decision and returns its audit line. */
type Decision = (
  town: Town,
  sent: Sent,
  actor: Account,
  reason: string,
) => Pick<AuditLine, 'did' | 'object'> & { receipt?: MergeReceipt };

/**
 * The keys are also the actions that the route accepts. A preview is not among them: it changes
 * nothing and needs neither a reason nor an audit line.
 */
const decisions: Record<Exclude<RecordMerge['action'], 'preview'>, Decision> = {
  merge(town, sent, actor, reason) {
    const merging = mergingFrom(sent);
    const { preview, changes } = plannedMerge(town, merging, actor);
    if (sent.confirmSame !== true) refuse(400, 'Confirm that these are the same real entity.');
    // The plan was made afresh from the present rows, and its token covers the actor and all
    // changes. If a row, a choice or the person differs from the preview, the tokens do too, and
    // nothing has been written yet.
    checkRevision(sent.token, preview.token, 'These records changed since the preview. Update the impact preview.');
    applyMerge(town, merging, changes, reason);
    const { noun, href } = kinds[merging.kind];
    const destination = href(merging.keepId);
    return {
      did: `merged the ${noun} ${preview.merge.name} into ${preview.keep.name}`,
      object: { id: merging.keepId, name: preview.keep.name, href: destination },
      receipt: { message: 'Records merged', destination, recovery },
    };
  },
  distinct(town, sent) {
    const merging = mergingFrom(sent);
    // Refuses a record that is gone or paired with itself before anything is stored.
    const [one, other] = bothOf(town, merging);
    town.distinctRecords.add(pairKey(merging.kind, one.id, other.id));
    return { did: `kept ${one.name} and ${other.name} as separate records`, object: one };
  },
  undo(town, { id }) {
    const merge = town.merges.get(text(id)) ?? refuse(404, 'This merge is not in the journal.');
    // Throws if the merge was undone already or its rows have changed since, so the audit line
    // below is only written for a merge that was really undone.
    undoMerge(town, merge);
    const { kind, source_id, target_id } = merge;
    return {
      did: `undid the merge of ${source_id} into ${target_id}`,
      object: { id: source_id, href: kinds[kind].href(source_id) },
    };
  },
  genres(town, sent) {
    const name = saveGenreRule(town, sent);
    return { did: `saved the aliases of the genre ${name}`, object: { id: `genre:${name}`, name } };
  },
  'venue-site'(town, sent) {
    const venue = venueFor(town, sent.id);
    checkRevision(
      sent.token,
      siteOf(venue).token,
      'This venue’s site or room changed. Press “Edit site & room” again.',
    );
    const siteId = text(sent.siteId, 100);
    const siteName = text(sent.siteName, 150);
    const room = text(sent.room, 120);
    const known = town.venueSites.get(siteId);
    if (siteName && !siteId) refuse(400, 'Give the new site an ID.');
    // If “garden” is stored as “Botanic Garden”, that name or none is accepted. Another name is
    // refused, as it would rename the site for all venues that share it.
    if (siteName && known && siteName !== known)
      refuse(400, 'This site ID has its name. Enter a new ID for the new site, or clear its name.');
    // `refuse` throws while the arguments are worked out, so no site is stored without a name.
    if (siteId && !known) town.venueSites.set(siteId, siteName || refuse(400, 'This site ID is new. Enter its name.'));
    // An empty `siteId` takes the venue off its site, while the site keeps its name for others.
    town.venues.set(venue.id, { ...venue, siteId, room });
    const { id, name } = venue;
    return { did: `saved the site and room of ${name}`, object: { id, name, href: kinds.venue.href(id) } };
  },
};

export const routes = new Hono<Env>()
  .get('/admin/records', (call) => {
    administrator(call);
    const { town } = call.var;
    const kind = kindFrom(call.req.query('kind') || 'artist');
    // An empty search gives one empty word, which every text contains, so all records match. With
    // several words, each has to occur somewhere in the id, name or location.
    const words = fold(text(call.req.query('q'), 200)).split(/\s+/);
    const wanted = ({ id, name, location }: Identity) =>
      words.every((word) => fold(`${id} ${name} ${location}`).includes(word));
    const all = kinds[kind].all(town);
    const pairs = alikePairs(town, kind, wanted);
    // Pages count from 0. A missing, negative or unreadable page becomes the first one, and 1.9
    // counts as 1, which starts at pair 20.
    const from = Math.max(0, Math.trunc(Number(call.req.query('page'))) || 0) * pairsOnPage;
    // The history goes out newest first and without `changes`, which hold whole rows from before
    // and after each merge.
    return call.json({
      records: all
        .filter(wanted)
        .sort((one, other) => one.name.localeCompare(other.name))
        .slice(0, mostRecords)
        .map(selectable),
      recordTotal: all.length,
      items: pairs.slice(from, from + pairsOnPage),
      total: pairs.length,
      genres: town.genreAliases,
      history: [...town.merges.values()].reverse().map(({ changes, ...entry }) => entry),
    } satisfies RecordList);
  })
  .get('/admin/records/venue-site', (call) => {
    administrator(call);
    return call.json(siteOf(venueFor(call.var.town, call.req.query('id'))));
  })
  .post('/admin/records', async (call) => {
    const actor = administrator(call);
    const { town } = call.var;
    const sent = await body<RecordMerge>(call);
    if (sent.action === 'preview') return call.json(plannedMerge(town, mergingFrom(sent), actor).preview);
    const action = oneOf(Object.keys(decisions) as (keyof typeof decisions)[], sent.action, 'Choose a decision.');
    // Nothing in here waits, so no other request can change a row between the checks and the
    // writes. The audit line comes last, and a refused decision leaves none.
    const decide = (): MergeReceipt => {
      const reason = text(sent.reason, 2000) || refuse(400, 'Give a reason for this decision.');
      const { receipt = {}, ...line } = decisions[action](town, sent, actor, reason);
      audit(town, { ...line, actor, reason, action: `records.${action}` });
      return receipt;
    };
    // The decision is handed over as a function, together with the request's ID, instead of being
    // run here directly.
    return call.json(await once(town, actor, sent.requestId, decide));
  });
