/**
 * Imports in two steps: a plan, which changes nothing, and its use, which is refused if the result would now differ.
 */
import type { ImportPlan, PlanRow, SourceField, SourceIssue } from '../../../site/records/integration-records.ts';
import { hour } from '../../server/clock.ts';
import { digest, refuse } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { recordEdit } from '../../shows/show-edits.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { entriesOf, sourceValuesOf } from '../../shows/source-fields.ts';
import { counted } from '../../staff/content/shelf.ts';
import { createShow, faultOf, heldBecause, idFor, inOurWords, isRunHere, lookalikes, takeValues } from './fields.ts';
import {
  type Listing,
  linkOf,
  linksTo,
  listingsOf,
  providerNames,
  type ShowProvider,
  type SourceLink,
  sampleNotice,
  sourceOf,
  standingShow,
} from './sources.ts';

export interface StoredPlan {
  provider: ShowProvider;
  shown: ImportPlan;
  /** A digest of the planned steps. */
  basis: string;
}

export const stores = () => ({ importPlans: new Map<string, StoredPlan>() });

/** What an import does with one record of its source. */
interface Step {
  /**
   * Rows, issue and mapping must come out equal for equal data, because applyPlan compares digests
   * of the steps: a clock stamp or a random id belongs inside run.
   */
  kind: 'created' | 'updated' | 'proposed' | 'skipped' | 'same';
  rows?: PlanRow[];
  issue?: SourceIssue;
  mapping?: ImportPlan['mappings'][number];
  run?(): unknown;
}

/**
 * The given issue is spread last, so its id can name the saved show while eventId keeps the id of
 * the listing.
 */
const skipped = ({ id, values }: Listing, issue: SourceIssue): Step => ({
  kind: 'skipped',
  issue: { eventId: id, kind: 'event', ...(values.title && { title: values.title }), ...issue },
});

const newRecord = (town: Town, listing: Listing): Step => {
  const { id, provider, restricted, values } = listing;
  // The first lookalike decides alone. A Notion record with one is skipped, a record of another
  // provider becomes a proposal, and only a record without one makes a new show.
  const [like] = lookalikes(town, listing);
  if (like && provider === 'notion')
    return skipped(listing, {
      id: like.show.id,
      cause: `It may be the saved show “${like.show.title}”: ${like.evidence.join(', ')}.`,
      consequence: 'No second show was created.',
      resolution: 'Remove the duplicate in Notion, or correct its date.',
    });
  if (like)
    return {
      kind: 'proposed',
      // An existing proposal keeps its dueAt, so importing again does not move the deadline: one
      // first entered at hour 0 is due at hour 48, even after another import at hour 30.
      run: () => {
        const { dueAt = town.clock.stamp(48 * hour) } = town.showProposals.get(id) ?? {};
        town.showProposals.set(id, { id, at: town.clock.stamp(), dueAt });
      },
    };
  const action = provider === 'notion' ? 'New draft' : restricted ? 'New hidden show' : 'New show';
  return {
    kind: 'created',
    rows: [{ action, after: { title: values.title ?? '', fields: inOurWords(town, values) } }],
    mapping: { kind: 'show', sourceId: id, canonicalId: idFor(town, listing) },
    run: () => createShow(town, listing),
  };
};

const linkedRecord = (town: Town, listing: Listing, link: SourceLink, show: ShowRecord): Step => {
  const { provider, restricted } = listing;
  const saved = sourceValuesOf(show);
  // Shows run in Crew HQ ignore listings that are not public, except for a cancellation.
  const staysApart = restricted && isRunHere(town, show);
  // Drops what needs no decision: addresses, descriptions from the ticket seller, values equal to
  // the saved ones, and values declined before. If 21:00 was declined, a source that still says
  // 21:00 gives no row, but a change to 21:30 comes up again.
  const differing = entriesOf(inOurWords(town, listing.values))
    .filter(([field, value]) => !staysApart || (field === 'status' && value === 'cancelled'))
    .filter(([field]) => field !== 'url' && !(field === 'description' && provider === 'ticket'))
    .filter(([field, value]) => value !== saved[field] && value !== link.declined[field]);
  const held = differing.filter((entry) => heldBecause(town, show, provider, entry));
  // Compares by reference, which works because held contains the very entry arrays of differing.
  const taken = differing.filter((entry) => !held.includes(entry));
  const hides = Boolean(restricted && show.published && !staysApart);
  const { title } = show;
  const row = (action: string, entries: [SourceField, string][]): PlanRow => ({
    action,
    before: { title, fields: Object.fromEntries(entries.map(([field]) => [field, saved[field]])) },
    after: { title, fields: Object.fromEntries(entries) },
  });
  const listed = (listing: string) => ({ title, fields: { listing } });
  return {
    kind: taken.length || hides ? 'updated' : 'same',
    rows: [
      ...(taken.length ? [row('Update', taken)] : []),
      ...(held.length ? [row('Keep saved value', held)] : []),
      ...(hides ? [{ action: 'Hide', before: listed('public'), after: listed('hidden') }] : []),
    ],
    mapping: { kind: 'show', sourceId: listing.id, canonicalId: show.id },
    // Runs for a 'same' step too, since held values must be recorded even when nothing is taken.
    run() {
      // The source has withdrawn its cancellation, so forget it: a later one must be noticed again.
      for (const known of listing.values.status === 'cancelled' ? [] : [link.taken, link.declined])
        if (known.status === 'cancelled') delete known.status;
      if (taken.length) takeValues(town, show, listing, Object.fromEntries(taken));
      // Read again after takeValues, so that hiding starts from the show as it stands now and not
      // from the record seen while planning.
      const now = town.shows.get(show.id) as ShowRecord;
      if (hides) recordEdit(town, now, { ...now, published: false, publication: 'private', private: true });
      // Clears the link's conflicts before entering those still held, so one that no longer
      // differs disappears. The id made of link and field leaves room for one conflict per field.
      for (const [id, conflict] of town.sourceConflicts) if (conflict.link === link.id) town.sourceConflicts.delete(id);
      for (const [field, incoming] of held) {
        const id = `${link.id}:${field}`;
        town.sourceConflicts.set(id, { id, link: link.id, field, incoming, at: town.clock.stamp() });
      }
    },
  };
};

const stepFor = (town: Town, listing: Listing): Step => {
  const links = linksTo(town, listing.id);
  // Two links to one show count as one owner, and a link whose show no longer stands adds none.
  const owners = [...new Set(links.flatMap(({ show }) => standingShow(town, show) ?? []))];
  const [show] = owners;
  const cause = faultOf(listing);
  if (cause)
    return skipped(listing, {
      ...(show ? { id: show.id } : { consequence: 'No show was created from it.' }),
      cause,
      retryable: true,
      resolution: `Complete the record in ${providerNames[listing.provider]}, then prepare a new import.`,
    });
  // Tests the links and not the owners: a listing with a link but no standing show was known
  // before, so it must fall through to 'same' instead of being created anew.
  if (!links.length) return newRecord(town, listing);
  if (show && owners.length > 1)
    return skipped(listing, {
      id: show.id,
      cause: `${owners.length} saved shows hold this identity.`,
      resolution: 'Record which occurrence keeps it under identity conflicts.',
    });
  // A show can have several listings of one provider. Only the one that linkOf names may change
  // it; the others end as 'same'.
  const link = show && linkOf(town, listing.provider, show.id);
  // A show that was deleted here does not come back.
  return show && link?.sourceId === listing.id ? linkedRecord(town, listing, link, show) : { kind: 'same' };
};

const stepsOf = (town: Town, provider: ShowProvider): Step[] =>
  listingsOf(town, provider).map((listing) => stepFor(town, listing));

/**
 * Reported only: steps are made from listings, so a link without its listing yields none and the
 * show is left alone.
 */
const missingFrom = (town: Town, provider: ShowProvider): ImportPlan['removed'] =>
  [...town.sourceLinks.values()]
    .filter((link) => link.provider === provider && !town.outsideListings.has(link.sourceId))
    .flatMap(({ show }) => standingShow(town, show) ?? [])
    .map(({ title }) => ({ title, consequence: 'The show and its history stay as they are.' }));

/** Prepares a new plan for a source, which replaces its previous one. */
export const preparePlan = (town: Town, provider: ShowProvider): ImportPlan => {
  const steps = stepsOf(town, provider);
  const count = (kind: Step['kind']) => steps.filter((step) => step.kind === kind).length;
  const shown: ImportPlan = {
    id: crypto.randomUUID(),
    state: 'preview',
    created: town.clock.stamp(),
    expires: town.clock.stamp(24 * hour),
    message: `Nothing changes until this preview is applied. ${sampleNotice}`,
    counts: { created: count('created'), updated: count('updated'), skipped: count('skipped') },
    proposed: count('proposed'),
    rows: steps.flatMap(({ rows = [] }) => rows),
    removed: missingFrom(town, provider),
    issues: steps.flatMap(({ issue }) => issue ?? []),
    mappings: steps.flatMap(({ mapping }) => mapping ?? []),
  };
  // The steps themselves are not kept, only their digest; applyPlan works them out again from the
  // data of its own moment.
  town.importPlans.set(shown.id, { provider, shown, basis: digest(steps) });
  // Pointing the source at the new plan is what turns the earlier one into 'replaced'. The issues
  // count in the source's health at once, before the plan is applied.
  Object.assign(sourceOf(town, provider), { plan: shown.id, issues: shown.issues });
  return shown;
};

/**
 * 'ready', 'replaced' and 'expired' are worked out here and not stored. A plan that is both
 * superseded and too old is 'replaced', and at the exact moment of expiry it is already 'expired'.
 */
export const planState = (town: Town, { provider, shown }: StoredPlan): string => {
  if (shown.state !== 'preview') return shown.state;
  if (sourceOf(town, provider).plan !== shown.id) return 'replaced';
  return Date.parse(shown.expires) > town.clock.now() ? 'ready' : 'expired';
};

export const receiptOf = ({ shown: { counts, proposed = 0 } }: StoredPlan): string =>
  `Import applied: ${counted(counts.created, 'new show')}, ${counts.updated} updated, ${counts.skipped} skipped, ${proposed} proposed for review.`;

/**
 * The caller has to settle two cases first, a paused source and a plan that was applied before, as
 * neither has a check of its own here. The steps below rely on refuse not returning.
 */
export const applyPlan = (town: Town, plan: StoredPlan): void => {
  const state = planState(town, plan);
  if (state === 'replaced') refuse(409, 'This preview changed. Open the latest preview to review it.');
  if (state === 'expired') refuse(409, 'This preview has expired. Prepare a new import preview.');
  const steps = stepsOf(town, plan.provider);
  // Must come before the first run, so that a refused plan has changed nothing. If a time that the
  // plan would replace was edited meanwhile, the 'before' of its row differs, and with it the
  // digest.
  if (digest(steps) !== plan.basis)
    refuse(409, 'Saved shows changed since this preview was prepared. Prepare a new import preview.');
  for (const { run } of steps) run?.();
  plan.shown.state = 'applied';
  const source = sourceOf(town, plan.provider);
  // Each import sets one of the two stamps: a single skipped record makes it partial. lastImportOf
  // takes the later one, so either kind counts as recent.
  source[plan.shown.counts.skipped ? 'lastPartial' : 'lastComplete'] = town.clock.stamp();
  source.message = receiptOf(plan);
};
