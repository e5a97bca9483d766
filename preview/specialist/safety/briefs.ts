/** A show's safety brief: each detail with its source, and who has read which version. */
import type { SafetyBriefField } from '../../../site/records/safety-records.ts';
import type { Sent } from '../../server/desk-records.ts';
import { checkRevision, digest, oneOf, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';

/**
 * Keeps the safety details of each show with their source, and remembers which version each
 * account has read. briefFields works out what counts at the present venue, basisOf turns that
 * into a digest, and acknowledgeBrief stores the digest for the reader. An acknowledgement
 * therefore lapses by itself when the shown brief changes.
 */
const labels = {
  escalation: 'Urgent assistance procedure',
  exits: 'Exits & assembly point',
  medical: 'First aid & quiet room',
  entry: 'Entry & age policy',
  removal: 'Asking somebody to leave',
  contacts: 'Venue & radio contacts',
};

interface Brief {
  revision: number;
  /** `venue` and `venueId` are the venue that the detail was written for. */
  details: Record<string, { value: string; source: string; updated: string; venue: string; venueId: string }>;
  /** By account: the basis of the version that they read last. */
  read: Record<string, string>;
}

export const stores = () => ({
  /** By show. */
  safetyBriefs: new Map<string, Brief>(),
});

/**
 * The empty brief is not stored. Its revision 0 is what the first saveDetail is checked against.
 */
export const briefOf = (town: Town, show: string): Brief =>
  town.safetyBriefs.get(show) ?? { revision: 0, details: {}, read: {} };

export const briefFields = (town: Town, show: ShowRecord): SafetyBriefField[] =>
  Object.entries(labels).map(([key, label]) => {
    // A detail without text never counts as written for another venue. With text, it is set aside
    // if the venue's name differs and the ids do not match; it then moves from value to
    // previousValue, so that it can be checked and saved again.
    const { value = '', source, updated, venue, venueId } = briefOf(town, show.id).details[key] ?? {};
    // A venue that was only renamed has the same exits.
    const changedVenue = Boolean(value) && venue !== (show.venue ?? '') && !(venueId && venueId === show.venueId);
    return {
      key,
      label,
      source,
      updated,
      changedVenue,
      value: changedVenue ? '' : value,
      previousValue: changedVenue ? value : undefined,
    };
  });

/**
 * Saving the same text and source again raises the revision but keeps this digest, so readers need
 * not confirm twice. A new date or venue name changes it even if no detail was edited.
 */
export const basisOf = (town: Town, show: ShowRecord): string =>
  digest([show.date, show.venue, briefFields(town, show).map(({ value, source }) => [value, source])]);

export const saveDetail = (town: Town, show: ShowRecord, sent: Sent): void => {
  const brief = briefOf(town, show.id);
  checkRevision(sent.revision, brief.revision, 'The brief changed since u opened it.');
  const key = oneOf(Object.keys(labels), sent.key, 'There is no such detail.');
  const value = text(sent.value, 3000);
  const source = text(sent.source, 300);
  // An empty value passes without a source, so a detail can be cleared.
  if (value && !source) refuse(400, 'Name the source of this information.');
  const details = {
    ...brief.details,
    [key]: { value, source, updated: town.clock.stamp(), venue: show.venue ?? '', venueId: show.venueId ?? '' },
  };
  town.safetyBriefs.set(show.id, { ...brief, details, revision: brief.revision + 1 });
};

export const acknowledgeBrief = (town: Town, show: ShowRecord, account: string, sent: Sent): void => {
  const brief = briefOf(town, show.id);
  const basis = basisOf(town, show);
  if (sent.confirm !== true) refuse(400, 'Tick the box to confirm that u read the brief.');
  checkRevision(sent.basis, basis, 'The brief changed since u opened it. Read the current one.');
  // The revision stays, so a reader's tick does not get in the way of somebody who is editing.
  town.safetyBriefs.set(show.id, { ...brief, read: { ...brief.read, [account]: basis } });
};
