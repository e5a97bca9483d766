/** After the show: its reconciled totals, what keeps it open, private feedback, its audit and what promotion brought. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { foldedPanel } from '../../kit/parts/folding-panel.ts';
import { actions, cardLinks, cluster, emptyLine, type Fact, hint, linkButton, note } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import type { DeskCloseout, ShowOperationsView as View } from '../../records/operations-records.ts';
import { area, fld, form, opt, requiredField, statusField } from '../shared/agency-form.ts';
import {
  assignmentBadge,
  bullets,
  details,
  lines,
  panel,
  pill,
  recordHeading,
  records,
  showPath,
  usd,
} from '../shared/agency-markup.ts';
import { closeoutPart, closeoutSums, exceptionsPanel, pilotPanel } from './closeout-actions.ts';

const salesFields = [
  ...['presale', 'door', 'other', 'refunds', 'fees'].map((name) => requiredField(name, `${name} (USD)`, 'money')),
  requiredField('paidAttendance', 'Paid attendance', 'number'),
  requiredField('source', 'Reconciliation source'),
];

const reconcilePanel = (
  view: View,
  { verifiedAttendance, sales, reported, net, remaining, blockers, coverage }: DeskCloseout,
): Markup => {
  const staffPage = (tab: string, label: string) => pill(path`#/staff-show/${view.event.id}/${tab}`, label);
  return closeoutPart(view, 'Reconcile the show', [
    cardLinks([
      staffPage('settlement', 'Settlement worksheet'),
      staffPage('reconciliation', 'Ticket reconciliation'),
      staffPage('debrief', 'Show debrief'),
    ]),
    closeoutSums(
      ['Verified community check-ins', verifiedAttendance],
      ['Paid attendance', sales?.data.paidAttendance],
      ['Net revenue', sales && net != null && usd(net)],
      ['After commitments', remaining != null && usd(remaining), 'Approved expenses only'],
    ),
    view.rights.admin &&
      details(
        sales ? 'Update reconciled totals' : 'Enter reconciled totals',
        form(showPath(view, 'sales'), salesFields, {
          record: sales,
          data: sales?.data ?? reported ?? {},
          button: 'Save reconciliation',
        }),
        { id: 'sales', boxed: true },
      ),
    blockers.length > 0 && note('warning', bullets(blockers)),
    coverage.map(({ id, title, status }) => cluster([pill(path`#/assignment/${id}`, title), assignmentBadge(status)])),
  ]);
};

const checks = ['waiting', 'verified', 'none'];

const auditPanel = (view: View, { item }: DeskCloseout): Markup => {
  const { edit, admin } = view.rights;
  const fields = [
    statusField('open', admin && 'closed'),
    opt('media', 'Media delivery', checks),
    opt('credits', 'Credits', checks),
    fld('gallery', 'Gallery URL', 'url'),
    area('summary', 'Show audit summary'),
    area('feedback', 'Private feedback'),
    area('followUp', 'Follow-up and owner'),
  ];
  const data = item?.data ?? { status: 'open', media: 'waiting', credits: 'waiting' };
  return closeoutPart(
    view,
    'Show audit',
    edit
      ? form(showPath(view, 'closeout'), fields, { record: item, data, button: 'Save show audit' })
      : lines(['Summary', item?.data.summary]),
  );
};

const resultsPanel = (view: View, { outcomes }: DeskCloseout): Value => {
  const published = view.campaign.filter(({ data }) => data.status === 'published');
  if (!outcomes.length && !published.length) return undefined;
  const route = showPath(view, 'outcome');
  const fields = [
    opt('campaignId', 'Published item', [
      ['', 'Select campaign'],
      ...published.map(({ id, data }) => [id, data.title] as const),
    ]),
    requiredField('clicks', 'Tracked clicks', 'number'),
    requiredField('purchases', 'Attributed purchases', 'number'),
    requiredField('source', 'Attribution source'),
    area('note', 'Notes'),
  ];
  return foldedPanel('Campaign results', [
    records(
      outcomes,
      (record) => {
        const { campaignId, clicks, purchases } = record.data;
        const title = published.find(({ id }) => id === campaignId)?.data.title ?? 'Campaign';
        const heading = recordHeading(title, '', `${clicks} clicks · ${purchases} purchases`);
        return details(heading, form(route, fields, { record }), { id: record.id });
      },
      'Add results only when the tracking source supports the attribution.',
    ),
    published.length > 0 &&
      view.rights.edit &&
      details('Add campaign results', form(route, fields, { button: 'Save results' }), { boxed: true }),
  ]);
};

export const closeoutTab = (view: View): Value => {
  const { closeout, event } = view;
  if (!closeout) return emptyLine('Closeout is available to K.X administrators and the show lead.');
  const feedback = closeout.feedback.map(({ role, body }): Fact => [capitalised(spaced(role)), body]);
  const sources = linkButton(path`#/work/closeout/show/${event.id}`, 'Open source-based closeout & archive');
  return html`${actions(sources, { className: 'head-ways' })}
    ${event.date > view.today && hint(`What comes in is settled here after the show on ${dayLabel(event.date)}.`)}
    ${exceptionsPanel(view, closeout.actions)}
    ${reconcilePanel(view, closeout)}
    ${feedback.length > 0 && panel('Private crew and partner feedback', lines(...feedback))}
    ${auditPanel(view, closeout)}
    ${resultsPanel(view, closeout)}
    ${pilotPanel(view, closeout.actions)}`;
};
