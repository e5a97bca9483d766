/** Who works the show: its coverage, a record for each shift, and the pages that post an open role. */

import { signupInviteButton } from '../../account/shared/signup-invite-button.ts';
import { agencyStates, statusGroups } from '../../crew/shared/state-vocabulary.ts';
import { path } from '../../kit/answers.ts';
import { clockControl } from '../../kit/forms/clock-fields.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { headForm } from '../../kit/parts/head-form.ts';
import {
  actions,
  button,
  cluster,
  fold,
  foldList,
  formGrid,
  hint,
  linkButton,
  moreMenu,
  note,
  recordList,
  recordRow,
  section,
} from '../../kit/parts.ts';
import { clockRange } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import { payoutEditor } from '../../money/shared/expected-payout.ts';
import { crewRoles } from '../../production/shared/planning-defaults.ts';
import type { AgencyRecord, ShiftData, ShowCrewView as View } from '../../records/operations-records.ts';
import { crewRoleName } from '../../staffing/shared/crew-roles.ts';
import { coverageMarkup, type RoleFilling } from '../../staffing/shared/crew-timeline.ts';
import { isCalledOff } from '../../staffing/shared/shift-rules.ts';
import {
  area,
  confirmationUpload,
  type Fields,
  field,
  fieldGrid,
  fld,
  form,
  group,
  memberField,
  opt,
  requiredField,
  statusField,
} from '../shared/agency-form.ts';
import {
  confirmationMarkup,
  details,
  joined,
  lines,
  panel,
  pill,
  records,
  showPath,
  stateHeading,
} from '../shared/agency-markup.ts';
import { crewPickers } from './crew-choices.ts';
import { nameOf, qualified } from './people.ts';

type Shift = AgencyRecord<ShiftData>;

/** Somebody took the shift, and waits for a lead's word on it. */
const isAccepted = ({ data }: Shift): boolean => data.status === 'accepted';

const pickerLabels = ['Crew member', 'First backup', 'Second backup', 'Third backup'];

const briefing = area('briefing', 'Venue and who to report to');
const terms = area('terms', 'Pay or volunteer terms');

/** A new shift starts with its role's usual call, which follows the role until somebody types another. */
const timeFields = ({ callTimes }: View, role: string, shift?: Shift): Fields => [
  requiredField('date', 'Shift date', 'date'),
  shift
    ? requiredField('call', 'Call time', 'time')
    : html`<label>Call time${clockControl('call', callTimes[role], true, html`data-call-suggested`)}</label>`,
  requiredField('out', 'Expected out', 'time'),
];

const termFields = (view: View, role: string, { pay = true } = {}): Fields => [
  group('When and where', ...timeFields(view, role), briefing),
  pay && payoutEditor({}, true),
  terms,
];

/** What few shifts need is folded away until it says something. */
const furtherFields = (title: string, fields: Fields, data: object, isOpen: boolean): Markup =>
  fold(title, fieldGrid(fields, data), { open: isOpen });

const shiftForm = (view: View, shift?: Shift): Markup => {
  const role = shift?.data.role ?? 'show_lead';
  const holders = shift ? [shift.owner, ...shift.data.backups] : [];
  const people = Object.fromEntries(crewPickers.map((name, at) => [name, holders[at]]));
  const data = shift ? { ...shift.data, ...people } : { status: 'needed', date: view.event.date };
  const [worker, ...backups] = crewPickers.map((name, at) =>
    memberField(name, pickerLabels[at] ?? '', qualified(view, role, holders[at])),
  );
  const confirmation = [
    fld('proof', 'Written confirmation URL', 'url'),
    area('reason', 'Confirmation record or change reason'),
    confirmationUpload,
  ];
  const fields = [
    opt('role', 'Role', crewRoles),
    statusField('needed', 'offered', 'confirmed', 'attended', 'completed', 'cancelled'),
    worker,
    ...timeFields(view, role, shift),
    payoutEditor(shift?.data, true),
  ];
  return form(showPath(view, 'shift'), fields, {
    record: shift,
    data,
    values: {
      suggestedCalls: JSON.stringify(view.callTimes),
      ...(shift && { openToCrew: shift.data.openToCrew ? 'on' : 'off' }),
    },
    after: [
      formGrid([field(briefing, shift?.data.briefing), field(terms, shift?.data.terms)], { className: 'passages' }),
      foldList([
        furtherFields('Backups', backups, data, Boolean(shift?.data.backups.length)),
        furtherFields('Confirmation', confirmation, data, Boolean(shift?.data.proof || shift?.data.reason)),
      ]),
    ],
    button: shift ? 'Save shift' : 'Add shift',
    quiet: Boolean(shift && isAccepted(shift)),
  });
};

/** For whoever can only read the shift. */
const termsInForce = ({ data: { pendingVersion } }: Shift): Value =>
  pendingVersion &&
  note('info', `Version ${pendingVersion} waits for the crew member’s reply. Until then these terms hold.`);

const newTermsNote = ({ id, data: { pendingVersion, expiredVersion } }: Shift): Value => {
  if (!pendingVersion && !expiredVersion) return;
  const words = pendingVersion
    ? `Version ${pendingVersion} waits for the crew member’s reply. Until then these terms hold. What you change here joins that version.`
    : `Version ${expiredVersion} got no reply in time. These terms hold, and what you change here is proposed on top of them.`;
  return note('info', words, { actions: pill(path`#/work/shifts/${id}`, 'Compare the terms') });
};

const staffingOf = (view: View, shift: Shift): Markup => {
  const { id, data } = shift;
  const interested = view.interest.flatMap(({ shiftId, owner }) => (shiftId === id && nameOf(view, owner)) || []);
  const shortlist = html`data-crew-shortlist="${id}" data-show="${view.event.id}"`;
  const confirm = linkButton(path`#/work/shifts/${id}`, 'Review and confirm', { kind: 'primary' });
  return html`${isAccepted(shift) && actions(confirm)}
    ${lines(['Interested', interested.join(', ')])}
    ${newTermsNote(shift)}
    ${['needed', 'declined'].includes(data.status) && cluster(button('Find available crew', { small: true, attributes: shortlist }))}
    ${confirmationMarkup(view, shift)}
    ${shiftForm(view, shift)}`;
};

const shiftFold = (view: View, shift: Shift): Markup => {
  const { role, status, date, call, out, pendingVersion } = shift.data;
  const facts = agencyStates(shift, view.event);
  const standing = (): [state: string, label?: string | undefined] => {
    if (isCalledOff({ status, cancelled: view.event.cancelled })) return ['called_off', 'Show cancelled'];
    return pendingVersion ? ['changed', 'New terms'] : [status, facts[0]?.label];
  };
  return details(
    stateHeading(
      joined(crewRoleName(role), nameOf(view, shift.owner) ?? 'Unassigned'),
      ...standing(),
      joined(dayLabel(date), clockRange(call, out)),
    ),
    [
      statusGroups(facts),
      view.rights.assign ? staffingOf(view, shift) : [termsInForce(shift), lines(['Briefing', shift.data.briefing])],
    ],
    {
      id: shift.id,
      state: view.interest.some(({ shiftId }) => shiftId === shift.id) && status === 'needed' && 'unread',
    },
  );
};

type OpenCall = View['openCalls'][number];

const stateOfCall = ({ isDraft, waiting }: OpenCall): string => {
  if (isDraft) return 'a draft, not published yet';
  return waiting ? `${waiting} applied` : 'nobody applied yet';
};

const callButton = ({ id, title, isDraft, waiting }: OpenCall): Markup => {
  const label = isDraft ? 'Open the draft' : 'See who applied';
  return linkButton(path`#/work/opportunities/${id}`, label, {
    small: true,
    kind: waiting ? 'primary' : undefined,
    attributes: html`aria-label="${label}: ${title}"`,
  });
};

/** What is posted for other work than the roles that are still to be filled. Those who applied wait for an answer. */
const otherCalls = ({ openCalls, presetRoles }: View): Value => {
  const others = openCalls.filter(({ role }) => !presetRoles.includes(role));
  const waiting = others.filter((call) => call.waiting);
  const quiet = others.filter((call) => !call.waiting);
  const list = (calls: OpenCall[]) =>
    recordList(
      calls.map((call) =>
        recordRow({
          title: call.title,
          href: path`#/work/opportunities/${call.id}`,
          line: capitalised(stateOfCall(call)),
        }),
      ),
      { className: 'titled-rows in-columns' },
    );
  return [
    waiting.length > 0 && section('Open work with applications', list(waiting), { level: 3 }),
    quiet.length > 0 && details(`Open work without applications · ${quiet.length}`, list(quiet), { boxed: true }),
  ];
};

/** A role that is still to be filled: what waits for an answer, or the two ways to find somebody. */
const fillingOf = ({ event, shifts, openCalls }: View, role: string): RoleFilling => {
  const name = crewRoleName(role);
  const accepted = shifts.find((shift) => shift.data.role === role && isAccepted(shift));
  const offered = shifts.find(({ data }) => data.role === role && data.status === 'offered');
  const posted = openCalls.find((call) => call.role === role);
  const leadOn = (href: string, label: string) =>
    linkButton(href, label, { small: true, attributes: html`aria-label="${label}: ${name}"` });

  if (accepted)
    return {
      state: 'Accepted, and waits for u to confirm.',
      ways: [leadOn(path`#/work/shifts/${accepted.id}`, 'Review and confirm')],
    };
  const offer = leadOn(path`#/work/shifts/new?show=${event.id}&inviteRole=${role}`, 'Offer to somebody');
  const open = posted
    ? callButton(posted)
    : leadOn(path`#/work/opportunities/new?show=${event.id}&role=${role}&state=published`, 'Let anybody apply');
  return {
    state: joined(offered && 'Offered, and not answered yet', posted && `Open work: ${stateOfCall(posted)}`),
    ways: posted?.waiting ? [open] : [offer, open],
  };
};

/** Which hours of which role nobody covers. Before the night has any times, the roles alone. */
const coverage = (view: View): Markup => {
  const { event, schedule, presetRoles, rights } = view;
  const filling = rights.assign ? (role: string) => fillingOf(view, role) : undefined;
  const chart = coverageMarkup([event.date, schedule.entries, schedule.shifts, presetRoles], filling);
  if (!presetRoles.length) return chart;
  if (chart !== nothing)
    return html`${chart}<p class="sr-only">Unfilled preset roles: ${presetRoles.map(crewRoleName).join(', ')}</p>`;
  const rows = presetRoles.map((role) => {
    const name = crewRoleName(role);
    const { state, ways = [] } = filling?.(role) ?? {};
    const choice = ways.length > 1 && moreMenu(html`Fill<span class="sr-only"> ${name}</span>`, ways, { small: true });
    return recordRow({ title: name, line: state, actions: choice || ways });
  });
  return section('Unfilled preset roles', recordList(rows, { className: 'one-button' }), { level: 3 });
};

const reconfirm = (show: string, kind?: 'primary'): Markup =>
  linkButton(path`#/staff-show/${show}/reconfirm`, 'Reconfirm crew and find backup', { kind });

const tools = (id: string): Markup =>
  moreMenu(
    'More',
    [
      pill(path`#/work/staff/staffing?show=${id}`, 'Assign multiple crew roles'),
      pill(path`#/work/shifts?view=coverage&show=${id}`, 'Coverage & confirmations'),
      signupInviteButton('logistics', id, '', { text: true }),
      signupInviteButton('media', id, 'photo', { text: true, label: 'Invite media crew' }),
      linkButton(path`#/work/signup-invites/${id}`, 'Signup invites', { kind: 'text' }),
      reconfirm(id),
    ],
    { small: true },
  );

/** The form writes down what was agreed elsewhere; a line leads to the two other ways to a shift. */
const addShift = (view: View): Markup => {
  const { event, presetRoles } = view;
  const openWork = path`#/work/opportunities/new?show=${event.id}&role=${presetRoles[0] ?? 'other'}&state=published`;
  return headForm('Add a shift', [
    hint(
      html`Not agreed yet? <a href="${path`#/work/shifts/new?show=${event.id}`}">Offer a shift</a> to somebody u know, or <a href="${openWork}">post open work</a> for anybody to apply.`,
    ),
    shiftForm(view),
  ]);
};

/** What is over or was called off leaves its place to the shifts that somebody still sees to. */
const shiftList = (view: View): Value => {
  const isDone = ({ data }: Shift) => ['completed', 'cancelled'].includes(data.status);
  const done = view.shifts.filter(isDone);
  const open = view.shifts.filter((shift) => !isDone(shift));
  const list = (shifts: readonly Shift[]) =>
    records(shifts, (shift) => shiftFold(view, shift), 'No shifts yet. Add the roles this show needs.');
  if (!done.length || !open.length) return list(view.shifts);
  return html`<div>${list(open)}${foldList([fold('Completed and cancelled', list(done), { due: done.length })])}</div>`;
};

export const crewTab = (view: View): Value => {
  const { event, schedule, rights } = view;
  const body = [
    coverage(view),
    schedule.conflicts.length > 0 &&
      note(
        'warning',
        html`${schedule.conflicts.join(' ')} <a href="${path`#/operations/${event.id}/schedule`}">Open the run of show</a>`,
      ),
    otherCalls(view),
    section('Shifts', shiftList(view), { level: 3, actions: rights.assign && tools(event.id) }),
  ];
  const wayOn = rights.assign ? addShift(view) : actions(reconfirm(event.id, 'primary'), { className: 'head-ways' });
  return [wayOn, panel('Crew and photo coverage', body, { unseen: true })];
};

const openRole = (view: View, fields: Fields, values = {}): Markup =>
  form(showPath(view, 'shift'), fields, {
    data: { date: view.event.date },
    values: { status: 'needed', openToCrew: 'on', suggestedCalls: JSON.stringify(view.callTimes), ...values },
    button: 'Post open role',
  });

export const postCrewRole = (view: View): Markup =>
  openRole(view, [
    opt('role', 'Crew role', [['', 'Choose a crew role'], ...crewRoles.filter((role) => role !== 'photo')]),
    ...termFields(view, ''),
  ]);

export const postPhotoRole = (view: View): Markup =>
  openRole(view, termFields(view, 'photo', { pay: false }), { role: 'photo' });
