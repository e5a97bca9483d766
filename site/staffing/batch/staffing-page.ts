/** The page of the staffing manager, and one row of its batch. */
import { signupInviteButton } from '../../account/shared/signup-invite-button.ts';
import { personOptions } from '../../crew/shared/crew-people.ts';
import { path } from '../../kit/answers.ts';
import { clockControl } from '../../kit/forms/clock-fields.ts';
import { area, input, type PickerItem, required, selectField } from '../../kit/forms/form-controls.ts';
import { searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import {
  actions,
  button,
  cluster,
  deskHead,
  fieldset,
  fold,
  formFrame,
  hint,
  linkButton,
  submitButton,
  workSpace,
} from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { coverageHours } from '../../money/shared/crew-hours.ts';
import { payoutEditor } from '../../money/shared/expected-payout.ts';
import type { StaffingView } from '../../records/shift-records.ts';
import { crewRoleName } from '../shared/crew-roles.ts';
import '../shared/work-tools.css';
import './staffing.css';

/**
 * One show of the view, taken from the view's type so that the two can't drift apart.
 */
export type BatchShow = StaffingView['shows'][number];
/**
 * Field names with their text values. A field may be missing, and without a previous row all of
 * them are.
 */
export type RowValues = Partial<Record<string, string>>;

/** A new row starts with values of the previous one: its date, expected out and instructions. */
export const offerRow = (view: StaffingView, show: BatchShow | undefined, prior: RowValues = {}): Markup => {
  const roles = view.roles.map((role): PickerItem => [role, crewRoleName(role)]);
  // The input names are a contract: offer-rows.ts finds the fields by them and sends them as the
  // keys of the request. Date, out and briefing take over prior values, and an empty prior date
  // falls back to the show's. Role, member, call and terms start empty: the member list is filled
  // once a role is chosen, which is also when a call can be suggested. The earliest date is
  // `view.day`.
  return html`<fieldset class="staffing-row" data-staffing-row data-key="${crypto.randomUUID()}">
    <legend>Shift offer</legend>
    ${selectField('role', 'Role', [['', 'Choose a role'], ...roles], '', { attributes: required })}
    ${searchableSelect('owner', 'Crew member', [], { required: true, placeholder: 'Select a role first' })}
    ${input('date', 'Date', prior.date || show?.date, 'date', html`required min="${view.day}"`)}
    <label class="staffing-time">Call time${clockControl('call', '', true)}</label>
    <label class="staffing-time">Expected out${clockControl('out', prior.out, true)}</label>
    ${payoutEditor({}, true, { explicit: true, legend: 'Offered pay' })}
    ${area('briefing', 'Where to report / instructions', prior.briefing, html`required maxlength="4000" rows="2"`)}
    <label class="staffing-terms"><span>Payment or shift terms <span class="muted">(optional)</span></span><input name="terms" maxlength="2000"></label>
    ${actions([
      signupInviteButton('staffing', show?.id, '', { text: true }),
      button('Remove offer', { kind: 'text', attributes: html`data-staffing-remove` }),
    ])}
  </fieldset>`;
};

/**
 * The boxes start disabled, and `refreshBoxes` enables those whose role the chosen member can take
 * at the chosen show; the picker itself lists people whatever their roles. Both lie outside
 * `data-staffing-rows`, so they aren't sent with the offers and just serve to make rows. The
 * picker isn't marked as required, because a batch can be sent without this panel.
 */
const severalRoles = ({ people, roles, scoped }: StaffingView): Markup =>
  fold(
    'Add multiple roles for one person',
    [
      html`<div class="staffing-person">
        ${searchableSelect('multiOwner', 'Crew member for multiple roles', personOptions(people), { placeholder: 'Name or @username' })}
        ${signupInviteButton('staffing', scoped)}
      </div>`,
      fieldset(
        'Roles for this member',
        html`<div class="work-boxes">${roles.map(
          (role) =>
            html`<label class="checkbox-line"><input type="checkbox" name="multiRole" value="${role}" disabled>${crewRoleName(role)}</label>`,
        )}</div>`,
      ),
      hint('Each offer has its own call time, pay and confirmation. Check for overlapping duties before sending.'),
      button('Add selected roles to batch', { attributes: html`data-staffing-add-roles` }),
    ],
    { attributes: html`data-staffing-multi` },
  );

/**
 * Draws from the view alone; an invitation in the address is applied at mounting. The container
 * for the rows is left empty, and `mountBatch` puts the first row in. It finds its parts by the
 * `data-staffing-` attributes, so these must change in both places together.
 */
export const staffingPage = (view: StaffingView): Markup => {
  const { shows, scoped, canSeeReliability } = view;
  // For show `one` this gives `/one`, and the first link leads to `#/work/positions/one`. An empty
  // `scoped` leaves the address at `#/work/positions`.
  const ofShow = scoped && path`/${scoped}`;
  // Without `canSeeReliability` the last item is no panel; the desk's `mount` then finds none and
  // doesn't bind the loading of scores.
  return workSpace(
    [
      deskHead({
        title: 'Staffing manager',
        line: 'Send several offers for a show in one batch.',
        ways: [
          linkButton(`#/work/positions${ofShow}`, 'Show positions'),
          linkButton(`#/work/signup-invites${ofShow}`, 'Signup invites'),
        ],
      }),
      formFrame({
        attributes: html`data-staffing-offers data-unsaved-question="Leave these unsaved offer changes?"`,
        body: [
          searchableSelect(
            'eventId',
            'Show',
            shows.map(({ id, date, title, venue }): PickerItem => [id, `${dayLabel(date)} · ${title}`, venue]),
            { value: scoped, required: true, placeholder: 'Search upcoming shows by name, date, or venue' },
          ),
          severalRoles(view),
          cluster([
            linkButton('#/work/pay-changes', 'Review pay changes', { small: true }),
            linkButton('#/work/show-tools/coverage', `${coverageHours}-hour coverage`, { small: true }),
            linkButton('#/work/show-tools/exceptions', 'Show-week exceptions', { small: true }),
          ]),
          html`<div class="staffing-rows" data-staffing-rows></div>`,
        ],
        bar: html`<div class="action-bar">
          <p role="status" data-staffing-message></p>
          ${actions([button('Add another offer', { attributes: html`data-staffing-add` }), submitButton('Send shift offers')])}
        </div>`,
      }),
      canSeeReliability &&
        fold('Staff reliability', hint('Open to load private staffing scores.'), {
          boxed: true,
          attributes: html`data-staffing-reliability`,
        }),
    ],
    { className: 'staffing-desk' },
  );
};
