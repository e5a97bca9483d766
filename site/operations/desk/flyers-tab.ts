/** The flyer desk: the formats in progress, commissioning a new one, and handing in an existing one. */
import { signupInviteButton } from '../../account/shared/signup-invite-button.ts';
import { path } from '../../kit/answers.ts';
import { box } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { cluster, fieldset, panel } from '../../kit/parts.ts';
import { queryOf } from '../../kit/return-links.ts';
import { payoutEditor } from '../../money/shared/expected-payout.ts';
import { taskChip } from '../../production/shared/task-words.ts';
import type { ArtworkRecord, ShowOperationsView as View } from '../../records/operations-records.ts';
import { flyerFormats } from '../shared/channels.ts';
import { area, form, memberField, opt, requiredField, upload } from '../shared/desk-form.ts';
import { details, lines, pill, recordHeading, records, showPath } from '../shared/desk-parts.ts';
import { qualified } from './people.ts';

/**
 * Builds the flyer desk: a fold for each commissioned format and, for readers who may assign, the
 * forms to commission artwork or hand in a finished file. The two forms are exported separately
 * and use different paths, but share the promoter field and start with the lead's name in it. The
 * formats come from one list, offered as boxes for a commission and as a single choice for an
 * upload.
 */
const promoterField = requiredField('promoter', 'Promoter credit');

export const commissionForm = (view: View): Markup => {
  // The member field is made required here by spreading it into a new object, which leaves the
  // field maker unchanged for other forms. The payout applies to each selected deliverable, not to
  // the commission as a whole.
  const fields = [
    { ...memberField('owner', 'Flyer artist', qualified(view, 'flyer')), required: true },
    promoterField,
    requiredField('due', 'First draft deadline', 'date'),
    payoutEditor({}, false, { legend: 'Expected payout per selected deliverable' }),
    area('direction', 'Art direction and references'),
  ];
  // The artist can be preset through the inviteMember parameter in the address hash, which is read
  // when the form is drawn. The first format starts ticked, so an untouched form already names one
  // deliverable.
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

/**
 * A stale format shows that its brief changed in place of its progress, because the work in hand
 * may no longer match the brief. The note about the final export depends on its own flag and can
 * appear beside either.
 */
const formatFold = ({ id, data, progress, stale, ready }: ArtworkRecord): Markup =>
  details(
    recordHeading(data.format, stale ? 'brief_changed' : taskChip(progress), ready && 'Approved final export'),
    [
      lines(['Art direction', data.direction]),
      cluster(pill(path`#/assignment/${data.taskId}`, 'Open versions and review')),
    ],
    { id },
  );

export const flyersTab = (view: View): Value =>
  panel('Flyer desk', [
    records(view.promo.artwork, formatFold, 'No commissioned formats yet.'),
    view.rights.assign && [
      details('Commission artwork', commissionForm(view), { boxed: true }),
      details('Upload an existing flyer', uploadForm(view), { boxed: true }),
    ],
  ]);
