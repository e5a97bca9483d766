/** A member's capabilities, and the dialog that changes them. */

import { box } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { dialogFrame, emptyLine, fieldset, hint, section, submitButton } from '../../kit/parts.ts';
import { chips } from '../../kit/small-markup.ts';
import type { MemberRecord, PermissionChange } from '../../records/member-desk-records.ts';
import { capabilityName, showCapabilities } from '../shared/capabilities.ts';
import { choicePicker, formHook, handoffAndReason, mergeOffer, verb } from './change-forms.ts';
import type { MemberView } from './desk-view.ts';

/**
 * Capabilities offered for all shows at once, by heading. The heading also becomes the fieldset's
 * data-key, because these groups share the scope '*', so each heading must be unique.
 */
const groups: Record<string, readonly string[]> = {
  'Community moderation': ['moderation'],
  'Admin Desk staff': ['content', 'submissions', 'attendance_review', 'profile_approval', 'page_approval'],
  'Production across shows': [
    'operations_lead',
    'staffing_manager',
    'street_team_lead',
    'street_team',
    'vendor_coordinator',
    'checkin',
    'show_auditor',
  ],
  Administration: ['admin'],
};

/**
 * The scope must match exactly. A capability held for '*' is ticked in the group for all shows but
 * not in the group of a single show, and the reverse holds too. A record without permissions holds
 * nothing.
 */
const isHeld = ({ permissions = [] }: MemberRecord, capability: string, scope: string): boolean =>
  permissions.some((held) => held.capability === capability && held.event_id === scope);

/**
 * Draws one fieldset of checkboxes for one scope, which is '*' or the id of a show.
 */
const group = (record: MemberRecord, title: string, scope: string, capabilities: readonly string[]): Markup => {
  // The value carries the capability and data-scope the scope; permissionChanges needs both to
  // name a change. On the member's own record the admin box is disabled, which also keeps it out
  // of the changes, since only enabled boxes are read.
  const line = (capability: string) =>
    box(
      'permission',
      capabilityName(capability),
      capability,
      isHeld(record, capability, scope),
      html`data-scope="${scope}" ${record.self && capability === 'admin' && html`disabled`}`,
    );
  // A show's group is keyed by its id, which stays the same if the show is renamed. The '*' groups
  // need their title, since the scope would give them all the same key.
  return fieldset(title, html`<div class="member-boxes">${capabilities.map(line)}</div>`, {
    attributes: html`data-key="${scope === '*' ? title : scope}"`,
  });
};

/** The shows for which the member has a permission, then the added ones, each with its name. */
const showsOf = ({ record, addedShows }: MemberView): [string, string][] => [
  ...new Map([
    ...(record.permissions ?? []).flatMap(({ event_id, scopeLabel }): [string, string][] =>
      event_id === '*' ? [] : [[event_id, scopeLabel || event_id]],
    ),
    ...addedShows,
  ]),
];

/**
 * Builds the dialog's form: the groups for all shows, then one group for each show from showsOf,
 * then the picker that adds another show.
 */
const editor = (view: MemberView): Markup => {
  const { record } = view;
  // Keeps only the capabilities that the record lists. Without such a list the '*' groups are
  // drawn with no boxes, while the groups for single shows take showCapabilities unfiltered.
  const offered = (keys: readonly string[]) => keys.filter((key) => record.capabilities?.includes(key));
  return dialogFrame({
    form: true,
    wide: true,
    attributes: formHook('permission'),
    errorHook: html`data-mm-error`,
    title: 'Edit permissions',
    line: 'Check to grant. Uncheck to remove.',
    body: [
      Object.entries(groups).map(([title, keys]) => group(record, title, '*', offered(keys))),
      showsOf(view).map(([show, title]) => group(record, title, show, showCapabilities)),
      choicePicker({
        name: 'newPermissionScope',
        label: 'Find a show to add its scope',
        type: 'permissionScope',
      }),
      hint(html`Use <a href="#/work/positions">Show positions</a> for staffing one show.`),
      handoffAndReason(record),
    ],
    foot: [verb('close-permissions', 'Cancel', { small: false }), submitButton('Review changes'), mergeOffer()],
  });
};

/**
 * Shows the held capabilities as chips and places the complete editor in a dialog without the open
 * attribute, so it stays closed until it is opened by script.
 */
export const permissionPanel = (view: MemberView): Markup => {
  // A capability for one show gets that show's label, or its id if the label is empty. One held
  // for '*' shows the bare name.
  const held = (view.record.permissions ?? []).map(
    ({ capability, event_id, scopeLabel }) =>
      capabilityName(capability) + (event_id === '*' ? '' : ` · ${scopeLabel || event_id}`),
  );
  return section(
    'Permissions',
    [
      held.length ? chips(held) : emptyLine('No administrative capabilities.'),
      html`<dialog class="page-dialog" data-key="permissions" data-permission-dialog aria-label="Edit permissions">${editor(view)}</dialog>`,
    ],
    {
      level: 3,
      attributes: html`data-mm-permissions data-key="permission-panel"`,
      actions: verb('edit-permissions', 'Edit permissions', { small: false, attributes: html`aria-haspopup="dialog"` }),
    },
  );
};

/** One item for each checkbox that differs from the record. */
export const permissionChanges = (form: HTMLFormElement, record: MemberRecord): PermissionChange[] =>
  [...form.querySelectorAll<HTMLInputElement>('[name=permission]:enabled')].flatMap(({ value, dataset, checked }) => {
    // The cast relies on `group`, which writes data-scope on each permission box.
    const eventId = dataset.scope as string;
    // The state on record goes along with the wanted one, so a change also says what it was based
    // on.
    const expectedGranted = isHeld(record, value, eventId);
    // A held capability that is unticked gives granted false and expectedGranted true. A box that
    // matches the record adds nothing.
    return checked === expectedGranted ? [] : [{ capability: value, eventId, granted: checked, expectedGranted }];
  });

/** A show with changed checkboxes stays in the editor, even if a newer record no longer contains it. */
export const keepChangedShows = (form: HTMLFormElement, view: MemberView): void => {
  // The boxes are compared with the record in the view, so call this while that is the record the
  // changes should be measured against.
  const changed = permissionChanges(form, view.record).map(({ eventId }) => eventId);
  // showsOf returns a new array, so adding to addedShows inside the loop does not disturb it.
  // Keeping the title here lets the group be drawn with its name after the record has lost the
  // show.
  for (const [show, title] of showsOf(view)) if (changed.includes(show)) view.addedShows.set(show, title);
};
