/** Offers to bands, venues, vendors, flyer artists and photographers, with the answers of each. */

import { agencyStates, statusGroups } from '../../crew/shared/state-vocabulary.ts';
import { path } from '../../kit/answers.ts';
import type { Markup, Value } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import { cluster, panel } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { capitalised } from '../../kit/words.ts';
import { payoutEditor, payoutLabel } from '../../money/shared/expected-payout.ts';
import type { AgencyRecord, PartnerData, ShowOperationsView as View } from '../../records/operations-records.ts';
import { partnerTrades, partnerTypes } from '../shared/channels.ts';
import { area, fld, form, memberField, opt, requiredField, statusField } from '../shared/desk-form.ts';
import {
  comments,
  details,
  lines,
  outsidePill,
  receiptButton,
  records,
  showPath,
  stateHeading,
} from '../shared/desk-parts.ts';
import { handoff } from '../shared/handoff.ts';
import { fieldIn, followField, qualified, refill } from './people.ts';

type Offer = AgencyRecord<PartnerData>;

// Registered on the document when the module loads, so it also serves forms drawn later. A new
// partner type refills the recipients with people of that trade; a type without a trade offers
// everybody.
followField('partner', 'type', (form, people) => {
  const type = fieldIn(form, 'type');
  const owner = fieldIn(form, 'owner');
  if (type && owner) refill(owner, qualified(people, partnerTrades[type.value]), 'Choose…');
});

/**
 * Serves both for sending a new offer and for editing one; the presence of a record decides the
 * values and the button.
 */
const offerForm = (view: View, record?: Offer): Markup => {
  // A new offer starts as a band's, so its recipients are those for the band trade and its payout
  // editor starts hidden. With a record of type photographer, the editor is visible from the
  // start.
  const type = record?.data.type ?? 'band';
  const fields = [
    opt('type', 'Partner type', partnerTypes),
    memberField('owner', 'Recipient', qualified(view, partnerTrades[type], record?.owner)),
    requiredField('title', 'Offer name'),
    opt(
      'band',
      'Confirmed band (for band intake)',
      [['', 'No linked band'], ...view.confirmedBands.map((name) => [name, name] as const)],
      false,
    ),
    statusField('offered', 'confirmed', 'cancelled'),
    fld('expires', 'Offer expires', 'date'),
    fld('due', 'Deliver by', 'date'),
    payoutEditor(record?.data, false, { hidden: type !== 'flyer_artist' && type !== 'photographer' }),
    area('brief', 'Instructions and proposed terms'),
  ];
  // The owner is kept on the record and not in its data, so it is merged in for the recipient
  // picker to find its value. A new offer begins with the status offered.
  return form(showPath(view, 'partner'), fields, {
    record,
    data: record ? { ...record.data, owner: record.owner } : { status: 'offered' },
    button: record ? 'Save' : 'Send in workspace',
  });
};

/**
 * Readers see the terms, the answer and the files; the edit and reply forms are added for those
 * who may assign.
 */
const offerFold = (view: View, record: Offer): Markup => {
  const { id, data } = record;
  // The attachment's download button waits for this: an offer still at offered shows none, even if
  // a file is attached.
  const isEngaged = data.status === 'accepted' || data.status === 'confirmed';
  // The reply posts to its own path, partner-reply, with this one field to fill in. Answering a
  // question therefore does not submit the offer's terms again.
  const reply = [requiredField('note', 'Reply to this partner', 'textarea')];
  // The assignment link starts with the origin because it is handed to people outside this page,
  // where a bare path would lead nowhere.
  return details(
    stateHeading(data.title, data.status, undefined, capitalised(data.type)),
    [
      statusGroups(agencyStates(record, view.event)),
      lines(
        ['Instructions', data.brief],
        ['Expected payout', payoutLabel(data)],
        ['Response', data.answer],
        ['Delivery', outsideLink(data.delivery)],
      ),
      data.attachmentId && isEngaged && receiptButton(path`/partner-file/${id}`, 'Download attachment'),
      handoff('Assignment link', location.origin + path`/community/#/work/partners/${id}`),
      lines(['Band', data.band], ['Arrival', clockText(data.arrival)], ['Technical notes', data.technical]),
      (data.stagePlotFile || data.stagePlot) &&
        cluster([
          data.stagePlotFile && receiptButton(path`/stage-plot/${id}`, 'Download stage plot'),
          outsidePill(data.stagePlot, 'Open stage plot'),
        ]),
      comments(data.questions),
      view.rights.assign && [
        offerForm(view, record),
        form(showPath(view, 'partner-reply'), reply, { record, data: {}, quiet: true, button: 'Send in workspace' }),
      ],
    ],
    { id },
  );
};

/**
 * The form at the end gets no record, so it creates an offer; it appears just for those who may
 * assign.
 */
export const partnersTab = (view: View): Value =>
  panel('Partner offers', [
    records(view.partners, (record) => offerFold(view, record), 'No partner offers yet.'),
    view.rights.assign && details('Send an offer', offerForm(view), { boxed: true }),
  ]);
