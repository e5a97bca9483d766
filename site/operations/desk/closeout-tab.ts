/**
 * After the show: its reconciled totals, the reasons why it is still open, private feedback, its audit and the results
 * of promotion.
 */
import { path } from '../../kit/answers.ts';
import { type Markup, spaced, type Value } from '../../kit/markup.ts';
import { figures } from '../../kit/parts/figures.ts';
import { cluster, emptyLine, type Fact, note, panel } from '../../kit/parts.ts';
import { capitalised } from '../../kit/words.ts';
import type { DeskCloseout, ShowOperationsView as View } from '../../records/operations-records.ts';
import { area, fld, form, opt, requiredField, statusField } from '../shared/desk-form.ts';
import {
  assignmentBadge,
  bullets,
  details,
  lines,
  pill,
  recordHeading,
  records,
  showPath,
  usd,
} from '../shared/desk-parts.ts';
import { exceptionsPanel, pilotPanel } from './closeout-actions.ts';

/**
 * Assembles the closeout tab from a view whose closeout part may be missing; closeoutTab then
 * shows only an explanation. Otherwise it hands the same closeout to each panel, which picks out
 * its own part: open exceptions, the pilot, reconciled sales, the audit and campaign results.
 * Sales and the audit are single records that are filled in once and updated later, while campaign
 * results are a list. Rights are checked inside the panels: administrators enter sales and may
 * close the audit, and editors fill in the rest.
 */
const salesFields = [
  ...['presale', 'door', 'other', 'refunds', 'fees'].map((name) => requiredField(name, `${name} (USD)`, 'money')),
  requiredField('paidAttendance', 'Paid attendance', 'number'),
  requiredField('source', 'Reconciliation source'),
];

const reconcilePanel = (
  view: View,
  { verifiedAttendance, sales, net, remaining, blockers, coverage }: DeskCloseout,
): Markup => {
  const staffPage = (tab: string, label: string) => pill(path`#/staff-show/${view.event.id}/${tab}`, label);
  // Missing figures show a dash, but zero stays visible because ?? replaces only null and
  // undefined. Net revenue is passed on only when a sales record exists; without one, the net that
  // came with the closeout is ignored, so that it does not look like a reconciled result.
  return panel('Reconcile the show', [
    cluster([
      staffPage('settlement', 'Settlement worksheet'),
      staffPage('reconciliation', 'Ticket reconciliation'),
      staffPage('debrief', 'Show debrief'),
    ]),
    figures([
      { label: 'Verified community check-ins', value: verifiedAttendance ?? '—' },
      { label: 'Paid attendance', value: sales?.data.paidAttendance ?? '—' },
      { label: 'Net revenue', value: usd(sales && net) },
      { label: 'After commitments', value: usd(remaining) },
    ]),
    view.rights.admin &&
      details(
        sales ? 'Update reconciled totals' : 'Enter reconciled totals',
        form(showPath(view, 'sales'), salesFields, { record: sales, single: true, button: 'Save reconciliation' }),
        { id: 'sales', boxed: true },
      ),
    blockers.length > 0 && note('warning', bullets(blockers)),
    coverage.map(({ id, title, status }) => cluster([pill(path`#/assignment/${id}`, title), assignmentBadge(status)])),
  ]);
};

const checks = ['waiting', 'verified', 'none'];

/**
 * Editors get the whole form. Other readers see only the summary, so the private feedback field is
 * not shown to them here.
 */
const auditPanel = (view: View, { item }: DeskCloseout): Markup => {
  const { edit, admin } = view.rights;
  // The 'closed' status is offered to administrators only; for other editors the second argument
  // is false and the choice is left with 'open'.
  const fields = [
    statusField('open', admin && 'closed'),
    opt('media', 'Media delivery', checks),
    opt('credits', 'Credits', checks),
    fld('gallery', 'Gallery URL', 'url'),
    area('summary', 'Show audit summary'),
    area('feedback', 'Private feedback'),
    area('followUp', 'Follow-up and owner'),
  ];
  // Starting values apply only while no audit has been saved. A saved one is taken as a whole and
  // is not merged with these defaults.
  const data = item?.data ?? { status: 'open', media: 'waiting', credits: 'waiting' };
  return panel(
    'Show audit',
    edit
      ? form(showPath(view, 'closeout'), fields, { record: item, single: true, data, button: 'Save show audit' })
      : lines(['Summary', item?.data.summary]),
  );
};

const resultsPanel = (view: View, { outcomes }: DeskCloseout): Value => {
  // Results can be attached to published campaigns only. This one list fills the options, supplies
  // the titles of saved results and decides whether the form for adding results appears.
  const published = view.campaign.filter(({ data }) => data.status === 'published');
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
  return panel('Campaign results', [
    records(
      outcomes,
      (record) => {
        const { campaignId, clicks, purchases } = record.data;
        // A saved result can refer to a campaign that is not in the published list, for instance
        // after its status changed. The result stays visible under a general title.
        const title = published.find(({ id }) => id === campaignId)?.data.title ?? 'Campaign';
        // The middle argument, where other records pass their status, is left empty because a
        // result has none. A record with 40 clicks and 3 purchases reads '40 clicks · 3
        // purchases'.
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
  // This return has to come before the panels, since each of them reads from the closeout without
  // checking that it exists.
  if (!closeout) return emptyLine('Closeout is available to K.X administrators and the show lead.');
  const feedback = closeout.feedback.map(({ role, body }): Fact => [capitalised(spaced(role)), body]);
  // Exceptions and the pilot come first, ahead of the totals they may depend on. The feedback
  // panel is left out entirely when nobody has written any, while the other panels are drawn even
  // without records.
  return [
    cluster(pill(path`#/work/closeout/show/${event.id}`, 'Open source-based closeout & archive')),
    exceptionsPanel(view, closeout.actions),
    pilotPanel(view, closeout.actions),
    reconcilePanel(view, closeout),
    feedback.length > 0 && panel('Private crew and partner feedback', lines(...feedback)),
    auditPanel(view, closeout),
    resultsPanel(view, closeout),
  ];
};
