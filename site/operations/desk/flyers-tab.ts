/** The flyer desk: the formats that are being made, commissioning another, and handing in one that exists. */
import { signupInviteButton } from '../../account/shared/signup-invite-button.ts';
import { path } from '../../kit/answers.ts';
import { box } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { headForm } from '../../kit/parts/head-form.ts';
import { cluster, fieldset, recordList, recordRow } from '../../kit/parts.ts';
import { queryOf } from '../../kit/return-links.ts';
import { payoutEditor } from '../../money/shared/expected-payout.ts';
import { taskChip } from '../../production/shared/task-words.ts';
import type { ArtworkRecord, ShowOperationsView as View } from '../../records/operations-records.ts';
import { area, form, memberField, opt, requiredField, upload } from '../shared/agency-form.ts';
import { details, joined, panel, pill, recordHeading, showPath } from '../shared/agency-markup.ts';
import { flyerFormats } from '../shared/channels.ts';
import { nameOf, qualified } from './people.ts';

const promoterField = requiredField('promoter', 'Promoter credit');

export const commissionForm = (view: View): Markup => {
  const fields = [
    { ...memberField('owner', 'Flyer artist', qualified(view, 'flyer')), required: true },
    promoterField,
    requiredField('due', 'First draft deadline', 'date'),
    payoutEditor({}, false, { legend: 'Expected payout per selected deliverable' }),
    area('direction', 'Art direction and references'),
  ];
  return html`${cluster(signupInviteButton('flyer', view.event.id, 'flyer'))}
    ${form(showPath(view, 'commission'), fields, {
      data: { promoter: view.leadName, owner: queryOf(location.hash).get('inviteMember') },
      after: fieldset(
        'Deliverables',
        cluster(flyerFormats.map((format, at) => box('formats', format, format, at === 0))),
      ),
      button: 'Send commission',
    })}`;
};

export const uploadForm = (view: View): Markup =>
  form(
    showPath(view, 'upload-flyer'),
    [
      opt('format', 'Flyer format', flyerFormats),
      promoterField,
      area('note', 'Notes for review'),
      upload('flyerFile', 'Existing flyer file (JPEG, PNG, WebP, up to 4 MB)', { picturesOnly: true }),
    ],
    {
      data: { format: 'Main flyer', promoter: view.leadName },
      button: 'Upload for review',
    },
  );

/** Formats that were commissioned together share their art direction: it is seen once, at the first of them. */
const formatRow = (view: View, { id, owner, data, progress, stale, ready }: ArtworkRecord, isSeenAbove: boolean) => {
  const facts = joined(nameOf(view, owner), ready && 'Approved final export');
  const direction = data.direction && `${facts && ' · '}Art direction: ${data.direction}`;
  return recordRow({
    ...recordHeading(
      data.format,
      stale ? 'brief_changed' : taskChip(progress),
      html`${facts}<span ${isSeenAbove && html`class="sr-only"`}>${direction}</span>`,
    ),
    actions: pill(path`#/assignment/${data.taskId}`, 'Open versions and review'),
    attributes: html`data-id="${id}" data-view-anchor="${id}"`,
  });
};

export const flyersTab = (view: View): Value => [
  view.rights.assign && headForm('Commission artwork', commissionForm(view)),
  panel(
    'Flyer desk',
    [
      recordList(
        view.promo.artwork.map((record, at, all) =>
          formatRow(view, record, all.findIndex(({ data }) => data.direction === record.data.direction) < at),
        ),
        { empty: 'No commissioned formats yet.', className: 'whole-rows in-columns' },
      ),
      view.rights.assign && details('Upload an existing flyer', uploadForm(view), { boxed: true }),
    ],
    { className: 'agency-panel whole-page' },
  ),
];
