/** A member's public badges, their stickers, and the contributions that staff verify. */
import { box, input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Value } from '../../kit/markup.ts';
import { emptyLine, formGrid, hint, section } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { MemberRecord } from '../../records/member-desk-records.ts';
import { contributionKinds } from '../shared/member-vocabulary.ts';
import { codeTitle } from '../shared/staff-words.ts';
import { changePanel, choicePicker, keyChoices } from './change-forms.ts';

/**
 * Builds three separate forms, for badges, a manual sticker and a contribution, each with its own
 * submit button, so one submission carries only its own fields. The list of earned stickers
 * between them is read-only, with dates in the device's time zone. The access choice gets no
 * current value and starts with an option whose value is empty, so neither keeping nor changing
 * access is chosen in advance. Only the badge form is given the record for a handoff.
 */
export const recognitionsTab = (record: MemberRecord): Value => {
  // Each list may be absent and then counts as empty. Boxes are drawn from `choices`, and
  // `selected` only decides which are ticked, so a selected role that is not among the choices
  // does not appear. The bands already managed are passed to the picker as its starting selection.
  const { choices = [], selected = [], managerBands = [], awards = [] } = record;
  return [
    changePanel('recognitions', 'Public recognitions', {
      body: [
        hint(
          'Checked badges are active. Review shows each changed badge and any workflow access included in your choice.',
        ),
        html`<div class="member-boxes">${choices.map((role) => box('roles', codeTitle(role), role, selected.includes(role)))}</div>`,
        selectField('accessChoice', 'Work access for changed recognitions', [
          ['', 'Choose explicitly'],
          ['keep', 'Recognition only / keep existing access'],
          ['change', 'Also approve named workflow access/removal'],
        ]),
        choicePicker({
          name: 'managerBands',
          label: 'Bands managed / required when adding Manager',
          type: 'artist',
          single: false,
          selected: managerBands,
        }),
      ],
      handoff: record,
      submit: 'Review changed recognitions',
    }),
    section(
      'Earned stickers / source history retained',
      awards.length
        ? html`<ul class="member-awards">${awards.map(
            ({ name, created }) =>
              html`<li>${name} <span class="muted">· ${dayLabel(created, { zone: 'device' })}</span></li>`,
          )}</ul>`
        : emptyLine('No stickers earned yet.'),
      { level: 3 },
    ),
    changePanel('award', 'Approve a sticker manually', {
      body: [
        choicePicker({ name: 'achievement', label: 'Sticker', type: 'achievement' }),
        hint('Use the reason to record the actual basis. This does not create verified attendance.'),
      ],
      submit: 'Review sticker approval',
    }),
    changePanel('contribution', 'Verify a contribution', {
      body: formGrid([
        selectField('kind', 'Contribution', keyChoices(contributionKinds)),
        input('reference', 'Verification / source reference — required'),
      ]),
      submit: 'Review contribution',
    }),
    hint(
      'Automatic sticker corrections use their underlying participation evidence. Removing a badge does not silently erase earned stickers.',
    ),
  ];
};
