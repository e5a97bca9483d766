/** Who works the show: its coverage, a record for each shift, and the pages that post an open role. */

import { signupInviteButton } from '../../account/shared/signup-invite-button.ts';
import { agencyStates, statusGroups } from '../../crew/shared/state-vocabulary.ts';
import { path } from '../../kit/answers.ts';
import { clockControl } from '../../kit/forms/clock-fields.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { button, cluster, hint, panel } from '../../kit/parts.ts';
import { clockRange } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { payoutEditor } from '../../money/shared/expected-payout.ts';
import { crewRoles } from '../../production/shared/planning-defaults.ts';
import type { AgencyRecord, ShiftData, ShowOperationsView as View } from '../../records/operations-records.ts';
import { crewRoleName } from '../../staffing/shared/crew-roles.ts';
import { coverageMarkup } from '../../staffing/shared/crew-timeline.ts';
import {
  area,
  confirmationUpload,
  type Fields,
  fld,
  form,
  memberField,
  opt,
  requiredField,
  statusField,
} from '../shared/desk-form.ts';
import {
  confirmationMarkup,
  details,
  joined,
  lines,
  pill,
  records,
  showPath,
  stateHeading,
} from '../shared/desk-parts.ts';
import { crewPickers } from './crew-choices.ts';
import { nameOf, qualified } from './people.ts';

/**
 * Draws the crew tab and the forms that create or change a shift. Existing shifts, new shifts and
 * open roles share the 'shift' path and the same time fields. Each form carries the usual call
 * times as JSON, which the listeners in crew-choices read when the role changes. The assign right
 * separates readers, who see states and the briefing, from those who can staff a shift.
 */
type Shift = AgencyRecord<ShiftData>;

/**
 * Matched by position with crewPickers, so both lists must keep the same order and length.
 */
const pickerLabels = ['Crew member', 'First backup', 'Second backup', 'Third backup'];

const briefing = area('briefing', 'Venue and who to report to');
const terms = area('terms', 'Pay or volunteer terms');

/** A new shift starts with the usual call time of its role, and follows the role until somebody types another time. */
const timeFields = ({ callTimes }: View, role: string, shift?: Shift): Fields => [
  requiredField('date', 'Shift date', 'date'),
  shift
    ? requiredField('call', 'Call time', 'time')
    : html`<label>Call time${clockControl('call', callTimes[role], true, html`data-call-suggested`)}</label>`,
  requiredField('out', 'Expected out', 'time'),
];

/**
 * The order follows crewPickers: owner, backup, backup2, backup3. The first backup comes from its
 * own field, so the list of backups is read from index 1. With backup 'a' and backups ['a', 'b',
 * 'c'], the result after the owner is a, b, c. A missing list leaves the last two undefined.
 */
const holdersOf = ({ owner, data: { backup, backups } }: Shift) => [owner, backup, backups?.[1], backups?.[2]];

const shiftForm = (view: View, shift?: Shift): Markup => {
  // A new shift needs some role before anybody has chosen one, because the role decides both the
  // people offered and the starting call time.
  const role = shift?.data.role ?? 'show_lead';
  const holders = shift ? holdersOf(shift) : [];
  // Turns the positions back into field names, so that the form can look up each picker's current
  // holder by name. For a new shift every value is undefined.
  const people = Object.fromEntries(crewPickers.map((name, at) => [name, holders[at]]));
  const fields = [
    opt('role', 'Role', crewRoles),
    statusField('needed', 'offered', 'confirmed', 'attended', 'completed', 'cancelled'),
    ...crewPickers.map((name, at) => memberField(name, pickerLabels[at] ?? '', qualified(view, role, holders[at]))),
    ...timeFields(view, role, shift),
    briefing,
    payoutEditor(shift?.data, true),
    terms,
    fld('proof', 'Written confirmation URL', 'url'),
    area('reason', 'Confirmation record or change reason'),
    confirmationUpload,
  ];
  // The holders are spread over the shift data because the owner sits on the record itself and the
  // later backups inside a list, where the form's field names would not find them. An existing
  // shift also sends its open-to-crew state explicitly as 'on' or 'off', so that saving the form
  // states it even though no field shows it. The hint appears only while a shift has an owner and
  // is not attended, completed or cancelled.
  return form(showPath(view, 'shift'), fields, {
    record: shift,
    data: shift ? { ...shift.data, ...people } : { status: 'needed', date: view.event.date },
    values: {
      suggestedCalls: JSON.stringify(view.callTimes),
      ...(shift && { openToCrew: shift.data.openToCrew ? 'on' : 'off' }),
    },
    after:
      shift?.owner &&
      !['attended', 'completed', 'cancelled'].includes(shift.data.status) &&
      hint('Agreed versions are retained. New terms need recipient acceptance, then lead confirmation.'),
    button: shift ? 'Save shift' : 'Add shift',
  });
};

const staffingOf = (view: View, shift: Shift): Markup => {
  const { id, data } = shift;
  // Interest in other shifts is dropped, and so is interest from somebody whose name cannot be
  // found; both cases end in an empty list, which flatMap removes.
  const interested = view.interest.flatMap(({ shiftId, owner }) => (shiftId === id && nameOf(view, owner)) || []);
  // findCrew reads these two attributes from the button as crewShortlist and show, so renaming one
  // here breaks the request there.
  const shortlist = html`data-crew-shortlist="${id}" data-show="${view.event.id}"`;
  // Searching for crew is offered only while the shift is still needed or was declined.
  return html`${lines(['Interested', interested.join(', ')])}
    ${['needed', 'declined'].includes(data.status) && cluster(button('Find available crew', { small: true, attributes: shortlist }))}
    ${confirmationMarkup(view, shift)}
    ${shiftForm(view, shift)}`;
};

const shiftFold = (view: View, shift: Shift): Markup => {
  const { role, status, date, call, out } = shift.data;
  // The first state also supplies the label in the heading, so the order of this list is visible
  // to readers. An empty list leaves the heading without that label.
  const facts = agencyStates(shift, view.event);
  return details(
    stateHeading(
      joined(crewRoleName(role), nameOf(view, shift.owner) ?? 'Unassigned'),
      status,
      facts[0]?.label,
      joined(dayLabel(date), clockRange(call, out)),
    ),
    [statusGroups(facts), view.rights.assign ? staffingOf(view, shift) : lines(['Briefing', shift.data.briefing])],
    { id: shift.id },
  );
};

/** Not every reader of this tab may open the show's coverage. */
const tools = ({ event: { id }, rights }: View): Markup =>
  cluster([
    rights.assign && [
      pill(path`#/work/shifts?view=coverage&show=${id}`, 'Coverage & confirmations'),
      pill(path`#/work/shifts/new?show=${id}`, 'Offer a shift'),
      pill(path`#/work/staff/staffing?show=${id}`, 'Assign multiple crew roles'),
      signupInviteButton('logistics', id, '', { small: true }),
      pill(path`#/work/signup-invites/${id}`, 'Signup invites'),
      signupInviteButton('media', id, 'photo', { small: true, label: 'Invite media crew' }),
    ],
    pill(path`#/staff-show/${id}/reconfirm`, 'Reconfirm crew and find backup'),
  ]);

export const crewTab = (view: View): Value => {
  const { event, schedule, presetRoles, rights, shifts } = view;
  return panel('Crew and photo coverage', [
    tools(view),
    coverageMarkup(event.date, schedule.entries, schedule.shifts, presetRoles),
    lines(['Unfilled preset roles', presetRoles.map(crewRoleName).join(', ')]),
    records(shifts, (shift) => shiftFold(view, shift), 'No shifts yet. Add the roles this show needs.'),
    rights.assign && details('Add a shift', shiftForm(view), { boxed: true }),
  ]);
};

/**
 * The caller's values are spread last, so they can add to or replace the fixed ones. The shift is
 * posted as needed and open to the crew.
 */
const openRole = (view: View, fields: Fields, values = {}): Markup =>
  form(showPath(view, 'shift'), fields, {
    data: { date: view.event.date },
    values: { status: 'needed', openToCrew: 'on', suggestedCalls: JSON.stringify(view.callTimes), ...values },
    button: 'Post open role',
  });

/**
 * Photo is taken out of the roles because it has a form of its own. No role is chosen at first, so
 * the call time is looked up under an empty role and is suggested once somebody picks one.
 */
export const postCrewRole = (view: View): Markup =>
  openRole(view, [
    opt('role', 'Crew role', [['', 'Choose a crew role'], ...crewRoles.filter((role) => role !== 'photo')]),
    ...timeFields(view, ''),
    briefing,
    payoutEditor({}, true),
    terms,
  ]);

/**
 * The role is a fixed value here instead of a field, so the usual call time for photo can be
 * filled in from the start. This form has no payout editor.
 */
export const postPhotoRole = (view: View): Markup =>
  openRole(view, [...timeFields(view, 'photo'), briefing, terms], { role: 'photo' });
