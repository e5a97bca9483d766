/** The change that each form of the Member Desk sends. */
import { textsOf } from '../../kit/forms/form-values.ts';
import { instantOf } from '../../kit/time/local-date-time.ts';
import type { MemberChange, MemberRecord, MemberWish, RecognitionChange } from '../../records/member-desk-records.ts';
import type { DirectoryView, MemberView } from './desk-view.ts';
import { permissionChanges } from './permission-editor.ts';

/**
 * Null means that the form sent no such field; a field left empty stays an empty string.
 */
const picked = (data: FormData, name: string): string | null => data.get(name)?.toString() ?? null;

/**
 * Compares the ticked roles with those that the record has and returns an item for each role that
 * differs, so an untouched form gives an empty list.
 */
const recognitionChanges = (data: FormData, record: MemberRecord): RecognitionChange[] => {
  const { choices = [], selected = [], managerBands = [] } = record;
  const roles = data.getAll('roles');
  const bandIds = data.getAll('managerBands').map(String);
  // Bands that the member manages already may stay in the form without the badge, since taking the
  // badge away sends them too. With `managerBands` of `a`, an unticked manager and `a` pass, but
  // `a` and `b` throw.
  if (!roles.includes('manager') && bandIds.some((id) => !managerBands.includes(id)))
    throw new Error('Tick Manager for the bands that u chose, or remove them.');
  // Sorted copies make the order of ticking irrelevant: `b, a` equals `a, b`. `toSorted` leaves
  // the record's own list as it was.
  const hasOtherBands = bandIds.toSorted().join() !== managerBands.toSorted().join();
  return choices.flatMap((role) => {
    const assigned = roles.includes(role);
    const expectedAssigned = selected.includes(role);
    // A manager who stays a manager counts as changed when the bands differ; otherwise an edit of
    // the bands alone would send nothing.
    const isChanged = assigned !== expectedAssigned || (role === 'manager' && assigned && hasOtherBands);
    return isChanged ? [{ role, assigned, expectedAssigned, ...textsOf(data, 'accessChoice'), bandIds }] : [];
  });
};

const restriction = (intent: 'restrict' | 'restore') => (data: FormData) => ({
  intent,
  ...textsOf(data, 'policy', 'memberMessage'),
  reviewAt: instantOf(data, 'reviewAt'),
});

/** By the kind of the form. */
const wishes: Record<string, (data: FormData, view: MemberView, form: HTMLFormElement) => MemberWish | undefined> = {
  // This form can just add an association. Removing one goes through `direct`, with a wish taken
  // from the row's explanation.
  association: (data) => ({
    intent: 'association',
    ...textsOf(data, 'kind'),
    target: picked(data, 'associationTarget'),
    assigned: true,
  }),
  // Reads the corrections kept in the view, not the form, so those made on other pages of shows
  // are sent along.
  attendance: (_, { corrections }) => ({ intent: 'attendance', items: [...corrections.changes.values()] }),
  permission: (_, { record }, form) => ({ intent: 'permission', items: permissionChanges(form, record) }),
  grant(data) {
    // The first part is the type and the rest is joined again, so an id may contain the separator:
    // `show|a|b` gives `show` and `a|b`. Without a choice both are empty strings.
    const [scopeType = '', ...scopeId] = picked(data, 'grantScope')?.split('|') ?? [];
    const expires = instantOf(data, 'expires');
    return { intent: 'grant', ...textsOf(data, 'grantAction'), scopeType, scopeId: scopeId.join('|'), expires };
  },
  recognitions: (data, { record }) => ({ intent: 'recognitions', items: recognitionChanges(data, record) }),
  award: (data) => ({ intent: 'award', achievementId: picked(data, 'achievement') }),
  contribution: (data) => ({ intent: 'contribution', ...textsOf(data, 'kind', 'reference') }),
  restrict: restriction('restrict'),
  restore: restriction('restore'),
  delete: (data) => ({ intent: 'delete', banEmail: data.has('banEmail') }),
  // Undefined once the explanation is closed or forgotten, which makes `changeFrom` refuse the
  // form.
  direct: (_, { explanation }) => explanation?.wish,
};

/**
 * The people carry just their ids here. The desk's `preview` adds a version to each of them before
 * anything is sent.
 */
const bulkWish = (data: FormData, { directory: { filters, page } }: DirectoryView): MemberWish => ({
  intent: 'bulk',
  ...textsOf(data, 'role', 'accessChoice'),
  assigned: data.get('assigned') === 'true',
  filters: { ...filters, page },
  people: data.getAll('people').map((id) => ({ id: String(id) })),
});

export const changeFrom = (form: HTMLFormElement, data: FormData, view: MemberView | DirectoryView): MemberChange => {
  const isMember = 'record' in view;
  // A form kind that `wishes` doesn't list gives undefined and ends in the error below. The
  // directory has a single kind of change, so its form needs no lookup.
  const wish = isMember ? wishes[form.dataset.mmForm as string]?.(data, view, form) : bulkWish(data, view);
  if (!wish) throw new Error('This form is out of date. Reload the page.');
  // The version is that of the data the page was drawn from, not of a newer load, so it tells
  // which state the staff member was looking at.
  return {
    ...wish,
    ...textsOf(data, 'reason', 'handoffNote'),
    handoffAcknowledged: data.has('handoffAcknowledged'),
    version: isMember ? view.record.version : view.directory.version,
  };
};
