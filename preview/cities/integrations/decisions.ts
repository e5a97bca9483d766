/**
 * Decisions that an import leaves to people: proposed updates, records linked to several shows, and field conflicts.
 */
import { path } from '../../../site/kit/answers.ts';
import { clockText } from '../../../site/kit/time/clock-display.ts';
import type {
  FieldComparison,
  IdentityConflict,
  ProviderKey,
  SourceConflict,
  TicketShowProposal,
} from '../../../site/records/integration-records.ts';
import type { Account } from '../../account/people.ts';
import type { Sent } from '../../server/desk-records.ts';
import { grouped } from '../../server/grouped.ts';
import { checkRevision, digest, oneOf, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { recordEdit } from '../../shows/show-edits.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { entriesOf, protectedName, sourceValuesOf } from '../../shows/source-fields.ts';
import { audit } from '../../staff/audit.ts';
import { protectShowFields } from '../../staff/content/desk-files.ts';
import { createShow, factsOf, heldBecause, inOurWords, lookalikes, takeValues } from './fields.ts';
import {
  addLink,
  type Listing,
  linkOf,
  linksOn,
  linksTo,
  type SourceLink,
  sellsThrough,
  sourceOf,
  standingShow,
} from './sources.ts';

/* ---- Open decisions ---- */

const comparisonOf = (town: Town, show: ShowRecord, listing: Listing): FieldComparison[] => {
  // Known venue names are rewritten first, so a listing that uses an alias of the saved venue
  // compares as equal and not as a change.
  const values = inOurWords(town, listing.values);
  const losesCheckout = linksOn(town, 'ticket', show.id).some((link) => sellsThrough(show, link));
  return entriesOf(sourceValuesOf(show)).flatMap(([field, saved]): FieldComparison[] => {
    const incoming = values[field];
    if (incoming === undefined) return [];
    // Linking removes the show's present ticket links, and that blanks an address that leads to
    // one of them. The row therefore proposes an empty address although its mode is "keep".
    if (field === 'url' && losesCheckout) {
      const effect = 'The old checkout is removed. Publish the new one from the Show Sheet or Promo.';
      return [{ field, saved, incoming, eligible: false, mode: 'keep', proposed: '', effect }];
    }
    // The first reason that applies wins. A fixed field is not eligible, so no choice sent for it
    // is read.
    const fixed =
      (incoming === saved && 'No change.') ||
      (field === 'url' && 'A ticket link is published from the Show Sheet or Promo.') ||
      (listing.restricted && 'A restricted listing changes no field.');
    const held = heldBecause(town, show, 'ticket', [field, incoming]);
    // A held field only defaults to the saved value and stays eligible. For a title corrected by
    // hand, the mode is "keep" and the proposal is the saved title, but a person may still choose
    // the incoming one.
    const mode = fixed || held ? 'keep' : 'incoming';
    const effect = fixed || held || 'A value that you keep is protected from later imports.';
    return [{ field, saved, incoming, eligible: !fixed, mode, proposed: mode === 'keep' ? saved : incoming, effect }];
  });
};

export const proposalsOf = (town: Town): TicketShowProposal[] =>
  [...town.showProposals.values()].flatMap(({ id, at, dueAt }) => {
    const listing = town.outsideListings.get(id);
    // A proposal whose listing is gone or already linked is left out here, though its record stays
    // in the map.
    if (!listing || linksTo(town, id).length) return [];
    const matches = lookalikes(town, listing).map(({ show, evidence }) => {
      const providerId = linkOf(town, 'ticket', show.id)?.sourceId ?? '';
      const comparison = comparisonOf(town, show, listing);
      return {
        id: show.id,
        providerId,
        alreadyLinked: Boolean(providerId),
        facts: factsOf(show),
        evidence,
        comparison,
      };
    });
    // The version covers the listing and the full comparisons, so an edit to a matching show also
    // makes an open review stale. Lateness is outside the digest, so passing the due time alone
    // does not.
    return {
      id,
      at,
      dueAt,
      matches,
      version: digest([listing, matches]),
      incoming: factsOf(listing.values),
      withdrawn: Boolean(listing.restricted),
      late: Date.parse(dueAt) < town.clock.now(),
    };
  });

export const identityConflictsOf = (town: Town): IdentityConflict[] => {
  const links = [...town.sourceLinks.values()].filter(({ provider }) => provider === 'ticket');
  // Counts distinct standing shows, not links. An identity linked to shows A and B is a conflict;
  // if B no longer stands, one owner is left and nothing is returned.
  return [...grouped(links, ({ sourceId }) => sourceId)].flatMap(([id, held]) => {
    const shows = new Set(held.flatMap(({ show }) => standingShow(town, show) ?? []));
    const owners = [...shows].map((show) => ({ id: show.id, ...factsOf(show) }));
    return owners.length > 1 ? { id, owners, version: digest(owners) } : [];
  });
};

/** The open conflicts. One disappears by itself once the show has the same value as the source. */
export const conflictsOf = (town: Town, provider?: ProviderKey): SourceConflict[] =>
  [...town.sourceConflicts.values()].flatMap(({ id, field, incoming, at, link: linkId }) => {
    const link = town.sourceLinks.get(linkId);
    // Without a provider argument the link's own provider is compared with itself, so links of
    // every provider pass.
    const show = link && link.provider === (provider ?? link.provider) && standingShow(town, link.show);
    const current = show && sourceValuesOf(show)[field];
    if (!show || current === incoming) return [];
    const why = heldBecause(town, show, link.provider, [field, incoming]);
    // Joins the saved value and the reason for holding it, leaving out empty parts: "Rust
    // Carnival" corrected by hand reads "Rust Carnival · Corrected by hand."
    const manual = [field === 'time' ? clockText(String(current)) : current, why].filter(Boolean).join(' · ');
    return { id, title: show.title, field, provider: link.provider, sourceAt: at, current, incoming, manual };
  });

/* ---- Deciding ---- */

interface Asked {
  town: Town;
  account: Account;
  sent: Sent;
}

const gone = 'This review is no longer pending.';
const changed = 'This review changed since you opened it.';

const reasonOf = ({ sent }: Asked, longest = 1400): string =>
  text(sent.reason, longest) || refuse(400, 'Record why you chose these changes.');

/**
 * The deed ends the action name, as in "integration.conflict", and the title is appended to the
 * sentence, so callers pass wording that can run straight into it.
 */
const record = ({ town, account }: Asked, deed: string, did: string, { id, title }: ShowRecord, reason: string) =>
  audit(town, {
    actor: account,
    action: `integration.${deed}`,
    did: `${did} “${title}”`,
    reason,
    object: { id, name: title, href: path`#/event/${id}` },
  });

/** Removes the link to a source, and also the show's ticket address if it leads there. */
const unlink = (town: Town, link: SourceLink): void => {
  town.sourceLinks.delete(link.id);
  const show = town.shows.get(link.show);
  if (show && sellsThrough(show, link)) recordEdit(town, show, { ...show, url: '' });
};

/**
 * The conflict is computed again from the current links, and all checks come before the first
 * write, so a refused request changes nothing.
 */
const resolveIdentity = (asked: Asked): string => {
  const { town, sent } = asked;
  const { id, version, owners } = identityConflictsOf(town).find(({ id }) => id === sent.id) ?? refuse(409, gone);
  checkRevision(sent.version, version, changed);
  const kept = owners.find((owner) => owner.id === sent.target) ?? refuse(400, 'Select the exact show.');
  const reason = reasonOf(asked);
  if (sent.confirm !== true) refuse(400, 'Confirm the occurrence that keeps this identity.');
  // Every other show loses its link to this identity, along with a ticket address that leads
  // there. The kept show's link is untouched.
  for (const link of linksTo(town, id)) if (link.show !== kept.id) unlink(town, link);
  const source = sourceOf(town, 'ticket');
  source.issues = source.issues.filter(({ eventId }) => eventId !== id);
  record(asked, 'identity', `gave the ticket identity ${id} to`, town.shows.get(kept.id) as ShowRecord, reason);
  return `“${kept.title}” keeps the identity ${id}.`;
};

export const reviewTicketShow = (asked: Asked): string => {
  const { town, sent } = asked;
  const choice = oneOf(['link', 'remap', 'separate', 'resolve_duplicate'], sent.choice, 'Choose a decision.');
  if (choice === 'resolve_duplicate') return resolveIdentity(asked);
  const { id, version, matches, withdrawn } = proposalsOf(town).find(({ id }) => id === sent.id) ?? refuse(409, gone);
  checkRevision(sent.version, version, changed);
  // The cast holds because proposals without a listing were already filtered out.
  const listing = town.outsideListings.get(id) as Listing;
  // This choice needs no target or reason from the sender; a fixed reason is recorded. Creating
  // the show also links the listing to it.
  if (choice === 'separate') {
    const show = createShow(town, listing);
    town.showProposals.delete(id);
    record(asked, 'separate', 'confirmed the separate show', show, 'Not the same as a saved show.');
    return `“${show.title}” was saved as a separate ${withdrawn ? 'hidden ' : ''}show.`;
  }

  const match = matches.find(({ id }) => id === sent.target) ?? refuse(400, 'Select the exact show.');
  const reason = reasonOf(asked);
  // "Link" requires a show without a ticket identity and "remap" one that has it. The sender must
  // also name the identity being replaced: for a show linked to T1, only "remap" with T1 passes.
  if (match.alreadyLinked !== (choice === 'remap') || (sent.previousProviderId ?? '') !== match.providerId)
    refuse(409, changed);
  if (choice === 'remap' && withdrawn) refuse(400, 'A restricted listing cannot take over an identity.');
  if (choice === 'remap' && sent.confirm !== true) refuse(400, 'Confirm these exact occurrences.');
  const open = match.comparison.filter(({ eligible }) => eligible);
  // Splits the eligible fields by choice, using the default mode where none was sent. If the title
  // is sent as "keep" and the venue, with mode "incoming", is not sent, the venue is taken and the
  // title declined. An unknown choice is refused here, before anything is written.
  const valuesFor = (wanted: string) =>
    open
      .filter(
        ({ field, mode }) =>
          oneOf(['keep', 'incoming'], Object(sent.fields)[field] ?? mode, 'Choose a value for each field.') === wanted,
      )
      .map(({ field, incoming }) => [field, incoming] as const);
  const taken = valuesFor('incoming');
  const declined = valuesFor('keep');

  // Read before the links are removed, because the audit sentence names the identity that was
  // replaced.
  const before = linkOf(town, 'ticket', match.id);
  for (const link of linksOn(town, 'ticket', match.id)) unlink(town, link);
  // The new link must exist before the values are taken, since they are also noted on the show's
  // link.
  addLink(town, listing, match.id, { declined: Object.fromEntries(declined) });
  // The show is fetched again because unlinking may have saved it without its ticket address; an
  // older copy would bring that address back.
  takeValues(town, town.shows.get(match.id) as ShowRecord, listing, Object.fromEntries(taken));
  // Taken fields are released from protection and declined ones become protected.
  for (const [entries, keep] of [
    [taken, false],
    [declined, true],
  ] as const)
    protectShowFields(
      town,
      match.id,
      entries.map(([field]) => protectedName(field)),
      keep,
    );
  town.showProposals.delete(id);
  // Fetched once more so that the audit entry and the answer use the title as it is after the
  // import.
  const show = town.shows.get(match.id) as ShowRecord;
  record(
    asked,
    choice,
    `linked the ticket identity ${id}${before ? `, in place of ${before.sourceId},` : ''} to`,
    show,
    reason,
  );
  return `“${show.title}” is linked to ${id}.`;
};

export const resolveConflict = (asked: Asked): string => {
  const { town, sent } = asked;
  const choice = oneOf(['source', 'manual'], sent.choice, 'Choose a decision.');
  // Searching the open conflicts, not the stored ones, refuses a conflict that has settled itself
  // because the values now agree.
  const shown = conflictsOf(town).find(({ id }) => id === sent.id);
  const conflict = (shown && town.sourceConflicts.get(shown.id)) ?? refuse(409, gone);
  // The two values the person saw serve as the version: if either has changed since, the decision
  // is refused.
  if (sent.current !== shown?.current || sent.incoming !== conflict.incoming) refuse(409, changed);
  const reason = reasonOf(asked, 2000);
  const { field, incoming } = conflict;
  const link = town.sourceLinks.get(conflict.link) as SourceLink;
  const show = town.shows.get(link.show) as ShowRecord;
  // Keeping the saved value leaves the show unedited and notes the refused value on the link,
  // under its field.
  if (choice === 'manual') link.declined[field] = incoming;
  else {
    takeValues(town, show, link, { [field]: incoming });
    // Taking the source's value also lifts the field's protection, as for taken fields in a ticket
    // review.
    protectShowFields(town, show.id, [protectedName(field)], false);
  }
  town.sourceConflicts.delete(conflict.id);
  record(
    asked,
    'conflict',
    `${choice === 'source' ? 'took the source’s' : 'kept the saved'} ${field} of`,
    show,
    reason,
  );
  return `“${show.title}” ${choice === 'source' ? 'now has the source’s' : 'keeps its saved'} ${field}.`;
};
