/** Who is in command on the day, handing over command, and the supervisors of the departments. */
import { consent, input, type PickerItem, reasonField, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { parted } from '../../kit/parts/parted.ts';
import { asTyped, fold, foldList, hint, note, panel, recordList, recordRow } from '../../kit/parts.ts';
import type { ReviewPanel } from '../../kit/sync/review-page.ts';
import type { LeadCommand, LeadHandoffPreview, OutstandingItem } from '../../records/lead-records.ts';
import { instant, type LeadShow, leadForm, memberField, personField } from './lead-markup.ts';

/**
 * With no leads the select is still drawn, holding just its blank first choice, and the hint
 * explains why there is nobody to pick. A lead whose person is missing stays selectable under a
 * general label, since the value sent is the `id`.
 */
const leadField = (name: string, label: string, leads: LeadCommand['qualified']): Value => {
  const people = leads.map(({ id, person }): PickerItem => [id, person?.name ?? 'Qualified lead']);
  const none = hint('Nobody to choose yet: it takes a confirmed Show Lead shift on this show.');
  return [personField(name, label, people), !people.length && none];
};

/**
 * Gives `undefined` when there is nothing to appoint or the viewer may not do it, so
 * `commandPanel` can list it without a check of its own.
 */
const appointment = (view: LeadShow): Value => {
  const { active, blocked, qualified, revision } = view.command;
  // `canAppoint` is needed in each case. With no active lead it is enough; with an active lead the
  // form appears only if command is blocked and the viewer also has oversight.
  if (!view.rights.canAppoint || (active && !(blocked && view.rights.oversight))) return undefined;
  // The `revision` tells the server which state of command the viewer was looking at. No `id` is
  // needed to tell forms apart, as the panel draws at most one form with this action.
  return leadForm(view, 'appoint', {
    about: { revision },
    button: 'Name on-duty lead',
    fields: [
      leadField('owner', 'Confirmed on-duty Show Lead', qualified),
      reasonField('Responsibility / appointment reason', 1800),
      consent('confirm', 'Name this confirmed person as the on-duty Show Lead.'),
    ],
  });
};

const handoff = (view: LeadShow): Markup => {
  const { active, qualified } = view.command;
  // Completed entries and the current lead cannot take over. With no active lead, `active?.id` is
  // undefined, so the second test excludes nobody.
  const incoming = qualified.filter(({ id, status }) => status !== 'completed' && id !== active?.id);
  // This form does not schedule anything by itself. The desk posts it to the preview route first
  // and shows `handoffReview`; `actionOf` strips `-preview`, so the body already says `handoff`.
  // `effectiveAt` is another name that `bodyOf` converts from device time to an instant.
  return leadForm(view, 'handoff-preview', {
    button: 'Preview the handoff',
    fields: [
      leadField('to', 'Incoming confirmed Show Lead', incoming),
      input('effectiveAt', 'Effective time / this device’s time zone', '', 'datetime-local', html`required`),
      reasonField('Why responsibility is changing', 1800),
    ],
  });
};

/**
 * Several handoffs can be pending at once, so the row's `id` identifies the one to cancel and
 * keeps the forms' keys apart. The `revision` belongs to the command as a whole, not to the row.
 */
const pendingRow = (view: LeadShow, { id, from, to, effectiveAt, reason }: LeadCommand['scheduled'][number]) =>
  recordRow({
    attributes: html`data-id="${id}"`,
    title: `${from?.name ?? 'Former lead'} → ${to?.name ?? 'Unavailable'}`,
    line: instant(view, effectiveAt),
    body: [
      asTyped(reason),
      view.rights.canHandoff &&
        leadForm(view, 'cancel_handoff', {
          about: { id, revision: view.command.revision },
          button: 'Cancel pending handoff',
          fields: reasonField('Why this pending handoff must be cancelled', 1800),
        }),
    ],
  });

/**
 * A blocked handoff shows its note to whoever sees the panel, but the form to appoint someone over
 * an active lead needs oversight. Other viewers get the note without that form.
 */
export const commandPanel = (view: LeadShow): Markup => {
  const { event, command, rights } = view;
  return panel('Show-day command', [
    html`<div class="stack tight">
      <p>Production owner: <strong>${event.productionOwner?.name ?? 'Not recorded'}</strong></p>
      <p>On-duty lead: <strong>${command.active?.name ?? 'Not named / review required'}</strong></p>
      ${hint('Promoter production/phase access stays in place. Finance and moderation permissions do not transfer.')}
    </div>`,
    command.blocked &&
      note('error', 'A handoff could not take effect. Operations/admin needs to review the incoming assignment.'),
    appointment(view),
    rights.canHandoff && handoff(view),
    recordList(command.scheduled.map((pending) => pendingRow(view, pending))),
  ]);
};

/**
 * Shared by the history and the review, so both word an item alike. The missing deadline is caught
 * here to give a shorter text than the one from `instant`. An empty array yields an empty list,
 * which is why `handoffReview` tests the length first.
 */
const outstandingList = (view: LeadShow, items: OutstandingItem[]): Markup =>
  html`<ul class="lead-outstanding">${items.map(
    ({ label, owner, due }) =>
      html`<li>${label} / ${owner?.name ?? 'Unassigned'} / ${due ? instant(view, due) : 'No deadline'}</li>`,
  )}</ul>`;

export const handoffHistory = (view: LeadShow): Markup =>
  panel(
    'Preserved handoff history',
    foldList(
      view.command.history.map(({ effectiveAt, status, reason, snapshot }) => {
        // A history entry may come without a snapshot; it is then treated as having no items, and
        // the count below reads 0.
        const outstanding = snapshot?.outstanding ?? [];
        return fold(
          `${instant(view, effectiveAt)} / ${spaced(status)}`,
          [asTyped(reason), hint(`Unresolved at handoff: ${outstanding.length}`), outstandingList(view, outstanding)],
          { attributes: html`data-id="${effectiveAt}"` },
        );
      }),
      { empty: 'No handoff recorded yet.' },
    ),
  );

/**
 * Builds the second step of a handoff from the server's answer, not from the form's fields, so the
 * reader confirms what was actually previewed. The view supplies the event's time zone and the
 * names.
 */
export const handoffReview = (view: LeadShow, preview: LeadHandoffPreview): ReviewPanel => {
  const { effectiveAt, to, reason, snapshot } = preview;
  // `to` is an id, not a name. It is looked up in the full `qualified` list, and a general label
  // stands in if the entry or its person is missing.
  const incoming = view.command.qualified.find(({ id }) => id === to)?.person?.name ?? 'Confirmed lead';
  // Applying it does not read the form again: the desk sends the body that was previewed, together
  // with the preview's signature.
  return {
    title: 'Review show-day handoff',
    body: html`<p><strong>${instant(view, effectiveAt)}</strong></p>
      <p>Incoming: <strong>${incoming}</strong></p>
      ${asTyped(reason)}
      ${note('warning', snapshot.warning)}
      <h3>Outstanding work</h3>
      ${snapshot.outstanding.length ? outstandingList(view, snapshot.outstanding) : hint('Nothing is unresolved.')}`,
    tick: 'Transfer only show-day command at this exact time.',
    unticked: { name: 'handoffConfirm', message: 'Confirm the exact handoff after reviewing it.' },
    confirm: 'Confirm this handoff',
  };
};

/**
 * The department is read from the action itself: `show.supervise.audio` would be shown as "audio".
 * An action without that prefix is shown whole. In the select, `Object.entries` makes the
 * department's key the submitted value and its entry in `departments` the label.
 */
export const supervision = (view: LeadShow): Markup =>
  panel('Scoped department supervision', [
    hint(
      'Delegation covers this show and department only. It adds no financial, moderation or unrelated-show authority. The person must have confirmed work in that department.',
    ),
    recordList(
      view.supervisors.map(({ person, action }) =>
        recordRow({
          title: parted(person?.name ?? 'Former member', spaced(action.replace('show.supervise.', ''))),
        }),
      ),
    ),
    leadForm(view, 'supervisor', {
      button: 'Approve department supervision',
      fields: [
        memberField(view, 'Confirmed show team member'),
        select('department', 'Department', Object.entries(view.departments)),
        reasonField('What they supervise / approval reason', 1800),
        consent('confirm', 'Approve exactly this show and department scope.'),
      ],
    }),
  ]);
