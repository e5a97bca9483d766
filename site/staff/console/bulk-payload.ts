/** Turns a batch form into its list of changes. */
import type { BulkAction, BulkChange, BulkItem } from '../../records/console-records.ts';
import type { AdminOverview } from '../../records/staff-records.ts';
import { attendancePayload } from './community-attendance.ts';

/**
 * Turns the ticks of a batch form into one action with a list of items. A table gives each form id
 * its action, checkbox name, messages and item builder, and `bulkPayload` then takes the same
 * steps for all of them: collect the ticks, build an item from each, add the fields they share. A
 * single tick whose record cannot be found ends the whole batch with an error, so no partial list
 * is returned. The attendance form has no table entry, because its changes come from comparing
 * boxes with stored attendance.
 */
interface BatchForm {
  action: BulkAction;
  picker: string;
  /** The message if nothing is ticked. */
  none: string;
  /** The form fields that are sent with every item. */
  fields: string[];
  /** The message if a ticked record is no longer listed, so that it has no item. */
  gone?: string;
  /** `ids` are the parts of a ticked value. */
  item(ids: string[], overview: AdminOverview, data: FormData): BulkItem | undefined;
}

/**
 * The keys must equal the form ids, and `picker` the name of the checkboxes. Two forms send the
 * action "band-review": one takes the decision from the form, the other fixes it.
 */
const batchForms: Record<string, BatchForm> = {
  'bulk-account-review-form': {
    action: 'account-review',
    picker: 'accountId',
    none: 'Choose confirmed accounts to review.',
    fields: ['status', 'reason', 'memberMessage'],
    // Needs no lookup and so cannot come back empty, which is why there is no `gone` message.
    item: ([userId = '']) => ({ userId }),
  },
  'bulk-profile-review-form': {
    action: 'profile-review',
    picker: 'review',
    none: 'Choose pending profiles to review.',
    gone: 'The review list changed. Refresh before applying.',
    fields: ['status', 'reason'],
    // The fingerprint is taken from the overview at this moment, not from the tick.
    item([userId = '', type = ''], { profileReviews }) {
      const found = profileReviews?.find((one) => one.user_id === userId && one.type === type);
      return found && { userId, type, fingerprint: found.fingerprint };
    },
  },
  'bulk-shared-review-form': {
    action: 'shared-page-review',
    picker: 'requestId',
    none: 'Choose shared page requests.',
    gone: 'The request list changed. Refresh.',
    fields: ['status', 'reason'],
    item([id = ''], { sharedPageRequests }) {
      const found = sharedPageRequests?.find((one) => one.id === id);
      return found && { id, created: found.created };
    },
  },
  'bulk-venue-revoke-form': {
    action: 'venue-access-revoke',
    picker: 'venueLink',
    none: 'Choose venue links.',
    fields: ['reason'],
    item: ([userId = '', venueId = '']) => ({ userId, venueId }),
  },
  'bulk-band-review-form': {
    action: 'band-review',
    picker: 'request',
    none: 'Choose band requests.',
    gone: 'The request list changed. Refresh.',
    fields: ['reason'],
    // The role "requested" stands for the role in each request, so a mixed selection keeps its
    // different roles. Any other choice is applied to all ticked requests alike.
    item([userId = '', artistId = ''], { bandRequests }, data) {
      const found = bandRequests?.find((one) => one.user_id === userId && one.artist_id === artistId);
      const status = String(data.get('status'));
      const role = String(data.get('role'));
      return (
        found && { userId, artistId, created: found.created, status, role: role === 'requested' ? found.role : role }
      );
    },
  },
  'bulk-band-revoke-form': {
    action: 'band-review',
    picker: 'membership',
    none: 'Choose band links.',
    gone: 'The member list changed. Refresh.',
    fields: ['reason'],
    // Gives `undefined` if the member is no longer listed, which the caller turns into the `gone`
    // error.
    item: ([userId = '', artistId = ''], { bandMembers }) =>
      bandMembers?.find((one) => one.user_id === userId && one.target === artistId) && {
        userId,
        artistId,
        status: 'revoked',
      },
  },
};

/** Returns nothing if the form is no batch form. An error tells the staff member what to correct. */
export const bulkPayload = (form: HTMLFormElement, overview: AdminOverview): BulkChange | undefined => {
  if (form.id === 'correction-form') return attendancePayload(form);
  const batch = batchForms[form.id];
  if (!batch) return undefined;
  const data = new FormData(form);
  const ticked = data.getAll(batch.picker).map(String);
  if (!ticked.length) throw new Error(batch.none);
  // A field that the form does not contain is sent as an empty string.
  const shared = Object.fromEntries(batch.fields.map((name) => [name, String(data.get(name) ?? '')]));
  const items = ticked.map((value) => {
    const item = batch.item(value.split('|'), overview, data);
    if (!item) throw new Error(batch.gone);
    // Shared fields come last and win over an item's own field of the same name. The band entries
    // set `status` themselves, so they must not name it in `fields`.
    return { ...item, ...shared };
  });
  return { action: batch.action, items };
};
