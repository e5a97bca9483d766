/** The promotion schedule: a task for each post, its approved copy, and the proof that it went out. */

import { path } from '../../kit/answers.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import type { Markup, Value } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import { note, panel } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { AgencyRecord, CampaignData, ShowOperationsView as View } from '../../records/operations-records.ts';
import { promoChannels } from '../shared/channels.ts';
import { area, type Fields, fld, form, memberField, opt, requiredField, statusField } from '../shared/desk-form.ts';
import { details, joined, lines, pill, recordHeading, records, showPath } from '../shared/desk-parts.ts';
import { handoff, postCopy } from '../shared/handoff.ts';
import { qualified } from './people.ts';

/**
 * Shared by the form for a new task and the forms of existing ones. Approved is a choice just for
 * those with the review right, and the owner may be anybody, since no role is passed to qualified.
 */
const taskFields = (view: View): Fields => [
  requiredField('title', 'Task title'),
  opt('channel', 'Channel', promoChannels),
  requiredField('due', 'Deadline', 'date'),
  memberField('owner', 'Owner', qualified(view)),
  {
    ...statusField('draft', 'needs_review', view.rights.review && 'approved', 'published', 'cancelled'),
    attributes: preselected,
  },
  fld('metricTag', 'Tracking label'),
  area('copy', 'Post copy or outreach instructions'),
  fld('proof', 'Published link or evidence URL', 'url'),
  area('evidence', 'Distribution evidence'),
];

/**
 * Shows a form or plain lines: editing takes both the assign and the edit right, and ends once the
 * task is published.
 */
const taskFold = (view: View, record: AgencyRecord<CampaignData>): Markup => {
  const { title, status, channel, due, approval, copy, proof, evidence } = record.data;
  // An approval counts while it is current. An approved task whose approval is missing or outdated
  // gets the error note and the unread mark and loses its handoff text; a draft is not stale,
  // whatever its approval.
  const isStale = status === 'approved' && !approval?.current;
  return details(
    recordHeading(title, status, joined(channel, dayLabel(due))),
    [
      isStale && note('error', 'Show details changed. Review and approve again.'),
      status === 'approved' && !isStale && handoff(`${channel} handoff`, postCopy(copy, view.event.ticketUrl)),
      view.rights.assign && view.rights.edit && status !== 'published'
        ? form(showPath(view, 'campaign'), taskFields(view), { record, data: { ...record.data, owner: record.owner } })
        : lines(['Copy', copy], ['Published link', outsideLink(proof)], ['Evidence', evidence]),
    ],
    { id: record.id, state: isStale && 'unread' },
  );
};

/**
 * The ticket link and the tasks are there for all readers, while the two forms that add tasks need
 * the assign right.
 */
export const promotionTab = (view: View): Value => {
  const { event, rights, campaign } = view;
  // Narrower than the owner of a single task: the default owner is picked from those who qualify
  // for promo.
  const owner = memberField('owner', 'Default owner', qualified(view, 'promo'));
  // Sends the default owner alone, to a path of its own; the tasks of the schedule are not part of
  // the request.
  const generate = form(showPath(view, 'campaign-template'), [owner], {
    button: 'Create schedule',
  });
  // A new task has no record to take its status from, so draft is given here.
  const add = form(showPath(view, 'campaign'), taskFields(view), { data: { status: 'draft' }, button: 'Add task' });
  return panel(
    'Promotion schedule',
    [
      lines(['Ticket link', outsideLink(event.ticketUrl)]),
      rights.assign && details('Generate the K.X promo schedule', generate, { boxed: true }),
      records(campaign, (record) => taskFold(view, record), 'No campaign tasks yet.'),
      rights.assign && details('Add campaign task', add, { boxed: true }),
    ],
    {
      line: 'Post the approved copy in Instagram or Discord, then return here to record the link or proof of distribution.',
      actions: pill(path`#/work/marketing/show/${event.id}`, 'Open promotion calendar, copy & evidence'),
    },
  );
};
